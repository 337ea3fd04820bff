// What a user is told and asked before pages go to a printer, on every road there.
#pragma once

#include "platform/print/printer.h"

#include <optional>

namespace basQuillon {

struct ReadyPrinter {
    Printer printer;    // Its paper is a smaller one if the user has agreed to that.
    bool waits = false; // The job stays in its queue until somebody sees to the printer.
};

// Nothing: the pages shall not be printed now.
std::optional<ReadyPrinter> readyPrinter(const Printer &);

// For a dialog, in which another printer can still be chosen. False: the user has been told.
[[nodiscard]] bool canReach(const QString &printer);

QString tellObstacle(const Printer &); // Why it took no job.

}
