#include "pasted_table.h"

#include "table_text.h"
#include "written_figure.h"

#include "document/data/clsEstimate.h"
#include "editor/rules/cell.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

using Kind = DataColumn::Kind;
using basQuillon::toldAmount;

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

bool isBracketed(const QString &cell)
{
    static const QRegularExpression bracketed(R"(^[(（].*[)）]$)");
    return bracketed.match(cell).hasMatch() && figureIn(cell);
}

// Tables of a changed contract show in brackets what was agreed on before, next to what counts now: (120) above 130.
bool isOld(const TableRow &row, const TableRow &now)
{
    const QString &name = row[Kind::Name], &other = now[Kind::Name];
    const Kind figure = calledBy(name + other) == Called::Item ? Kind::Quantity : Kind::Amount;
    return isBracketed(row[figure]) && !isBracketed(now[figure]) && figureIn(now[figure]) &&
           (name == other || name.isEmpty() || other.isEmpty());
}

// Who writes 値引 means a negative amount.
bool isPerhapsNegative(const TableRow &row)
{
    static const QRegularExpression reduction("値引|減額");
    return (isBracketed(row[Kind::Quantity]) || isBracketed(row[Kind::Amount])) && !row[Kind::Name].contains(reduction);
}

std::vector<AccountRow> accountOf(const std::vector<TableRow> &table, const std::vector<ReadRow> &read)
{
    const UnitWords common;
    std::vector<AccountRow> rows;
    for (size_t at = 0; at < table.size(); ++at) {
        const SideCells &cells = read[at].cells;
        const Money worth = read[at].worth();
        const bool hasQuantity = cells.peace != Value(Money()), hasPrice = cells.price != Value(Money());
        const bool isLumpSum =
            worth && cells.peace == Value(Money(1)) && (cells.unit.isEmpty() || cells.unit == common.lumpSum);
        const bool isCounted = hasQuantity && !isLumpSum,
                   isUnitPrice = namesUnitPrice(cells.name) || namesUnitPrice(cells.form);
        const bool isOption = isPerhapsNegative(table[at]) && !isBracketed(table[at][Kind::Price]);
        rows.push_back({.name = cells.name,
                        .called = isOption || (!isCounted && isUnitPrice) ? Called::Aside : calledBy(cells.name),
                        .worth = worth,
                        .indent = table[at].indent,
                        .isItem = hasQuantity || hasPrice || worth,
                        .isCounted = isCounted});
    }
    return rows;
}

SubtotalScopes scopesAt(const clsEstData &sheet, int line)
{
    SubtotalScopes scopes;
    for (int above = line - 1, closed = 0; above > 0; --above) {
        closed = std::max(closed, sheet.kind(above).sumLevel);
        if (!sheet.kind(above).showsSum() && !sheet.holdsTextOnly(above, 0))
            std::fill(scopes.first.begin() + closed, scopes.first.end(), SubtotalScopes::lineAbove);
    }
    if (sheet.estEX() == 0 || sheet.isPartHead() || sheet.isBelowPartHead())
        return scopes;
    scopes.highest = int(scopes.first.size());
    // Each higher sum below takes in what the one before does, and so what arrives.
    for (int next = line, level = 0; next <= sheet.numEnd(); ++next)
        if (const int below = sheet.kind(next).sumLevel; below > level) {
            if (level > 0 || scopes.first[size_t(below) - 1])
                scopes.highest = std::min(scopes.highest, below - 1);
            level = below;
        }
    return scopes;
}

}

