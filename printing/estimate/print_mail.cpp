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

std::optional<PrintMail> PrintMail::unsent;

bool PrintMail::isOf(const Cover &cover) const
{
    return writer == members.ChergeNum && cover.Face[Cover::Customer] == addressee && cover.Face[Cover::Name] == work;
}

QString PrintMail::unsentAddress(const Cover &cover)
{
    return unsent && unsent->isOf(cover) ? unsent->text.address : QString();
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
    mail.text.address = address.trimmed();
    if (const QString fault = faultOf(mail.text.address); !fault.isEmpty()) {
        msgBox(fault, Msg::Critical, "メール送信");
        return {};
    }
    mail.addressee = source.Face(Cover::Customer);
    mail.work = source.Face(Cover::Name);
    const QString title = options.titleOf(source);
    mail.text.title = title + (mail.work.isEmpty() ? QString() : '[' + mail.work + ']');
    mail.text.body = MailBody(mail.addressee, mail.work, title, PdfNote::With, options.honorific);
    mail.usual = mail.text;
    if (unsent && unsent->isOf(source.document.cover) && unsent->usual.title == mail.usual.title)
        mail.text = {mail.text.address, unsent->text.title, unsent->text.body};
    if (!MailEdit(father, mail.text.address, mail.text.title, mail.text.body))
        return {};
    unsent = mail;
    return mail;
}

// What lies there from the last mail is another customer's estimate: only a file that this run has written goes out.
Delivery::Outcome PrintMail::send(Delivery &delivery, const Printout &printout)
try {
    const OnError report;
    const QString attachment = folders.ProgPath + "Quillon.pdf";
    if (File::exists(attachment))
        File::remove(attachment);
    SetPdfFileName(attachment);
    const auto reset = qScopeGuard(ResetPdfFileName);
    const Delivery::Outcome outcome = delivery.deliver(printout);
    if (outcome != Delivery::Outcome::Printed)
        return outcome;
    const bool isGone = SendMail(text.address, addressee, text.title, text.body, {attachment}) != Mailed::NotSent;
    unsent = isGone ? std::nullopt : std::optional(*this);
    return isGone ? outcome : Delivery::Outcome::Stopped;
}
catch (const Leave &) {
    return Delivery::Outcome::Failed;
}
