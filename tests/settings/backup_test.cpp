#include "station.h"

#include "settings/exchange/restore.h"

#include "shell/session/exit_backup.h"

#include "driver.h"
#include "servers.h"

namespace {

const QString restored = "復元終了しました。\r一覧で索引再編成を実行して下さい。";
const QString failed = "復元は失敗しました。";
const QStringList dataFiles{"est\\Mi1.mit",  "est\\Mi12.mit",   "est\\Ri3.mit",      "est\\Pe4.mit",
                            "bil\\Mb1.mit",  "bil\\Qb2.mit",    "site\\Si1.mit",     "site\\Or1.mit",
                            "site\\Pa1.mit", "custom\\Cx7.mit", "custom\\Cust1.mit", "object\\Object.mdb",
                            "Fiorgn.mit",    "Fborgn.mit",      "Price.dt",          "Pr3.dt",
                            "est\\Mi5.fc",   "est\\Mi5.dt",     "bil\\Rb6.fc",       "bil\\Rb6.dt"};

void writeData(const QString &state)
{
    for (const QString &file : dataFiles)
        File::replace(folders.DataPath + file, (state + file).toUtf8());
}

QStringList filesThatAre(const QString &state)
{
    QStringList found;
    for (const QString &file : dataFiles)
        if (File::exists(folders.DataPath + file) && File::content(folders.DataPath + file) == (state + file).toUtf8())
            found.append(file);
    return found;
}

void backUpAndDamage()
{
    folders.PricePath = folders.DataPath;
    writeData("sound");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    writeData("damaged");
}

struct BackupTest : StationTest {
    frmUtility &window = the<frmUtility>();
    BackupPanel &panel = window.pnlBackUpFrm;

    void setTarget(const QString &place)
    {
        panel.close();
        panel.open();
        panel.txtBackUpPath[0].setText(place);
        press(window, "Return");
    }
    QString restore(const QString &entry, const QString &number = {})
    {
        panel.open();
        press(window, "Alt+R");
        panel.lstReverce.setSelected(int(Restore::categories().indexOf(entry)) + 1, true);
        panel.txtRevNumber.setText(number);
        press(window, "Return");
        return said.last();
    }
};

TEST_F(BackupTest, OnlyATargetThatWillWorkIsStored)
{
    for (const auto &[typed, refusal] : {std::pair{"backup", "バックアップ先の絶対パスを入力してください"},
                                         {"C:\\My Backup", "バックアップ先のディレクトリは指定できません"},
                                         {"Q:\\Backup", "バックアップ先のディレクトリは指定できません"},
                                         {"C:\\EST\\Name.dt\\Backup", "ディレクトリが作れません"},
                                         {"FTP://host", "FTPの設定をしてください。"}}) {
        setTarget(typed);
        EXPECT_EQ(said.last(), refusal);
        EXPECT_EQ(folders.BackupTo, "");
    }
    services.FtpUser = services.FtpPassword = "office";
    click(panel.chkBackupMsg);
    panel.txtBackUpPath[0].setText("ftp://office@host/in/");
    panel.txtBackUpPath[1].setText("C:\\EST\\DATA");
    press(window, "Return");
    panel.open();
    press(window, "Return");
    EXPECT_EQ(folders.BackupTo, "ftp://office@host/in\\*");
    EXPECT_EQ(folders.BackupFrom, folders.DataPath);
}

TEST_F(BackupTest, EverythingComesBackFromAFolder)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    for (const char *file : {"site\\Si1.mit", "site\\Or1.mit", "site\\Pa1.mit"})
        File::remove(folders.DataPath + file);
    Folder::remove(folders.SitePath);
    EXPECT_EQ(restore("すべて", "12"), restored);
    EXPECT_EQ(filesThatAre("sound"), dataFiles);
}

TEST_F(BackupTest, DocumentsOfTheOldFolderComeBackToIt)
{
    setTarget("C:\\Backup");
    const QStringList moved{folders.DataPath + "OldEST\\NI5.mit", folders.DataPath + "OldBIL\\MB5.mit",
                            folders.DataPath + "OldEST\\MI7.fc", folders.DataPath + "OldEST\\MI7.dt"};
    for (const QString &file : moved) {
        Folder::makeAll(file.section(u'\\', 0, -2));
        File::replace(file, "sound");
    }
    backUpAndDamage();
    for (const QString &file : moved)
        File::replace(file, "damaged");
    EXPECT_EQ(restore("すべて"), restored);
    for (const QString &file : moved)
        EXPECT_EQ(File::content(file), "sound");
    EXPECT_FALSE(File::exists(folders.EstPath + "NI5.mit"));
}

