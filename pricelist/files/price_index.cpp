#include "price_index.h"

#include "shell/files/section_files.h"
#include "shell/members/office_day.h"

#include <QRegularExpression>

namespace Prices {

namespace {

constexpr char supplierHeading[] = "[SPONSER]";

QRegularExpressionMatch matched(const QRegularExpression &pattern, QByteArrayView line)
{
    return pattern.match(QString::fromLatin1(line));
}

std::optional<PriceItem> itemOf(QByteArrayView name, QByteArrayView listLine)
{
    static const QRegularExpression listAndLevel(R"(^ *(-?\d{0,9}) *(?:, *(-?\d{0,2}) *)?$)");
    const QRegularExpressionMatch numbers = matched(listAndLevel, listLine);
    if (!numbers.hasMatch())
        return {};
    const int level = numbers.captured(2).toInt();
    return PriceItem{StoredText(name), std::max(0, numbers.captured(1).toInt()),
                     level > 0 ? level : PriceItem::noHeading};
}

// The reader knows no way to escape a quotation mark, and a single one would swallow the commas behind it.
QString asField(QString text)
{
    if (text.count('"') % 2 != 0)
        text.replace('"', u'”');
    return text.contains(',') ? '"' + text.replace('"', u'”') + '"' : text;
}

}

PriceHeader::PriceHeader(QByteArrayView file) : text(file.toByteArray().leftJustified(length, ' ', true)) {}

// Two capitals stand for the member. Digits would be read as another day.
constexpr int capitals = 'Z' - 'A' + 1, memberAt = 6;

PriceHeader PriceHeader::dayLock(int member, const QByteArray &station)
{
    const QByteArray day = QByteArray::number(basBrisk::officeDay().day()).leftJustified(2);
    const int named = member < capitals * capitals ? std::max(member, 0) : 0;
    return PriceHeader("LOCK" + day + char('A' + named / capitals) + char('A' + named % capitals) + station);
}

int PriceHeader::member() const
{
    const char high = text[memberAt], low = text[memberAt + 1];
    const auto isCapital = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
    return isDayLock() && isCapital(high) && isCapital(low) ? (high - 'A') * capitals + low - 'A' : 0;
}

bool PriceHeader::isTodaysLock() const
{
    return isDayLock() && text.mid(4, 2).trimmed().toInt() == basBrisk::officeDay().day();
}

PriceIndex PriceIndex::ofBytes(QByteArrayView file)
{
    PriceIndex index;
    const QList<QByteArrayView> lines = linesOf(file);
    if (lines.size() < 2) { // A station has opened a price list that nobody has saved yet.
        index.damaged = !lines.isEmpty() && lines[0].size() > PriceHeader::length;
        return index;
    }

    static const QRegularExpression counterAndCount(R"(^ *(-?\d{1,9})(?: +(\d{1,9}))? *$)");
    const QRegularExpressionMatch numbers = matched(counterAndCount, lines[1]);
    const int count = numbers.captured(2).toInt();
    index.counter = numbers.captured(1).toInt();

    QList<PriceItem> items;
    qsizetype next = 2;
    for (; (items.size() < count || !numbers.hasMatch()) && next + 1 < lines.size(); next += 2) {
        const std::optional<PriceItem> item = itemOf(lines[next], lines[next + 1]);
        if (!item)
            break;
        items.append(*item);
    }
    index.damaged = !numbers.hasMatch() || items.size() != count || lines[0].size() < PriceHeader::length;
    index.items = PriceTable(std::move(items));

    const auto heading = std::find(lines.begin() + next, lines.end(), QByteArrayView(supplierHeading));
    const QList<QByteArrayView> names(lines.begin() + next, heading);
    for (int line = 0; line < priceLines; ++line)
        index.lineNames[size_t(line)] = StoredText(names.value(line));
    // With too low a count, items stand where the names belong.
    const QList<QByteArrayView> surplus = names.mid(priceLines);
    index.damaged |= !std::ranges::all_of(surplus, &QByteArrayView::isEmpty) ||
                     (!surplus.isEmpty() && names[1].contains(',') && itemOf(names[0], names[1]));

    for (auto line = heading; line != lines.end(); ++line)
        if (line != heading && !line->isEmpty())
            index.supplierLines.emplace_back(*line);
    return index;
}

QByteArray PriceIndex::bytes(const PriceHeader &header) const
{
    QList<QByteArray> lines{header.bytes(), QString(" %1  %2 ").arg(counter).arg(items.count()).toLatin1()};
    for (const PriceItem &item : items.all()) {
        lines += item.name.bytes();
        lines += (item.list > 0 ? QByteArray::number(item.list) : "") + ',' + QByteArray::number(item.level);
    }
    for (const StoredText &name : lineNames)
        lines += name.bytes();
    if (!supplierLines.isEmpty())
        lines += supplierHeading;
    for (const StoredText &supplier : supplierLines)
        lines += supplier.bytes();
    return lines.join(lineEnd) + lineEnd;
}

QList<Supplier> PriceIndex::suppliers() const
{
    QList<Supplier> table;
    for (const StoredText &line : supplierLines) {
        int position = 0;
        const auto field = [&] { return basQuillon::SplitField(line.text(), position); };
        table.append({field(), field(), field()});
    }
    return table;
}

void PriceIndex::setSuppliers(const QList<Supplier> &table)
{
    const QList<Supplier> before = suppliers();
    if (table == before)
        return;
    QList<StoredText> lines;
    for (const Supplier &supplier : table) {
        StoredText line = supplierLines.value(before.indexOf(supplier));
        if (line.isEmpty())
            line.setText(asField(supplier.name) + ',' + asField(supplier.key) + ',' + asField(supplier.text));
        lines += line;
    }
    supplierLines = lines;
    items.changed = true;
}

void PriceIndex::dropBlankEnd()
{
    while (items.count() > 0 && items.all().last().name.isEmpty() && items.all().last().list == 0)
        items.remove(items.count(), 1);
}

}
