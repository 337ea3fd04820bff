#include "part_table_layout.h"

#include "print_run.h"

#include "document/data/section_numbers.h"
#include "platform/dialogs/dialogs.h"
#include "shell/config/sender.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include <cmath>
#include <numeric>

using Alignment = FontSpec::Alignment;

namespace {

class PartTable {
public:
    PartTable(const PrintRun &, const PartOptions &, PartRows, int headLevel);
    void print();

private:
    static constexpr double margin = 10;
    static constexpr int linesAround = 4; // The title stands above the rows, the company below.

    double character() const { return device.TextWidth("8"); }
    double line() const { return 1.2 * device.TextHeight(); }
    double width() const
    {
        return (std::accumulate(widths.begin(), widths.end(), 0) + int(widths.size())) * character();
    }
    double height() const { return double(rows.size() + linesAround) * line(); }
    double topOf(qsizetype row) const { return corner.y() + double(row + 1) * line(); }
    QList<double> columnEdges() const;
    QList<double> rowEdges() const;
    int indentOf(qsizetype row) const { return toInteger(rows[row][0]) - firstLevel; }
    bool isTotal(qsizetype row) const { return options.figures == PartFigures::Amounts && row == rows.size() - 1; }

    void shrink();
    void BuibetuPrint();
    void drawTitle();
    void writeAtEnd(const QString &, double y);
    void drawRules();
    void drawRow(qsizetype row);
    void drawBranches(qsizetype row);
    void write(const QString &, QPointF topLeft, double room, Alignment);
    void rule(QPointF from, QPointF to, int penWidth);

