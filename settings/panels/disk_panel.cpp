#include "disk_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/config/base_settings.h"
#include "shell/config/data_folder.h"
#include "shell/config/data_server.h"
#include "shell/config/environment.h"
#include "shell/config/loaded_tables.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/input_seam.h"
#include "shell/core/list_window.h"
#include "shell/core/membership.h"
#include "shell/core/typing.h"
#include "shell/files/stuck_server.h"
#include "shell/members/absent_server.h"
#include "shell/members/member_file.h"
#include "shell/members/member_register.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/session/close_down.h"
#include "shell/session/frmMenu.h"
#include "shell/session/sign_in.h"

#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

using namespace basQuillon;

namespace {

basBrisk::ListWindow *estimateList()
{
    return as<basBrisk::ListWindow>(basBrisk::PickForms[basBrisk::Estimates].get());
}

bool listPicksForMerge()
{
    return std::ranges::any_of(basBrisk::PickForms, [](const auto &form) {
        const auto *list = as<basBrisk::ListWindow>(form.get());
        return list && list->MergeFlag;
    });
}

// The data folder that is meant: this one, or where the program makes it below.
QString dataFolderAt(const QString &folder)
{
    for (const char *below : {"", "DATA\\", "EST\\DATA\\"})
        if (basBrisk::hasList(folder + below))
            return folder + below;
    return {};
}

// Where the data lie on another drive, without it.
QString usualFolder(const QString &drive)
{
    const auto has = [&](const QString &folder) { return !dataExist(drive + folder + "est\\file.mit").isEmpty(); };
    const QString own = folders.DataPath.mid(2), below = folders.ProgFolder + "\\DATA\\";
    if (!own.isEmpty() && has(own))
        return own;
    if (!folders.ProgFolder.isEmpty() && has(below))
        return below;
    return has("\\") ? "\\EST\\" : Folder::current(drive[0]).mid(2); // the old layout: all lists in one folder
}

Folders::Layout layoutOf(const QString &folder)
{
    const bool hasListsBelow = File::exists(folder + "est\\file.mit") || File::exists(folder + "BIL\\bill.mit");
    return hasListsBelow ? Folders::ByKind : Folders::Flat;
}

// Another folder has both loaded anew. Call this before NetWork or NetPath changes, which say where they came from.
void saveWordsAndSettings()
{
    DicSave();
    EnvironSave();
}

}

DiskPanel::DiskPanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnDiskChg, "pnlDiskFrm", {" [ディスク変更]", 41170})
{
    drvDataDisk.on.change = {this, &DiskPanel::drvDataDisk_Change};
    dirDataDisk.on.change = {this, &DiskPanel::dirDataDisk_Change};
    chkDataServer.on.click = {this, &DiskPanel::chkDataServer_Click};
    for (TextBox *box : {&txtDiskName, &txtDataPath})
        inputMethod->serve(*box, {.mode = FieldMode::Ime});
    txtDiskName.on.change = [this] { nameEdited = true; };
    cmdZipSub.on.click = {this, &DiskPanel::cmdZipSub_Click};
    cmdTeleConnect.on.click = {this, &DiskPanel::cmdTeleConnect_Click};
    cmdDiskOk.on.click = {this, &DiskPanel::cmdDiskOk_Click};
    cmdDiskEsc.on.click = [this] { cancel(); };
}

void DiskPanel::onOpen()
{
    const OnError skip{Answer::Next};
    window.defaultButton = &cmdDiskOk;
    window.cancelButton = &cmdDiskEsc;
    cmdZipSub.setEnabled(File::exists(folders.ProgPath + "zipsub.exe"));
    showDataPath();
    txtDiskName.setText(folders.DiskName[0]);
    txtDiskName.setImeMode(typing.InputFep ? Ime::Off : Ime::Hiragana);
    nameEdited = false;
    drvDataDisk.setFocus();
}

void DiskPanel::onClose()
{
    nameEdited = false;
    Screen::setPointer(Pointer::Default);
}

void DiskPanel::showDataPath()
{
    const auto show = [&] {
        drvDataDisk.setDrive(folders.DataPath);
        dirDataDisk.setPath(TrimPathSlash(folders.DataPath, Slash::Remove));
    };
    if (folders.DataPath.isEmpty() || tried(show))
        tried([&] { dirDataDisk.setPath(drvDataDisk.drive().left(1) + ":\\EST\\DATA"); });
    dirDataDisk_Change();
}

