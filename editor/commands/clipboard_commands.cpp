#include "clipboard_commands.h"

#include "document/view/rows.h"
#include "document/view/sheet_table.h"
#include "editor/exchange/clipboard_lines.h"
#include "platform/system/system.h"
#include "shell/text/number_format.h"

#include <algorithm>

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
    const Notices::Passing copying(notices, "コピー");
    if (panels.hasSelection())
        runner.run({"mnuCopy_Click"}, [this] { DBcopy(); });
    else
        Clipboard::setText(selectedText());
}

void ClipboardCommands::mnuCut_Click()
{
    if (protection.Protect() || cEst.lock.isHeld())
        return;
    if (panels.hasSelection()) {
        notices.hint("切り取り");
        DBcopy();
        return lines.remove(LineCommands::Removal::Move);
    }
    const Notices::Passing cutting(notices, "切り取り");
    Clipboard::setText(selectedText());
    editors.paste({});
}

void ClipboardCommands::mnuPaste_Click()
{
    if (protection.Protect() || !Clipboard::hasText() || cEst.lock.isHeld())
        return;
    QString text = Clipboard::text();
    if (text.isEmpty())
        return notices.lastWord("コピー元のプログラムが応答しないため、貼り付けできません");
    if (panels.isOnSheet() && !ClipboardLines::holdsLines(text)) {
        const QStringList rows = text.split("\r\n", Qt::SkipEmptyParts);
        const bool areNames = rows.size() > 1 && panels.view().DBcol == SheetTable::Name;
        text = areNames ? rows.join("\t\r\n") + "\t\r\n" : rows.join(u' ');
    }
    if (!panels.isOnSheet() && text.trimmed().contains(u'\n'))
        return notices.refuse("表紙の項目に入るのは1行だけです。\r表は内訳書に貼り付けてください", "貼り付け");
    if (!panels.isOnSheet() || !ClipboardLines::holdsLines(text)) {
        const Notices::Passing pasting(notices, "貼り付け");
        return editors.paste(text);
    }
    runner.run({.name = "mnuPaste_Click", .changes = true, .right = protection.toInsertLines()},
               [&] { pasteLines(text, Clipboard::mark()); });
}

void ClipboardCommands::drop(int panel, const QString &text)
{
    if (!ClipboardLines::holdsLines(text) || protection.Protect() || cEst.lock.isHeld())
        return;
    const int row = window.DB[panel].mouseRow();
    runner.run({.name = "drop", .changes = true, .right = protection.toInsertLines()}, [&] {
        panels.makeCurrent(panel);
        if (row > 0)
            panels.grid().setRow(row);
        pasteLines(text);
    });
}

void ClipboardCommands::DBcopy()
{
    using enum ClipboardLines::Formulas;
    const SelectedLines selected = panels.selection();
    const QString text = ClipboardLines::write(cEst, panels.view(), selected.first, selected.last,
                                               panels.mnuEcal ? AsTyped : Calculated);
    auto block = panels.sheet().isPartHead() // Its lines are no more than names elsewhere.
                     ? std::nullopt
                     : lines.take(cEst, selected.sheet, selected.first, selected.count());
    Clipboard::setText(text, block ? ClipboardLines::keep(std::move(*block)) : QByteArray());
}

QString ClipboardCommands::selectedText() const
{
    const auto *const box = dynamic_cast<const TextBox *>(window.activeControl());
    return box ? box->selText() : QString();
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
            return !basQuillon::IsBlankZero(line.cell(cell.kind, Side::Estimate));
        };
        return std::ranges::any_of(table.lines, fills) &&
               protection.refuses(
                   {Right::EditCell(protection.EstTyp(), cell.column, Right::Row::Estimate), cell.feature});
    });
}

void ClipboardCommands::pasteLines(const QString &text, const QByteArray &mark)
{
    notices.hint("貼り付け");
    clsEstData &sheet = panels.sheet();
    const int line = std::min(panels.line(), sheet.numEnd() + 1);
    const LineBlock *const copied = ClipboardLines::kept(mark);
    const ClipboardLines::Table table = copied ? ClipboardLines::Table() : ClipboardLines::read(text, cEst.flags);
    const LineBlock &block = copied ? *copied : table.block;
    if (!copied && !mayEnter(block))
        return;
    const bool isPartHead = sheet.isPartHead();
    if (isPartHead ? !lines.put(ClipboardLines::textsOf(block), line) : !lines.put(block, line))
        return;
    if (isPartHead) // The line that waited for a name is now behind them.
        panels.dropUnnamedPart(panels.current());
    panels.aim(rowOf(line));
    const QString difference = isPartHead ? "" : ClipboardLines::difference(table, sheet, line);
    if (difference.isEmpty())
        return;
    panels.follow(); // The message is read beside the new total.
    notices.tell(difference, "貼り付け");
}
