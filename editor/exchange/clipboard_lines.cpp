#include "clipboard_lines.h"

#include "arrived_sums.h"
#include "block_text.h"

#include "document/data/clsEstimate.h"
#include "document/view/sheet_table.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <QRegularExpression>
#include <QUuid>
#include <ranges>

namespace ClipboardLines {

namespace {

const QString rowEnd = "\r\n";

// An inch mark within a cell is an ordinary character. Only at its start would a quote be misread.
QString protectedCell(QString cell)
{
    if (!cell.startsWith(u'"') && !cell.contains(u'\t') && !cell.contains(u'\r') && !cell.contains(u'\n'))
        return cell;
    return u'"' + cell.replace("\"", "\"\"") + u'"';
}

// A name from another firm's file must not become a formula in somebody's spreadsheet.
QString withoutFormula(const QString &cell)
{
    return cell.startsWith(u'=') ? u'\'' + cell : cell;
}

// Reads one cell, and moves on to the Tab or the end of the row behind it.
QString nextCell(const QString &text, qsizetype &place)
{
    static const QRegularExpression quoted(R"re( *"((?:[^"]++|"")*+)" *(?=\t|\r\n|\z))re");
    const qsizetype start = place;
    while (place < text.size() && text[place] != u'\t' && text[place] != u'\r')
        ++place;
    const QStringView plain = QStringView(text).sliced(start, place - start);
    if (!plain.trimmed().startsWith(u'"'))
        return plain.toString();
    const auto match =
        quoted.match(text, start, QRegularExpression::NormalMatch, QRegularExpression::AnchorAtOffsetMatchOption);
    if (!match.hasMatch())
        return plain.toString();
    place = match.capturedEnd();
    return match.captured(1).replace("\"\"", "\"").replace(rowEnd, " ").replace(u'\t', u' ');
}

QList<QStringList> rowsOf(const QString &text)
{
    QList<QStringList> rows;
    QStringList row;
    for (qsizetype place = 0; place <= text.size(); ++place) {
        row += basQuillon::withoutEnd(nextCell(text, place));
        if (place == text.size() || text[place] == u'\t')
            continue;
        rows += std::exchange(row, {});
        place += rowEnd.size() - 1;
    }
    if (row.size() > 1) // Some spreadsheets leave their last row unended, and so does whoever selects it in an editor.
        rows += row;
    return rows;
}

using Kind = DataColumn::Kind;

// A number keeps four decimals. What is beyond them is cut, as when it is typed.
std::optional<Money> numberIn(const QString &cell)
{
    constexpr int decimals = 4;
    const bool isShare = cell.endsWith(u'%') || cell.endsWith(u'％');
    QString plain = basQuillon::plainNumber(isShare ? cell.chopped(1) : cell).value_or(QString());
    if (const qsizetype point = plain.indexOf(u'.'); point >= 0 && !plain.contains(u'e', Qt::CaseInsensitive))
        plain.truncate(point + 1 + decimals);
    const auto number = toMoney(plain);
    return number && isShare ? *number / 100 : number;
}

Value figureIn(const QString &cell)
{
    const auto number = numberIn(cell);
    return number ? Value(*number) : BlockText::figure(cell);
}

bool isBlank(const Value &figure)
{
    return figure == Value(Money());
}

// The columns of a table, as the grid has them or as a heading row names them.
class TableColumns {
public:
    bool readHeadings(const QStringList &row);
    QString cell(const QStringList &row, Kind) const;
    bool areNamed() const { return isNamed; }

private:
    QList<std::optional<Kind>> kinds{Kind::Name,  Kind::Specification, Kind::Unit, Kind::Quantity,
                                     Kind::Price, Kind::Amount,        Kind::Note};
    bool isNamed = false;
};

std::optional<Kind> headingOf(const QString &cell)
{
    static const std::pair<Kind, QStringList> headings[] = {
        {Kind::Name, {"名称", "品名", "項目", "工種", "工事名称", "工種名称", "名称・品名"}},
        {Kind::Specification, {"内容", "規格", "仕様", "形状", "寸法", "規格・寸法", "規格・仕様", "形状寸法", "摘要"}},
        {Kind::Unit, {"単位"}},
        {Kind::Quantity, {"数量", "員数"}},
        {Kind::Price, {"単価"}},
        {Kind::Amount, {"金額", "価格"}},
        {Kind::Note, {"備考"}},
    };
    const QString wide = basQuillon::A2Z(cell).remove(u' ').remove(u'\u3000');
    const QString plain = wide.section(u'（', 0, 0); // "金額（円）"
    for (const auto &[kind, names] : headings)
        if (names.contains(plain))
            return kind;
    return {};
}

// A column without a heading belongs to the one before it, as below a heading that spans both. Sizes and makers stand
// between the name and the figures, and are part of 内容.
bool TableColumns::readHeadings(const QStringList &row)
{
    QList<std::optional<Kind>> named;
    for (const QString &cell : row) {
        const auto before = named.isEmpty() ? std::nullopt : named.last();
        auto kind = cell.trimmed().isEmpty() ? before : headingOf(cell);
        if (!kind && (before == Kind::Name || before == Kind::Specification))
            kind = Kind::Specification;
        named += kind;
    }
    const bool isHeading = named.contains(Kind::Name) && named.contains(Kind::Quantity) &&
                           (named.contains(Kind::Price) || named.contains(Kind::Amount));
    if (isHeading) {
        kinds = named;
        isNamed = true;
    }
    return isHeading;
}

QString TableColumns::cell(const QStringList &row, Kind kind) const
{
    QStringList texts;
    for (qsizetype column = 0; column < std::min(kinds.size(), row.size()); ++column)
        if (kinds[column] == kind && !row[column].isEmpty())
            texts += row[column];
    return texts.join(u' ');
}

// "1式" in one cell is a quantity and a unit.
void splitUnit(QString &quantity, QString &unit)
{
    static const QRegularExpression both(R"(^\s*([\d.,．，]+)\s*([^\d\s.,．，%％円].*)$)",
                                         QRegularExpression::UseUnicodePropertiesOption);
    if (const auto match = both.match(quantity.isEmpty() ? unit : quantity);
        match.hasMatch() && (quantity.isEmpty() || unit.isEmpty())) {
        quantity = match.captured(1);
        unit = match.captured(2);
    }
}

// "10%" with the unit ％ is ten of them, and "12㎡" with ㎡ is 12.
QString withoutUnit(const QString &quantity, const QString &unit)
{
    const QString count = quantity.chopped(std::min(unit.size(), quantity.size()));
    const bool repeatsUnit = basQuillon::A2Z(quantity.sliced(count.size())) == basQuillon::A2Z(unit);
    return repeatsUnit && numberIn(count) ? count : quantity;
}

bool isLumpSum(const QString &unit, const DocumentFlags &flags)
{
    return flags.words().isLumpSum(unit) || unit == "式" || unit == "一式";
}

// Here a lump sum has the quantity 1, so its price is all that the row is worth.
void makeLumpSum(SideCells &cells, std::optional<Money> amount)
{
    if (cells.peace.isText() || cells.price.isText() || isBlank(cells.peace) || isBlank(cells.price) ||
        cells.peace == Value(Money(1)))
        return;
    const OnError skip{Answer::Next};
    cells.price = amount.value_or(cells.peace.money() * cells.price.money());
    cells.peace = Money(1);
}

// Rows of a table that stand for others: a sum of the rows before it, or of those behind it. Sums are sums of sums.
class Sums {
public:
    bool isSum(Money amount)
    {
        Money sum;
        for (qsizetype count = 1; count <= open.size(); ++count) {
            sum += open[open.size() - count];
            if (count > 1 && sum == amount) {
                open.resize(open.size() - count);
                open += amount;
                return true;
            }
        }
        open += amount;
        return false;
    }

private:
    QList<Money> open;
};

bool namesSum(const QString &name)
{
    const QString plain = QString(name).remove(u' ').remove(u'\u3000');
    return plain.endsWith(u'計') || plain.contains("消費税"); // The cover has the tax.
}

// As when the table has no column for 内容, or one more in front.
bool isShifted(const clsEstData &sheet, int line)
{
    const Value quantity = sheet.peace(line, Side::Estimate);
    const QString unit = sheet.Unit(line, Side::Estimate);
    return numberIn(unit) || (!unit.isEmpty() && quantity.isText() && !quantity.text().startsWith(u'='));
}

struct KeptLines {
    QByteArray mark;
    LineBlock lines;
};

KeptLines &keptLines()
{
    static KeptLines last;
    return last;
}

}

QString write(const clsEstimate &document, const clsEstMdi &view, int first, int last, Formulas formulas)
{
    const clsEstData &sheet = document.estm(view.nephew);
    SheetTable table(document, sheet, view, formulas == Formulas::AsTyped);
    QString text;
    for (int line = first; line <= last; ++line)
        for (const Side side : bothSides) {
            if (side == Side::Cost && !view.gk)
                continue;
            QStringList cells;
            for (int col = 1; col < int(table.columns.size()); ++col) {
                // Wherever the first row arrives, a ditto mark in it would mean another unit.
                const bool isFirstUnit =
                    line == first && side == Side::Estimate && table.columns[size_t(col)].holds == SheetTable::Unit;
                const QString shown = table.text(line, col, side);
                const QString cell = isFirstUnit && !shown.isEmpty() ? sheet.fUnit(line, side) : shown;
                cells += protectedCell(formulas == Formulas::Calculated ? withoutFormula(cell) : cell);
            }
            text += cells.join(u'\t') + rowEnd;
        }
    return text;
}

QByteArray keep(LineBlock lines)
{
    keptLines() = {QUuid::createUuid().toByteArray(), std::move(lines)};
    return keptLines().mark;
}

const LineBlock *kept(const QByteArray &mark)
{
    return !mark.isEmpty() && mark == keptLines().mark ? &keptLines().lines : nullptr;
}

bool holdsLines(const QString &text)
{
    return text.contains(u'\t');
}

Table read(const QString &text, const DocumentFlags &flags)
{
    Table table{.block = {.words = flags.words()}};
    TableColumns columns;
    Sums above;
    QString meantUnit;
    for (const QStringList &row : rowsOf(text)) {
        if (table.amounts.empty() && !columns.areNamed() && columns.readHeadings(row))
            continue;
        QString unit = columns.cell(row, Kind::Unit), quantity = columns.cell(row, Kind::Quantity);
        const bool isOtherWay = !columns.areNamed() && !quantity.isEmpty() && !numberIn(quantity) &&
                                !quantity.startsWith(u'=') && (unit.isEmpty() || numberIn(unit));
        if (isOtherWay)
            std::swap(unit, quantity);
        splitUnit(quantity, unit);
        if (!flags.words().isDitto(unit))
            meantUnit = unit;

        SideCells &cells = table.block.lines.emplace_back().side.estimate;
        cells.name = columns.cell(row, Kind::Name);
        cells.form = columns.cell(row, Kind::Specification);
        cells.unit = unit;
        cells.peace = figureIn(withoutUnit(quantity, meantUnit));
        cells.price = figureIn(columns.cell(row, Kind::Price));
        cells.note = columns.cell(row, Kind::Note);
        auto amount = numberIn(columns.cell(row, Kind::Amount));
        const bool hasAmount = amount && *amount, isSum = hasAmount && above.isSum(*amount);
        if (hasAmount && isBlank(cells.peace) && isBlank(cells.price) && unit.isEmpty()) {
            if (isSum || namesSum(cells.name))
                amount.reset();
            else
                cells.unit = meantUnit = flags.SetUnit;
        }
        if (flags.words().isLumpSum(meantUnit))
            makeLumpSum(cells, hasAmount ? amount : std::nullopt);
        if (amount && isBlank(cells.price))
            priceByAmount(cells, *amount, meantUnit, flags);
        const bool countsOnce = isBlank(cells.peace) && !isBlank(cells.price) &&
                                (isLumpSum(meantUnit, flags) || (hasAmount && cells.unit.isEmpty()));
        if (countsOnce)
            cells.peace = Money(1);
        table.amounts.push_back(hasAmount ? amount : std::nullopt);
    }
    return table;
}

QString difference(const Table &table, const clsEstData &sheet, int first)
{
    int repeated = 0, shifted = 0;
    ArrivedSums sums;
    Sums above, below;
    for (int line = first; const auto &amount : table.amounts) {
        shifted += isShifted(sheet, line);
        if (amount) {
            sums.addLine(sheet.Name(line, Side::Estimate), *amount, sheet.LTotal(line, Side::Estimate));
            repeated += above.isSum(*amount);
        }
        ++line;
    }
    for (const auto &amount : table.amounts | std::views::reverse)
        repeated += amount && below.isSum(*amount);
    QStringList text;
    if (!sums.areSame())
        text += sums.text();
    if (repeated > 0)
        text +=
            QString("%1行の金額は前後の行の合計と同じです。二重に数えられていないか、確かめてください。").arg(repeated);
    if (shifted > 0)
        text +=
            QString(
                "%1行は、単位や数量の欄が表と合っていないようです。\r見出しの行も一緒にコピーすると、その見出しに従って"
                "読み取ります。")
                .arg(shifted);
    return text.join("\r\r");
}

LineBlock textsOf(const LineBlock &block)
{
    LineBlock texts;
    for (const LineBlock::Line &line : block.lines) {
        const SideCells &cells = line.side.estimate;
        texts.lines.emplace_back().side.estimate = {.name = cells.name, .form = cells.form, .note = cells.note};
    }
    return texts;
}

}
