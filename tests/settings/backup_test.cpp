#include "station.h"

#include "settings/exchange/restore.h"

#include "document/file/approvals.h"
#include "document/file/block_file.h"
#include "document/file/file_head.h"
#include "document/file/put_aside.h"
#include "input/dictionary_file.h"
#include "shell/config/base_settings.h"
#include "shell/core/list_window.h"
#include "shell/files/backup_journal.h"
#include "shell/files/backup_table.h"
#include "shell/members/absent_server.h"
#include "shell/session/exit_backup.h"

#include "driver.h"
#include "servers.h"

#include <gmock/gmock.h>
#include <map>
#include <random>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

const QString done = "復元終了しました。"; // Only documents make the lists outdated.
const QString reorganise = "\r一覧で索引再編成を実行して下さい。", restored = done + reorganise;
const QString replaced = restored + "\r次の書類は、前の内容も残っています。番号を入れてもう一度復元すると、選べます。";
const QString same = "何も変わっていません。\rバックアップにある内容は、いまの内容と同じです。";
const QString failed = "復元は失敗しました。\r";
const QString unapproved =
    "\r承認済みだった書類のうち 1 件は、承認が戻っていません。\r承認した人が、もう一度承認してください。";
// One of each that belongs to the data. Those of the further books lie in the other folders in turn.
QStringList dataFiles()
{
    QStringList files;
    for (int book = 0; const BackupCategory &category : backupTable()) {
        for (const BackupSet &set : category.sets)
            if (set.kind != BackupSet::List && set.kind != BackupSet::Words)
                files.append(set.from[set.from.size() - 1 - book % set.from.size()] +
                             QString(set.pattern).replace('%', set.pattern.endsWith(".mit") ? "12" : "5"));
        ++book;
    }
    return files;
}

void writeData(const QString &state)
{
    for (const QString &file : dataFiles()) {
        Folder::makeAll(FolderPart(file));
        File::replace(file, (state + file).toUtf8());
    }
}

QStringList filesThatAre(const QString &state)
{
    QStringList found;
    for (const QString &file : dataFiles())
        if (File::exists(file) && File::content(file) == (state + file).toUtf8())
            found.append(file);
    return found;
}

QStringList inData(QStringList files)
{
    for (QString &file : files)
        file.prepend(folders.DataPath);
    return files;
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
    QString wanted = "バックアップ"; // of the contents that are offered
    QScopedValueRollback<decltype(msgBoxReply)> choice{
        msgBoxReply, [this, usual = msgBoxReply](const QString &text, int style, const QString &title) {
            const int answer = usual(text, style, title);
            return (style & 15) != Msg::YesNoCancel || text.contains(wanted) ? answer : Msg::noPressed;
        }};
    QString restore(const QString &entry, const QString &number = {})
    {
        panel.open();
        press(window, "Alt+R");
        panel.lstReverce.setSelected(int(Restore::categories().indexOf(entry)) + 1, true);
        panel.txtRevNumber.setText(number);
        press(window, "Return");
        return said.last().section("選べます。", 0, 0, QString::SectionIncludeTrailingSep); // Names may follow.
    }
};

