#include "told_sums.h"

#include "document/data/clsEstimate.h"
#include "shell/text/plain_number.h"

ToldSums::ToldSums(const clsEstData &of, int seen, Side changed)
    : sheet(of), part(seen), side(changed), total(of.father->Total(changed)), others(ofOthers())
{}

std::vector<Money> ToldSums::ofOthers() const
{
    constexpr int sum = 1, figuresOfPart = 3;
    std::vector<Money> sums;
    for (int other = 1; part > 0 && other <= sheet.Bnum; ++other)
        if (other != part)
            sums.push_back(sheet.midle(sheet.mLebel(), (other - 1) * figuresOfPart + sum, side));
    return sums;
}

bool ToldSums::areSame() const
{
    return sheet.father->Total(side) == total;
}

bool ToldSums::reachOtherParts() const
{
    return ofOthers() != others;
}

QString ToldSums::text() const
{
    return (reachOtherParts() ? "ほかの部位の金額も変わりました。" : "") +
           QString("合計 %1 → %2　Ctrl+Z で元に戻ります")
               .arg(basQuillon::toldAmount(total), basQuillon::toldAmount(sheet.father->Total(side)));
}
