// Which rows of a table count, and which only repeat others: its sums, headings that carry the sum of what follows, a
// summary, taxes. The table is read in the way in which its rows explain each other best. Each digit to which others
// come speaks for a repetition, and a name does as much as a few digits. Where another way is nearly as good, the row
// is doubtful.
//
//     const TableAccount account(rows);
//     if (account.role(row) == TableAccount::Line)
//         add(row, account.isDoubtful(row));
#pragma once

#include "sum_names.h"

#include "platform/values/money.h"

#include <array>
#include <optional>
#include <vector>

struct AccountRow {
    QString name;
    Called called = Called::Item;
    Money worth;                         // 0: a title, a blank row, or one of a table without prices
    std::pair<size_t, qsizetype> indent; // how far in it begins
    bool isItem = false;                 // It has a figure.
    bool isCounted = false;              // Its quantity and price explain it. Only a name makes such a row a sum.
};

// With what a subtotal of each level would begin where the table arrives
struct SubtotalScopes {
    static constexpr size_t lineAbove = size_t(-1);

    std::array<size_t, 3> first{}; // the row, from 1, or 0 for nothing yet
    int highest = 0;               // A higher one would take lines from a subtotal further down.
};

class TableAccount {
public:
    enum Role {
        Line,
        Subtotal, // of those above it
        Head,     // of the lines below it
        Aside,    // part of another amount, an offer beside it, or what one unit costs
        LeftOut   // a tax, or a sum that is no part of the table
    };

    TableAccount(std::vector<AccountRow>, const SubtotalScopes &);

    Role role(size_t row) const { return reading.roles[row]; }
    int level(size_t subtotal) const { return levels[subtotal]; } // With it, it takes in the same lines there.
    bool isDoubtful(size_t row) const { return doubtful[row]; }   // a line that may repeat others
    std::optional<Money> total() const;                           // what the table reckons with, if it says so

private:
    enum class Choice { Free, Counts, SumsUp, Repeats };
    struct Entry { // Others are what rounding took away, or earlier pages have brought.
        enum Kind { Counted, Repeated, Tax, Other } kind;
        size_t row;
        Money worth;
        bool startsSection;
    };
    struct Run { // of entries to which a row comes
        size_t first = 0, end = 0;
        Money worth, rest; // what its entries don't explain
        int evidence = none;
        bool isPlain = true; // without taxes, and without rows that do not count
        bool isTaxed = false;
        size_t row = 0; // the sum itself
    };
    struct Alternative { // what a row may mean instead
        size_t row;
        Choice choice;
        int evidence = 0;
    };
    struct Reading {
        std::vector<Role> roles;
        std::vector<size_t> first;
        std::vector<Entry> entries;
        std::vector<Run> sums;
        std::vector<Run> sections;
        std::vector<Alternative> open;
        int evidence = 0;
    };
    using Choices = std::vector<Choice>;

    static constexpr int none = -1000;

    Reading read(const Choices &) const;
    void readRow(Reading &, size_t row, Choice, bool startsSection) const;
    Run otherSum(const Reading &, size_t row) const;
    Run runAbove(const std::vector<Entry> &, size_t row) const;
    Run runElsewhere(const Reading &, size_t entry) const;
    QString titleAbove(size_t row) const;
    void sumUp(SubtotalScopes);

    const std::vector<AccountRow> rows;
    Reading reading;
    std::vector<bool> doubtful;
    std::vector<int> levels;
};
