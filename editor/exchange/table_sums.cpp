#include "table_sums.h"

#include "sum_names.h"
#include "table_ledger.h"

#include <algorithm>

TableSums::TableSums(const clsEstData &into, int line)
{
    for (int level = 1; level <= int(levels.size()); ++level)
        levels[size_t(level) - 1].above = into.sumAbove(line, level, Side::Estimate);
    if (into.estEX() == 0 || into.isPartHead() || into.isBelowPartHead())
        return;
    int next = line;
    while (next <= into.numEnd() && !into.kind(next).showsSum())
        ++next;
    const int below = into.kind(next).sumLevel;
    highest = below > 0 && levels[size_t(below) - 1].above ? below - 1 : int(levels.size());
}

void TableSums::addLine(Money worth)
{
    for (Open &open : levels) {
        open.here += worth;
        ++open.lines;
    }
}

int TableSums::subtotalFor(const QString &name, std::optional<Money> sum)
{
    for (int level = sum ? 1 : levelNamed(name); level <= highest; ++level) {
        const Open &open = levels[size_t(level) - 1];
        if (open.lines == 0 || !isRounded(open.above + open.here, sum.value_or(open.here), open.lines))
            continue;
        std::fill_n(levels.begin(), level, Open());
        return level;
    }
    return 0;
}
