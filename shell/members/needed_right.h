// The right that a command needs, and what is told to whoever lacks it.
#pragma once

#include "rights.h"

#include <QString>

struct NeededRight {
    Right::Path path;
    QString feature = {}; // for the usual message
    QString refusal = {}; // a message of the command's own, in place of that
    QString caption = {};
};

namespace basQuillon {

[[nodiscard]] bool isGranted(const NeededRight &); // A refusal is told.

}
