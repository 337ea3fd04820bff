#include "frmDataDisk.h"

#include "shell/config/base_settings.h"
#include "shell/config/data_folder.h"
#include "shell/config/data_server.h"
#include "shell/core/folders.h"
#include "shell/members/absent_server.h"
#include "shell/members/member_file.h"
#include "shell/members/moved_server.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"

using namespace basQuillon;

static const QString title = "クイロンデータディスク";

frmDataDisk::frmDataDisk() : Form("frmDataDisk", title + "設定", 6360, 1890, Border::Dialog)
{
    cmdProgDrive.on.click = &frmDataDisk::cmdProgDrive_Click;
    cmdNow.on.click = [this] { showPage(Page::Drives); };
    cmdLater.on.click = &frmDataDisk::cmdLater_Click;
    cmdOk.on.click = &frmDataDisk::cmdOk_Click;
    cmdCancel.on.click = [this] { showPage(Page::Question); };
}

void frmDataDisk::onLoad()
{
    setControlBox(false);
    setPointer(Pointer::Arrow);
    showPage(Page::Question);
    move((Screen::width() - width()) / 2, (Screen::height() - height()) * 3 / 4);
}

void frmDataDisk::onUnload(bool &)
{
    Screen::setPointer(Pointer::Busy); // the start goes on
}

void frmDataDisk::showPage(Page page)
{
    const bool driveChoice = page == Page::Drives;
    Label2.setCaption(driveChoice ? "データディスクを指定してください" : "データディスクが設定されていません。");
    Label1.setCaption(driveChoice ? "ネットワーク先の場合はネットワークコンピュータで割り当てを先に実行してください。"
                                  : "どのﾃﾞｨｽｸをデータディスクにしますか");
    for (Button *button : {&cmdProgDrive, &cmdNow, &cmdLater})
        button->setVisible(!driveChoice);
    drvDataDisk.setVisible(driveChoice);
    for (Button *button : {&cmdOk, &cmdCancel})
        button->setVisible(driveChoice);
    defaultButton = driveChoice ? &cmdOk : &cmdProgDrive;
    cancelButton = driveChoice ? &cmdCancel : &cmdLater;
    if (visible())
        (driveChoice ? static_cast<Control &>(drvDataDisk) : cmdProgDrive).setFocus();
}

void frmDataDisk::use(const QString &folder)
{
    // While the office's server is only away, its members sign in on this computer's disk, whoever was there before.
    const QString office = basBrisk::rememberedServer();
    const bool isServer = isDataServer(folder) && (office.isEmpty() || !basBrisk::isOnOwnDisk(folder));
    if ((isServer && !basBrisk::mayJoin(folder)) || !mayShareIn(folder))
        return;
    useDataFolder(folder);
    folders.NetPath = basBrisk::officeServer();
    if (isServer)
        useDataServer(folder);
    basBrisk::beginLoneWork();
    BaseSave();
    unload();
}

void frmDataDisk::cmdProgDrive_Click()
{
    if (const QString failed = EstDataDir(folders.ProgPath); !failed.isEmpty()) {
        msgBox(failed + "に異常があります", Msg::Critical, title);
        return;
    }
    use(folders.ProgPath + "data\\");
}

void frmDataDisk::cmdLater_Click()
{
    folders.NetPath.clear();
    folders.DataPath.clear();
    unload();
}

void frmDataDisk::cmdOk_Click()
{
    const QString drive = drvDataDisk.drive().left(1).toUpper();
    if (!basBrisk::mayMakeDataIn(drive + ":\\EST\\"))
        return;
    if (const QString failed = EstDataDir(drive + ":\\EST\\"); !failed.isEmpty()) {
        const QString advice = "\r共有フォルダにつながっていないのかもしれません。\r" + basBrisk::shareAdvice;
        msgBox(failed + "に異常があり初期化できません" + (basBrisk::isOnOwnDisk(drive + ':') ? QString() : advice),
               Msg::Critical, title);
        return;
    }
    use(drive + ":\\EST\\DATA\\");
}
