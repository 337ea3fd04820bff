#include "clipboard_lines.h"

#include "table_text.h"

#include "document/data/clsEstimate.h"
#include "document/view/sheet_table.h"

#include <QUuid>

namespace ClipboardLines {

namespace {

// A name from another firm's file must not become a formula in somebody's spreadsheet.
QString withoutFormula(const QString &cell)
{
    return cell.startsWith(u'=') ? u'\'' + cell : cell;
}

struct {
    QByteArray mark;
    LineBlock lines;
} keptLines;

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
                cells += formulas == Formulas::Calculated ? withoutFormula(cell) : cell;
            }
            text += TableText::row(cells);
        }
    return text;
}

QByteArray keep(LineBlock lines)
{
    keptLines = {QUuid::createUuid().toByteArray(), std::move(lines)};
    return keptLines.mark;
}

const LineBlock *kept(const QByteArray &mark)
{
    return !mark.isEmpty() && mark == keptLines.mark ? &keptLines.lines : nullptr;
}

LineBlock textsOf(const LineBlock &block)
{
    LineBlock texts{.words = block.words,
                    .isEnglish = block.isEnglish,
                    .costsOf = block.costsOf,
                    .origin = block.origin,
                    .columns = block.columns};
    for (const LineBlock::Line &line : block.lines) {
        LineBlock::Line &text = texts.lines.emplace_back();
        for (const Side side : bothSides)
            text.side[side] = {
                .name = line.side[side].name, .form = line.side[side].form, .note = line.side[side].note};
    }
    return texts;
}

}
