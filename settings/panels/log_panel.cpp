#include "log_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/core/folders.h"
#include "shell/core/services.h"
#include "shell/dialogs/memo.h"
#include "shell/files/file_names.h"
#include "shell/files/output_log.h"
#include "shell/members/members.h"
#include "shell/network/file_transfer.h"

#include "platform/files/file.h"

#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

struct LogFile {
    QString Folders::*folder;
    const char *name;
    const char *title;
    const char *deletion;
    Right::Path right; // It allows both changing and deleting the file.

    QString path() const { return (folders.*folder).isEmpty() ? folders.ProgPath + name : folders.*folder + name; }
};
// clang-format off
constexpr LogFile logFiles[] = {
    {&Folders::NetPath,  "print.log", "印刷出力",   "印刷記録の削除",       Right::DeletePrintLog},
    {&Folders::NetPath,  "mail.log",  "メール送信", "メール送信記録の削除", Right::DeleteMailLog},
    {&Folders::ProgPath, "error.dt",  "エラー発生", "ｴﾗｰ記録の削除",        Right::DeleteErrorLog},
};
// clang-format on

}

struct LogPanel::Switch {
    CheckBox *box;
    LogBits bit;
    const char *feature;
    Right::Path right;
};

QList<LogPanel::Switch> LogPanel::switches()
{
    // clang-format off
    return {{&chkRegist[0], PrintLog,     "印刷記録の設定",       Right::SetPrintLog},
            {&chkRegist[1], MailLog,      "メール送信記録の設定", Right::SetMailLog},
            {&chkRegist[2], ErrorLog,     "ｴﾗｰ記録の設定",        Right::SetErrorLog},
            {&chkErrorMail, MailErrorLog, "ｴﾗｰのﾒｰﾙ送信の設定",   Right::SetErrorLog}};
    // clang-format on
}

LogPanel::LogPanel(SettingsFrame &owner) : SettingsPanel(owner, owner.btnErrChg, "pnlErrFrm", {" [記録]", 41200})
{
    chkRegist.on.click = [this](int index) { checkRight(switches().at(index)); };
    chkErrorMail.on.click = [this] { checkRight(switches().constLast()); };
    cmdRegPrint.on.click = {this, &LogPanel::cmdRegPrint_Click};
    cmdRegClear.on.click = {this, &LogPanel::cmdRegClear_Click};
    cmdErrOK.on.click = {this, &LogPanel::cmdErrOK_Click};
    cmdErrEsc.on.click = [this] { close(); };
}

// Tab goes through the logs row by row.
void LogPanel::onLoad()
{
    for (int row = 0; row < chkRegist.count(); ++row) {
        cmdRegPrint[row].setTabIndex(chkRegist[row].tabIndex() + 1);
        cmdRegClear[row].setTabIndex(chkRegist[row].tabIndex() + 2);
    }
}

void LogPanel::onOpen()
{
    window.cancelButton = &cmdErrEsc;
    LogsLoad();
    shown = services.LogMode;
    for (const Switch &log : switches())
        show(log);
    chkRegist[0].setFocus();
}

void LogPanel::show(const Switch &log)
{
    const QScopedValueRollback unasked(showing, true);
    log.box->setValue(((services.LogMode | ErrorLog) & log.bit) != 0);
}

void LogPanel::checkRight(const Switch &log)
{
    if (!showing && ChergeProtect(log.feature, log.right) == Access::Refused)
        show(log);
}

void LogPanel::cmdErrOK_Click()
{
    int allowed = 0;
    for (const Switch &log : switches()) {
        if (ChergeProtect(log.right) == Access::Refused)
            continue;
        allowed |= log.bit;
        services.LogMode = log.box->value() ? services.LogMode | log.bit : services.LogMode & ~log.bit;
    }
    LogsSave(allowed, shown);
    close();
}

void LogPanel::cmdRegPrint_Click(int index)
{
    const LogFile &log = logFiles[index];
    const bool refused = ChergeProtect(log.right) == Access::Refused;
    if (refused)
        msgBox("使用者制限により修正しても保存はできません", Msg::Critical, log.title);
    MemoEdit(log.path(), log.title, &window, refused ? Saving::Denied : Saving::Allowed);
}

void LogPanel::cmdRegClear_Click(int index)
try {
    const OnError report;
    const LogFile &log = logFiles[index];
    const QString title = log.title;
    if (ChergeProtect(log.deletion, log.right) == Access::Refused ||
        !askOkCancel(title + "記録のﾌｧｲﾙを削除します", Msg::Question, "記録"))
        return;
    const QString kept = folders.ProgPath + TitlePart(log.name) + ".del";
    if (!File::exists(log.path()))
        msgBox(title + "記録ファイルがありません", Msg::Exclamation, "記録");
    else if (FileTrans(log.path(), kept) == Result::Failed)
        msgBox(kept + "に控えを作れないため削除しませんでした", Msg::Critical, "記録");
    else
        File::remove(log.path());
}
catch (const Leave &) {
}
