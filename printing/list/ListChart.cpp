#include "ListChart.h"

#include "shell/dialogs/status_box.h"

#include "platform/forms/form.h"

namespace {

const QString dateTitle = "日付";

}

ListChart::ListChart(std::shared_ptr<Form> form, const QString &header, const Setup &setup)
    : RowSink("グラフ出力中"), window(std::move(form)), chart(as<ChartWindow>(window.get())->mscGraph),
      titles(setup.titles)
{
    window->load();
    for (const QString &title : titles.mid(1))
        if (!title.isEmpty() && title != dateTitle)
            chart.SeriesCollection.append({title, title.contains("率")});
    const qsizetype conditions = header.indexOf("条件");
    chart.Title = conditions < 0 ? header : header.left(conditions);
    chart.Footnote = header.mid(chart.Title.size());
    chart.primary = {"金額", "############,###"};
    chart.secondary = {"利益率 %", "####"};
    chart.legend = setup.legend;
    chart.chartType = setup.chartType;
    as<ChartWindow>(window.get())->MenuChecked();
    basQuillon::StatusBox("グラフ出力", Box::Cancel, "グラフ");
}

ListChart::~ListChart()
{
    if (window)
        window->unload();
}

Result ListChart::take(const ListPrinter::Row &row)
{
    if (row.progress == "*")
        return Result::Done;
    Chart::Row &charted = chart.DataGrid.emplaceBack();
    for (qsizetype i = 0; i < std::min(row.cells.size(), titles.size()); ++i) {
        const Value &cell = row.cells[i];
        // The first column has no series, and its figures would shift all others by one.
        if (titles[i] == dateTitle)
            charted.RowLabel = cell.text();
        else if (i > 0 && !titles[i].isEmpty())
            charted.Data += !cell.isEmpty() && cell.isNumeric() ? Value(cell.money()) : Value();
    }
    return Result::Done;
}

Result ListChart::finish()
{
    std::exchange(window, nullptr)->show();
    return Result::Done;
}
