#include "item_outline.h"

#include <QScopedValueRollback>

namespace Prices {

void ItemOutline::show(const QList<PriceItem> &items)
{
    const QScopedValueRollback own(folding, true);
    QList<int> wanted;
    for (const PriceItem &item : items)
        wanted += item.level;
    const bool haveMoved = !levels.isEmpty() && !wanted.isEmpty() && wanted != levels;
    levels = wanted;
    for (int row = 1; row < grid.rows(); ++row) {
        grid.setLevel(row, levelOf(row), isHeading(row));
        if (haveMoved) // The grid's rows have stayed where they were, and with them what was collapsed.
            grid.setCollapsed(row, false);
    }
}

double ItemOutline::width() const
{
    constexpr double step = 210;
    return step * (2 + (levels.isEmpty() ? 0 : std::max(0, std::ranges::max(levels))));
}

int ItemOutline::foldedInto(int row) const
{
    int outermost = 0;
    int level = isHeading(row) ? levelOf(row) : INT_MAX;
    for (int above = row - 1; above >= 1; --above) {
        if (!isHeading(above) || levelOf(above) >= level)
            continue;
        level = levelOf(above);
        if (grid.collapsed(above))
            outermost = above;
    }
    return outermost;
}

void ItemOutline::unfoldTo(int row)
{
    const QScopedValueRollback own(folding, true);
    while (const int heading = foldedInto(row))
        grid.setCollapsed(heading, false);
}

// Only the first level of a heading's contents opens, and a heading without contents does not close.
void ItemOutline::toggled(int heading)
{
    if (folding)
        return;
    const QScopedValueRollback own(folding, true);
    const int level = levelOf(heading);
    const auto isInside = [&](int row) { return row <= levels.size() && (!isHeading(row) || levelOf(row) > level); };
    if (grid.collapsed(heading))
        return grid.setCollapsed(heading, isInside(heading + 1));
    for (int row = heading + 1; isInside(row); ++row)
        if (levelOf(row) == level + 1 && levelOf(row + 1) == level + 2)
            grid.setCollapsed(row, true);
}

}
