#include "table_rows.h"

#include "line_block.h"
#include "table_words.h"

#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <algorithm>
#include <QRegularExpression>
#include <set>

namespace {

using Kind = DataColumn::Kind;
using Rows = std::vector<ReadRow>;

const UnitWords common; // 式 and 〃 mean the same to everybody.

Money figure(const TableRow &row, Kind kind)
{
    return figureIn(row[kind]).value_or(Money());
}

bool isBracketed(const QString &cell)
{
    static const QRegularExpression bracketed(R"(^[(（].*[)）]$)");
    return bracketed.match(cell).hasMatch() && figureIn(cell);
}

bool isGiven(const Value &figure)
{
    return figure.isText() ? figure.text().startsWith(u'=') : bool(figure.money());
}

// "1式" or "12㎡" may stand in one cell, whichever of the two it is, and beside a unit or a quantity of its own.
void separate(QString &quantity, QString &unit)
{
    const auto isUnit = [&](const QString &word) {
        return unit.isEmpty() || common.isLumpSum(word) || basQuillon::A2Z(word) == basQuillon::A2Z(unit);
    };
    if (const auto both = countedUnitIn(quantity); both && isUnit(both->unit)) {
        quantity = both->quantity;
        unit = unit.isEmpty() ? both->unit : unit;
    }
    else if (const auto inUnit = countedUnitIn(unit); inUnit && (quantity.isEmpty() || quantity == inUnit->quantity)) {
        quantity = inUnit->quantity;
        unit = inUnit->unit;
    }
}

Money worthOf(const SideCells &cells)
{
    const OnError skip{Answer::Next};
    const Money product = basQuillon::ToCurrency(cells.peace) * basQuillon::ToCurrency(cells.price);
    return UnitWords::isPercent(cells.unit) ? product / 100 : product;
}

Value valueOf(const QString &cell)
{
    const auto figure = figureIn(cell);
    return figure || cell.isEmpty() ? Value(figure.value_or(Money())) : Value(basQuillon::plainFormula(cell));
}

bool isOnce(const SideCells &cells)
{
    return cells.unit.isEmpty() || common.isLumpSum(cells.unit);
}

// The amount makes the price, but for formulas and what is right already.
void fitTo(SideCells &cells, Money amount)
{
    if ((cells.price.isText() && isGiven(cells.price)) || abs(worthOf(cells) - amount) < 1)
        return;
    if (!isGiven(cells.peace)) {
        cells.peace = Money(1);
        cells.unit = cells.unit.isEmpty() ? common.lumpSum : cells.unit;
    }
    priceByAmount(cells, amount, cells.unit, common);
}

// What all parts come to, unless the table says so itself
void addParts(TableRow &row)
{
    for (const Kind kind : {Kind::Quantity, Kind::Price, Kind::Amount}) {
        const bool isOfEach = kind == Kind::Price || (kind == Kind::Quantity && UnitWords::isPercent(row[Kind::Unit]));
        Money all;
        for (const TableRow &part : row.parts)
            all = isOfEach ? std::max(all, figure(part, kind)) : all + figure(part, kind);
        if (all && row[kind].isEmpty())
            row[kind] = generalText(all);
    }
}

// A lump sum or a percentage is divided by the amounts of the parts, or else by their quantities.
void shareOut(ReadRow &row)
{
    SideCells &cells = row.cells;
    const bool hasOwnPrices = common.isLumpSum(cells.unit) || UnitWords::isPercent(cells.unit);
    Money all, shared;
    for (const TableRow &part : row.written.parts)
        all += figure(part, Kind::Quantity);
    for (const TableRow &part : row.written.parts) {
        const Money quantity = figure(part, Kind::Quantity), share = quantity ? row.worth * quantity / all : Money();
        const Money amount = figureIn(part[Kind::Amount]).value_or(share);
        SideCells own{.unit = cells.unit, .peace = hasOwnPrices ? cells.peace : quantity, .price = cells.price};
        if (hasOwnPrices)
            priceByAmount(own, row.worth < 0 ? -abs(amount) : amount, cells.unit, common);
        else if (!part[Kind::Amount].isEmpty() && abs(worthOf(own) - amount) >= 1) // Its price is another one.
            row.unread += part[Kind::Amount];
        shared += floor(worthOf(own));
        cells.parts.push_back({.peace = own.peace, .price = own.price, .note = cells.note});
    }
    row.worth = cells.parts.empty() ? row.worth : shared;
}

// The names of sums may also be those of things: whatever has a price or a unit of its own is a line.
ReadRow::Role roleOf(const ReadRow &row)
{
    const QString &name = row.name(), &amount = row.written[Kind::Amount], &quantity = row.written[Kind::Quantity];
    if (row.called == Called::Discount)
        return ReadRow::Line;
    if (row.called == Called::Tax || isBracketed(amount.isEmpty() ? quantity : amount))
        return ReadRow::LeftOut;
    if (row.called == Called::Aside)
        return row.worth || isOnce(row.cells) ? ReadRow::LeftOut : ReadRow::Line;
    if (row.worth && row.written.filled() == 1)
        return ReadRow::Subtotal;
    const bool isNamedSum = quantity.isEmpty() ? name.contains(u'計') || namesCosts(name) : namesOnlySum(name);
    const bool isTitle = !row.worth && !isNamedSum; // 施工後
    return row.called == Called::Item || row.isPriced || !isOnce(row.cells) || isTitle ? ReadRow::Line
                                                                                       : ReadRow::Subtotal;
}

SideCells cellsOf(const TableRow &row, const UnitWords &words, QString &unitAbove)
{
    QString quantity = row[Kind::Quantity], unit = row[Kind::Unit];
    const auto isLumpSum = [&](const QString &word) { return words.isLumpSum(word) || common.isLumpSum(word); };
    if (unit.isEmpty() && isLumpSum(quantity))
        std::swap(quantity, unit);
    if (words.isDitto(unit) || unit == "同上")
        unit = unitAbove;
    separate(quantity, unit);
    if (!(unit + quantity + row[Kind::Price]).isEmpty()) // and no sum
        unitAbove = unit;
    SideCells cells{.name = row[Kind::Name], .form = row[Kind::Specification], .unit = unit, .note = row[Kind::Note]};
    cells.peace = valueOf(quantity);
    cells.price = valueOf(row[Kind::Price]);
    if (isLumpSum(unit) && !cells.peace.isText()) {
        cells.unit = common.lumpSum;
        if (isGiven(cells.peace) && !cells.price.isText())
            cells.price = worthOf(cells); // Here the price is all that it is worth.
        makeLumpSum(cells);
    }
    return cells;
}

int levelOf(const Rows &rows, size_t sum, const SubtotalScopes &scopes)
{
    const bool isOfAll = !rows[sum].worth && rows[sum].called == Called::Total;
    int level = 1;
    for (size_t at = 0; at < sum && isOfAll; ++at)
        level = std::max(level, rows[at].level + 1);
    for (; level <= scopes.highest; ++level) {
        size_t first = sum;
        while (first > 0 && rows[first - 1].level < level)
            --first;
        const TableSums sums{std::span(rows).subspan(first, sum - first)};
        const bool takesOthers = first == 0 && scopes.takeLinesAbove[size_t(level) - 1];
        if (!takesOthers && sums.lines > 0 && (!rows[sum].worth || abs(sums.total - rows[sum].worth) < sums.lines))
            return level;
    }
    return 0;
}

// So many of the sums are not those of any lines.
qsizetype doubtsIn(Rows rows)
{
    findLevels(rows, {}, ReadRow::Subtotal);
    const TableSums sums(rows);
    const auto isUnclear = [&](const ReadRow &row) {
        return row.isSum() && row.called != Called::Page && row.level == 0 && !sums.comeTo(&row);
    };
    const bool isRight = sums.comeTo(sums.last) || sums.comeTo(sums.largest);
    return std::ranges::count_if(rows, isUnclear) + (isRight ? 0 : qsizetype(rows.size()));
}

// 外構 300 is a heading above 門 200 and 塀 100, or stands in a summary if there is a 外構計 300 elsewhere.
void leaveOutRepetitions(Rows &rows)
{
    std::set<Money> sums;
    for (const ReadRow &row : rows)
        sums.insert(row.isSum() ? row.worth : Money());
    Money nextSum;
    for (size_t at = rows.size(); at-- > 0;) {
        ReadRow &row = rows[at];
        nextSum = row.isSum() ? row.worth : nextSum;
        Money rest = row.worth;
        for (size_t below = at + 1; below < rows.size() && rest > 0 && !rows[at + 1].isSum(); ++below)
            rest -= rows[below].counts() ? rows[below].worth : Money();
        const bool isInSummary = nextSum && nextSum != row.worth && sums.contains(row.worth);
        if (row.counts() && !row.isPriced && (!rest || isInSummary))
            row.role = ReadRow::Heading;
    }
}

}

