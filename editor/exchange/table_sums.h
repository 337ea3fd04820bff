// Rows of a table that only sum up others. They must not count again: each becomes a subtotal line if one shows the
// same figure there, and is left out otherwise.
#pragma once

#include "document/data/clsEstData.h"

#include <array>

bool namesSum(const QString &name);   // 小計, "内装工事 計" and 工事価格, but not 設計
bool namesCosts(const QString &name); // 工事価格 is among them. Without an amount it is the title of what follows.
bool isRounded(Money shown, Money sum, qsizetype amounts); // Spreadsheets show rounded amounts, and the exact sum.

// Amounts that no sum has taken in yet.
class OpenAmounts {
public:
    void add(Money amount) { amounts += amount; }
    qsizetype summedUpBy(Money sum, int atLeast) const; // the last ones that come to it; 0: none do
    void replaceLast(qsizetype count, Money sum);

private:
    QList<Money> amounts;
};

class TableSums {
public:
    TableSums(const clsEstData &into, int line);

    // A row is a sum only if its name and its amount say so. In a table without prices the name must do.
    bool isSum(const QString &name, std::optional<Money> amount);
    bool mayBeSum(const QString &name, Money amount) const; // One of the two says so.
    void addLine(Money worth);
    void addTax(Money); // The cover has it, but the table's own total includes it.

    int subtotalFor(const QString &name, std::optional<Money> sum); // its level; 0: no subtotal line shows this

private:
    struct Open {    // what a subtotal of a level sums up
        Money above; // in the sheet
        Money here;
        int lines = 0;
    };

    std::array<Open, 3> levels;
    int highest = 0; // A subtotal of a higher level would take lines from one further down.
    OpenAmounts amounts;
};
