// What a window prints as a list.
#pragma once

#include "shell/core/list_printer.h"

#include <QStringList>

// It writes down what it is given, the cells of a row between bars.
struct PrinterStandIn : ListPrinter {
    QStringList lines;
    QStringList titles, texts; // of the columns, and above them
    QList<QStringList> rows;
    QStringList known; // Only these columns are written down, so that a further one changes no test. Empty: all.
    int error = 0;
    int stopAfter = 1000;
    Output output = Output::Paper;

    void Arrange(const Setup &setup) override
    {
        output = setup.Prev;
        QStringList columns;
        titles.clear();
        for (const Column &column : setup.columns) {
            titles.append(column.title);
            if (isKnown(column.title))
                columns.append(column.title + (!known.isEmpty()                ? column.width ? "" : " (hidden)"
                                               : column.align == Column::Right ? QString::number(-column.width)
                                                                               : QString::number(column.width)));
        }
        lines.append(Orient + Header + ": " + columns.join(u'|'));
    }
    int Arrange(const QString &file, const QStringList &columns, Separator between) override
    {
        titles = columns;
        lines.append(file + ": " + titles.join(between == Separator::Tab ? '\t' : '|'));
        return error;
    }
    void dicArrange(const QList<Column> &, Output, int) override {}
    void OneLine(const Row &row) override
    {
        QStringList cells;
        QStringList written;
        for (const Value &cell : row.cells) {
            if (isKnown(titles.value(cells.size())))
                written.append(cell.text());
            cells.append(cell.text());
        }
        lines.append(written.join(u'|'));
        rows.append(cells);
        if (--stopAfter == 0)
            Break = Stop::Stopped;
    }
    void Counter(const QString &) override {}
    double LineDraw(std::optional<int>) override { return 0; }
    void DirectPrint(const QString &text, Across, Down down, const std::optional<Font> &) override
    {
        lines.append(QString::number(down.by) + ' ' + text);
        texts.append(text);
    }
    void HeadNew(std::optional<double> y) override { lines.append(QString::number(*y) + " table"); }
    void fin() override { lines.append("fin"); }

private:
    bool isKnown(const QString &title) const { return known.isEmpty() || known.contains(title); }
};
