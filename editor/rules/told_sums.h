// What a change comes to, told where the user did not see it. In a sheet with parts a line's unit, the rate of a
// percentage and the price of what is counted belong to all of them, but he sees only one:
//
//     const ToldSums sums(sheet, part, side);
//     change(sheet);
//     if (sums.reachOtherParts())
//         notices.lastWord(sums.text());
#pragma once

#include "document/data/clsEstData.h"

class ToldSums {
public:
    ToldSums(const clsEstData &, int part, Side); // 0: all that there is

    bool areSame() const;
    bool reachOtherParts() const;
    QString text() const;

private:
    std::vector<Money> ofOthers() const;

    const clsEstData &sheet;
    const int part;
    const Side side;
    const Money total;
    const std::vector<Money> others;
};
