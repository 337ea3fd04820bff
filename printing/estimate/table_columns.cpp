#include "table_columns.h"

#include "document/formats/built_in_formats.h"

#include <algorithm>

PaperColumns::PaperColumns(const PrintRun &run)
{
    takeTitles(run);
    double x = run.PageLeft();
    for (const Column column : takeWidths(run)) {
        widths[column] = std::clamp(widths[column] * WidthUnit, 0.0, std::max(0.0, run.device.ScaleWidth()));
        lefts[column] = x;
        x = end(column);
        if (has(column))
            order += column;
    }
}

void PaperColumns::takeTitles(const PrintRun &run)
{
    titles = {"番号", "名称", "内容", "単位", "数量", "単価", "金額", "備考", "原価数量", "原価単価", "原価金額", "率"};
    for (int column = Number; column <= Note; ++column) {
        QString &title = titles[size_t(column)];
        title = run.source.DetailTitle.value(column, title);
        if (const QString &own = run.format.DetailTitles[size_t(column)]; run.options.userFormat && !own.isEmpty())
            title = own;
    }
    if (run.options.costs == CostMode::SideBySide)
        titles[Number] = "No";
    if (run.options.costs == CostMode::CostOnly)
        titles[Amount] = "発注金額";
}

// Answers the columns in their order.
QList<PaperColumns::Column> PaperColumns::takeWidths(const PrintRun &run)
{
    if (run.options.costs == CostMode::SideBySide) {
        if (run.format.PaperSize == "A4")
            widths = {5, 18, 20, 4, 7, 9, 13, 0, 7, 9, 13, 6};
        else
            widths = {5, 15, 15, 4, 7, 8, 12, 0, 7, 8, 12, 4};
        return {Number, Name, Specification, Unit, Quantity, Price, Amount, CostQuantity, CostPrice, CostAmount, Rate};
    }
    std::array measures = run.format.Measures;
    if (measures == decltype(measures){}) // An old file may lack them.
        measures = basEstimate::builtInFormat(basEstimate::standardB5, run.source.wk).Measures;
    std::copy_n(measures.begin(), Note + 1, widths.begin());
    if (run.format.QuantityBeforeUnit)
        return {Number, Name, Specification, Quantity, Unit, Price, Amount, Note};
    return {Number, Name, Specification, Unit, Quantity, Price, Amount, Note};
}
