#include "edit_commands.h"

#include "input/clsKeyin.h"

EditCommands::EditCommands(const EstimateParts &parts, Editors &boxes)
    : EstimateParts(parts), history(parts.cEst.history), editors(boxes)
{
    window.menus.edit.mnuUndo.on.click = {this, &EditCommands::mnuUndo_Click};
    window.menus.edit.mnuRedo.on.click = {this, &EditCommands::mnuRedo_Click};
}

void EditCommands::mnuUndo_Click()
{
    if (window.mdiMove.visible()) // Escape has opened it over what was typed.
        window.mdiMove.finish();
    if (!stepsInText(History::Undo) && history.canUndo())
        runner.run({.name = "mnuUndo_Click",
                    .changes = !(protection.takesPayments() && history.undoesPayment()),
                    .right = std::nullopt},
                   [this] { step(&UndoHistory::undo); });
}

// The open text is not committed: that would be a new step, and the end of all that could be redone.
void EditCommands::mnuRedo_Click()
{
    const bool changes = !(protection.takesPayments() && history.redoesPayment());
    if (stepsInText(History::Redo) || !history.canRedo() || cEst.lock.isHeld() || (changes && protection.Protect()))
        return;
    editors.drop();
    runner.run({.name = "mnuRedo_Click", .changes = changes, .right = std::nullopt},
               [this] { step(&UndoHistory::redo); });
}

// What the document settles anew behind it is no step, or nothing could be redone any more.
void EditCommands::step(bool (UndoHistory::*way)())
{
    (history.*way)();
    cEst.followReferences();
    history.settle();
}

// Under the system's input method a text's history begins with a step that changes nothing.
bool EditCommands::stepsInText(History way) const
{
    const auto *box = dynamic_cast<const TextBox *>(window.activeControl());
    if (!box || !editors.isTyping())
        return false;
    const QString before = box->text();
    while (keyin().undo(way))
        if (box->text() != before)
            return true;
    return false;
}
