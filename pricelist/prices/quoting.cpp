#include "quoting.h"

#include "shell/text/number_format.h"

namespace Prices {

namespace {

QString percentOfListPrice(const PriceRow &row, const QString &percent)
{
    const Money listPrice = basQuillon::ToCurrency(row[PriceRow::ListPrice]);
    return generalText(Value(listPrice).number() * leadingNumber(percent) / 100);
}

QString amountOf(const PriceRow &row, PriceRow::Column column)
{
    const QString text = row[column];
    return text.endsWith('%') && row.has(PriceRow::ListPrice) ? percentOfListPrice(row, text) : text;
}

QString supplierText(const PriceRow &row)
{
    const QString make = row[PriceRow::Maker].isEmpty() ? row[PriceRow::Model] : row[PriceRow::Maker];
    QString text = make.isEmpty() ? QString() : '[' + make + ']';
    if (row.isSupplierRow() || !row[PriceRow::SupplierDetail].isEmpty())
        text += '<' + row[PriceRow::Supplier] + "::" + row[PriceRow::SupplierDetail] + '>';
    return text;
}

}

QString priceOf(const PriceRow &row, int line)
{
    const bool hasRate = !row[PriceRow::ListPrice].isEmpty() && !row[PriceRow::Rate].isEmpty();
    if (row[PriceRow::price(line)].isEmpty() && hasRate)
        return percentOfListPrice(row, row[PriceRow::Rate]);
    return amountOf(row, PriceRow::price(line));
}

QString costOf(const PriceRow &row)
{
    return amountOf(row, PriceRow::Cost);
}

QuoteLine oneData(const PriceItem &item)
{
    return {.name = item.name.text(), .unit = "式"};
}

// A link row keeps the prices of the row that it was made of, but the list shows none of them.
QuoteLine oneData(const PriceList &list, int number, int line)
{
    const PriceRow &row = list.rows[number];
    if (row == list.blankRow()) // It only parts others.
        return {};
    if (list.linkAt(number))
        return {.name = list.nameOf(number), .unit = row[PriceRow::Unit]};
    const bool isVariant = list.owner && list.owner->kind == Link::Variants;
    return {
        .name = list.nameOf(number),
        .specification = row[PriceRow::Content],
        .unit = row[PriceRow::Unit],
        .costPrice = costOf(row),
        .costName = row[PriceRow::Note],
        .price = priceOf(row, line),
        .listPrice = row[PriceRow::ListPrice],
        .costSpecification = supplierText(row),
        .isNamedAbove = !isVariant && row[PriceRow::Name].isEmpty(),
    };
}

}
