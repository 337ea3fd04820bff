#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/members/member_file.h"
#include "shell/members/member_register.h"
#include "shell/members/moved_server.h"
#include "shell/members/office_day.h"
#include "shell/members/server_watch.h"

#include "elsewhere.h"
#include "home.h"
#include "office.h"
#include "print.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <QTimeZone>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace basQuillon;

namespace {

struct MembersTest : testing::Test {
    Home home;
    QStringList said;
    QScopedValueRollback<decltype(msgBoxReply)> answers{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said.append(text);
                                                            return Msg::okPressed;
                                                        }};

    void SetUp() override
    {
        Folder::makeAll("C:\\EST\\DATA");
        members = {};
        folders = {};
        basBrisk::ChergeReload(); // The station forgets the members of the test before.
        folders.NetPath = folders.DataPath = "C:\\EST\\DATA\\";
        basBrisk::ChergeReload();
    }
    void TearDown() override
    {
        basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
        members = {};
        folders = {};
    }

    std::string real(const char *name) const { return home.path().toStdString() + "/drives/c/EST/DATA/" + name; }
};

}

TEST(Scramble, ComesBackAndHides)
{
    for (const QString &code :
         {QString("1234"), QString("}a b~"), QString("%E3パスワード\t"), QString(200, 'x'), QString(" ")}) {
        const QString stored = ScrambleText(code, Scramble::Store);
        EXPECT_TRUE(std::ranges::all_of(stored, [](QChar c) { return c >= ' ' && c <= '~'; }));
        EXPECT_EQ(stored[0], '}');
        EXPECT_NE(stored.back(), ' ');
        EXPECT_EQ(ScrambleText(stored, Scramble::Read), code);
    }
    EXPECT_EQ(ScrambleText("", Scramble::Store), "");
    EXPECT_EQ(ScrambleText("clear", Scramble::Read), "clear");
    const QString same = ScrambleText("aaaa", Scramble::Store);
    EXPECT_EQ(same.size(), 9);
    EXPECT_NE(same[1], same[3]);
}

TEST_F(MembersTest, RightsFollowTheRank)
{
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(2, 1)), Access::Allowed); // no members yet
    add("田中", "A");
    add("TANAKA", "C");
    members.PermitTable[{2, 1}] = 5;
    members.PermitTable[{2, 2}] = 3;
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(2, 2)), Access::Allowed); // nobody signed in
    signIn(1);
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(9, 9, 9, 9)), Access::Allowed);
    signIn(2);
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(2, 1)), Access::Allowed);
    EXPECT_TRUE(said.isEmpty());
    EXPECT_EQ(ChergeProtect(Right::Path(2, 2)), Access::Refused);
    EXPECT_TRUE(said.isEmpty());
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(2, 2)), Access::Refused);
    EXPECT_EQ(said.join('|'), "使用者制限の為印刷は機能しません");

    EXPECT_EQ(ChergeProtect(), Access::Allowed); // no field has the focus
    members.ProtectPath = {2, 2};
    EXPECT_EQ(ChergeProtect(), Access::Refused);

    members.ChergeNum = 0, members.ChergeRank = "H"; // the visitor
    EXPECT_EQ(ChergeProtect(Right::Path(2, 1)), Access::Refused);
    members.PermitTable[{2, 1}] = 128;
    EXPECT_EQ(ChergeProtect(Right::Path(2, 1)), Access::Allowed);
}

TEST_F(MembersTest, EachFeatureIsGrantedForItself)
{
    QMap<QList<int>, QString> granted;
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features) {
            EXPECT_EQ(granted.value(feature.path), "") << qPrintable(feature.name) << " has the same path.";
            granted[feature.path] = feature.name;
        }
}

