// Where the cell editor goes next. It passes over what cannot be typed into, and stores nothing: a target may be the
// first row behind the last line, which the editor then adds.
#pragma once

#include "document/view/sheet_table.h"

#include <functional>

struct GridPlace {
    int row = 1;
    int col = 1;

    bool operator==(const GridPlace &) const = default;
};

class CursorMove {
public:
    // KeepCol outlives the move: it is the column to return to after lines that lack it, or 0.
    CursorMove(const clsEstData &, const clsEstMdi &, int &KeepCol);

    enum Direction { Back = -1, Forward = 1 };
    GridPlace across(GridPlace from, Direction); // to the next cell in reading order
    // Only rows that are shown count; upward is below 0.
    GridPlace byRows(GridPlace from, int count) { return toRow(from, from.row + count * rowStep()); }
    GridPlace toRow(GridPlace from, int row);
    GridPlace clicked(GridPlace);
    GridPlace settled(GridPlace) const; // A row and a column that are shown, and of price and amount the one to type.

private:
    bool isStop(GridPlace) const;
    bool isSubtotalFigure(GridPlace) const;
    bool isLumpSum(int row) const;
    bool isMissingInOldFiles(GridPlace) const;
    int nearest(int col, const std::function<bool(int)> &suits) const;
    int nearestShown(int col) const
    {
        return nearest(col, [this](int near) { return table.width(near) > 0; });
    }
    int lastCol() const { return int(table.columns.size()) - 1; }
    int lastRow() const;
    int rowStep() const { return view.gk ? 1 : 2; }
    bool isStandard() const { return view.Bdsp == PartDisplay::Standard; }

    const clsEstData &sheet;
    const clsEstMdi &view;
    const SheetTable table;
    int &keptCol;
};
