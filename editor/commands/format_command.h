// 書式設定: the dialog is filled from the document, the current sheet and its panel, and its answer goes back there.
#pragma once

#include "view_commands.h"

struct FormatSettings;

class FormatCommand : private EstimateParts {
public:
    FormatCommand(const EstimateParts &, ViewCommands &);

private:
    void mnuFormat_Click();
    // For the cover it is the breakdown.
    clsEstData &sheet() const { return panels.isOnSheet() ? panels.sheet() : cEst.estm(0); }
    FormatSettings current() const;
    void apply(const FormatSettings &before, FormatSettings);
    bool mayLeaveOut(const FormatSettings &before, const FormatSettings &) const;
    void fixWidthsAndZoom(const FormatSettings &before, const FormatSettings &);

    ViewCommands &views;
};
