#include "mail.h"

#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <algorithm>
#include <curl/curl.h>
#include <future>
#include <QProcess>
#include <QRegularExpression>
#include <QUuid>

namespace {

// A line end or a bracket in an address would reach the server as a command of its own.
QByteArray checkedAddress(const QString &address)
{
    const auto isForbidden = [](QChar c) { return c <= u' ' || c > u'~' || c == u'<' || c == u'>'; };
    const QStringList halves = address.split(u'@');
    if (halves.size() != 2 || halves.contains(QString()) || std::ranges::any_of(address, isForbidden))
        throw Error(Err::BadAddress, "メールアドレスが正しくありません: " + address);
    return address.toLatin1();
}

QString withLineEnds(QString text, const QString &end)
{
    return text.replace(QRegularExpression("\r\n|\r|\n"), end);
}

QString nameOf(const QString &path)
{
    return Paths::full(path).section(u'\\', -1);
}

QString uniqueWord()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}

// A head is all ASCII. Twelve characters to a word keep each of its lines short enough.
QByteArray encodedWords(const QString &text)
{
    constexpr qsizetype wordLength = 12;
    const std::u32string characters = withLineEnds(text, " ").toStdU32String();
    QByteArrayList words;
    for (size_t start = 0; start < characters.size(); start += wordLength) {
        const QString word = QString::fromStdU32String(characters.substr(start, wordLength));
        words.append("=?UTF-8?B?" + word.toUtf8().toBase64() + "?=");
    }
    return words.join("\r\n ");
}

QByteArray mimePart(const QByteArray &head, const QByteArray &content)
{
    constexpr qsizetype bytesInLine = 57;
    QByteArray part = head + "Content-Transfer-Encoding: base64\r\n\r\n";
    for (qsizetype start = 0; start < content.size(); start += bytesInLine)
        part += content.mid(start, bytesInLine).toBase64() + "\r\n";
    return part;
}

// The name is given twice, since older mail programs read only the first form.
QByteArray attachment(const QString &path)
{
    QByteArray content;
    if (const int error = tried([&] { content = File::content(path); }))
        throw Error(error, "添付ファイルが読めません: " + path);
    const QString name = nameOf(path);
    // A text is sent as bytes: nobody on the way may take it for ASCII, or change its line ends.
    const QByteArray type = name.endsWith(".pdf", Qt::CaseInsensitive) ? "pdf" : "octet-stream";
    return mimePart("Content-Type: application/" + type + ";\r\n name=\"" + encodedWords(name) + "\"\r\n" +
                        "Content-Disposition: attachment;\r\n filename*=UTF-8''" + name.toUtf8().toPercentEncoding() +
                        "\r\n",
                    content);
}

QByteArray message(const Mail &mail)
{
    const QByteArray from = checkedAddress(mail.from);
    const QByteArray to = checkedAddress(mail.to);
    const QByteArray word = uniqueWord().toLatin1();
    QByteArray text = "Date: " + now().toString(Qt::RFC2822Date).toLatin1() + "\r\n";
    text += "Message-ID: <" + word + from.mid(from.indexOf('@')) + ">\r\n";
    text += "From: <" + from + ">\r\n";
    text += "To: " + encodedWords(mail.name.isEmpty() ? mail.to : mail.name) + "\r\n <" + to + ">\r\n";
    text += "Subject: " + encodedWords(mail.subject) + "\r\n";
    text += "MIME-Version: 1.0\r\n";

    const QByteArray body =
        mimePart("Content-Type: text/plain; charset=UTF-8\r\n", withLineEnds(mail.body, "\r\n").toUtf8());
    if (mail.files.isEmpty())
        return text + body;
    const QByteArray boundary = "--=_" + word;
    text += "Content-Type: multipart/mixed;\r\n boundary=\"" + boundary.mid(2) + "\"\r\n\r\n";
    text += boundary + "\r\n" + body;
    for (const QString &path : mail.files)
        text += boundary + "\r\n" + attachment(path);
    return text + boundary + "--\r\n";
}

