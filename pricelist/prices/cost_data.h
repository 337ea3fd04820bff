// Prices from published cost data (積算資料), taken into the open list.
#pragma once

#include "price_book.h"

#include <QMap>

namespace Prices {

using CostRecord = QMap<PriceRow::Column, QString>; // from the name to the code

struct CostData {
    // Without a name, records bring new prices for the rows that have their code. With one they are new rows.
    QList<CostRecord> stp;

    // When there are no records: prices by their code, for one of the price lines.
    QMap<QString, QString> prices;
    int line = 0;

    bool bringsRows() const { return !stp.isEmpty() && !stp.first().value(PriceRow::Name).isEmpty(); }
};

void passSupplierRows(PriceBook &); // moves the current row below them
void updateByCode(PriceBook &, const CostData &);
[[nodiscard]] Outcome insertRecords(PriceBook &, const QList<CostRecord> &);

}
