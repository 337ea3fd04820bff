#include "sub_items.h"

#include "document/data/clsEstimate.h"
#include "document/data/empty_sheets.h"
#include "shell/text/number_format.h"

namespace SubItems {

namespace {

std::optional<QString> refusalByPrice(const Value &price)
{
    const QString text = price.text().trimmed();
    if (text.isEmpty() || toMoney(text) == Money())
        return {};
    return text.startsWith(u'=') ? "単価に計算式が入っているときは下位項を作ることはできません"
                                 : "単価に数字が入っているときは下位項を作ることはできません";
}

std::optional<QString> refusalByUnits(const clsEstData &sheet, int line)
{
    const QString cost = sheet.fUnit(line, Side::Cost);
    const bool differ = !cost.isEmpty() && cost != sheet.fUnit(line, Side::Estimate);
    if (differ && (sheet.isPartHead() || sheet.isBelowPartHead()))
        return "部位別の場合、単位が見積と原価で異なるときは下位項は作れません";
    return {};
}

}

std::optional<QString> refusalByKind(const clsEstData &sheet, int line)
{
    if (sheet.father->ex == 0 && sheet.mLebel() > 0)
        return "従来型の場合は明細書から下位項を作ることはできません";
    if (!sheet.kind(line).takesFigures())
        return "小(中大)計行では下位項は作れません";
    return {};
}

std::optional<QString> MakeDown(const clsEstData &sheet, int line)
{
    if (sheet.hasSheetBelow(line) && !isEmptyBelow(sheet, line))
        return {};
    const int parts = sheet.isBelowPartHead() ? sheet.Bnum : 0;
    for (const Side side : bothSides)
        for (int part = std::min(parts, 1); part <= parts; ++part)
            if (const auto why = refusalByPrice(sheet.Data(line, {DataColumn::Price, part}, side)))
                return side == Side::Cost ? *why + "\r原価も確認してください" : *why;
    return {};
}

std::optional<QString> refusal(const clsEstData &sheet, int line)
{
    for (const auto why : {refusalByKind, MakeDown, refusalByUnits})
        if (const auto text = why(sheet, line))
            return text;
    return {};
}

void completeAbove(const clsEstData &below)
{
    if (below.Mother < 0 || below.father->estm(below.Mother).isPartHead()) // The lines of a part head are complete.
        return;
    clsEstData &sheet = below.father->estm(below.Mother);
    const int line = below.hNum(below.mLebel());
    const DataColumn quantity(DataColumn::Quantity, below.Bpos());
    for (const Side side : bothSides) {
        if (!basQuillon::IsBlankZero(sheet.Data(line, quantity, side)))
            continue; // Somebody has typed it, and it may go without a unit.
        const bool isNew = sheet.Unit(line, side).isEmpty();
        sheet.completeUnit(line, side);
        if (isNew && side == Side::Estimate && !sheet.isLumpSum(line, side)) // It is no cubic metre, as the line above.
            sheet.Unit(line, side, sheet.father->flags.SetUnit);
        if (basQuillon::IsBlankZero(sheet.Data(line, quantity, side)))
            sheet.Data(line, quantity, side,
                       side == Side::Cost ? sheet.Data(line, quantity, Side::Estimate) : Value(1));
    }
    below.father->panels->lineChanged(sheet.id, line);
}

}
