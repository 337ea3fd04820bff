// The rows that are marked for quoting, in the order in which they were marked, across lists and levels.
#pragma once

#include "document/peers/quote_line.h"
#include "pricelist/files/price_list.h"

#include <optional>
#include <QList>

namespace Prices {

struct RowKey {
    int list = 0; // 0: the items
    int row = 0;

    bool operator==(const RowKey &) const = default;
};

class QuoteMarks {
public:
    static constexpr int most = 30;

    struct Mark {
        RowKey key;
        int line; // the price line that it quotes
        QuoteLine record;
        QString item; // its name
        std::optional<PriceList::Owner> owner = {};
    };

    int count() const { return int(marks.size()); }
    bool isEmpty() const { return marks.isEmpty(); }
    const QList<Mark> &all() const { return marks; }
    std::optional<int> lineOf(const RowKey &) const;
    QList<QuoteLine> records() const;

    [[nodiscard]] bool set(const Mark &); // A marked row keeps its turn. False: there are too many.
    void remove(const RowKey &key)
    {
        marks.removeIf([&](const Mark &mark) { return mark.key == key; });
    }
    void clear() { marks.clear(); }

private:
    QList<Mark> marks;
};

}
