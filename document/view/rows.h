// In a sheet's grid every line takes two rows, the estimate's and the cost's. Row 0 holds the headings.
#pragma once

#include "document/data/line.h"

constexpr int rowOf(int line, Side side = Side::Estimate)
{
    return side == Side::Estimate ? 2 * line - 1 : 2 * line;
}

constexpr int RowToLine(int row)
{
    return (row + 1) / 2;
}

constexpr Side sideOf(int row)
{
    return row % 2 ? Side::Estimate : Side::Cost;
}
