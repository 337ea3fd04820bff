#include "clipboard_commands.h"

#include "document/data/formula.h"
#include "document/view/rows.h"
#include "document/view/sheet_table.h"
#include "editor/exchange/arrived_sums.h"
#include "editor/exchange/clipboard_lines.h"
#include "editor/exchange/pasted_table.h"
#include "editor/exchange/table_text.h"
#include "editor/exchange/written_figure.h"
#include "editor/rules/cell_entry.h"
#include "editor/rules/formula_doubts.h"
#include "input/clsKeyin.h"
#include "platform/system/system.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

QString called(const clsEstData &sheet, const Cell &cell)
{
    const QString name = sheet.Name(cell.line, cell.side),
                  &text = name.isEmpty() ? sheet.Form(cell.line, cell.side) : name;
    return QString("%1行目「%2」").arg(cell.line).arg(text);
}

bool saysLumpSum(const QString &text)
{
    static const QRegularExpression once(R"(^\s*[一1１]?\s*式\s*$)");
    return once.match(text).hasMatch();
}

bool holdsFigures(const LineBlock &table)
{
    return std::ranges::any_of(table.lines, [](const LineBlock::Line &line) {
        return !basQuillon::IsBlankZero(line.side.estimate.peace) || !basQuillon::IsBlankZero(line.side.estimate.price);
    });
}

// Whoever copies 数量 and 単価 alone has the lines already, also if he copies their headings.
bool areFigures(const QList<QStringList> &table)
{
    const auto isFigure = [](const QString &cell) { return cell.isEmpty() || figureIn(cell) || saysLumpSum(cell); };
    const bool hasHeadings = table.size() > 1 && std::ranges::none_of(table.first(), isFigure);
    return std::all_of(table.begin() + hasHeadings, table.end(),
                       [&](const QStringList &cells) { return std::ranges::all_of(cells, isFigure); });
}

bool takes(const clsEstData &sheet, const Cell &cell, const QString &text)
{
    const auto obstacle = cell.obstacle(sheet);
    return obstacle == Cell::Obstacle::None || (obstacle == Cell::Obstacle::LumpSum && figureIn(text) == Money(1));
}

// A column from elsewhere may know nothing of such a line, and have its next figure there.
bool interrupts(const clsEstData &sheet, int line, int part)
{
    const bool isNew = line > sheet.numEnd() || (line == sheet.numEnd() && sheet.isBlank(line));
    return !isNew && sheet.holdsTextOnly(line, part);
}

// The next sum below lines that arrive. It should take in all of them, or none.
class SumBelow {
public:
    SumBelow(const clsEstData &of, int line) : sheet(of), first(line), at(line)
    {
        while (at <= sheet.numEnd() && !sheet.kind(at).showsSum())
            ++at;
        before = at <= sheet.numEnd() ? sheet.MidleAmount(at, Side::Estimate) : Money();
    }

    QString remark(int count) const // so many have arrived
    {
        const int now = at + count;
        const Money more = now <= sheet.numEnd() ? sheet.MidleAmount(now, Side::Estimate) - before : Money();
        Money all;
        for (int line = first; line < first + count; ++line)
            all += sheet.kind(line).showsSum() ? Money() : sheet.LTotal(line, Side::Estimate);
        return !more || more == all ? QString()
                                    : QString("下の「%1」に入ったのは、貼り付けた行の一部（%2 円）だけです。")
                                          .arg(sheet.Name(now, Side::Estimate), basQuillon::toldAmount(more));
    }

private:
    const clsEstData &sheet;
    const int first;
    int at;
    Money before;
};

}

ClipboardCommands::ClipboardCommands(const EstimateParts &parts, Editors &boxes, LineCommands &lineCommands)
    : EstimateParts(parts), editors(boxes), lines(lineCommands)
{
    EditMenu &edit = window.menus.edit;
    edit.mnuCut.on.click = {this, &ClipboardCommands::mnuCut_Click};
    edit.mnuCopy.on.click = {this, &ClipboardCommands::mnuCopy_Click};
    edit.mnuPaste.on.click = {this, &ClipboardCommands::mnuPaste_Click};
}

