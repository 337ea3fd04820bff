#include "station.h"

#include "settings/exchange/restore.h"

#include "document/file/approvals.h"
#include "document/file/block_file.h"
#include "document/file/file_head.h"
#include "shell/core/list_window.h"
#include "shell/files/backup_journal.h"
#include "shell/session/exit_backup.h"

#include "driver.h"
#include "servers.h"

#include <gmock/gmock.h>
#include <map>
#include <random>

namespace {

using testing::IsEmpty;

const QString restored = "復元終了しました。\r一覧で索引再編成を実行して下さい。";
const QString failed = "復元は失敗しました。\r";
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
                                         {"c:\\est\\data\\EST", "バックアップ先のディレクトリは指定できません\r"
                                                                "データフォルダとは別の場所を指定してください"},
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

TEST_F(BackupTest, APriceListThatSomebodyHadOpenComesBackFree)
{
    folders.PricePath = folders.DataPath;
    setTarget("C:\\Backup");
    for (const auto &[copied, back] :
         {std::pair{"LOCK28    \r\n1", "PRICE ITEM\r\n1"}, {"LOCKED    \r\n12", "LOCKED    \r\n12"}}) {
        File::replace(folders.DataPath + "Price.dt", copied);
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
        EXPECT_EQ(restore("単価表"), restored);
        EXPECT_EQ(File::content(folders.DataPath + "Price.dt"), back);
    }
}

TEST_F(BackupTest, AnApprovalComesBackOnlyForTheSameMember)
{
    add("社長", "A");
    add("課長", "B");
    const QString document = folders.EstPath + "Mi1.mit";
    const auto approvers = [&] {
        QList<int> numbers;
        for (const Permit &stamp : Approvals::in(File::content(document)).permits)
            numbers.append(stamp.number);
        return numbers;
    };
    QByteArray file = FileHead::withCover({}, {.fields = QStringList(Cover::fields + 1)});
    Approvals{{}, {{1, {2026, 5, 11}}, {2, {2026, 5, 11}}}}.putInto(file);
    File::replace(document, BlockFile(2, file).bytes());
    setTarget("C:\\Backup");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    EXPECT_EQ(restore("見積書", "1"), restored);
    EXPECT_EQ(approvers(), (QList{1, 2}));

    members.ChergeTable[1].Name = "工事部長"; // The members were registered anew.
    EXPECT_EQ(restore("見積書", "1"), restored);
    EXPECT_EQ(approvers(), (QList{0, 2}));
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
    for (const auto &[entry, number] : {std::pair{"見積書", "13"}, {"見積書", "[1"}, {"顧客台帳", "8"}, {"辞書", ""}})
        EXPECT_EQ(restore(entry, number), failed + entry + " : バックアップにありません。");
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

    File::replace(folders.EstPath + "Mi5.mit", "converted");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    File::remove(folders.EstPath + "Mi5.mit");
    EXPECT_EQ(restore("見積書", "5"), restored);
    EXPECT_EQ(File::content(folders.EstPath + "Mi5.mit"), "converted");
}

TEST_F(BackupTest, WhatComesBackTakesNoOtherDocumentsPlace)
{
    const auto write = [](const QString &file, const QString &customer) {
        ListedCover cover{.fields = QStringList(Cover::fields + 1), .ex = 1};
        cover.fields[Cover::Customer] = customer;
        QByteArray bytes = BlockFile(1).bytes();
        bytes = FileHead::withCover(bytes, cover);
        FileHead::putIdentity(bytes, QUuid::createUuid());
        File::replace(folders.BilPath + file, bytes);
    };
    const auto customer = [](const QString &file) {
        return FileHead::FaceRead(folders.BilPath + file).value_or(ListedCover()).fields.value(Cover::Customer);
    };
    setTarget("C:\\Backup");
    write("Mb200.mit", "青空");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    File::rename(folders.BilPath + "Mb200.mit", folders.BilPath + "Mb200.del");
    write("Mb200.mit", "富士見");
    EXPECT_TRUE(restore("請求書", "200").startsWith("復元終了しました。\r200番は別の書類が使っているので、201番に"));
    EXPECT_EQ(customer("Mb200.mit") + customer("Mb201.mit"), "富士見青空");

    File::replace(folders.BilPath + "Mb200.mit", File::content("C:\\Backup\\Mb200.mit") + "newer");
    EXPECT_EQ(restore("請求書", "200"), restored);
    EXPECT_TRUE(File::content(folders.BilPath + "Mb200.del").endsWith("newer"));
}

TEST_F(BackupTest, AFileThatCannotComeBackIsNamedAndKeepsNoOtherAway)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    File::setReadOnly(folders.EstPath + "Mi1.mit", true);
    File::replace("C:\\Backup\\Mb1.mit", "half"); // as an older version left it when its line dropped
    EXPECT_EQ(restore("すべて"), failed + "Mi1.mit\rMb1.mit");
    QStringList others = dataFiles;
    others.removeAll("est\\Mi1.mit");
    others.removeAll("bil\\Mb1.mit");
    EXPECT_EQ(filesThatAre("sound"), others);
    folders.BackupTo = "C:\\Gone\\";
    EXPECT_TRUE(restore("見積書(2)").startsWith(failed));
}

