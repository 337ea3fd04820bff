// What the shell asks of the window in which the user picks one of several lines.
#pragma once

#include <optional>
#include <QStringList>

namespace basBrisk {

struct PickWindow {
    virtual ~PickWindow() = default;

    // Shows the lines modally, the first one selected, and unloads. Answers the index of the chosen one.
    virtual std::optional<int> pick(const QStringList &lines) = 0;
};

}
