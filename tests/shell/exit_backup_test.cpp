#include "home.h"
#include "print.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/system/station_mark.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/files/backup_table.h"
#include "shell/files/station_mark.h"
#include "shell/session/exit_backup.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <QScopedValueRollback>

using namespace basQuillon;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

struct ExitBackupTest : testing::Test {
    Home home;
    std::vector<QString> said;
    bool isYes = false;
    QScopedValueRollback<decltype(msgBoxReply)> answers{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said.push_back(text);
                                                            return isYes ? Msg::yesPressed : Msg::okPressed;
                                                        }};

    void SetUp() override
    {
        folders = {.ProgPath = "C:\\EST\\"};
        MakeProgramFolder();
        EXPECT_EQ(EstDataDir("C:\\EST\\DATA\\"), "");
        useDataFolder("C:\\EST\\DATA\\");
        Folder::makeAll("C:\\BACK");
        folders.BackupFrom = "c:\\est\\data\\";
        folders.BackupTo = "C:\\BACK";
    }
    void TearDown() override { folders = {}; }

    static void write(const QString &path) { File::replace("C:\\EST\\DATA\\" + path, path.toUtf8()); }
    static std::vector<QString> copied()
    {
        QStringList names = Folder::list("C:\\BACK\\*");
        for (const char *always : {"Contents.dt", "File.MIT", "Bill.MIT"})
            names.removeAll(always);
        return {names.begin(), names.end()};
    }
    static void enter(const QString &line) { File::appendLine(journalPath(), line); }
    static QByteArray inBackup(const QString &name) { return File::content("C:\\BACK\\" + name); }
    bool play()
    {
        said.clear();
        return ExitBackup().playBackup([this](const QString &text) {
            if (!text.contains('/')) // how far it has come
                said.push_back(text);
        });
    }
};

}

TEST_F(ExitBackupTest, CopiesAllDataAndNeedsNoJournalThen)
{
    for (const char *file :
         {"est\\Mi1.mit", "est\\Pe1.mit", "est\\Pb7.mit", "est\\file.tmp", "bil\\Mb1.mit", "bil\\Pb1.mit",
          "site\\si1.mit", "custom\\cx1.mit", "custom\\Cust1.mit", "Pd1.mit", "Pr1.dt", "Fiorgn.mit", "Done.bat"})
        write(file);
    folders.PricePath = folders.DataPath;
    EXPECT_TRUE(play());
    EXPECT_THAT(said, ElementsAre("バックアップ中", "バックアップ終了しました"));
    EXPECT_THAT(copied(),
                UnorderedElementsAre("Mi1.mit", "Pe1.mit", "Pb7.mit", "Mb1.mit", "Pb1.mit", "si1.mit", "cx1.mit",
                                     "Cust1.mit", "Pd1.mit", "Pr1.dt", "Fiorgn.mit", "Object.mdb"));
    EXPECT_FALSE(File::exists("C:\\EST\\DATA\\Done.bat"));

    File::remove("C:\\BACK\\Pr1.dt");
    folders.BackupTo = "C:\\BACK*@";
    EXPECT_TRUE(play());
    EXPECT_FALSE(File::exists("C:\\BACK\\Pr1.dt"));
}

TEST_F(ExitBackupTest, WhoWorksAloneHasThePriceListAndTheDictionaryInIt)
{
    for (const char *file : {"Price.dt", "Pr3.dt", "Dic1.dt"})
        File::replace(folders.ProgPath + file, file);
    write("Price.dt"); // left from the time when the list lay there
    EXPECT_TRUE(play());
    EXPECT_THAT(copied(), UnorderedElementsAre("Price.dt", "Pr3.dt", nameOfStation("Dic1.dt"), "Object.mdb"));
    EXPECT_EQ(inBackup("Price.dt"), "Price.dt");
}