TEST_F(BackupTest, OnlyATargetThatWillWorkIsStored)
{
    for (const auto &[typed, refusal] : {std::pair{"backup", "バックアップ先の絶対パスを入力してください"},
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
    setTarget("C:\\USB DISK");
    EXPECT_EQ(folders.BackupTo, "C:\\USB DISK\\*");
    SetBase(BaseChecks::Apply);
    EXPECT_EQ(BackupTarget::asSet().place, "C:\\USB DISK\\") << "at the next start";
    EXPECT_EQ(folders.BackupFrom, folders.DataPath);
}

TEST_F(BackupTest, ABackupThatWouldBreakWithTheDataIsQuestionedOnce)
{
    const QString question =
        "バックアップ先が、データと同じディスクにあります。\rそのディスクが壊れると、どちらも失われます。"
        "\rそれでも使いますか";
    answers[question] = Msg::noPressed;
    setTarget("C:\\Backup");
    EXPECT_EQ(said.last(), question);
    EXPECT_EQ(folders.BackupTo, "");
    setTarget("Z:\\dev");
    EXPECT_EQ(folders.BackupTo, "Z:\\dev\\");
    EXPECT_EQ(said.count(question), 1);
    answers.clear();
    setTarget("C:\\Backup");
    setTarget("C:\\Backup");
    EXPECT_EQ(folders.BackupTo, "C:\\Backup\\");
    EXPECT_EQ(said.count(question), 2);
}

TEST_F(BackupTest, OnlyWhoMayCopyDocumentsOutSaysWhereTheBackupGoes)
{
    setTarget("C:\\Backup");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    deny(Right::PrintCosts(DocumentKind::Bill));
    const QString refusal = "使用者制限の為バックアップ先の変更はできません\rＡランクのメンバーに頼んでください";
    setTarget("C:\\Own");
    EXPECT_EQ(said.last(), refusal);
    panel.txtBackUpPath[1].setText("");
    press(window, "Return");
    EXPECT_EQ(said.last(), refusal);
    said.clear();
    click(panel.cmdFTP);
    type(window, "me");
    press(window, "Return");
    press(window, "Return"); // behind the password
    EXPECT_THAT(said, ElementsAre(refusal));
    EXPECT_EQ(folders.BackupTo + services.FtpUser, "C:\\Backup\\");

    panel.close();
    panel.open();
    click(panel.chkBackupPrice);
    press(window, "Return");
    EXPECT_EQ(folders.BackupTo, "C:\\Backup\\@") << "The backup itself goes on.";

    folders.NetPath = "C:\\OFFICE\\"; // He works in a folder of his own.
    File::remove(folders.DataPath + "Backups.dt");
    panel.open();
    press(window, "Alt+R");
    panel.lstReverce.setSelected(1, true);
    press(window, "Return");
    EXPECT_EQ(said.last(), "使用者制限の為このデータフォルダへの復元はできません\rＡランクのメンバーに頼んでください");
}

TEST_F(BackupTest, EverythingComesBackFromAFolder)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    for (const QString &file : Folder::list(folders.SitePath + '*'))
        File::remove(folders.SitePath + file);
    Folder::remove(folders.SitePath);
    EXPECT_EQ(restore("すべて"), replaced);
    EXPECT_EQ(filesThatAre("sound"), dataFiles());
}

TEST_F(BackupTest, NothingIsReplacedThatNobodyMeant)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    panel.open();
    press(window, "Alt+R");
    const auto click = [&](const QString &entry) {
        const int line = entry == "すべて" ? 0 : int(Restore::categories().indexOf(entry)) + 1;
        panel.lstReverce.setSelected(line, !panel.lstReverce.selected(line));
    };
    const auto answer = [&] {
        said.clear();
        press(window, "Return");
        return said.join('|');
    };
    const QString refused = "「すべて」と一緒に、番号やほかのものは指定できません。\r"
                            "一部だけを戻すときは、「すべて」を外して「見積書」などを選んでください。";
    EXPECT_TRUE(answer().startsWith("復元するﾌｧｲﾙを選択してください。"));
    click("すべて");
    panel.txtRevNumber.setText("12");
    EXPECT_EQ(answer(), refused);
    panel.txtRevNumber.setText("");
    click("見積書");
    EXPECT_EQ(answer(), refused);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles());
    click("すべて");
    panel.txtRevNumber.setText("12");
    EXPECT_TRUE(answer().endsWith(replaced + "\r見積書12"));
    EXPECT_EQ(filesThatAre("sound"), inData({"est\\Mi12.mit"}));
}

TEST_F(BackupTest, APriceListThatSomebodyHadOpenComesBackFree)
{
    folders.PricePath = folders.DataPath;
    setTarget("C:\\Backup");
    for (const auto &[copied, back] :
         {std::pair{"LOCK28    \r\n1", "PRICE ITEM\r\n1"}, {"LOCKED    \r\n12", "LOCKED    \r\n12"}}) {
        File::replace(folders.DataPath + "Price.dt", copied);
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
        File::replace(folders.DataPath + "Price.dt", "damaged");
        EXPECT_EQ(restore("単価表"), done);
        EXPECT_EQ(File::content(folders.DataPath + "Price.dt"), back);
    }
}