QString DiskPanel::chosenFolder() const
{
    return AddSlash(txtDataPath.text().trimmed());
}

void DiskPanel::storeDiskName()
{
    if (auto *list = estimateList(); list && nameEdited) {
        folders.DiskName[0] = txtDiskName.text();
        list->putDiskName(DocumentKind::Estimate, folders.DiskName[0]);
    }
    nameEdited = false;
}

void DiskPanel::drvDataDisk_Change()
try {
    const QString drive = drvDataDisk.drive().left(2);
    if (dirDataDisk.path().startsWith(drive, Qt::CaseInsensitive))
        return;
    const BusyPointer busy;
    const OnError rule{
        [](int error) { return error == Err::NoDrive || error == Err::NotReady ? Answer::Leave : Answer::Report; }};
    if (!Folder::answers(drive + '\\'))
        step([] { fail(Err::NotReady); });
    storeDiskName();
    txtDiskName.setText(folders.DiskName[0]);
    nameEdited = false;
    dirDataDisk.setPath(drive + usualFolder(drive));
}
catch (const Leave &) {
    DiskMsg.setVisible(true);
    DiskMsg.toFront();
    waitUntil([] { return false; }, 1, &window);
    DiskMsg.setVisible(false);
    drvDataDisk.setDrive(dirDataDisk.path());
}

void DiskPanel::dirDataDisk_Change()
{
    const OnError skip{Answer::Next};
    const QString folder = AddSlash(dirDataDisk.path());
    txtDataPath.setText(dirDataDisk.path());
    const bool own =
        isSamePath(folder, folders.NetPath) || (!members.ChergeMax && isSamePath(folder, folders.DataPath));
    const auto ofServer = own ? CheckBox::State::On : CheckBox::State::Grey;
    chkDataServer.setState(isDataServer(folder) ? ofServer : CheckBox::State::Off);
}

void DiskPanel::chkDataServer_Click()
{
    if (chkDataServer.value() && !isSamePath(chosenFolder(), folders.NetPath) &&
        ChergeProtect("データサーバの切り替え", Right::ChangeDataServer) == Access::Refused)
        chkDataServer.setValue(false);
}

void DiskPanel::cmdZipSub_Click()
try {
    const OnError report;
    const BusyPointer busy;
    run(folders.ProgPath + "zipsub.exe");
}
catch (const Leave &) {
}

void DiskPanel::cmdTeleConnect_Click()
{
    const BusyPointer busy;
    if (ChergeProtect(Right::DialUp) == Access::Refused)
        msgBox("使用者制限の為電話接続の設定はできません", Msg::Exclamation, "電話接続");
    else
        basBrisk::TeleConnectSet();
}

// The server was only away, or another has taken its place: everybody may go back to where he signs in. He also may
// when this computer's own disk has become the server meanwhile.
static bool comesHome(const QString &folder)
{
    if (members.NetWork && !basBrisk::isOnOwnDisk(folders.NetPath))
        return false;
    return (!members.NetWork && isSamePath(folder, folders.NetPath)) ||
           (Folder::answers(folder) && isDataServer(folder) && basBrisk::hasOurMembers(folder));
}

// As after the choice of a disk was put off: this station knows the office's members, but none has signed in.
static bool isNobodyAsked()
{
    return !members.ChergeMax && !basBrisk::rememberedServer().isEmpty();
}

