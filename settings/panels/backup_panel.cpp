#include "backup_panel.h"

#include "settings/exchange/restore.h"
#include "settings/window/settings_frame.h"

#include "shell/config/base_settings.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/core/services.h"
#include "shell/files/backup_target.h"
#include "shell/files/file_names.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
#include "shell/session/close_down.h"
#include "shell/session/frmMenu.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"
#include "platform/files/sharing.h"
#include "platform/forms/screen.h"

#include <QScopeGuard>

using namespace basQuillon;

namespace {

const QString title = "バックアップ";
const QString outcomeTitle = "バックアップ復元";
const QString allCategories = "すべて";
const QString savedThen = "（yyyy/MM/dd hh:mm に保存）";

bool refuse(const QString &text, int icon)
{
    msgBox(text, icon, title);
    return false;
}

// Makes the folder if the user wants it. A refusal has told why.
bool prepare(const BackupTarget &target)
{
    const QString unfit = "バックアップ先のディレクトリは指定できません";
    if (target.isAddress())
        return (!services.FtpUser.isEmpty() && !services.FtpPassword.isEmpty()) ||
               refuse("FTPの設定をしてください。", Msg::Exclamation);
    if (!target.isFolder())
        return refuse("バックアップ先の絶対パスを入力してください", Msg::Critical);
    if (target.isAmongData())
        return refuse(unfit + "\rデータフォルダとは別の場所を指定してください", Msg::Critical);
    const QString root = target.place.section('\\', 0, target.place.startsWith('\\') ? 3 : 0) + '\\';
    if (!Folder::answers(root))
        return refuse(unfit, Msg::Critical);
    if (Folder::exists(target.place))
        return true;
    if (!askYesNo("バックアップのディレクトリがありません\r作りますか", Msg::NoSign, title))
        return false;
    return tried([&] { Folder::makeAll(target.place); }) == 0 || refuse("ディレクトリが作れません", Msg::Exclamation);
}

bool mayBreakWithTheData(const BackupTarget &target)
{
    return !target.isFolder() || !diesWith(target.place, folders.DataPath) ||
           askYesNo("バックアップ先が、データと同じディスクにあります。\rそのディスクが壊れると、どちらも失われます。\r"
                    "それでも使いますか",
                    Msg::Exclamation + Msg::SecondDefault, "バックアップ先");
}

// What comes back replaces what is there, so nobody may have to guess what is meant.
bool isClear(const QStringList &chosen, const QString &number)
{
    if (chosen.isEmpty())
        return refuse("復元するﾌｧｲﾙを選択してください。\rクリックするか、スペースを押すと選べます。", Msg::Exclamation);
    return !chosen.contains(allCategories) || (chosen.size() == 1 && number.isEmpty()) ||
           refuse("「すべて」と一緒に、番号やほかのものは指定できません。\r"
                  "一部だけを戻すときは、「すべて」を外して「見積書」などを選んでください。",
                  Msg::Exclamation);
}

QString whyNothingChanged(const Restore::Outcome &outcome)
{
    const QString nothing = "何も変わっていません。";
    if (outcome.same.isEmpty())
        return nothing;
    const QString saved = outcome.same.size() == 1 ? outcome.same.first().toString(savedThen) : QString();
    return nothing + "\rバックアップにある内容" + saved + "は、いまの内容と同じです。";
}

void tellOutcome(const Restore::Outcome &outcome, bool isCancelled)
{
    QStringList lines;
    int icon = Msg::Exclamation;
    QString next = "一覧で索引再編成を実行して下さい。";
    if (isCancelled) {
        lines = {"復元を中止しました。", "戻し終えたファイルは、そのまま残ります。"};
    }
    else if (!outcome.failed.isEmpty()) {
        lines = QStringList{"復元は失敗しました。"} + firstOf(outcome.failed);
        if (outcome.hasDocuments)
            lines += "ほかの書類は戻りました。";
    }
    else if (outcome.leftAll()) {
        icon = Msg::Information;
        lines = {whyNothingChanged(outcome)};
        next = "書類が一覧にないときは、" + next;
    }
    else {
        icon = Msg::Information;
        lines = {"復元終了しました。"};
    }
    if (!outcome.refused.isEmpty())
        lines += QStringList{"次のものは変更できないので、そのままです。"} + firstOf(outcome.refused);
    lines += firstOf(outcome.moved);
    if (outcome.unapproved > 0)
        lines +=
            QString("承認済みだった書類のうち %1 件は、承認が戻っていません。\r").arg(outcome.unapproved) +
            (members.ChergeRank == "A" ? "承認した人が、もう一度承認してください。"
                                       : "メンバーを登録してから、Ａランクのメンバーがもう一度復元すると戻ります。");
    if (outcome.hasDocuments)
        lines += next;
    if (!outcome.replaced.isEmpty())
        lines += QStringList{"次の書類は、前の内容も残っています。番号を入れてもう一度復元すると、選べます。"} +
                 firstOf(outcome.replaced);
    msgBox(lines.join('\r'), icon, outcomeTitle);
}

QString withOneSlash(QString path)
{
    while (path.endsWith('\\') || path.endsWith('/'))
        path.chop(1);
    return path + '\\';
}

}

