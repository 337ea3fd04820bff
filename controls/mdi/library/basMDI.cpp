#include "basMDI.h"

#include "frmError.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/form.h"
#include "platform/forms/waits.h"
#include "platform/values/value.h"

namespace mdi {

QString basMDI::ErrorFileName;

namespace {

QString messageFor(const Error &error)
{
    switch (error.number) {
    case Err::BadFile:
    case Err::BadFileName: return "ファイル名が間違えています";
    case Err::NoFile: return "ファイルがありません";
    case Err::WrongFileMode: return "このモードではファイルが開けません";
    case Err::AlreadyOpen: return "すでにファイルが開かれています";
    case Err::NoData:
    case Err::PastEnd: return "読込むデータがありません";
    case Err::DiskFault: return "内部ディスクエラーが発生しました";
    case Err::FileExists: return "すでに同名のファイルがあります";
    case Err::DiskFull: return "ディスクが一杯です　処理を続けますか";
    case Err::NoDrive: return "デバイスが準備されていません";
    case Err::Locked: return "書き込みできません";
    case Err::NotReady: return "ディスクをドライブに挿入してください";
    case Err::NoAccess: return "パス名が不正です\rﾃﾞｨｽｸが書込み禁止の可能性があります";
    case Err::NoPath: return "指定したパスがありません";
    case Err::PrinterFault: return "プリンタの設定が不良です";
    case 3265: return "フィールドがありません";
    case int(0x80040E31): return "データベースに接続できません";
    default: return error.text;
    }
}

}

int basMDI::ReportError(const QString &object, const QString &procedure, const Error &error, std::optional<int> line,
                        std::optional<QString> message)
{
    if (error.number == 0)
        return 0;
    const QString lineText = line ? ' ' + QString::number(*line) : QString();
    int failed = 0, reached = 0, answer = 0;
    const OnError rule([&](const Error &ownError, int ownLine) {
        failed = ownError.number;
        reached = ownLine;
        return Answer::Throw;
    });
    try {
        const QString text = message ? *message : messageFor(error);
        ErrorSave(object, procedure, error.number, line.value_or(0), text);
        auto &dialog = the<frmError>();
        dialog.load();
        dialog.setError(QString::number(error.number) + '.' + text);
        dialog.lblErPoint.setCaption(object + ' ' + procedure + lineText);
        dialog.showModal();
        answer = dialog.ans;
        dialog.unload();
    }
    catch (const Error &ownError) {
        failed = ownError.number;
    }
    if (failed) {
        msgBox(
            QString("ｴﾗｰ発生 (%1:%2) %3 %4:%5").arg(failed).arg(reached).arg(procedure).arg(error.number).arg(lineText),
            Msg::Critical, "エラー");
        return 0;
    }
    switch (answer) {
    case 1: return 1;
    case 2: return 3;
    case 3: return 2;
    case 4: doEvents(); return 1;
    default: return 0;
    }
}

// A line that cannot be written is dropped: the dialog for the error itself still comes.
void basMDI::ErrorSave(const QString &object, const QString &procedure, int number, int line, const QString &message)
{
    if (ErrorFileName.isEmpty())
        return;
    const QString entry = QString("MDI %1.%2.%3 ").arg(major).arg(minor).arg(revision) + object + ' ' + procedure +
                          ' ' + QString::number(number) + '-' + QString::number(line) + ' ' + message + ' ' +
                          now().toString("MM-dd-yyyy HH:mm:ss");
    tried([&] { File::appendLine(ErrorFileName, entry); });
}

}