TEST_F(BackupTest, AnApprovalComesBackOnlyForTheSameMember)
{
    add("社長", "A");
    add("課長", "B");
    signIn(1);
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
    File::replace(document, "damaged");
    EXPECT_EQ(restore("見積書", "1"), replaced);
    EXPECT_EQ(approvers(), (QList{1, 2}));

    members.ChergeTable[1].Name = "工事部長"; // The members were registered anew.
    File::replace(document, "damaged");
    EXPECT_EQ(restore("見積書", "1"), done + unapproved + replaced.mid(done.size()));
    EXPECT_EQ(approvers(), (QList{0, 2}));

    File::remove(document);
    folders.BackupOn = true;
    for (int day = 1; day <= 2; ++day) // They make backups of their own before they miss the document.
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    EXPECT_EQ(restore("見積書", "1"), done + unapproved + reorganise);
    EXPECT_EQ(approvers(), (QList{0, 0}));
}

// On a new computer the members are often registered last.
TEST_F(BackupTest, AnApprovalThatDidNotComeBackDoesSoLater)
{
    add("社長", "A");
    add("見習", "C");
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = 0xFF;
    signIn(1);
    const QString document = folders.EstPath + "Mi1.mit", lost = "承認済みだった書類のうち 1 件は、";
    const auto isStamped = [&] { return isApproved(Approvals::in(File::content(document)).permits); };
    QByteArray file = FileHead::withCover(BlockFile(2).bytes(), {.fields = QStringList(Cover::fields + 1)});
    FileHead::putIdentity(file, QUuid::createUuid());
    const QByteArray unstamped = file;
    Approvals{{}, {{1, {2026, 5, 11}}}}.putInto(file);
    File::replace(document, file);
    setTarget("C:\\Backup");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    for (const char *number : {"", "1"}) {
        File::remove(document);
        signIn(2);
        for (int time = 1; time <= 2; ++time)
            EXPECT_TRUE(restore("見積書", number).contains(lost)) << said.last().toStdString();
        EXPECT_FALSE(isStamped());
        signIn(1);
        EXPECT_FALSE(restore("見積書", number).contains(lost)) << said.last().toStdString();
        EXPECT_TRUE(isStamped());
    }
    File::replace("C:\\Backup\\Mi1.mit", unstamped);
    restore("見積書");
    EXPECT_TRUE(isStamped()) << "The backup was made before he approved it.";
}

TEST_F(BackupTest, ANumberBringsItsFileOrFails)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    EXPECT_EQ(restore("見積書", "12"), replaced);
    EXPECT_EQ(restore("単価表", "5"), done);
    EXPECT_EQ(restore("顧客台帳", "12"), done);
    for (const auto &[entry, number] : {std::pair{"見積書", "13"}, {"見積書", "[1"}, {"顧客台帳", "13"}, {"辞書", ""}})
        EXPECT_EQ(restore(entry, number), failed + entry + " : バックアップにありません。");
    EXPECT_EQ(filesThatAre("sound"), inData({"est\\Mi12.mit", "custom\\Cx12.mit", "Pr5.dt"}));
}

TEST_F(BackupTest, AnOlderPairComesBackWholeAndIsWhatOpens)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    File::replace(folders.EstPath + "Mi5.mit", "later");
    EXPECT_EQ(restore("見積書", "5"), restored);
    EXPECT_EQ(filesThatAre("sound"), inData({"est\\Mi5.dt", "est\\Mi5.fc"}));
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

    // They change places, and the other one comes back to where it is now.
    File::rename(folders.BilPath + "Mb201.mit", folders.BilPath + "Mb7.mit");
    answers["バックアップの200番は、いま7番にある書類です。\r7番を、バックアップの内容に戻しますか"] = Msg::noPressed;
    EXPECT_TRUE(restore("請求書", "200").startsWith("何も変わっていません。\r200番だった書類は、いま7番にあります。"));
    answers = {};
    File::replace(folders.BilPath + "Mb7.mit", File::content("C:\\Backup\\Mb200.mit") + "newer");
    EXPECT_TRUE(restore("請求書", "200").contains("200番だった書類は、いまの番号の7番に"));
    EXPECT_EQ(customer("Mb200.mit") + customer("Mb7.mit"), "富士見青空");
    EXPECT_FALSE(File::exists(folders.BilPath + "Mb201.mit"));

    File::replace(folders.BilPath + "Mb200.mit", File::content("C:\\Backup\\Mb200.mit") + "newer");
    for (int time = 1; time <= 2; ++time) {
        EXPECT_EQ(restore("請求書", "200").startsWith("何も変わっていません。"), time == 2);
        EXPECT_TRUE(File::content(folders.BilPath + "Mb200-1.DEL").endsWith("newer")) << time;
    }
}

