// Which rows of a table count, and which only repeat others: its sums, headings with the amount of what follows, a
// summary, taxes.
//
//     const TableSums table(rows, scopesAt(sheet, line));
//     if (table.rows[0].role == ReadRow::Line)
//         add(table.rows[0]);
#pragma once

#include "row_reader.h"

// What a subtotal would sum up where the table arrives
struct SubtotalScopes {
    std::array<bool, 3> takeLinesAbove{}; // one of this level
    int highest = 0;                      // A higher one would take lines from a subtotal further down.
};

struct TableSums {
    TableSums() = default;
    TableSums(std::vector<ReadRow>, SubtotalScopes);

    Money total() const; // of the lines
    Money withTax() const { return total() + tax; }
    const ReadRow *last() const; // the last sum; null if the table has none
    enum class Match { None, Same, WithTax };
    Match matches(const ReadRow *sum) const; // less than a yen a line apart from the total

    std::vector<ReadRow> rows;

private:
    void decide();
    bool comesToItsSum() const;
    bool isSumOfNext(size_t row, int step) const;
    void leaveOutHeadings();
    void leaveOutRepetitions();
    void takeSumsWithoutDetails();
    void sumUp(SubtotalScopes);

    Money tax;
};
