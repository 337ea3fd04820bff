#include "price_list.h"

#include "shell/core/company.h"

namespace Prices {

namespace {

constexpr int mostColumns = 1000;

struct Counts {
    qsizetype rows;
    int columns;
};

std::optional<Counts> countsOf(QByteArrayView line)
{
    const QList<QByteArray> numbers = line.toByteArray().split(',');
    bool isNumber = false;
    const int rows = numbers[0].trimmed().toInt(&isNumber);
    const int columns = numbers.size() > 1 ? numbers[1].trimmed().toInt() : PriceRow::oldColumns;
    if (!isNumber || rows < 0 || columns < 1 || columns > mostColumns)
        return {};
    return Counts{rows, columns};
}

}

PriceList PriceList::ofBytes(int number, QByteArrayView file)
{
    PriceList list{.number = number};
    if (file.isEmpty())
        return list;
    const QList<QByteArrayView> lines = linesOf(file);
    const std::optional<Counts> counts = countsOf(lines.value(1));
    if (!counts) {
        list.damaged = true;
        return list;
    }

    QList<QByteArrayView> values = lines.mid(2);
    const qsizetype announced = counts->rows * counts->columns;
    while (values.size() > announced && values.last().isEmpty())
        values.removeLast();
    list.damaged = values.size() != announced;
    list.columns = std::max(counts->columns, company.DosCompat ? PriceRow::oldColumns : PriceRow::usualColumns);

    QList<PriceRow> rows;
    for (qsizetype first = 0; first < values.size(); first += counts->columns) {
        QList<StoredText> row(list.columns);
        for (int column = 0; column < counts->columns; ++column)
            row[column] = StoredText(values.value(first + column));
        rows.emplace_back(std::move(row));
    }
    list.rows = PriceTable(std::move(rows));
    return list;
}

QByteArray PriceList::bytes() const
{
    QByteArray file = "PRICE OF " + fileName(number).toLatin1() + lineEnd;
    file += ' ' + QByteArray::number(rows.count()) + ' ';
    if (columns != PriceRow::oldColumns)
        file += ", " + QByteArray::number(columns) + ' ';
    file += lineEnd;
    for (const PriceRow &row : rows.all())
        file += row.bytes();
    return file;
}

QString PriceList::nameOf(int row) const
{
    if (owner && owner->kind == Link::Variants)
        return owner->name;
    while (row > 1 && rowOrBlank(row)[PriceRow::Name].isEmpty())
        --row;
    return rowOrBlank(row)[PriceRow::Name];
}

void PriceList::widen(int wanted)
{
    columns = std::max(columns, wanted);
    for (int row = 1; row <= rows.count(); ++row)
        rows.change(row, [&](PriceRow &narrow) { narrow.widen(columns); });
}

}