TEST_F(MembersTest, ANewFeatureIsForRankAOnly)
{
    add("田中", "A");
    add("山田", "B");
    signIn(2);
    EXPECT_EQ(ChergeProtect("計算", Right::Path(3, 7)), Access::Refused);
    ASSERT_EQ(said.size(), 2);
    EXPECT_TRUE(said[0].startsWith("Ａﾗﾝｸ以外のﾒﾝﾊﾞｰは使用者制限の再設定が必要です\r"));
    members.PermitTable.clear();
    basBrisk::ProtectLoad();
    EXPECT_EQ(members.PermitTable.value({3, 7}), 1);

    elsewhere([] {
        members.PermitTable[{4}] = 31;
        basBrisk::ProtectSave();
    });
    EXPECT_EQ(ChergeProtect("集計", Right::Path(4)), Access::Allowed);
    basBrisk::ProtectLoad();
    EXPECT_EQ(members.PermitTable.value({4}), 31);
}

TEST_F(MembersTest, AreFoundByNameAndNumber)
{
    add("tanaka", "A");
    add("Tanaka", "B");
    members.ChergeTable[1].Retired = "2024/05/01";
    EXPECT_EQ(MemberIndexByName("TANAKA"), 2);
    EXPECT_EQ(MemberIndex(1), 1);
    EXPECT_EQ(MemberIndex(7), 0);
    EXPECT_EQ(GetMemberCode(2), "1234");
    members.ChergeTable[2].Code = "clear";
    EXPECT_EQ(GetMemberCode(2), "clear");
    EXPECT_EQ(GetMemberCode(99), "");
}

