#include "cell.h"

#include "document/data/clsEstimate.h"
#include "document/data/empty_sheets.h"
#include "document/view/rows.h"
#include "document/view/shown_name.h"
#include "shell/text/number_format.h"

namespace {

Cell::Kind kindOf(const SheetTable::Column &shown, PartDisplay display, Side side)
{
    const bool isStandard = display == PartDisplay::Standard;
    switch (shown.holds) {
    case SheetTable::Name: return Cell::Name;
    case SheetTable::Specification: return Cell::Specification;
    case SheetTable::Unit: return Cell::Unit;
    case SheetTable::Quantity: return isStandard || shown.part > 0 ? Cell::Quantity : Cell::Sum;
    case SheetTable::Price: return Cell::Price;
    case SheetTable::Amount: return isStandard ? Cell::Price : shown.part > 0 ? Cell::PartAmount : Cell::Sum;
    case SheetTable::Note: return side == Side::Estimate ? Cell::Note : Cell::ProfitRate;
    case SheetTable::Number: break;
    }
    return Cell::Sum;
}

DataColumn::Kind storedIn(Cell::Kind kind)
{
    switch (kind) {
    case Cell::Name: return DataColumn::Name;
    case Cell::Specification: return DataColumn::Specification;
    case Cell::Unit: return DataColumn::Unit;
    case Cell::Quantity: return DataColumn::Quantity;
    case Cell::Note: return DataColumn::Note;
    case Cell::Sum: return DataColumn::Amount;
    case Cell::Price:
    case Cell::PartAmount:
    case Cell::ProfitRate: break;
    }
    return DataColumn::Price;
}

Right::Column rightTo(SheetTable::Slot slot, PartDisplay display)
{
    switch (slot) {
    case SheetTable::Name: return Right::Column::Name;
    case SheetTable::Specification: return Right::Column::Content;
    case SheetTable::Unit: return Right::Column::Unit;
    case SheetTable::Quantity: return Right::Column::Quantity;
    case SheetTable::Price: return Right::Column::Price;
    case SheetTable::Amount:
    case SheetTable::Number:
    case SheetTable::Note: break;
    }
    return display == PartDisplay::Amounts ? Right::Column::Price : Right::Column::Amount;
}

QString figureText(const Value &stored)
{
    if (!stored.isNumeric())
        return stored.text();
    return stored.money() ? basQuillon::CleanNumberText(stored.text()) : QString();
}

}

Cell::Cell(const clsEstData &sheet, const clsEstMdi &view, int gridRow, int gridCol)
    : row(gridRow), col(gridCol), line(RowToLine(gridRow)), side(sideOf(gridRow)), display(view.Bdsp)
{
    const SheetTable table(*sheet.father, sheet, view);
    const SheetTable::Column shown = table.columns[std::min(size_t(col), table.columns.size() - 1)];
    slot = shown.holds;
    kind = kindOf(shown, display, side);
    column = {storedIn(kind), shown.part > 0 ? shown.part : view.Bpos};
}

Right::Path Cell::right(const clsEstData &sheet, Right::Kind document) const
{
    if (kind == ProfitRate) {
        const Value cost = sheet.Data(line, {DataColumn::Amount, column.part}, Side::Cost);
        const bool setsCost = !basQuillon::ToCurrency(cost) && !sheet.isPricedBelow(line);
        return Right::EditCell(document, Right::Column::Price, setsCost ? Right::Row::Cost : Right::Row::Estimate);
    }
    return Right::EditCell(document, rightTo(slot, display),
                           side == Side::Estimate ? Right::Row::Estimate : Right::Row::Cost);
}

Cell::Obstacle Cell::obstacle(const clsEstData &sheet) const
{
    const DocumentFlags &flags = sheet.father->flags;
    const bool makesAmount = kind == Unit || holdsFigure();
    if (!sheet.kind(line).takesFigures() && (makesAmount || kind == ProfitRate))
        return Obstacle::Subtotal;
    if (kind == Quantity && sheet.isLumpSum(line, side))
        return Obstacle::LumpSum;
    if ((kind == Price || kind == PartAmount) && sheet.isPricedBelow(line) && !isEmptyBelow(sheet, line))
        return Obstacle::SheetBelow;
    const bool isAlone = !sheet.hasSheetBelow(line) || isEmptyBelow(sheet, line);
    const bool isLoneLumpSum = isAlone && (flags.SetUnit.isEmpty() || sheet.isLumpSum(line, side));
    const bool isCalculated = kind == Sum || (kind == PartAmount && !isLoneLumpSum);
    const bool isFixed = (sheet.isPartHead() && makesAmount) || sheet.missing || flags.EstDepth < sheet.mLebel();
    return isCalculated || isFixed ? Obstacle::Other : Obstacle::None;
}

QString Cell::text(const clsEstData &sheet) const
{
    switch (kind) {
    case Quantity:
    case Price: return figureText(sheet.Data(line, column, side));
    case PartAmount: return figureText(sheet.Data(line, {DataColumn::Amount, column.part}, side));
    case ProfitRate:
    case Sum:
        return SheetTable(*sheet.father, sheet, {.Bdsp = display, .Bpos = column.part}).text(line, col, side).trimmed();
    case Name: return shownName(sheet, line, side);
    case Specification:
    case Unit:
    case Note: break;
    }
    return sheet.Data(line, column, side).text();
}

// In the records of old files name and specification share one field.
int Cell::lengthLimit(const clsEstData &sheet) const
{
    if (sheet.father->ex > 0 || (kind != Name && kind != Specification))
        return 0;
    const QString neighbour = kind == Name ? sheet.Form(line, side) : sheet.Name(line, side);
    const int room = (sheet.mLebel() == 0 ? 15 : 30) - int(neighbour.size());
    return room > 0 ? room : -1;
}

bool showsAmountOnly(const clsEstData &sheet, int line, Side side, int part)
{
    return basQuillon::ToCurrency(sheet.Data(line, {DataColumn::Quantity, part}, side)) == 1 &&
           !sheet.isPercentage(line, side);
}
