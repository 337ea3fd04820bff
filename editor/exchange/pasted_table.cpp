#include "pasted_table.h"

#include "table_heads.h"
#include "table_text.h"
#include "written_figure.h"

#include "document/data/clsEstimate.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;

QString shown(std::optional<Money> amount)
{
    return amount ? basQuillon::NumFormat(*amount).trimmed() : QString();
}

bool isTax(const QString &name)
{
    static const QRegularExpression tax(R"(^\W*(?:内|うち)?\W*消費税)", QRegularExpression::UseUnicodePropertiesOption);
    return tax.match(name).hasMatch();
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

}

PastedTable::PastedTable(const QString &text, const clsEstData &into, int line)
    : reader(into.father->flags.words()), sums(into, line)
{
    const QList<QStringList> rows = TableText::rows(text);
    const std::vector<TableSection> sections = sectionsOf(rows);
    std::vector<TableRow> arranged(size_t(rows.size()));
    for (const TableSection &section : sections)
        for (qsizetype at = section.first; at < section.end && !section.isTitle; ++at)
            arranged[size_t(at)] = section.columns.arrange(rows[at]);
    const std::vector<bool> isHead = areHeads(arranged, into.father->flags.words());

    bool areNamed = false;
    for (const TableSection &section : sections) {
        areNamed = section.columns.areNamed();
        for (qsizetype at = section.first; at < section.end; ++at) {
            const TableRow row = section.isTitle ? section.columns.arrange(rows[at]) : arranged[size_t(at)];
            if (areNamed && isUnused(row, rows[at]))
                continue;
            if (!section.isTitle)
                take(row, areNamed && isHead[size_t(at)]);
            else if (const auto amount = figureIn(row[Kind::Amount]); amount && *amount)
                notCounted.add(row[Kind::Name], shown(amount));
        }
    }
    while (areNamed && !block.lines.empty() && isBlank(block.lines.back().side.estimate)) {
        block.lines.pop_back(); // The used part of a sheet often ends below its last entry.
        amounts.pop_back();
    }
    findHeads();
}

// A form has more rows than its writer needed, numbered or not. One blank row alone keeps sections apart.
bool PastedTable::isUnused(const TableRow &row, const QStringList &cells) const
{
    const auto isEmpty = [](const QString &text) { return text.isEmpty(); };
    const bool isLoneNumber = !std::ranges::all_of(cells, isEmpty);
    return row.isEmpty() && row.leftOut.isEmpty() &&
           (isLoneNumber || block.lines.empty() || isBlank(block.lines.back().side.estimate));
}

void PastedTable::take(const TableRow &row, bool isHead)
{
    const auto before = std::exchange(above, row);
    if (before && isCostRow(row, *before))
        return above.reset();
    for (const QString &heading : row.leftOut)
        if (!columnsLeftOut.contains(heading))
            columnsLeftOut += heading;

    const ReadRow read = reader.read(row);
    const QString &name = read.cells.name;
    const Money worth = read.amount.value_or(worthOf(read.cells));
    const auto sum = worth ? std::optional(worth) : std::nullopt;
    if (isHead) {
        addTexts(read.cells, {});
        heads.add(name, shown(sum));
    }
    else if (isTax(name)) {
        sums.addTax(worth);
        notCounted.add(name, shown(sum));
    }
    else if (sums.isSum(name, sum)) {
        addSum(read.cells, sum);
    }
    else {
        for (const QString &text : read.unread)
            unread.add(name, text);
        addLine(read, worth);
    }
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

void PastedTable::addLine(const ReadRow &row, Money worth)
{
    const bool isLumpSum = row.cells.peace == Value(Money(1));
    if (worth && isLumpSum && sums.mayBeSum(row.cells.name, worth))
        repeated.add(row.cells.name, shown(worth));
    sums.addLine(worth);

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

// A section may stand as a lump sum above its own lines.
void PastedTable::findHeads()
{
    OpenAmounts below;
    for (size_t at = block.lines.size(); at-- > 0;) {
        const SideCells &cells = block.lines[at].side.estimate;
        if (!block.lines[at].side.cost.note.isEmpty())
            continue;
        const Money worth = amounts[at].value_or(worthOf(cells));
        const bool isLumpSum = worth && cells.peace == Value(Money(1));
        const qsizetype count = isLumpSum ? below.summedUpBy(worth, 2) : 0;
        if (count > 0)
            repeated.add(cells.name, shown(worth));
        below.replaceLast(count, worth);
    }
}

QString PastedTable::remarks(const clsEstData &sheet, int first) const
{
    ArrivedSums arrived;
    for (int line = first; const auto &amount : amounts) {
        const QString name = sheet.Name(line, Side::Estimate);
        if (amount && sheet.kind(line).showsSum())
            arrived.addSubtotal(name, *amount, sheet.MidleAmount(line, Side::Estimate));
        else if (amount)
            arrived.addLine(name, *amount, sheet.LTotal(line, Side::Estimate));
        ++line;
    }
    QStringList texts{
        arrived.text(), unread.below("次の%1か所は、数字として読めません。"),
        heads.below("次の%1行は、その下の行の合計なので、見出しにしました。"),
        notCounted.below("次の%1行は、表の合計や消費税なので入れていません。"),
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
