#include "row_reader.h"

#include "line_block.h"
#include "written_figure.h"

#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <algorithm>

namespace {

using Kind = DataColumn::Kind;

const UnitWords common; // 式 and 〃 mean the same to everybody.

bool isFormula(const QString &cell)
{
    return cell.startsWith(u'=');
}

Value valueOf(const QString &cell)
{
    const auto figure = figureIn(cell);
    return figure || cell.isEmpty() ? Value(figure.value_or(Money())) : Value(basQuillon::plainFormula(cell));
}

bool isGiven(const Value &figure)
{
    return figure.isText() ? isFormula(figure.text()) : bool(figure.money());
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

// What all parts come to, unless the table says so itself. A price and a rate are those of each.
TableRow together(TableRow row)
{
    for (const Kind kind : {Kind::Quantity, Kind::Price, Kind::Amount}) {
        const bool isSum = kind == Kind::Amount || (kind == Kind::Quantity && !UnitWords::isPercent(row[Kind::Unit]));
        Money all;
        for (const TableRow &part : row.parts)
            if (const Money own = figureIn(part[kind]).value_or(Money()))
                all = isSum ? all + own : own;
        if (all && row[kind].isEmpty())
            row[kind] = generalText(all);
    }
    return row;
}

Money worthOf(const SideCells &cells)
{
    const OnError skip{Answer::Next};
    const Money product = basQuillon::ToCurrency(cells.peace) * basQuillon::ToCurrency(cells.price);
    return UnitWords::isPercent(cells.unit) ? product / 100 : product;
}

// A spreadsheet may have rounded the amount in its own way.
bool isWorth(const SideCells &cells, Money amount)
{
    return abs(worthOf(cells) - amount) < 1;
}

// As it stands, counted once, or as a percentage. Else the amount makes the price.
SideCells readingOf(const SideCells &asItStands, Money amount)
{
    SideCells once = asItStands;
    if (!isGiven(once.peace)) {
        once.peace = Money(1);
        if (once.unit.isEmpty())
            once.unit = common.lumpSum;
    }
    SideCells percentage = asItStands;
    const bool isPercent = UnitWords::isPercent(percentage.unit);
    if (isGiven(percentage.peace) && !percentage.peace.isText() && (isPercent || percentage.unit.isEmpty())) {
        if (isPercent)
            percentage.peace = percentage.peace.money() * 100;
        percentage.unit = "％";
    }
    for (const SideCells &reading : {asItStands, once, percentage})
        if (isWorth(reading, amount))
            return reading;
    if (once.price.isText() && isFormula(once.price.text()))
        return asItStands;
    priceByAmount(once, amount, once.unit, common);
    return once;
}

}

Money ReadRow::worth() const
{
    if (cells.parts.empty())
        return amount.value_or(worthOf(cells));
    Money all;
    for (const PartCells &part : cells.parts)
        all += trunc(worthOf({.unit = cells.unit, .peace = part.peace, .price = part.price}));
    return all;
}

SideCells RowReader::asItStands(const TableRow &row) const
{
    QString quantity = row[Kind::Quantity], unit = row[Kind::Unit];
    const auto isLumpSum = [&](const QString &word) { return words.isLumpSum(word) || common.isLumpSum(word); };
    if (unit.isEmpty() && isLumpSum(quantity))
        std::swap(quantity, unit);
    if (words.isDitto(unit) || unit == "同上")
        unit = unitAbove;
    separate(quantity, unit);
    SideCells cells{.name = row[Kind::Name], .form = row[Kind::Specification], .unit = unit, .note = row[Kind::Note]};
    cells.peace = valueOf(quantity);
    cells.price = valueOf(row[Kind::Price]);
    if (isLumpSum(unit)) {
        cells.unit = common.lumpSum;
        const bool isCounted = isGiven(cells.peace) && isGiven(cells.price);
        if (isCounted && !cells.peace.isText() && !cells.price.isText())
            cells.price = worthOf(cells); // Here the price is all that it is worth.
        if (!cells.peace.isText())
            makeLumpSum(cells);
    }
    return cells;
}

// Of a lump sum or a percentage each part has its own price: by its amount, or by its quantity where that shares the
// whole.
static void shareOut(const TableRow &row, ReadRow &whole)
{
    SideCells &cells = whole.cells;
    const bool haveOwnPrices = common.isLumpSum(cells.unit) || UnitWords::isPercent(cells.unit);
    const auto figure = [](const TableRow &of, Kind kind) { return figureIn(of[kind]).value_or(Money()); };
    const Money worth = whole.worth();
    Money all;
    for (const TableRow &part : row.parts)
        all += figure(part, Kind::Quantity);
    for (const TableRow &part : row.parts) {
        const Money quantity = figure(part, Kind::Quantity);
        const bool isShare = quantity && (quantity == all || all * figure(row, Kind::Price) == worth);
        const Money share = isShare ? worth * quantity / all : Money();
        const auto amount = figureIn(part[Kind::Amount]);
        SideCells own{.peace = haveOwnPrices ? cells.peace : valueOf(part[Kind::Quantity]), .price = cells.price};
        if (haveOwnPrices && !own.price.isText())
            priceByAmount(own, amount.value_or(share), cells.unit, common);
        else if (amount && !isWorth(own, *amount)) // Its price is another one.
            whole.unread += part[Kind::Amount];
        cells.parts.push_back({.peace = own.peace, .price = own.price});
    }
    if (worth && !whole.worth())
        whole.unread += row[row[Kind::Amount].isEmpty() ? Kind::Price : Kind::Amount];
    if (!row.parts.empty() && (haveOwnPrices || all != figure(row, Kind::Quantity)))
        whole.amount = whole.worth();
}

ReadRow RowReader::read(const TableRow &given)
{
    const TableRow row = together(given);
    const SideCells plain = asItStands(row);
    ReadRow result{.cells = plain, .amount = figureIn(row[Kind::Amount])};
    SideCells &cells = result.cells;
    if (result.amount) {
        cells = readingOf(plain, *result.amount);
        if (common.isLumpSum(cells.unit) && isWorth(cells, *result.amount)) // to the yen, however it was rounded
            cells.price = *result.amount;
    }

    for (const Value &written : {plain.peace, plain.price})
        if (!result.amount && written.isText() && !isFormula(written.text()))
            result.unread += written.text();
    if (common.isLumpSum(cells.unit) && !result.worth() &&
        figureIn(row[Kind::Quantity]).value_or(1) > std::max(1, int(row.parts.size())))
        result.unread += row[Kind::Quantity] + row[Kind::Unit]; // It counts once, whatever its price will be.
    const bool isTooWide = row[Kind::Amount].startsWith("###") && worthOf(cells); // A spreadsheet had no room for it.
    if (const QString &amount = row[Kind::Amount]; !result.amount && !amount.isEmpty() && !isTooWide) {
        result.unread += amount;
        if (cells.price == Value(Money())) // "別途" is at least to be seen.
            cells.price = amount;
    }

    shareOut(row, result);
    if (!plain.unit.isEmpty() || isGiven(plain.peace) || isGiven(plain.price)) // and no sum
        unitAbove = plain.unit;
    return result;
}