PastedTable::PastedTable(const QString &text, const clsEstData &into, int line)
{
    const QList<QStringList> cells = TableText::rows(text);
    QStringList parts;
    for (int part = 1; part <= into.Bnum; ++part)
        parts += into.bttl(part);
    const std::vector<TableSection> sections = sectionsOf(cells, parts);
    std::vector<TableRow> rows = arranged(cells, sections);
    RowReader reader(into.father->flags.words());
    std::vector<ReadRow> read;
    for (TableRow &row : rows) {
        row.parts.resize(row.parts.empty() ? 0 : size_t(into.Bnum)); // Those that it doesn't name share its price.
        read.push_back(reader.read(row));
    }
    const std::vector<AccountRow> account = accountOf(rows, read);
    const TableAccount ledger(account, scopesAt(into, line));
    total = ledger.total();
    for (size_t at = 0; at < rows.size(); ++at) {
        if (into.isBelowPartHead() && ledger.role(at) == TableAccount::LeftOut && total && read[at].amount == total)
            continue; // The sheet has no subtotals, but shows this one.
        if (isPerhapsNegative(rows[at]) && ledger.role(at) == TableAccount::Line)
            told[Negative].add(account[at].name, toldAmount(account[at].worth));
        take(read[at], ledger, at);
        block.parts = read[at].cells.parts.empty() ? block.parts : into.Bnum;
    }
    if (const QString taxed = sections.back().columns.taxed(); !taxed.isEmpty())
        ofColumns += QString("「%1」は税込みの金額です。消費税が二重にならないか、確かめてください。").arg(taxed);
    if (!sections.front().columns.areSure())
        ofColumns += "見出しがないので、列の意味は並び方から決めました。数量と単価を確かめてください。\r見出しの行も"
                     "一緒にコピーすると、その見出しに従って読み取ります。";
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
        for (qsizetype at = section.first; at < section.end; ++at) {
            TableRow row = section.columns.arrange(cells[at]);
            const Money worth = figureIn(row[Kind::Amount]).value_or(Money());
            if (section.isTitle && worth >= 0) { // A reduction counts there, too.
                if (worth)
                    told[LeftOut].add(row[Kind::Name], toldAmount(worth));
                for (const QString &unit : cells[at].filter("千円"))
                    ofColumns += QString("表の上に「%1」とありますが、金額は数字のままです。").arg(unit);
                continue;
            }
            for (const Kind kind : {Kind::Specification, Kind::Unit, Kind::Quantity, Kind::Price})
                if (row[Kind::Name].isEmpty() && calledBy(row[kind]) != Called::Item) // "小計" right beside its amount
                    row[Kind::Name] = std::exchange(row[kind], {});
            const bool isBlank = row.isEmpty() && row.leftOut.isEmpty(); // One such row keeps sections apart.
            if (section.columns.areNamed() && isBlank && (rows.empty() || rows.back().isEmpty()))
                continue;
            mayHaveCosts = !(mayHaveCosts && isCostRow(row, rows.back()));
            if (!mayHaveCosts)
                continue;
            for (const QString &heading : row.leftOut)
                if (!columnsLeftOut.contains(heading))
                    columnsLeftOut += heading;
            const bool isChanged = !rows.empty() && isOld(rows.back(), row);
            if (isChanged)
                std::swap(rows.back(), row);
            if (isChanged || (!rows.empty() && isOld(row, rows.back()))) {
                told[Old].add(row[Kind::Name], row[row[Kind::Amount].isEmpty() ? Kind::Quantity : Kind::Amount]);
                for (const Kind text : {Kind::Name, Kind::Specification, Kind::Unit, Kind::Note})
                    rows.back()[text] = rows.back()[text].isEmpty() ? row[text] : rows.back()[text];
                continue;
            }
            rows.push_back(row);
        }
    }
    return rows;
}

void PastedTable::take(const ReadRow &row, const TableAccount &account, size_t at)
{
    const auto role = account.role(at);
    const Money worth = role == TableAccount::Aside ? abs(row.worth()) : row.worth();
    const QString shown = worth ? toldAmount(worth) : QString();
    const bool isLine = role == TableAccount::Line;
    const int level = role == TableAccount::Subtotal ? account.level(at) : 0;
    if (role >= TableAccount::Head)
        told[role - TableAccount::Head].add(row.cells.name.isEmpty() ? row.cells.form : row.cells.name, shown);
    if (role > TableAccount::Head)
        return;

    SideCells &cells = block.lines.emplace_back().side.estimate;
    amounts.push_back(isLine ? row.amount : level > 0 && worth ? std::optional(worth) : std::nullopt);
    if (!isLine) {
        cells = {.name = row.cells.name, .form = row.cells.form, .note = row.cells.note};
        if (level > 0)
            block.lines.back().side.cost.note = '#' + QString::number(level);
        return;
    }
    cells = row.cells;
    cells.amount = row.worth();
    if (!worth && calledBy(cells.name) == Called::Aside)
        told[Offered].add(cells.name, {});
    if (row.amount)
        followSum(cells, *row.amount);
    for (const QString &text : row.unread)
        told[Unread].add(cells.name, text);
    if (account.isDoubtful(at))
        told[Doubtful].add(cells.name, shown);
}

