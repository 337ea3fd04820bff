// The lines below a part head as one table, with a column for each part.
#pragma once

#include "line.h"

#include <optional>
#include <QList>

class clsEstimate;

// The sheet that a path like "3-2" leads to: 0 for an empty path, -1 where there is none.
int MoveTo(clsEstimate &, const QString &path);

enum class PartFigures { Quantities, Amounts };

// Row 0 holds the titles. Every further row begins with its line's level; the amounts end with a row of totals.
using PartRows = QList<QList<Value>>;

// Nothing when one of the sheets cannot be read.
std::optional<PartRows> getBuibetuData(clsEstimate &, int head, int deepestLevel, PartFigures, Side);

bool isBlankPart(clsEstimate &, int head, int part); // It has no texts, and no figures of its own in any sheet.
