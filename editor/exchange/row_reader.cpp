#include "row_reader.h"

#include "line_block.h"
#include "written_figure.h"

#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;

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

// Who writes 値引 means less.
void takeOff(TableRow &row)
{
    for (const Kind kind : {Kind::Price, Kind::Amount})
        if (figure(row, kind) > 0)
            row[kind] = generalText(-figure(row, kind));
    std::ranges::for_each(row.parts, takeOff);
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
        const Money quantity = figure(part, Kind::Quantity);
        const auto amount = figureIn(part[Kind::Amount]);
        SideCells own{.unit = cells.unit, .peace = hasOwnPrices ? cells.peace : quantity, .price = cells.price};
        if (hasOwnPrices)
            priceByAmount(own, amount.value_or(quantity ? row.worth * quantity / all : Money()), cells.unit, common);
        else if (amount && abs(worthOf(own) - *amount) >= 1) { // Its price is another one.
            row.unread += part[Kind::Amount];
        }
        shared += floor(worthOf(own));
        cells.parts.push_back({.peace = own.peace, .price = own.price});
    }
    row.worth = row.written.parts.empty() ? row.worth : shared;
}

}

ReadRow RowReader::read(TableRow row)
{
    addParts(row);
    ReadRow result{.called = calledBy(row[Kind::Name].isEmpty() ? row[Kind::Specification] : row[Kind::Name])};
    if (result.called == Called::Discount)
        takeOff(row);
    const bool isSum = result.called == Called::Sum || result.called == Called::Total;
    if (row[Kind::Amount].isEmpty() && row[Kind::Quantity].isEmpty() && (isSum || result.called == Called::Tax))
        std::swap(row[Kind::Price], row[Kind::Amount]); // It stands below the prices.

    QString quantity = row[Kind::Quantity], unit = row[Kind::Unit];
    const auto isLumpSum = [&](const QString &word) { return words.isLumpSum(word) || common.isLumpSum(word); };
    if (unit.isEmpty() && isLumpSum(quantity))
        std::swap(quantity, unit);
    if (words.isDitto(unit) || unit == "同上")
        unit = unitAbove;
    separate(quantity, unit);
    if (!unit.isEmpty() || !quantity.isEmpty() || !row[Kind::Price].isEmpty()) // and no sum
        unitAbove = unit;

    const auto valueOf = [](const QString &cell) {
        const auto it = figureIn(cell);
        return it || cell.isEmpty() ? Value(it.value_or(Money())) : Value(basQuillon::plainFormula(cell));
    };
    const auto amount = figureIn(row[Kind::Amount]);
    SideCells &cells = result.cells;
    cells = {.name = row[Kind::Name], .form = row[Kind::Specification], .unit = unit, .note = row[Kind::Note]};
    cells.peace = valueOf(quantity);
    cells.price = valueOf(row[Kind::Price]);
    const bool isFormula = cells.price.isText() && isGiven(cells.price);
    if (isLumpSum(unit)) {
        cells.unit = common.lumpSum;
        if (!isFormula && (amount || (isGiven(cells.peace) && !cells.peace.isText())))
            cells.price = amount ? *amount : worthOf(cells); // Here the price is all that it is worth.
        if (!cells.peace.isText() || amount)
            makeLumpSum(cells);
    }
    else if (amount && !isFormula && abs(worthOf(cells) - *amount) >= 1) {
        if (!isGiven(cells.peace)) {
            cells.peace = Money(1);
            cells.unit = unit.isEmpty() ? common.lumpSum : unit;
        }
        priceByAmount(cells, *amount, cells.unit, common);
    }
    if (!amount && cells.price == Value(Money()) && !row[Kind::Amount].isEmpty())
        cells.price = row[Kind::Amount]; // "別途" is at least to be seen.
    result.worth = amount.value_or(worthOf(cells));
    result.written = row;
    shareOut(result);

    if (!result.worth && result.unread.isEmpty())
        result.unread = QStringList{row[Kind::Amount], row[Kind::Price]}.filter(QRegularExpression("[^0]"));

    const bool isOnce = unit.isEmpty() || isLumpSum(unit);
    result.isItem = result.worth || isGiven(cells.peace) || cells.price != Value(Money());
    result.isPriced = !row[Kind::Price].isEmpty() && !(isOnce && figureIn(quantity).value_or(1) == Money(1));
    const bool isTitle =
        !result.worth && (!quantity.isEmpty() || !(result.name().contains(u'計') || namesCosts(result.name())));
    TableRow sum;
    sum[Kind::Amount] = row[Kind::Amount];
    if (result.called != Called::Discount && result.called != Called::Tax &&
        isBracketed(row[row[Kind::Amount].isEmpty() ? Kind::Quantity : Kind::Amount])) {
        result.called = Called::Aside;
    }
    else if (result.worth && row.texts == sum.texts) {
        result.called = Called::Sum;
        cells.name = "合計";
    }
    else if (isSum && (result.isPriced || !isOnce || isTitle)) {
        result.called = Called::Item;
    }
    return result;
}