// One estimate, as it was saved once and again.
struct Estimate7 {
    const QUuid identity = QUuid::createUuid();

    void save(const QString &name, int daysAgo = 0) const
    {
        ListedCover cover{.fields = QStringList(Cover::fields + 1), .ex = 1};
        cover.fields[Cover::Name] = name;
        QByteArray bytes = FileHead::withCover(BlockFile(1).bytes(), cover);
        FileHead::putIdentity(bytes, identity);
        File::replace(path(), bytes);
        const QString real = qEnvironmentVariable("BRISK_HOME") + "/drives/c/EST/Data/est/Mi7.mit";
        fs::last_write_time(real.toStdString(), fs::file_time_type::clock::now() - std::chrono::days(daysAgo));
    }
    QString name() const { return FileHead::FaceRead(path()).value_or(ListedCover()).fields.value(Cover::Name); }
    static QString path() { return folders.EstPath + "Mi7.mit"; }
};

struct VersionsTest : BackupTest {
    const Estimate7 document;

    void backUp()
    {
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    }
    QString bringBack(const QString &content)
    {
        wanted = content;
        restore("見積書", "7");
        return document.name();
    }
};

TEST_F(VersionsTest, NothingIsLostByRestoringAgain)
{
    setTarget("C:\\Backup");
    document.save("昨日", 1);
    backUp();
    const QStringList all{"朝", "昼", "夕"};
    for (const QString &work : all) {
        document.save(work);
        EXPECT_EQ(restore("見積書", "7"), replaced);
        EXPECT_EQ(document.name(), "昨日");
    }
    for (const QString &work : all) {
        EXPECT_EQ(bringBack(work), work);
        EXPECT_EQ(bringBack("昨日"), "昨日");
    }
    EXPECT_EQ(bringBack("その他"), "昨日");
    EXPECT_TRUE(said.last().startsWith("何も変わっていません。")) << said.last().toStdString();
}

TEST_F(VersionsTest, AMistakeThatIsInTheBackupCanBeTakenBack)
{
    setTarget("C:\\Backup");
    for (const auto &[name, daysAgo] : {std::pair{"おととい", 2}, {"昨日", 1}, {"朝", 0}, {"間違い", 0}}) {
        document.save(name, daysAgo);
        backUp();
    }
    folders.BackupOn = true;
    backUp();
    EXPECT_EQ(bringBack("昨日"), "昨日");
    EXPECT_EQ(bringBack("その他"), "昨日") << "The mistake came back unasked.";
    EXPECT_EQ(bringBack("間違い"), "間違い");
}

TEST_F(VersionsTest, AnExchangedDocumentKeepsItsEarlierDay)
{
    const QString exchanged = folders.EstPath + "Mi8.mit";
    setTarget("C:\\Backup");
    for (const auto &[name, daysAgo] : {std::pair{"昨日", 1}, {"間違い", 0}}) {
        document.save(name, daysAgo);
        backUp();
    }
    File::rename(document.path(), exchanged);
    backUp();
    wanted = "昨日";
    restore("見積書", "8");
    EXPECT_EQ(FileHead::FaceRead(exchanged)->fields[Cover::Name], "昨日");
}

TEST_F(VersionsTest, ADeletedDocumentComesBackWithItsLastDay)
{
    setTarget("C:\\Backup");
    File::replace(folders.EstPath + "Mi1.mit", "another");
    for (const bool isInBackup : {false, true}) {
        if (isInBackup)
            document.save("昨日", 1);
        backUp();
        document.save("今日");
        File::rename(document.path(), folders.EstPath + "Mi7.del");
        EXPECT_EQ(bringBack("今日"), "今日") << isInBackup;
        File::remove(folders.EstPath + "Mi7.del");
    }
}

