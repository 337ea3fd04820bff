// A names list, as "pr<N>.dt" holds it: a title, the numbers of rows and columns, then one value a line.
#pragma once

#include "price_row.h"
#include "price_table.h"

namespace Prices {

struct PriceList {
    int number = 0; // 0: an item that has no list, looked into by a station that may not give it one
    int columns = PriceRow::usualColumns;
    PriceTable<PriceRow> rows;

    // The file does not hold what it announces. The rows are what could be made of it, and must not take its place.
    bool damaged = false;

    static QString fileName(int number) { return QString("pr%1.dt").arg(number); }
    static PriceList ofBytes(int number, QByteArrayView);
    QByteArray bytes() const;

    PriceRow blankRow() const { return PriceRow(columns); }
    PriceRow rowOrBlank(int row) const { return rows.has(row) ? rows[row] : blankRow(); }
    QString nameOf(int row) const; // A row without a name belongs to the one above it.
    void widen(int columns);
};

}