void ClipboardCommands::mnuCopy_Click()
{
    if (cEst.lock.isHeld())
        return;
    const bool isOnlyRead = cEst.flags.Locked && panels.hasSelection();
    if (isOnlyRead && as<DocumentWindow>(&window)->catchUp() == News::Arrived)
        return notices.refuse("他の端末で変更されていたので、読み直しました。\rもう一度選んでからコピーしてください",
                              "コピー");
    const Notices::Passing copying(notices, "コピー");
    if (panels.hasSelection())
        runner.run({.name = "mnuCopy_Click", .changes = false, .right = std::nullopt}, [this] {
            const Copied copied = DBcopy(LineCommands::Way::Copy);
            Clipboard::setText(copied.text, copied.mark);
        });
    else
        Clipboard::setText(selectedText());
}

void ClipboardCommands::mnuCut_Click()
{
    if (protection.Protect() || cEst.lock.isHeld())
        return;
    if (panels.hasSelection()) {
        notices.hint("切り取り");
        const Copied cut = DBcopy(LineCommands::Way::Move);
        if (lines.remove(LineCommands::Removal::Move))
            Clipboard::setText(cut.text, cut.mark);
        return;
    }
    const Notices::Passing cutting(notices, "切り取り");
    Clipboard::setText(selectedText());
    editors.paste({});
}

void ClipboardCommands::mnuPaste_Click()
{
    if (protection.Protect() || !Clipboard::hasText() || cEst.lock.isHeld())
        return;
    const QString text = Clipboard::text();
    if (text.isEmpty())
        return notices.lastWord("コピー元のプログラムが応答しないため、貼り付けできません");
    if (!panels.isOnSheet() && text.trimmed().contains(u'\n'))
        return notices.refuse("表紙の項目に入るのは1行だけです。\r表は内訳書に貼り付けてください", "貼り付け");
    if (!panels.isOnSheet())
        return pasteText(text);
    const SheetTable::Slot column =
        SheetTable(cEst, panels.sheet(), panels.view()).columns[size_t(panels.view().DBcol)].holds;
    if (TableText::isTable(text)) {
        const QList<QStringList> table = TableText::rows(text);
        const bool isForCells = (column == SheetTable::Quantity || column == SheetTable::Price) && areFigures(table);
        if (!isForCells || ClipboardLines::kept(Clipboard::mark()))
            return pasteTable(text);
        return runner.run({.name = "mnuPaste_Click", .changes = true, .right = std::nullopt},
                          [&] { pasteCells(table); });
    }

    QStringList rows = text.split("\r\n");
    while (rows.size() > 1 && rows.last().isEmpty())
        rows.removeLast();
    const bool mayBeOneText = column == SheetTable::Specification || column == SheetTable::Note;
    const QString question =
        "%1行あります。この欄から下へ、1行に一つずつ入れますか\r「いいえ」では、この欄に続けて入れます";
    const std::optional<bool> areLines = rows.size() == 1 ? false
                                         : mayBeOneText   ? notices.choose(question.arg(rows.size()), "貼り付け")
                                                          : std::optional(true);
    if (!areLines)
        return;
    if (!*areLines)
        pasteText(rows.join(u' '));
    else if (column == SheetTable::Name)
        pasteTable(rows.join("\t\r\n") + "\t\r\n");
    else
        runner.run({.name = "mnuPaste_Click", .changes = true, .right = std::nullopt}, [&] {
            QList<QStringList> cells;
            for (const QString &row : rows)
                cells += QStringList(row);
            pasteCells(cells);
        });
}

void ClipboardCommands::pasteText(const QString &text)
{
    const Notices::Passing pasting(notices, "貼り付け");
    editors.paste(text);
    if (!keyin().remark.isEmpty())
        notices.lastWord(keyin().remark);
}

void ClipboardCommands::pasteTable(const QString &text)
{
    runner.run({.name = "mnuPaste_Click", .changes = true, .right = protection.toInsertLines()},
               [&] { pasteLines(text, Clipboard::mark()); });
}

void ClipboardCommands::drop(int panel, const QString &text)
{
    if (!TableText::isTable(text) || protection.Protect() || cEst.lock.isHeld())
        return;
    const int row = window.DB[panel].mouseRow();
    runner.run({.name = "drop", .changes = true, .right = protection.toInsertLines()}, [&] {
        panels.makeCurrent(panel);
        if (row > 0)
            panels.grid().setRow(row);
        pasteLines(text);
    });
}

