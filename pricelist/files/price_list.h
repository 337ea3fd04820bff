// A names list, as "pr<N>.dt" holds it: a title, the numbers of rows and columns, then one value a line.
#pragma once

#include "price_row.h"
#include "price_table.h"

namespace Prices {

struct PriceList {
    int number = 0; // 0: an item that has no list, looked into by a station that may not give it one
    int columns = PriceRow::usualColumns;
    PriceTable<PriceRow> rows;
    struct Owner {
        Link::Kind kind;
        QString name;
    };
    std::optional<Owner> owner; // the row of a names list that leads here

    // The file does not hold what it announces. The rows are what could be made of it, and must not take its place.
    bool damaged = false;

    static QString fileName(int number) { return QString("pr%1.dt").arg(number); }
    static PriceList ofBytes(int number, QByteArrayView);
    QByteArray bytes() const;

    PriceRow blankRow() const { return PriceRow(columns); }
    PriceRow rowOrBlank(int row) const { return rows.has(row) ? rows[row] : blankRow(); }
    std::optional<Link> linkAt(int row) const { return owner ? std::nullopt : rowOrBlank(row).link(); }

    // What a row is called: variants like the row that leads to them, and a row without a name like the one above it.
    QString nameOf(int row) const;
    void widen(int columns);
};

}
