// Rows of a table that sum up those above them. Each becomes a subtotal line if one shows the same figure there.
#pragma once

#include "document/data/clsEstData.h"

#include <array>

class TableSums {
public:
    TableSums(const clsEstData &into, int line);

    void addLine(Money worth);
    int subtotalFor(const QString &name, std::optional<Money> sum); // its level; 0: no subtotal line shows this

private:
    struct Open {    // what a subtotal of a level sums up
        Money above; // in the sheet
        Money here;
        int lines = 0;
    };

    std::array<Open, 3> levels;
    int highest = 0; // A subtotal of a higher level would take lines from one further down.
};
