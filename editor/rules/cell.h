// One cell of a sheet's grid: which value of which line it stands for, and what may be typed into it.
#pragma once

#include "document/view/sheet_table.h"
#include "shell/members/rights.h"

struct Cell {
    // A figure that is typed into the amount column is the line's price. Nothing is typed into the sum of the parts.
    enum class Kind { Name, Specification, Unit, Quantity, Price, PartAmount, Note, ProfitRate, Sum };
    using enum Kind;

    // What in the sheet itself keeps a cell from being typed into.
    enum class Obstacle { None, Subtotal, LumpSum, SheetBelow, Other };

    Cell(const clsEstData &, const clsEstMdi &, int gridRow, int gridCol);

    int row;
    int col;
    int line;
    Side side;
    PartDisplay display;
    SheetTable::Slot slot;
    Kind kind;
    DataColumn column;

    bool holdsFigure() const { return kind == Quantity || kind == Price || kind == PartAmount; }
    Right::Path right(const clsEstData &, Right::Kind) const; // to the value that typing here changes
    Obstacle obstacle(const clsEstData &) const;
    QString text(const clsEstData &) const;    // as it is offered for typing
    int lengthLimit(const clsEstData &) const; // 0: there is none; -1: no further character has room
};

// A line of quantity 1 shows no price: its amount is typed instead.
bool showsAmountOnly(const clsEstData &, int line, Side, int part);