TEST_F(ExitBackupTest, WhatIsMissingIsOfferedUntilItIsThere)
{
    for (const char *file : {"est\\Mi1.mit", "est\\Mi2.mit", "bil\\Mb1.mit"})
        write(file);
    Folder::make("C:\\BACK\\Mi1.mit"); // in the way of the first, not of the last
    EXPECT_FALSE(play());
    EXPECT_EQ(said.back(), "バックアップは実行できませんでした");
    EXPECT_THAT(copied(), UnorderedElementsAre("Mi2.mit", "Mb1.mit", "Object.mdb"));

    Folder::remove("C:\\BACK\\Mi1.mit");
    File::rename("C:\\BACK", "C:\\AWAY");
    write("est\\Mi3.mit"); // another station did, without a word in the journal
    EXPECT_EQ(ExitBackup().lacking(), "バックアップにないもの : 見積書1、見積書3");
    EXPECT_FALSE(play());
    File::rename("C:\\AWAY", "C:\\BACK");
    EXPECT_TRUE(ExitBackup().offered());
    EXPECT_TRUE(play());
    EXPECT_THAT(copied(), UnorderedElementsAre("Mi1.mit", "Mi2.mit", "Mi3.mit", "Mb1.mit", "Object.mdb"));
    EXPECT_FALSE(ExitBackup().offered());

    File::remove("C:\\BACK\\Mb1.mit"); // nobody knows yet
    File::replace("C:\\EST\\DATA\\est\\Mi2.mit", "newer");
    EXPECT_TRUE(play());
    EXPECT_EQ(inBackup("Mi2.mit"), "newer");
    EXPECT_TRUE(File::exists("C:\\BACK\\Mb1.mit"));
}

// An older version has filled the folder, and left no list.
TEST_F(ExitBackupTest, TheBetterCopyIsNeverLost)
{
    const QScopedValueRollback readable(isReadableDocument, {[](const QByteArray &file) { return file != "half"; }});
    const std::filesystem::path there = home.path().toStdString() + "/drives/c/BACK";
    for (const char *name : {"Mi1.mit", "Mi2.mit"}) {
        File::replace(QString("C:\\BACK\\") + name, "old");
        std::filesystem::last_write_time(there / name,
                                         std::filesystem::file_time_type::clock::now() - std::chrono::days(3));
    }
    File::replace("C:\\EST\\DATA\\est\\Mi1.mit", "new");
    File::replace("C:\\EST\\DATA\\est\\Mi2.mit", "half");
    EXPECT_TRUE(play());
    EXPECT_TRUE(std::ranges::any_of(said, [](const QString &text) { return text.contains("見積書2"); }));
    EXPECT_EQ(inBackup("Mi1.mit") + inBackup("MI1.BAK") + inBackup("Mi2.mit"), "newoldold");
    EXPECT_FALSE(ExitBackup().offered());
    folders.BackupOn = true;
    EXPECT_TRUE(play());
    EXPECT_EQ(inBackup("MI1.BAK") + inBackup("Mi2.mit"), "oldold");
}

TEST_F(ExitBackupTest, ATargetThatWasEmptiedOrPulledOutIsNoBackup)
{
    write("est\\Mi1.mit");
    EXPECT_TRUE(play());
    EXPECT_FALSE(ExitBackup().offered());
    File::rename("C:\\BACK", "C:\\AWAY");
    EXPECT_TRUE(ExitBackup().offered());
    Folder::make("C:\\BACK");
    EXPECT_TRUE(ExitBackup().lacking(1).startsWith("バックアップにないもの : 見積書1"));
    EXPECT_FALSE(play()) << "The disk is not connected, and this is the place where it belongs.";
    EXPECT_TRUE(said[1].contains("が空になっています。")) << said[1].toStdString();
    EXPECT_THAT(Folder::list("C:\\BACK\\*"), IsEmpty());
    isYes = true;
    EXPECT_TRUE(play());
    EXPECT_EQ(inBackup("Mi1.mit"), "est\\Mi1.mit");
}

TEST_F(ExitBackupTest, DocumentsOfOneMomentThatChangePlacesAreBothCopied)
{
    const auto moment = std::filesystem::file_time_type::clock::now();
    for (const char *file : {"Mi1.mit", "Mi2.mit"}) {
        write(QString("est\\") + file);
        std::filesystem::last_write_time((home.path() + "/drives/c/EST/DATA/est/" + file).toStdString(), moment);
    }
    EXPECT_TRUE(play());
    EXPECT_FALSE(ExitBackup().offered());
    File::rename("C:\\EST\\DATA\\est\\Mi1.mit", "C:\\EST\\DATA\\est\\other");
    File::rename("C:\\EST\\DATA\\est\\Mi2.mit", "C:\\EST\\DATA\\est\\Mi1.mit");
    File::rename("C:\\EST\\DATA\\est\\other", "C:\\EST\\DATA\\est\\Mi2.mit");
    EXPECT_TRUE(ExitBackup().offered());
    EXPECT_TRUE(play());
    EXPECT_EQ(inBackup("Mi1.mit") + inBackup("Mi2.mit"), "est\\Mi2.mitest\\Mi1.mit");
}

