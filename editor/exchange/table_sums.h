// Which rows of a table count, and which only repeat others: its sums, headings with the amount of what follows, a
// summary, taxes.
#pragma once

#include "row_reader.h"

#include <span>

// What the lines come to, and what the table says itself
struct TableSums {
    explicit TableSums(std::span<const ReadRow>);

    enum class Match { None, Same, WithTax };
    Match match(const ReadRow *sum) const; // less than a yen a line apart

    Money total, tax;
    qsizetype lines = 0;
    const ReadRow *last = nullptr, *largest = nullptr; // of its sums
};

// What a subtotal would sum up where the table arrives
struct SubtotalScopes {
    std::array<bool, 3> takeLinesAbove{}; // one of this level
    int highest = 3;                      // A higher one would take lines from a subtotal further down.
};

void findRoles(std::vector<ReadRow> &);

// Each sum gets the level on which a subtotal there takes in what it does. The role is for those that have none.
void findLevels(std::vector<ReadRow> &, const SubtotalScopes &, ReadRow::Role = ReadRow::Subtotal);
