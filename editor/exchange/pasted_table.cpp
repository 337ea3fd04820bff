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

bool isBracketed(const QString &cell)
{
    static const QRegularExpression bracketed(R"(^[(（].*[)）]$)");
    return bracketed.match(cell).hasMatch() && figureIn(cell);
}

// Lines that were copied here together with their costs come as two rows each. The second says in its note what is
// earned.
void dropCosts(std::vector<TableRow> &rows)
{
    bool haveCosts = false;
    for (size_t at = 1; at < rows.size(); at += 2) {
        const bool isCost = rows[at][Kind::Note].trimmed().endsWith(u'%');
        if (!isCost && figureIn(rows[at][Kind::Amount]).value_or(Money()))
            return;
        haveCosts = haveCosts || isCost;
    }
    if (!haveCosts || rows.size() % 2 > 0)
        return;
    for (size_t at = 1; at < rows.size(); ++at)
        rows.erase(rows.begin() + qsizetype(at));
}

SummedRow summed(const TableRow &row, const ReadRow &read)
{
    const SideCells &cells = read.cells;
    const bool isCountedOnce = cells.unit.isEmpty() || cells.unit == UnitWords().lumpSum;
    SummedRow it{.name = cells.name.isEmpty() ? cells.form : cells.name,
                 .called = calledBy(cells.name),
                 .worth = read.worth(),
                 .isItem = cells.peace != Value(Money()) || cells.price != Value(Money()) || read.worth()};
    const bool hasQuantity = !row[Kind::Quantity].isEmpty(), hasPrice = !row[Kind::Price].isEmpty();
    it.isPriced = hasPrice && !(isCountedOnce && figureIn(row[Kind::Quantity]).value_or(1) == Money(1));
    const bool isSum = it.called == Called::Sum || it.called == Called::Total;
    if (!read.amount && !hasQuantity && (isSum || it.called == Called::Tax)) // It stands below the prices.
        it.worth = figureIn(row[Kind::Price]).value_or(Money());
    const bool isTitle = !it.worth && (hasQuantity || !(it.name.contains(u'計') || namesCosts(it.name))); // 施工後
    const QString &figure = row[row[Kind::Amount].isEmpty() ? Kind::Quantity : Kind::Amount];
    if (it.called != Called::Discount && it.called != Called::Tax && isBracketed(figure)) {
        it.called = Called::Aside;
    }
    else if (it.worth && (it.name + cells.note + row[Kind::Unit]).isEmpty() && !hasQuantity && !hasPrice) {
        it.called = Called::Sum;
        it.name = "合計";
    }
    else if (isSum && (it.isPriced || !isCountedOnce || isTitle)) {
        it.called = Called::Item;
    }
    return it;
}

// Who writes 値引 means less.
void takeOff(ReadRow &row)
{
    const auto negate = [](Value &price) {
        if (!price.isText())
            price = -abs(price.money());
    };
    if (row.worth() <= 0)
        return;
    negate(row.cells.price);
    for (PartCells &part : row.cells.parts)
        negate(part.price);
    if (row.amount)
        row.amount = -*row.amount;
}

SubtotalScopes scopesAt(const clsEstData &sheet, int line)
{
    SubtotalScopes scopes;
    for (int above = line - 1, closed = 0; above > 0; --above) {
        closed = std::max(closed, sheet.kind(above).sumLevel);
        if (!sheet.kind(above).showsSum() && !sheet.holdsTextOnly(above, 0))
            std::fill(scopes.takeLinesAbove.begin() + closed, scopes.takeLinesAbove.end(), true);
    }
    if (sheet.estEX() == 0 || sheet.isPartHead() || sheet.isBelowPartHead())
        return scopes;
    scopes.highest = int(scopes.takeLinesAbove.size());
    // Each higher sum below takes in what the one before does, and so what arrives.
    for (int next = line, level = 0; next <= sheet.numEnd(); ++next)
        if (const int below = sheet.kind(next).sumLevel; below > level) {
            if (level > 0 || scopes.takeLinesAbove[size_t(below) - 1])
                scopes.highest = std::min(scopes.highest, below - 1);
            level = below;
        }
    return scopes;
}

// The first few of them
QString listed(const QStringList &names, qsizetype most)
{
    const QString rest = names.size() > most ? QString(" ほか%1").arg(names.size() - most) : QString();
    return names.first(std::min(names.size(), most)).join("、") + rest;
}

}

struct PastedTable::Reading {
    Reading(const std::vector<TableSection> &sections, const clsEstData &into, int line)
    {
        for (const TableSection &section : sections)
            for (qsizetype at = 0; at < section.rows.size(); ++at)
                add(section.ways.front().arrange(section.rows[at]), at < section.above, !section.headings.isEmpty());
        if (sections.front().headings.isEmpty())
            dropCosts(rows);
        RowReader reader(into.father->flags.words());
        std::vector<SummedRow> account;
        for (TableRow &row : rows) {
            row.parts.resize(row.parts.empty() ? 0 : size_t(into.Bnum)); // Those that it doesn't name share its price.
            read.push_back(reader.read(row));
            if (calledBy(read.back().cells.name) == Called::Discount)
                takeOff(read.back());
            account.push_back(summed(row, read.back()));
            if (account.size() <= titles)
                account.back().called = Called::Page;
        }
        sums.emplace(std::move(account), scopesAt(into, line));
    }

