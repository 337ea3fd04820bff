// Figures as they stand in other people's tables.
#pragma once

#include "platform/values/money.h"

#include <optional>
#include <QString>

// "10%" is a tenth, and a lone dash is nothing, also behind a yen sign. Decimals beyond the fourth are cut, as when
// they are typed.
std::optional<Money> figureIn(const QString &cell);

// "12.5㎡", "１式" and "一式" hold a quantity and its unit.
struct CountedUnit {
    QString quantity, unit;
};
std::optional<CountedUnit> countedUnitIn(const QString &cell);
