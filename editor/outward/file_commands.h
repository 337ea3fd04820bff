// The commands that write the document out, and 単位設定.
#pragma once

#include "editor/editing/command_runner.h"

class FileCommands : private EstimateParts {
public:
    FileCommands(const EstimateParts &, CellEditor &, Editors &);

private:
    void mnuSave_Click();
    void mnuDataWrite_Click();
    void mnuUnitReg_Click();

    CellEditor &cells;
    Editors &editors;
};
