// Lays rows out in columns under a page header, in sets across the page and over as many pages as they need.
#pragma once

#include "printing/device/clsFont.h"
#include "shell/core/list_printer.h"

class ListTable {
public:
    using Column = ListPrinter::Column;
    enum class PitchRule { Drawn, LeftOut };

    // The settings may change while the run goes on.
    ListTable(clsFont &, const ListPrinter &settings);

    int page = 1;
    std::optional<QPoint> pageNumberAt; // It is centred at the foot unless it is set before the columns.
    bool LineOff = false;               // True leaves out the pitch rules and the rule under the last row.

    // The next row begins with a header for these columns. One that would pass the right margin is narrowed.
    void HeadData(const QList<Column> &);
    void repeatAcross(const QList<Column> &);
    void PitchAdjust() { lineHeight = cfont.TextHeight() * std::max(settings.PitchRatio, 0.1); }

    void HeadNew(std::optional<double> belowTop);
    void continueBelow(); // The next table begins where the device stands.
    void HeadPrint(std::optional<double> titleTop = {});
    void OneLine(const QList<Value> &cells);
    void NextLine(PitchRule); // for other editions
    void NewPage();
    void DirectPrint(QString, ListPrinter::Across, ListPrinter::Down, const std::optional<Font> &);
    double LineDraw(std::optional<int> lines = {});
    void VarticalLine();
    void printTotals();

    // Cuts a text to a width in the device's font. A date loses its year first, any other text its end.
    QString short_(QString, double width) const;

private:
    enum class RowKind { Data, Totals };
    struct Placed : Column {
        int x = 0;
        Money total = 0;
    };

    void placeColumns(const QList<Column> &);
    bool isFull(double rows) const;
    bool nextSet();
    void makeRoom(double rows);
    bool wantsPitchRule() const;
    void printRow(const QList<Value> &, RowKind);
    void printCell(const Placed &, const Value &, RowKind);
    void printAt(double x, double y, const QString &);
    void printWhole(const Placed &, double y, const QString &, Column::Alignment); // in the current set
    void goToRow();
    void verticalRule(double x, double top, double bottom, qsizetype number, int penWidth);
    double rowTop(int row) const { return blockTop + row * lineHeight; }
    // A rule lies halfway between two lines of text.
    double ruleAbove(double y) const { return y - (lineHeight - heightOf(headerFont())) / 2; }
    Font headerFont() const { return columns.isEmpty() ? defaultFont : columns.first().font; }

    clsFont &cfont;
    const ListPrinter &settings;
    const Font defaultFont;
    const int leftX;
    const int topY;
    const int rightX;
    const int bottomY;
    QList<Placed> columns;
    double blockTop; // of the row of column titles
    double lineHeight = 0;
    double rowsEnd = 0; // below the last row that was printed on this page
    int lineNo = 0;     // The titles are row 0, so 0 also means that they are still to come.
    int setCount = 1;
    int setNo = 0;
    int setWidth = 0;
    int rowCount = 0;
    int numberedPage = 0;
};
