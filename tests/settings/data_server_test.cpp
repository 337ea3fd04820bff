#include "station.h"

#include "settings/dialogs/frmDataDisk.h"

#include "shell/config/cover_contents.h"
#include "shell/config/data_server.h"
#include "shell/config/environment.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/members/absent_server.h"
#include "shell/members/member_file.h"
#include "shell/members/moved_server.h"

#include "platform/values/sjis.h"

#include <csignal>
#include <gmock/gmock.h>
#include <QDir>
#include <sys/resource.h>
#include <sys/stat.h>

namespace {

struct DataServerTest : StationTest {
    DiskPanel &panel = the<frmUtility>().pnlDiskFrm;

    void SetUp() override
    {
        StationTest::SetUp();
        QDir(home.path()).mkpath("drives/d");
        ASSERT_EQ(EstDataDir("D:\\EST\\"), "");
        useDataServer(folders.DataPath);
        add("一", "A"), add("二", "B"), add("三", "C");
        members.ChergeTable[2].Retired = "2024/05/01";
        members.ChergeTable[3].StampFile = "印\\三.bmp";
        members.ChergeMax = 2;
        members.TimeOut = 45;
        members.NetWork = true;
        basBrisk::ChergeSave();
        storeForOffice("支払方法", {"締日=20;払月=1;払日=10;"});
        Folder::make(folders.NetPath + "印");
        for (const char *name : {"win1.dt", "win3.dt", "dic1.dt", "Price.dt", "pr1.dt", "Backups.dt", "印\\三.bmp"})
            File::replace(folders.NetPath + name, name);
        File::replace(folders.NetPath + "dic3.dt", QByteArray(9000, 'x'));
        signIn(1);
    }
    void choose(const QString &folder, bool server)
    {
        panel.open();
        panel.drvDataDisk.setDrive(folder);
        panel.dirDataDisk.setPath(folder);
        if (server)
            panel.chkDataServer.setValue(true);
        said.clear();
        panel.cmdDiskOk.press();
    }
    static QStringList files(const QString &folder) { return Folder::list(folder + "*.dt"); }
};

}

TEST_F(DataServerTest, MovesWithAllThatItsMembersHave)
{
    const QStringList before = files("C:\\EST\\DATA\\");
    File::replace(folders.NetPath + "Fborgn.mit", "the firm's own");
    folders.PricePath = folders.NetPath;
    choose("D:\\EST\\DATA", true);
    EXPECT_EQ(folders.PricePath, folders.DataPath);
    EXPECT_EQ(folders.NetPath.toUpper(), "D:\\EST\\DATA\\");
    EXPECT_EQ(folders.DataPath, folders.NetPath);
    EXPECT_TRUE(members.NetWork);
    EXPECT_EQ(members.ChergeNum, 1); // has typed his code again
    EXPECT_TRUE(the<frmUtility>().visible());
    EXPECT_EQ(members.TimeOut, 45);
    EXPECT_EQ(File::content("D:\\EST\\DATA\\win3.dt"), "win3.dt");
    EXPECT_EQ(File::content("D:\\EST\\DATA\\印\\三.bmp"), "印\\三.bmp");
    EXPECT_EQ(files("C:\\EST\\DATA\\"), QStringList());
    EXPECT_EQ(basBrisk::movedTo("C:\\EST\\DATA\\"), folders.NetPath);
    EXPECT_EQ(basBrisk::membersIn("C:\\EST\\DATA\\"), (QMap<int, QString>{{1, "一"}, {2, "二"}, {3, "三"}}));
    choose("C:\\EST\\DATA", false);
    EXPECT_EQ(folders.DataPath, folders.NetPath) << "nobody works on in the folder that was left";
    EXPECT_EQ(File::content("D:\\EST\\DATA\\Fborgn.mit"), "the firm's own");
    EXPECT_TRUE(File::exists("C:\\EST\\Name.dt"));
    struct stat codes;
    ASSERT_EQ(::stat((home.path() + "/drives/d/EST/Data/Member.dt").toUtf8(), &codes), 0);
    EXPECT_EQ(codes.st_mode & 0007, 0U);
    for (const QString &name : before)
        EXPECT_TRUE(File::exists("D:\\EST\\DATA\\" + name)) << name.toStdString();
}

