// A real mail server on the loopback address, with a certificate of its own that is trusted while it runs.
#pragma once

#include "office.h"
#include "servers.h"
#include "shell/config/loaded_tables.h"
#include "shell/core/books.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

// Mails of members without an account of their own go out from the company's.
inline void useOfficeAccount(const QString &address, const QString &password)
{
    using namespace basQuillon;
    storeForOffice(books.CurBook ? QString("会社名(%1)").arg(books.CurBook) : "会社名",
                   {"", "", "", "", "", address, ScrambleText(password, Scramble::Store)});
    refreshCompany();
}

class MailServer {
public:
    explicit MailServer(const QString &security = "starttls") : mode(security)
    {
        QProcess openssl;
        openssl.setWorkingDirectory(folder.path());
        openssl.startCommand("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -days 2 -subj "
                             "/CN=test -addext subjectAltName=IP:127.0.0.1 -keyout key.pem -out certificate.pem");
        openssl.waitForFinished(-1);
        qputenv("SSL_CERT_FILE", folder.filePath("certificate.pem").toUtf8());
        server.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        server.start("/usr/bin/python3", {TESTS_FOLDER "/mail_server.py", folder.path(), QString::number(port), mode});
        EXPECT_TRUE(server.waitForReadyRead(-1));
    }
    ~MailServer()
    {
        server.kill();
        server.waitForFinished(-1);
        qunsetenv("SSL_CERT_FILE");
    }

    QString address() const
    {
        return QString(mode == "smtps" ? "smtps" : "smtp") + "://127.0.0.1:" + QString::number(port);
    }
    QByteArray lastLogin() const { return read("login"); }

    // It has "from", "to", "name", "subject", "body" and "files", the last in hexadecimal by their names.
    QJsonObject lastMail() const { return QJsonDocument::fromJson(read("mail.json")).object(); }
    void forget() const { QFile::remove(folder.filePath("mail.json")); }

private:
    QByteArray read(const QString &name) const
    {
        QFile file(folder.filePath(name));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }

    const QString mode;
    const int port = freePort();
    QTemporaryDir folder;
    QProcess server;
};
