// Formulas that read lines which were deleted or cut. These count 0, and the user is told before an offer goes out.
#pragma once

#include <QString>

class clsEstData;
class clsEstimate;

namespace LostLines {

bool areRead(const clsEstData &);
QString readers(const clsEstimate &); // Names the lines with such formulas, in all sheets that are in memory.

}
