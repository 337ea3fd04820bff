#include "pasted_table.h"

#include "table_text.h"
#include "table_words.h"

#include "document/data/clsEstimate.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <cmath>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;
using basQuillon::toldAmount;

// Lines that were copied here together with their costs come as two rows each. The second says in its note what is
// earned.
void dropCosts(std::vector<TableRow> &rows)
{
    const auto isCost = [&](size_t at) {
        const double price = figureIn(rows[at - 1][Kind::Amount]).value_or(Money()).number(),
                     cost = figureIn(rows[at][Kind::Amount]).value_or(Money()).number();
        const auto rate = figureIn(rows[at][Kind::Note]);
        return rate ? price != 0 && std::abs((price - cost) / price - rate->number()) < 0.001
                    : rows[at][Kind::Note].endsWith("*.*%");
    };
    for (size_t at = 1; at < rows.size(); at += 2)
        if (!isCost(at) || rows.size() % 2 > 0)
            return;
    for (size_t at = 1; at < rows.size(); ++at)
        rows.erase(rows.begin() + qsizetype(at));
}

SubtotalScopes scopesAt(const clsEstData &sheet, int line, int behind)
{
    SubtotalScopes scopes;
    for (int above = line - 1, closed = 0; above > 0; --above) {
        closed = std::max(closed, sheet.kind(above).sumLevel);
        if (!sheet.kind(above).showsSum() && !sheet.holdsTextOnly(above, 0))
            std::fill(scopes.takeLinesAbove.begin() + closed, scopes.takeLinesAbove.end(), true);
    }
    if (sheet.estEX() == 0 || sheet.isPartHead() || sheet.isBelowPartHead())
        scopes.highest = 0;
    // Each higher sum below takes in what the one before does, and so what arrives.
    for (int next = behind, level = 0; next <= sheet.numEnd(); ++next)
        if (const int below = sheet.kind(next).sumLevel; below > level) {
            if (level > 0 || scopes.takeLinesAbove[size_t(below) - 1])
                scopes.highest = std::min(scopes.highest, below - 1);
            level = below;
        }
    return scopes;
}

QString listed(const QString &heading, const QStringList &names, qsizetype most)
{
    const QString rest = names.size() > most ? QString(" ほか%1").arg(names.size() - most) : QString();
    return names.isEmpty() ? QString() : heading + names.first(std::min(names.size(), most)).join("、") + rest;
}

std::vector<ReadRow> readTable(const std::vector<TableSection> &sections, const clsEstData &into)
{
    std::vector<TableRow> written;
    const auto isWhole = [](const TableRow &row) {
        return !row[Kind::Name].isEmpty() && !row[Kind::Unit].isEmpty() && figureIn(row[Kind::Quantity]);
    };
    const auto holdsFigure = [](const TableRow &row) {
        return figureIn(row[Kind::Quantity]) || figureIn(row[Kind::Price]) || figureIn(row[Kind::Amount]);
    };
    for (const TableSection &section : sections) {
        std::vector<TableRow> rows;
        for (const QStringList &cells : section.rows)
            rows.push_back(section.columns.arrange(cells));
        const auto above = std::span(rows).first(size_t(section.above));
        const bool isPage = 2 * std::ranges::count_if(above, isWhole) > std::ranges::count_if(above, holdsFigure);
        for (size_t at = 0; at < rows.size(); ++at)
            if (TableRow &row = rows[at]; isPage || at >= above.size() || isWhole(row)) {
                row.parts.resize(row.parts.empty() ? 0 : size_t(into.Bnum)); // Those that it lacks share its price.
                written.push_back(std::move(row));
            }
    }
    while (written.size() > 1 && written.back().filled() == 0)
        written.pop_back(); // They were only numbered.
    if (sections.front().headings.isEmpty())
        dropCosts(written);
    std::vector<ReadRow> rows = readRows(written, into.father->flags.words());
    findRoles(rows);
    return rows;
}

