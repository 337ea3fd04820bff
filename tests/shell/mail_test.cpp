#include "shell/network/mail.h"

#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/files/section_files.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/waits.h"
#include "platform/network/mail.h"
#include "platform/values/sjis.h"

#include "mail_server.h"
#include "print.h"

#include <QScopedValueRollback>
#include <QUrlQuery>

using namespace basQuillon;

namespace {

const QString estimate = "C:\\EST\\見積書 ㈱髙橋, 本社.pdf";
const QString subject = "髙橋様邸 新築工事(第２期・外構を含む)見積書送付";

struct MailTest : testing::Test {
    Home home;
    QString said;
    QScopedValueRollback<decltype(msgBoxReply)> replies{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said = text;
                                                            return Msg::okPressed;
                                                        }};
    MailTest()
    {
        folders = {.ProgPath = "C:\\EST\\", .NetPath = "C:\\EST\\"};
        company = {};
        services = {.LogMode = MailLog};
        members = {};
        beginSettings(NameFileName());
        useOfficeAccount("office@example.jp", "secret");
        File::replace(estimate, "%PDF\r\n.\r\n\xff");
    }

    static void use(const QStringList &server) { exSave(NameFileName(), "[MAILSERVER]", server); }
    static Mailed send(const QString &to = "kyaku@example.jp", const QString &file = estimate)
    {
        return SendMail(to, "㈱髙橋\r\n工務部", subject, "一行目\r\n.\r\n三行目 10ｍ\uE565", {file});
    }
    static QString log()
    {
        return File::exists("C:\\EST\\mail.log") ? Sjis::decode(File::content("C:\\EST\\mail.log")) : QString();
    }
};

TEST_F(MailTest, ArrivesUnchangedAndIsLogged)
{
    for (const char *security : {"starttls", "smtps"}) {
        const MailServer server(security);
        use({server.address()});
        ASSERT_EQ(send(), Mailed::Sent) << qPrintable(said);
        EXPECT_EQ(said, "メール送信しました。");
        const QJsonObject mail = server.lastMail();
        EXPECT_TRUE(mail["ascii"].toBool());
        EXPECT_EQ(mail["to"].toString(), "kyaku@example.jp");
        EXPECT_EQ(mail["name"].toString(), "㈱髙橋 工務部 <kyaku@example.jp>");
        EXPECT_EQ(mail["subject"].toString(), subject);
        EXPECT_EQ(mail["body"].toString(), "一行目\r\n.\r\n三行目 10㎥");
        EXPECT_EQ(mail["files"]["見積書 ㈱髙橋, 本社.pdf"].toString().toLatin1(), File::content(estimate).toHex());
    }
    EXPECT_EQ(log().count(subject + ",日時="), 2);
    EXPECT_TRUE(log().endsWith(",添付=" + estimate + "\r\n"));
}

TEST_F(MailTest, EachMailTakesTheAccountOfWhoeverIsSignedIn)
{
    const MailServer server;
    use({server.address()});
    members.NetWork = true;
    members.ChergeTable += {{.Number = 1, .MailAddress = "sato@example.jp", .MailPassword = "secret"}, {.Number = 2}};
    for (const auto &[member, account] : {std::pair{1, "sato@example.jp"}, {2, "office@example.jp"}}) {
        members.ChergeIndex = member;
        EXPECT_EQ(SendMail("a@example.jp", "", "", "", {}), Mailed::Sent);
        EXPECT_EQ(server.lastMail()["from"].toString(), account);
        EXPECT_EQ(server.lastLogin(), account);
    }
    use({server.address(), "u123"});
    send();
    EXPECT_EQ(server.lastLogin(), "u123");

    useOfficeAccount("office@example.jp", "");
    EXPECT_EQ(send(), Mailed::NotSent);
    EXPECT_EQ(std::exchange(said, {}), "ﾊﾟｽﾜｰﾄﾞが設定されていません");
    useOfficeAccount("", "");
    EXPECT_EQ(SendMail("a@example.jp", "", "", "", {}, Tell::Nobody), Mailed::NotSent);
    EXPECT_EQ(said, "");
}

