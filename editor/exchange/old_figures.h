// Tables of a changed contract show in brackets what was agreed on before, next to what counts now:
//
//     掘削    m3    (120)    1,000    (120,000)
//                    130     1,000     130,000
//
// Elsewhere an amount in brackets is a negative one.
#pragma once

#include "table_columns.h"

bool isBracketed(const QString &cell); // It holds a figure.

// Takes out the rows with the old figures. What only they name passes to the rows that count.
std::vector<TableRow> takeOld(std::vector<TableRow> &);
