#include "table_sums.h"

#include "editor/rules/cell.h"

#include <algorithm>

static constexpr size_t ofSheet = size_t(-1);

TableSums::TableSums(const clsEstData &into, int line)
{
    for (int above = line - 1, closed = 0; above > 0; --above) {
        closed = std::max(closed, into.kind(above).sumLevel);
        if (!into.kind(above).showsSum() && !holdsTextOnly(into, above, 0))
            std::fill(first.begin() + closed, first.end(), ofSheet);
    }
    if (into.estEX() == 0 || into.isPartHead() || into.isBelowPartHead())
        return;
    int next = line;
    while (next <= into.numEnd() && !into.kind(next).showsSum())
        ++next;
    const int below = into.kind(next).sumLevel;
    highest = below > 0 && first[size_t(below) - 1] ? below - 1 : int(first.size());
}

void TableSums::addLine(size_t row)
{
    lines.push_back(row + 1);
    for (size_t &open : first)
        open = open ? open : row + 1;
}

int TableSums::levelFrom(size_t row)
{
    const auto begin = std::ranges::lower_bound(lines, row + 1);
    for (int level = 1; level <= highest; ++level)
        if (first[size_t(level) - 1] == (begin == lines.end() ? 0 : *begin)) {
            std::fill_n(first.begin(), level, 0);
            return level;
        }
    return 0;
}
