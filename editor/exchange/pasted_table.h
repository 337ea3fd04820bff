// A table that somebody else has made, as lines of this program. What did not become a line, or comes to another sum
// here, is told by name:
//
//     const PastedTable table(text, sheet, line);
//     table.lines().put(document, sheet.id, line);
//     notices.tell(table.remarks(sheet, line), "貼り付け");
#pragma once

#include "arrived_sums.h"
#include "line_block.h"
#include "row_reader.h"
#include "table_ledger.h"
#include "table_sums.h"

class PastedTable {
public:
    PastedTable(const QString &text, const clsEstData &into, int line);

    const LineBlock &lines() const { return block; }
    QString remarks(const clsEstData &, int first) const; // The lines are there now. Empty: all is as in the table.

private:
    std::vector<TableRow> arranged(const QList<QStringList> &cells, const std::vector<TableSection> &);
    void leaveOutOld(std::vector<TableRow> &);
    void take(const ReadRow &, TableLedger::Role, bool isDoubtful);
    BySide<SideCells> &addTexts(const SideCells &, std::optional<Money> sum);
    void addSum(const SideCells &, std::optional<Money>);
    void addLine(const ReadRow &);

    LineBlock block;
    std::vector<std::optional<Money>> amounts; // what each line said of itself
    std::optional<Money> total;                // what the table says that they come to
    TableSums sums;
    QString unitAbove; // the one that a ditto mark in the next line stands for

    ToldRows heads;
    ToldRows notCounted;
    ToldRows unitPrices;
    ToldRows old;
    ToldRows negative;
    ToldRows unread;
    ToldRows repeated;
    QStringList columnsLeftOut;
    int shifted = 0;
};