TEST_F(VersionsTest, WhatWasWrittenOrApprovedSinceIsNamedFirst)
{
    const QString question = "次の書類は、バックアップの後に変わっています。\r見積書7%1\r"
                             "その後の入力と承認は、バックアップにありません。復元を続けますか";
    setTarget("C:\\Backup");
    document.save("昨日", 1);
    backUp();
    document.save("今日");
    answers = {{question.arg(""), Msg::noPressed}, {question.arg("（承認済み）"), Msg::noPressed}};
    EXPECT_EQ(restore("見積書"), question.arg(""));
    QByteArray file = File::content(document.path());
    Approvals{{}, {{1, {2026, 5, 11}}}}.putInto(file);
    File::replace(document.path(), file);
    EXPECT_EQ(restore("見積書"), question.arg("（承認済み）"));
    wanted = "その他";
    restore("見積書", "7");
    EXPECT_TRUE(said.join(' ').contains("いまの内容は承認済みです。"));
    EXPECT_EQ(document.name(), "今日");
}

TEST_F(VersionsTest, WhoMayNotChangeADocumentDoesNotReplaceIt)
{
    setTarget("C:\\Backup");
    document.save("昨日", 1);
    backUp();
    document.save("今日");
    add("社長", "A");
    add("見習", "C");
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = 0xFF;
    members.NetWork = true;
    const QByteArray free = File::content(document.path());
    QByteArray approved = free;
    Approvals{{}, {{1, {2026, 5, 11}}}}.putInto(approved);
    const auto tryAll = [&](int member) {
        signIn(member);
        QStringList found;
        for (const char *number : {"", "7"}) {
            restore("見積書", number);
            found.append(document.name() + said.last().section("そのままです。\r", 1).section('\r', 0, 0));
            document.save("今日");
        }
        return found.join('|');
    };
    wanted = "昨日";
    File::replace(document.path(), approved);
    EXPECT_EQ(tryAll(2).section('|', 0, 0), "今日見積書7（社長によって承認済み）");
    File::replace(document.path(), approved);
    signIn(2);
    restore("見積書", "7");
    EXPECT_EQ(document.name(), "今日");

    File::replace(document.path(), free);
    {
        const QScopedValueRollback locked(lockedDocuments, {[] { return QStringList{"MI7"}; }});
        EXPECT_EQ(tryAll(1), "今日見積書7（ロックされています）|今日見積書7（ロックされています）");
    }
    members.PermitTable[Right::Reorganise(DocumentKind::Estimate)] = 1;
    EXPECT_EQ(tryAll(2), "今日見積書（使用者制限）|今日見積書（使用者制限）");
    EXPECT_EQ(tryAll(1), "昨日|昨日");
}

// Before the first backup, and without any.
TEST_F(VersionsTest, WhatWasDeletedOrWrittenOverInTheFirstHourComesBack)
{
    for (const char *target : {"", "C:\\Backup"}) {
        setTarget(target);
        document.save("消した");
        File::rename(document.path(), folders.EstPath + "Mi7.del");
        EXPECT_EQ(bringBack("消した"), "消した") << target;
        PutAside::keepFormer(document.path(), document.path());
        File::remove(folders.EstPath + "Mi7.del");
        document.save("上に書いた");
        PutAside::keepFormer(document.path(), document.path());
        document.save("直そうとした");
        EXPECT_EQ(bringBack("消した"), "消した") << target;
        EXPECT_EQ(bringBack("上に書いた"), "上に書いた") << target;
        File::replace(document.path(), File::content(document.path()).first(BlockFile::headSize + 1)); // a full disk
        EXPECT_EQ(bringBack("消した"), "消した") << target;
        for (const QString &folder : {folders.EstPath, folders.ProgPath + "Former\\"})
            for (const QString &file : Folder::list(folder + "Mi7*"))
                File::remove(folder + file);
        EXPECT_TRUE(restore("見積書", "7")
                        .startsWith(failed + (*target ? "まだバックアップがありません。" : "バックアップ先が")));
    }
}