// A copy is what the sheet shows, that of one part or of all. Lines that are cut leave all parts, and take all along.
ClipboardCommands::Copied ClipboardCommands::DBcopy(LineCommands::Way way) const
{
    using enum ClipboardLines::Formulas;
    const SelectedLines selected = panels.selection();
    const clsEstMdi &view = panels.view();
    const bool showsOnePart = panels.sheet().Bnum > 0 && view.Bdsp == PartDisplay::Standard;
    clsEstMdi shown = view;
    shown.gk = view.gk && basQuillon::mayTakeCostsOut(protection.EstTyp());
    const QString text =
        ClipboardLines::write(cEst, shown, selected.first, selected.last, panels.mnuEcal ? AsTyped : Calculated);
    auto block = lines.take(cEst, selected.sheet, selected.first, selected.count(), way);
    if (block && showsOnePart && way == LineCommands::Way::Copy)
        block = block->ofPart(view.Bpos);
    return {text, block ? ClipboardLines::keep(std::move(*block)) : QByteArray()};
}

QString ClipboardCommands::selectedText() const
{
    const auto *const box = dynamic_cast<const TextBox *>(window.activeControl());
    return box ? box->selText() : QString();
}

// Cells of a spreadsheet go down and to the right from the cursor. They come in whole or not at all.
void ClipboardCommands::pasteCells(QList<QStringList> rows)
{
    notices.hint("貼り付け");
    if (rows.size() > 1 && TableColumns(rows.first()).known() > 0) // It was copied with its heading.
        rows.removeFirst();
    const clsEstData &sheet = panels.sheet();
    const clsEstMdi &view = panels.view();
    std::vector<Filling> cells;
    for (int line = panels.line(); const QStringList &texts : rows) {
        for (int col = view.DBcol; const QString &text : texts) {
            const Cell cell(sheet, view, rowOf(line, sideOf(view.DBrow)), col++);
            if (cell.col == view.DBcol || cell.slot != SheetTable::Amount) // Else it follows from those before it.
                cells.push_back({cell, text});
        }
        ++line;
    }
    const Cell first = cells.front().cell;
    if (!mayFill(cells))
        return;
    if (cells.back().cell.line - sheet.numEnd() > cEst.rack.room(sheet.id))
        return panels.tellFull(sheet.id);

    cEst.history.UndoPush(panels.current(), first.line, first.column, first.side, int(rows.size()));
    for (const auto &[cell, text] : cells)
        if (!text.isEmpty())
            CellEntry(cEst, panels.current(), cell).store(text, CellEntry::Step::OfColumn);
    panels.sheetChanged(sheet.id);
    cEst.coverView->taxAdjust();
    panels.aim(first.row, first.col);
}

// Leaves figures in the cells, and no text that the user agrees to leave out.
bool ClipboardCommands::mayFill(std::vector<Filling> &cells)
{
    const clsEstData &sheet = panels.sheet();
    for (const auto &[cell, text] : cells) {
        const bool isOfFirstLine = cell.line == cells.front().cell.line;
        const char *const feature = cell.holdsFigure() ? "数字の変更" : "貼り付け";
        if ((isOfFirstLine && protection.refuses({cell.right(sheet, protection.EstTyp()), feature})) ||
            (Formula::readsCosts(text) && protection.refuses(protection.toReadCosts())))
            return false;
    }
    const int part = panels.view().Bpos;
    QString interrupted, unread;
    bool hasItems = false; // The names may have come first, and nothing else yet.
    for (auto &[cell, text] : cells) {
        hasItems = hasItems || !sheet.holdsTextOnly(cell.line, part);
        const bool saysNothingNew = saysLumpSum(text) && sheet.isLumpSum(cell.line, cell.side);
        if (text.isEmpty() || (cell.kind == Cell::Quantity && saysNothingNew)) {
            text.clear();
            continue;
        }
        if (interrupted.isEmpty() && interrupts(sheet, cell.line, part))
            interrupted =
                sheet.isBlank(cell.line) ? QString("%1行目は空の行").arg(cell.line) : called(sheet, cell) + "は見出し";
        if (cell.holdsFigure()) {
            const auto figure = figureIn(text);
            if (!figure && unread.isEmpty())
                unread = called(sheet, cell) + "に入る「" + text + "」は数字として読めません";
            text = figure ? generalText(*figure) : QString();
        }
        if (!text.isEmpty() && !takes(sheet, cell, text)) {
            notices.refuse(called(sheet, cell) + "のこの欄には入力できないので、何も貼り付けていません", "貼り付け");
            return false;
        }
    }
    const auto isAgreed = [this](const QString &question) { return notices.confirm(question, "貼り付け"); };
    return (interrupted.isEmpty() || !hasItems ||
            isAgreed(interrupted + "のようです。\rこのまま上から順に入れますか")) &&
           (unread.isEmpty() || isAgreed(unread + "。\rこの欄を元のままにして、ほかを入れますか"));
}

