#include "print_mail.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/network/mail.h"
#include "shell/config/printers.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/network/mail.h"

#include <QScopeGuard>

using namespace basQuillon;

QString PrintMail::obstacle()
{
    if (services.PdfPrinter.isEmpty())
        return "PDFﾄﾞﾗｲﾊﾞの設定が必要です";
    const bool hasSender =
        !members.ChergeTable.value(members.ChergeIndex).MailAddress.isEmpty() || !company.MailAddress.isEmpty();
    return hasSender || services.UseOutlook ? "" : "メールアドレスの設定が必要です";
}

static QString faultOf(const QString &address)
{
    if (services.PdfPrinter.isEmpty())
        return "PDFプリンタドライバの設定がされていません。";
    if (address.isEmpty())
        return "ﾒｰﾙの宛先がありません";
    return Mail::addressIn(address) ? "" : "ﾒｰﾙｱﾄﾞﾚｽが間違えています";
}

std::optional<PrintMail> PrintMail::ask(Form &father, const PrintedDocument &source, const PrintOptions &options,
                                        const QString &address)
{
    PrintMail mail;
    mail.address = address.trimmed();
    if (const QString fault = faultOf(mail.address); !fault.isEmpty()) {
        msgBox(fault, Msg::Critical, "メール送信");
        return {};
    }
    mail.addressee = source.Face(Cover::Customer);
    const QString title = options.titleOf(source);
    mail.subject = title + (source.Face(Cover::Name).isEmpty() ? QString() : '[' + source.Face(Cover::Name) + ']');
    mail.body = MailBody(mail.addressee, source.Face(Cover::Name), title, PdfNote::With, options.honorific);
    return MailEdit(father, mail.address, mail.subject, mail.body) ? std::optional(mail) : std::nullopt;
}

// What lies there from the last mail is another customer's estimate: only a file that this run has written goes out.
Delivery::Outcome PrintMail::send(Delivery &delivery, const Printout &printout) const
try {
    const OnError report;
    const QString attachment = folders.ProgPath + "Quillon.pdf";
    if (File::exists(attachment))
        File::remove(attachment);
    SetPdfFileName(attachment);
    const auto reset = qScopeGuard(ResetPdfFileName);
    const Delivery::Outcome outcome = delivery.deliver(printout);
    if (outcome == Delivery::Outcome::Printed)
        SendMail(address, addressee, subject, body, {attachment});
    return outcome;
}
catch (const Leave &) {
    return Delivery::Outcome::Failed;
}
