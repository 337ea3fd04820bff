// Which rows of a table only repeat what others say: the sums below their lines or above them, those of its pages, its
// taxes. A name may suggest it, but what the rows come to decides, and where that leaves a choice, the table's own
// total. What remains in doubt counts, and the user is told.
//
//     const TableLedger ledger(rows);
//     if (ledger.role(row) == TableLedger::Line)
//         add(row, ledger.isDoubtful(row));
#pragma once

#include "platform/values/money.h"

#include <optional>
#include <QString>
#include <vector>

bool isRounded(Money shown, Money sum, qsizetype amounts); // Spreadsheets show rounded amounts, and the exact sum.

struct WorthRow {
    QString name;
    Money worth;              // 0: a title, a blank row, or one of a table without prices
    bool isCounted = false;   // It has a quantity, and is no lump sum. Only a name makes such a row a sum.
    bool isHead = false;      // It stands for the rows below it, which are set further in.
    bool isUnitPrice = false; // It says what one unit of the table comes to.
};

class TableLedger {
public:
    enum Role {
        Line,
        Head,      // of the lines below it
        Subtotal,  // of those above it
        UnitPrice, // what they come to for one unit
        LeftOut    // a tax, or a sum that is no part of the table
    };

    explicit TableLedger(std::vector<WorthRow>);

    Role role(size_t row) const { return roles[row]; }
    bool isDoubtful(size_t row) const { return doubtful[row]; } // a line that may repeat others
    std::optional<Money> total() const { return own; }          // what the table itself says that its lines come to

private:
    struct Entry {                              // What the sums below it may take in
        enum Kind { Counted, Tax, Other } kind; // Other: what rounding took away, or earlier pages have brought
        size_t row;
        Money worth;
        bool startsSection;
    };
    struct Sum {
        size_t row;
        size_t first; // of the entries that it takes in
        size_t end;
        Money worth;
        Money due;   // without taxes
        Money lines; // before it was rounded

        void add(const Entry &);
    };
    struct Section {
        size_t firstRow;
        size_t lastRow;
        Money worth;
        int lines;
    };
    struct Suspect { // a line that comes to the same as others
        size_t row;
        Role role; // if it repeats them
        bool isLikely;
    };

    void read(size_t row);
    bool isTax(const WorthRow &) const;
    bool mayRepeat(const WorthRow &, size_t row) const;
    bool sumsUp(size_t row);
    bool isMadeOfSum(size_t row);
    void findHead(const Sum &section);
    void add(Entry::Kind, size_t row, Money worth);
    void close(const Sum &, Role);

    bool isBelowSum() const;
    Sum sumFrom(size_t first, size_t row) const;
    std::optional<Sum> sumAt(size_t row, size_t atLeast) const;
    QString titleAbove(size_t row) const;

    void settle();
    std::vector<Sum> possibleTotals(Money counted) const;
    std::vector<Section> sections() const;
    std::vector<Suspect> suspects() const;
    void addHeads(std::vector<Suspect> &) const;
    bool leaveOut(const std::vector<Suspect> &, Money excess);
    void trust(const Sum &total);

    const std::vector<WorthRow> rows;
    std::vector<Role> roles;
    std::vector<bool> doubtful;
    std::optional<Money> own;

    std::vector<Entry> entries;
    std::vector<Sum> sums;
    std::vector<Sum> totals; // Their names say that they are those of the whole table.
    Money above;             // what the last row came to
    bool startsSection = true;
    bool isBelowTitle = false;
};