TEST_F(ExitBackupTest, APriceListOnAShareThatIsAwayIsNeitherCopiedNorDeleted)
{
    folders.PricePath = "C:\\SHARE\\";
    Folder::makeAll(folders.PricePath);
    File::replace("C:\\SHARE\\Price.dt", "prices");
    EXPECT_TRUE(play());
    File::rename("C:\\SHARE", "C:\\AWAY");
    write("est\\Mi1.mit");
    ExitBackup backup;
    EXPECT_FALSE(backup.playBackup([](const QString &) {}));
    EXPECT_TRUE(backup.failure().contains("単価表は写していません")) << backup.failure().toStdString();
    EXPECT_EQ(inBackup("Mi1.mit"), "est\\Mi1.mit");
    BackupStore store;
    ASSERT_TRUE(store.open());
    EXPECT_FALSE(store.wasDeleted("Price.dt"));
    File::rename("C:\\AWAY", "C:\\SHARE");
    File::replace("C:\\SHARE\\Price.dt", "newer");
    EXPECT_TRUE(play());
    EXPECT_EQ(inBackup("Price.dt"), "newer");
}

TEST_F(ExitBackupTest, AStationIsAnotherOneOnlyOnAnotherComputer)
{
    QStringList cards{"02:00:01", "02:00:02"};
    const QScopedValueRollback computer(networkCards, {[&] { return cards; }});
    File::replace("C:\\EST\\Backup.dt", "It has made backups before it kept a mark.");
    const QString mark = stationMark();
    EXPECT_EQ(mark, formerMark("C:\\EST\\"));
    for (const QStringList &present : {QStringList(), {"02:00:02", "02:00:03"}}) {
        cards = present;
        EXPECT_EQ(stationMark(), mark);
    }
    File::replace("C:\\EST\\DATA\\Copied" + mark + ".dt", "another list");
    File::rename("C:\\EST\\Station.dt", "C:\\EST\\Kept.dt");
    EXPECT_NE(stationMark(), mark) << "Another copy of its disk has that one.";
    File::replace("C:\\EST\\Station.dt", File::content("C:\\EST\\Kept.dt"));
    cards = {"02:00:04"}; // the copy of its disk
    const QString other = stationMark();
    EXPECT_NE(other, mark);
    EXPECT_EQ(stationMark(), other);
}

// It relies on the others, whose targets it cannot see.
TEST_F(ExitBackupTest, AStationWithoutATargetSaysWhatNoBackupHas)
{
    write("est\\Mi6.mit");
    write("bil\\Mb9.mit");
    const auto elsewhere = [&](const QString &station, const QString &target) {
        Folder::makeAll(station);
        folders.ProgPath = station;
        folders.BackupTo = target;
        return ExitBackup().lacking();
    };
    EXPECT_EQ(elsewhere("C:\\C\\", ""), "バックアップは設定されていません");
    elsewhere("C:\\A\\", "C:\\BACK");
    EXPECT_TRUE(play());
    const QString all = "見積書と請求書は、ほかのパソコンのバックアップにあります";
    EXPECT_EQ(elsewhere("C:\\C\\", ""), all);
    File::replace("C:\\EST\\DATA\\est\\Mi6.mit", "newer");
    write("est\\Ni7.mit");
    EXPECT_EQ(elsewhere("C:\\C\\", ""), "バックアップにないもの : 見積書6、見積書7(2)");
    EXPECT_FALSE(ExitBackup().offered());
    elsewhere("C:\\B\\", "C:\\BACK\\second");
    Folder::makeAll("C:\\BACK\\second");
    EXPECT_TRUE(play());
    EXPECT_EQ(elsewhere("C:\\C\\", ""), all);
    for (const QString &note : Folder::list(folders.DataPath + "Copied*"))
        std::filesystem::last_write_time((home.path() + "/drives/c/EST/DATA/" + note).toStdString(),
                                         std::filesystem::file_time_type::clock::now() - std::chrono::days(60));
    EXPECT_EQ(elsewhere("C:\\C\\", ""), "バックアップは設定されていません") << "the others are no more";
}

// One of them leaves the price list out.
TEST_F(ExitBackupTest, WhatOneStationLeavesOutWasNotDeleted)
{
    write("Price.dt");
    folders.PricePath = folders.DataPath;
    EXPECT_TRUE(play());
    folders.BackupTo = "C:\\BACK@";
    EXPECT_TRUE(play());
    BackupStore backup;
    ASSERT_TRUE(backup.open());
    EXPECT_FALSE(backup.wasDeleted("Price.dt"));
}

