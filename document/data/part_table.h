// The parts of a part head: what they are called wherever somebody comes back to them, and the lines below the head as
// one table, with a column for each.
#pragma once

#include "line.h"

#include <optional>
#include <QList>

class clsEstimate;

// The sheet that a path like "3-2" leads to: 0 for an empty path, -1 where there is none.
int MoveTo(clsEstimate &, const QString &path);

enum class PartFigures { Quantities, Amounts };

// Parts are numbered as the lines of their head, and come and go with these. Who remembers one keeps the identity of
// that line. On other sheets the only part is 0.
int partLine(const clsEstimate &, int sheet, int part);
int partNow(const clsEstimate &, int sheet, int line); // -1: it is gone.

// Row 0 holds the titles. Every further row begins with its line's level; the amounts end with a row of totals.
using PartRows = QList<QList<Value>>;

// Nothing when one of the sheets cannot be read.
std::optional<PartRows> getBuibetuData(clsEstimate &, int head, int deepestLevel, PartFigures, Side);

bool isBlankPart(clsEstimate &, int head, int part); // It has no texts, and no figures of its own in any sheet.
