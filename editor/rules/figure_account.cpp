#include "figure_account.h"

#include "document/data/clsEstimate.h"
#include "document/data/formula.h"
#include "document/view/shown_name.h"

#include <algorithm>
#include <set>

// A formula that reads other lines is the same one wherever these have moved.
static bool differ(const Value &before, const Value &after)
{
    return before != after && !(Formula::refers(before) && Formula::refers(after));
}

static PartCells partOf(const SideCells &cells, size_t index)
{
    return index < cells.parts.size() ? cells.parts[index] : PartCells();
}

static bool haveOtherFigures(const SideCells &before, const SideCells &after)
{
    bool isOther = before.parts.empty() && after.parts.empty() &&
                   (differ(before.peace, after.peace) || differ(before.price, after.price));
    for (size_t part = 0; part < std::max(before.parts.size(), after.parts.size()); ++part) {
        const PartCells was = partOf(before, part), is = partOf(after, part);
        isOther = isOther || differ(was.peace, is.peace) || differ(was.price, is.price);
    }
    return isOther;
}

static bool reachOtherParts(const SideCells &before, const SideCells &after, int seen)
{
    for (size_t part = 0; part < std::max(before.parts.size(), after.parts.size()); ++part)
        if (int(part) + 1 != seen && partOf(before, part).amount != partOf(after, part).amount)
            return true;
    return false;
}

void FigureAccount::stays(const clsEstData &sheet, int line, const QString &why)
{
    staying.push_back({sheet.id, line, why});
}

ChangeAccount FigureAccount::told(const clsEstimate &document, const UndoHistory::Changes &changes,
                                  const Seen &seen) const
{
    ChangeAccount account;
    bool isElsewhere = false;
    std::set<std::pair<int, int>> following;
    for (const UndoHistory::Line &line : changes.lines) {
        if (!line.after)
            continue;
        const BySide<SideCells> before = line.before ? line.before->side : BySide<SideCells>(),
                                &after = line.after->side;
        const clsEstData &sheet = document.estm(line.sheet);
        bool isChanged = false;
        for (const Side side : bothSides) {
            if (side == Side::Cost && !seen.costs)
                continue;
            isChanged = isChanged || haveOtherFigures(before[side], after[side]);
            isElsewhere = isElsewhere || (line.before && seen.part > 0 && sheet.Bnum > 0 &&
                                          reachOtherParts(before[side], after[side], seen.part));
            if (before[side].amount != after[side].amount)
                following.emplace(line.sheet, line.line);
        }
        account.lines += isChanged && !sheet.isPartHead() && !sheet.isPricedBelow(line.line);
    }
    for (const auto &[id, line, why] : staying) {
        const clsEstData &sheet = document.estm(id);
        const bool isWorthNothing = !sheet.LTotal(line, Side::Estimate) && !sheet.LTotal(line, Side::Cost);
        if (!isWorthNothing && !following.contains({id, line}))
            account.stays(shownName(sheet, line, Side::Estimate), why);
    }
    for (const auto &[what, why] : leftOut)
        account.stays(what, why);
    account.rest = rest;
    account.advise(advice);
    account.remark(remarks);
    if (isElsewhere)
        account.remark("ほかの部位の金額も変わりました。");
    account.sum("合計", changes.before.estimate, changes.after.estimate);
    if (seen.costs)
        account.sum("原価", changes.before.cost, changes.after.cost);
    return account;
}