TEST_F(ExitBackupTest, ADataFolderThatIsAwayIsNotBackedUp)
{
    const QScopedValueRollback reporter(reportError,
                                        std::function([](const Error &, const Where &, int) { return Answer::Next; }));
    useDataFolder("C:\\EST\\AWAY\\");
    folders.BackupFrom = folders.DataPath;
    for (const bool all : {true, false}) {
        folders.BackupOn = all;
        EXPECT_FALSE(play()) << all;
    }
}

TEST_F(ExitBackupTest, TheJournalOfOtherStationsCannotLeadOutOfTheData)
{
    Folder::makeAll("C:\\HOME");
    for (const char *file : {"C:\\HOME\\key", "C:\\EST\\DATA\\Pr own.dt", "C:\\EST\\DATA\\x"})
        File::replace(file, "x");
    enter("COPY ORG>Pr own.dt BKU>");
    File::replace("C:\\EST\\DATA\\Did.bat", "COPY ORG>Se9.mit BKU>\r\n");
    for (const char *line : {"COPY C:\\HOME\\key ORG>", "COPY ORG>x C:\\HOME", "COPY ORG>..\\..\\HOME\\key BKU>",
                             "COPY C:\\HOME\\key BKU>", "COPY ORG>\\..\\x BKU>", "COPY ORG>x BKU>..\\HOME"})
        enter(line);
    EXPECT_TRUE(play());
    EXPECT_THAT(copied(), UnorderedElementsAre("Pr own.dt", "Object.mdb"));
    EXPECT_THAT(Folder::list("C:\\HOME\\*"), ElementsAre("key"));
    EXPECT_TRUE(said[1].contains("COPY C:\\HOME\\key ORG>"));
    EXPECT_FALSE(File::exists("C:\\EST\\DATA\\Did.bat"));
}

TEST_F(ExitBackupTest, WhatAnotherStationEntersMeanwhileStaysInTheJournal)
{
    enter("COPY ORG>est\\Mi1.mit BKU>");
    const auto journal = BackupJournal::read();
    enter("COPY ORG>est\\Mi2.mit BKU>");
    journal.remove();
    EXPECT_TRUE(File::exists(journalPath()));
    BackupJournal::read().remove();
    EXPECT_FALSE(File::exists(journalPath()));
}

TEST_F(ExitBackupTest, ATargetBelongsToOneDataFolder)
{
    write("est\\Mi1.mit");
    EXPECT_TRUE(play());
    Folder::makeAll("C:\\NEW\\EST\\DATA\\est"); // the branch begins as a copy
    for (const char *file : {"EST\\Backup.dt", "EST\\DATA\\Backups.dt", "EST\\DATA\\est\\Mi1.mit"})
        File::copy(QString("C:\\") + file, QString("C:\\NEW\\") + file);
    write("est\\Mi7.mit");
    EXPECT_TRUE(play());

    folders.ProgPath = "C:\\NEW\\EST\\";
    useDataFolder("C:\\NEW\\EST\\DATA\\"); // What is backed up follows.
    File::replace("C:\\NEW\\EST\\DATA\\est\\Mi7.mit", "the branch's");
    EXPECT_FALSE(play());
    EXPECT_TRUE(said.back().contains("別のデータフォルダ"));
    EXPECT_EQ(inBackup("Mi7.mit"), "est\\Mi7.mit");
}

TEST_F(ExitBackupTest, IsOfferedWhenSetUpAndOnlyForItsOwnDisk)
{
    // clang-format off
    struct { const char *to; bool offered, asksAgain; } const cases[] = {
        {"", false, false}, {"C:\\BACK", true, false}, {"C:\\BACK*", true, true},
        {"C:\\BACK*@", true, true}, {"C:\\BACK@*", true, true}, {"*@", false, true},
    };
    // clang-format on
    for (const auto &c : cases) {
        folders.BackupTo = c.to;
        EXPECT_EQ(ExitBackup().offered(), c.offered) << c.to;
        EXPECT_EQ(ExitBackup().asksAgain(), c.asksAgain) << c.to;
    }
    write("est\\Mi1.mit");
    folders.BackupTo = "C:\\BACK";
    folders.BackupFrom = "D:\\DATA\\";
    EXPECT_FALSE(play());
    EXPECT_THAT(said, ElementsAre("バックアップは実行できませんでした",
                                  "バックアップするディスクが指定ディスクと違うためバックアップできません"));
    EXPECT_THAT(copied(), IsEmpty());
}