// "Pr3.del" would be taken for a list that was deleted there.
TEST_F(VersionsTest, ANumberMeansTheDeletedDocumentAndTheOneThatHasItNow)
{
    const Estimate7 later;
    const QString deleted = folders.EstPath + "Mi7.del", back = folders.EstPath + "Mi8.mit";
    const auto nameOf = [](const QString &file) { return FileHead::FaceRead(file)->fields[Cover::Name]; };
    for (const char *target : {"", "C:\\Backup"}) {
        setTarget(target);
        document.save("消した");
        File::rename(document.path(), deleted);
        later.save("昨日の");
        PutAside::keepFormer(later.path(), later.path());
        later.save("今日の");
        if (*target)
            backUp();
        said.clear();
        EXPECT_EQ(bringBack("昨日の"), "昨日の") << said.join('|').toStdString();
        EXPECT_EQ(said.filter("一覧にない見積書7の、").filter("見積書8として戻しますか").size(), 1);
        EXPECT_FALSE(File::exists(back));
        bringBack("消した");
        EXPECT_EQ(nameOf(document.path()) + nameOf(back), "昨日の消した");
        File::remove(back);
        for (const QString &folder : {folders.EstPath, folders.ProgPath + "Former\\"})
            for (const QString &file : Folder::list(folder + "Mi7*"))
                File::remove(folder + file);
    }
}

// Else the office would get its own document as a new one, when its server is back.
TEST_F(VersionsTest, WhatComesBackWithoutTheServerIsACopyUnlessItWasWrittenHere)
{
    setTarget("C:\\Backup");
    document.save("事務所の", 1);
    backUp();
    const Estimate7 own;
    for (const Estimate7 *estimate : {&document, &own}) {
        folders.NetPath = "C:\\OFFICE\\";
        exSave(NameFileName(), "[サーバのない日]", {folders.DataPath, "2026-01-05T09:00:00", "1,1", "1,1"});
        const QString name = estimate == &own ? "ここの" : "事務所の";
        estimate->save(name);
        File::rename(Estimate7::path(), folders.EstPath + (estimate == &own ? "Mi7.del" : "gone"));
        EXPECT_EQ(bringBack(name), name);
        const basBrisk::OldCopies copies = basBrisk::oldCopies(folders.DataPath, DocumentKind::Estimate, 0);
        EXPECT_EQ(copies.has(7), estimate == &document);
        EXPECT_FALSE(copies.has(8));
    }
}

TEST_F(BackupTest, AReplacedPriceListIsNotTakenForADeletedOne)
{
    folders.PricePath = folders.DataPath;
    const QString list = folders.DataPath + "Pr3.dt", deleted = folders.DataPath + "Pr3.del";
    setTarget("C:\\Backup");
    File::replace(list, "copied");
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    File::replace(deleted, "deleted");
    for (const char *work : {"morning", "evening"}) {
        File::replace(list, work);
        EXPECT_EQ(restore("単価表", "3"), done);
        EXPECT_EQ(File::content(list) + File::content(deleted), "copieddeleted");
    }
    EXPECT_EQ(File::content(list + ".DEL") + File::content(list + "-1.DEL"), "morningevening");
}

TEST_F(BackupTest, AFileThatCannotComeBackIsNamedAndKeepsNoOtherAway)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    const QStringList failing = inData({"est\\Mi12.mit", "bil\\Mb12.mit"});
    File::setReadOnly(failing[0], true);
    File::replace("C:\\Backup\\Mb12.mit", "half"); // as an older version left it when its line dropped
    EXPECT_EQ(restore("すべて"), failed + "見積書12\r請求書12\rほかの書類は戻りました。" + replaced.mid(done.size()));
    QStringList others = dataFiles();
    others.removeIf([&](const QString &file) { return failing.contains(file, Qt::CaseInsensitive); });
    EXPECT_EQ(filesThatAre("sound"), others);
    folders.BackupTo = "C:\\Gone\\";
    EXPECT_TRUE(restore("見積書(2)").startsWith(failed));
}

