// One row of a names list: a price, or a link that leads to a further list.
#pragma once

#include "stored_text.h"

#include <optional>

namespace Prices {

inline constexpr int priceLines = 3; // Each row has them; they count from 0.

// A list belongs to one row alone, until 項目再編成 shows each among the items. So the copy of a row needs a copy of
// its list.
struct Link {
    enum Kind : char { Variants = '>', Products = '}' }; // of the row's own name; of a supplier
    Kind kind;
    int list;
};

class PriceRow {
public:
    enum Column {
        Name = 1,
        Content,
        Unit,
        Cost,
        Note,
        FirstPrice, // Price, person and date follow for each of the price lines.
        CostCode = 15,
        ListPrice,
        Rate, // Percent of the list price, for a line without a price.
        Carried,
        Maker,
        Model,
        Supplier,
        SupplierDetail,
        Reference,
        Colours,
    };
    static constexpr int oldColumns = 14;
    static constexpr int usualColumns = Colours;
    static constexpr Column price(int line) { return Column(FirstPrice + 3 * line); }
    static constexpr Column person(int line) { return Column(price(line) + 1); }
    static constexpr Column date(int line) { return Column(price(line) + 2); }

    explicit PriceRow(int columns = usualColumns) : values(columns) {}
    explicit PriceRow(QList<StoredText> read) : values(std::move(read)) {}

    int columns() const { return int(values.size()); }
    void widen(int wanted) { values.resize(std::max(wanted, columns())); }

    // A column that the row lacks is empty and takes nothing.
    bool has(Column column) const { return column <= columns(); }
    QString operator[](Column column) const { return values.value(column - 1).text(); }
    void set(Column, const QString &);

    void datePrices(const PriceRow &before); // those that have changed, with today

    std::optional<Link> link() const;
    void setLink(Link target) { set(Content, QChar(char(target.kind)) + QString::number(target.list)); }
    void keepFromLinking(); // A content such as ">50" would otherwise open a stranger's list.
    bool isSupplierRow() const { return !(*this)[Supplier].isEmpty(); }

    QByteArray bytes() const;
    bool operator==(const PriceRow &) const = default;

private:
    QList<StoredText> values;
};

}
