// For other editions: what a list hands to the window that draws it as a chart.
#pragma once

#include "platform/values/value.h"

#include <optional>
#include <QList>

struct Chart {
    enum class Legend { Hidden, Below, Beside };
    struct Axis {
        QString title;
        QString labelFormat;
    };
    struct Series {
        QString ColumnLabel;
        bool SecondaryAxis = false;
    };
    struct Row {
        QString RowLabel;
        QList<Value> Data; // one for each series; empty where the cell is no number
    };

    QString Title;
    QString Footnote;
    Axis primary;
    Axis secondary;
    Legend legend = Legend::Hidden;
    std::optional<int> chartType;
    QList<Series> SeriesCollection;
    QList<Row> DataGrid;
};

struct ChartWindow {
    virtual ~ChartWindow() = default;
    virtual void MenuChecked() = 0; // The chart is set up: the menus are to show its type and legend.

    Chart mscGraph;
};
