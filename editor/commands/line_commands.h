// 行挿入, 行削除 and 行復活, and what marks a line: 小計行 and 番号を振る.
#pragma once

#include "editor/editing/command_runner.h"
#include "editor/exchange/line_block.h"

class LineCommands : private EstimateParts {
public:
    explicit LineCommands(const EstimateParts &);

    bool cut(const QByteArray &mark); // The clipboard has them, marked so. False: they are still there.
    // Call this when lines with that mark were pasted. What they name, and what names them, follows those that were
    // cut.
    void pasted(const QByteArray &mark, int first);

    // All lines leave a document and come into the current sheet through these two: who may not see costs gets no
    // formula that reads them.
    std::optional<LineBlock> take(clsEstimate &, int sheet, int first, int count) const;
    bool put(const LineBlock &, int line, const QString &caption = {}, const PutWatcher & = {});

    // Whether lines came into the current sheet or left it. If not, the user is told why.
    bool succeeded(LineRack::Result, const QString &caption = {});
    void stayAfterRemoval(int first); // The cursor keeps its place, as far as the sheet still reaches.

private:
    struct Cut {
        int sheet = -1;
        QByteArray mark;
        bool operator==(const Cut &) const = default;
    };

    void mnuIns_Click();
    void mnuDel_Click() { cut({}); }
    void mnuRev_Click();
    void mnuMidleSet_Click(int level);
    void mnuNumbering_Click();

    bool confirmDeletion(int count);
    bool mayHoldSubtotals();

    Cut last; // The lines of the last removal, until they are pasted.
};
