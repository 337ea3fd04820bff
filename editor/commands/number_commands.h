// The commands that change the figures of a whole column: the four of 一括, and 掛率設定.
#pragma once

#include "document/pricing/rates.h"
#include "editor/editing/command_runner.h"
#include "editor/rules/cell.h"

class NumberCommands : private EstimateParts {
public:
    explicit NumberCommands(const EstimateParts &);

private:
    using RateUse = basEstimate::RateUse;
    using RatePlace = basEstimate::RatePlace;
    struct Lines {
        int first;
        int last;
    };

    void mnuChCopy_Click();
    void mnuChergeSet_Click();
    void changeByRate(const char *name, RateUse::Operation);

    void changeColumn(const char *name, const std::function<void(const Cell &, Lines)> &change);
    void fillDown(const Cell &, Lines);
    void apply(const RateUse &, const RatePlace &, const basEstimate::Agrees & = {});
    RatePlace placeOf(const Cell &, Lines) const;
    NeededRight toChange(const Cell &) const;
    NeededRight toChange(Right::Column, Right::Row) const;

    RateUse askRate();
    bool mayApply(const RateUse &, const Cell &);
    bool confirm(const RateUse &, const basEstimate::Effect &);

    std::optional<QString> untriedRounding; // of a command that was refused
};
