#include "initialise_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/config/data_folder.h"
#include "shell/core/folders.h"
#include "shell/files/file_names.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"

#include "platform/files/file.h"
#include "platform/forms/screen.h"

using namespace basQuillon;

namespace {

const QString title = "初期化";

void initialise(QString path)
{
    const BusyPointer busy;
    if (path.endsWith('\\'))
        path.chop(1);
    const QString place = (path.startsWith("\\\\") ? AddSlash(path.section('\\', 0, 2)) : path.left(1)).toUpper();
    const bool namesData = path.endsWith("\\DATA", Qt::CaseInsensitive);
    const QString folder = (namesData ? FolderPart(path) : path + '\\') + "Data\\";
    if (!basBrisk::mayMakeDataIn(folder))
        return;
    const bool hasData = basBrisk::hasList(folder);
    const QString fault = EstDataDir(folder);
    if (fault.isEmpty())
        msgBox(hasData ? place + "ﾄﾞﾗｲﾌﾞには、クイロンのデータがもうあります。\r書類はそのまま残っています。"
                       : place + "ﾄﾞﾗｲﾌﾞのﾃﾞｨｽｸを初期化しました",
               Msg::Information, title);
    else
        msgBox(fault + "異常のため" + place + "ドライブをクイロンのディスクにできませんでした", Msg::Critical, title);
}

}

InitialisePanel::InitialisePanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnFormatChg, "pnlFormatFrm",
                    {" [初期化]", 41180, "初期化", Right::InitialiseSettings})
{
    drvFormat.on.change = {this, &InitialisePanel::drvFormat_Change};
    cmdPathMake.on.click = {this, &InitialisePanel::cmdPathMake_Click};
    cmdFormatOk.on.click = {this, &InitialisePanel::cmdFormatOk_Click};
    cmdFormatEsc.on.click = [this] { cancel(); };
}

void InitialisePanel::onOpen()
{
    window.defaultButton = &cmdFormatOk;
    window.cancelButton = &cmdFormatEsc;
    cmdFormatOk.setFocus();
    txtFormat.setEnabled(false);
    txtFormat.setBackColor(SystemColor::Face);
    showOwnDrive();
}

void InitialisePanel::showOwnDrive()
{
    if (folders.DataPath.mid(1, 1) != ":" || tried([this] { drvFormat.setDrive(folders.DataPath); }))
        tried([this] { drvFormat.setDrive(folders.ProgPath); });
    showUsualPath();
}

void InitialisePanel::drvFormat_Change()
{
    if (Folder::answers(drvFormat.drive().left(2) + '\\'))
        return showUsualPath();
    msgBox(errorText(Err::NotReady), Msg::Exclamation, "Quillon");
    showOwnDrive();
}

void InitialisePanel::cmdPathMake_Click()
{
    if (!askOkCancel("クイロンでパスを変更するのは極力避けてください", Msg::Exclamation, "パス変更"))
        return;
    txtFormat.setEnabled(true);
    txtFormat.setBackColor(SystemColor::Window);
    txtFormat.setFocus();
}

void InitialisePanel::cmdFormatOk_Click()
{
    if (ChergeProtect("ディスク初期化", Right::ChangeTaxOrInitialise) == Access::Refused)
        return close();
    if (const QString path = txtFormat.text().trimmed(); path.isEmpty())
        msgBox("ドライブを指定してください。", Msg::Critical, title);
    else
        initialise(path);
    close();
}