TEST_F(DataServerTest, StaysWholeWhenTheNewDiskIsFull)
{
    const QStringList before = files("C:\\EST\\DATA\\");
    File::replace("D:\\EST\\DATA\\win1.dt", "another's");
    EXPECT_EQ(elsewhere([] {
                  ::signal(SIGXFSZ, SIG_IGN);
                  const rlimit small{8000, 8000};
                  ::setrlimit(RLIMIT_FSIZE, &small);
                  return moveDataServer("D:\\EST\\DATA\\") ? 1 : 0;
              }),
              0);
    EXPECT_EQ(files("C:\\EST\\DATA\\"), before);
    EXPECT_EQ(files("D:\\EST\\DATA\\"), QStringList{"win1.dt"});
    EXPECT_EQ(File::content("D:\\EST\\DATA\\win1.dt"), "another's");
}

TEST_F(DataServerTest, AnotherServerKnowsNobodyUntilHeSignsIn)
{
    elsewhere([] {
        folders.NetPath = "D:\\EST\\DATA\\";
        members = {};
        add("あちら", "C", "7777");
        basBrisk::ChergeSave();
        File::replace("D:\\EST\\DATA\\Win.dt", "Quillon Data\r\n");
        exSave("D:\\EST\\DATA\\Win.dt", "別会社", {"本店", "支店", "工場"});
        exSave("D:\\EST\\DATA\\Win.dt", "GOKAN", {"False"});
        exSave("D:\\EST\\DATA\\Win.dt", "会社名", {"あちらの会社"});
    });
    typing.SpaceX = true; // his own, kept where he leaves
    code = "1234";        // the code that he has at home
    const QString wayBack = "担当者として入っていません。\r元のフォルダに戻りますか";
    answers[wayBack] = Msg::noPressed;
    choose("D:\\EST\\DATA", false);

    EXPECT_EQ(said.first(), "違うデータサーバに接続しようとしています\r現在のデータサーバから離脱しますか？");
    EXPECT_EQ(folders.NetPath.toUpper(), "D:\\EST\\DATA\\");
    EXPECT_EQ(members.ChergeNum, 0);
    EXPECT_EQ(members.ChergeRank, "H");
    EXPECT_EQ(ChergeProtect(Right::ChangeMembers), Access::Refused);
    EXPECT_EQ(books.BookMax, 2);
    EXPECT_EQ(books.BookTable[2].extension, "o.mit");
    EXPECT_EQ(company.CompanyData.value(0), "あちらの会社");
    QStringList settings;
    Exload("C:\\EST\\DATA\\win1.dt", "ENVIRON", settings);
    EXPECT_EQ(settings.value(0), "1");
    EXPECT_FALSE(File::exists("D:\\EST\\DATA\\win1.dt"));

    signIn(1); // another try, and back
    members.ChergeRank = "A";
    answers.clear();
    choose("C:\\EST\\DATA", false);
    EXPECT_EQ(members.ChergeTable.size(), 4);
    EXPECT_EQ(members.ChergeNum, 1);
    choose("D:\\EST\\DATA", false);
    EXPECT_EQ(said.count(wayBack), 1);
    EXPECT_EQ(folders.NetPath.toUpper(), "C:\\EST\\DATA\\");
    EXPECT_EQ(members.ChergeNum, 1);
}

TEST_F(DataServerTest, DeclinedOrForbiddenHeStays)
{
    const QString question =
        "ネットワークメンバーを新しいドライブに移動しますか\r「いいえ」では、このパソコンだけが移ります";
    answers[question] = Msg::cancelPressed;
    choose("D:\\EST\\DATA", true);
    EXPECT_EQ(folders.DataPath, "C:\\EST\\DATA\\");
    EXPECT_EQ(files("D:\\EST\\DATA\\"), QStringList());

    signIn(3);
    choose("D:\\EST\\DATA", false);
    EXPECT_EQ(said.last(), "使用者制限の為ドライブ変更は機能しません");
    EXPECT_EQ(folders.DataPath, "C:\\EST\\DATA\\");

    signIn(1); // the disk changes, the members stay
    answers[question] = Msg::noPressed;
    choose("D:\\EST\\DATA", true);
    EXPECT_EQ(folders.DataPath.toUpper(), "D:\\EST\\DATA\\");
    EXPECT_EQ(folders.NetPath, "C:\\EST\\DATA\\");
    EXPECT_FALSE(members.NetWork);
    EXPECT_EQ(files("D:\\EST\\DATA\\"), QStringList());
}