TEST_F(MembersTest, SurviveTheWayToDisk)
{
    add("田中, \"太郎\"\\", "A");
    add("山田", "B");
    // A new field stands here too, and gets a value.
    auto &[number, name, code, rank, stamp, address, password, dateFormat, x, y, width, font, color, retired, ranks] =
        members.ChergeTable[1];
    stamp = "CST1.bmp", address = "a@example.jp", password = "geheim,", dateFormat = "yyyy/mm/dd";
    x = 0.25, y = 0.5, width = 0.75;
    font = {.name = "ＭＳ ゴシック", .size = 10.5, .italic = true, .color = 255, .ratio = 0.8};
    color = 0xFF00;
    ranks = "B2026/03/05 ";
    members.ChergeTable[2].Retired = "2024/05/01";
    members.PermitTable = {{{1}, 3}, {{2, 8, 1}, 31}};
    members.TimeOut = 20;
    const Membership before = members;
    basBrisk::ChergeSave();

    members = {};
    EXPECT_TRUE(basBrisk::ChergeReload());
    EXPECT_EQ(members.ChergeTable, before.ChergeTable);
    EXPECT_EQ(members.PermitTable, before.PermitTable);
    EXPECT_EQ(members.TimeOut, 20);
    EXPECT_EQ(members.ChergeMax, 1);
    EXPECT_TRUE(members.NetWork);
    folders.DataPath = "D:\\DATA\\";
    basBrisk::ChergeReload();
    EXPECT_FALSE(members.NetWork);

    struct stat file;
    ASSERT_EQ(::stat(real("Member.dt").c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0007, 0U);
    for (const char *typed : {"1234", "geheim"})
        EXPECT_FALSE(File::content("C:\\EST\\DATA\\Member.dt").contains(typed));
}

TEST_F(MembersTest, TwoStationsLoseNothing)
{
    add("田中", "A");
    add("山田", "B");
    basBrisk::ChergeSave();

    members.ChergeTable[1].Name = "田中一郎";
    members.PermitTable[{1}] = 3;
    add("ここ", "C");
    members.ChergeIndex = 3, members.ChergeNum = 3;
    elsewhere([] {
        members = {};
        basBrisk::ChergeReload();
        members.ChergeTable[2].Rank = "D";
        members.PermitTable[{2}] = 7;
        members.TimeOut = 45;
        add("あちら", "E");
        basBrisk::ChergeSave();
    });
    basBrisk::ChergeSave();
    members.ChergeTable.clear();
    basBrisk::ChergeReload();
    ASSERT_EQ(members.ChergeTable.size(), 5);
    EXPECT_EQ(members.ChergeTable[1].Name, "田中一郎");
    EXPECT_EQ(members.ChergeTable[2].Rank, "D");
    EXPECT_EQ(members.ChergeTable[3].Name, "あちら");
    EXPECT_EQ(members.ChergeTable[4].Name, "ここ");
    EXPECT_EQ(members.ChergeTable[4].Number, 4);
    EXPECT_EQ(members.ChergeNum, 4);
    EXPECT_EQ(members.PermitTable, (QMap<QList<int>, int>{{{1}, 3}, {{2}, 7}}));
    EXPECT_EQ(members.TimeOut, 45);
}

TEST_F(MembersTest, ANewSealDoesNotUndoANewRank)
{
    add("田中", "A");
    add("山田", "B");
    basBrisk::ChergeSave();
    elsewhere([] {
        members.ChergeTable[2].Rank = "E";
        basBrisk::ChergeSave();
    });
    members.ChergeTable[2].StampFile = "CST2.bmp";
    basBrisk::ChergeSave();
    basBrisk::ChergeReload();
    EXPECT_EQ(members.ChergeTable[2].Rank, "E");
    EXPECT_EQ(members.ChergeTable[2].StampFile, "CST2.bmp");
}

TEST_F(MembersTest, AllAreStoredAgainWhenTheirFileWasLost)
{
    add("田中", "A");
    add("山田", "B");
    basBrisk::ChergeSave();
    File::remove(folders.NetPath + "Member.dt");
    members.ChergeTable[2].StampFile = "CST2.bmp";
    basBrisk::ChergeSave();
    basBrisk::ChergeReload();
    ASSERT_EQ(members.ChergeMax, 2);
    EXPECT_EQ(members.ChergeTable[1].Name, "田中");
}

TEST_F(MembersTest, AStampKeepsTheRankOfItsDay)
{
    add("田中", "A");
    add("山田", "B");
    basBrisk::ChergeSave();
    QDate today(2026, 3, 5);
    const QScopedValueRollback<decltype(now)> clock(now, [&] { return QDateTime(today, {9, 0}); });
    for (const char *rank : {"D", "A"}) {
        members.ChergeTable[2].Rank = rank;
        basBrisk::ChergeSave();
        today = today.addDays(10);
    }
    members = {};
    basBrisk::ChergeReload();
    // clang-format off
    const struct { QDate day; const char *rank; } cases[] = {
        {{2026, 3, 4}, "B"}, {{2026, 3, 5}, "B"}, {{2026, 3, 6}, "D"}, {{2026, 3, 15}, "A"}, {{2026, 3, 16}, "A"},
    };
    // clang-format on
    for (const auto &c : cases)
        EXPECT_EQ(basBrisk::rankOn(2, c.day), c.rank) << c.day.day();
    EXPECT_EQ(basBrisk::rankOn(1, {2026, 3, 4}), "A");
    const QString stored = Sjis::decode(File::content("C:\\EST\\DATA\\Member.dt")).section("\r\n", 2, 2);
    EXPECT_EQ(stored.section(u',', 21, 21), "B2026/03/05 D2026/03/15 ") << "Older files have the ranks there.";
}

TEST_F(MembersTest, AStationWithoutTheirFileKeepsThemAndDoesNotStartAlone)
{
    add("田中", "A");
    basBrisk::ChergeSave();
    File::replace(folders.NetPath + "Win4.dt", "");
    File::remove(folders.NetPath + "Member.dt");
    EXPECT_FALSE(basBrisk::ChergeReload()) << "without members everybody would have all rights";
    EXPECT_TRUE(members.NetWork);
    EXPECT_EQ(members.ChergeMax, 1);

    members = {};
    EXPECT_EQ(basBrisk::whyNobodyCanSignIn(), "");
    members.LastNum = 1;
    EXPECT_TRUE(basBrisk::whyNobodyCanSignIn().contains("メンバーデータがありません"));
    EXPECT_EQ(basBrisk::numberForNewMember(), 5) << "the settings of the fourth are still there";
}

TEST_F(MembersTest, AllStationsLiveInTheServersDay)
{
    const QDateTime server = QDateTime::currentDateTime();
    QDateTime clock = server;
    const QScopedValueRollback<decltype(now)> own(now, [&] { return clock; });
    basBrisk::followServerClock();
    const QDate today = basBrisk::officeDay();
    for (const int days : {-9000, -1, 1, 30}) {
        clock = server.addDays(days);
        basBrisk::followServerClock();
        EXPECT_EQ(basBrisk::officeDay(), today) << days;
    }
    clock = server.toTimeZone(QTimeZone(0));
    basBrisk::followServerClock();
    EXPECT_EQ(basBrisk::officeDay(), today);
    EXPECT_TRUE(Folder::list(folders.NetPath + "Clock*").isEmpty());
}

TEST_F(MembersTest, NobodyWaitsForAServerThatHangs)
{
    add("田中", "A");
    basBrisk::ChergeSave();
    const pid_t program = ::getpid();
    const QScopedValueRollback<decltype(now)> slow(now, [&] { // The copy of the program that asks the server needs it.
        if (::getpid() != program)
            while (!File::exists("C:\\EST\\answers"))
                ::usleep(1000);
        return QDateTime::currentDateTime();
    });
    const auto hear = [] {
        while (basBrisk::hearServer().isAwaited)
            ::usleep(1000);
    };
    elsewhere([] {
        add("山田", "B");
        basBrisk::ChergeSave();
    });
    basBrisk::askServer();
    EXPECT_TRUE(basBrisk::hearServer().isAwaited);
    File::replace("C:\\EST\\answers", "");
    hear();
    EXPECT_EQ(members.ChergeMax, 2);

    basBrisk::askServer();
    add("佐藤", "C");
    basBrisk::ChergeSave(); // is newer than the answer
    hear();
    EXPECT_EQ(members.ChergeMax, 3);

    const auto alert = [] {
        basBrisk::askServer();
        basBrisk::ServerNews news{.isAwaited = true};
        while (news.isAwaited)
            ::usleep(1000), news = basBrisk::hearServer();
        return news.alert;
    };
    basBrisk::leaveSign(folders.NetPath, "N:\\DATA\\");
    EXPECT_TRUE(alert().contains("移動しました"));
    File::rename("C:\\EST\\DATA", "C:\\EST\\AWAY");
    EXPECT_TRUE(alert().contains("応答しません"));
    EXPECT_FALSE(members.Unreadable);
}

TEST_F(MembersTest, ADeadServerGetsItsSignWhenItIsBackAndNobodyWorksThere)
{
    const QString dead = "C:\\EST\\OLD\\", list = dead + "est\\File.mit";
    add("田中", "A");
    signIn(1);
    const QScopedValueRollback reply(
        msgBoxReply, decltype(msgBoxReply)([](const QString &, int, const QString &) { return Msg::yesPressed; }));
    const auto comesBack = [&](const QDateTime &lastChange) {
        File::replace("C:\\EST\\Name.dt", "");
        basBrisk::leaveIfDead(dead);
        Folder::makeAll(dead + "est");
        File::replace(list, "");
        const timespec times[] = {{lastChange.toSecsSinceEpoch(), 0}, {lastChange.toSecsSinceEpoch(), 0}};
        ::utimensat(AT_FDCWD, (home.path() + "/drives/c/EST/OLD/est/File.mit").toUtf8().constData(), times, 0);
        QStringList noted{"noted"};
        for (int tries = 0; tries < 5000 && !noted.isEmpty(); ++tries) {
            basBrisk::signDeadServer();
            ::usleep(1000);
            noted.clear();
            Exload("C:\\EST\\Name.dt", "前のデータサーバ", noted);
        }
        EXPECT_TRUE(noted.isEmpty());
        const QString target = basBrisk::movedTo(dead);
        basBrisk::removeSign(dead);
        File::remove(list);
        Folder::remove(dead + "est");
        Folder::remove(dead);
        return target;
    };
    EXPECT_EQ(comesBack(QDateTime::currentDateTime().addDays(-1)), folders.NetPath);
    EXPECT_EQ(comesBack(QDateTime::currentDateTime().addSecs(60)), "");
    folders.ProgPath = "C:\\EST\\";
    EXPECT_EQ(comesBack(QDateTime::currentDateTime().addDays(-1)), "") << "Each station has a C: of its own.";
}

TEST_F(MembersTest, OnlyOneStationRegistersTheFirst)
{
    basBrisk::ChergeReload();
    elsewhere([] {
        add("先", "A");
        basBrisk::ChergeSave();
    });
    add("後", "A");
    EXPECT_FALSE(basBrisk::ChergeSave());
    basBrisk::ChergeReload();
    ASSERT_EQ(members.ChergeMax, 1);
    EXPECT_EQ(members.ChergeTable[1].Name, "先");
}

TEST_F(MembersTest, ADamagedFileRefusesEverythingAndStays)
{
    add("田中", "A");
    basBrisk::ChergeSave();
    const QByteArray whole = File::content("C:\\EST\\DATA\\Member.dt"), half = whole.left(whole.size() / 2);
    File::replace("C:\\EST\\DATA\\Member.dt", half);

    int reported = 0;
    const QScopedValueRollback reporter(reportError, std::function([&](const Error &error, const Where &, int) {
                                            reported = error.number;
                                            return Answer::Next;
                                        }));
    basBrisk::ChergeSave();
    EXPECT_EQ(reported, 57);
    EXPECT_EQ(File::content("C:\\EST\\DATA\\Member.dt"), half);
    members = {};
    EXPECT_FALSE(basBrisk::ChergeReload());
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(1)), Access::Refused);
    basBrisk::ChergeSave();
    EXPECT_EQ(File::content("C:\\EST\\DATA\\Member.dt"), half);

    File::replace("C:\\EST\\DATA\\Member.dt", whole);
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(1)), Access::Refused); // Nobody has signed in yet.
    EXPECT_EQ(members.ChergeRank, "H");
    signIn(1);
    EXPECT_EQ(ChergeProtect("印刷", Right::Path(1)), Access::Allowed);

    File::replace("C:\\EST\\DATA\\Member.dt", Sjis::decode(whole).toUtf8());
    EXPECT_TRUE(basBrisk::ChergeReload()) << "An editor may change the code page.";
    EXPECT_EQ(members.ChergeTable.last().Name, "田中");

    File::replace("C:\\EST\\DATA\\Member.dt", "");
    EXPECT_FALSE(basBrisk::ChergeReload());
}

