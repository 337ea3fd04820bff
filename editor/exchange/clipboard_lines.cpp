#include "clipboard_lines.h"

#include "table_text.h"

#include "document/data/clsEstimate.h"
#include "editor/rules/cell.h"
#include "platform/values/foreign_text.h"

#include <QUuid>

namespace ClipboardLines {

namespace {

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
                const SheetTable::Column &column = table.columns[size_t(col)];
                // Sorted or filtered by another program, a ditto mark would mean another unit.
                const bool isUnit = side == Side::Estimate && column.holds == SheetTable::Unit;
                // Where the quantity is 1, the grid leaves out the price. A client's table multiplies both.
                const bool isInAmount = column.holds == SheetTable::Price && view.Bdsp == PartDisplay::Standard &&
                                        showsAmountOnly(sheet, line, side, view.Bpos);
                const QString shown = table.text(line, col, side);
                const QString cell = shown.isEmpty() && isInAmount ? table.text(line, col + 1, side).trimmed()
                                     : shown.isEmpty() || !isUnit  ? shown
                                                                   : sheet.fUnit(line, side);
                const bool mayBeFormula =
                    formulas == Formulas::AsTyped && (!column.isText() || column.holds == SheetTable::Note);
                cells += mayBeFormula ? cell : ForeignText::asCell(cell);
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

}
