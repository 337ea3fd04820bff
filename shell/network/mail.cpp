#include "mail.h"

#include "shell/config/loaded_tables.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/core/memo_window.h"
#include "shell/core/services.h"
#include "shell/files/output_log.h"
#include "shell/files/section_files.h"
#include "shell/text/company_names.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/network/mail.h"
#include "platform/values/foreign_text.h"

namespace basQuillon {

namespace {

const QString serverSection = "[MAILSERVER]";

struct Sender {
    QString address;
    QString password;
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
    if (const ChergeRec *member = signedInMember(); member && !member->MailAddress.isEmpty())
        return {member->MailAddress.trimmed(), member->MailPassword};
    basQuillon::refreshCompany();
    return {company.MailAddress.trimmed(), company.MailPassword};
}

// The section holds the server, and then the login name if that is not the address.
MailAccount accountOf(const Sender &sender)
{
    QStringList lines;
    Exload(NameFileName(), serverSection, lines);
    const QString server = lines.value(0).trimmed();
    const QString login = lines.value(1).trimmed();
    return {.server = server.isEmpty() ? "smtp://smtp." + sender.address.section('@', -1) + ":587" : server,
            .user = login.isEmpty() ? sender.address : login,
            .password = sender.password};
}

MailReport failure(const Error &error)
{
    QString text = QString("メール送信に失敗しました。%1\r\n%2").arg(error.number).arg(error.text.trimmed());
    if (error.number == Err::NoConnection)
        text += "\r\nメールサーバは Name.dt の " + serverSection + " で指定します。";
    return {Mailed::NotSent, text};
}

MailReport sendToServer(Mail mail)
{
    const Sender sender = currentSender();
    if (sender.address.isEmpty())
        return {Mailed::NotSent, "発信元のﾒｰﾙｱﾄﾞﾚｽが設定されていません", "メール"};
    if (sender.password.isEmpty())
        return {Mailed::NotSent, "ﾊﾟｽﾜｰﾄﾞが設定されていません", "メール"};
    mail.from = sender.address;
    const MailAccount account = accountOf(sender);
    try {
        const BusyPointer busy;
        mail.send(account);
        return {Mailed::Sent, "メール送信しました。"};
    }
    catch (const Error &error) {
        return failure(error);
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
    const Mail mail{.to = address.trimmed(),
                    .name = ForeignText::given(name),
                    .subject = ForeignText::given(subject),
                    .body = ForeignText::given(body),
                    .files = files};
    const MailReport report = services.UseOutlook ? handToMailProgram(mail) : sendToServer(mail);
    if (report.outcome != Mailed::NotSent) {
        const auto given = [](const QString &text) { return text.isEmpty() ? std::nullopt : std::optional(text); };
        RegistOut(OutputKind::Mail, {.title = subject + (report.outcome == Mailed::Sent ? "" : "(メールソフトへ)"),
                                     .addressee = given(name),
                                     .attachments = given(files.join(','))});
    }
    if (tell == Tell::User)
        msgBox(report.text, report.outcome == Mailed::NotSent ? Msg::Critical : Msg::Information, report.title);
    return report.outcome;
}
catch (const Leave &) {
    return Mailed::NotSent;
}

QString MailBody(const QString &addressee, const QString &work, const QString &title, PdfNote note,
                 const QString &honorific)
{
    QString body = salutation(addressee, honorific) + work + "の" + title + "をお送り申し上げます。\r\n\r\n";
    if (note == PdfNote::With) {
        body += "注意：--------------------------------------------------------------\r\n";
        body += "添付の" + title + "を開くためにはアドビ社のアクロバットリーダが必要です。\r\n";
        body += "アクロバットリーダは以下のホームページで無料でダウンロードできます。";
        body += "https://get.adobe.com/jp/reader/\r\n";
        body += "--------------------------------------------------------------------\r\n";
    }
    body += company.CompanyData.value(0) + "\r\n";
    for (const QString &line : company.CompanyData.mid(1, 3))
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
