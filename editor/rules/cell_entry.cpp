#include "cell_entry.h"

#include "sheet_format.h"
#include "sub_items.h"

#include "document/data/clsEstimate.h"
#include "document/data/empty_sheets.h"
#include "document/data/formula.h"
#include "document/pricing/rates.h"
#include "platform/values/sjis.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"

using namespace basQuillon;

CellEntry::CellEntry(clsEstimate &of, int inPanel, const Cell &typedInto)
    : document(of), panel(inPanel), cell(typedInto), sheet(of.estm(of.Ewn(inPanel).nephew))
{}

CellEntry::Outcome CellEntry::store(const QString &text)
{
    sheet.Bpos(document.Ewn(panel).Bpos); // A new unit gives all parts what the current one has.
    const bool isFirst = sheet.isBlank();
    const Outcome outcome = storeCell(text);
    if (isFirst && !sheet.isBlank())
        SubItems::completeAbove(sheet);
    return outcome;
}

CellEntry::Outcome CellEntry::storeCell(const QString &text)
{
    switch (cell.kind) {
    case Cell::Name: return storeName(text);
    case Cell::Specification:
    case Cell::Note: return storeText(text);
    case Cell::Unit: return storeUnit(text);
    case Cell::Quantity:
    case Cell::Price:
    case Cell::PartAmount: return storeFigure(text);
    case Cell::ProfitRate: return storeProfitRate(text);
    case Cell::Sum: break;
    }
    return Dropped;
}

Money CellEntry::amount(Side side) const
{
    return ToCurrency(sheet.Data(cell.line, {DataColumn::Amount, cell.column.part}, side));
}

void CellEntry::calculateAgain()
{
    const bool wasChanged = sheet.dirty;
    const Money before = amount(cell.side);
    sheet.Data(cell.line, cell.column, cell.side, sheet.Data(cell.line, cell.column, cell.side));
    sheet.dirty = wasChanged || amount(cell.side) != before;
}

bool CellEntry::mayBePrice(const QString &text) const
{
    constexpr int leastAmount = 1000; // Hardly any lump sum is below it.
    const Money sum = amount(Side::Estimate), figure = toMoney(plainNumber(text).value_or(QString())).value_or(Money());
    return cell.display == PartDisplay::Standard && sheet.isLumpSum(cell.line, Side::Estimate) &&
           !sheet.hasSheetBelow(cell.line) && sum > 0 && sum < leastAmount && figure > sum;
}

void CellEntry::splitLumpSum(const QString &price)
{
    const QString quantity = sheet.Data(cell.line, {DataColumn::Price, cell.column.part}, Side::Estimate).text();
    const std::pair<int, QString> entries[] = {
        {SheetTable::Unit, {}}, {SheetTable::Quantity, quantity}, {SheetTable::Price, price}};
    for (const auto &[col, text] : entries)
        (void)CellEntry(document, panel, Cell(sheet, document.Ewn(panel), cell.row, col)).store(text);
}

CellEntry::Outcome CellEntry::storeName(const QString &text)
{
    sheet.Name(cell.line, cell.side, text);
    if (sheet.isOldBreakdown() || sheet.isPartHead())
        for (const Side side : bothSides) {
            sheet.completeUnit(cell.line, side);
            sheet.peace(cell.line, side, 1);
        }
    return fitsOldRecord(text) ? Stored : StoredTooLong;
}

CellEntry::Outcome CellEntry::storeText(const QString &text)
{
    if (!fitsOldRecord(text))
        return TooLong;
    sheet.Data(cell.line, cell.column, cell.side, text);
    return Stored;
}

CellEntry::Outcome CellEntry::storeUnit(const QString &text)
{
    if (document.ex == 0)
        sheet.Unit(cell.line, Side::Cost, document.flags.SameUnit);
    sheet.Unit(cell.line, cell.side, text);
    if (cell.display == PartDisplay::Standard)
        completeCostQuantity({});
    return Stored;
}

CellEntry::Outcome CellEntry::storeFigure(const QString &text)
{
    const bool isLumpSum = sheet.isLumpSum(cell.line, cell.side);
    if (cell.kind == Cell::Price && cell.display == PartDisplay::Quantities &&
        (isLumpSum || sheet.isPercentage(cell.line, cell.side))) {
        refuse("部位別数量表示の場合、単位が｢式｣または｢％｣では単価の変更はできません");
        return Dropped;
    }
    if (cell.kind == Cell::PartAmount && !isLumpSum)
        return Dropped;
    if (cell.kind != Cell::Quantity && isEmptyBelow(sheet, cell.line))
        document.unlink(sheet.son(cell.line));
    const QString number = plainNumber(text).value_or(text); // A system's input method may have written it.
    const Money before = amount(Side::Estimate);
    const Value quantity = sheet.Data(cell.line, {DataColumn::Quantity, cell.column.part}, Side::Estimate);
    const Value figure = cell.kind == Cell::PartAmount ? Value(ToCurrency(number)) : Value(number);
    sheet.Data(cell.line, cell.column, cell.side, figure);
    if (cell.kind == Cell::Quantity)
        completeCostQuantity(quantity);
    if (cell.side == Side::Estimate && !document.Ewn(panel).gk)
        turnHiddenCosts(before);
    return Stored;
}

