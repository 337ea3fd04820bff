// How the current panel shows its sheet: cost rows, the display of parts, formulas, and its zoom.
#pragma once

#include "editor/editing/command_runner.h"

class ViewCommands : private EstimateParts {
public:
    ViewCommands(const EstimateParts &, CoverPanel &);

    void MenuBui(PartDisplay);
    void DetailView(int panel, float factor);

private:
    void mnuGenka_Click();
    void mnuEcal_Click();
    void mnuScaleWide_Click();
    void mnuScaleSmall_Click();
    void mnuScaleModal_Click();
    float zoom() const { return cEst.Ewn(panels.current()).mds; }
    void setZoom(const char *command, const QString &label, float factor);

    CoverPanel &cover;
};
