// Which rows of a table count, and which only repeat others: its sums, headings with the amount of what follows, a
// summary, taxes.
//
//     const TableSums sums(rows, scopes);
//     if (sums.role(row) == TableSums::Line)
//         add(row);
#pragma once

#include "sum_names.h"

#include "platform/values/money.h"

#include <array>
#include <optional>
#include <vector>

struct SummedRow {
    QString name;
    Called called = Called::Item;
    Money worth;           // 0: a title, a blank row, or one of a table without prices
    bool isItem = false;   // It has a figure.
    bool isPriced = false; // Quantity and price make its amount.
};

// What a subtotal would sum up where the table arrives
struct SubtotalScopes {
    std::array<bool, 3> takeLinesAbove{}; // one of this level
    int highest = 0;                      // A higher one would take lines from a subtotal further down.
};

class TableSums {
public:
    enum Role { Line, Heading, Subtotal, LeftOut };
    enum class Match { None, Same, WithTax };

    TableSums(std::vector<SummedRow>, SubtotalScopes);

    Role role(size_t row) const { return roles[row]; }
    int level(size_t subtotal) const { return levels[subtotal]; } // With it, it takes in the same lines there.
    Money total() const;                                          // of the lines
    Money withTax() const { return total() + tax; }
    const SummedRow *last() const;                          // the last sum; null if the table has none
    Match matches(const SummedRow &sum, Money lines) const; // less than a yen a line apart

private:
    using Roles = std::vector<Role>;

    void decide();
    const SummedRow *reached() const;
    bool isOfSection(const SummedRow &sum, const Roles &before) const;
    Roles withHeadings(Roles, int fewest) const;
    Roles withoutRepetitions(Roles) const;
    Roles withMissingDetails(Roles) const;
    void sumUp(SubtotalScopes);

    const std::vector<SummedRow> rows;
    Roles roles;
    std::vector<int> levels;
    Money tax;
};
