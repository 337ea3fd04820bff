#include "basMDI.h"

#include "frmError.h"
#include "platform/dialogs/dialog_text.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/form.h"
#include "platform/values/value.h"

namespace mdi {

// A line that cannot be written is dropped: the dialog for the error itself still comes.
static void ErrorSave(const Where &where, int number, int line, const QString &message)
{
    if (basMDI::ErrorFileName.isEmpty())
        return;
    const QString error = QString("%1-%2 ").arg(number).arg(line) + message;
    const QStringList entry{"MDI",           basMDI::version, where.object,
                            where.procedure, error,           now().toString("MM-dd-yyyy HH:mm:ss")};
    tried([&] { File::appendLine(basMDI::ErrorFileName, entry.join(' ')); });
}

Answer basMDI::ReportError(const Where &where, const Error &error, int line)
{
    int reached = 0;
    const OnError rule([&](const Error &, int ownLine) {
        reached = ownLine;
        return Answer::Throw;
    });
    try {
        const QString text = dialogText(error);
        ErrorSave(where, error.number, line, text);
        auto &dialog = the<frmError>();
        dialog.load();
        dialog.setError(QString::number(error.number) + '.' + text);
        dialog.lblErPoint.setCaption(QString("%1 %2 %3").arg(where.object, where.procedure).arg(line));
        dialog.showModal();
        const Answer answer = dialog.ans;
        dialog.unload();
        return answer;
    }
    catch (const Error &own) {
        msgBox(QString("ｴﾗｰ発生 (%1:%2) %3 %4: %5")
                   .arg(own.number)
                   .arg(reached)
                   .arg(where.procedure)
                   .arg(error.number)
                   .arg(line),
               Msg::Critical, "エラー");
        return Answer::Leave;
    }
}

}