// "諸経費 8%" goes on being its share of the sum that it is a share of now.
void PastedTable::followSum(SideCells &cells, Money amount)
{
    static const QRegularExpression percentage(R"([\d.]+(?= *[%％]))", QRegularExpression::UseUnicodePropertiesOption);
    const QString unit = UnitWords::isPercent(cells.unit) ? cells.peace.text() + cells.unit : QString();
    const auto rate = figureIn(percentage.match(unit + cells.name + cells.form + cells.note).captured());
    const auto isShare = [&](size_t sum) {
        const bool isSubtotal = !block.lines[sum].side.cost.note.isEmpty();
        return isSubtotal && amount && amounts[sum] && trunc(*amounts[sum] * *rate / 100) == amount;
    };
    for (size_t back = 1; rate && back < block.lines.size(); ++back)
        if (isShare(block.lines.size() - 1 - back)) {
            cells.unit = "％";
            cells.peace = *rate;
            cells.price = QString("=RL(-%1,5)").arg(back);
            return;
        }
    if (rate && amount && cells.peace == Value(Money(1)))
        told[Fixed].add(cells.name, toldAmount(amount));
}

// in the order of what they tell
static constexpr const char *sentences[] = {
    "次の%1行は、その下の行の合計なので、見出しにしました。",
    "次の%1行は、内訳や参考、別の案、1単位当りの金額と見て、入れていません。",
    "次の%1行は、表の合計や消費税なので入れていません。",
    "次の%1か所は、計算に入りません。",
    "次の%1行は、かっこの中の変更前の数字なので入れていません。",
    "次の%1か所は、かっこの付いた数字なので、マイナスとして読みました。",
    "次の%1行は、ほかの行の合計かもしれません。二重に数えられていないか、確かめてください。",
    "次の%1か所は、選ぶものかもしれませんが、下の行も合計に入っています。要らない行は削除してください。",
    "次の%1行は、率で決まる金額のようですが、ほかの行を直しても変わりません。"};

QString PastedTable::remarks(const clsEstData &sheet, int first) const
{
    const int from = block.parts > 0 ? 1 : sheet.Bpos(), to = std::max(block.parts, from);
    ArrivedSums arrived;
    Money here;
    for (int line = first; const auto &amount : amounts) {
        const QString name = sheet.Name(line, Side::Estimate);
        Money worth;
        for (int part = from; part <= to; ++part)
            worth += sheet.Data(line, {DataColumn::Amount, part}, Side::Estimate).money();
        if (sheet.kind(line).showsSum() && amount)
            arrived.addSubtotal(name, *amount, sheet.MidleAmount(line, Side::Estimate));
        else if (amount)
            arrived.addLine(name, *amount, worth);
        here += sheet.kind(line).showsSum() ? Money() : worth;
        ++line;
    }
    QStringList texts{arrived.text()};
    if (total && *total != here)
        texts.prepend(
            QString("表の合計は %1 円、取り込んだ行の合計は %2 円です。").arg(toldAmount(*total), toldAmount(here)));
    for (size_t what = 0; what < told.size(); ++what)
        texts += told[what].below(sentences[what]);
    if (!columnsLeftOut.isEmpty())
        texts += "次の列は入れていません。\r　" + columnsLeftOut.join("、") +
                 (sheet.isBelowPartHead() ? "\r見出しに部位の名称がある列は、その部位に入ります。" : "");
    texts += ofColumns;
    texts.removeAll(QString());
    return texts.join("\r\r");
}
