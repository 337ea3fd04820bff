// What the columns of a table hold, as its headings say, or without them as quantity × price is the amount.
//
//     for (const TableSection &section : sectionsOf(rows, parts))
//         for (const QStringList &cells : section.rows)
//             read(section.columns.arrange(cells));
#pragma once

#include "document/data/line.h"

#include <algorithm>
#include <QStringList>

struct TableRow {
    QString &operator[](DataColumn::Kind kind) { return texts[size_t(kind)]; }
    const QString &operator[](DataColumn::Kind kind) const { return texts[size_t(kind)]; }

    size_t filled() const { return texts.size() - size_t(std::ranges::count(texts, QString())); }

    std::array<QString, 7> texts; // from the name to the note
    std::vector<TableRow> parts;  // the figures of each
    QStringList leftOut;          // These columns hold something that has no place here.
};

struct TableColumn {
    QString heading;                      // "今回見積 金額"
    std::optional<DataColumn::Kind> kind; // none: it stays out
    int part = 0;                         // whose figures it has
};

// One way to read the columns: at most one of them has the quantities, the prices or the amounts.
struct TableColumns {
    TableRow arrange(const QStringList &cells) const;

    QList<TableColumn> columns;
    QString name;        // what tells it from the others
    bool isOurs = false; // They have the order of this program.
};

// Rows below the same headings, which may stand on each page
struct TableSection {
    QStringList titles, headings;
    QList<QStringList> rows;
    qsizetype above = 0; // So many of the rows stand above the headings.
    TableColumns columns;
    std::vector<TableColumns> ways; // to read them
    QString question;               // which of these is meant
};

// The sheet that takes the rows may have parts with names of their own.
std::vector<TableSection> sectionsOf(QList<QStringList> table, const QStringList &parts);
int namedFigures(const QStringList &headings); // 数量, 単位, 単価 and 金額, each once
std::optional<DataColumn::Kind> columnKind(const QString &heading);
