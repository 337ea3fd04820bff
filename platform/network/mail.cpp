#include "mail.h"

#include "curl_list.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/system/system.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <QProcess>
#include <QRegularExpression>
#include <QUuid>

namespace {

// A line end or a bracket in an address would reach the server as a command of its own, and a comma as a second one.
bool isAddress(const QString &text)
{
    const auto isForbidden = [](QChar c) { return c <= u' ' || c > u'~' || QStringView(u"<>,;").contains(c); };
    const QStringList halves = text.split(u'@');
    return halves.size() == 2 && !halves.contains(QString()) && std::ranges::none_of(text, isForbidden);
}

QByteArray checkedAddress(const QString &address)
{
    if (!isAddress(address))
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

QByteArray attached(const QString &path)
{
    QByteArray content;
    if (const int error = tried([&] { content = File::content(path); }))
        throw Error(error, "添付ファイルが読めません: " + path);
    return content;
}

// Each road names all that a mail holds: whatever comes to it has to have its place on both.
CurlList heads(const Mail &mail)
{
    const auto &[sender, addressee, name, subject, body, files] = mail;
    const QByteArray from = checkedAddress(sender);
    const QByteArray to = checkedAddress(addressee);
    return curlList({
        "Date: " + now().toString(Qt::RFC2822Date).toLatin1(),
        "Message-ID: <" + uniqueWord().toLatin1() + from.mid(from.indexOf('@')) + '>',
        "From: <" + from + '>',
        "To: " + encodedWords(name.isEmpty() ? addressee : name) + "\r\n <" + to + '>',
        "Subject: " + encodedWords(subject),
    });
}

QByteArray linkFor(const Mail &mail)
{
    const auto &[sender, addressee, name, subject, body, files] = mail;
    return "mailto:" + checkedAddress(addressee).toPercentEncoding("@") +
           "?subject=" + withLineEnds(subject, " ").toUtf8().toPercentEncoding() +
           "&body=" + withLineEnds(body, "\r\n").toUtf8().toPercentEncoding();
}

class SmtpSession {
public:
    SmtpSession(const MailAccount &account, const Mail &mail)
        : server(account.server), head(heads(mail)), recipients(curlList({'<' + mail.to.toLatin1() + '>'}))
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
        set(CURLOPT_FORBID_REUSE, 1L); // or it would take leave of the server only later, in the program's own thread
        set(CURLOPT_CONNECTTIMEOUT, connecting);
        set(CURLOPT_SERVER_RESPONSE_TIMEOUT, patience);
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, patience);

        set(CURLOPT_MAIL_FROM, ('<' + mail.from.toLatin1() + '>').constData());
        set(CURLOPT_MAIL_RCPT, recipients.get());
        set(CURLOPT_HTTPHEADER, head.get());
        add("text/plain; charset=UTF-8", withLineEnds(mail.body, "\r\n").toUtf8());
        for (const QString &path : mail.files)
            attach(path);
        set(CURLOPT_MIMEPOST, parts.get());
        set(CURLOPT_HEADERDATA, this);
        set(CURLOPT_HEADERFUNCTION, &hear);
        set(CURLOPT_NOPROGRESS, 0L);
        set(CURLOPT_XFERINFODATA, this);
        set(CURLOPT_XFERINFOFUNCTION, &watch);
    }

    // Curl waits for the server's last reply inside one call, so it gets a thread and the windows stay alive.
    Mail::Outcome run(const std::function<bool(Mail::Stage)> &goOn)
    {
        std::future<CURLcode> sending = std::async(std::launch::async, curl_easy_perform, curl.get());
        while (sending.wait_for(std::chrono::milliseconds(50)) != std::future_status::ready)
            isStopped = !goOn(isAllSent ? Mail::Stage::AllSent : Mail::Stage::Leaving) || isStopped;
        const CURLcode result = sending.get();
        if (result == CURLE_OK)
            return Mail::Outcome::Taken;
        if (!refusal.isEmpty())
            throw Error(Err::Refused, QString::fromUtf8(refusal));
        if (isAllSent)
            return Mail::Outcome::Unanswered;
        if (isStopped)
            throw Error(Err::Cancelled);
        throw Error(isLetIn ? Err::NoAnswer : Err::NoConnection, server + ": " + curl_easy_strerror(result));
    }

private:
    template<class V> void set(CURLoption option, V value) { curl_easy_setopt(curl.get(), option, value); }

