// What one detail panel shows, and where its cursor stands.
#pragma once

#include "line.h"

// A sheet below a part head shows one part as any other sheet would, or the quantities or amounts of all side by side.
enum class PartDisplay { Standard, Quantities, Amounts };

struct clsEstMdi {
    int nephew = -1;          // The panel shows this sheet, or nothing at -1.
    int DBrow = 0, DBcol = 0; // The cursor stands in this cell of the grid.
    PartDisplay Bdsp = PartDisplay::Standard;
    int Bpos = 0;                 // The standard display shows this part; other sheets have part 0.
    float mds = 1;                // Fonts and rows are zoomed by this factor.
    int mdar = 0;                 // The panel's place in the order of use; the one used last has 0.
    int nextRow = 0, nextCol = 0; // The cell editor opens here when it next gets the focus.
    int Number = 0;               // The cursor's row belongs to this line,
    Side cost = Side::Estimate;   // and to this side of it.
    bool gk = false;              // The cost rows are shown.
    int selBegin = 0;             // A selection of lines was begun here.
};