TEST_F(BackupTest, WhatWasDeletedOrIsOpenElsewhereIsAskedAbout)
{
    const QScopedValueRollback open(basBrisk::OpenElsewhere, {[] { return QStringList{"MI12", "MI99"}; }});
    const QString others = "ほかの人が開いている文書があります。\rMI12\r"
                           "その人が保存すると、復元した内容は元に戻ります。\r復元を続けますか";
    const QString deleted = "バックアップには、その後に削除されたファイルが 1 件あります。\rそれも戻しますか";
    setTarget("C:\\Backup");
    backUpAndDamage();
    answers[others] = Msg::noPressed;
    EXPECT_EQ(restore("見積書"), others);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles);

    File::remove(folders.EstPath + "Mi1.mit");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    answers = {{deleted, Msg::noPressed}};
    EXPECT_EQ(restore("見積書"), restored);
    EXPECT_FALSE(File::exists(folders.EstPath + "Mi1.mit"));
    answers = {};
    EXPECT_EQ(restore("見積書"), restored);
    EXPECT_EQ(File::content(folders.EstPath + "Mi1.mit"), "soundest\\Mi1.mit");
}

TEST_F(BackupTest, ATargetOfAnotherDataFolderIsTakenOverOnlyOnRequest)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    File::remove(folders.DataPath + "Backups.dt"); // These are other data now.
    const QString question = "このバックアップ先には、別のデータフォルダのバックアップがあります。\r"
                             "これからは、今のデータフォルダのバックアップに使いますか";
    answers[question] = Msg::noPressed;
    setTarget("C:\\Backup");
    EXPECT_TRUE(said.contains(question));
    EXPECT_FALSE(ExitBackup().playBackup([](const QString &) {}));
    EXPECT_EQ(restore("見積書", "12"), restored);
    answers = {};
    setTarget("C:\\Backup");
    EXPECT_TRUE(ExitBackup().playBackup([](const QString &) {}));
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

QStringList restoreAll()
{
    Restore backup;
    backup.look();
    backup.choose({});
    backup.run();
    return backup.whatFailed();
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
    EXPECT_THAT(restoreAll(), IsEmpty());
    EXPECT_EQ(filesThatAre("sound"), dataFiles);
    EXPECT_EQ(File::content(folders.EstPath + "Mi1.DEL"), "damagedest\\Mi1.mit");
    EXPECT_EQ(File::content(folders.EstPath + "Mi5.dt.DEL"), "damagedest\\Mi5.dt");
}

TEST_F(FtpBackupTest, AServerThatGoesAwayLeavesEveryFileWhole)
{
    Restore listed;
    listed.look();
    listed.choose({});
    ::kill(server, SIGTERM);
    siginfo_t ended;
    ::waitid(P_PID, id_t(server), &ended, WEXITED | WNOWAIT);
    listed.run();
    EXPECT_EQ(listed.whatFailed().size(), dataFiles.size());
    EXPECT_EQ(restoreAll().size(), 1);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles);
}

// Two stations back up one data folder to targets of their own, a third has none, and whatever can go wrong does.
TEST_F(Ftp, ABackupThatCallsItselfCompleteIsComplete)
{
    const QScopedValueRollback keptFolders(folders);
    const QScopedValueRollback keptServices(services);
    folders.ProgPath = "C:\\EST\\";
    MakeProgramFolder();
    ASSERT_EQ(EstDataDir(folders.ProgPath), "");
    useDataFolder("C:\\EST\\DATA\\");
    folders.BackupFrom = folders.DataPath;
    services.FtpUser = "anonymous";
    services.FtpPassword = "office";
    fs::create_directories(root / "back");
    Folder::makeAll("C:\\Back");
    struct {
        QString program, target;
        fs::path files;
    } const stations[] = {{"C:\\A\\", "C:\\Back\\", (home.path() + "/drives/c/Back").toStdString()},
                          {"C:\\B\\", address() + "/back\\", root / "back"},
                          {"C:\\C\\", "", ""}};
    std::mt19937 random(28);
    const auto below = [&](int end) { return int(random() % unsigned(end)); };
    std::map<QString, QByteArray> data;
    for (int day = 1; day <= 10; ++day) {
        for (const auto &station : stations) {
            Folder::makeAll(station.program);
            folders.ProgPath = station.program;
            folders.BackupTo = station.target;
            for (int work = below(3); work > 0; --work) {
                const QString name = QString("MI%1.mit").arg(below(6));
                if (below(5) == 0 && data.erase(name) > 0) {
                    File::remove(folders.EstPath + name);
                    continue;
                }
                data[name] = QString("%1 %2").arg(day).arg(below(1000)).toLatin1();
                File::replace(folders.EstPath + name, data[name]);
                Done(folders.EstPath + name);
            }
            if (station.target.isEmpty() || below(4) == 0) // answered with no
                continue;
            const fs::path obstacle = station.files / QString("MI%1.mit").arg(below(6)).toStdString();
            const bool isRefused = below(3) == 0 && !fs::exists(obstacle) && fs::create_directory(obstacle);
            const bool isAway = !isRefused && below(4) == 0;
            if (isAway)
                fs::rename(station.files, station.files.string() + "-away");
            const bool done = ExitBackup().playBackup([](const QString &) {});
            const QString when = QString("day %1, %2").arg(day).arg(station.target);
            EXPECT_EQ(ExitBackup().offered(), !done) << when.toStdString();
            EXPECT_TRUE(done || isRefused || isAway) << when.toStdString();
            for (const auto &[name, bytes] : data)
                EXPECT_TRUE(!done || content(station.files / name.toStdString()) == bytes.toStdString())
                    << when.toStdString();
            if (isRefused)
                fs::remove(obstacle);
            if (isAway)
                fs::remove_all(station.files), fs::rename(station.files.string() + "-away", station.files);
        }
    }
}

}