TEST_F(BackupTest, ANumberBringsItsFileOrFails)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    EXPECT_EQ(restore("見積書", "12"), restored);
    EXPECT_EQ(restore("単価表", "3"), restored);
    EXPECT_EQ(restore("顧客台帳", "7"), restored);
    EXPECT_EQ(restore("見積書(2)"), restored);
    EXPECT_EQ(restore("見積書", "13"), failed);
    EXPECT_EQ(restore("見積書", "[1"), failed);
    EXPECT_EQ(restore("顧客台帳", "8"), failed);
    EXPECT_EQ(restore("辞書"), failed);
    EXPECT_EQ(filesThatAre("sound"), QStringList({"est\\Mi12.mit", "custom\\Cx7.mit", "Pr3.dt"}));
}

TEST_F(BackupTest, AnOlderPairComesBackWholeAndIsWhatOpens)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    File::replace(folders.EstPath + "Mi5.mit", "later");
    EXPECT_EQ(restore("見積書", "5"), restored);
    EXPECT_EQ(filesThatAre("sound"), QStringList({"est\\Mi5.fc", "est\\Mi5.dt"}));
    EXPECT_FALSE(File::exists(folders.EstPath + "Mi5.mit"));
    EXPECT_EQ(File::content(folders.EstPath + "Mi5.DEL"), "later");

    File::replace("C:\\Backup\\Mi5.mit", "converted");
    EXPECT_EQ(restore("見積書", "5"), restored);
    EXPECT_EQ(File::content(folders.EstPath + "Mi5.mit"), "converted");
}

TEST_F(BackupTest, AFileThatStaysBrokenIsAFailure)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    File::setReadOnly(folders.EstPath + "Mi1.mit", true);
    EXPECT_EQ(restore("すべて"), failed);
    EXPECT_EQ(filesThatAre("sound"), QStringList({"est\\Mi12.mit", "est\\Mi5.fc", "est\\Mi5.dt"}));
    folders.BackupTo = "C:\\Gone\\";
    EXPECT_EQ(restore("見積書(2)"), failed);
}

TEST_F(BackupTest, ADocumentThatStaysOpenEndsTheRestore)
{
    struct Stubborn : Form, ClosingWindow {
        Stubborn() : Form("Stubborn", "", 100, 100) {}
        Closes closes() const override { return Closes::WithDocuments; }
        void onUnload(bool &cancel) override { cancel = stays; }
        bool stays = true;
    };
    setTarget("C:\\Backup");
    backUpAndDamage();
    const auto document = std::make_shared<Stubborn>();
    document->show();
    window.show();
    EXPECT_NE(restore("すべて"), restored);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles);
    document->stays = false;
    document->unload();
}

struct FtpBackupTest : Ftp {
    QScopedValueRollback<Folders> keptFolders{folders};
    QScopedValueRollback<Services> keptServices{services};

    void SetUp() override
    {
        Ftp::SetUp();
        folders.ProgPath = "C:\\EST\\";
        MakeProgramFolder();
        ASSERT_EQ(EstDataDir(folders.ProgPath), "");
        useDataFolder("C:\\EST\\DATA\\");
        folders.BackupFrom = folders.DataPath;
        folders.BackupTo = address() + '\\';
        folders.BackupOn = true;
        services.FtpUser = "anonymous";
        services.FtpPassword = "office";
        backUpAndDamage();
    }
};

TEST_F(FtpBackupTest, EverythingComesBackAndTheOldFilesAreKept)
{
    EXPECT_EQ(Restore().everything(), Result::Done);
    EXPECT_EQ(filesThatAre("sound"), dataFiles);
    EXPECT_EQ(File::content(folders.EstPath + "Mi1.DEL"), "damagedest\\Mi1.mit");
    EXPECT_EQ(File::content(folders.EstPath + "Mi5.dt.DEL"), "damagedest\\Mi5.dt");
}

TEST_F(FtpBackupTest, AServerThatGoesAwayLeavesEveryFileWhole)
{
    const Restore listed;
    ::kill(server, SIGTERM);
    siginfo_t ended;
    ::waitid(P_PID, id_t(server), &ended, WEXITED | WNOWAIT);
    EXPECT_EQ(listed.everything(), Result::Failed);
    EXPECT_EQ(Restore().everything(), Result::Failed);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles);
}

}
