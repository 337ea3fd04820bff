#include "mail.h"

#include "shell/config/data_server.h"
#include "shell/config/sender.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/output_log.h"
#include "shell/files/section_files.h"
#include "shell/text/company_names.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/forms/typed_ahead.h"
#include "platform/forms/waits.h"
#include "platform/network/mail.h"
#include "platform/values/foreign_text.h"

#include <QScopeGuard>

namespace basQuillon {

namespace {

const QString serverSection = "[MAILSERVER]";

struct Sender {
    QString address;
    QString password;
    bool isOffice = false; // It is the first company's account.
};

// What became of a mail, and the words for the user.
struct MailReport {
    Mailed outcome;
    QString text;
    QString title = "メール送信";
};

const ChergeRec *signedInMember()
{
    const bool there = members.NetWork && members.ChergeIndex > 0 && members.ChergeIndex < members.ChergeTable.size();
    return there ? &members.ChergeTable.at(members.ChergeIndex) : nullptr;
}

Sender currentSender()
{
    refreshOffice();
    // What another company signs, it sends.
    const bool isElsewhere = books.CurBook > 0 && !company.MailAddress.isEmpty();
    if (const ChergeRec *member = signedInMember(); member && !member->MailAddress.isEmpty() && !isElsewhere)
        return {member->MailAddress.trimmed(), member->MailPassword};
    return {company.MailAddress.trimmed(), company.MailPassword, books.CurBook == 0};
}

// The section holds the server, and then the first company's login name if that is not its address. Accounts elsewhere
// have lines of their own: "@aozora.example smtps://mail.aozora.example", or with a whole address and a login name.
MailAccount accountOf(const Sender &sender)
{
    const QString domain = sender.address.mid(sender.address.indexOf(u'@'));
    QStringList lines, own, common;
    Exload(NameFileName(), serverSection, lines);
    for (const QString &line : lines) {
        const QStringList words = line.simplified().split(u' ');
        if (words.size() == 1)
            common += words;
        else if (words[0].compare(sender.address, Qt::CaseInsensitive) == 0)
            own = words;
        else if (words[0].compare(domain, Qt::CaseInsensitive) == 0 && own.isEmpty())
            own = words;
    }
    if (own.isEmpty())
        own = {{}, common.value(0), sender.isOffice ? common.value(1) : QString()};
    return {.server = own[1].isEmpty() ? "smtp://smtp" + QString(domain).replace(u'@', u'.') + ":587" : own[1],
            .user = own.value(2).isEmpty() ? sender.address : own[2],
            .password = sender.password};
}

MailReport failure(const Error &error, const MailAccount &account = {})
{
    QString text = QString("メール送信に失敗しました。%1\r\n%2").arg(error.number).arg(error.text.trimmed());
    if (error.number == Err::NoConnection)
        text += "\r\nメールサーバは Name.dt の " + serverSection + " で指定します。";
    if (error.number == Err::Refused && error.text.startsWith("53"))
        text = "メール送信に失敗しました。サーバがパスワードを受け付けません。\r\nログイン名は " + account.user +
               "、サーバは " + account.server + " です。\r\n" + error.text.trimmed();
    return {Mailed::NotSent, text};
}

// The user sees that the mail is going, and can stop it. A title begins the box.
bool tellProgress(Mail::Stage stage, const QString &title = {})
{
    const QString text = stage == Mail::Stage::Leaving ? "メールを送っています。そのままお待ちください。"
                                                       : "メールを送りました。サーバの返事を待っています。";
    return StatusBox(text, Box::Cancel + Msg::Information, title) != Msg::cancelPressed;
}

MailReport sendToServer(Mail mail, Tell tell)
{
    const Sender sender = currentSender();
    if (sender.address.isEmpty())
        return {Mailed::NotSent, "発信元のﾒｰﾙｱﾄﾞﾚｽが設定されていません", "メール"};
    if (sender.password.isEmpty())
        return {Mailed::NotSent, "ﾊﾟｽﾜｰﾄﾞが設定されていません", "メール"};
    mail.from = sender.address;
    const MailAccount account = accountOf(sender);
    try {
        const bool isShown = tell == Tell::User;
        if (isShown)
            tellProgress(Mail::Stage::Leaving, "メール送信");
        const auto close = qScopeGuard([=] {
            if (isShown)
                StatusBox("", Box::Close);
        });
        const auto goOn = [=](Mail::Stage stage) { return isShown ? tellProgress(stage) : (breathe(), true); };
        if (mail.send(account, goOn) == Mail::Outcome::Taken)
            return {Mailed::Sent, "メール送信しました。"};
        return {Mailed::Unanswered, "メールは届いているかもしれません。\r\n"
                                    "すべて送りましたが、サーバの返事がありません。\r\n"
                                    "送り直す前に、届いたかどうかを相手に確かめてください。"};
    }
    catch (const Error &error) {
        return error.number == Err::Cancelled ? MailReport{Mailed::NotSent, "メール送信を中止しました。"}
                                              : failure(error, account);
    }
}

MailReport handToMailProgram(const Mail &mail)
try {
    const BusyPointer busy;
    const QStringList words{"メールソフトに渡しました。添付ファイルを確かめて送信してください。"};
    return {Mailed::HandedOver, (words + mail.draft()).join("\r\n")};
}
catch (const Error &error) {
    if (error.number == Err::NoComponent || error.number == Err::BadAddress)
        return failure(error);
    return ask(error, __LINE__) == Answer::Retry ? handToMailProgram(mail) : failure(error);
}

// A cover may do without an honorific, a letter may not.
QString salutation(const QString &addressee, const QString &honorific)
{
    const QString name = addressee.trimmed();
    return name.isEmpty() ? QString() : Honorific(name, honorific == "なし" ? "自動" : honorific) + "\r\n\r\n";
}

}

Mailed SendMail(const QString &address, const QString &name, const QString &subject, const QString &body,
                const QStringList &files, Tell tell)
try {
    const OnError rule;
    const Mail mail{.to = Mail::addressIn(address).value_or(address.trimmed()),
                    .name = ForeignText::given(name),
                    .subject = ForeignText::given(subject),
                    .body = ForeignText::given(body),
                    .files = files};
    const MailReport report = services.UseOutlook ? handToMailProgram(mail) : sendToServer(mail, tell);
    if (report.outcome != Mailed::NotSent) {
        const auto given = [](const QString &text) { return text.isEmpty() ? std::nullopt : std::optional(text); };
        const char *const doubt = report.outcome == Mailed::HandedOver   ? "(メールソフトへ)"
                                  : report.outcome == Mailed::Unanswered ? "(サーバの返事なし)"
                                                                         : "";
        RegistOut(OutputKind::Mail, {.title = subject + doubt,
                                     .addressee = given(name.isEmpty() ? mail.to : name),
                                     .attachments = given(files.join(','))});
    }
    if (tell == Tell::User) {
        deliverTyped();
        msgBox(report.text,
               report.outcome == Mailed::NotSent      ? Msg::Critical
               : report.outcome == Mailed::Unanswered ? Msg::Exclamation
                                                      : Msg::Information,
               report.title);
    }
    return report.outcome;
}
catch (const Leave &) {
    return Mailed::NotSent;
}

Mailed SendEdited(Form &father, MailText &mail, const QString &name, const QStringList &files)
{
    const bool canEdit = as<basBrisk::MemoWindow>(basBrisk::NewMemo().get());
    for (;;) {
        const Mailed outcome = SendMail(mail.address, name, mail.title, mail.body, files);
        MailText next = mail;
        if (outcome != Mailed::NotSent || !canEdit || !MailEdit(father, next.address, next.title, next.body))
            return outcome;
        mail = next;
    }
}

QString MailBody(const QString &addressee, const QString &work, const QString &title, PdfNote note,
                 const QString &honorific)
{
    QString body = salutation(addressee, honorific) + (work.isEmpty() ? title : work + "の" + title) +
                   "をお送り申し上げます。\r\n\r\n";
    if (note == PdfNote::With) {
        body += "注意：--------------------------------------------------------------\r\n";
        body += "添付の" + title + "を開くためにはアドビ社のアクロバットリーダが必要です。\r\n";
        body += "アクロバットリーダは以下のホームページで無料でダウンロードできます。";
        body += "https://get.adobe.com/jp/reader/\r\n";
        body += "--------------------------------------------------------------------\r\n";
    }
    body += sender().value(0) + "\r\n";
    for (const QString &line : sender().mid(1))
        if (!line.isEmpty())
            body += line + "\r\n";
    if (const ChergeRec *member = signedInMember())
        body += member->Name;
    return body;
}

bool MailEdit(Form &father, QString &address, QString &title, QString &body)
{
    const std::shared_ptr<Form> window = basBrisk::NewMemo();
    auto *editor = as<basBrisk::MemoWindow>(window.get());
    if (!editor)
        return !address.isEmpty();
    const std::optional<MailText> edited = editor->editMail({address, title, body}, father);
    if (!edited) {
        address.clear();
        return false;
    }
    address = edited->address;
    title = edited->title;
    body = edited->body;
    return true;
}

}

bool basBrisk::OutlookExist()
{
    return Mail::hasProgram();
}
