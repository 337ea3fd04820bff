#include "error_report.h"

#include "close_down.h"
#include "frmMenu.h"
#include "shell/dialogs/frmError.h"
#include "shell/files/error_log.h"
#include "shell/members/server_watch.h"
#include "shell/windows/status_bar.h"

#include "platform/dialogs/dialog_text.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <tuple>

namespace basQuillon {

static bool isOfServer(const Error &error)
{
    const bool mayBe = error.number == Err::NoDrive || error.number == Err::NotReady || error.number == Err::NoPath;
    return mayBe && basBrisk::isServerMissing();
}

[[noreturn]] static void endProgram()
{
    const int answer =
        msgBox("データの保存をトライしますが、エラーのため必ずしも成功するとは限りません。\r\r保存をしますか",
               Msg::YesNo + Msg::Question, "エラー");
    if (answer == Msg::yesPressed)
        std::ignore = CloseAllLedgers("エラー終了");
    doEvents();
    App::end();
}

static frmError::Choice choice(const Error &error, const QString &message, const Where &where, int line)
{
    const OnError inner{Answer::Throw}; // the dialog's own failure must not ask with another dialog
    const auto dialog = std::make_shared<frmError>();
    dialog->lblErrorMsg.setCaption(QString::number(error.number) + "." + message);
    dialog->lblErPoint.setCaption(
        QString("%1 %2 %3 %4").arg(where.object, where.procedure).arg(line).arg(where.file).trimmed());
    dialog->showModal();
    return dialog->ans;
}

Answer ReportError(const Error &error, const Where &where, int line)
try {
    const QString message = dialogText(error);
    ErrorSave(where.object, where.procedure, error.number, line, (message + " " + where.file).trimmed());
    if (isOfServer(error)) {
        StatusAlert(basBrisk::serverIsAway);
        the<frmMenu>().awaitServer();
        basBrisk::tellServerMissing(basBrisk::Telling::Anew);
        return Answer::Leave;
    }
    if (Unattended::now())
        return Answer::Leave;
    switch (choice(error, message, where, line)) {
    case frmError::Retry: return Answer::Retry;
    case frmError::Ignore: return Answer::Next;
    case frmError::Stop: return Answer::Stop;
    case frmError::EndProgram: endProgram();
    case frmError::None: break;
    }
    return Answer::Leave;
}
catch (const Error &inner) {
    msgBox(QString("ｴﾗｰ発生 (%1:0) %2 %3: %4").arg(inner.number).arg(where.procedure).arg(error.number).arg(line),
           Msg::Critical, "エラー");
    return Answer::Leave;
}

void installErrorReporter()
{
    reportError = ReportError;
}

}