// At home anybody has all rights, and can register his colleagues' names.
TEST_F(DataServerTest, NobodyBringsCostsToAServerOfHisOwn)
{
    elsewhere([] {
        folders.NetPath = "D:\\EST\\DATA\\";
        members = {};
        add("一", "A", "7777"), add("二", "A", "7777"), add("三", "A");
        basBrisk::ChergeSave();
        File::replace("D:\\EST\\DATA\\Win.dt", "Quillon Data\r\n");
    });
    signIn(3);
    const auto goes = [&] {
        choose("D:\\EST\\DATA", false);
        return folders.NetPath.startsWith("D:");
    };
    EXPECT_FALSE(goes());
    EXPECT_EQ(said.last(), "使用者制限の為ドライブ変更は機能しません");
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = 0xFF;
    members.PermitTable[Right::ShowCosts(DocumentKind::Estimate)] = 1;
    EXPECT_FALSE(goes());
    EXPECT_EQ(said.last(), "使用者制限の為ほかのデータサーバへの接続はできません\rＡランクのメンバーに頼んでください");
    basBrisk::rememberMembers();
    const Membership signedIn = members;
    const Folders before = folders;
    members = {.LastNum = 3}; // The program starts anew, and the office's server is unplugged.
    folders.NetPath = folders.DataPath = "";
    const auto start = std::make_shared<frmDataDisk>();
    start->show();
    start->cmdNow.press();
    start->drvDataDisk.setDrive("d:");
    start->cmdOk.press();
    EXPECT_TRUE(start->visible());
    EXPECT_THAT(said.last().toStdString(), testing::HasSubstr("事務所のメンバーのいないデータサーバです"));
    start->cmdCancel.press();
    start->cmdLater.press();
    EXPECT_FALSE(goes());
    EXPECT_THAT(said.last().toStdString(), testing::HasSubstr("事務所のメンバーのいないデータサーバです"));

    members = signedIn;
    folders = before;
    members.PermitTable[Right::ShowCosts(DocumentKind::Estimate)] = 0xFF;
    code = "7777";
    EXPECT_TRUE(goes());
}

TEST_F(DataServerTest, KeepsOffAServerWhoseMembersCannotBeRead)
{
    File::replace("D:\\EST\\DATA\\Win.dt", "Quillon Data\r\n");
    File::replace("D:\\EST\\DATA\\Member.dt", "damaged");
    choose("D:\\EST\\DATA", false);
    EXPECT_EQ(said.last(), "メンバーデータが読めません。 このデータサーバは使えません。");
    EXPECT_EQ(folders.NetPath, "C:\\EST\\DATA\\");
    EXPECT_EQ(folders.DataPath, folders.NetPath);
    EXPECT_EQ(members.ChergeRank, "A");
    EXPECT_EQ(ChergeProtect(Right::ChangeDrive), Access::Allowed);
}

TEST_F(DataServerTest, TheWindowStaysForTheFirstMember)
{
    File::replace("D:\\EST\\DATA\\Win.dt", "Quillon Data\r\n");
    choose("D:\\EST\\DATA", false);
    EXPECT_EQ(said.last(), "メンバーの登録が必要です");
    EXPECT_TRUE(the<frmUtility>().visible());
    EXPECT_TRUE(the<frmUtility>().pnlNetWorkFrm.isOpen());
}

TEST_F(DataServerTest, WhoeverWorksInAFolderOfHisOwnComesBackWithHisCode)
{
    choose("D:\\EST\\DATA", false);
    ASSERT_EQ(folders.DataPath.toUpper(), "D:\\EST\\DATA\\");
    signIn(3); // He may change nothing, but go home.
    choose("C:\\EST\\DATA", false);
    EXPECT_EQ(folders.DataPath, folders.NetPath);
    EXPECT_TRUE(members.NetWork);
    EXPECT_EQ(members.ChergeNum, 3);
}

TEST_F(DataServerTest, ADeadServersMembersFindANewOneInAnyFolder)
{
    basBrisk::rememberMembers();
    choose("D:\\EST\\DATA", false);
    File::rename("C:\\EST\\DATA", "C:\\EST\\GONE");
    for (const int member : {3, 1}) {
        signIn(member);
        choose("D:\\EST\\DATA", true);
        EXPECT_EQ(folders.NetPath.toUpper(), member == 1 ? "D:\\EST\\DATA\\" : "C:\\EST\\DATA\\");
    }
    EXPECT_TRUE(members.NetWork);
    EXPECT_EQ(members.ChergeNum, 1); // has typed his code again
    EXPECT_EQ(members.ChergeTable.size(), 4);
}

