#include "file_commands.h"

#include "document/peers/transfer_dialog.h"
#include "platform/forms/screen.h"
#include "shell/core/build.h"
#include "shell/core/unit_dialog.h"

FileCommands::FileCommands(const EstimateParts &parts, CellEditor &cellEditor, Editors &boxes)
    : EstimateParts(parts), cells(cellEditor), editors(boxes)
{
    window.menus.mnuDataWrite.on.click = {this, &FileCommands::mnuDataWrite_Click};
    window.menus.mnuUnitReg.on.click = {this, &FileCommands::mnuUnitReg_Click};
    window.menus.mnuSave.on.click = {this, &FileCommands::mnuSave_Click};
}

// No command in the usual way: what is being typed is saved along, and in a text the typing goes on. A figure begins
// anew, so that Escape and Ctrl+Z give back what was saved.
void FileCommands::mnuSave_Click()
{
    const Cell *cell = cells.cell();
    if (panels.current() == coverPanel || (cell && cell->holdsFigure()))
        (void)editors.commit();
    else
        editors.storeSoFar();
    const BusyPointer busy;
    const Notices::Passing saving(notices, "保存中...");
    window.keepLayout();
    (void)cEst.file.DataPut(); // It tells the user why it failed.
    cEst.flags.Esc = false;
    if (!editors.isTyping()) // An error dialog has closed the cell.
        editors.resume();
}

void FileCommands::mnuDataWrite_Click()
{
    const NeededRight right{.path = Right::TransferData(window.wk()),
                            .refusal = "使用者制限のため" + window.estTitle() + "の転送はできません",
                            .caption = "ﾃﾞｰﾀ転送"};
    const auto send = [this] {
        if (!cEst.flags.Locked)
            mnuSave_Click();
        const auto form = basBrisk::NewTransferDialog();
        if (auto *const dialog = as<TransferDialog>(form.get())) {
            form->setIcon(window.icon());
            dialog->send(*as<DocumentWindow>(&window));
        }
    };
    runner.showDialog({.name = "mnuDataWrite_Click", .changes = false, .right = right}, send);
}

void FileCommands::mnuUnitReg_Click()
{
    runner.showDialog({.name = "mnuUnitReg_Click", .changes = false, .right = std::nullopt}, [this] {
        const auto form = basBrisk::NewUnitReg();
        if (auto *const dialog = as<UnitDialog>(form.get())) {
            dialog->edit(window, window.wk());
            cells.modes.followUnitTable();
        }
    });
}
