// What stands in the rows of the table: a sheet's title, its lines and its total.
#pragma once

#include "table_page.h"

struct PrintedLine {
    const clsEstData &sheet;
    int line;
    QString number;
    int InlineDepth;       // above 0 for a sheet that is printed within the one above it
    double rowsBehind = 0; // that must stand on the same page
};

class LinePrinter {
public:
    LinePrinter(const PrintRun &, TablePage &);

    void TitleLine(const clsEstData &, const QString &number);
    void LinePrint(const PrintedLine &);
    void TotalLine(const clsEstData &);
    double totalRows() const { return table.plainRow() * (options.costs == CostMode::TwoRows ? 2 : 1); }

private:
    using Column = PaperColumns::Column;
    struct Cell {
        QString text;
        Side side = Side::Estimate;  // for its colour
        QString hiddenDecimals = {}; // They keep the digits in their places.
    };
    using Cells = std::array<Cell, PaperColumns::count>;
    using Texts = std::pair<QString, QString>; // name and specification
    struct Row {
        Side texts;
        Side figures;
        bool isSecond = false;
    };

    QString titleOf(const clsEstData &) const; // in the language of the printout
    QList<Row> rowsOfLine(const PrintedLine &) const;
    Texts textsOf(const PrintedLine &, const Row &) const;
    Cells cellsOf(const PrintedLine &, const Row &) const;
    Cell FigureColumn(const PrintedLine &, DataColumn::Kind, Side) const;
    Cell figure(const Value &, int decimals, Side) const;
    bool isBlank(const PrintedLine &, DataColumn::Kind, Side) const;
    Cell UnitColumn(const PrintedLine &, const Row &);
    Cell NoteColumn(const PrintedLine &) const;
    Cell RateColumn(Money estimate, Money cost) const;

    void useFont(const Font &);
    double TextBaseY(double rows) const;
    double OverflowWidth(const Cells &, Column from, PaperColumns::Set &open) const;
    void carryNameOver(Cells &);
    void drawRow(const PrintedLine &, const Cells &, double rows);
    void drawText(const Cell &, Column, double y, double room);
    void drawCell(const Cell &, Column, double y);
    void markInline(const Cells &, double y);
    double drawFigure(const Cell &, Column, double y, double room);
    void useFigureFont(Column);
    QString totalLabel(const clsEstData &) const;
    void totalRow(const clsEstData &, const QString &label, Side);

    const PrintRun &run;
    const PrintFormat &format;
    const PrintOptions &options;
    clsFont &device;
    TablePage &table;
    const PaperColumns &columns;
    const Font bodyFont, numberFont;
    QString unitAbove;
    double rowHeight = 0;
};
