// Which lines may have a sheet below them, and what a line needs before it gets one.
#pragma once

#include <optional>
#include <QString>

class clsEstData;

namespace SubItems {

// Each answers why the line cannot have a sheet below it, or nothing when it can.
std::optional<QString> refusalByKind(const clsEstData &, int line);
std::optional<QString> MakeDown(const clsEstData &, int line); // A price of its own would be overwritten.
std::optional<QString> refusal(const clsEstData &, int line);  // for these or for any other reason

// Call it with the first entry in a sheet: the line above gets the units and quantities by which the sheet's sum
// counts, where it has none.
void completeAbove(const clsEstData &);

}
