#include "unit_words.h"

#include <algorithm>

namespace {

template<class Cells> bool isWorthOnePrice(const Cells &cells)
{
    return cells.peace == Value(Money(1)) || cells.price == Value(Money());
}

// Then it is worth the same as a lump sum.
bool countsOnce(const SideCells &cells)
{
    return isWorthOnePrice(cells) && std::ranges::all_of(cells.parts, isWorthOnePrice<PartCells>);
}

// Without a lump-sum unit the parts have one price in common, so what each is worth goes into its quantity.
void countByAmounts(SideCells &cells)
{
    if (cells.parts.empty())
        return;
    const Value price = cells.parts.front().price;
    const bool losesNothing = price.isText() || cells.parts.size() == 1; // Else each part may have been cut to yen.
    const bool isAlike = std::ranges::all_of(cells.parts, [&](const PartCells &part) {
        return part.price == price && (losesNothing || price == Value(part.amount));
    });
    if (isAlike) {
        cells.peace = Money(int(cells.parts.size()));
        if (!price.isText())
            cells.price = price;
        return;
    }
    for (PartCells &part : cells.parts) {
        part.peace = part.amount;
        part.price = Money(1);
    }
    cells.peace = cells.amount;
    cells.price = Money(1);
}

}

void makeLumpSum(SideCells &cells)
{
    cells.peace = Money(1);
    for (PartCells &part : cells.parts)
        part.peace = Money(1);
}

QString UnitTranslation::said(const QString &unit, bool countsOnce) const
{
    if (from.isLumpSum(unit))
        return to.lumpSum.isEmpty() ? unit : to.lumpSum;
    if (to.isLumpSum(unit))
        return countsOnce ? unit : QString();
    return to.isDitto(unit) ? QString() : unit;
}

void UnitTranslation::translate(BySide<SideCells> &line)
{
    auto &[estimate, cost] = line;
    if (from == to)
        return;
    const bool isDitto = from.isDitto(estimate.unit);
    const QString ofCost = cost.unit;
    if (!isDitto)
        meant = estimate.unit;
    const bool followsEstimate = ofCost.isEmpty() || from.isDitto(ofCost) || ofCost == meant;
    const QString unit = said(meant, countsOnce(estimate) && (!followsEstimate || countsOnce(cost)));
    estimate.unit = isDitto && unit == written && to.hasDitto() ? to.ditto : unit;
    written = unit;
    if (!followsEstimate) {
        cost.unit = said(ofCost, countsOnce(cost));
        if (cost.unit.isEmpty() && !unit.isEmpty()) // Else it would follow the estimate's.
            cost.unit = "－";
    }
    else if (!cost.unit.isEmpty())
        cost.unit = unit;
    if (!cost.unit.isEmpty() && cost.unit == unit) // The new word may have made them alike.
        cost.repeats = true;

    if (to.isLumpSum(unit))
        makeLumpSum(estimate);
    if (to.isLumpSum(followsEstimate ? unit : cost.unit))
        makeLumpSum(cost);
    if (!to.lumpSum.isEmpty())
        return;
    if (from.isLumpSum(meant))
        countByAmounts(estimate);
    if (from.isLumpSum(followsEstimate ? meant : ofCost))
        countByAmounts(cost);
}
