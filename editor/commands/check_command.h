// 検算: the whole document is calculated anew, and the user is told whether anything had to be mended.
#pragma once

#include "editor/editing/command_runner.h"

class CheckCommand : private EstimateParts {
public:
    explicit CheckCommand(const EstimateParts &);

private:
    void mnuRecalc_Click();
    void tell(Recalculation::Result, bool wasDamaged);
};