TEST_F(DataServerTest, AServerThatHasLostItsMembersGetsThemBack)
{
    basBrisk::rememberMembers();
    File::remove("C:\\EST\\DATA\\Member.dt");
    members = {.LastNum = 1}; // The program has started anew.
    choose("C:\\EST\\DATA", true);
    EXPECT_EQ(members.ChergeTable.size(), 4) << "or the first to come would have all rights";
    EXPECT_EQ(members.ChergeRank, "A");
}

TEST_F(DataServerTest, WhoeverPutOffTheChoiceOfADiskSignsInThere)
{
    basBrisk::rememberMembers();
    members = {.LastNum = 1};
    folders.NetPath = folders.DataPath = "";
    choose("D:\\EST\\DATA", false);
    EXPECT_EQ(folders.NetPath, "C:\\EST\\DATA\\") << "He can go home.";
    EXPECT_EQ(members.ChergeNum, 1);
}

TEST_F(DataServerTest, AStationNeverBecomesTheServerWhileTheOfficesIsOnlyAway)
{
    const QString server = "D:\\EST\\DATA\\", own = "C:\\EST\\DATA\\";
    choose(server, true);
    ASSERT_EQ(folders.NetPath.toUpper(), server);
    signIn(3);
    basBrisk::rememberMembers();
    File::remove(own + "Moved.txt");
    const QScopedValueRollback<decltype(basBrisk::AskDataDisk)> dataDisk(basBrisk::AskDataDisk, [] {
        const auto window = std::make_shared<frmDataDisk>();
        window->show();
        window->cmdProgDrive.press();
    });
    for (const char *before : {"no data", "data", "a server with other members"}) {
        SCOPED_TRACE(before);
        QDir(home.path()).rename("drives/d", "off");
        if (before == QString("no data"))
            File::rename("C:\\EST\\DATA", "C:\\EST\\OLD");
        if (before == QString("a server with other members")) {
            File::replace(own + "Win.dt", "Quillon Data\r\n");
            File::replace(own + "Member.dt", "[担当]\r\n1,x,1,A\r\n[以上]\r\n");
        }
        const auto later = std::make_shared<frmDataDisk>();
        later->show();
        later->cmdLater.press();
        members = {.LastNum = 3};
        choose("C:\\EST", true);
        EXPECT_EQ(folders.DataPath.toUpper(), own);
        EXPECT_EQ(folders.NetPath.toUpper(), server);
        EXPECT_FALSE(members.NetWork);
        EXPECT_EQ(members.ChergeNum, 3);
        EXPECT_EQ(members.ChergeRank, "C");

        QDir(home.path()).rename("off", "drives/d");
        choose(server, false);
        EXPECT_EQ(folders.DataPath.toUpper(), server) << said.join('|').toStdString();
        EXPECT_TRUE(members.NetWork);
        EXPECT_EQ(members.ChergeNum, 3);
    }
}

