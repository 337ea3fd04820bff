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

// The quantity decides, and the amount where there is none.
Kind decidingFigure(const TableRow &row)
{
    return row[Kind::Quantity].isEmpty() ? Kind::Amount : Kind::Quantity;
}

bool replaces(const TableRow &row, const TableRow &old, bool isChangedTable)
{
    const Kind figure = decidingFigure(old);
    const QString &name = row[Kind::Name], &before = old[Kind::Name];
    const bool isSame = !name.isEmpty() && name == before, isOneNamed = name.isEmpty() != before.isEmpty();
    return !isBracketed(row[figure]) && figureIn(row[figure]).value_or(-1) >= 0 &&
           (isSame || (isOneNamed && (isChangedTable || figure == Kind::Quantity)));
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
    for (const bool isChangedTable : {false, true}) {
        if (isChangedTable && std::ranges::find(old, true) == old.end())
            break;
        for (size_t at = 0; at < rows.size(); ++at) {
            if (old[at] || !isBracketed(rows[at][decidingFigure(rows[at])]))
                continue;
            const auto isReplacedBy = [&](size_t other) {
                return other < rows.size() && replaces(rows[other], rows[at], isChangedTable);
            };
            const size_t other = isReplacedBy(at + 1) ? at + 1 : at - 1;
            if (isReplacedBy(other)) {
                for (const Kind text : {Kind::Name, Kind::Specification, Kind::Unit, Kind::Note})
                    rows[other][text] = rows[other][text].isEmpty() ? rows[at][text] : rows[other][text];
                old[at] = true;
            }
            else if (isChangedTable)
                old[at] = isBracketed(rows[at][Kind::Quantity]); // It is no longer part of the contract.
        }
    }
    std::vector<TableRow> left, taken;
    for (size_t at = 0; at < rows.size(); ++at)
        (old[at] ? taken : left).push_back(rows[at]);
    rows = std::move(left);
    return taken;
}
