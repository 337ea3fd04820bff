// Formulas that count 0 although nobody meant it: they read lines that were deleted or cut, or hold what no formula
// knows. One that only lacks a value as yet is sound. The user is told where he types them, and before an offer goes
// out.
#pragma once

#include <QString>
#include <vector>

class clsEstData;

namespace FormulaDoubts {

bool readLostLines(const clsEstData &);
QString at(const QString &formula);            // Says how it is written. Empty: it can be calculated, or is none.
QString in(const std::vector<clsEstData *> &); // Names the lines with such formulas.

}
