#include "file_commands.h"

#include "platform/forms/screen.h"

FileCommands::FileCommands(EstimateWindow &owner, Notices &messages) : window(owner), notices(messages)
{
    window.menus.mnuSave.on.click = {this, &FileCommands::mnuSave_Click};
}

// No command in the usual way: a cell that is being typed stays open, and the document is saved as it stands.
void FileCommands::mnuSave_Click()
{
    const BusyPointer busy;
    const QString hint = window.lblStatus.caption();
    notices.hint("保存中...");
    window.keepLayout();
    (void)window.cEst.file.DataPut(); // It tells the user why it failed.
    window.cEst.flags.Esc = false;
    notices.hint(hint);
}