    std::vector<TableRow> rows;
    std::vector<ReadRow> read;
    std::optional<TableSums> sums;

private:
    size_t titles = 0; // So many sums stand above the headings.

    void add(TableRow row, bool isTitle, bool isNamed)
    {
        const bool isWhole = !row[Kind::Name].isEmpty() && !row[Kind::Unit].isEmpty() && figureIn(row[Kind::Quantity]);
        if (isTitle && calledBy(row[Kind::Name]) == Called::Total) { // "御見積金額 | 1,138,500 | 円（税込）"
            TableRow sum;
            sum[Kind::Name] = row[Kind::Name];
            for (const QString &text : row.texts)
                sum[Kind::Amount] = figureIn(text) ? text : sum[Kind::Amount];
            row = sum;
            ++titles;
        }
        else if ((isTitle && !isWhole) || (isNamed && row.isEmpty() && (rows.empty() || rows.back().isEmpty())))
            return; // One blank row keeps sections apart.
        // Tables of a changed contract show in brackets what was agreed on before: (120) above 130.
        if (!rows.empty() && row[Kind::Name].isEmpty() && isBracketed(rows.back()[Kind::Quantity]))
            for (const Kind text : {Kind::Name, Kind::Specification, Kind::Unit})
                row[text] = row[text].isEmpty() ? rows.back()[text] : row[text];
        rows.push_back(std::move(row));
    }
};

PastedTable::PastedTable(const QString &text, const clsEstData &into, int line, const Choose &choose)
{
    QList<QStringList> cells = TableText::rows(text);
    while (cells.size() > 1 && cells.last().join(QString()).isEmpty())
        cells.removeLast(); // The used part of a sheet often ends below its last entry.
    QStringList parts;
    for (int part = 1; part <= into.Bnum; ++part)
        parts += into.bttl(part);
    std::vector<TableSection> sections = sectionsOf(cells, parts);
    for (size_t each = 0; each < sections.size(); ++each) {
        const std::vector<TableColumns> ways = sections[each].ways;
        if (ways.size() < 2)
            continue;
        QStringList choices{sections[each].question};
        std::vector<Money> totals;
        size_t known = 0; // A sum in the table says so.
        for (const TableColumns &way : ways) {
            sections[each].ways = {way};
            const Reading reading(sections, into, line);
            totals.push_back(reading.sums->total());
            const SummedRow *last = reading.sums->last();
            if (last && reading.sums->matches(*last, totals.back()) != TableSums::Match::None)
                known = totals.size();
            choices += QString("%1 %2 %3").arg(totals.size()).arg(way.name, toldAmount(totals.back()));
        }
        if (!sections[each].headings.isEmpty())
            known = 0;
        else if (totals.front() == totals.back())
            known = totals.size();
        const size_t answer = known > 0 ? known : size_t(choose(choices.join('\r'), int(ways.size())));
        chosen = answer > 0;
        if (!chosen)
            return;
        sections[each].ways = {ways[answer - 1]};
    }

    const Reading reading(sections, into, line);
    take(reading, into);
    for (const TableSection &section : sections) {
        if (!section.ways.front().isSure && hasAmounts)
            doubts += "見出しがないので、数量と単価を確かめてください。";
    }
    static const QRegularExpression thousands("[千万]円(?!未満)");
    for (const QStringList &row : cells)
        if (const QStringList found = row.filter(thousands); !found.isEmpty())
            doubts += QString("表に「%1」とあります。").arg(found.join(u' '));
    static const QRegularExpression taxed("税込|内税|(?:うち|内)(?:地方)?消費税");
    const auto isGreater = [this](const QString &cell) { return figureIn(cell).value_or(Money()) > total; };
    for (const TableSection &section : sections)
        for (const QStringList &row : section.rows.sliced(section.above))
            if (const QStringList found = row.filter(taxed);
                match != TableSums::Match::WithTax && !found.isEmpty() && std::ranges::none_of(row, isGreater))
                doubts += QString("表に「%1」とあります。").arg(found.join(u' '));
    if (into.Bnum > 0 && !columnsLeftOut.isEmpty())
        doubts += "見出しに部位の名称がある列だけが、その部位に入ります。";
}

