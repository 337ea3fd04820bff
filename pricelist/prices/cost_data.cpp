#include "cost_data.h"

namespace Prices {

namespace {

void takePriceLines(PriceRow &row, const CostRecord &record)
{
    for (auto value = record.begin(); value != record.end(); ++value)
        if (value.key() >= PriceRow::FirstPrice && value.key() < PriceRow::CostCode && !value->isEmpty())
            row.set(value.key(), *value);
}

}

void passSupplierRows(PriceBook &book)
{
    while (book.currentRow().isSupplierRow())
        book.SetCurRow(book.CurRow() + 1);
}

void updateByCode(PriceBook &book, const CostData &data)
{
    for (int number = 1; number <= book.RowCount(); ++number) {
        PriceRow row = book.list().rows[number];
        const QString code = row[PriceRow::CostCode];
        if (code.isEmpty())
            continue;
        if (data.stp.isEmpty() && data.prices.contains(code))
            row.set(PriceRow::price(data.line), data.prices[code]);
        for (const CostRecord &record : data.stp)
            if (record.value(PriceRow::CostCode) == code)
                takePriceLines(row, record);
        book.store(number, row);
    }
}

// The marks go, since the rows below would move away under them.
Outcome insertRecords(PriceBook &book, const QList<CostRecord> &records)
{
    if (records.size() > book.room())
        return Outcome::Full;
    book.clearMarks();
    if (const Outcome opened = book.LineIns({book.CurRow(), int(records.size())}); opened != Outcome::Done)
        return opened;
    int number = book.CurRow();
    for (const CostRecord &record : records) {
        PriceRow row = book.list().blankRow();
        for (auto value = record.begin(); value != record.end() && value.key() <= PriceRow::CostCode; ++value)
            row.set(value.key(), *value);
        book.storeEntered(number++, row);
    }
    return Outcome::Done;
}

}