Rows readRows(const std::vector<TableRow> &table, const UnitWords &words)
{
    Rows rows;
    QString unitAbove;
    for (const TableRow &written : table) {
        ReadRow &read = rows.emplace_back(ReadRow{.written = written});
        TableRow &row = read.written;
        // Tables of a changed contract show in brackets what was agreed on before: (120) above 130.
        if (row[Kind::Name].isEmpty() && rows.size() > 1 && isBracketed(rows[rows.size() - 2].written[Kind::Quantity]))
            for (const Kind text : {Kind::Name, Kind::Specification, Kind::Unit})
                row[text] = row[text].isEmpty() ? rows[rows.size() - 2].written[text] : row[text];
        addParts(row);
        read.called = calledBy(row[Kind::Name].isEmpty() ? row[Kind::Specification] : row[Kind::Name]);
        if (read.called != Called::Item && row[Kind::Amount].isEmpty() && row[Kind::Quantity].isEmpty())
            std::swap(row[Kind::Price], row[Kind::Amount]); // It stands below the prices.

        SideCells &cells = read.cells = cellsOf(row, words, unitAbove);
        auto amount = figureIn(row[Kind::Amount]);
        if (read.called == Called::Discount)
            amount = -abs(amount.value_or(worthOf(cells))); // Who writes 値引 means less.
        read.isProduct = amount && abs(worthOf(cells) - *amount) < 1;
        if (amount)
            fitTo(cells, *amount);
        else if (cells.price == Value(Money()) && !row[Kind::Amount].isEmpty())
            cells.price = row[Kind::Amount]; // "別途" is at least to be seen.
        read.worth = amount.value_or(worthOf(cells));
        read.isItem = read.worth || isGiven(cells.peace) || cells.price != Value(Money());
        read.isPriced =
            !row[Kind::Price].isEmpty() && (!isOnce(cells) || figureIn(row[Kind::Quantity]).value_or(1) != Money(1));
        shareOut(read);
        if (!read.worth && read.unread.isEmpty())
            read.unread = QStringList{row[Kind::Amount], row[Kind::Price]}.filter(QRegularExpression("[^0]"));
        read.role = roleOf(read);
        if (read.role == ReadRow::Subtotal && read.name().isEmpty())
            cells.name = "合計";
    }
    return rows;
}

