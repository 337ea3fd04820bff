// "Price.dt": the items with the numbers of their names lists, the names of the price lines, and the suppliers.
#pragma once

#include "price_row.h"
#include "price_table.h"

#include <array>

namespace Prices {

// The first ten bytes of the index say who may write the price list.
class PriceHeader {
public:
    static constexpr int length = 10;
    explicit PriceHeader(QByteArrayView file = {});

    static PriceHeader free() { return PriceHeader("PRICE ITEM"); }
    static PriceHeader locked() { return PriceHeader("LOCKED"); } // for everybody, until somebody unlocks it
    static PriceHeader dayLock(int member = 0, const QByteArray &station = {}); // It has the list open today.

    bool isLocked() const { return text.startsWith("LOCKED"); }
    bool isDayLock() const { return text.startsWith("LOCK") && !isLocked(); } // of whichever day
    bool isTodaysLock() const;
    int member() const; // who has it open, or 0
    const QByteArray &bytes() const { return text; }
    bool operator==(const PriceHeader &) const = default;

private:
    QByteArray text;
};

struct PriceItem {
    static constexpr int noHeading = -1;

    StoredText name;
    int list = 0;          // 0: it has none yet
    int level = noHeading; // of a heading in the item tree, from 1

    bool isHeading() const { return level > 0; }
    bool operator==(const PriceItem &) const = default;
};

struct Supplier {
    QString name;
    QString key; // by which rows name him
    QString text;

    bool operator==(const Supplier &) const = default;
};

struct PriceIndex {
    int counter = 0;             // where the search for a free list number begins
    PriceTable<PriceItem> items; // Its flag `changed` stands for the whole index.
    std::array<StoredText, priceLines> lineNames;
    QList<StoredText> supplierLines;

    // The file does not hold what it announces. The items are what could be made of it.
    bool damaged = false;

    static PriceIndex ofBytes(QByteArrayView);
    QByteArray bytes(const PriceHeader &) const;

    QList<Supplier> suppliers() const;
    void setSuppliers(const QList<Supplier> &);
    void dropBlankEnd();
};

}
