// What the shell asks of the settings window: as<SettingsWindow>(form).
#pragma once

#include "closing.h"

namespace basBrisk {

struct SettingsWindow : virtual ClosingWindow {
    // Call when the window has been shown again.
    virtual void Form_Set() = 0;
    // Call when another member has signed in.
    virtual void DataDisp() = 0;

    Closes closes() const override { return Closes::WithSettings; }
};

}