TEST_F(DataServerTest, NothingIsFoundedWhereTheOfficesServerIsMissing)
{
    choose("D:\\EST\\DATA", true);
    const QString disk = home.path() + "/drives/d";
    ASSERT_TRUE(QFile::rename(disk, home.path() + "/off"));
    QDir().mkdir(disk); // the empty place where the share is mounted
    QFile::link(disk, home.path() + "/drives/n");
    said.clear();
    const auto start = std::make_shared<frmDataDisk>();
    start->show();
    start->cmdNow.press();
    for (const char *drive : {"d:", "n:"}) {
        start->drvDataDisk.setDrive(drive);
        start->cmdOk.press();
        EXPECT_TRUE(start->visible());
        InitialisePanel &initialise = the<frmUtility>().pnlFormatFrm;
        initialise.open();
        initialise.txtFormat.setText(drive + QString("\\NEW\\DATA"));
        initialise.cmdFormatOk.press();
    }
    EXPECT_EQ(said.filter("につながっていません。").size(), 4);
    EXPECT_TRUE(QDir(disk).isEmpty());
    start->cmdCancel.press();
    const QScopedValueRollback next(
        basBrisk::NextNumber,
        decltype(basBrisk::NextNumber)([](DocumentKind kind, int book) { return 10 * int(kind) + book; }));
    Folder::makeAll("C:\\EST\\data\\est");
    File::replace("C:\\EST\\data\\est\\Ni29.mit", "restored, and in no list yet");
    start->cmdProgDrive.press();
    EXPECT_EQ(folders.DataPath, "C:\\EST\\data\\");
    EXPECT_FALSE(basBrisk::isServerBack());
    EXPECT_EQ(basBrisk::oldCopies(folders.DataPath, DocumentKind::Bill, 5).firstNewNumber, 15);
    EXPECT_EQ(basBrisk::oldCopies(folders.DataPath, DocumentKind::Estimate, 1).firstNewNumber, 30);
    EXPECT_EQ(basBrisk::oldCopies("C:\\OTHER\\", DocumentKind::Bill, 5).firstNewNumber, 0);

    QFile::remove(home.path() + "/drives/n");
    QDir().rmdir(disk);
    ASSERT_TRUE(QFile::rename(home.path() + "/off", disk));
    EXPECT_TRUE(basBrisk::isServerBack());
    QString brought;
    const QScopedValueRollback keep(basBrisk::KeepForOffice,
                                    decltype(basBrisk::KeepForOffice)([&](const QString &folder, const QDateTime &) {
                                        brought += folder;
                                        return true;
                                    }));
    basBrisk::endLoneWork();
    EXPECT_EQ(brought, "") << "He still works there.";
    File::replace("C:\\EST\\data\\Pr1.dt", "prices that he has registered");
    choose("D:\\EST\\DATA", false);
    said.clear();
    for (int again = 0; again < 2; ++again)
        basBrisk::endLoneWork();
    EXPECT_EQ(said.filter("入れた単価は").size(), 1);
    EXPECT_EQ(brought, "C:\\EST\\data\\");
}

// An earlier version has made a data folder where the share was missing.
TEST_F(DataServerTest, AFolderThatStandsInForTheServerIsLeft)
{
    const QString folder = "D:\\EST\\DATA\\", settings = folder + "Win.dt";
    const QScopedValueRollback keep(
        basBrisk::KeepForOffice,
        decltype(basBrisk::KeepForOffice)([](const QString &, const QDateTime &) { return true; }));
    useDataFolder(folder);
    beginSettings(settings);
    for (const int areOthersThere : {Msg::yesPressed, Msg::noPressed}) {
        exSave(settings, "[控えのデータサーバ]", {folder});
        EXPECT_TRUE(basBrisk::isStandIn(folder));
        const QScopedValueRollback answer(
            msgBoxReply, decltype(msgBoxReply)([=](const QString &, int, const QString &) { return areOthersThere; }));
        basBrisk::leaveStandIn();
        EXPECT_FALSE(basBrisk::isStandIn(folder));
        EXPECT_EQ(Folder::exists(folder), areOthersThere == Msg::yesPressed);
    }
}

TEST_F(DataServerTest, PapersNameTheOfficesAccountAlsoWithoutIt)
{
    exSave(NameFileName(), "会社名", {"前の名前"}); // from before the office had a server
    exSave(NameFileName(), "請求書表紙内容", {"", "前の銀行"});
    choose("D:\\EST\\DATA", true);
    elsewhere([] { // while this station is running
        storeForOffice("会社名", {"青空建設"});
        storeForOffice("請求書表紙内容", {"", "青空銀行"});
        storeForOffice("消費税", {"80", "2"});
    });
    refreshOffice();
    basBrisk::rememberMembers();
    ASSERT_TRUE(QDir(home.path()).rename("drives/d", "off"));
    company = {.TaxRate = 100, .DosCompat = false}; // The program starts anew.
    const auto start = std::make_shared<frmDataDisk>();
    start->show();
    start->cmdProgDrive.press();
    basBrisk::lookForServer();
    loadServerSettings();
    QStringList contents;
    basEstimate::GetFaceContent(DocumentKind::Bill, 0, contents);
    EXPECT_EQ(contents.value(1), "青空銀行");
    EXPECT_EQ(company.CompanyData.value(0), "青空建設");
    EXPECT_EQ(company.TaxRate, 80);
    EXPECT_EQ(company.TaxRound, Rounding::Up);

    File::remove("C:\\EST\\DATA\\Moved.txt");
    basBrisk::ChergeReload();
    signIn(1);
    choose("C:\\EST\\DATA", true); // This computer takes the dead server's place.
    EXPECT_EQ(folders.NetPath.toUpper(), "C:\\EST\\DATA\\");
    EXPECT_TRUE(File::content(folders.NetPath + "Win.dt").contains(Sjis::encode(u"青空銀行")));
}

