#include "sheet_table.h"

#include "document/data/clsEstimate.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <cmath>

using Column = SheetTable::Column;

static std::vector<Column> columnsOf(int display, int parts, bool hasNoteAlign)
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
    case SheetTable::Standard:
        add(SheetTable::Unit, Align::Center);
        for (const auto slot : {SheetTable::Quantity, SheetTable::Price, SheetTable::Amount})
            add(slot, Align::Right);
        add(SheetTable::Note, hasNoteAlign ? Align::Left : Align::Default);
        break;
    case SheetTable::Quantities:
        add(SheetTable::Price, Align::Right);
        add(SheetTable::Unit, Align::Center);
        addParts(SheetTable::Quantity);
        break;
    default: addParts(SheetTable::Amount);
    }
    return columns;
}

SheetTable::SheetTable(const clsEstimate &of, const clsEstData &shown, const clsEstMdi &view, bool asTyped)
    : columns(columnsOf(view.Bdsp, shown.Bnum, of.ex > 0)), document(of), sheet(shown), display(Display(view.Bdsp)),
      formulas(asTyped), values(shown)
{}

QString SheetTable::title(int column, const QStringList &titles) const
{
    const Column &it = columns[size_t(column)];
    if (it.part)
        return sheet.bttl(it.part);
    if (display != Standard && column == int(columns.size()) - 1)
        return display == Quantities ? "計" : "合　計";
    return titles.value(it.holds);
}

int SheetTable::width(int column) const
{
    const Slot slot = columns[size_t(column)].holds;
    const bool isHidden =
        document.ex == 0 && sheet.mLebel() == 0 && display == Standard && (slot == Specification || slot == Price);
    const int own = isHidden ? 0 : sheet.colW(slot);
    return own && slot == Number ? std::max(own, int(QString::number(sheet.numEnd()).size())) : own;
}

QString SheetTable::figure(const Value &value, Slot slot, int side) const
{
    const int room = sheet.colW(slot) - 1;
    const QString text = basQuillon::NumFormat(value, room, sheet.hFigure(slot - Unit, side)).trimmed();
    const bool isCut =
        text.startsWith(u'#') && text.size() == room && std::abs(value.number()) >= std::pow(10, room - 1);
    return isCut ? QString(room, u'#') : text; // a shortened number would be another number
}

QString SheetTable::text(int line, int side, int column)
{
    const Column &it = columns[size_t(column)];
    if (it.holds == Name)
        return sheet.Name(line, side);
    if (it.holds == Specification)
        return sheet.Form(line, side);
    if (it.holds == Number)
        return {};
    if (display == Standard)
        return sheet.MidleTotal(line) ? subtotal(line, side, it.holds) : standard(line, side, it.holds);
    if (sheet.MidleTotal(line))
        return {};
    switch (it.holds) {
    case Unit: return sheet.Unit(line, side);
    case Price:
        return sheet.isLumpSum(line, side) ? figure(sheet.LTotal(line, side), Amount, side)
                                           : figure(values.value(line, 4, side), Price, side);
    case Quantity: return figure(values.value(line, it.part ? 4 * it.part + 4 : 3, side), Quantity, side);
    default:
        if (it.part)
            return figure(values.value(line, 4 * it.part + 6, side), Amount, side);
        Money sum;
        const OnError skip{Answer::Next};
        for (int part = 1; part <= sheet.Bnum; ++part)
            sum += sheet.Data(line, 4 * part + 6, side).money();
        return figure(sum, Amount, side);
    }
}

// Behind quantities and amounts a blank keeps the distance from the column's edge.
static QString spaced(const QString &text)
{
    return text.isEmpty() ? text : text + u' ';
}

