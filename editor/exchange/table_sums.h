// Which rows of a table count, and which only repeat others: its sums, headings with the amount of what follows, a
// summary, taxes.
//
//     const TableSums table(rows, scopesAt(sheet, line));
//     if (table.rows[0].role == TableSums::Line)
//         add(table.rows[0]);
#pragma once

#include "row_reader.h"

// What a subtotal would sum up where the table arrives
struct SubtotalScopes {
    std::array<bool, 3> takeLinesAbove{}; // one of this level
    int highest = 0;                      // A higher one would take lines from a subtotal further down.
};

class TableSums {
public:
    enum Role { Line, Heading, Subtotal, LeftOut };
    enum class Match { None, Same, WithTax };

    TableSums(std::vector<ReadRow>, SubtotalScopes);
    TableSums() = default;

    const std::vector<ReadRow> &rows() const { return all; }
    Role role(size_t row) const { return roles[row]; }
    int level(size_t subtotal) const { return levels[subtotal]; } // With it, it takes in the same lines there.
    Money total() const;                                          // of the lines
    Money withTax() const { return total() + tax; }
    const ReadRow *last() const;             // the last sum; null if the table has none
    Match matches(const ReadRow *sum) const; // less than a yen a line apart from the total

private:
    using Roles = std::vector<Role>;

    void decide();
    bool comesToItsSum() const;
    bool isSumOfNext(size_t row, int step, const Roles &) const;
    Roles withoutHeadings(Roles) const;
    Roles withoutRepetitions(Roles) const;
    Roles withMissingDetails(Roles) const;
    void sumUp(SubtotalScopes);

    std::vector<ReadRow> all;
    Roles roles;
    std::vector<int> levels;
    Money tax;
};