BackupPanel::BackupPanel(SettingsFrame &owner, MailPanel &mail)
    : SettingsPanel(owner, owner.btnBackupChg, "pnlBackUpFrm",
                    {" [バックアップ]", 41150, "バックアップ", Right::BackupSettings})
{
    txtBackUpPath.on.gotFocus = [this](int box) { txtBackUpPath[box].selectAll(); };
    txtBackUpPath.on.drop = {this, &BackupPanel::txtBackUpPath_DragDrop};
    cmdBackupDir.on.click = {this, &BackupPanel::cmdBackupDir_Click};
    cmdFTP.on.click = [this, &mail] {
        if (ChergeProtect("FTP", Right::FtpSettings) == Access::Allowed)
            mail.open(cmdFTP, MailPanel::Account::Ftp, txtBackUpPath[Target].text());
    };
    cmdReverce.on.click = [this] { showLayout(Layout::Restore); };
    cmdBackupOk.on.click = [this] { layout == Layout::Settings ? saveSettings() : restore(); };
    cmdBackupEsc.on.click = {this, &BackupPanel::cmdBackupEsc_Click};
}

// Tab goes row by row, and a label's access key leads to the control behind it.
void BackupPanel::onLoad()
{
    const int first = txtBackUpPath[Target].tabIndex();
    cmdBackupDir[Target].setTabIndex(first + 1);
    lblBackupFrom.setTabIndex(first + 2);
}

void BackupPanel::onOpen()
{
    window.defaultButton = &cmdBackupOk;
    window.cancelButton = &cmdBackupEsc;
    showSettings();
    showLayout(Layout::Settings);
}

void BackupPanel::showSettings()
{
    const BackupTarget target = BackupTarget::asSet();
    txtBackUpPath[Target].setText(target.place);
    txtBackUpPath[Data].setText(target.place.isEmpty() ? folders.DataPath : folders.BackupFrom);
    chkBackupMsg.setValue(target.hasPriority);
    chkBackupPrice.setValue(target.withPrices);
}

void BackupPanel::showLayout(Layout next)
{
    layout = next;
    const bool settings = layout == Layout::Settings;
    using Controls = std::initializer_list<Control *>;
    for (Control *control :
         Controls{&txtBackUpPath[Target], &cmdBackupDir[Target], &lblBackupFrom, &txtBackUpPath[Data],
                  &cmdBackupDir[Data], &chkBackupMsg, &chkBackupPrice, &cmdFTP, &cmdReverce})
        control->setVisible(settings);
    for (Control *control : Controls{&lstReverce, &lblRevNumber, &txtRevNumber, &lblRevSource})
        control->setVisible(!settings);
    lblBackupCaption.setCaption(settings ? title : "バックアップの復元");
    lblBackupTo.setCaption(settings ? "バックアップ先(&D)" : "復元するﾌｧｲﾙを選択してください。");
    // What was typed without Ok does not count, so the user sees where the files will come from.
    const QString source = BackupTarget::asSet().place;
    lblRevSource.setCaption(source.isEmpty() ? "バックアップ先がありません。見積書か請求書を選び、番号を入れると、"
                                               "削除した書類と、ここで直す前の内容を戻せます。"
                                             : "復元元:\r" + source);
    txtRevNumber.setText({});
    lstReverce.clear();
    lstReverce.add(allCategories);
    lstReverce.addAll(Restore::categories());
    lstReverce.setListIndex(0);
    if (settings)
        txtBackUpPath[Target].setFocus();
    else
        lstReverce.setFocus();
}

