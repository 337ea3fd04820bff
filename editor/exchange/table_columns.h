// Which column of a table holds what: as its headings say, or without them as the figures fit together. What neither
// tells is asked.
//
//     TableColumns columns(titles, headings, parts);
//     columns.fit(rows);
//     while (!columns.options().empty())
//         columns.choose(columns.options()[chosenFrom(columns.options())]);
//     read(columns.arrange(rows[0]));
#pragma once

#include "document/data/line.h"

#include <QStringList>

struct TableRow {
    QString &operator[](DataColumn::Kind kind) { return texts[size_t(kind)]; }
    const QString &operator[](DataColumn::Kind kind) const { return texts[size_t(kind)]; }

    bool isEmpty() const { return texts == std::array<QString, 7>(); }

    std::array<QString, 7> texts; // from the name to the note
    std::vector<TableRow> parts;  // the figures of each
    QStringList leftOut;          // The columns with these headings hold figures that have no place here.
};

class TriedCells;

class TableColumns {
public:
    using Kind = DataColumn::Kind;
    struct Option {
        Kind kind;
        int column;
        QString name; // "今回見積 金額"
    };

    // Where a heading is blank, the title above it counts, and one that names no figures divides those that its title
    // names. The sheet that takes them may have parts with names of their own.
    TableColumns(const QStringList &titles, const QStringList &headings, const QStringList &parts);
    TableColumns() = default; // without headings

    static bool nameFigures(const QStringList &headings);

    void fit(const QList<QStringList> &rows);
    const std::vector<Option> &options() const { return open; } // Any of them may be meant.
    void choose(const Option &);

    bool areNamed() const { return isNamed; }
    bool areSure() const { return isSure; } // The headings say so, or the arithmetic, or it is as in the grid.
    QString figureHeadings() const;         // "単価（千円） 金額（税込）"
    TableRow arrange(const QStringList &cells) const;

private:
    struct Column {
        std::optional<Kind> kind;
        QString heading, title;
        int group = 0; // Columns below one heading share it.
        int part = 0;  // Its figures are those of that one.
        bool isOfOtherList = false;
    };

    void addParts(const QStringList &parts);
    void decide(const TriedCells &);
    bool decideBetween(Kind, const std::vector<int> &);
    void separateLists(int chosen);
    void fitWithoutHeadings(const TriedCells &);
    std::vector<int> columnsOf(Kind, const TriedCells &) const;
    std::vector<int> amounts(const TriedCells &) const;
    std::optional<int> &at(Kind kind) { return figures[size_t(kind) - size_t(Kind::Quantity)]; }
    int columnOf(Kind kind) const { return figures[size_t(kind) - size_t(Kind::Quantity)].value_or(none); }
    int nameIn(const QStringList &cells) const;

    static constexpr int none = -1;

    std::vector<Column> columns;
    std::array<std::optional<int>, 3> figures; // quantity, price and amount, as far as they are decided
    std::vector<Option> open;
    QList<QStringList> tried;
    bool isNamed = false, isSure = true;
    bool isGrid = false; // The columns are those of this program.
};

// Rows below one heading; what stands above the first is a title, but for whole lines.
struct TableSection {
    qsizetype first, end;
    size_t columns; // Sections with the same headings share them.
    bool isTitle = false;
};

struct SectionedTable {
    SectionedTable(const QList<QStringList> &rows, const QStringList &parts);

    std::vector<TableColumns> columns;
    std::vector<TableSection> sections;
};