TEST_F(MailTest, WhatTheServerHasNotTakenIsAFailureAndIsNotLogged)
{
    const auto expectFailure = [&](Mailed outcome, const QString &reason) {
        EXPECT_EQ(outcome, Mailed::NotSent) << qPrintable(reason);
        EXPECT_TRUE(said.startsWith("メール送信に失敗しました。") && said.contains(reason)) << qPrintable(said);
    };
    {
        const MailServer server;
        use({server.address()});
        expectFailure(send("full@example.jp"), "552 Mailbox full");
        expectFailure(send("a@example.jp", "C:\\EST\\gone.pdf"), "gone.pdf");
        for (const char *address :
             {"a@example.jp\r\nRSET", "a b@example.jp", "a@example.jp,b@example.jp", "a@b@c", "a", "a@"})
            expectFailure(send(address), "メールアドレスが正しくありません");
        useOfficeAccount("office@example.jp", "wrong");
        expectFailure(send(), "535");
        EXPECT_TRUE(said.contains("パスワード"));
        EXPECT_TRUE(said.contains("ログイン名は office@example.jp"));
        useOfficeAccount("office@example.jp", "secret");
        qunsetenv("SSL_CERT_FILE");
        expectFailure(send(), "certificate");
        EXPECT_TRUE(server.lastMail().isEmpty());
    }
    expectFailure(send(), "[MAILSERVER]");

    const MailServer withoutTls("plain");
    use({withoutTls.address()});
    expectFailure(send(), withoutTls.address());
    EXPECT_EQ(withoutTls.lastLogin(), "");
    EXPECT_EQ(log(), "");
}

TEST_F(MailTest, MayHaveArrivedWhenTheServerHadAllOfItAndSaysNothing)
{
    const MailServer server;
    use({server.address()});
    EXPECT_EQ(send("hangup@example.jp"), Mailed::Unanswered);
    EXPECT_TRUE(said.startsWith("メールは届いているかもしれません。")) << qPrintable(said);
    EXPECT_EQ(log().count(subject + "(サーバの返事なし),日時="), 1);

    const Mail mail{.from = "office@example.jp", .to = "silent@example.jp", .body = "本文"};
    const MailAccount account{server.address(), mail.from, "secret"};
    const auto untilAllIsSent = [](Mail::Stage stage) { return stage != Mail::Stage::AllSent; };
    EXPECT_EQ(mail.send(account, untilAllIsSent), Mail::Outcome::Unanswered);
}

TEST_F(MailTest, EachAccountHasItsServerAndItsLogin)
{
    const MailServer server;
    const QStringList common{server.address(), "u123"};
    const QStringList own{"smtp://127.0.0.1:9", "u123", "@reform.example " + server.address(),
                          "sato@example.jp " + server.address() + " s7"};
    // clang-format off
    const struct { QStringList servers; int book; const char *company, *member, *from, *login; } cases[] = {
        {common, 0, "office@example.jp",   "",                "office@example.jp",   "u123"},
        {common, 0, "office@example.jp",   "ito@example.jp",  "ito@example.jp",      "ito@example.jp"},
        {common, 1, "",                    "ito@example.jp",  "ito@example.jp",      "ito@example.jp"},
        {own,    0, "office@example.jp",   "sato@example.jp", "sato@example.jp",     "s7"},
        {own,    1, "info@reform.example", "ito@example.jp",  "info@reform.example", "info@reform.example"},
    };
    // clang-format on
    const QScopedValueRollback<Books> oneBook(books);
    members.NetWork = true;
    members.ChergeIndex = 1;
    members.ChergeTable += {.Number = 1, .MailPassword = "secret"};
    for (const auto &it : cases) {
        use(it.servers);
        books.CurBook = it.book;
        useOfficeAccount(it.company, "secret");
        members.ChergeTable[1].MailAddress = it.member;
        ASSERT_EQ(SendMail("鈴木 <a@example.jp>", "", "", "", {}), Mailed::Sent) << qPrintable(said);
        EXPECT_EQ(server.lastMail()["from"].toString(), it.from);
        EXPECT_EQ(server.lastMail()["to"].toString(), "a@example.jp");
        EXPECT_EQ(server.lastLogin(), it.login);
    }
}

// A desktop whose only mail program writes down what it is given.
class Desktop {
public:
    Desktop()
    {
        for (const char *name : variables)
            before.append(qgetenv(name));
        for (const char *name : {"XDG_DATA_HOME", "XDG_DATA_DIRS", "XDG_CONFIG_HOME", "XDG_CONFIG_DIRS"})
            qputenv(name, folder.path().toUtf8());
        qputenv("XDG_CURRENT_DESKTOP", "X-Generic");
        qputenv("DISPLAY", ":none");
    }
    ~Desktop()
    {
        for (const char *name : variables) {
            const QByteArray value = before.takeFirst();
            value.isNull() ? qunsetenv(name) : qputenv(name, value);
        }
    }

