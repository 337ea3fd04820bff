#include "item_levels.h"

namespace Prices {

int steppedLevel(const PriceTable<PriceItem> &items, int row, LevelStep step)
{
    constexpr int deepest = 9;
    const int level = std::max(items[row].level, 0);
    if (step == LevelStep::Clear)
        return PriceItem::noHeading;
    if (step == LevelStep::Up)
        return std::max(level - 1, 1);
    if (row > 1 && level >= deepest)
        return level;
    for (int above = row - 1; above >= 1; --above)
        if (items[above].isHeading())
            return std::min(level, items[above].level) + 1;
    return 1;
}

int lastBelow(const PriceTable<PriceItem> &items, int heading)
{
    int last = heading;
    const auto isInside = [&](int row) {
        return items.has(row) && (!items[row].isHeading() || items[row].level > items[heading].level);
    };
    while (items.has(heading) && items[heading].isHeading() && isInside(last + 1))
        ++last;
    return last;
}

}
