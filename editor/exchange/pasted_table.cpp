#include "pasted_table.h"

#include "old_figures.h"
#include "sum_names.h"
#include "table_heads.h"
#include "table_text.h"
#include "written_figure.h"

#include "document/data/clsEstimate.h"
#include "shell/text/number_format.h"

#include <algorithm>

namespace {

using Kind = DataColumn::Kind;

QString shown(std::optional<Money> amount)
{
    return amount ? basQuillon::NumFormat(*amount).trimmed() : QString();
}

// Lines that were copied here together with their costs come as two rows each. The second says in its note what is
// earned.
bool isCostRow(const TableRow &row, const TableRow &above)
{
    const OnError skip{Answer::Next};
    const QString note = row[Kind::Note].trimmed();
    const Money charged = figureIn(above[Kind::Amount]).value_or(Money());
    if (!charged || !note.endsWith(u'%'))
        return note == "**.*%";
    const Money earned = (charged - figureIn(row[Kind::Amount]).value_or(Money())) / charged;
    const auto noted = figureIn(note);
    return noted && abs(*noted - earned) < Money::ofRaw(10);
}

bool isBlank(const SideCells &cells)
{
    return cells == SideCells();
}

// A form has more rows than its writer needed, numbered or not. One blank row alone keeps sections apart.
bool isUnused(const TableRow &row, const QStringList &cells, const std::vector<TableRow> &above)
{
    const auto isEmpty = [](const QString &text) { return text.isEmpty(); };
    const bool isLoneNumber = !std::ranges::all_of(cells, isEmpty);
    return row.isEmpty() && row.leftOut.isEmpty() && (isLoneNumber || above.empty() || above.back().isEmpty());
}

std::vector<WorthRow> worthsOf(const std::vector<TableRow> &table, const std::vector<ReadRow> &read)
{
    const UnitWords common;
    const std::vector<bool> isHead = areHeads(table, read);
    std::vector<WorthRow> rows;
    for (size_t at = 0; at < table.size(); ++at) {
        const SideCells &cells = read[at].cells;
        const Money worth = read[at].worth();
        const bool isLumpSum = worth && read[at].isLumpSum() && (cells.unit.isEmpty() || cells.unit == common.lumpSum);
        rows.push_back({.name = cells.name,
                        .worth = worth,
                        .isCounted = cells.peace != Value(Money()) && !isLumpSum,
                        .isHead = isHead[at],
                        .isUnitPrice = namesUnitPrice(cells.name) || namesUnitPrice(cells.form)});
    }
    return rows;
}

}

PastedTable::PastedTable(const QString &text, const clsEstData &into, int line) : sums(into, line)
{
    const QList<QStringList> cells = TableText::rows(text);
    const std::vector<TableSection> sections = sectionsOf(cells);
    std::vector<TableRow> rows = arranged(cells, sections);
    leaveOutOld(rows);
    RowReader reader(into.father->flags.words());
    std::vector<ReadRow> read;
    for (const TableRow &row : rows)
        read.push_back(reader.read(row));
    const TableLedger ledger(worthsOf(rows, read));
    for (size_t at = 0; at < rows.size(); ++at)
        take(read[at], ledger.role(at), ledger.isDoubtful(at));
    total = ledger.total();
    while (sections.back().columns.areNamed() && !block.lines.empty() && isBlank(block.lines.back().side.estimate)) {
        block.lines.pop_back(); // The used part of a sheet often ends below its last entry.
        amounts.pop_back();
    }
}

std::vector<TableRow> PastedTable::arranged(const QList<QStringList> &cells, const std::vector<TableSection> &sections)
{
    std::vector<TableRow> rows;
    bool mayHaveCosts = false;
    for (const TableSection &section : sections) {
        const bool areNamed = section.columns.areNamed();
        for (qsizetype at = section.first; at < section.end; ++at) {
            TableRow row = section.columns.arrange(cells[at]);
            if (section.isTitle) {
                if (const auto amount = figureIn(row[Kind::Amount]); amount && *amount)
                    notCounted.add(row[Kind::Name], shown(amount));
                continue;
            }
            if (areNamed && isUnused(row, cells[at], rows))
                continue;
            mayHaveCosts = !(mayHaveCosts && isCostRow(row, rows.back()));
            if (!mayHaveCosts)
                continue;
            for (const QString &heading : row.leftOut)
                if (!columnsLeftOut.contains(heading))
                    columnsLeftOut += heading;
            if (!areNamed)
                row.indent = 0; // Without headings nobody knows what is set in.
            rows.push_back(row);
        }
    }
    return rows;
}

