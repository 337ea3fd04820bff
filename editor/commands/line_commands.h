// 行挿入, 行削除 and 行復活, and what marks a line: 小計行 and 番号を振る.
#pragma once

#include "editor/editing/command_runner.h"
#include "editor/exchange/line_block.h"

class LineCommands : private EstimateParts {
public:
    explicit LineCommands(const EstimateParts &);

    enum class Removal { Deletion, Move };
    bool remove(Removal); // the selected lines; false: they are still there
    bool confirmDeletion(int count);
    QString lostLines() const; // The sheet has formulas that read lines which have gone: this tells the user.

    // All lines leave a document and come into the current sheet through these two: who may not see costs gets no
    // formula that reads them, and does not find them in a document of another kind.
    enum class Way { Copy, Move };
    std::optional<LineBlock> take(clsEstimate &, int sheet, int first, int count, Way) const;
    bool put(const LineBlock &, int line, const QString &caption = "貼り付け", const MayGoBelow & = {});

    // Whether lines came into the current sheet or left it. If not, the user is told why.
    bool succeeded(LineRack::Result, const QString &caption = {});
    // The cursor keeps its place. Where the last lines were, it goes up to the one that is the last now; but lines that
    // move would come back above that, so they leave a blank one.
    void stayAfterRemoval(int first, Removal);

private:
    void mnuIns_Click();
    void mnuDel_Click() { (void)remove(Removal::Deletion); }
    void mnuRev_Click();
    void mnuMidleSet_Click(int level);
    void mnuNumbering_Click();

    std::optional<Right::Path> missingRight(const LineBlock &) const; // to see its costs, which then stay out
    bool confirmBehindUndo();
    QString otherSums(const LineBlock &, int line, bool hasLeftFigures) const;
    bool mayHoldSubtotals();
};