    const PrintRun &run;
    clsFont &device;
    const PartOptions &options;
    const PartRows rows;
    const int firstLevel;
    const QRectF printable;
    QList<int> widths; // characters
    QPointF corner;    // of the whole table, as this slice sees it
    QRectF slice;      // the columns and rows that this page shows
};

// Where the pages begin and the last one ends. Each figure stands on one of them, for whoever adds them up.
QList<double> divided(const QList<double> &edges, double room)
{
    QList<double> cuts{0};
    double last = 0;
    for (const double edge : edges) {
        if (edge > cuts.last() + room + 0.01 && last > cuts.last())
            cuts += last;
        last = edge;
    }
    return cuts << last;
}

PartTable::PartTable(const PrintRun &shared, const PartOptions &chosen, PartRows table, int headLevel)
    : run(shared), device(run.device), options(chosen), rows(std::move(table)), firstLevel(headLevel + 1),
      printable(0, 0, device.ScaleWidth(), device.ScaleHeight())
{
    const bool amounts = options.figures == PartFigures::Amounts;
    widths = amounts ? QList{20} : QList{20, 21, 15, 5};
    while (widths.size() < rows[0].size() - 2)
        widths += amounts ? 16 : 15;
    widths += 18;
}

QList<double> PartTable::columnEdges() const
{
    QList<double> edges;
    for (const int characters : widths)
        edges += edges.value(edges.size() - 1) + (characters + 1) * character();
    return edges;
}

// The titles stay with the first row, and the company with the last.
QList<double> PartTable::rowEdges() const
{
    QList<double> edges;
    for (qsizetype row = 2; row < rows.size(); ++row)
        edges += (double(row) + 0.9) * line();
    return edges << height();
}

void PartTable::print()
{
    device.Font_ = laidOver(device.Font_, run.DialogFont());
    if (options.fitsPaper)
        shrink();
    const QList<double> across = divided(columnEdges(), printable.width() - margin);
    const QList<double> down = divided(rowEdges(), printable.height() - margin);
    for (qsizetype below = 1; below < down.size(); ++below) {
        for (qsizetype beside = 1; beside < across.size(); ++beside) {
            const QPointF begin(across[beside - 1], down[below - 1]);
            corner = QPointF(margin, margin) - begin;
            slice = QRectF(begin, QPointF(across[beside], down[below])).translated(corner);
            device.NewPage();
            BuibetuPrint();
        }
    }
}

void PartTable::shrink()
{
    const double across = (printable.width() - margin) / (width() + 2 * character());
    device.Font_.size *= std::min({1.0, across, (printable.height() - margin) / height()});
}

void PartTable::BuibetuPrint()
{
    drawTitle();
    drawRules();
    const auto firstSeen = qsizetype(std::max(0.0, -corner.y() / line() - 2));
    for (qsizetype row = firstSeen; row < rows.size() && topOf(row) < slice.bottom(); ++row)
        drawRow(row);
    for (qsizetype row = 1; row < rows.size() && topOf(row) < slice.bottom(); ++row)
        drawBranches(row);
    writeAtEnd(basQuillon::sender().value(0), topOf(rows.size() + 1));
}

void PartTable::write(const QString &text, QPointF topLeft, double room, Alignment alignment)
{
    const double needed = std::min(room, device.TextWidth(text));
    const QRectF box(topLeft.x() + (room - needed) * int(alignment) / 2, topLeft.y(), needed, device.TextHeight());
    if (!slice.contains(box.center()))
        return;
    device.CurrentY = box.top();
    device.PrintInCell(text, {box.left(), box.top() - 0.1 * line(), needed, line()});
}

// Right-aligned with the table, but never begun on the page before.
void PartTable::writeAtEnd(const QString &text, double y)
{
    const double end = corner.x() + width();
    const double needed = device.TextWidth(text);
    if (end < slice.right() + 0.01)
        write(text, {std::max(slice.left(), end - needed), y}, needed, Alignment::Left);
}

void PartTable::rule(QPointF from, QPointF to, int penWidth)
{
    const QRectF seen = slice.adjusted(-0.01, -0.01, 0.01, 0.01);
    if (to.x() < seen.left() || to.y() < seen.top() || from.x() > seen.right() || from.y() > seen.bottom())
        return;
    device.DrawWidth = penWidth;
    device.PrintLine({std::max(from.x(), slice.left()), std::max(from.y(), slice.top())},
                     {std::min(to.x(), slice.right()), std::min(to.y(), slice.bottom())});
}

void PartTable::drawTitle()
{
    const QString today = format(now().date(), "yyyy/mm/dd");
    const QString title = (options.figures == PartFigures::Amounts ? "部位別合計表 [" : "部位別数量表 [") +
                          run.source.Face(Cover::Name) + (options.side == Side::Cost ? "]-原価" : "]");
    const QPointF topLeft = corner - QPointF(0, 0.3 * line());
    write(title, topLeft, width() - device.TextWidth(today) - 2 * character(), Alignment::Left);
    writeAtEnd(today, topLeft.y());
}

void PartTable::drawRules()
{
    const auto [inner, outer] = run.format.LineWidths;
    const auto above = [&](qsizetype row) { return topOf(row) - 0.1 * line(); };
    const auto across = [&](qsizetype row, int penWidth) {
        rule({corner.x(), above(row)}, {corner.x() + width(), above(row)}, penWidth);
    };
    const auto down = [&](double x, int penWidth) { rule({x, above(0)}, {x, above(rows.size())}, penWidth); };
    across(0, outer);
    across(1, inner);
    if (options.figures == PartFigures::Amounts)
        across(rows.size() - 1, inner);
    across(rows.size(), outer);
    down(corner.x(), outer);
    double x = corner.x();
    for (qsizetype column = 0; column < widths.size(); ++column) {
        x += (widths[column] + 1) * character();
        down(x, column == widths.size() - 1 ? outer : inner);
    }
}

void PartTable::drawRow(qsizetype row)
{
    constexpr Color grey = 0xC0C0C0;
    double x = corner.x();
    for (qsizetype column = 0; column < widths.size(); ++column) {
        const Value cell = rows[row].value(column + 1);
        const double room = widths[column] * character();
        if (row == 0) {
            write(cell.text(), {x + character() / 2, topOf(row)}, room, Alignment::Centre);
        }
        else if (!cell.isText()) {
            const int decimals = options.figures == PartFigures::Amounts ? 0 : -1;
            write(basQuillon::NumFormat(cell, 0, decimals).trimmed(), {x, topOf(row)}, room, Alignment::Right);
        }
        else {
            const double indent = column > 0 ? 0 : (isTotal(row) ? 0 : indentOf(row)) * character();
            write(cell.text(), {x + indent + character() / 3, topOf(row)}, room - indent, Alignment::Left);
        }
        x += room + character();
    }
    if (row > 0 && !isTotal(row) && options.depth != 1 && indentOf(row) == 0) {
        const QRectF band = slice & QRectF(corner.x(), topOf(row) - 0.1 * line(), width(), line());
        device.FillColor = grey;
        if (!band.isEmpty())
            device.PrintLine(band.topLeft(), band.bottomRight(), clsFont::Shape::FilledBox, White);
    }
}

// A tick before the name of a sub-item, and a stem from a line down to the last of its own.
void PartTable::drawBranches(qsizetype row)
{
    const int penWidth = (run.format.LineWidths[0] + run.format.LineWidths[1]) / 2;
    const int indent = indentOf(row);
    const auto middleOf = [&](qsizetype of) { return topOf(of) + 0.4 * line(); };
    if (indent >= 1) {
        const double x = corner.x() + (indent - 0.5) * character();
        rule({x, middleOf(row)}, {x + character() / 2, middleOf(row)}, penWidth);
    }
    qsizetype last = row;
    for (qsizetype next = row + 1; next < rows.size() && indentOf(next) > indent; ++next)
        if (indentOf(next) == indent + 1)
            last = next;
    const double stem = corner.x() + (indent + 0.5) * character();
    if (last > row)
        rule({stem, topOf(row) + 0.9 * line()}, {stem, middleOf(last)}, penWidth);
}

QString refusal(const clsEstimate &document, int head)
{
    if (head < 0)
        return "明細項目がありません";
    if (!document.estm(head).isPartHead())
        return "該当明細書は部位別筆頭ではありません\r「筆頭番号」に、部位別の明細書を開く行の番号を入れてください";
    return document.estm(head).hasSheetBelow(1) ? "" : "部位別下位項がありません";
}

}

std::optional<Printout> BuiPrint(const PrintedDocument &source, const PrintFormat &format, const PartOptions &options,
                                 const Printer &chosen)
try {
    const OnError report{Answer::Report, {"clsEstimate", "BuiPrint"}};
    clsEstimate &document = source.document;
    const QString typed = basQuillon::Z2A(options.head);
    const int head = MoveTo(
        document, document.flags.TopAbc ? basEstimate::SecNumConv(typed, basEstimate::Numbering::Digits) : typed);
    if (const QString why = refusal(document, head); !why.isEmpty()) {
        msgBox(why, Msg::Critical, "部位別印刷");
        return {};
    }
    const int level = document.estm(head).mLebel();
    const auto rows =
        getBuibetuData(document, head, options.depth > 0 ? level + options.depth : 9, options.figures, options.side);
    if (!rows) {
        tellUnreadable(source);
        return {};
    }

    Printout printout{.printer = chosen,
                      .caption = source.kindWord() + "書",
                      .logLine = logLine(source, source.estTitle() + "部位別表"),
                      .document = source.Face(Cover::Name),
                      .name = source.named(options.side == Side::Cost ? "部位別原価表" : "部位別表")};
    clsFont device(printout);
    const PrintOptions none;
    const PrintRun run{source, format, none, device};
    PartTable(run, options, *rows, level).print();
    return printout;
}
catch (const Leave &) {
    return {};
}
