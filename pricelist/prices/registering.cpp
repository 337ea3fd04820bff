#include "registering.h"

#include "detail_texts.h"
#include "quoting.h"

#include "document/data/unit_words.h"

namespace Prices {

namespace {

// A line without a name belongs to the one above it, as a row of the list does.
QString nameOf(const clsEstData &sheet, int line)
{
    while (line > 1 && sheet.Name(line, Side::Estimate).isEmpty())
        --line;
    return sheet.Name(line, Side::Estimate);
}

// Documents with other words read the list too.
QString unitOf(const clsEstData &sheet, int line)
{
    return sheet.isLumpSum(line, Side::Estimate) ? UnitWords().lumpSum : sheet.fUnit(line, Side::Estimate);
}

bool saysSomething(const QString &text)
{
    return !text.isEmpty() && text != "0";
}

bool replaces(const QString &now, const QString &before)
{
    return saysSomething(before) && saysSomething(now) && now != before;
}

// Whoever has quoted another price line of the row brings no new price.
bool isOfOtherLine(const PriceBook &book, const PriceRow &row, const QString &price)
{
    bool isKnown = false;
    for (int line = 0; line < priceLines; ++line)
        isKnown |= priceOf(row, line) == price;
    return isKnown && replaces(price, priceOf(row, book.udPos));
}

// What the line does not say stays as it was, and so does a percentage that makes its price.
void LineReg(PriceBook &book, int number, const Registration &from, int line, Registration::Known known)
{
    const clsEstData &sheet = from.sheet;
    if (book.level() == Level::Items) {
        PriceItem item;
        item.name.setText(sheet.Name(line, Side::Estimate));
        book.store(number, item);
        return;
    }
    const DataColumn price(DataColumn::Price, from.part);
    PriceRow row = book.list().rowOrBlank(number);
    const auto take = [&](PriceRow::Column column, const QString &text, const QString &quoted = {}) {
        const bool isTaken =
            saysSomething(text) && text != quoted && (known == Registration::Replace || !replaces(text, quoted));
        if (isTaken)
            row.set(column, text);
        return isTaken;
    };
    const QString name = nameOf(sheet, line);
    const bool isNew = row == book.list().blankRow(), isNamed = !sheet.Name(line, Side::Estimate).isEmpty();
    if (isNew && (isNamed || book.list().nameOf(number) != name))
        row.set(PriceRow::Name, name);
    take(PriceRow::Content, sheet.Form(line, Side::Estimate));
    take(PriceRow::Unit, unitOf(sheet, line));
    if (from.withCosts) {
        take(PriceRow::Cost, sheet.Data(line, price, Side::Cost).text(), costOf(row));
        take(PriceRow::Note, sheet.Name(line, Side::Cost));
    }
    const QString asked = sheet.Data(line, price, Side::Estimate).text();
    if (!isOfOtherLine(book, row, asked) && take(PriceRow::price(book.udPos), asked, priceOf(row, book.udPos))) {
        row.set(PriceRow::person(book.udPos), from.person);
        row.set(PriceRow::date(book.udPos), now().toString("yyyy/MM/dd"));
    }
    book.storeEntered(number, row);
    if (book.level() == Level::SubList)
        book.nameParent(name);
}

// An article that stands in the estimate again at the same price needs no second row.
bool isRepeated(const Registration &from, int line, int later)
{
    const clsEstData &sheet = from.sheet;
    const auto isSame = [&](Side side) {
        const DataColumn price(DataColumn::Price, from.part);
        return sheet.Form(line, side) == sheet.Form(later, side) &&
               sheet.Data(line, price, side).text() == sheet.Data(later, price, side).text();
    };
    const bool areCostsSame = sheet.Name(line, Side::Cost) == sheet.Name(later, Side::Cost) && isSame(Side::Cost);
    return nameOf(sheet, line) == nameOf(sheet, later) && isSame(Side::Estimate) && (!from.withCosts || areCostsSame) &&
           unitOf(sheet, line) == unitOf(sheet, later);
}

// A price for another unit is another price.
bool isSameArticle(const PriceList &list, int row, const clsEstData &sheet, int line)
{
    const QString unit = unitOf(sheet, line), there = list.rows[row][PriceRow::Unit];
    return list.nameOf(row) == nameOf(sheet, line) && !list.linkAt(row) &&
           list.rows[row][PriceRow::Content] == sheet.Form(line, Side::Estimate) &&
           (unit.isEmpty() || there.isEmpty() || there == unit);
}

// The rows that the lines are in the list already. Of two that look alike each stands for one line. A price for another
// unit is a row of its own, since the row's other prices go on.
QMap<int, int> knownRows(const PriceBook &book, const clsEstData &sheet, const QList<int> &lines)
{
    QMap<int, int> known;
    for (const int line : lines)
        for (int row = 1; book.level() != Level::Items && row <= book.RowCount(); ++row)
            if (isSameArticle(book.list(), row, sheet, line) && !book.list().rows[row].isSupplierRow() &&
                !known.values().contains(row)) {
                known[line] = row;
                break;
            }
    return known;
}

// The lines whose row stands in a list behind one of these rows, and where. A second row would soon have another price.
QMap<int, QString> rowsBelow(PriceBook &book, const clsEstData &sheet, const QList<int> &lines)
{
    QMap<int, QString> found;
    for (int link = 1; !lines.isEmpty() && book.level() == Level::Names && link <= book.RowCount(); ++link) {
        const std::optional<PriceList> below = book.linkAt(link) ? book.behind(link) : std::nullopt;
        for (int row = 1; below && row <= below->rows.count(); ++row)
            for (const int line : lines)
                if (isSameArticle(*below, row, sheet, line))
                    found[line] =
                        QString("「%1」の中に %2 であります")
                            .arg(book.list().nameOf(link), shownNumber(priceOf(below->rows[row], book.udPos)));
    }
    return found;
}

// "扉 片開き　30,000 → 28,000" for each price that the row would lose, and "80% (22,000) → 21,000" with its percentage.
QStringList losses(const PriceBook &book, const PriceRow &there, const Registration &from, int line)
{
    QStringList lost;
    const auto compare = [&](Side side, PriceRow::Column column, const QString &before, const QString &word) {
        const QString now = from.sheet.Data(line, {DataColumn::Price, from.part}, side).text(), stored = there[column];
        if (!replaces(now, before))
            return;
        const QString shown = stored.endsWith(u'%') ? stored + " (" + shownNumber(before) + ')' : shownNumber(before);
        lost += QString("%1 %2　%3%4 → %5")
                    .arg(nameOf(from.sheet, line), there[PriceRow::Content], word, shown, shownNumber(now));
    };
    if (!isOfOtherLine(book, there, from.sheet.Data(line, {DataColumn::Price, from.part}, Side::Estimate).text()))
        compare(Side::Estimate, PriceRow::price(book.udPos), priceOf(there, book.udPos), "");
    if (from.withCosts)
        compare(Side::Cost, PriceRow::Cost, costOf(there), "原価 ");
    return lost;
}

Outcome registerLines(PriceBook &book, const Registration &from, RowRange range)
{
    if (const Outcome refusal = book.mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    if (book.level() != Level::Items && book.currentRow().isSupplierRow())
        return Outcome::SponsorRow;
    QList<int> lines;
    for (int line = range.first; line < range.first + range.count; ++line)
        if (!from.sheet.isBlank(line) &&
            std::ranges::none_of(lines, [&](int other) { return isRepeated(from, other, line); }))
            lines += line;
    if (lines.isEmpty())
        return Outcome::Nothing;
    QMap<int, int> rows = knownRows(book, from.sheet, lines);
    const auto isNew = [&](int line) { return !rows.contains(line); };
    QList<int> unknown = lines;
    unknown.removeIf([&](int line) { return !isNew(line); });
    const QMap<int, QString> below = rowsBelow(book, from.sheet, unknown);
    lines.removeIf([&](int line) { return below.contains(line); });
    const auto haveRoom = [&] { return std::ranges::count_if(lines, isNew) <= book.room(); };
    if (!from.upToLimit && !haveRoom())
        return Outcome::Full;
    QStringList lost;
    for (const auto &[line, row] : rows.asKeyValueRange())
        lost += losses(book, book.list().rows[row], from, line);
    const auto known = lost.isEmpty() ? Registration::Replace : from.known(lost);
    if (known == Registration::GiveUp)
        return Outcome::Nothing;
    for (const auto &[line, where] : below.asKeyValueRange())
        from.isBelow((nameOf(from.sheet, line) + ' ' + from.sheet.Form(line, Side::Estimate)).trimmed(), where);
    while (!haveRoom())
        lines.erase(std::find_if(lines.rbegin(), lines.rend(), isNew).base() - 1);
    const int added = int(std::ranges::count_if(lines, isNew)), first = book.CurRow();
    if (const Outcome opened = added ? book.LineIns({first, added}) : Outcome::Done; opened != Outcome::Done)
        return opened;
    for (int &row : rows)
        row += row >= first ? added : 0;
    for (int next = first; const int line : std::as_const(lines))
        LineReg(book, rows.contains(line) ? rows[line] : next++, from, line, known);
    return Outcome::Done;
}

RowRange runOfName(const clsEstData &sheet, int first, const QString &name)
{
    int line = first;
    while (line <= sheet.numEnd() && nameOf(sheet, line) == name)
        ++line;
    return {first, line - first};
}

}

Outcome registerSelected(PriceBook &book, const Registration &from)
{
    const int first = std::min(from.first, from.last);
    const int last = std::min(std::max(from.first, from.last), from.sheet.numEnd());
    return registerLines(book, from, {first, last - first + 1});
}

Outcome registerAll(PriceBook &book, const Registration &from)
{
    RowRange lines{1, from.sheet.numEnd()};
    if (book.level() == Level::SubList) {
        const int first = std::min(from.first, from.last);
        const QString name = book.list().owner->name;
        lines = runOfName(from.sheet, first, name.isEmpty() ? nameOf(from.sheet, first) : name);
    }
    const int before = book.RowCount();
    const Outcome outcome = registerLines(book, from, lines);
    book.SetCurRow(book.CurRow() + book.RowCount() - before);
    if (outcome == Outcome::Done && book.level() == Level::Names)
        book.nameParent(from.sheet.hTitle(from.sheet.mLebel(), Side::Estimate, from.part));
    return outcome;
}

}
