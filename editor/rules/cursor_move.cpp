#include "cursor_move.h"

#include "cell.h"

#include "document/data/clsEstimate.h"
#include "document/view/rows.h"

#include <algorithm>

// In the standard display a column's number is that of its slot.

CursorMove::CursorMove(const clsEstData &shown, const clsEstMdi &panel, int &KeepCol)
    : sheet(shown), view(panel), table(*shown.father, shown, panel), keptCol(KeepCol)
{}

GridPlace CursorMove::across(GridPlace from, Direction direction)
{
    keptCol = 0;
    GridPlace to = from;
    do {
        to.col += direction;
        if (to.col < 1 || to.col > lastCol())
            to = {to.row + direction * rowStep(), direction == Forward ? 1 : lastCol()};
        if (to.row < 1)
            return from;
        if (to.row >= lastRow())
            return {lastRow(), nearestShown(SheetTable::Name)};
    } while (!isStop(to));
    return to;
}

GridPlace CursorMove::toRow(GridPlace from, int row)
{
    const Direction direction = row < from.row ? Back : Forward;
    GridPlace to{std::clamp(row, 1, lastRow()), from.col};
    while (isSubtotalFigure(to) && to.row + 2 * direction >= 1)
        to.row = std::min(to.row + 2 * direction, lastRow());

    if (isStandard() && to.col == SheetTable::Quantity && isLumpSum(to.row))
        keptCol = std::exchange(to.col, SheetTable::Unit);
    else if (to.col != SheetTable::Unit)
        keptCol = 0;
    else if (keptCol > 0 && !isLumpSum(to.row))
        to.col = std::exchange(keptCol, 0);

    if (isMissingInOldFiles(to))
        to.row += direction;
    return settled(to);
}

GridPlace CursorMove::clicked(GridPlace place)
{
    keptCol = 0;
    if (!isStandard())
        place.col = std::min(place.col, lastCol());
    else if ((place.col == SheetTable::Quantity || place.col == SheetTable::Price) && isLumpSum(place.row))
        place.col = SheetTable::Amount;
    const auto obstacle = [&](int col) { return Cell(sheet, view, place.row, col).obstacle(sheet); };
    if (obstacle(place.col) == Cell::Obstacle::Subtotal && table.columns[size_t(place.col)].holds != SheetTable::Note)
        place.col =
            nearest(place.col, [&](int col) { return table.width(col) > 0 && obstacle(col) == Cell::Obstacle::None; });
    return settled(place);
}

GridPlace CursorMove::settled(GridPlace place) const
{
    if (place.col < 1 || place.col > lastCol() || sheet.isOldBreakdown())
        place.col = SheetTable::Name;
    place.row = std::max(place.row, 1);
    if (sideOf(place.row) == Side::Cost && (!view.gk || isMissingInOldFiles(place)))
        --place.row;
    if (isStandard() && (place.col == SheetTable::Price || place.col == SheetTable::Amount))
        place.col = showsAmountOnly(sheet, RowToLine(place.row), sideOf(place.row), view.Bpos) ? SheetTable::Amount
                                                                                               : SheetTable::Price;
    place.col = nearestShown(place.col);
    return place;
}

bool CursorMove::isStop(GridPlace place) const
{
    if (!isStandard())
        return table.width(place.col) > 0 && place.col < lastCol();
    return settled(place) == place && !isSubtotalFigure(place) &&
           !(place.col == SheetTable::Quantity && isLumpSum(place.row));
}

bool CursorMove::isSubtotalFigure(GridPlace place) const
{
    return isStandard() && place.col >= SheetTable::Unit && place.col <= SheetTable::Amount &&
           !sheet.kind(RowToLine(place.row)).takesFigures();
}

bool CursorMove::isLumpSum(int row) const
{
    return sheet.isLumpSum(RowToLine(row), sideOf(row));
}

// They keep only the figures of a line's cost.
bool CursorMove::isMissingInOldFiles(GridPlace place) const
{
    return sheet.father->ex == 0 && sideOf(place.row) == Side::Cost && place.col < SheetTable::Quantity;
}

int CursorMove::nearest(int col, const std::function<bool(int)> &suits) const
{
    for (int distance = 0; distance < lastCol(); ++distance)
        for (const int near : {col + distance, col - distance})
            if (near >= 1 && near <= lastCol() && suits(near))
                return near;
    return col;
}

int CursorMove::lastRow() const
{
    return rowOf(sheet.numEnd() + 1);
}
