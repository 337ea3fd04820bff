// Rows of a table that sum up others. Each becomes a subtotal line if one takes in the same lines there, and goes on
// doing so whatever their prices become.
#pragma once

#include "document/data/clsEstData.h"

#include <array>

class TableSums {
public:
    TableSums(const clsEstData &into, int line);

    void addLine(size_t row);
    int levelFrom(size_t row); // of the subtotal that takes in all lines from this row on; 0: there is none

private:
    std::array<size_t, 3>
        first{}; // What a subtotal of each level begins with, from 1. 0: nothing; ofSheet: a line above
    std::vector<size_t> lines;
    int highest = 0; // A subtotal of a higher level would take lines from one further down.
};
