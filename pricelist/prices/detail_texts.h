// A row as the boxes of the detail panel and the detail window show it, and what comes back from them.
#pragma once

#include "pricelist/files/price_list.h"

#include <QMap>

namespace Prices {

using DetailTexts = QMap<PriceRow::Column, QString>;

QString shownNumber(const QString &); // "1200.5" is "1,200.5"; "80%" stays as it is
QString shownText(const PriceRow &, PriceRow::Column);

// A box that still holds what was filled in leaves its column alone: an empty price is not the same as 0.
PriceRow withChanges(PriceRow, const DetailTexts &);

}