TEST_F(MembersTest, WhoeverIsAtWorkKeepsHisRightsWithoutTheServer)
{
    add("田中", "A");
    add("山田", "C");
    members.PermitTable = {{{1}, 7}, {{2}, 1}};
    basBrisk::ChergeSave();
    signIn(2);
    const auto expectOwnRights = [&] {
        EXPECT_TRUE(basBrisk::knowsMembers()) << "He signs in again.";
        EXPECT_EQ(ChergeProtect("印刷", Right::Path(1)), Access::Allowed);
        EXPECT_EQ(ChergeProtect("印刷", Right::Path(2)), Access::Refused);
        EXPECT_EQ(std::exchange(said, {}).join('|'), "使用者制限の為印刷は機能しません");
        EXPECT_TRUE(members.NetWork);
        EXPECT_EQ(members.ChergeIndex, 2);
    };
    File::rename("C:\\EST\\DATA", "C:\\EST\\OFF");
    expectOwnRights();
    File::rename("C:\\EST\\OFF", "C:\\EST\\DATA");
    expectOwnRights();
    File::replace("C:\\EST\\DATA\\Member.dt", "damaged");
    expectOwnRights();
}

TEST_F(MembersTest, AStationKeepsTheOfficesMembersWhereverItWorks)
{
    add("田中", "A");
    folders.ProgPath = "C:\\EST\\";
    folders.DataPath = "D:\\DATA\\"; // as a notebook always has
    basBrisk::ChergeSave();
    File::rename("C:\\EST\\DATA", "C:\\EST\\OFF");
    members = {}; // A visitor has started the program anew.
    EXPECT_TRUE(basBrisk::ChergeReload());
    EXPECT_EQ(members.ChergeMax, 1);
    EXPECT_TRUE(membersSignIn());
    File::rename("C:\\EST\\OFF", "C:\\EST\\DATA");

    basBrisk::ChergeReload();
    members.ChergeTable[1].Retired = "2024/05/01";
    basBrisk::ChergeSave();
    EXPECT_EQ(basBrisk::rememberedServer(), "") << "An office without members asks nobody.";
    EXPECT_FALSE(membersSignIn());
}

