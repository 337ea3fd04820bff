// The commands that change the figures of a whole column: the four of 一括, and 掛率設定.
#pragma once

#include "document/pricing/rates.h"
#include "editor/editing/command_runner.h"
#include "editor/rules/cell.h"

class NumberCommands : private EstimateParts {
public:
    explicit NumberCommands(const EstimateParts &);

private:
    struct Lines {
        int first;
        int last;
    };

    void mnuChCopy_Click();
    void mnuChergeSet_Click();
    void changeByRate(const char *command, const QString &operation);

    void changeColumn(const char *command, const std::function<void(const Cell &, Lines)> &change);
    void fillDown(const Cell &, Lines);
    void tellFilled(qsizetype lines);
    std::vector<int> AllCherge(const QString &code, const Cell &, Lines);
    void tellPassed(const std::vector<int> &lines, const Cell &);
    Cell cursorCell() const;
    bool mayChange(const Right::Path &);

    QString askRate(); // It answers the code of what is to be done with the rate, if anything.
    bool mayApply(const QString &Play, const Cell &);
    bool confirm(const QString &Play, const basEstimate::Effect &);
};