void BackupPanel::cmdBackupDir_Click(int index)
{
    const QString label = QString(index == Target ? "バックアップ先" : "データドライブ") + "のﾊﾟｽ名を指定してください";
    if (const QString folder = AskPath(window, txtBackUpPath[index].text(), label); !folder.isEmpty())
        txtBackUpPath[index].setText(folder);
}

void BackupPanel::txtBackUpPath_DragDrop(int index, const Drop &drop)
{
    if (drop.files.isEmpty())
        return;
    const QString &file = drop.files.first();
    txtBackUpPath[index].setText(Folder::exists(file) ? AddSlash(file) : FolderPart(file));
}

void BackupPanel::cmdBackupEsc_Click()
{
    if (stopWaiting)
        return stopWaiting();
    if (layout == Layout::Restore)
        showLayout(Layout::Settings);
    else
        cancel();
}

void BackupPanel::saveSettings()
{
    if (ChergeProtect(title, Right::ChangeBackup) == Access::Refused)
        return;
    const QString place = txtBackUpPath[Target].text().trimmed();
    const QString data = txtBackUpPath[Data].text().trimmed();
    const bool isElsewhere = !place.isEmpty() && withOneSlash(place) != BackupTarget::asSet().place;
    if (isElsewhere && !mayCopyAllOut("バックアップ先の変更"))
        return;
    if (place.isEmpty() || data.isEmpty()) {
        folders.BackupTo = place;
        folders.BackupFrom = data;
        BackupStore::giveUp();
        return close();
    }
    const BackupTarget target{withOneSlash(place), chkBackupMsg.value(), chkBackupPrice.value()};
    if (const BusyPointer busy; !prepare(target))
        return;
    if ((isElsewhere && !mayBreakWithTheData(target)) || !mayUse(target))
        return;
    folders.BackupTo = target.stored();
    folders.BackupFrom = withOneSlash(data);
    if (askYesNo("全データをバックアップしますか\r\nバックアップはクイロン終了時に行います", Msg::Question, title))
        folders.BackupOn = true;
    BaseSave(); // a station must find its backup again, however it ends
    close();
}

// A target that does not answer now may do so tonight. False: the user has cancelled.
bool BackupPanel::mayUse(const BackupTarget &target)
{
    BackupStore backup(target);
    bool isThere = false;
    lblBackupTo.setCaption("バックアップ先を確かめています...");
    waitFor([&] { isThere = backup.open(); }, [&] { backup.cancel(); });
    if (!isThere && !backup.isCancelled())
        refuse("バックアップ先を確かめられませんでした。\r" + backup.failure(), Msg::Exclamation);
    const QString question = "このバックアップ先には、別のデータフォルダのバックアップがあります。\r"
                             "これからは、今のデータフォルダのバックアップに使いますか";
    if (isThere && backup.isOfOthers() && askYesNo(question, Msg::Exclamation + Msg::SecondDefault, title))
        backup.takeOver();
    if (backup.isCancelled())
        showLayout(Layout::Settings);
    return !backup.isCancelled();
}

