// A table that somebody else has made, as lines of this program. So it is read:
//
// Its own arithmetic decides, and names only where that leaves a choice. The headings say what the columns hold. Of
// several columns for one thing, and without headings, those are taken by which quantity × price is the amount in most
// rows. Within a row likewise, that reading of its figures counts which comes to its amount. Rows that repeat others,
// such as sums, headings with a sum, summaries and taxes, are known by what the others come to. Each digit that agrees
// speaks for it, as does a name like 合計. A sum becomes a subtotal of the same lines, and a fee a percentage of it, so
// that both are right whatever the prices become. Parts of an amount, offers beside it and amounts in brackets count
// only if a sum needs them. A column with the name of a flat holds the figures of that flat. What was left out,
// comes to another sum here or could as well mean something else, is told.
//
//     const PastedTable table(text, sheet, line);
//     table.lines().put(document, sheet.id, line);
//     notices.tell(table.remarks(sheet, line), "貼り付け");
#pragma once

#include "arrived_sums.h"
#include "line_block.h"
#include "row_reader.h"
#include "table_account.h"

#include <array>

class PastedTable {
public:
    PastedTable(const QString &text, const clsEstData &into, int line);

    const LineBlock &lines() const { return block; }
    QString remarks(const clsEstData &, int first) const; // The lines are there now. Empty: all is as in the table.

private:
    std::vector<TableRow> arranged(const QList<QStringList> &cells, const std::vector<TableSection> &);
    void take(const ReadRow &, const TableAccount &, size_t row);
    void followSum(SideCells &, Money amount);

    LineBlock block;
    std::vector<std::optional<Money>> amounts; // what each line said of itself
    std::optional<Money> total;                // what the table says that they come to

    enum Told { Head, Aside, LeftOut, Unread, Old, Negative, Doubtful, Offered, Fixed }; // the first as the roles
    std::array<ToldRows, Fixed + 1> told;
    QStringList columnsLeftOut;
    QStringList ofColumns; // what is told of the others
};
