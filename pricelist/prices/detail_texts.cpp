#include "detail_texts.h"

#include "shell/text/number_format.h"

namespace Prices {

namespace {

bool isOfPriceLine(PriceRow::Column column, PriceRow::Column (*kind)(int))
{
    return column == kind(0) || column == kind(1) || column == kind(2);
}

bool isAmount(PriceRow::Column column)
{
    return column == PriceRow::Cost || column == PriceRow::ListPrice || isOfPriceLine(column, PriceRow::price);
}

QString storedText(PriceRow::Column column, const QString &typed)
{
    const QString text = typed.trimmed();
    return isAmount(column) && !text.isEmpty() ? basQuillon::CleanNumberText(text) : text;
}

}

QString shownNumber(const QString &text)
{
    return basQuillon::NumFormat(text).trimmed();
}

QString shownText(const PriceRow &row, PriceRow::Column column)
{
    const QString text = row[column];
    if (isAmount(column))
        return shownNumber(text);
    if (!isOfPriceLine(column, PriceRow::date))
        return text;
    if (text.trimmed() == "0:00:00") // Older versions wrote this for no date.
        return {};
    return isDate(text) ? format(*toDate(text), "yyyy/mm/dd") : text;
}

PriceRow withChanges(PriceRow row, const DetailTexts &texts)
{
    for (auto text = texts.begin(); text != texts.end(); ++text)
        if (text->trimmed() != shownText(row, text.key()).trimmed())
            row.set(text.key(), storedText(text.key(), *text));
    return row;
}

}