QString SheetTable::standard(int line, int side, Slot slot)
{
    switch (slot) {
    case Unit: return side == 1 && document.ex == 0 ? document.flags.SameUnit : sheet.Unit(line, side);
    case Quantity: return entered(line, side, Quantity);
    case Price: {
        const QString shown = unit(line, side);
        const bool isWhole = basQuillon::ToCurrency(sheet.peace(line, side)) == 1 && shown != "％" && shown != "%";
        return isWhole && !formulas ? QString() : entered(line, side, Price);
    }
    case Amount: return spaced(figure(sheet.LTotal(line, side), Amount, side));
    default:
        if (side == 1)
            return profitRate(sheet.LTotal(line, 0), sheet.LTotal(line, 1), " **.*%");
        const QString note = sheet.Note(line, 0);
        return note.startsWith(u'=') && !formulas ? sheet.eNOTE(line, 0).text() : note;
    }
}

QString SheetTable::subtotal(int line, int side, Slot slot) const
{
    if (slot == Amount)
        return spaced(figure(sheet.MidleAmount(line, side), Amount, side));
    if (slot != Note)
        return {};
    return side == 0 ? sheet.Note(line, 0)
                     : profitRate(sheet.MidleAmount(line, 0), sheet.MidleAmount(line, 1), " **.*%");
}

// A quantity or price: a number, or whatever else was typed there.
QString SheetTable::entered(int line, int side, Slot slot)
{
    const Value stored = slot == Quantity ? sheet.peace(line, side) : sheet.price(line, side);
    if (formulas)
        return stored == Value(Money()) ? QString() : stored.text();
    if (stored.isText() && !basQuillon::IsNumOrCalc(stored.text()))
        return stored.text();
    const int part = sheet.Bpos(), column = slot == Quantity ? 3 : 4;
    const QString text = figure(values.value(line, part ? 4 * part + column + 1 : column, side), slot, side);
    return slot == Quantity ? spaced(text) : text;
}

// Ditto marks may reach back over thousands of lines; who asks from the top down need not walk them each time.
QString SheetTable::unit(int line, int side)
{
    LineUnit &shown = lastUnit[size_t(side)];
    const bool isAsBefore = line > 1 && shown.line == line - 1 && sheet.Unit(line, 0) == sheet.Unit(line - 1, 0) &&
                            sheet.Unit(line, side) == sheet.Unit(line - 1, side);
    if (shown.line != line && !isAsBefore)
        shown.unit = sheet.fUnit(line, side);
    shown.line = line;
    return shown.unit;
}

Color SheetTable::ground(int line, int side) const
{
    const Color own = document.layout.ColBack[size_t(side)];
    if (side == 1 || !sheet.MidleTotal(line))
        return std::max(own, Color(1)); // 0 would be the grid's own colour
    const Color shade = 48 * Color(sheet.MidleTotal(line));
    return std::max(plain(own), shade + 1) - shade;
}

SheetTable::Mark SheetTable::mark(int line, int side) const
{
    const bool isHead = sheet.hBui() == "B" || (document.ex == 0 && sheet.mLebel() == 0);
    const bool hasItems = line <= std::max(sheet.numEnd(), 1) && (isHead || !sheet.Style(line, 0).isEmpty());
    const bool isLeftOut = sheet.UnCalcLine(line) != 0;
    if (hasItems)
        return {1, isLeftOut ? 0xFFFF80 : White};
    return {0, isLeftOut ? 0xFF0000 : side == 0 ? 0 : document.layout.ColFore[1]};
}

QString profitRate(Money estimate, Money cost, const QString &unknown)
{
    return estimate ? format((estimate.number() - cost.number()) / estimate.number(), "##0.0%") : unknown;
}

ShownPart::ShownPart(clsEstData &shown, const clsEstMdi &view) : sheet(shown), before(shown.Bpos())
{
    if (sheet.hBui() == "b" && view.Bpos > 0)
        sheet.Bpos(view.Bpos);
}

ShownPart::~ShownPart()
{
    if (sheet.hBui() == "b")
        sheet.Bpos(before);
}