TEST_F(BackupTest, WhatWasDeletedOrIsOpenElsewhereIsAskedAbout)
{
    const QScopedValueRollback open(basBrisk::OpenElsewhere, {[] { return QStringList{"MI12", "MI99"}; }});
    const QString others = "ほかの人が開いている文書があります。\r見積書12\r"
                           "その人がまだ保存していない変更は、新しい番号の書類になります。\r復元を続けますか";
    const QString deleted = "バックアップには、その後に削除されたファイルが 1 件あります。\rそれも戻しますか";
    setTarget("C:\\Backup");
    backUpAndDamage();
    answers[others] = Msg::noPressed;
    EXPECT_EQ(restore("見積書"), others);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles());

    const QString file = folders.EstPath + "Mi12.mit";
    File::remove(file);
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    answers = {{deleted, Msg::noPressed}};
    EXPECT_EQ(restore("見積書"), same + "\r書類が一覧にないときは、" + reorganise.mid(1));
    EXPECT_EQ(restore("見積書", "12"), "ほかに戻すものはないので、何も戻していません。");
    EXPECT_FALSE(File::exists(file));
    answers = {};
    EXPECT_EQ(restore("見積書"), restored);
    EXPECT_EQ(File::content(file), ("sound" + file).toUtf8());
}

TEST_F(BackupTest, EachStationHasItsOwnWordsBack)
{
    const auto write = [](const QString &file, const QString &word) {
        File::replace(file, DicFile({{"ｱ", {{word}}}}));
    };
    const auto restoredAt = [&](const QString &station) {
        Folder::makeAll(station);
        folders.ProgPath = station;
        EXPECT_EQ(restore("辞書"), done);
        QStringList words;
        for (const DicEntry &entry : DicEntries(File::content(station + "Dic1.dt")))
            for (const DicWord &word : entry.words)
                words.append(word.word);
        words.sort();
        return words.join(u' ');
    };
    setTarget("C:\\Backup");
    write("C:\\Backup\\Dic1.dt", "板"); // An older version had one for all.
    EXPECT_EQ(restoredAt("C:\\A\\"), "板");
    for (const auto &[station, word] : {std::pair{"C:\\A\\", "床"}, {"C:\\B\\", "組"}}) {
        Folder::makeAll(station);
        folders.ProgPath = station;
        write(folders.ProgPath + "Dic1.dt", word);
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
        write(folders.ProgPath + "Dic1.dt", "破");
    }
    EXPECT_EQ(restoredAt("C:\\A\\"), "床");
    EXPECT_EQ(restoredAt("C:\\B\\"), "組");
    EXPECT_EQ(restoredAt("C:\\NEW\\"), "床 板 組");

    // Members of a data server have their own words there.
    const QScopedValueRollback server(folders.NetPath, QString("C:\\Net\\"));
    const QScopedValueRollback shares(members.NetWork, true);
    const QScopedValueRollback member(members.ChergeNum, 1);
    Folder::makeAll(folders.NetPath);
    write(folders.NetPath + "Dic1.dt", "柱");
    EXPECT_EQ(restoredAt("C:\\B\\"), "組");
    basQuillon::DicSave();
    EXPECT_EQ(DicEntries(File::content(folders.NetPath + "Dic1.dt")).value(0).words.size(), 2);
}

TEST_F(BackupTest, EachStationHasItsOwnPricesBack)
{
    const QScopedValueRollback office(members.NetWork, true);
    const auto workAt = [](const QString &station) {
        Folder::makeAll(station);
        folders.ProgPath = folders.PricePath = station;
        return station + "Price.dt";
    };
    setTarget("C:\\Backup");
    File::replace(folders.DataPath + "Price.dt", "shared");
    for (const char *station : {"C:\\A\\", "C:\\B\\"}) {
        File::replace(workAt(station), station);
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
        File::replace(workAt(station), "damaged");
    }
    for (const char *station : {"C:\\A\\", "C:\\B\\"}) {
        const QString list = workAt(station);
        EXPECT_EQ(restore("単価表"), done);
        EXPECT_EQ(File::content(list), station);
    }
    const QString list = workAt("C:\\New\\");
    said.clear();
    restore("単価表");
    EXPECT_EQ(said.filter("このパソコンの単価表はありません").size(), 1);
    EXPECT_NE(File::content(list), "");
    EXPECT_EQ(File::content(folders.DataPath + "Price.dt"), "shared");
}