// Without headings a sum in the table may know the answer.
int chosenWay(const TableSection &section, const std::vector<std::vector<ReadRow>> &tables,
              const PastedTable::Choose &choose)
{
    QStringList choices{section.question};
    int known = tables.size() == 1 ? 1 : 0;
    for (size_t way = 0; way < tables.size(); ++way) {
        const TableSums sums(tables[way]);
        if (section.headings.isEmpty() &&
            (sums.comeTo(sums.last) || (way > 0 && sums.total == TableSums(tables.front()).total)))
            known = int(way) + 1;
        choices += QString("%1 %2 %3").arg(way + 1).arg(section.ways[way].name.trimmed(), toldAmount(sums.total));
    }
    return known > 0 ? known : choose(choices.join('\r'), int(tables.size()));
}

}

PastedTable::PastedTable(const QString &text, const clsEstData &into, int line, const Choose &choose, int replaced)
{
    QList<QStringList> cells = TableText::rows(text);
    while (cells.size() > 1 && cells.last().join(QString()).isEmpty())
        cells.removeLast(); // The used part of a sheet often ends below its last entry.
    std::vector<TableSection> sections = sectionsOf(cells, into.partNames());
    for (TableSection &section : sections) {
        std::vector<std::vector<ReadRow>> tables;
        for (const TableColumns &way : section.ways) {
            section.columns = way;
            tables.push_back(readTable(sections, into));
        }
        const int answer = chosenWay(section, tables, choose);
        chosen = answer > 0;
        if (!chosen)
            return;
        section.columns = section.ways[size_t(answer) - 1];
        rows = std::move(tables[size_t(answer) - 1]);
    }
    findLevels(rows, scopesAt(into, line, line + replaced));
    take(into.Bnum);
    const TableSection &first = sections.front();
    const auto isRight = [](const ReadRow &row) { return !row.counts() || row.isProduct; };
    headingRows = first.headings.isEmpty() ? 0 : namedFigures(first.titles) > 0 ? 2 : 1;
    isCertain = first.headings.isEmpty() && first.columns.isOurs && std::ranges::all_of(rows, isRight);
    const bool isPriced = isCertain || std::ranges::any_of(rows, &ReadRow::isPriced);
    if (amounts > 1 && sections.back().headings.isEmpty() && !isPriced)
        doubts += "見出しがないので、数量と単価を確かめてください。";
    addDoubts(text);
}

// What a sum that fits may hide
void PastedTable::addDoubts(const QString &text)
{
    static const QRegularExpression between("[\t\r\n]+"), thousands("[千万]円(?!未満)"),
        taxed("税込|内税|(?:うち|内)(?:地方)?消費税|[千万]円(?!未満)");
    const TableSums sums(rows);
    if (!sums.total)
        return;
    const bool isTaxKnown = sums.match(sums.last) == TableSums::Match::WithTax;
    if (const QStringList words = text.split(between).filter(isTaxKnown ? thousands : taxed); !words.isEmpty())
        doubts += QString("表に「%1」とあります。").arg(words.join(u' '));
}

void PastedTable::take(int parts)
{
    for (const ReadRow &row : rows) {
        columnsLeftOut += row.written.leftOut;
        const bool hasPlace = row.role != ReadRow::LeftOut && (row.role != ReadRow::Subtotal || row.level > 0);
        const bool hasAmount = row.worth || figureIn(row.written[Kind::Amount]).value_or(Money());
        if (hasAmount && !hasPlace) {
            rowsLeftOut += (row.name() + ' ' + row.written[Kind::Amount]).trimmed();
            continue;
        }
        auto &[cells, cost] = block.lines.emplace_back().side;
        cells = {.name = row.cells.name, .form = row.cells.form, .note = row.cells.note, .amount = row.worth};
        cost.note = row.level > 0 ? '#' + QString::number(row.level) : QString();
        if (row.role != ReadRow::Line)
            continue;
        cells = row.cells;
        cells.amount = row.worth;
        block.parts = cells.parts.empty() ? block.parts : parts;
        if (figureIn(row.written[Kind::Amount]).value_or(Money())) {
            if (row.isPriced && !row.isProduct && row.called != Called::Discount)
                otherPrices += cells.name + ' ' + row.written[Kind::Price];
            followSum(cells);
            ++amounts;
        }
        for (const QString &text : row.unread)
            unread += cells.name + "「" + text + "」";
    }
    columnsLeftOut.removeDuplicates();
}

