#include "registering.h"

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

void LineReg(PriceBook &book, int number, const Registration &from, int line)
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
    PriceRow row = book.list().blankRow();
    row.set(PriceRow::Name, name);
    row.set(PriceRow::Content, sheet.Form(line, Side::Estimate));
    row.set(PriceRow::Unit, unitOf(sheet, line));
    if (from.withCosts) {
        row.set(PriceRow::Cost, sheet.Data(line, price, Side::Cost).text());
        row.set(PriceRow::Note, sheet.Name(line, Side::Cost));
    }
    row.set(PriceRow::price(book.udPos), sheet.Data(line, price, Side::Estimate).text());
    row.set(PriceRow::person(book.udPos), from.person);
    row.set(PriceRow::date(book.udPos), now().toString("yyyy/MM/dd"));
    book.storeEntered(number, row);
    if (book.level() == Level::SubList)
        book.nameParent(name);
}

Outcome registerLines(PriceBook &book, const Registration &from, RowRange lines)
{
    if (const Outcome refusal = book.mayMoveRows(); refusal != Outcome::Done)
        return refusal;
    if (book.level() != Level::Items && book.currentRow().isSupplierRow())
        return Outcome::SponsorRow;
    if (lines.count <= 0)
        return Outcome::Nothing;
    if (const Outcome opened = book.LineIns({book.CurRow(), lines.count}); opened != Outcome::Done)
        return opened;
    for (int i = 0; i < lines.count; ++i)
        LineReg(book, book.CurRow() + i, from, lines.first + i);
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
    while (lines.count > 0 && from.sheet.isBlank(lines.count)) // Enter has made the next one already.
        --lines.count;
    if (book.level() == Level::SubList)
        lines = runOfName(from.sheet, std::min(from.first, from.last), book.linkRow()[PriceRow::Name]);
    lines.count = std::min(lines.count, book.room());
    const Outcome outcome = registerLines(book, from, lines);
    if (outcome == Outcome::Done)
        book.SetCurRow(book.CurRow() + lines.count);
    return outcome;
}

}