    curl_mimepart *add(const QByteArray &type, const QByteArray &content)
    {
        curl_mimepart *part = curl_mime_addpart(parts.get());
        curl_mime_type(part, type.constData());
        curl_mime_encoder(part, "base64");
        curl_mime_data(part, content.constData(), size_t(content.size()));
        return part;
    }

    // The name is given twice, since older mail programs read only the first form.
    void attach(const QString &path)
    {
        const QString name = nameOf(path);
        // A text is sent as bytes: nobody on the way may take it for ASCII, or change its line ends.
        const QByteArray type = name.endsWith(".pdf", Qt::CaseInsensitive) ? "pdf" : "octet-stream";
        curl_mimepart *part = add("application/" + type + ";\r\n name=\"" + encodedWords(name) + '"', attached(path));
        const QByteArray disposition =
            "Content-Disposition: attachment;\r\n filename*=UTF-8''" + name.toUtf8().toPercentEncoding();
        constexpr int partOwnsIt = 1;
        curl_mime_headers(part, curlList({disposition}).release(), partOwnsIt);
    }

    static size_t hear(char *bytes, size_t size, size_t count, void *session)
    {
        const QByteArray reply(bytes, qsizetype(size * count));
        if (reply.startsWith('4') || reply.startsWith('5'))
            static_cast<SmtpSession *>(session)->refusal += reply;
        else if (reply.startsWith("235") || reply.startsWith("354")) // logged in; asked for the text
            static_cast<SmtpSession *>(session)->isLetIn = true;
        return size * count;
    }

    // A server that searches the mail for viruses may take its time before the last reply.
    static int watch(void *session, curl_off_t, curl_off_t, curl_off_t size, curl_off_t sent)
    {
        constexpr long patienceForTaking = 600; // as SMTP asks of a sender
        auto &it = *static_cast<SmtpSession *>(session);
        if (size > 0 && sent >= size && !it.isAllSent.exchange(true)) {
            it.set(CURLOPT_SERVER_RESPONSE_TIMEOUT, patienceForTaking);
            it.set(CURLOPT_LOW_SPEED_TIME, 0L);
        }
        if (it.isStopped)
            it.set(CURLOPT_SERVER_RESPONSE_TIMEOUT, 1L); // Curl still takes its leave, and would wait for the answer.
        return it.isStopped;
    }

    const QString server;
    QByteArray refusal;
    bool isLetIn = false;
    std::atomic<bool> isAllSent = false, isStopped = false;
    const CurlList head, recipients;
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl{curl_easy_init(), curl_easy_cleanup};
    const std::unique_ptr<curl_mime, decltype(&curl_mime_free)> parts{curl_mime_init(curl.get()), curl_mime_free};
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

std::optional<QString> Mail::addressIn(const QString &typed)
{
    static const QRegularExpression inBrackets("^[^<>]*<([^<>]*)>$");
    const QString text = typed.trimmed();
    const auto found = inBrackets.match(text);
    const QString address = found.hasMatch() ? found.captured(1).trimmed() : text;
    return isAddress(address) ? std::optional(address) : std::nullopt;
}

Mail::Outcome Mail::send(const MailAccount &account, const std::function<bool(Stage)> &goOn) const
{
    return SmtpSession(account, *this).run(goOn);
}

QStringList Mail::draft() const
{
    const OnError inner{Answer::Throw};
    const QByteArray link = linkFor(*this);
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