void DiskPanel::cmdDiskOk_Click()
try {
    const OnError rule{[&](int error) {
        if (error == Err::NoPath)
            msgBox("クイロンのディスクではありません", Msg::Critical, "ディスク変更", texts.helpTopic);
        return error == Err::NoPath ? Answer::Leave : Answer::Report;
    }};
    if (basBrisk::CommandGuard(Msg::Exclamation) || listPicksForMerge())
        return;
    const QString typed = chosenFolder();
    if (!comesHome(typed) && ChergeProtect("ドライブ変更", Right::ChangeDrive) == Access::Refused)
        return showDataPath();
    basBrisk::DiskOkHook();

    if (!Folder::answers(typed) || !Folder::exists(typed)) {
        msgBox("フォルダがありません", Msg::Critical, "ドライブ");
        return;
    }
    const QString folder = dataFolderAt(typed);
    if (folder.isEmpty()) {
        msgBox("クイロンのデータがありません\rクイロンのﾃﾞｰﾀは普通「\\EST\\DATA」のﾌｫﾙﾀﾞにあります。", Msg::Critical,
               "ドライブ");
        return folders.DataPath.isEmpty() ? makeData() : void();
    }
    if (!isSamePath(folder, folders.DataPath) && !mayShareIn(folder))
        return;
    storeDiskName();
    const BusyPointer busy;
    if (isSamePath(folder, folders.DataPath))
        keepFolder();
    else
        changeFolder(folder);
}
catch (const Leave &) {
}

// Whoever put off the first start's question has no data anywhere yet.
void DiskPanel::makeData()
{
    if (basBrisk::AskDataDisk)
        basBrisk::AskDataDisk();
    Screen::setPointer(Pointer::Default);
    if (!folders.DataPath.isEmpty())
        keepFolder();
}

// The members that this station remembers need a new server when theirs has died.
bool DiskPanel::isToReplaceServer() const
{
    return makesServer() && !members.NetWork && (folders.NetPath.isEmpty() || !Folder::answers(folders.NetPath));
}

bool DiskPanel::makesServer() const
{
    return chkDataServer.value() && !isDataServer(AddSlash(dirDataDisk.path())) && !isNobodyAsked();
}

void DiskPanel::keepFolder()
{
    if (isNobodyAsked() && !isSamePath(folders.DataPath, basBrisk::rememberedServer()))
        return workAlone(folders.DataPath);
    if (!members.ChergeMax || isToReplaceServer())
        return enterServer(folders.DataPath);
    useDataFolder(folders.DataPath, folders.DiskState);
    finish();
}

static bool isAbandoned(const QString &folder)
{
    const QString target = basBrisk::movedTo(folder);
    if (target.isEmpty())
        return false;
    msgBox("データサーバは「" + target + "」へ移動しました。\rそちらのフォルダを選んでください。", Msg::Critical,
           "ドライブ");
    return true;
}

void DiskPanel::changeFolder(const QString &folder)
{
    const bool own = isSamePath(folder, basBrisk::officeServer());
    const bool server = isDataServer(folder) && (own || !isNobodyAsked() || !basBrisk::isOnOwnDisk(folder));
    const bool ticked = makesServer();
    const auto mayLeave = [&] {
        return basBrisk::mayJoin(folder) &&
               (!members.ChergeMax ||
                askYesNo("違うデータサーバに接続しようとしています\r現在のデータサーバから離脱しますか？",
                         Msg::Question, "ドライブ"));
    };
    if (server && !own && !mayLeave()) {
        showDataPath();
        return finish();
    }
    if (!CloseListWindows()) // an open document would write its row into another folder's list
        return finish();
    const bool moves = ticked && members.ChergeMax && !own && !server && !isToReplaceServer();
    const Move move = moves ? moveServer(folder) : Move::Whole;
    if (move == Move::None)
        return finish();
    if (server || own || (ticked && move == Move::Whole)) {
        const Folders before = folders;
        const int present = lastMember();
        enterServer(folder);
        return own ? void() : offerWayBack(before, present);
    }
    if (isAbandoned(folder))
        return finish();
    workAlone(folder);
}

// The server's members stay known, and he may come back.
void DiskPanel::workAlone(const QString &folder)
{
    const bool asks = isNobodyAsked();
    saveWordsAndSettings();
    members.NetWork = false;
    folders.NetPath = basBrisk::officeServer();
    useFolder(folder);
    if (!Folder::answers(folders.NetPath))
        basBrisk::beginLoneWork();
    if (asks)
        folders.DataReady = basBrisk::ChergeReload();
    finish();
    if (asks)
        the<frmMenu>().btnCherge_Click();
}

