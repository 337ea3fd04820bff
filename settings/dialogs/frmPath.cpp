#include "frmPath.h"

#include "shell/core/input_seam.h"
#include "shell/dialogs/input_box.h"
#include "shell/files/file_names.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"

using namespace basQuillon;

frmPath::frmPath() : Form("frmPath", "パス", 4950, 4245, Border::Dialog)
{
    cmdOk.on.click = [this] { hide(); };
    cmdEsc.on.click = &frmPath::cmdEsc_Click;
    BackupMakeDir.on.click = &frmPath::BackupMakeDir_Click;
    drvPath.on.change = &frmPath::drvPath_Change;
    dirPath.on.change = &frmPath::dirPath_Change;
    inputMethod->serve(txtPath, {.mode = FieldMode::Ime});
}

QString frmPath::pick(Form &owner, const QString &folder, const QString &label, const QString &caption)
{
    const auto window = std::make_shared<frmPath>();
    window->father = &owner;
    window->PathName(folder);
    window->lblMsg.setCaption(label);
    if (!caption.isEmpty())
        window->setCaption(caption);
    window->showModal();
    const QString picked = window->PathName();
    window->unload();
    return picked;
}

void frmPath::onLoad()
{
    setControlBox(false);
    txtPath.setText(dirPath.path());
    centre();
}

void frmPath::onQueryUnload(bool &cancel, CloseBy by)
{
    if (by != CloseBy::ControlMenu)
        return;
    cancel = true;
    cmdEsc_Click();
}

void frmPath::PathName(QString folder)
{
    const OnError skip{Answer::Next};
    folder = TrimPathSlash(folder, Slash::Remove);
    startFolder = folder.mid(2);
    if (folder.isEmpty())
        return;
    dirPath.setPath(folder);
    drvPath.setDrive(dirPath.path());
}

void frmPath::drvPath_Change()
try {
    const QString drive = drvPath.drive().left(2);
    if (dirPath.path().startsWith(drive, Qt::CaseInsensitive))
        return;
    const OnError rule{[&](int error) {
        if (error == Err::NoDrive || error == Err::NotReady)
            msgBox("ドライブがありません", Msg::Critical, "ドライブ指定");
        return error == Err::NoDrive || error == Err::NotReady ? Answer::Leave : Answer::Report;
    }};
    if (tried([&] { dirPath.setPath(drive + startFolder); }) != 0)
        dirPath.setPath(drive + Folder::current(drive[0]).mid(2));
}
catch (const Leave &) {
    drvPath.setDrive(dirPath.path());
}

void frmPath::cmdEsc_Click()
{
    hide();
    txtPath.setText("");
}

void frmPath::BackupMakeDir_Click()
try {
    const QString title = "バックアップディレクトリの作成";
    QString folder = dirPath.path();
    const QString typed = AskInput("ディレクトリの名前を入れてください", title, folder, FieldMode::Ime);
    if (folder == "Cancel" || typed.isEmpty())
        return;
    const bool full = typed.contains(':') || typed.startsWith('\\');
    const QString path = full ? typed : AddSlash(dirPath.path()) + typed;
    if (!Folder::exists(path) && tried([&] { Folder::make(path); }) != 0)
        msgBox(path + "ではディレクトリが作れません", Msg::Critical, title);
    else
        dirPath.setPath(path);
    Screen::setPointer(Pointer::Default);
}
catch (const Leave &) {
}