void BackupPanel::restore()
{
    // What was confirmed counts, not what is clicked or typed while the server is being listed.
    const QStringList chosen = chosenCategories();
    const QString number = txtRevNumber.text().trimmed();
    if (!isClear(chosen, number))
        return lstReverce.setFocus();
    if (ChergeProtect(title, Right::ChangeBackup) == Access::Refused ||
        !askOkCancel("データ復元をします 実行しますか", Msg::Exclamation, "ﾊﾞｯｸｱｯﾌﾟ復元"))
        return;
    // A document or a price list that stayed open would save its old content over the restored file.
    if (CloseAllLedgers(outcomeTitle) == Result::Failed || !CloseListWindows())
        return;
    basBrisk::CustomClose();
    lblBackupTo.setCaption("データの復元中 お待ち下さい...");
    lblBackupTo.refresh();
    Restore backup;
    bool isDone = false;
    waitFor([&] { isDone = bringBack(backup, chosen, number); }, [&] { backup.cancel(); });
    // The data folder may be a new one, which the backup does not know. It needs one even if a file has failed.
    if (isDone && chosen.contains(allCategories))
        mayUse(BackupTarget::asSet());
    if (isOpen())
        showLayout(Layout::Settings);
}

QStringList BackupPanel::chosenCategories() const
{
    QStringList chosen;
    for (int i = 0; i < lstReverce.count(); ++i)
        if (lstReverce.selected(i))
            chosen.append(lstReverce.item(i));
    return chosen;
}

// False: the backup has gone away, or the user has not let the work go on to its end.
bool BackupPanel::bringBack(Restore &backup, const QStringList &chosen, const QString &number)
{
    backup.look();
    if (backup.isOfOthers() && !basBrisk::isAtOffice() && !mayCopyAllOut("このデータフォルダへの復元"))
        return false;
    if (chosen.contains(allCategories))
        backup.choose({});
    else
        backup.choose(chosen, number);
    if (!isWanted(backup))
        return false;
    const Restore::Outcome outcome = backup.run();
    tellOutcome(outcome, backup.isCancelled());
    return backup.hasBackup();
}

bool BackupPanel::isWanted(Restore &backup)
{
    QStringList open = basBrisk::OpenElsewhere();
    open.removeIf([&](const QString &title) { return !backup.has(title); });
    for (QString &title : open)
        title = spokenName(title + ".mit");
    if (!open.isEmpty() &&
        !askYesNo("ほかの人が開いている文書があります。\r" + open.join("、") +
                      "\rその人がまだ保存していない変更は、新しい番号の書類になります。\r復元を続けますか",
                  Msg::Exclamation + Msg::SecondDefault, outcomeTitle))
        return false;
    const QStringList changed = backup.changedSince();
    if (!changed.isEmpty() &&
        !askYesNo("次の書類は、バックアップの後に変わっています。\r" + firstOf(changed).join('\r') +
                      "\rその後の入力と承認は、バックアップにありません。復元を続けますか",
                  Msg::Exclamation + Msg::SecondDefault, outcomeTitle))
        return false;
    const QStringList deleted = backup.deletedSince();
    if (deleted.isEmpty() || askYesNo(QString("バックアップには、その後に削除されたファイルが %1 件あります。\r"
                                              "それも戻しますか")
                                          .arg(deleted.size()),
                                      Msg::Question, outcomeTitle))
        return true;
    backup.leaveOut(deleted);
    if (!backup.files().isEmpty())
        return true;
    msgBox("ほかに戻すものはないので、何も戻していません。", Msg::Information, outcomeTitle);
    return false;
}

// The windows go on answering, but nothing can be opened or closed until the work is done. ｷｬﾝｾﾙ ends it.
void BackupPanel::waitFor(const std::function<void()> &work, std::function<void()> cancelling)
{
    const BusyPointer busy;
    const auto setWorking = [this](bool working) {
        window.setWorking(working);
        the<frmMenu>().setEnabled(!working);
        for (TextBox *box : {&txtBackUpPath[Target], &txtBackUpPath[Data]})
            box->setReadOnly(working); // It keeps the focus: a second Enter must not press ｷｬﾝｾﾙ.
        cmdBackupOk.setEnabled(!working);
        cmdFTP.setEnabled(!working);
        cmdReverce.setEnabled(!working);
    };
    if (layout == Layout::Restore)
        lstReverce.setFocus(); // Else it would go from Ok to ｷｬﾝｾﾙ, and a second Enter would press that.
    stopWaiting = std::move(cancelling);
    setWorking(true);
    const auto done = qScopeGuard([&] {
        stopWaiting = nullptr;
        setWorking(false);
    });
    work();
}
