#include "sheet_table.h"

#include "shown_figure.h"
#include "shown_name.h"

#include "document/data/clsEstimate.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <cmath>
#include <QScopedValueRollback>

using Column = SheetTable::Column;

static std::vector<Column> columnsOf(PartDisplay display, int parts, bool hasNoteAlign)
{
    std::vector<Column> columns;
    const auto add = [&](SheetTable::Slot slot, Align align, int part = 0) { columns.push_back({slot, part, align}); };
    const auto addParts = [&](SheetTable::Slot slot) {
        for (int part = 1; part <= parts; ++part)
            add(slot, Align::Right, part);
        add(slot, Align::Right);
    };
    add(SheetTable::Number, Align::Right);
    add(SheetTable::Name, Align::Left);
    add(SheetTable::Specification, Align::Left);
    switch (display) {
    case PartDisplay::Standard:
        add(SheetTable::Unit, Align::Center);
        for (const auto slot : {SheetTable::Quantity, SheetTable::Price, SheetTable::Amount})
            add(slot, Align::Right);
        add(SheetTable::Note, hasNoteAlign ? Align::Left : Align::Default);
        break;
    case PartDisplay::Quantities:
        add(SheetTable::Price, Align::Right);
        add(SheetTable::Unit, Align::Center);
        addParts(SheetTable::Quantity);
        break;
    case PartDisplay::Amounts: addParts(SheetTable::Amount); break;
    }
    return columns;
}

SheetTable::SheetTable(const clsEstimate &of, const clsEstData &shown, const clsEstMdi &view, bool asTyped)
    : columns(columnsOf(view.Bdsp, shown.Bnum, of.ex > 0)), document(of), sheet(shown), display(view.Bdsp),
      part(view.Bpos), formulas(asTyped), values(shown)
{}

QString SheetTable::title(int col, const QStringList &titles) const
{
    const Column &it = columns[size_t(col)];
    if (it.part)
        return sheet.bttl(it.part);
    if (display != PartDisplay::Standard && col == int(columns.size()) - 1)
        return display == PartDisplay::Quantities ? "計" : "合　計";
    return titles.value(it.holds);
}

int SheetTable::width(int col) const
{
    const Slot slot = columns[size_t(col)].holds;
    const bool isHidden = document.ex == 0 && sheet.mLebel() == 0 && display == PartDisplay::Standard &&
                          (slot == Specification || slot == Price || slot == Note);
    const int own = isHidden ? 0 : sheet.colW(slot);
    return own && slot == Number ? std::max(own, int(QString::number(sheet.numEnd()).size())) : own;
}

QString SheetTable::figure(const Value &value, Slot slot, Side side) const
{
    return shownFigure(value, sheet.hFigure(slot - Unit, side));
}

Money SheetTable::amount(int line, Side side) const
{
    return sheet.Data(line, {DataColumn::Amount, part}, side).money();
}

QString SheetTable::text(int line, int col, Side side)
{
    const Column &it = columns[size_t(col)];
    if (it.holds == Name)
        return shownName(sheet, line, side);
    if (it.holds == Specification)
        return sheet.Form(line, side);
    if (display == PartDisplay::Standard)
        return sheet.kind(line).takesFigures() ? standard(line, side, it.holds) : withoutFigures(line, side, it.holds);
    if (!sheet.kind(line).takesFigures())
        return {};
    switch (it.holds) {
    case Unit: return sheet.Unit(line, side);
    case Price:
        return sheet.isLumpSum(line, side) ? figure(amount(line, side), Amount, side)
                                           : figure(values.value(line, DataColumn::Price, side), Price, side);
    case Quantity: return figure(values.value(line, {DataColumn::Quantity, it.part}, side), Quantity, side);
    case Amount: {
        if (it.part)
            return figure(values.value(line, {DataColumn::Amount, it.part}, side), Amount, side);
        Money sum;
        const OnError skip{Answer::Next};
        for (int each = 1; each <= sheet.Bnum; ++each)
            sum += sheet.Data(line, {DataColumn::Amount, each}, side).money();
        return figure(sum, Amount, side);
    }
    case Number:
    case Name:
    case Specification:
    case Note: break;
    }
    return {};
}

// Behind quantities and amounts a blank keeps the distance from the column's edge.
static QString spaced(const QString &text)
{
    return text.isEmpty() ? text : text + u' ';
}

QString SheetTable::standard(int line, Side side, Slot slot)
{
    switch (slot) {
    case Unit: return side == Side::Cost && document.ex == 0 ? document.flags.SameUnit : sheet.Unit(line, side);
    case Quantity: return entered(line, side, Quantity);
    case Price: return !formulas && repeatsAmount(sheet, line, side, part) ? QString() : entered(line, side, Price);
    case Amount: return spaced(figure(amount(line, side), Amount, side));
    case Note: {
        if (side == Side::Cost)
            return profitRate(amount(line, Side::Estimate), amount(line, Side::Cost), " **.*%");
        const DataColumn note(DataColumn::Note, part);
        return (formulas ? sheet.Data(line, note, side) : values.value(line, note, side)).text();
    }
    case Number:
    case Name:
    case Specification: break;
    }
    return {};
}

QString SheetTable::withoutFigures(int line, Side side, Slot slot) const
{
    const bool showsSum = sheet.kind(line).showsSum();
    if (slot == Amount && showsSum)
        return spaced(figure(sheet.MidleAmount(line, side, part), Amount, side));
    if (slot != Note)
        return {};
    if (side == Side::Estimate)
        return sheet.Data(line, {DataColumn::Note, part}, side).text();
    return showsSum ? profitRate(sheet.MidleAmount(line, Side::Estimate, part),
                                 sheet.MidleAmount(line, Side::Cost, part), " **.*%")
                    : QString();
}

// A quantity or price: a number, or whatever else was typed there.
QString SheetTable::entered(int line, Side side, Slot slot)
{
    const DataColumn column(slot == Quantity ? DataColumn::Quantity : DataColumn::Price, part);
    const Value stored = sheet.Data(line, column, side);
    if (formulas)
        return stored == Value(Money()) ? QString() : stored.text();
    if (stored.isText() && !basQuillon::IsNumOrCalc(stored.text()))
        return stored.text();
    const QString text = figure(values.value(line, column, side), slot, side);
    return slot == Quantity ? spaced(text) : text;
}

Color SheetTable::ground(int line, Side side) const
{
    const Color own = document.layout.ColBack[side];
    if (side == Side::Cost || !sheet.kind(line).showsSum())
        return document.layout.ground(side);
    const Color shade = 48 * Color(sheet.kind(line).sumLevel);
    return std::max(plain(own), shade + 1) - shade;
}

SheetTable::Mark SheetTable::mark(int line, Side side) const
{
    const bool isHead = sheet.isPartHead() || (document.ex == 0 && sheet.mLebel() == 0);
    const bool hasItems = line <= std::max(sheet.numEnd(), 1) && (isHead || sheet.hasSheetBelow(line));
    const bool isLeftOut = sheet.UnCalcLine(line) != 0;
    if (hasItems)
        return {1, isLeftOut ? 0xFFFF80 : White};
    return {0, isLeftOut ? 0xFF0000 : side == Side::Estimate ? 0 : document.layout.ColFore[Side::Cost]};
}

QString profitRate(Money estimate, Money cost, const QString &unknown)
{
    return estimate ? format((estimate.number() - cost.number()) / estimate.number(), "##0.0%") : unknown;
}
