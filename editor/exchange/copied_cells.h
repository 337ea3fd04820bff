// Cells of a spreadsheet that were copied for lines which are here already: what stands above them, and which line each
// of their rows belongs to.
#pragma once

#include "editor/rules/cell.h"

#include <map>
#include <optional>
#include <QStringList>
#include <set>
#include <vector>

struct CopiedCells {
    QList<QStringList> rows;
    std::optional<QString> heading; // With it they are all that stands below it.
    qsizetype headings = 0;         // so many rows of them, on each page
    std::set<qsizetype> pages{};    // They stood above these rows. Then each row has its line.
};
CopiedCells belowHeadings(const QList<QStringList> &table);

// Whoever copies 数量 and 単価 alone has the lines already, also if he copies the units between them.
std::optional<QList<QStringList>> figuresIn(QList<QStringList> table);
bool saysLumpSum(const QString &cell);

// A column of figures from elsewhere may know nothing of headings, sums, and fees that follow from other lines.
bool isItem(const clsEstData &, const Cell &like, int line);

// Where each row goes from this cell on. Those of another table than the sheet's pass over its headings, sums and fees.
// They are the sheet's own if some are blank, or if there is one for each line down to the end, unless its items are as
// many as the figures and stand elsewhere.
std::map<int, QStringList> placeByItems(const clsEstData &, const Cell &first, const QList<QStringList> &rows);

struct PlacedRows {
    std::map<int, QStringList> rows; // by their lines
    std::optional<int> misfit{};     // This one can't be meant.
    bool operator==(const PlacedRows &) const = default;
};
// Where the rows below their heading may go: all ways that fit, or else one that has a misfit.
std::vector<PlacedRows> waysToPlace(const clsEstData &, const Cell &cursor, const CopiedCells &,
                                    const std::map<int, int> &headingsOfLists);