TEST_F(DataServerTest, AMemberKeepsHisSettingsAlsoWithoutTheServer)
{
    const QScopedValueRollback<Services> kept(services);
    choose("D:\\EST\\DATA", true);
    signIn(1);
    services.AutoSave = 25;
    EnvironSave();
    WorkSave("入力", {"2", "1"});
    basBrisk::rememberMembers();
    ASSERT_TRUE(QDir(home.path()).rename("drives/d", "off"));
    const auto start = std::make_shared<frmDataDisk>();
    start->show();
    start->cmdProgDrive.press();
    basBrisk::lookForServer();
    basBrisk::ChergeReload();
    signIn(1);
    ASSERT_FALSE(members.NetWork);
    services = {}; // The program starts anew.
    EnvironLoad();
    EXPECT_EQ(services.AutoSave, 25);
    QList<int> modes;
    WorkSave("入力", {"3", "1"});
    InputMode("入力", modes);
    EXPECT_EQ(modes.value(0), 3) << "What he sets meanwhile holds, too.";
}

TEST_F(DataServerTest, TheOfficesMembersSignInWhereOthersWereBeforeThem)
{
    choose("D:\\EST\\DATA", true);
    File::replace("C:\\EST\\DATA\\Win.dt", "Quillon Data\r\n");
    File::replace("C:\\EST\\DATA\\Member.dt", "[担当]\r\n1,x,1,A\r\n[以上]\r\n");
    QDir(home.path()).rename("drives/d", "off");
    members = {}; // The program starts anew.
    said.clear();
    const auto start = std::make_shared<frmDataDisk>();
    start->show();
    start->cmdProgDrive.press();
    basBrisk::ChergeReload();
    EXPECT_EQ(folders.DataPath.toUpper(), "C:\\EST\\DATA\\");
    EXPECT_EQ(folders.NetPath.toUpper(), "D:\\EST\\DATA\\");
    EXPECT_EQ(members.ChergeTable.size(), 4);
    EXPECT_TRUE(membersSignIn());
    EXPECT_EQ(said.join('|'), "") << "Only who has signed in may tell the office that its server has moved.";
}

TEST_F(DataServerTest, EverybodyLeavesAServerThatHisOwnStationHasBecome)
{
    File::copy("C:\\EST\\DATA\\Member.dt", "D:\\EST\\DATA\\Member.dt");
    File::copy("C:\\EST\\DATA\\Win.dt", "D:\\EST\\DATA\\Win.dt");
    signIn(3);
    choose("D:\\EST\\DATA", false);
    EXPECT_EQ(folders.NetPath.toUpper(), "D:\\EST\\DATA\\");
}

TEST_F(DataServerTest, FindsTheDataBelowTheChosenFolder)
{
    struct Case {
        QString typed, folder, answer;
    };
    signIn(1);
    for (const Case &c : {
             Case{"D:\\EST", "D:\\EST\\DATA\\", ""}, Case{"C:\\", "C:\\EST\\DATA\\", ""},
             Case{"D:\\EST\\DATA", "D:\\EST\\DATA\\", ""},
             Case{"D:\\nowhere", "D:\\EST\\DATA\\", "フォルダがありません"},
             Case{"D:\\EST\\DATA\\est\\", "D:\\EST\\DATA\\est\\", ""}, // a flat one
         }) {
        panel.open();
        panel.txtDataPath.setText(c.typed);
        said.clear();
        panel.cmdDiskOk.press();
        EXPECT_EQ(folders.DataPath.toUpper(), c.folder.toUpper());
        EXPECT_EQ(said.join('|'), c.answer);
    }
    EXPECT_EQ(folders.DiskState, Folders::Flat);
    EXPECT_EQ(folders.BilPath, folders.DataPath);
    EXPECT_FALSE(members.NetWork);
    EXPECT_EQ(folders.NetPath, "C:\\EST\\DATA\\");
}
