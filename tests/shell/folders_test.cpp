#include "shell/config/data_folder.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/backup_journal.h"
#include "shell/files/section_files.h"
#include "shell/session/exit_backup.h"

#include "platform/dialogs/dialogs.h"

#include "home.h"
#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

struct FoldersTest : testing::Test {
    Home home;
    QStringList told;
    QScopedValueRollback<decltype(msgBoxReply)> reply{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                          told.append(text);
                                                          return Msg::okPressed;
                                                      }};
    QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    QScopedValueRollback<Books> keptBooks{books};
    QScopedValueRollback<Membership> keptMembers{members};
    QScopedValueRollback<Company> keptCompany{company};
};

}

TEST_F(FoldersTest, SettingsFilesByBookAndMember)
{
    EXPECT_EQ(NameFileName(), "C:\\EST\\Name.dt");
    EXPECT_EQ(NameFileName(1), "C:\\EST\\NameN.dt");
    EXPECT_EQ(NameFileName(4), "C:\\EST\\NameQ.dt");
    EXPECT_EQ(books.BookMax, 4);
    EXPECT_EQ(books.BookTable[4].extension, "q.mit");
    EXPECT_EQ(books.BookTable[0].label, "通 常");

    company.DosCompat = false;
    EXPECT_EQ(WinFileName(), "C:\\EST\\Name.dt");
    folders.NetPath = "D:\\NET\\";
    EXPECT_EQ(WinFileName(), "D:\\NET\\Win.dt");
    EXPECT_EQ(MemberFileName(), "C:\\EST\\Name.dt");
    members.ChergeNum = 12;
    EXPECT_EQ(MemberFileName(), "C:\\EST\\Name.dt") << "He works in a folder of his own.";
    members.NetWork = true;
    EXPECT_EQ(MemberFileName(3), "D:\\NET\\Win12.dt");
    company.DosCompat = true;
    EXPECT_EQ(WinFileName(), "C:\\EST\\Name.dt");
}

TEST_F(FoldersTest, PathsAreTakenApart)
{
    // clang-format off
    struct { const char *path, *folder, *file, *title, *slashed, *trimmed; } const cases[] = {
        {"C:\\EST\\Name.x.dt", "C:\\EST\\", "Name.x.dt", "Name.x", "C:\\EST\\Name.x.dt\\", "C:\\EST\\Name.x.dt"},
        {"C:\\EST\\", "C:\\EST\\", "", "", "C:\\EST\\", "C:\\EST"}, {"C:\\", "C:\\", "", "", "C:\\", "C:\\"},
        {"C:a", "C:", "a", "a", "C:a\\", "C:a"}, {"", "", "", "", "", ""},
    };
    // clang-format on
    for (const auto &c : cases) {
        EXPECT_EQ(FolderPart(c.path), c.folder);
        EXPECT_EQ(FilePart(c.path), c.file);
        EXPECT_EQ(TitlePart(c.path), c.title);
        EXPECT_EQ(TrimPathSlash(c.path), c.slashed);
        EXPECT_EQ(TrimPathSlash(c.path, Slash::Remove), c.trimmed);
    }
    EXPECT_EQ(AddSlash("C:\\a  "), "C:\\a\\");
    EXPECT_EQ(TrimNull(QString("ab") + QChar(0) + 'c'), "ab");
}

TEST_F(FoldersTest, AFreshMachineGetsItsFolders)
{
    MakeProgramFolder();
    File::replace("C:\\EST\\Stamp.bmp", "new");
    EXPECT_EQ(EstDataDir("C:\\JOB\\2024\\"), "");
    EXPECT_EQ(Folder::folders("C:\\JOB\\2024\\Data\\*"), (QStringList{"bil", "custom", "est", "object", "site"}));
    EXPECT_EQ(Folder::list("C:\\JOB\\2024\\Data\\*"),
              (QStringList{"Custom.ini", "Object.ini", "Site.ini", "Stamp.bmp", "Urge.ini"}));
    EXPECT_EQ(dataExist("C:\\JOB\\2024\\DATA\\est\\file.mit"), "C");
    EXPECT_EQ(dataExist("C:\\JOB\\est\\file.mit"), "");
    EXPECT_EQ(FindOnDrive("bill.mit"), "C:\\JOB\\2024\\Data\\bil\\");

    File::replace("C:\\JOB\\2024\\Data\\Stamp.bmp", "the office's own");
    File::replace("C:\\JOB\\2024\\Data\\est\\file.mit", "list");
    EXPECT_EQ(EstDataDir("C:\\JOB\\2024\\DATA"), "");
    EXPECT_FALSE(Folder::exists("C:\\JOB\\2024\\DATA\\DATA"));
    EXPECT_EQ(File::content("C:\\JOB\\2024\\Data\\Stamp.bmp"), "the office's own");
    EXPECT_EQ(File::content("C:\\JOB\\2024\\Data\\est\\file.mit"), "list");

    File::remove("C:\\JOB\\2024\\Data\\object\\Object.mdb");
    Folder::remove("C:\\JOB\\2024\\Data\\object");
    EXPECT_EQ(NewObject("C:\\JOB\\2024\\Data\\"), 0);
    EXPECT_EQ(NewObject("C:\\GONE\\"), 1);
    EXPECT_FALSE(Folder::exists("C:\\GONE"));

    useDataFolder("C:\\JOB\\2024\\Data");
    EXPECT_EQ(folders.BilPath, "C:\\JOB\\2024\\Data\\bil\\");
}

