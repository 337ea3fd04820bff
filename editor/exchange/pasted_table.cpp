#include "pasted_table.h"

#include "old_figures.h"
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

// A form has more rows than its writer needed, numbered or not. One blank row alone keeps sections apart.
bool isUnused(const TableRow &row, const QStringList &cells, const std::vector<TableRow> &above)
{
    const auto isEmpty = [](const QString &text) { return text.isEmpty(); };
    const bool isLoneNumber = !std::ranges::all_of(cells, isEmpty);
    return row.isEmpty() && row.leftOut.isEmpty() && (isLoneNumber || above.empty() || above.back().isEmpty());
}

std::vector<AccountRow> accountOf(const std::vector<TableRow> &table, const std::vector<ReadRow> &read)
{
    static const QRegularExpression reduction("値引|減額");
    const UnitWords common;
    std::vector<AccountRow> rows;
    for (size_t at = 0; at < table.size(); ++at) {
        const SideCells &cells = read[at].cells;
        const Money worth = read[at].worth();
        const bool hasQuantity = cells.peace != Value(Money()), hasPrice = cells.price != Value(Money());
        const bool isLumpSum = worth && read[at].isLumpSum() && (cells.unit.isEmpty() || cells.unit == common.lumpSum);
        const bool hasBrackets = isBracketed(table[at][Kind::Quantity]) || isBracketed(table[at][Kind::Amount]);
        const Called called = calledBy(cells.name);
        rows.push_back({.name = cells.name,
                        .called = calledBy(cells.form) == Called::UnitPrice ? Called::UnitPrice : called,
                        .worth = worth,
                        .indent = table[at].indent,
                        .isItem = hasQuantity || hasPrice || worth,
                        .isCounted = hasQuantity && !isLumpSum,
                        .isBracketed = hasBrackets && !cells.name.contains(reduction)});
    }
    return rows;
}

}

PastedTable::PastedTable(const QString &text, const clsEstData &into, int line) : sums(into, line)
{
    const QList<QStringList> cells = TableText::rows(text);
    const std::vector<TableSection> sections = sectionsOf(cells);
    std::vector<TableRow> rows = arranged(cells, sections);
    for (const TableRow &row : takeOld(rows))
        old.add(row[Kind::Name], row[row[Kind::Amount].isEmpty() ? Kind::Quantity : Kind::Amount]);
    RowReader reader(into.father->flags.words());
    std::vector<ReadRow> read;
    for (const TableRow &row : rows)
        read.push_back(reader.read(row));
    const std::vector<AccountRow> account = accountOf(rows, read);
    const TableAccount ledger(account);
    for (size_t at = 0; at < rows.size(); ++at) {
        if (account[at].isItem && ledger.role(at) == TableAccount::Line)
            sums.addLine(at);
        if (account[at].isBracketed && ledger.role(at) == TableAccount::Line)
            negative.add(account[at].name, shown(account[at].worth));
        take(read[at], ledger, at);
    }
    total = ledger.total();
    isUnsure = !sections.front().columns.areSure();
    taxedColumn = sections.back().columns.taxed();
    while (sections.back().columns.areNamed() && !block.lines.empty() &&
           block.lines.back().side.estimate == SideCells()) {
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
                    told[TableAccount::LeftOut].add(row[Kind::Name], shown(amount));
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
            rows.push_back(row);
        }
    }
    return rows;
}

void PastedTable::take(const ReadRow &row, const TableAccount &account, size_t at)
{
    const Money worth = row.worth();
    const auto sum = worth ? std::optional(worth) : std::nullopt;
    auto role = account.role(at);
    const int level = role == TableAccount::Subtotal ? sums.levelFrom(account.first(at)) : 0;
    if (role == TableAccount::Subtotal && level == 0)
        role = TableAccount::LeftOut;
    told[role].add(row.cells.name, shown(role == TableAccount::Aside ? abs(worth) : sum));
    if (role > TableAccount::Subtotal)
        return;

    SideCells &cells = block.lines.emplace_back().side.estimate;
    const bool isLine = role == TableAccount::Line;
    amounts.push_back(isLine ? row.amount : level > 0 ? sum : std::nullopt);
    const QString unit = std::exchange(unitAbove, isLine ? row.cells.unit : QString());
    if (!isLine) {
        cells = {.name = row.cells.name, .form = row.cells.form, .note = row.cells.note};
        if (level > 0)
            block.lines.back().side.cost.note = '#' + QString::number(level);
        return;
    }
    cells = row.cells;
    if (row.repeatsUnit && cells.unit == unit)
        cells.unit = block.words.ditto;
    for (const QString &text : row.unread)
        unread.add(cells.name, text);
    if (account.isDoubtful(at))
        repeated.add(cells.name, shown(sum));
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
        unread.below("次の%1か所は、計算に入りません。"),
        told[TableAccount::Head].below("次の%1行は、その下の行の合計なので、見出しにしました。"),
        told[TableAccount::LeftOut].below("次の%1行は、表の合計や消費税なので入れていません。"),
        told[TableAccount::Aside].below("次の%1行は、内訳や参考、別の案の金額なので入れていません。"),
        told[TableAccount::UnitPrice].below("次の%1行は、計を数量で割った単価なので入れていません。"),
        old.below("次の%1行は、かっこの中の変更前の数字なので入れていません。"),
        negative.below("次の%1か所は、かっこの付いた数字なので、マイナスとして読みました。"),
        repeated.below("次の%1行は、ほかの行の合計かもしれません。二重に数えられていないか、確かめてください。")};
    if (!columnsLeftOut.isEmpty())
        texts += "次の列は入れていません。\r　" + columnsLeftOut.join("、");
    if (!taxedColumn.isEmpty())
        texts += QString("「%1」は税込みの金額です。消費税が二重にならないか、確かめてください。").arg(taxedColumn);
    if (isUnsure)
        texts += "見出しがないので、列の意味は並び方から決めました。数量と単価を確かめてください。\r見出しの行も一緒に"
                 "コピーすると、その見出しに従って読み取ります。";
    texts.removeAll(QString());
    return texts.join("\r\r");
}
