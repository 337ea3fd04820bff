// The rows of a table: what each is worth, and whether it counts or only repeats others, as sums, taxes, a summary and
// headings with the amount of what follows do.
#pragma once

#include "table_columns.h"
#include "table_words.h"

#include "document/data/unit_words.h"

#include <span>

struct ReadRow {
    enum Role { Line, Heading, Subtotal, LeftOut };

    bool counts() const { return role == Line && worth; }
    bool isSum() const { return role == Subtotal && worth; }
    QString name() const { return cells.name.isEmpty() ? cells.form : cells.name; }

    TableRow written;
    SideCells cells; // A lump sum has the unit 式, and a ditto mark has given way to what it stands for.
    Called called = Called::Item;
    Money worth;            // 0: a title, a blank row, or one of a table without prices
    bool isItem = false;    // It has a figure.
    bool isPriced = false;  // Quantity and price make its amount.
    bool isProduct = false; // The table's amount is what they come to.
    QStringList unread;     // These texts stand where a figure should.
    Role role = Line;
    int level = 0; // of a subtotal that takes in the same lines; 0: there is none
};

// What the lines come to, and what the table says itself
struct TableSums {
    explicit TableSums(std::span<const ReadRow>);

    enum class Match { None, Same, WithTax };
    Match match(const ReadRow *sum) const; // less than a yen a line apart
    bool comeTo(const ReadRow *sum) const { return match(sum) != Match::None; }

    Money total, tax;
    qsizetype lines = 0;
    const ReadRow *last = nullptr, *largest = nullptr; // of its sums
};

// What a subtotal would sum up where the table arrives
struct SubtotalScopes {
    std::array<bool, 3> takeLinesAbove{}; // one of this level
    int highest = 3;                      // A higher one would take lines from a subtotal further down.
};

std::vector<ReadRow> readRows(const std::vector<TableRow> &, const UnitWords &ofDocument);
void findRoles(std::vector<ReadRow> &);

// Each sum gets the level on which a subtotal there takes in what it does. The role is for those that have none.
void findLevels(std::vector<ReadRow> &, const SubtotalScopes &, ReadRow::Role = ReadRow::Subtotal);
