// What a window prints as a list.
#pragma once

#include "shell/core/list_printer.h"

#include <QStringList>

// It writes down what it is given, the cells of a row between bars.
struct PrinterStandIn : ListPrinter {
    QStringList lines;
    int error = 0;
    int stopAfter = 1000;
    Output output = Output::Paper;

    void Arrange(const Setup &setup) override
    {
        output = setup.Prev;
        QStringList columns;
        for (const Column &column : setup.columns)
            columns.append(column.title +
                           QString::number(column.align == Column::Right ? -column.width : column.width));
        lines.append(Orient + Header + ": " + columns.join(u'|'));
    }
    int Arrange(const QString &file, const QStringList &titles, Separator between) override
    {
        lines.append(file + ": " + titles.join(between == Separator::Tab ? '\t' : '|'));
        return error;
    }
    void dicArrange(const QList<Column> &, Output, int) override {}
    void OneLine(const Row &row) override
    {
        QStringList cells;
        for (const Value &cell : row.cells)
            cells.append(cell.text());
        lines.append(cells.join(u'|'));
        if (--stopAfter == 0)
            Break = Stop::Stopped;
    }
    void Counter(const QString &) override {}
    double LineDraw(std::optional<int>) override { return 0; }
    void DirectPrint(const QString &text, Across, Down down, const std::optional<Font> &) override
    {
        lines.append(QString::number(down.by) + ' ' + text);
    }
    void HeadNew(std::optional<double> y) override { lines.append(QString::number(*y) + " table"); }
    void fin() override { lines.append("fin"); }
};
