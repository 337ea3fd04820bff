#include "home.h"
#include "print.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/session/exit_backup.h"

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
    QScopedValueRollback<decltype(msgBoxReply)> answers{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said.push_back(text);
                                                            return Msg::okPressed;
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
        const QStringList names = Folder::list("C:\\BACK\\*");
        return {names.begin(), names.end()};
    }
    bool play()
    {
        said.clear();
        return ExitBackup().playBackup([this](const QString &text) { said.push_back(text); });
    }
};

}

TEST_F(ExitBackupTest, CopiesAllDataAndNeedsNoJournalThen)
{
    for (const char *file :
         {"est\\Mi1.mit", "est\\Pe1.mit", "est\\Pb7.mit", "est\\file.tmp", "bil\\Mb1.mit", "bil\\Pb1.mit",
          "site\\si1.mit", "custom\\cx1.mit", "custom\\Cust1.mit", "Pd1.mit", "Pr1.dt", "Fiorgn.mit", "Done.bat"})
        write(file);
    folders.BackupOn = true;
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

TEST_F(ExitBackupTest, OneFileThatFailedIsAFailure)
{
    for (const char *file : {"est\\Mi1.mit", "est\\Mi2.mit", "bil\\Mb1.mit", "Done.bat"})
        write(file);
    Folder::make("C:\\BACK\\Mi1.mit"); // in the way of the first, not of the last
    folders.BackupOn = true;
    EXPECT_FALSE(play());
    EXPECT_EQ(said.back(), "バックアップに失敗しました");
    EXPECT_TRUE(File::exists("C:\\EST\\DATA\\Done.bat"));
    EXPECT_THAT(copied(), UnorderedElementsAre("Mi2.mit", "Mb1.mit", "Object.mdb"));
}

TEST_F(ExitBackupTest, TheJournalNamesWhatChangedUntilItIsCopied)
{
    for (const char *file : {"est\\Mi1.mit", "est\\Mi2.mit", "est\\Mi3.mit"})
        write(file);
    Done("C:\\EST\\DATA\\est\\Mi1.mit");
    Done("C:\\EST\\DATA\\est\\gone.mit");
    Done("C:\\EST\\DATA\\est\\Mi2.mit");
    Folder::make("C:\\BACK\\Mi2.mit");
    EXPECT_FALSE(play());
    EXPECT_THAT(said, ElementsAre("バックアップ中", "バックアップは実行できませんでした"));
    EXPECT_TRUE(File::exists("C:\\EST\\DATA\\Did.bat"));
    EXPECT_TRUE(File::exists("C:\\EST\\DATA\\Done.bat"));

    Folder::remove("C:\\BACK\\Mi2.mit");
    Done("C:\\EST\\DATA\\est\\Mi3.mit");
    EXPECT_TRUE(play()); // first what was left, then the newer one
    EXPECT_THAT(copied(), UnorderedElementsAre("Mi1.mit", "Mi2.mit"));
    EXPECT_TRUE(ExitBackup().offered());
    EXPECT_TRUE(play());
    EXPECT_THAT(copied(), UnorderedElementsAre("Mi1.mit", "Mi2.mit", "Mi3.mit"));
    EXPECT_FALSE(ExitBackup().offered());
    EXPECT_FALSE(File::exists("C:\\EST\\DATA\\Did.bat"));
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

TEST_F(ExitBackupTest, AFailureKeepsWhatAnotherStationEnteredMeanwhile)
{
    write("est\\Mi1.mit");
    Done("C:\\EST\\DATA\\est\\Mi1.mit");
    Folder::make("C:\\BACK\\Mi1.mit");
    bool entered = false;
    const QScopedValueRollback<decltype(basBrisk::FileAccess)> otherStation(basBrisk::FileAccess, [&](auto) {
        if (!File::exists(journalPath()) && !std::exchange(entered, true))
            Done("C:\\EST\\DATA\\est\\Mi2.mit");
    });
    EXPECT_FALSE(play());
    EXPECT_EQ(File::content(journalPath()), "COPY ORG>est\\Mi2.mit BKU>\r\nCOPY ORG>est\\Mi1.mit BKU>\r\n");
}

TEST_F(ExitBackupTest, FoldersMayHaveBlanksInTheirNames)
{
    Folder::makeAll("C:\\MY DATA\\DATA\\est");
    useDataFolder("C:\\MY DATA\\DATA\\");
    folders.BackupFrom = folders.DataPath;
    File::replace("C:\\MY DATA\\DATA\\est\\Mi1.mit", "x");
    Done("C:\\MY DATA\\DATA\\est\\Mi1.mit");
    EXPECT_TRUE(play());
    EXPECT_THAT(copied(), ElementsAre("Mi1.mit"));
}

TEST_F(ExitBackupTest, IsOfferedWhenSetUpAndOnlyForItsOwnDisk)
{
    // clang-format off
    struct { const char *to; bool on, offered, asksAgain; } const cases[] = {
        {"", true, false, false}, {"C:\\BACK", false, false, false}, {"C:\\BACK", true, true, false},
        {"C:\\BACK*", true, true, true}, {"C:\\BACK*@", true, true, true}, {"C:\\BACK@*", true, true, true}, {"*@", true, false, true},
    };
    // clang-format on
    for (const auto &c : cases) {
        folders.BackupTo = c.to;
        folders.BackupOn = c.on;
        EXPECT_EQ(ExitBackup().offered(), c.offered) << c.to;
        EXPECT_EQ(ExitBackup().asksAgain(), c.asksAgain) << c.to;
    }
    write("est\\Mi1.mit");
    folders.BackupTo = "C:\\BACK";
    folders.BackupFrom = "D:\\DATA\\";
    EXPECT_FALSE(play());
    EXPECT_THAT(said, ElementsAre("バックアップするディスクが指定ディスクと違うためバックアップできません"));
    EXPECT_THAT(copied(), IsEmpty());
}