TEST_F(FoldersTest, WhatLiesInTheDataFolderIsLookedForInTheNextOne)
{
    for (const char *folder : {"C:\\OLD", "C:\\NEW", "C:\\FULL"})
        Folder::makeAll(folder);
    for (const char *list : {"C:\\OLD\\Price.dt", "C:\\FULL\\Price.dt", "C:\\EST\\Price.dt"})
        File::replace(list, "x");
    // clang-format off
    struct { const char *data, *prices, *next, *pricesThen; } const cases[] = {
        {"Q:\\GONE\\", "q:\\gone\\", "C:\\NEW\\", "C:\\NEW\\"}, {"Q:\\GONE\\", "Q:\\GONE\\OWN\\", "C:\\NEW\\", "C:\\NEW\\OWN\\"},
        {"C:\\OLD\\", "C:\\OLD\\", "C:\\FULL\\", "C:\\FULL\\"}, {"C:\\OLD\\", "C:\\OLD\\", "C:\\NEW\\", "C:\\OLD\\"},
        {"Q:\\GONE\\", "C:\\EST\\", "C:\\FULL\\", "C:\\EST\\"},
    };
    // clang-format on
    for (const auto &c : cases)
        for (const bool putOff : {false, true}) {
            folders.DataPath = folders.BackupFrom = c.data;
            folders.PricePath = c.prices;
            if (putOff)
                folders.DataPath.clear();
            useDataFolder(c.next);
            EXPECT_EQ(folders.BackupFrom, c.next);
            EXPECT_EQ(folders.PricePath, c.pricesThen) << c.data << c.next << putOff;
        }
    File::remove("C:\\EST\\Price.dt");
    folders.PricePath = "C:\\EST\\";
    useDataFolder("C:\\FULL\\");
    EXPECT_EQ(folders.PricePath, "C:\\FULL\\") << "A new computer has no prices of its own.";
}

TEST_F(FoldersTest, SaysWhatIsWrongWithADataFolder)
{
    EXPECT_EQ(EstDataDir("Q:\\JOB"), "ディレクトリの作成");
    EXPECT_EQ(EstDataDir("C:\\a*b"), "ディレクトリの作成");
    EXPECT_EQ(told, QStringList{"ディスクがフォーマットされていない可能性があります."});
    EXPECT_EQ(EstDataDir("C:\\JOB"), "物件台帳または初期化ファイル(1)");
    MakeProgramFolder();
    File::remove("C:\\EST\\Urge.ini");
    EXPECT_EQ(EstDataDir("C:\\JOB"), "物件台帳または初期化ファイル(4)");
    EXPECT_FALSE(File::exists("C:\\JOB\\Data\\Site.ini"));
    MakeProgramFolder();
    Folder::make("C:\\JOB\\Data\\bil\\bill.mit");
    EXPECT_EQ(EstDataDir("C:\\JOB"), "請求書インデックスファイル");
}

TEST_F(FoldersTest, LedgerSectionsComeFromTheProgramFolder)
{
    Folder::makeAll("C:\\DATA");
    File::replace("C:\\EST\\Object.ini", "[A]\r\n1\r\n[B]\r\n2\r\n");
    QStringList values;
    EXPECT_EQ(DataInit("C:\\DATA\\", "Object.ini", "A", values), 0);
    EXPECT_EQ(File::content("C:\\DATA\\Object.ini"), File::content("C:\\EST\\Object.ini"));
    File::replace("C:\\DATA\\Object.ini", "[C]\r\n3\r\n");
    EXPECT_EQ(DataInit("C:\\DATA\\", "Object.ini", "B", values), 0);
    EXPECT_EQ(values, QStringList{"2"});
    EXPECT_EQ(DataInit("C:\\DATA\\", "Object.ini", "C", values), 0);
    EXPECT_EQ(DataInit("C:\\DATA\\", "Object.ini", "D", values, IfMissing::KeepQuiet), -1);
}

TEST_F(FoldersTest, TheJournalHoldsEachChangedFileOnce)
{
    Folder::makeAll("C:\\DATA\\est");
    folders.DataPath = "C:\\DATA\\";
    Done("C:\\DATA\\est\\Mi12.mit");
    EXPECT_FALSE(File::exists("C:\\DATA\\Done.bat"));

    folders.BackupFrom = "c:\\data\\";
    folders.BackupTo = "D:\\BACK\\";
    for (const char *path :
         {"C:\\DATA\\est\\Mi12.mit", "C:\\OTHER\\x.mit", "c:\\data\\EST\\mi12.MIT", "C:\\DATA\\Mi12.mit"})
        Done(path);
    EXPECT_EQ(File::content("C:\\DATA\\Done.bat"), "COPY ORG>est\\Mi12.mit BKU>\r\nCOPY ORG>Mi12.mit BKU>\r\n");
}

TEST_F(FoldersTest, TheBackupCopiesWhatTheJournalNames)
{
    Folder::makeAll("C:\\OUR DATA\\price lists");
    Folder::makeAll("C:\\BACK");
    folders.DataPath = folders.BackupFrom = "C:\\OUR DATA\\";
    folders.BackupTo = "C:\\BACK";
    for (const char *name : {"price lists\\Price.dt", "Mi1.mit"}) {
        File::replace(folders.DataPath + name, name);
        Done(folders.DataPath + name);
    }
    QStringList said;
    EXPECT_TRUE(ExitBackup().playBackup([&](const QString &text) { said.append(text); }));
    EXPECT_EQ(said, (QStringList{"バックアップ中", "バックアップ終了しました"}));
    EXPECT_EQ(Folder::list("C:\\BACK\\*"), (QStringList{"Contents.dt", "Mi1.mit", "Price.dt"}));
    EXPECT_EQ(Folder::list("C:\\OUR DATA\\*.mit"), QStringList("Mi1.mit"));
    EXPECT_FALSE(File::exists(journalPath()));
}
