// Which column of a table holds what. Its headings say so. Where several may be the quantity, the price or the amount,
// or where there are no headings, those are taken by which most rows are right. A heading may name a part of the work:
// its figures are for that one alone.
//
//     for (const TableSection &section : sectionsOf(rows))
//         for (qsizetype row = section.first; row < section.end; ++row)
//             read(section.columns.arrange(rows[row]));
#pragma once

#include "document/data/line.h"

#include <QStringList>

struct TableRow {
    QString &operator[](DataColumn::Kind kind) { return texts[size_t(kind)]; }
    const QString &operator[](DataColumn::Kind kind) const { return texts[size_t(kind)]; }

    bool isEmpty() const { return texts == std::array<QString, 7>(); }

    std::array<QString, 7> texts;        // from the name to the note
    std::vector<TableRow> parts;         // the figures of each
    std::pair<size_t, qsizetype> indent; // the column in which the name begins, and the blanks before it
    QStringList leftOut;                 // The columns with these headings hold something that has no place here.
};

struct FigureColumns {                       // -1: There is none.
    int quantity = 3, price = 4, amount = 5; // as in the grid

    bool operator==(const FigureColumns &) const = default;
    bool have(int column) const { return column == quantity || column == price || column == amount; }
};

class TriedCells;

class TableColumns {
public:
    explicit TableColumns(const QStringList &headings, const QStringList &parts = {});
    explicit TableColumns(qsizetype width); // without headings

    bool areNamed() const { return isNamed; }
    bool areSure() const { return isSure; }             // The rows are right, or stand as in the grid.
    bool describeTable(const QStringList &below) const; // Else those were no headings.
    int known() const;
    QString taxed() const;                       // the heading of amounts that include the tax
    void choose(const QList<QStringList> &rows); // one column for each kind of figure
    TableRow arrange(const QStringList &cells) const;

private:
    struct Column {
        std::optional<DataColumn::Kind> kind;
        QString heading;
        int group;    // Columns below one heading share it.
        int part = 0; // Its figures are those of that one.

        bool isForeign() const;
    };

    bool has(DataColumn::Kind) const;
    bool nameParts() const;
    size_t nameColumn(const QStringList &cells) const; // behind the last one when the row has no name
    void add(const QString &heading);
    std::vector<int> candidates(DataColumn::Kind, const TriedCells &) const;
    void placeTexts(const TriedCells &, const FigureColumns &);
    std::vector<int> foreignColumns() const;
    void leaveOut(const std::vector<int> &foreign, const TriedCells &, const FigureColumns &);

    std::vector<Column> columns;
    bool isNamed = true;
    bool isSure = true;
    bool arePartsElsewhere = false; // Figures of several parts would else be those of the one that is shown.
};

// The rows below one heading. What stands above the first is a title.
struct TableSection {
    TableColumns columns;
    qsizetype first;
    qsizetype end;
    bool isTitle = false;
};

// The sheet that takes them may have parts with names of their own.
std::vector<TableSection> sectionsOf(const QList<QStringList> &rows, QStringList parts);
