#include "old_figures.h"

#include "written_figure.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;

// "(120) 130" in one cell
void dropOld(QString &cell)
{
    static const QRegularExpression old(R"(^[(（][\d.,]+[)）]\s+(?=\S)|(?<=\S)\s+[(（][\d.,]+[)）]$)");
    if (QString left = QString(cell).remove(old); left != cell && figureIn(left))
        cell = left;
}

// A quantity is never negative by itself, but an amount beside a plain quantity is.
bool mayBeOld(const TableRow &row)
{
    const QString &quantity = row[Kind::Quantity], &amount = row[Kind::Amount];
    return quantity.isEmpty() ? isBracketed(amount)
                              : isBracketed(quantity) && (amount.isEmpty() || isBracketed(amount));
}

bool replaces(const TableRow &row, const TableRow &old, bool isChangedTable)
{
    const auto hasNew = [&](Kind kind) {
        return isBracketed(old[kind]) && !isBracketed(row[kind]) && figureIn(row[kind]).value_or(-1) >= 0;
    };
    const QString &name = row[Kind::Name], &before = old[Kind::Name];
    if (name == before && !name.isEmpty())
        return hasNew(Kind::Quantity) || hasNew(Kind::Amount);
    const bool isOneNamed = name.isEmpty() != before.isEmpty();
    return isOneNamed && (hasNew(Kind::Quantity) || (isChangedTable && hasNew(Kind::Amount)));
}

void handOn(const TableRow &old, TableRow &row)
{
    for (const Kind text : {Kind::Name, Kind::Specification, Kind::Unit, Kind::Note})
        if (row[text].isEmpty())
            row[text] = old[text];
}

}

bool isBracketed(const QString &cell)
{
    static const QRegularExpression bracketed(R"(^[(（].*[)）]$)");
    return bracketed.match(cell).hasMatch() && figureIn(cell);
}

std::vector<TableRow> takeOld(std::vector<TableRow> &rows)
{
    for (TableRow &row : rows)
        for (const Kind figure : {Kind::Quantity, Kind::Price, Kind::Amount})
            dropOld(row[figure]);
    std::vector<bool> old(rows.size());
    for (const bool isChangedTable : {false, true})
        for (size_t at = 0; at < rows.size(); ++at) {
            if (old[at] || !mayBeOld(rows[at]))
                continue;
            const auto isReplacedBy = [&](size_t other) {
                return other < rows.size() && replaces(rows[other], rows[at], isChangedTable);
            };
            const size_t other = isReplacedBy(at + 1) ? at + 1 : at - 1;
            if (isReplacedBy(other)) {
                handOn(rows[at], rows[other]);
                old[at] = true;
            }
            else if (isChangedTable && std::ranges::find(old, true) != old.end())
                old[at] = isBracketed(rows[at][Kind::Quantity]); // It is no longer part of the contract.
        }
    std::vector<TableRow> left, taken;
    for (size_t at = 0; at < rows.size(); ++at)
        (old[at] ? taken : left).push_back(rows[at]);
    rows = std::move(left);
    return taken;
}