// "諸経費 8%" goes on being its share of what it is a share of now: one sum, or all of a level below the next higher.
void PastedTable::followSum(SideCells &cells)
{
    static const QRegularExpression percentage(R"([\d.]+(?= *[%％]))", QRegularExpression::UseUnicodePropertiesOption);
    const QString unit = UnitWords::isPercent(cells.unit) ? cells.peace.text() + cells.unit : QString();
    const auto rate = figureIn(percentage.match(unit + cells.name + cells.form + cells.note).captured());
    if (!rate)
        return;
    using Base = std::pair<Money, QString>;
    std::vector<Base> bases;
    std::array<Base, 4> levels;
    for (size_t back = 1, highest = 0; back < block.lines.size(); ++back) {
        const auto &[estimate, cost] = block.lines[block.lines.size() - 1 - back].side;
        const size_t level = cost.note.mid(1).toUInt();
        highest = std::max(highest, level);
        if (level == 0)
            continue;
        const QString name = QString("+RL(-%1,5)").arg(back);
        bases.emplace_back(estimate.amount, name);
        if (level == highest)
            levels[level] = {levels[level].first + estimate.amount, levels[level].second + name};
    }
    bases.insert(bases.end(), levels.begin(), levels.end());
    const auto isShare = [&](const Base &base) {
        return base.first && abs(base.first * *rate / 100 - cells.amount) <= 1;
    };
    const auto base = std::ranges::find_if(bases, isShare);
    if (base != bases.end()) {
        cells.unit = "％";
        cells.peace = *rate;
        cells.price = '=' + base->second.sliced(1);
    }
    else if (!unit.isEmpty() || cells.unit.isEmpty() || UnitWords().isLumpSum(cells.unit))
        fixedFees += cells.name;
}

// The table's own sums, and what its lines have come to
TableSums PastedTable::entered(const clsEstData &sheet, int first) const
{
    TableSums sums(rows);
    sums.total = Money();
    for (int line = first; line < first + block.count(); ++line)
        if (!sheet.kind(line).showsSum())
            sums.total += sheet.Data(line, DataColumn::Amount, Side::Estimate).money();
    return sums;
}

QString PastedTable::question(const clsEstData &sheet, int first) const
{
    QStringList texts = doubts;
    const TableSums sums = entered(sheet, first);
    if (sums.last && !sums.comeTo(sums.last))
        texts.prepend(QString("表の「%1」は %2円です。").arg(sums.last->name(), toldAmount(sums.last->worth)));
    else if (!sums.last && amounts > 1 && !isCertain)
        texts.prepend("表に合計はありません。");
    if (texts.isEmpty())
        return {};
    texts.prepend(QString("%1行 %2円を入れます。").arg(block.count()).arg(toldAmount(sums.total)));
    texts += listed("入れない行：", rowsLeftOut, 8);
    texts += listed("入れない列：", columnsLeftOut, 8);
    texts.removeAll(QString());
    return texts.join('\r') + "\r\rこのまま入れますか";
}

QString PastedTable::account(const clsEstData &sheet, int first) const
{
    const TableSums sums = entered(sheet, first);
    const Money here = sums.total, total = TableSums(rows).total;
    const ReadRow *const sum = sums.last;
    QString text = here || total ? QString("%1行 %2円が入りました").arg(block.count()).arg(toldAmount(here))
                                 : QString("%1行が入りました（金額はありません）").arg(block.count());
    if (sum && here == sum->worth)
        text += QString("（表の「%1」と同じ）").arg(sum->name());
    else if (sum && here == total && total + sums.tax == sum->worth)
        text += QString("（消費税を足すと、表の「%1」と同じ）").arg(sum->name());
    else if (sum || (amounts > 0 && here != total))
        text += QString("（表の「%1」は %2円）").arg(sum ? sum->name() : "金額", toldAmount(sum ? sum->worth : total));
    return text + listed("　入れていない行：", rowsLeftOut, 3) + listed("　入れていない列：", columnsLeftOut, 3) +
           listed("　金額に合わせて変えた単価：", otherPrices, 3) + listed("　計算に入らない欄：", unread, 3) +
           listed("　小計に連動しない率：", fixedFees, 3);
}
