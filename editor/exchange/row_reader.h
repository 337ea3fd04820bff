// What the rows of a table mean. They are written in many ways, but most say what they come to, and that decides.
#pragma once

#include "table_columns.h"
#include "table_words.h"

#include "document/data/unit_words.h"

struct ReadRow {
    enum Role { Line, Heading, Subtotal, LeftOut };

    bool counts() const { return role == Line && worth; }
    bool isSum() const { return role == Subtotal && worth; }
    QString name() const { return cells.name.isEmpty() ? cells.form : cells.name; }

    TableRow written;
    SideCells cells; // A lump sum has the unit 式, and a ditto mark has given way to what it stands for.
    Called called = Called::Item;
    Money worth;           // 0: a title, a blank row, or one of a table without prices
    bool isItem = false;   // It has a figure.
    bool isPriced = false; // Quantity and price make its amount.
    QStringList unread;    // These texts stand where a figure should.
    Role role = Line;
    int level = 0; // of a subtotal that takes in the same lines; 0: there is none
};

std::vector<ReadRow> readRows(const std::vector<TableRow> &, const UnitWords &ofDocument);
