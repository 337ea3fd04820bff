// The commands that write the document out, and 単位設定.
#pragma once

#include "editor/editing/command_runner.h"

class FileCommands {
public:
    FileCommands(EstimateWindow &, Notices &, CellEditor &, Editors &, CommandRunner &);

private:
    void mnuSave_Click();
    void mnuDataWrite_Click();
    void mnuUnitReg_Click();

    EstimateWindow &window;
    Notices &notices;
    CellEditor &cells;
    Editors &editors;
    CommandRunner &runner;
};
