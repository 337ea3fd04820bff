#include "price_row.h"

#include "platform/values/value.h"

#include <algorithm>

namespace Prices {

void PriceRow::set(Column column, const QString &text)
{
    if (has(column))
        values[column - 1].setText(text);
}

void PriceRow::datePrices(const PriceRow &before)
{
    const auto isSame = [&](Column column) { return (*this)[column] == before[column]; };
    for (int line = 0; line < priceLines; ++line)
        if (const QString text = (*this)[price(line)];
            !text.isEmpty() && text != "0" && !(isSame(price(line)) && isSame(ListPrice)))
            set(date(line), now().toString("yyyy/MM/dd"));
}

std::optional<Link> PriceRow::link() const
{
    const QByteArray content = values.value(Content - 1).bytes();
    if (!content.startsWith(Link::Variants) && !content.startsWith(Link::Products))
        return {};
    const int list = content.mid(1).trimmed().toInt();
    if (list <= 0)
        return {};
    return Link{Link::Kind(content.front()), list};
}

void PriceRow::keepFromLinking()
{
    if (link())
        set(Content, ' ' + (*this)[Content]);
}

// The panel proposes a date for each price line that the cursor enters. Those of unused lines at the end are left out.
QByteArray PriceRow::bytes() const
{
    PriceRow tidy = *this;
    for (int line = priceLines - 1; line > 0 && tidy[price(line)].isEmpty() && tidy[person(line)].isEmpty(); --line)
        tidy.set(date(line), "");
    QByteArray lines;
    for (const StoredText &value : std::as_const(tidy.values))
        lines.append(value.bytes()).append(lineEnd);
    return lines;
}

}
