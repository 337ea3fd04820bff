// The commands that write the document out.
#pragma once

#include "editor/editing/command_runner.h"

class FileCommands {
public:
    FileCommands(EstimateWindow &, Notices &);

private:
    void mnuSave_Click();

    EstimateWindow &window;
    Notices &notices;
};