class SmtpSession {
public:
    SmtpSession(const MailAccount &account, const Mail &mail) : server(account.server), unsent(message(mail))
    {
        constexpr long connecting = 20;
        constexpr long patience = 60;
        set(CURLOPT_URL, server.toUtf8().constData());
        set(CURLOPT_DEFAULT_PROTOCOL, "smtp");
        set(CURLOPT_PROTOCOLS_STR, "smtp,smtps");
        set(CURLOPT_USE_SSL, long(CURLUSESSL_ALL));
        // Unlike other programs, curl does not look at this variable by itself.
        if (const QByteArray trusted = qgetenv("SSL_CERT_FILE"); !trusted.isEmpty())
            set(CURLOPT_CAINFO, trusted.constData());
        set(CURLOPT_USERNAME, account.user.toUtf8().constData());
        set(CURLOPT_PASSWORD, account.password.toUtf8().constData());
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_CONNECTTIMEOUT, connecting);
        set(CURLOPT_SERVER_RESPONSE_TIMEOUT, patience);
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, patience);

        recipients.reset(curl_slist_append(nullptr, ('<' + mail.to.toLatin1() + '>').constData()));
        set(CURLOPT_MAIL_FROM, ('<' + mail.from.toLatin1() + '>').constData());
        set(CURLOPT_MAIL_RCPT, recipients.get());
        set(CURLOPT_UPLOAD, 1L);
        set(CURLOPT_INFILESIZE_LARGE, curl_off_t(unsent.size()));
        set(CURLOPT_READDATA, this);
        set(CURLOPT_READFUNCTION, &give);
        set(CURLOPT_HEADERDATA, this);
        set(CURLOPT_HEADERFUNCTION, &hear);
    }

    // Curl waits for the server's last reply inside one call, so it gets a thread and the windows stay alive.
    void run()
    {
        std::future<CURLcode> sending = std::async(std::launch::async, curl_easy_perform, curl.get());
        while (sending.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready)
            breathe();
        const CURLcode result = sending.get();
        if (result == CURLE_OK)
            return;
        if (!refusal.isEmpty())
            throw Error(Err::Refused, QString::fromUtf8(refusal));
        throw Error(Err::NoConnection, server + ": " + curl_easy_strerror(result));
    }

private:
    template<class V> void set(CURLoption option, V value) { curl_easy_setopt(curl.get(), option, value); }

    static size_t give(char *to, size_t size, size_t count, void *session)
    {
        QByteArray &rest = static_cast<SmtpSession *>(session)->unsent;
        const qsizetype length = std::min(rest.size(), qsizetype(size * count));
        std::copy_n(rest.constData(), length, to);
        rest.remove(0, length);
        return size_t(length);
    }

    static size_t hear(char *bytes, size_t size, size_t count, void *session)
    {
        const QByteArray reply(bytes, qsizetype(size * count));
        if (reply.startsWith('4') || reply.startsWith('5'))
            static_cast<SmtpSession *>(session)->refusal += reply;
        return size * count;
    }

    const QString server;
    QByteArray unsent;
    QByteArray refusal;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> recipients{nullptr, curl_slist_free_all};
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl{curl_easy_init(), curl_easy_cleanup};
};

// Nothing tells when a draft has gone. After a month nobody has its window open any more.
void removeOldCopies(const QString &drafts)
{
    constexpr int daysKept = 30;
    for (const QString &name : Folder::folders(drafts + '*'))
        tried([&] {
            const QString folder = drafts + name;
            if (File::date(folder).daysTo(now()) <= daysKept)
                return;
            for (const QString &file : Folder::list(folder + "\\*"))
                File::remove(folder + '\\' + file);
            Folder::remove(folder);
        });
}

}

// "xdg-email" cannot tell: it reports success even when only a browser has opened.
bool Mail::hasProgram()
{
    QProcess question;
    question.start("xdg-mime", {"query", "default", "x-scheme-handler/mailto"});
    return question.waitForFinished() && !question.readAllStandardOutput().trimmed().isEmpty();
}

void Mail::send(const MailAccount &account) const
{
    SmtpSession(account, *this).run();
}

QStringList Mail::draft() const
{
    const OnError inner{Answer::Throw};
    const QByteArray link = "mailto:" + checkedAddress(to).toPercentEncoding("@") +
                            "?subject=" + withLineEnds(subject, " ").toUtf8().toPercentEncoding() +
                            "&body=" + withLineEnds(body, "\r\n").toUtf8().toPercentEncoding();
    if (!hasProgram())
        throw Error(Err::NoComponent, "メールソフトが見つかりません。");

    // The mail program reads a file only when the user sends, and by then the next mail may have overwritten it.
    const QString drafts = Folder::temporary() + "Mail\\";
    const QString folder = drafts + uniqueWord() + '\\';
    if (Folder::exists(drafts))
        removeOldCopies(drafts);
    QStringList copies;
    QStringList arguments{"--utf8"};
    for (const QString &path : files) {
        if (!File::exists(path))
            continue;
        Folder::makeAll(folder);
        File::copy(path, folder + nameOf(path));
        copies.append(QString::fromUtf8(Paths::real(folder + nameOf(path))));
        arguments += {"--attach", copies.last()};
    }
    run("xdg-email", arguments << QString::fromLatin1(link));
    return copies;
}
