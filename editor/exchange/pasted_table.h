// A table that somebody else has made, as lines of this program. It is read by its words:
//
//  1. The headings are the first row without figures that names two of 数量, 単位, 単価 and 金額, or one of them with
//     figures below it. A row of titles above belongs to them, and so does one below that says what the figures are.
//     The same headings further down begin anew, and so does a list beside. What stands above the first is a line only
//     if it has a name, a quantity and a unit, unless it is a page that was copied without its headings.
//  2. Figures go where their heading says. The first text is the 名称, others before the figures join in the 内容, and
//     those behind them in the 備考. Figures before the first text only number the rows if they count them or their
//     heading says so. Further ones stay out and are named.
//  3. Where several columns can be the amount, the user says which. Quantity and price are those that come to it.
//  4. Without headings those columns count whose quantity × price is the amount, or else the order of this program. A
//     lone column has the amounts, unless units stand beside it. What a table doesn't tell is asked.
//  5. A row is worth its 金額, and its price follows from that where it has to, and is named. Without an amount
//     every row comes in, so that prices find their lines, but what is called a sum takes none.
//  6. Discounts are negative. Sums and taxes are known by their names, and by having no price. Parts of an amount,
//     prices of one unit and amounts in brackets don't count.
//  7. Where the lines don't come to the table's own sum, parts of an amount come in, or amounts that repeat others are
//     left out, if they come to it then.
//  8. A sum becomes a subtotal of the same lines, and a fee a percentage of it or of all sums of its level, so
//     that both are right whatever the prices become. A fee that is a share of anything else stays as it is, and is
//     named.
//  9. If the table's own sum comes in, the status line says so.
// 10. Else there is one question before anything is put in, unless the rows have the order of this program and each
//     quantity × price is the amount.
//
//     const PastedTable table(text, sheet, line, choose);
//     table.lines().put(document, sheet.id, line);
//     const QString question = table.question(sheet, line);
//     if (question.isEmpty() || notices.confirm(question, "貼り付け"))
//         notices.lastWord(table.account(sheet, line));
//     else
//         document.history.takeBack();
#pragma once

#include "line_block.h"
#include "table_rows.h"

#include <functional>

class PastedTable {
public:
    // Which of the choices, from 1, that the question names; 0: none of them.
    using Choose = std::function<int(const QString &question, int choices)>;

    // It may take the place of some lines.
    PastedTable(const QString &text, const clsEstData &into, int line, const Choose &, int replaced = 0);

    bool isChosen() const { return chosen; } // Else the user wants none of the columns.
    const LineBlock &lines() const { return block; }
    int headings() const { return headingRows; } // So many rows of them stood on each page.
    // The lines are there now, if only for a try.
    QString question(const clsEstData &, int first) const; // Empty: there is no doubt.
    QString account(const clsEstData &, int first) const;

private:
    void take(int parts);
    void addDoubts(const QString &text);
    void followSum(SideCells &);
    TableSums entered(const clsEstData &, int first) const;

    std::vector<ReadRow> rows;
    LineBlock block;
    bool chosen = true;
    bool isCertain = false; // In the order of this program, each quantity × price is its amount.
    int headingRows = 0;
    int amounts = 0; // So many lines say what they come to.
    QStringList doubts, rowsLeftOut, columnsLeftOut, otherPrices, unread, fixedFees;
};
