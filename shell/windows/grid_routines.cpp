#include "grid_routines.h"

#include "shell/text/number_format.h"

#include <algorithm>
#include <QMap>

namespace basQuillon {

static int cellIndex(Grid &grid, int row, int col)
{
    if (row >= grid.rows())
        grid.setRows(row + 1);
    return row * grid.cols() + col + (col < 0 ? grid.cols() : 0);
}

void GridPutText(Grid &grid, int row, int col, const Value &value, At at)
{
    grid.setTextArray(cellIndex(grid, row, col), value.text(), at);
}

QString GridGetText(Grid &grid, int row, int col)
{
    const OnError skip{Answer::Next};
    return grid.textArray(cellIndex(grid, row, col));
}

void GridClear(Grid &grid, int options)
{
    const int row = options & ClearFixedRows ? 0 : grid.fixedRows(),
              col = options & ClearFixedCols ? 0 : grid.fixedCols();
    if (row < grid.rows() && col < grid.cols())
        grid.cells(row, col, grid.rows() - 1, grid.cols() - 1).clear();
}

namespace {

struct Range {
    int row, col, rowSel, colSel;

    Range(const Grid &grid, int toRow, MaybeIndex toCol, MaybeIndex endRow, MaybeIndex endCol)
        : row(toRow), col(std::min(toCol.value_or(grid.col()), grid.cols() - 1)),
          rowSel(std::min(endRow.value_or(row), grid.rows() - 1)),
          colSel(std::min(endCol.value_or(col), grid.cols() - 1))
    {}
};

}

void SelRec(Grid &grid, int row, MaybeIndex col, MaybeIndex rowSel, MaybeIndex colSel)
try {
    const OnError report;
    grid.setHighlight(true);
    const Range range(grid, row, col, rowSel, colSel);
    grid.select(range.row, range.col, range.rowSel, range.colSel);
}
catch (const Leave &) {
}

void CellAlign(Grid &grid, const Value &align, MaybeIndex row, MaybeIndex col, MaybeIndex rowSel, MaybeIndex colSel)
try {
    const OnError report;
    const QMap<QString, Align> letters{{"L", Align::Left}, {"C", Align::Center}, {"R", Align::Right}};
    const QString letter = align.isNumeric() ? QString("LRC").mid(ToInteger(align), 1) : align.text().left(1).toUpper();
    const Range range(grid, row.value_or(grid.row()), col, rowSel, colSel);
    if (letters.contains(letter))
        grid.cells(range.row, range.col, range.rowSel, range.colSel).align(letters[letter]);
    if (grid.rows() == 1) // Only then does the cursor go along.
        SelRec(grid, range.row, range.col, range.rowSel, range.colSel);
}
catch (const Leave &) {
}

Align GetCellAlign(Grid &grid, int row, int col)
{
    return grid.align(row, col);
}

Color GetCellColor(Grid &grid, int row, int col)
{
    const OnError skip{Answer::Next};
    return grid.back(row, col);
}

void SetCellColor(Grid &grid, int row, int col, Color color)
{
    const OnError skip{Answer::Next};
    grid.cells(row, col).back(color);
}

void fitCellEditor(Grid &grid, TextBox &box)
{
    Font font = box.font();
    font.name = grid.font().name;
    box.setFont(font);
    box.setHeight(Twips(font.height())); // A zoomed sheet has larger letters than its window.
    if (grid.cellWidth() > 0 && grid.cellHeight() > 0)
        box.place({Twips(grid.cellLeft() + 20), Twips(grid.cellTop() + (grid.cellHeight() - box.height()) / 2),
                   Twips(std::max(0.0, grid.cellWidth() - 40)), box.height()});
}

void CellEdit(Grid &grid, TextBox &box)
{
    fitCellEditor(grid, box);
    box.setText(GridGetText(grid, grid.row(), grid.col()));
}

}
