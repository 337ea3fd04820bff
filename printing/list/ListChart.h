// For other editions: turns the rows of a list into the series of a chart.
#pragma once

#include "chart_window.h"
#include "row_sink.h"

#include <memory>

class ListChart final : public RowSink {
public:
    struct Setup {
        QStringList titles; // The column 日付 labels the rows, and one without a title is left out.
        Chart::Legend legend = Chart::Legend::Hidden;
        std::optional<int> chartType = {};
    };

    // The window must be a ChartWindow.
    ListChart(std::shared_ptr<Form>, const QString &header, const Setup &);
    ~ListChart() override;

private:
    Result take(const ListPrinter::Row &) override;
    Result finish() override;

    std::shared_ptr<Form> window; // until it is shown
    Chart &chart;
    const QStringList titles;
};
