#include "clipboard_commands.h"

#include "document/view/rows.h"
#include "document/view/sheet_table.h"
#include "editor/exchange/clipboard_lines.h"
#include "input/clsKeyin.h"
#include "platform/system/system.h"

#include <algorithm>

ClipboardCommands::ClipboardCommands(EstimateWindow &owner, Notices &messages, Protection &guard, DetailPanels &details,
                                     Editors &boxes, CommandRunner &commands, LineCommands &lineCommands)
    : window(owner), cEst(owner.cEst), notices(messages), protection(guard), panels(details), editors(boxes),
      runner(commands), lines(lineCommands)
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
        lines.mnuDel_Click();
        return;
    }
    const Notices::Passing cutting(notices, "切り取り");
    Clipboard::setText(selectedText());
    replaceSelectedText({});
}

void ClipboardCommands::mnuPaste_Click()
{
    if (protection.Protect() || !Clipboard::hasText() || cEst.lock.isHeld())
        return;
    const QString text = Clipboard::text();
    if (!panels.isOnSheet() || !ClipboardLines::holdsLines(text)) {
        const Notices::Passing pasting(notices, "貼り付け");
        return replaceSelectedText(text);
    }
    runner.run({.name = "mnuPaste_Click", .changes = true, .right = protection.toInsertLines()},
               [&] { pasteLines(text); });
}

void ClipboardCommands::DBcopy()
{
    using enum ClipboardLines::Formulas;
    const SelectedLines selected = panels.selection();
    Clipboard::setText(ClipboardLines::write(cEst, panels.view(), selected.first, selected.last,
                                             panels.mnuEcal ? AsTyped : Calculated));
}

QString ClipboardCommands::selectedText() const
{
    const auto *const box = dynamic_cast<const TextBox *>(window.activeControl());
    return box ? box->selText() : QString();
}

// The input method knows whether the cell or field may be changed, and what it takes.
void ClipboardCommands::replaceSelectedText(const QString &text)
{
    if (editors.isTyping())
        keyin().SelText(text);
}

void ClipboardCommands::pasteLines(const QString &text)
{
    notices.hint("貼り付け");
    clsEstData &sheet = panels.sheet();
    const int line = std::min(panels.line(), sheet.numEnd() + 1);
    LineBlock block = ClipboardLines::read(text, cEst.flags);
    if (sheet.isPartHead())
        ClipboardLines::keepTextsOnly(block);
    if (lines.succeeded(block.put(cEst, sheet.id, line)))
        panels.aim(rowOf(line));
}