void PastedTable::leaveOutOld(std::vector<TableRow> &rows)
{
    const std::vector<bool> isOld = areOld(rows);
    std::vector<TableRow> left;
    for (size_t at = 0; at < rows.size(); ++at) {
        const TableRow &row = rows[at];
        const QString &quantity = row[Kind::Quantity], &amount = row[Kind::Amount];
        if (isOld[at])
            old.add(row[Kind::Name], amount.isEmpty() ? quantity : amount);
        else {
            if (isBracketed(quantity))
                negative.add(row[Kind::Name], quantity);
            left.push_back(row);
        }
    }
    rows = std::move(left);
}

void PastedTable::take(const ReadRow &row, TableLedger::Role role, bool isDoubtful)
{
    const QString &name = row.cells.name;
    const Money worth = row.worth();
    const auto sum = worth ? std::optional(worth) : std::nullopt;
    switch (role) {
    case TableLedger::Head: addTexts(row.cells, {}); return heads.add(name, shown(sum));
    case TableLedger::Subtotal: return addSum(row.cells, sum);
    case TableLedger::UnitPrice: return unitPrices.add(name, shown(sum));
    case TableLedger::LeftOut: return notCounted.add(name, shown(sum));
    case TableLedger::Line: break;
    }
    for (const QString &text : row.unread)
        unread.add(name, text);
    if (isDoubtful)
        repeated.add(name, shown(sum));
    addLine(row);
}

BySide<SideCells> &PastedTable::addTexts(const SideCells &cells, std::optional<Money> sum)
{
    unitAbove.clear();
    amounts.push_back(sum);
    BySide<SideCells> &line = block.lines.emplace_back().side;
    line.estimate = {.name = cells.name, .form = cells.form, .note = cells.note};
    return line;
}

void PastedTable::addSum(const SideCells &cells, std::optional<Money> sum)
{
    const int level = sums.subtotalFor(cells.name, sum);
    if (level == 0)
        return notCounted.add(cells.name, shown(sum));
    addTexts(cells, sum).cost.note = '#' + QString::number(level);
}

void PastedTable::addLine(const ReadRow &row)
{
    sums.addLine(row.worth());
    SideCells &cells = block.lines.emplace_back().side.estimate;
    cells = row.cells;
    const QString unit = std::exchange(unitAbove, cells.unit);
    if (row.repeatsUnit && cells.unit == unit)
        cells.unit = block.words.ditto;
    amounts.push_back(row.amount);

    const Value &quantity = row.cells.peace;
    const bool isQuantityText = quantity.isText() && !quantity.text().startsWith(u'=');
    shifted += figureIn(row.cells.unit) || (!row.cells.unit.isEmpty() && isQuantityText);
}

QString PastedTable::remarks(const clsEstData &sheet, int first) const
{
    ArrivedSums arrived;
    Money here;
    for (int line = first; const auto &amount : amounts) {
        const QString name = sheet.Name(line, Side::Estimate);
        if (amount && sheet.kind(line).showsSum())
            arrived.addSubtotal(name, *amount, sheet.MidleAmount(line, Side::Estimate));
        else if (amount)
            arrived.addLine(name, *amount, sheet.LTotal(line, Side::Estimate));
        if (!sheet.kind(line).showsSum())
            here += sheet.LTotal(line, Side::Estimate);
        ++line;
    }
    const bool isOther = total && *total != here;
    QStringList texts{
        isOther ? QString("表の合計は %1 円、取り込んだ行の合計は %2 円です。").arg(shown(total), shown(here))
                : QString(),
        arrived.text(),
        unread.below("次の%1か所は、数字として読めません。"),
        heads.below("次の%1行は、その下の行の合計なので、見出しにしました。"),
        notCounted.below("次の%1行は、表の合計や消費税なので入れていません。"),
        unitPrices.below("次の%1行は、計を数量で割った単価なので入れていません。"),
        old.below("次の%1行は、かっこの中の変更前の数字なので入れていません。"),
        negative.below("次の%1か所は、かっこの付いた数字なので、マイナスとして読みました。"),
        repeated.below("次の%1行は、ほかの行の合計かもしれません。二重に数えられていないか、確かめてください。")};
    if (!columnsLeftOut.isEmpty())
        texts += "次の列は入れていません。\r　" + columnsLeftOut.join("、");
    if (shifted > 0)
        texts += QString("%1行は、単位や数量の欄が表と合っていないようです。\r見出しの行も一緒にコピーすると、その見出"
                         "しに従って読み取ります。")
                     .arg(shifted);
    texts.removeAll(QString());
    return texts.join("\r\r");
}
