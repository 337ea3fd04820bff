#include "clipboard_lines.h"

#include "block_text.h"

#include "document/data/clsEstimate.h"
#include "document/view/sheet_table.h"
#include "platform/values/sjis.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <QRegularExpression>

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
        row += basQuillon::withoutEnd(Sjis::pasted(nextCell(text, place)));
        if (place == text.size() || text[place] == u'\t')
            continue;
        rows += std::exchange(row, {});
        place += rowEnd.size() - 1;
    }
    if (row.size() > 1) // Some spreadsheets leave their last row unended, and so does whoever selects it in an editor.
        rows += row;
    return rows;
}

// Grids and spreadsheets show numbers with a triangle for the minus, with a yen sign, or in full width.
std::optional<Money> numberIn(const QString &cell)
{
    if (const auto number = toMoney(cell); number || cell.isEmpty())
        return number;
    QString plain = basQuillon::Z2A(cell).trimmed();
    plain.replace(u'▲', u'-').replace(u'△', u'-').remove(u'\\').remove(u'￥');
    return toMoney(plain);
}

Value figureIn(const QString &cell)
{
    const auto number = numberIn(cell);
    return number ? Value(*number) : BlockText::figure(cell);
}

}

QString write(const clsEstimate &document, const clsEstMdi &view, int first, int last, Formulas formulas)
{
    clsEstData &sheet = document.estm(view.nephew);
    const ShownPart part(sheet, view);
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
                const QString shown = table.fullText(line, col, side);
                cells += protectedCell(isFirstUnit && !shown.isEmpty() ? sheet.fUnit(line, side) : shown);
            }
            text += cells.join(u'\t') + rowEnd;
        }
    return text;
}

bool holdsLines(const QString &text)
{
    return text.contains(u'\t');
}

LineBlock read(const QString &text, const DocumentFlags &flags)
{
    LineBlock block;
    QString meantUnit;
    for (QStringList &row : rowsOf(text)) {
        const auto at = [](DataColumn column) { return column.number(); };
        const bool isQuantityFirst = row.size() > at(DataColumn::Quantity) && numberIn(row[at(DataColumn::Unit)]) &&
                                     !numberIn(row[at(DataColumn::Quantity)]);
        if (isQuantityFirst)
            row.swapItemsAt(at(DataColumn::Unit), at(DataColumn::Quantity));

        SideCells &cells = block.lines.emplace_back().side.estimate;
        cells.name = row.value(at(DataColumn::Name));
        cells.form = row.value(at(DataColumn::Specification));
        cells.unit = row.value(at(DataColumn::Unit));
        cells.peace = figureIn(row.value(at(DataColumn::Quantity)));
        cells.price = figureIn(row.value(at(DataColumn::Price)));
        cells.note = row.value(at(DataColumn::Note));
        if (cells.unit != "〃" && !(flags.IsSameUnit() && cells.unit == flags.SameUnit))
            meantUnit = cells.unit;
        const auto amount = numberIn(row.value(at(DataColumn::Amount)));
        if (amount && cells.price == Value(Money()))
            priceByAmount(cells, *amount, meantUnit, flags);
    }
    return block;
}

void keepTextsOnly(LineBlock &block)
{
    for (LineBlock::Line &line : block.lines) {
        SideCells &cells = line.side.estimate;
        cells = {.name = cells.name, .form = cells.form, .note = cells.note};
    }
}

}