// What the customer gets back does not cost the firm anything either. Of a quantity or a lump sum he may get a part.
void CellEntry::turnHiddenCosts(Money before)
{
    const auto isTurned = [](Money one, Money other) { return (one > 0 && other < 0) || (one < 0 && other > 0); };
    const Money now = amount(Side::Estimate);
    const bool mayBePart = cell.kind == Cell::Quantity || sheet.isLumpSum(cell.line, Side::Estimate);
    const bool byQuantity = mayBePart && !sheet.isLumpSum(cell.line, Side::Cost);
    const DataColumn column(byQuantity ? DataColumn::Quantity : DataColumn::Price, cell.column.part);
    const Value cost = sheet.Data(cell.line, column, Side::Cost);
    if (!isTurned(before, now) || !isTurned(amount(Side::Cost), now) || cost.text().startsWith(u'='))
        return;
    const double share = mayBePart ? now.number() / before.number() : -1;
    const Money turned(ToCurrency(cost).number() * share);
    sheet.Data(cell.line, column, Side::Cost, mayBePart && !byQuantity ? floor(turned + Money(0.5)) : turned);
}

// Who types on behind the rate that stands there means the new one.
static std::optional<Money> typedPercent(QString text)
{
    text = Z2A(text).trimmed();
    if (text.endsWith(u'%'))
        text.chop(1);
    return toMoney(plainNumber(text.sliced(text.lastIndexOf(u'%') + 1)).value_or(QString()));
}

CellEntry::Outcome CellEntry::storeProfitRate(const QString &text)
{
    const std::optional<Money> percent = typedPercent(text);
    if (!percent)
        return Dropped;
    if (*percent >= 100) {
        refuse(*percent == 100 ? "掛け率に100%は入力できません" : "粗利益率は100%未満で入力してください");
        return Dropped;
    }
    if (sheet.isPricedBelow(cell.line)) {
        const QString others = sheet.isPartHead() || sheet.Bnum > 0 ? "\rほかの部位の単価も、同じになります" : "";
        const auto agrees = [&](const basEstimate::Effect &effect) {
            return document.messages->confirm("下位項を全て変更しますか" + others + "\r\r" + effect.text(true),
                                              "Quillon");
        };
        return basEstimate::accPush(company, document, sheet.id, cell.line, *percent, agrees) ? StoredBelow : Dropped;
    }
    switch (basEstimate::marginObstacle(sheet, cell.line, cell.column.part)) {
    case basEstimate::MarginObstacle::FollowsOthers:
        refuse("単価がほかの行から計算されるため、粗利益率は入力できません");
        return Dropped;
    case basEstimate::MarginObstacle::LacksQuantity: refuse("数量がないため、粗利益率は入力できません"); return Dropped;
    case basEstimate::MarginObstacle::None: break;
    }
    basEstimate::setMargin(company, sheet, cell.line, cell.column.part, *percent);
    return Stored;
}

// The format option 原価数量の自動入力. A quantity that was the same on both sides stays so.
void CellEntry::completeCostQuantity(const Value &before)
{
    const int line = cell.line;
    const DataColumn quantity(DataColumn::Quantity, cell.kind == Cell::Quantity ? cell.column.part : sheet.Bpos());
    const Value now = sheet.Data(line, quantity, Side::Estimate), cost = sheet.Data(line, quantity, Side::Cost);
    const bool isBlank = !ToCurrency(sheet.eData(line, quantity, Side::Cost)), wasSame = !isBlank && cost == before;
    if (cell.side != Side::Estimate || cost == now || !(isBlank || wasSame))
        return;
    if (!SheetFormat::entersCostQuantities(document)) {
        hasLeftCostQuantity = wasSame && amount(Side::Cost);
        return;
    }
    sheet.completeUnit(line, Side::Cost);
    if (sheet.fUnit(line, Side::Cost) == sheet.fUnit(line, Side::Estimate))
        sheet.Data(line, quantity, Side::Cost, now);
}

// In old files name, specification and note share one field.
bool CellEntry::fitsOldRecord(const QString &text) const
{
    if (document.ex > 0)
        return true;
    const QString name = cell.kind == Cell::Name ? text : sheet.Name(cell.line, cell.side);
    const QString specification = cell.kind == Cell::Specification ? text : sheet.Form(cell.line, cell.side);
    const QString note = cell.kind == Cell::Note ? text : sheet.Note(cell.line, Side::Estimate);
    if (sheet.mLebel() == 0) {
        if (cell.kind != Cell::Name || name.size() + note.size() <= 15)
            return true;
        refuse("文字列が長すぎます。(名称欄 <=15文字以内）", Messages::Exclamation);
        return false;
    }
    const auto length = [this](const QString &of) {
        return cell.kind == Cell::Specification ? Sjis::length(of) / 2 : of.size();
    };
    if (length(name) + length(specification) + length(note) <= 30)
        return true;
    refuse("文字列が長すぎます。(名称欄+内容欄+備考欄 <=30文字以内）", Messages::Exclamation);
    return false;
}

void CellEntry::refuse(const QString &text, Messages::Icon icon) const
{
    document.messages->tell(text, document.flags.estTitle, icon);
}

Value equal(clsEstData &sheet, const clsEstMdi &view, int line, DataColumn column, Side side)
{
    const bool isQuantity = column.kind == DataColumn::Quantity;
    if (view.gk || isQuantity)
        sheet.completeUnit(line, view.gk ? Side::Cost : Side::Estimate);
    if (isQuantity && sheet.isLumpSum(line, side))
        return Money(1);
    if (view.gk)
        return sheet.Data(line, column, other(side));
    return line > 1 ? sheet.Data(line - 1, column, Side::Estimate) : Value();
}