// Whoever may not move the server, or thinks better of it, stays where he is.
DiskPanel::Move DiskPanel::moveServer(const QString &folder)
{
    const QString title = "データサーバの変更";
    if (ChergeProtect(Right::ChangeDataServer) == Access::Refused)
        return Move::None;
    if (!members.NetWork) {
        msgBox("データディスクをデータサーバに切り替えてください", Msg::Exclamation, title);
        return Move::None;
    }
    if (basBrisk::signedInCount() > 1) {
        msgBox("ほかにネットワークに参加しているメンバーがいます。 データサーバの移動はできません。", Msg::Critical,
               title);
        return Move::None;
    }
    const int wanted =
        msgBox("ネットワークメンバーを新しいドライブに移動しますか\r「いいえ」では、このパソコンだけが移ります",
               Msg::YesNoCancel + Msg::Question + Msg::SecondDefault, title);
    if (wanted != Msg::yesPressed)
        return wanted == Msg::noPressed ? Move::StationOnly : Move::None;
    if (!askOkCancel(
            "メンバーを移動すると元のドライブではデータサーバーとしての使用ができなくなります。\r実行しますか？",
            Msg::Exclamation + Msg::SecondDefault, "メンバーの移動"))
        return Move::None;
    saveWordsAndSettings();
    if (basBrisk::ChergeReload() && moveDataServer(folder))
        return Move::Whole;
    msgBox("データサーバを移動できませんでした。 元のデータサーバをそのまま使います。", Msg::Critical, title);
    return Move::None;
}

// Nobody brings the rights that he has elsewhere: he enters as a visitor and signs in.
void DiskPanel::enterServer(const QString &folder)
{
    if (isAbandoned(folder))
        return finish();
    saveWordsAndSettings();
    const int present = lastMember();
    const bool isOwn = isSamePath(folder, folders.NetPath) || !isDataServer(folder);
    const bool isHome = (isOwn && basBrisk::settleMembers(folder)) || isSamePath(folder, folders.NetPath);
    members.LastNum = isHome ? present : 0; // proposed at the sign-in
    const Folders before = folders;
    folders.NetPath = folder;
    const bool readable = basBrisk::ChergeReload();
    if (!readable || !useDataServer(folder)) {
        folders = before;
        members.LastNum = present;
        basBrisk::ChergeReload();
        if (!readable) // nobody would have any right there, not even to leave
            msgBox("メンバーデータが読めません。 このデータサーバは使えません。", Msg::Critical, "ドライブ");
        return finish();
    }
    basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
    members.ChergeIndex = members.ChergeNum = 0;
    members.ChergeRank = "H";
    useFolder(folder);
    basBrisk::ChergeReload();
    finish();
    if (members.ChergeMax) {
        the<frmMenu>().btnCherge_Click();
        return basBrisk::leaveIfDead(before.NetPath);
    }
    msgBox("メンバーの登録が必要です", Msg::Exclamation, "Quillon");
    window.btnNetWorkChg.setPressed(true);
}

// A visitor may not change the disk: without this, whoever has no code here could never leave again.
void DiskPanel::offerWayBack(const Folders &before, int member)
{
    if (members.ChergeNum || !members.ChergeMax || isSamePath(folders.DataPath, before.DataPath) ||
        !askYesNo("担当者として入っていません。\r元のフォルダに戻りますか", Msg::Question, "ドライブ"))
        return;
    if (isSamePath(before.NetPath, before.DataPath) && !before.NetPath.isEmpty())
        return enterServer(before.DataPath);
    saveWordsAndSettings();
    basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
    folders.NetPath = before.NetPath;
    folders.DataReady = before.DataReady;
    members.LastNum = member;
    useFolder(before.DataPath);
    basBrisk::ChergeReload();
    finish();
    if (membersSignIn())
        the<frmMenu>().btnCherge_Click();
    else
        members.ChergeRank = {};
}

void DiskPanel::useFolder(const QString &folder)
{
    useDataFolder(folder, layoutOf(folder));
    basBrisk::lookForServer();
    loadServerSettings();
    LoadMemberData();
    if (std::exchange(books.CurBook, 0) != 0)
        NameLoad();
    if (auto *list = estimateList())
        folders.DiskName[0] = list->getDiskName(DocumentKind::Estimate);
}

void DiskPanel::finish()
{
    BaseSave(); // a station must find its data again, however it ends
    the<frmMenu>().View();
    window.DataDisp();
    close();
}
