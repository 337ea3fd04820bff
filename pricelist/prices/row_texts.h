// What the grid shows of a row or an item.
#pragma once

#include "price_book.h"

#include "platform/graphics/color.h"

#include <QStringList>

namespace Prices {

struct RowTexts {
    QString mark;
    QString number;
    QString name;
    QString linkSign; // stands where other rows have their unit or price
    QString unit;
    QString price;
    QString cost;
    Color back = White;
    Color fore = Black;
};
RowTexts udDump(const PriceBook &, int row);

// Headings count 1, 2, 3 on each level, with a dash for each level below the first; the items below one (1), (2), (3).
QStringList ItemNumberTexts(const QList<PriceItem> &);

}
