// Which sheets and lines are printed, and in which order.
#pragma once

#include "line_printer.h"
#include "sheet_range.h"

class SheetWalk {
public:
    struct Stopped {};     // Thrown when the user has stopped the run.
    struct Unreadable {};  // Thrown for a sheet that should be there.
    struct NoSuchSheet {}; // Thrown when the range that was asked for holds none of the document's sheets.

    SheetWalk(const PrintRun &, const Progress &);
    void ItemPrint();

private:
    // The numbers of the lines that lead to a sheet. Where one bears none, its sheet goes with the one before.
    struct Path {
        QList<int> onPaper, inRange;
    };
    void PushPrint(const clsEstData &above, const Path &, bool isWithheld = false);
    void DetailPrint(const clsEstData &, const QList<int> &numbers);
    void printLines(const clsEstData &, int InlineDepth, bool totalFollows);
    int lastWritten(const clsEstData &) const;
    void printTotal(const clsEstData &);
    const clsEstData &sheetBelow(const clsEstData &, int line);
    bool isEmptyPart(const clsEstData &) const;
    bool isNothing(const clsEstData &, int line, DataColumn::Kind) const;
    bool isOfOtherParts(const clsEstData &, int line) const;
    bool isLeftOut(const clsEstData &, int line) const;
    QString NumberColumn(const clsEstData &, int line, int number) const;
    int numberOf(const clsEstData &, int line, int &running) const;
    QString numberText(const QList<int> &numbers, QChar separator) const;
    QString limit(const QString &typed) const;
    void report(const QString &);

    const PrintOptions &options;
    const PrintedDocument &source;
    clsEstimate &document;
    const Progress &progress;
    const SheetRange range;
    TablePage table;
    LinePrinter lines;
    QString place; // what the user is told about where the run is
    bool hasSheets = false, hasMetRange = false;
};
