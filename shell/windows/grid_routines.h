// Cells by row and column, and the text box over one of them. Rows and columns count from 0, the fixed ones included.
#pragma once

#include "platform/controls/text_box.h"
#include "platform/grid/grid.h"
#include "platform/values/value.h"

#include <optional>

namespace basQuillon {

// Rows beyond the end are added; columns below 0 count from the right.
void GridPutText(Grid &, int row, int col, const Value &, At = {});
QString GridGetText(Grid &, int row, int col); // "" where there is no such cell

enum { ClearFixedRows = 1, ClearFixedCols = 2 };
void GridClear(Grid &, int options = 0); // texts only

void fitCellEditor(Grid &, TextBox &); // lays the box over the cursor's cell
void CellEdit(Grid &, TextBox &);      // likewise, with the cell's text

// What follows is for other editions.
Color GetCellColor(Grid &, int row, int col);
void SetCellColor(Grid &, int row, int col, Color);
using MaybeIndex = std::optional<int>;

// What lies beyond the last row or column is cut to it, but for the first row.
void SelRec(Grid &, int row, MaybeIndex col = {}, MaybeIndex rowSel = {}, MaybeIndex colSel = {});
void CellAlign(Grid &, const Value &align, MaybeIndex row = {}, MaybeIndex col = {}, MaybeIndex rowSel = {},
               MaybeIndex colSel = {}); // "L", "C", "R", or 0 left, 1 right, 2 centre
Align GetCellAlign(Grid &, int row, int col);

}