TEST_F(MembersTest, AnIgnoredFailureAsksOnceAndIsAFailure)
{
    int asked = 0;
    const QScopedValueRollback<decltype(reportError)> reporter(reportError, [&](auto &&...) {
        ++asked;
        return Answer::Next;
    });
    const auto write = [] {
        try {
            const OnError report{Answer::Report, {"test", "write"}};
            File file = File::output("C:\\GONE\\a.dt");
            file.printLine("1");
            file.printLine("2");
            file.close();
            return true;
        }
        catch (const Leave &) {
            return false;
        }
    };
    EXPECT_FALSE(write());
    EXPECT_EQ(asked, 1);

    add("田中", "A");
    folders.NetPath = "C:\\GONE\\";
    EXPECT_FALSE(basBrisk::ChergeSave());
    EXPECT_EQ(asked, 2);
}

TEST_F(MembersTest, StationsSeeEachOtherUntilTheyDie)
{
    add("田中", "A");
    add("山田", "B");
    basBrisk::ChergeSave();
    signIn(1);

    int there[2], here[2];
    ASSERT_EQ(::pipe(there) + ::pipe(here), 0);
    char answer = 0;
    const pid_t other = ::fork();
    if (other == 0) { // signs in under the same member, with an older program, and dies
        ::close(there[1]);
        (void)!::read(there[0], &answer, 1);
        App::major = 0;
        answer = basBrisk::ChergeEntry(basBrisk::Registration::SignIn) == basBrisk::OtherStations() ? '0' : '1';
        (void)!::write(here[1], &answer, 1);
        (void)!::read(there[0], &answer, 1);
        ::_exit(0);
    }
    EXPECT_EQ(basBrisk::ChergeEntry(basBrisk::Registration::SignIn), basBrisk::OtherStations());
    ASSERT_EQ(::write(there[1], "!", 1), 1);
    ASSERT_EQ(::read(here[0], &answer, 1), 1);
    EXPECT_EQ(answer, '1');
    EXPECT_EQ(basBrisk::ChergeEntry(basBrisk::Registration::SignIn),
              (basBrisk::OtherStations{.sameMember = true, .olderVersion = true}));
    EXPECT_TRUE(basBrisk::ChergeEntry(basBrisk::Registration::Ask, 1).sameMember);
    EXPECT_FALSE(basBrisk::ChergeEntry(basBrisk::Registration::Ask, 2).sameMember);
    EXPECT_EQ(basBrisk::signedInCount(), 2);

    ::close(there[1]);
    ::waitpid(other, nullptr, 0);
    EXPECT_EQ(basBrisk::ChergeEntry(basBrisk::Registration::SignIn), basBrisk::OtherStations());
    EXPECT_EQ(basBrisk::signedInCount(), 1);
    EXPECT_EQ(Folder::list("C:\\EST\\DATA\\Sign*.dt").size(), 1);
    basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
    EXPECT_EQ(Folder::list("C:\\EST\\DATA\\Sign*.dt").size(), 0);
}
