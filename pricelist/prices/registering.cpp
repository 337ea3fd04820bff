#include "registering.h"

#include "detail_texts.h"
#include "quoting.h"

#include "document/data/unit_words.h"

namespace Prices {

namespace {

// Documents with other words read the list too.
QString unitOf(const clsEstData &sheet, int line)
{
    const QString unit = sheet.fUnit(line, Side::Estimate);
    if (sheet.isLumpSum(line, Side::Estimate))
        return UnitWords().lumpSum;
    return unit == UnitWords().ditto ? QString() : unit;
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
    const QString name = sheet.Name(line, Side::Estimate);
    if (book.level() == Level::Items) {
        PriceItem item;
        item.name.setText(name);
        book.store(number, item);
        return;
    }
    const DataColumn price(DataColumn::Price, from.part);
    PriceRow row = book.list().rowOrBlank(number);
    const auto take = [&](PriceRow::Column column, const QString &text, const QString &quoted = {}) {
        const bool isTaken = saysSomething(text) && (known == Registration::Replace || !replaces(text, quoted));
        if (isTaken && text != quoted)
            row.set(column, text);
        return isTaken;
    };
    take(PriceRow::Name, name);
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

// An article that stands in the estimate again at the same price needs no second row, unless lines below take its name.
bool isRepeated(const Registration &from, int line, int later)
{
    const clsEstData &sheet = from.sheet;
    const auto isSame = [&](Side side) {
        const DataColumn price(DataColumn::Price, from.part);
        return sheet.Name(line, side) == sheet.Name(later, side) && sheet.Form(line, side) == sheet.Form(later, side) &&
               sheet.Data(line, price, side).text() == sheet.Data(later, price, side).text();
    };
    const bool namesOthers =
        later < sheet.numEnd() && !sheet.isBlank(later + 1) && sheet.Name(later + 1, Side::Estimate).isEmpty();
    return !sheet.Name(later, Side::Estimate).isEmpty() && !namesOthers && isSame(Side::Estimate) &&
           (!from.withCosts || isSame(Side::Cost)) && unitOf(sheet, line) == unitOf(sheet, later);
}

// A price for another unit is another price.
bool isOfUnit(const QString &there, const clsEstData &sheet, int line)
{
    const QString unit = unitOf(sheet, line);
    return unit.isEmpty() || there.isEmpty() || there == unit;
}

// The rows that the lines are in the list already. Of two that look alike each stands for one line. A price for another
// unit is a row of its own, since the row's other prices go on.
QMap<int, int> knownRows(const PriceBook &book, const clsEstData &sheet, const QList<int> &lines)
{
    QMap<int, int> known;
    const bool isBelow = book.level() == Level::SubList;
    for (const int line : lines) {
        const QString name = sheet.Name(line, Side::Estimate), content = sheet.Form(line, Side::Estimate);
        for (int row = 1; book.level() != Level::Items && row <= book.RowCount(); ++row) {
            const PriceRow &there = book.list().rows[row];
            const bool isSame = (isBelow || there[PriceRow::Name] == name) && there[PriceRow::Content] == content &&
                                isOfUnit(there[PriceRow::Unit], sheet, line);
            if (isSame && !there.link() && !there.isSupplierRow() && !known.values().contains(row)) {
                known[line] = row;
                break;
            }
        }
    }
    return known;
}

// The lines whose row stands in a list behind one of these rows, and where. A second row would soon have another price.
QMap<int, QString> rowsBelow(PriceBook &book, const clsEstData &sheet, const QList<int> &lines)
{
    QMap<int, QString> found;
    for (int link = 1; !lines.isEmpty() && book.level() == Level::Names && link <= book.RowCount(); ++link) {
        const std::optional<PriceList> below = book.linkAt(link) ? book.behind(link) : std::nullopt;
        for (const PriceRow &row : below ? below->rows.all() : QList<PriceRow>()) {
            const QuoteLine there = oneData(row, book.udPos, book.list().rows[link]);
            for (const int line : lines)
                if (there.name == sheet.Name(line, Side::Estimate) &&
                    there.specification == sheet.Form(line, Side::Estimate) && isOfUnit(there.unit, sheet, line))
                    found[line] =
                        QString("「%1」の中に %2 であります").arg(book.list().nameOf(link), shownNumber(there.price));
        }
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
        lost +=
            QString("%1 %2　%3%4 → %5")
                .arg(from.sheet.Name(line, Side::Estimate), there[PriceRow::Content], word, shown, shownNumber(now));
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
        from.isBelow((from.sheet.Name(line, Side::Estimate) + ' ' + from.sheet.Form(line, Side::Estimate)).trimmed(),
                     where);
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

RowRange runOfName(const clsEstData &sheet, int first, QString name)
{
    int line = first;
    for (; line <= sheet.numEnd(); ++line) {
        const QString own = sheet.Name(line, Side::Estimate);
        if (name.isEmpty())
            name = own;
        if (!own.isEmpty() && own != name)
            break;
    }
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
    if (book.level() == Level::SubList)
        lines = runOfName(from.sheet, std::min(from.first, from.last), book.linkRow()[PriceRow::Name]);
    const int before = book.RowCount();
    const Outcome outcome = registerLines(book, from, lines);
    book.SetCurRow(book.CurRow() + book.RowCount() - before);
    if (outcome == Outcome::Done && book.level() == Level::Names)
        book.nameParent(from.sheet.hTitle(from.sheet.mLebel(), Side::Estimate, from.part));
    return outcome;
}

}
