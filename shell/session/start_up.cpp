#include "start_up.h"

#include "frmMenu.h"
#include "frmOpen.h"
#include "hook_calls.h"
#include "sign_in.h"
#include "shell/config/base_settings.h"
#include "shell/config/data_folder.h"
#include "shell/config/data_server.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/reading_together.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/members/absent_server.h"
#include "shell/members/member_file.h"
#include "shell/members/moved_server.h"

#include "platform/forms/screen.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

namespace basQuillon {

Greeting greetingAt(int hour)
{
    if (hour < 6 || hour > 20)
        return {"遅くまでご苦労様", 0xFF0000};
    if (hour < 11)
        return {"おはようございます", 0xFF00FF};
    return hour < 17 ? Greeting{"こんにちは", 119} : Greeting{"お帰りなさい", 0x8000};
}

namespace {

void greet()
{
    auto &opening = the<frmOpen>();
    const Greeting greeting = greetingAt(now().time().hour());
    opening.lblMessage.setCaption(greeting.text);
    opening.lblMessage.setForeColor(greeting.color);
    opening.show();
    opening.refresh(); // The data server may take its time.
}

[[noreturn]] void cannotStart(const QString &caption, const QString &why = {})
{
    msgBox(why.isEmpty() ? "起動できません" : "起動できません。\r" + why, Msg::Critical, caption);
    App::end();
}

bool enter(const QString &folder)
{
    return tried([&] { Folder::enter(folder); }) == 0;
}

// What is wrong here would fail later, at some file, for a reason that nobody could guess.
void checkComputer()
{
    if (Sjis::foreign(u"見") >= 0)
        cannotStart(
            "クイロン",
            "このコンピュータの Qt には、書類の文字コード（cp932）がありません。\rICU を含む Qt を入れてください。");
    if (const QString folder = Folder::refused(Folder::program()); !folder.isEmpty())
        cannotStart("クイロン", "このフォルダに書き込めません。\r" + folder);
}

// Wherever the program was started, it works in its own folder.
void findProgramFolder()
{
    if (!File::exists("brisk.exe")) {
        const OnError skip{Answer::Next};
        Folder::setDrive('C');
        Folder::enter("\\EST");
    }
    QString &folder = folders.ProgFolder = Folder::current().mid(2);
    if (folder.toUpper().contains("\\VB"))
        folder = "\\EST";
    if (folder.toUpper() != "\\EST" &&
        askOkCancel("プログラムフォルダが「" + folder + "」です。\r「EST」に変更しますか", Msg::Exclamation,
                    "Quillon")) {
        folder = "\\EST";
        const auto has = [](QChar drive) { return tried([=] { Folder::setDrive(drive); }) == 0 && enter("\\EST"); };
        if (!enter("\\EST") && std::ranges::none_of(Folder::drives(), has))
            cannotStart("クイロン");
    }
    if (folders.ProgPath.isEmpty())
        folders.ProgPath = TrimPathSlash(Folder::current().left(1) + ":" + folder);
}

// A server that is only switched off must not be taken for a station without data.
bool searchAgain()
{
    return !folders.DataPath.isEmpty() &&
           askOkCancel("データフォルダ「" + folders.DataPath +
                           "」が見つかりません。\rサーバの電源と接続を確かめて「OK」を押してください。\r"
                           "別のデータディスクを使うときは「キャンセル」を押してください。",
                       Msg::Exclamation, "クイロン");
}

void findDataFolder()
{
    basBrisk::leaveStandIn();
    QString drive;
    do {
        drive = dataExist(folders.DataPath + "est\\file.mit");
    } while (drive.isEmpty() && searchAgain());
    if (drive.isEmpty()) {
        basBrisk::AskDataDisk();
        return;
    }
    const bool moved = drive.compare(folders.DataPath.left(1), Qt::CaseInsensitive) != 0;
    useDataFolder(moved ? drive + ":" + folders.ProgFolder + "\\data\\" : folders.DataPath);
}

// Whoever went on in a folder of his own would stay there, unseen by the others.
void returnToServer()
{
    if (!basBrisk::isServerBack() ||
        !askYesNo("事務所のデータサーバ「" + folders.NetPath + "」に、またつながります。\rいまのデータフォルダは「" +
                      folders.DataPath +
                      "」です。ここの書類は、ほかの人には見えません。\r"
                      "つながらない間に書いた書類は、戻ってから一覧に加えられます。\r\rデータサーバに戻りますか",
                  Msg::Question, "データサーバ"))
        return;
    useDataFolder(folders.NetPath); // It is known since the other folder was chosen.
    BaseSave();
}

// Whoever went on alone would work with all rights and without locks in an abandoned folder.
bool isServerLost()
{
    const QString why = basBrisk::whyNobodyCanSignIn();
    if (why.isEmpty())
        return false;
    msgBox(why, Msg::Critical, "データサーバ", 41170);
    folders.DataReady = false;
    return true;
}

void askForMember()
{
    if (!basBrisk::ChergeReload())
        msgBox("メンバーデータが読めません。 使用者制限の為ほとんどの機能が使えません。\r" + folders.NetPath +
                   "Member.dt",
               Msg::Critical, "クイロン");
    if (isServerLost())
        return;
    if (!members.ChergeMax && folders.NetPath.isEmpty()) {
        StatusBox("まだメンバー登録がされていません。\r各種構成のネットワークでメンバー登録を先に実行してください。",
                  Msg::Ok, "クイロン", 3);
        folders.DataReady = false;
        return;
    }
    if (basBrisk::ChergeReady())
        the<frmOpen>().ChergeSet();
    if (members.ChergeMax >= 1 && folders.DataPath.isEmpty())
        useDataFolder(folders.NetPath);
}

void findWebServer()
{
    QStringList address;
    if (Exload(NameFileName(), "[DATASERVER]", address) >= 0)
        services.DataServer = address[0].trimmed();
}

void loadTables()
{
    NewObject(folders.DataPath);
    ShapeUp(WinFileName());
    ShapeUp(MemberFileName());
    const ReadingTogether once;
    findWebServer();
    loadServerSettings();
    LoadMemberData();
    analyseSites(AnalysisAt::Start);
    folders.HelpFile = folders.ProgPath + "brisk.hlp";
}

void showMenu()
{
    auto &menu = the<frmMenu>();
    if (tried([&] { menu.load(); }))
        cannotStart("Quillon 5");
    if (menu.windowState() != WindowState::Normal)
        menu.setWindowState(WindowState::Normal);
    menu.show();
    if (!folders.DataReady && !basBrisk::whyNobodyCanSignIn().isEmpty())
        menu.btnUtility_Click();
}

}

void Main()
try {
    const OnError report{Answer::Report, {"basQuillon", "MAIN"}};
    Screen::setPointer(Pointer::Busy);
    services.DebugFlag = App::commandLine().contains("DEBUG");
    checkComputer();
    greet();
    findProgramFolder();
    MakeProgramFolder();

    folders.DataReady = true;
    SetBase(BaseChecks::Skip);
    SetBase(BaseChecks::Apply);
    company.DosCompat = false; // was needed for the base settings only
    findDataFolder();
    basBrisk::lookForServer();
    returnToServer();
    askForMember();
    loadTables();
    basBrisk::Preview = basBrisk::NewPreview();
    showMenu();
    the<frmOpen>().unload();
    Screen::setPointer(Pointer::Default);
    basBrisk::TellOfLeftWork();
}
catch (const Leave &) {
}

}
