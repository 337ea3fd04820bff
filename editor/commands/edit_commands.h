// ｱﾝﾄﾞｩ and ﾘﾄﾞｩ. The text being typed has a history of its own, which comes before the document's.
#pragma once

#include "editor/editing/command_runner.h"
#include "input/text_history.h"

class EditCommands : private EstimateParts {
public:
    EditCommands(const EstimateParts &, Editors &);

private:
    void mnuUndo_Click();
    void mnuRedo_Click();
    bool stepsInText(History) const;
    void retrace(History);

    UndoHistory &history;
    Editors &editors;
};
