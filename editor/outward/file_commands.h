// The commands that write the document out.
#pragma once

#include "editor/editing/command_runner.h"

class FileCommands {
public:
    FileCommands(EstimateWindow &, Notices &, CommandRunner &);

private:
    void mnuSave_Click();
    void mnuDataWrite_Click();

    EstimateWindow &window;
    Notices &notices;
    CommandRunner &runner;
};