void PastedTable::take(const Reading &reading, const clsEstData &into)
{
    const TableSums &sums = *reading.sums;
    total = sums.total();
    int filled = 0;
    for (size_t at = 0; at < reading.rows.size(); ++at) {
        const ReadRow &row = reading.read[at];
        const auto role = sums.role(at);
        for (const QString &heading : reading.rows[at].leftOut)
            if (!columnsLeftOut.contains(heading))
                columnsLeftOut += heading;
        if (role == TableSums::LeftOut) {
            const QString name = row.cells.name.isEmpty() ? row.cells.form : row.cells.name;
            rowsLeftOut += (name + ' ' + reading.rows[at][Kind::Amount]).trimmed();
            continue;
        }
        SideCells &cells = block.lines.emplace_back().side.estimate;
        amounts.push_back(row.worth());
        if (role != TableSums::Line) {
            cells = {.name = row.cells.name, .form = row.cells.form, .note = row.cells.note};
            if (role == TableSums::Subtotal)
                block.lines.back().side.cost.note = '#' + QString::number(sums.level(at));
            continue;
        }
        cells = row.cells;
        cells.amount = row.worth();
        block.parts = cells.parts.empty() ? block.parts : into.Bnum;
        filled += bool(row.worth());
        hasAmounts = hasAmounts || row.amount.value_or(Money());
        if (row.amount)
            followSum(cells, *row.amount);
        for (const QString &text : row.unread)
            unread += cells.name + "「" + text + "」";
        const QString &price = reading.rows[at][Kind::Price];
        if (!row.amount && total && row.unread.isEmpty() && !row.worth() && figureIn(price).value_or(Money()))
            unread += cells.name + "「" + price + "」"; // It has no quantity.
    }
    saysAmounts = hasAmounts;
    if (const SummedRow *last = sums.last()) {
        sum = *last;
        match = sums.matches(*last, total);
        due = match == TableSums::Match::WithTax ? sums.withTax() : total;
    }
    else if (filled < 2) {
        hasAmounts = false; // There is nothing to sum up.
    }
}

// "諸経費 8%" goes on being its share of the sum that it is a share of now.
void PastedTable::followSum(SideCells &cells, Money amount)
{
    static const QRegularExpression percentage(R"([\d.]+(?= *[%％]))", QRegularExpression::UseUnicodePropertiesOption);
    const QString unit = UnitWords::isPercent(cells.unit) ? cells.peace.text() + cells.unit : QString();
    const auto rate = figureIn(percentage.match(unit + cells.name + cells.form + cells.note).captured());
    const auto isShare = [&](size_t sum) {
        const bool isSubtotal = !block.lines[sum].side.cost.note.isEmpty();
        return isSubtotal && amount && amounts[sum] && trunc(amounts[sum] * *rate / 100) == amount;
    };
    for (size_t back = 1; rate && back < block.lines.size(); ++back)
        if (isShare(block.lines.size() - 1 - back)) {
            cells.unit = "％";
            cells.peace = *rate;
            cells.price = QString("=RL(-%1,5)").arg(back);
            return;
        }
}

QString PastedTable::question() const
{
    QStringList texts;
    if (hasAmounts && !sum)
        texts += "表に合計はありません。";
    else if (sum && match == TableSums::Match::None)
        texts += QString("表の「%1」は %2円です。").arg(sum->name, toldAmount(sum->worth));
    texts += doubts;
    if (texts.isEmpty())
        return {};
    texts.prepend(QString("%1行 %2円を入れます。").arg(block.count()).arg(toldAmount(total)));
    constexpr int most = 8;
    if (!rowsLeftOut.isEmpty())
        texts += "入れない行：" + listed(rowsLeftOut, most);
    if (!columnsLeftOut.isEmpty())
        texts += "入れない列：" + listed(columnsLeftOut, most);
    return texts.join('\r') + "\r\rこのまま入れますか";
}

QString PastedTable::account(const clsEstData &sheet, int first) const
{
    const int from = block.parts > 0 ? 1 : sheet.Bpos(), to = std::max(block.parts, from);
    Money here;
    for (int line = first; line < first + block.count(); ++line)
        for (int part = from; part <= to && !sheet.kind(line).showsSum(); ++part)
            here += sheet.Data(line, {DataColumn::Amount, part}, Side::Estimate).money();
    QString text = QString("%1行").arg(block.count());
    if (here || total)
        text += QString(" %1円").arg(toldAmount(here));
    text += "が入りました";
    if (!here && !total)
        text += "（金額はありません）";
    if (sum && here == sum->worth)
        text += QString("（表の「%1」と同じ）").arg(sum->name);
    else if (sum && here == total && due == sum->worth)
        text += QString("（消費税を足すと、表の「%1」と同じ）").arg(sum->name);
    else if (sum || (saysAmounts && here != total))
        text += QString("（表の「%1」は %2円）").arg(sum ? sum->name : "金額", toldAmount(sum ? sum->worth : total));
    constexpr int most = 3;
    for (const auto &[what, names] :
         {std::pair("入れていない行", rowsLeftOut), {"入れていない列", columnsLeftOut}, {"計算に入らない欄", unread}})
        if (!names.isEmpty())
            text += QString("　%1：").arg(what) + listed(names, most);
    return text;
}