TEST_F(BackupTest, TheListComesBackOnlyWhereThereIsNone)
{
    const QString list = folders.EstPath + "File.MIT";
    setTarget("C:\\Backup");
    File::replace(list, QByteArray(3000, 'a'));
    ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    for (const auto &[size, back] : {std::pair{2000, 2000}, {0, 3000}}) {
        File::replace(list, QByteArray(size, 'b'));
        EXPECT_EQ(restore("すべて"), size ? same : done);
        EXPECT_EQ(File::size(list), back);
    }
}

// A name with a folder in it could replace any file.
TEST_F(BackupTest, NoNameLeadsOutOfTheTarget)
{
    setTarget("C:\\Backup");
    backUpAndDamage();
    File::replace("C:\\KEY.mit", "key");
    std::ofstream(home.path().toStdString() + "/drives/c/Backup/Mi9\\..\\..\\KEY.mit") << "x";
    EXPECT_EQ(restore("見積書"), replaced);
    EXPECT_THAT(Folder::list(folders.DataPath + "KEY*"), IsEmpty());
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
    EXPECT_EQ(restore("見積書", "12"), replaced);
    answers = {};
    setTarget("C:\\Backup");
    EXPECT_TRUE(ExitBackup().playBackup([](const QString &) {}));

    File::remove(folders.DataPath + "Backups.dt");
    File::replace("C:\\Backup\\Mb12.mit", "half");
    EXPECT_EQ(restore("すべて"), question) << "also when a file has failed";
    EXPECT_TRUE(said[said.size() - 2].startsWith(failed));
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
    EXPECT_NE(restore("すべて"), replaced);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles());
    document->stays = false;
    document->unload();
}

QStringList restoreAll()
{
    Restore backup;
    backup.look();
    backup.choose({});
    return backup.run().failed;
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
    EXPECT_EQ(filesThatAre("sound"), dataFiles());
    for (const auto &[kept, file] : {std::pair{"Mi12.DEL", "Mi12.mit"}, {"Mi5.dt.DEL", "Mi5.dt"}})
        EXPECT_EQ(File::content(folders.EstPath + kept), ("damaged" + folders.EstPath + file).toUtf8());
}

TEST_F(FtpBackupTest, TheDayBeforeIsKeptOnAServer)
{
    const Estimate7 document;
    for (const auto &[name, daysAgo] : {std::pair{"おととい", 2}, {"昨日", 1}, {"間違い", 0}}) {
        document.save(name, daysAgo);
        ASSERT_TRUE(ExitBackup().playBackup([](const QString &) {}));
    }
    const QScopedValueRollback yes(msgBoxReply,
                                   {[](const QString &, int, const QString &) { return Msg::yesPressed; }});
    Restore backup;
    backup.look();
    backup.choose({"見積書"}, "7");
    backup.run();
    EXPECT_EQ(document.name(), "昨日");
}

TEST_F(FtpBackupTest, NoNameLeadsOutOfTheFolder)
{
    std::ofstream(root / "KEY.mit") << "x";
    std::ofstream(root / "Mi9\\..\\..\\KEY.mit") << "x";
    EXPECT_THAT(restoreAll(), IsEmpty());
    EXPECT_THAT(Folder::list(folders.DataPath + "KEY*"), IsEmpty());
}

TEST_F(FtpBackupTest, AServerThatGoesAwayLeavesEveryFileWhole)
{
    Restore listed;
    listed.look();
    listed.choose({});
    ::kill(server, SIGTERM);
    siginfo_t ended;
    ::waitid(P_PID, id_t(server), &ended, WEXITED | WNOWAIT);
    const QStringList failures = listed.run().failed;
    ASSERT_EQ(failures.size(), 2) << "It waited for each file anew.";
    EXPECT_TRUE(failures[1].startsWith("バックアップ先から読めなくなったので、残りは戻していません。"));
    EXPECT_EQ(restoreAll().size(), 1);
    EXPECT_EQ(filesThatAre("damaged"), dataFiles());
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