    void installMailProgram() const
    {
        fs::create_directory(root / "applications");
        std::ofstream(root / "mailer") << "#!/bin/sh\nprintf '%s\\n' \"$1\" >>" << root / "drafts"
                                       << "\n";
        fs::permissions(root / "mailer", fs::perms::owner_all);
        std::ofstream(root / "applications/mailer.desktop")
            << "[Desktop Entry]\nType=Application\nName=Mailer\nExec=" << (root / "mailer").string() << " %u\n";
        std::ofstream(root / "mimeapps.list") << "[Default Applications]\nx-scheme-handler/mailto=mailer.desktop\n";
    }

    QUrl draft(int number) const
    {
        const auto drafts = [&] { return QString::fromStdString(content(root / "drafts")); };
        waitUntil([&] { return drafts().count('\n') > number; }, 120);
        return QUrl(drafts().section('\n', number, number));
    }

private:
    static constexpr const char *variables[] = {"XDG_DATA_HOME",   "XDG_DATA_DIRS",       "XDG_CONFIG_HOME",
                                                "XDG_CONFIG_DIRS", "XDG_CURRENT_DESKTOP", "DISPLAY"};
    QTemporaryDir folder;
    const fs::path root = folder.path().toStdString();
    QByteArrayList before;
};

TEST_F(MailTest, EachDraftKeepsItsOwnFileAndNoneIsCalledSent)
{
    const Desktop desktop;
    services.UseOutlook = true;
    EXPECT_EQ(send(), Mailed::NotSent);
    EXPECT_TRUE(said.startsWith("メール送信に失敗しました。"));
    EXPECT_EQ(log(), "");

    desktop.installMailProgram();
    QStringList attached;
    for (const char *pdf : {"first", "second"}) {
        File::replace(estimate, pdf);
        ASSERT_EQ(SendMail("--a@example.jp", "", "A&B", "本文", {"C:\\EST\\gone.pdf", estimate}), Mailed::HandedOver);
        const QUrl draft = desktop.draft(int(attached.size()));
        EXPECT_EQ(draft.path(), "--a@example.jp");
        EXPECT_EQ(QUrlQuery(draft).queryItemValue("subject", QUrl::FullyDecoded), "A&B");
        attached += QUrlQuery(draft).allQueryItemValues("attach", QUrl::FullyDecoded);
        ASSERT_FALSE(attached.isEmpty());
        EXPECT_EQ(said, "メールソフトに渡しました。添付ファイルを確かめて送信してください。\r\n" + attached.last());
    }
    EXPECT_EQ(content(attached.first().toStdString()) + content(attached.last().toStdString()), "firstsecond");
    EXPECT_EQ(log().count("A&B(メールソフトへ),日時="), 2);

    const QDateTime later = now().addDays(31);
    const QScopedValueRollback<decltype(now)> nextMonth(now, [=] { return later; });
    ASSERT_EQ(send(), Mailed::HandedOver);
    desktop.draft(2);
    EXPECT_FALSE(fs::exists(fs::path(attached.first().toStdString()).parent_path()));
}

TEST_F(MailTest, TheBodyIsSignedByCompanyAndMember)
{
    company.CompanyData = QStringList{"見本建設", "東京都", "", "TEL 03"};
    members.NetWork = true;
    members.ChergeTable.append({.Number = 1, .Name = "佐藤"});
    members.ChergeIndex = 1;
    EXPECT_EQ(MailBody("髙橋", "新築工事", "見積書", PdfNote::Without),
              "髙橋様\r\n\r\n新築工事の見積書をお送り申し上げます。\r\n\r\n見本建設\r\n東京都\r\nTEL 03\r\n佐藤");
    EXPECT_TRUE(
        MailBody("髙橋組 御中", "", "請求書").contains("御中\r\n\r\n請求書をお送り申し上げます。\r\n\r\n注意："));
    for (const auto &[honorific, greeting] :
         {std::pair("自動", "㈱髙橋組御中"), {"なし", "㈱髙橋組御中"}, {"殿", "㈱髙橋組殿"}})
        EXPECT_TRUE(MailBody("㈱髙橋組", "", "", PdfNote::With, honorific).startsWith(greeting)) << honorific;
}

}
