// What the figures of a row mean. Tables write them in many ways, but most rows say what they come to, and that
// decides. A row without a 金額 is read as it stands.
#pragma once

#include "table_columns.h"

#include "document/data/unit_words.h"

struct ReadRow {
    SideCells cells;             // A lump sum has the unit 式, and a ditto mark has given way to what it stands for.
    std::optional<Money> amount; // what the row says of itself
    QStringList unread;          // These texts stand where a figure should.

    Money worth() const;
};

class RowReader {
public:
    explicit RowReader(UnitWords ofDocument) : words(std::move(ofDocument)) {}

    ReadRow read(const TableRow &); // one after the other

private:
    SideCells asItStands(const TableRow &) const;

    const UnitWords words;
    QString unitAbove;
};