TableSums::TableSums(std::span<const ReadRow> rows)
{
    for (const ReadRow &row : rows) {
        total += row.counts() ? row.worth : Money();
        lines += row.role == ReadRow::Line && row.isItem;
        tax += row.called == Called::Tax ? row.worth : Money();
        last = row.isSum() ? &row : last;
        largest = row.isSum() && (!largest || row.worth > largest->worth) ? &row : largest;
    }
    if (last && last->level > 0 && !comeTo(last) && comeTo(largest)) // It is that of a section.
        last = largest;
}

TableSums::Match TableSums::match(const ReadRow *sum) const
{
    const Money most = std::max<qsizetype>(lines, 1);
    return !sum                                          ? Match::None
           : abs(total - sum->worth) < most              ? Match::Same
           : tax && abs(total + tax - sum->worth) < most ? Match::WithTax
                                                         : Match::None;
}

// Where the lines don't come to the table's own sum, some of them repeat others.
void findRoles(Rows &rows)
{
    const TableSums sums(rows);
    if (!sums.last || sums.comeTo(sums.last))
        return;
    const Rows all = rows;
    for (ReadRow &row : rows)
        if (row.called == Called::Aside && !isBracketed(row.written[Kind::Amount]))
            row.role = ReadRow::Line;
    if (doubtsIn(rows) == 0)
        return;
    rows = all;
    leaveOutRepetitions(rows);
    if (doubtsIn(rows) < doubtsIn(all))
        return;
    rows = all;
    findLevels(rows, {}, ReadRow::Line); // 直接工事費 without its details
    if (doubtsIn(rows) > 0)
        rows = all;
    if (std::ranges::none_of(rows, &ReadRow::counts))
        for (ReadRow &row : rows)
            row.role = row.isSum() ? ReadRow::Line : row.role;
}

void findLevels(Rows &rows, const SubtotalScopes &scopes, ReadRow::Role ofOthers)
{
    const ReadRow *const last = TableSums(rows).last;
    bool hasItems = false, isTaxed = false;
    for (size_t at = 0; at < rows.size(); ++at) {
        ReadRow &row = rows[at];
        hasItems = hasItems || row.isItem;
        isTaxed = row.called == Called::Tax || (isTaxed && !(row.role == ReadRow::Line && row.isItem)); // in a summary
        if (row.role != ReadRow::Subtotal || row.called == Called::Page || isTaxed)
            continue;
        row.level = levelOf(rows, at, scopes);
        if (!hasItems)
            row.role = ReadRow::Line; // "直接工事費" above its lines
        else if (row.level == 0 && row.worth && &row != last)
            row.role = ofOthers;
    }
}
