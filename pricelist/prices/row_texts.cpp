#include "row_texts.h"

#include "quoting.h"

#include "shell/text/company_names.h"
#include "shell/text/number_format.h"

#include <map>

namespace Prices {

namespace {

// A formula is worked out by the estimate that gets it.
QString amountText(const QString &amount)
{
    if (amount.startsWith('='))
        return amount;
    return format(isNumeric(amount) ? Value(amount).number() : leadingNumber(amount), "#,###,###");
}

QString priceText(const PriceRow &row, int line)
{
    const QString price = priceOf(row, line);
    if (price.isEmpty() && row.has(PriceRow::Rate) && !row[PriceRow::ListPrice].isEmpty())
        return '<' + row[PriceRow::ListPrice] + '>';
    return amountText(price);
}

QString referenceSign(const QString &reference)
{
    if (reference.isEmpty())
        return {};
    return reference.startsWith("http", Qt::CaseInsensitive) ? ":" : "@";
}

QString nameText(const PriceBook &book, int number)
{
    const PriceRow &row = book.list().rows[number];
    if (book.linkAt(number))
        return row[PriceRow::Name];
    if (book.level() == Level::SubList && book.linkRow().link()->kind == Link::Variants)
        return row[PriceRow::Content];
    return row[PriceRow::Name] + ':' + row[PriceRow::Content];
}

Color colourOf(const QString &hexadecimal, Color otherwise)
{
    bool isColour = false;
    const Color colour = hexadecimal.trimmed().toUInt(&isColour, 16);
    return isColour ? colour : otherwise;
}

}

RowTexts udDump(const PriceBook &book, int number)
{
    const PriceRow &row = book.list().rows[number];
    const QString colours = row[PriceRow::Colours];
    RowTexts texts{
        .number = referenceSign(row[PriceRow::Reference]) + QString::number(number),
        .name = basQuillon::ShortCorp(nameText(book, number)),
        .back = colourOf(colours.section(':', 0, 0), White),
        .fore = colourOf(colours.section(':', 1), Black),
    };
    if (const std::optional<Link> link = book.linkAt(number)) {
        texts.linkSign = link->kind == Link::Variants ? ">>" : "$";
        return texts;
    }
    const std::optional<int> marked = book.markedLine(number);
    if (marked)
        texts.mark = QString(">-=").at(*marked);
    texts.unit = row[PriceRow::Unit];
    texts.price = priceText(row, book.shownLine(number));
    texts.cost = amountText(row[PriceRow::ListPrice].isEmpty() ? row[PriceRow::Cost] : costOf(row));
    return texts;
}

QStringList ItemNumberTexts(const QList<PriceItem> &items)
{
    QStringList texts;
    std::map<int, int> headings; // how many each level has had since the last heading above it
    int ordinary = 0;
    for (const PriceItem &item : items) {
        if (!item.isHeading()) {
            texts += QString("(%1)").arg(++ordinary);
            continue;
        }
        ordinary = 0;
        headings.erase(headings.upper_bound(item.level), headings.end());
        texts += QString(item.level - 1, '-') + QString::number(++headings[item.level]);
    }
    return texts;
}

}