// Copied lines were entered by somebody who may do so, but a table from elsewhere is entered by whoever pastes it.
bool ClipboardCommands::mayEnter(const LineBlock &table)
{
    const struct {
        DataColumn::Kind kind;
        Right::Column column;
        const char *feature;
    } cells[] = {{DataColumn::Name, Right::Column::Name, "名称の記入"},
                 {DataColumn::Specification, Right::Column::Content, "内容の記入"},
                 {DataColumn::Unit, Right::Column::Unit, "単位の記入"},
                 {DataColumn::Quantity, Right::Column::Quantity, "数量の記入"},
                 {DataColumn::Price, Right::Column::Price, "単価の記入"},
                 {DataColumn::Note, Right::Column::Amount, "備考の記入"}};
    return std::ranges::none_of(cells, [&](const auto &cell) {
        const auto fills = [&](const LineBlock::Line &line) {
            return !basQuillon::IsBlankZero(line.side.estimate.cell(cell.kind));
        };
        return std::ranges::any_of(table.lines, fills) &&
               protection.refuses(
                   {Right::EditCell(protection.EstTyp(), cell.column, Right::Row::Estimate), cell.feature});
    });
}

// Parts have their figures in the sheets below them, and only those that were copied there find theirs again.
void ClipboardCommands::tellLeftFigures(const LineBlock &block, int line)
{
    ArrivedSums sums;
    for (const LineBlock::Line &came : block.lines) {
        sums.addLine(came.side.estimate.name, came.side.estimate.amount, panels.sheet().LTotal(line, Side::Estimate));
        ++line;
    }
    if (!sums.areSame())
        notices.tell(sums.text() +
                         "\r\r部位の一覧には名称だけが入ります。数量と金額は、その部位の明細書に入れてください。",
                     "貼り付け");
}

void ClipboardCommands::pasteLines(const QString &text, const QByteArray &mark)
{
    notices.hint("貼り付け");
    clsEstData &sheet = panels.sheet();
    const int line = std::min(panels.line(), sheet.numEnd() + 1);
    const bool isPartHead = sheet.isPartHead();
    const auto put = [&](const LineBlock &block) {
        if (isPartHead ? !lines.put(ClipboardLines::textsOf(block), line) : !lines.put(block, line))
            return false;
        if (isPartHead) {
            tellLeftFigures(block, line);
            panels.dropUnnamedPart(panels.current()); // It waited for a name, and is now behind them.
        }
        panels.aim(rowOf(line));
        return true;
    };
    if (const LineBlock *const copied = ClipboardLines::kept(mark)) {
        put(*copied);
        return;
    }
    if (TableText::filledRows(text) > 2 * clsEstData::lastLine) // Reading it would take minutes.
        return panels.tellFull(sheet.id);
    const PastedTable table(text, sheet, line);
    if (sheet.Bnum > table.lines().parts && panels.view().Bdsp != PartDisplay::Standard && holdsFigures(table.lines()))
        return notices.refuse("部位を並べた表示では、見出しのない表は貼り付けられません。\r"
                              "部位の名称の見出しも一緒にコピーするか、数字だけをその部位の欄に貼り付けてください",
                              "貼り付け");
    const SumBelow sum(sheet, line);
    if (!mayEnter(table.lines()) || !put(table.lines()) || isPartHead)
        return;
    const int count = table.lines().count();
    if (count > 1 && !FormulaDoubts::readLostLines(sheet)) // Undo knows no lines.
        notices.lastWord(QString("%1行が入りました。やめるときは、その行を選んで Ctrl+Y を押します").arg(count));
    QStringList remarks{table.remarks(sheet, line), sum.remark(count)};
    remarks.removeAll(QString());
    if (remarks.isEmpty())
        return;
    panels.follow(); // The message is read beside the new total.
    notices.tell(remarks.join("\r\r"), "貼り付け");
}
