// 行挿入, 行削除 and 行復活, and what marks a line: 小計行 and 番号を振る.
#pragma once

#include "editor/editing/command_runner.h"

class LineCommands : private EstimateParts {
public:
    explicit LineCommands(const EstimateParts &);

    void mnuDel_Click();

    // Whether lines came into the current sheet or left it. If not, the user is told why.
    bool succeeded(LineRack::Result, const QString &caption = {});
    void stayAfterRemoval(int first); // The cursor keeps its place, as far as the sheet still reaches.

private:
    void mnuIns_Click();
    void mnuRev_Click();
    void mnuMidleSet_Click(int level);
    void mnuNumbering_Click();

    bool confirmDeletion(int count);
    bool mayHoldSubtotals();
};
