#include "settings/dialogs/frmMemo.h"

#include "settings/dialogs/memo_pages.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/dialogs/memo.h"
#include "shell/files/section_files.h"
#include "shell/network/mail.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/termination.h"
#include "platform/system/system.h"

#include "home.h"
#include "print.h"
#include "user.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

const QString logFile = "C:\\EST\\print.log";

using Act = std::function<void(frmMemo &)>;

void closeBox(frmMemo &memo)
{
    memo.unload(CloseBy::ControlMenu);
}

struct MemoTest : testing::Test {
    Home home;
    QStringList said;
    int answer = Msg::yesPressed;
    QScopedValueRollback<QString> folder{folders.ProgPath, "C:\\EST\\"};
    QScopedValueRollback<basBrisk::Factory> memos{basBrisk::NewMemo, [] { return std::make_shared<frmMemo>(); }};
    QScopedValueRollback<decltype(msgBoxReply)> replies{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said.append(text);
                                                            return answer;
                                                        }};

    MemoTest() { beginSettings(NameFileName()); }

    // Answers what the log holds afterwards.
    static QByteArray edit(const Act &act, Saving saving = Saving::Allowed)
    {
        File::replace(logFile, "a\r\nb\r\n");
        const User<frmMemo> user(act);
        MemoEdit(logFile, "印刷記録", nullptr, saving);
        return File::content(logFile);
    }
};

TEST_F(MemoTest, WritesOnlyWhatWasChangedAndAgreedTo)
{
    const auto typeAndClose = [](frmMemo &memo) {
        type(memo, "x");
        closeBox(memo);
    };
    EXPECT_EQ(edit(closeBox), "a\r\nb\r\n");
    EXPECT_EQ(edit(typeAndClose, Saving::Denied), "a\r\nb\r\n");
    EXPECT_TRUE(said.isEmpty());
    EXPECT_EQ(edit(typeAndClose), "xa\r\nb");
    answer = Msg::noPressed;
    EXPECT_EQ(edit(typeAndClose), "a\r\nb\r\n");

    const auto closedByTheProgram = [](frmMemo &memo) {
        type(memo, "x");
        memo.unload();
    };
    EXPECT_EQ(edit(closedByTheProgram), "a\r\nb\r\n");
}

TEST_F(MemoTest, KeepsWhatOtherStationsLogMeanwhile)
{
    EXPECT_EQ(edit([](frmMemo &memo) {
                  type(memo, "x");
                  File::appendLine(logFile, "b");
                  memo.mnuReturn.click();
              }),
              "xa\r\nb\r\nb\r\n");
    EXPECT_EQ(edit([](frmMemo &memo) {
                  type(memo, "x");
                  File::replace(logFile, "b\r\nc\r\n");
                  memo.mnuReturn.click();
              }),
              "xa\r\nb\r\nc\r\n");
}

TEST_F(MemoTest, CopiesPastesAndSignsByKeys)
{
    EXPECT_EQ(edit([](frmMemo &memo) {
                  press(memo, "Ctrl+Shift+End");
                  memo.mnuSign.click();
                  press(memo, "Ctrl+X");
                  press(memo, "Ctrl+V");
                  memo.mnuSign.click();
                  memo.mnuReturn.click();
              }),
              "aba\r\nb");
}

TEST_F(MemoTest, AMailGoesOnlyWhenTheUserSaysSo)
{
    const Act send = [](frmMemo &memo) { memo.cmdSent.press(); };
    const Act sendAndGiveUp = [](frmMemo &memo) {
        memo.cmdSent.press();
        EXPECT_TRUE(memo.visible());
        memo.cmdCancel.press();
    };
    const Act escape = [](frmMemo &memo) { press(memo, "Escape"); };
    const Act back = [](frmMemo &memo) { memo.mnuReturn.click(); };
    const Act timeOut = [](frmMemo &memo) { memo.unload(); };
    // clang-format off
    const std::tuple<QString, Act, int, bool> cases[] = {
        {"a@b", send,     0,               true},
        {"",    send,     Msg::yesPressed, false},
        {"a@b", escape,   Msg::yesPressed, false},
        {"a@b", closeBox, Msg::yesPressed, true},
        {"a@b", closeBox, Msg::noPressed,  false},
        {"",    closeBox, Msg::yesPressed, false},
        {"a@b", back,     Msg::noPressed,  false},
        {"a@b", timeOut,  0,               false},
        {"a@b,c@d", sendAndGiveUp, Msg::yesPressed, false},
    };
    // clang-format on
    const auto father = std::make_shared<Form>("Father", "", 100, 100);
    for (const auto &[given, leave, reply, goes] : cases) {
        QString address = given;
        QString title = "表題";
        QString body = "本文";
        answer = reply;
        const User<frmMemo> user([act = leave](frmMemo &memo) {
            memo.txtMemo.setSelText("拝啓");
            act(memo);
        });
        EXPECT_EQ(MailEdit(*father, address, title, body), goes);
        EXPECT_EQ(address + body, goes ? "a@b拝啓本文" : "本文");
    }
    father->unload();
}

TEST_F(MemoTest, AMailThatCouldNotGoComesBackAsItWasWritten)
{
    const QScopedValueRollback<Company> unknown(company, {}); // Nobody has set an account.
    const auto father = std::make_shared<Form>("Father", "", 100, 100);
    QStringList seen;
    const User<frmMemo> user([&](frmMemo &memo) {
        seen = {memo.txtMailAddress.text(), memo.txtTitle.text(), memo.txtMemo.text()};
        press(memo, "Escape");
    });
    MailText mail{"a@b", "表題", "拝啓"};
    EXPECT_EQ(SendEdited(*father, mail, "", {}), Mailed::NotSent);
    EXPECT_EQ(seen, (QStringList{mail.address, mail.title, mail.body}));
    father->unload();
}

TEST_F(MemoTest, WhatWasBeingWrittenWhenTheProgramEndedIsThereAgainForTheSameMember)
{
    const QScopedValueRollback<int> member(members.ChergeNum, 1);
    const auto father = std::make_shared<Form>("Father", "", 100, 100);
    const Act writeUntilTheEnd = [](frmMemo &memo) {
        type(memo, "x");
        memo.saveNow();
        memo.unload();
    };
    const Act send = [](frmMemo &memo) { memo.cmdSent.press(); };
    const auto mail = [&](const QString &addressee, const Act &act) {
        QString address = "a@b", title = "見積書", body = addressee + "様\r\n本文";
        const User<frmMemo> user(act);
        (void)MailEdit(*father, address, title, body);
        return body;
    };
    mail("山田", writeUntilTheEnd);
    for (const QString other : {"佐藤", "山田様\r\n別会社"})
        EXPECT_EQ(mail(other, send), other + "様\r\n本文");
    members.ChergeNum = 2;
    EXPECT_EQ(mail("山田", send), "山田様\r\n本文");
    members.ChergeNum = 1;
    EXPECT_EQ(mail("山田", send), "x山田様\r\n本文");
    EXPECT_EQ(mail("山田", send), "山田様\r\n本文");

    for (const bool isBeingSent : {false, true}) {
        const auto writeAndSend = [](frmMemo &memo) {
            type(memo, "x");
            memo.cmdSent.press();
        };
        QString address = "a@b", title = "見積書", body = "山田様\r\n本文";
        const User<frmMemo> writer(writeAndSend);
        ASSERT_TRUE(MailEdit(*father, address, title, body));
        if (isBeingSent) {
            const Unattended loggedOut;
            EXPECT_FALSE(MailEdit(*father, address, title, body));
        }
        else {
            const User<frmMemo> user(writeUntilTheEnd);
            EXPECT_FALSE(MailEdit(*father, address, title, body));
        }
        EXPECT_EQ(mail("山田", send), isBeingSent ? "x山田様\r\n本文" : "xx山田様\r\n本文") << "It could not go.";
    }

    EXPECT_EQ(edit(writeUntilTheEnd), "a\r\nb\r\n");
    EXPECT_EQ(edit(closeBox, Saving::Denied), "a\r\nb\r\n");
    {
        const QScopedValueRollback<QString> otherServer(folders.NetPath, "N:\\");
        EXPECT_EQ(edit(closeBox), "a\r\nb\r\n");
    }
    File::appendLine(logFile, "c");
    const User<frmMemo> user(closeBox);
    MemoEdit(logFile, "印刷記録", nullptr);
    EXPECT_EQ(said, QStringList("保存しますか？"));
    EXPECT_EQ(File::content(logFile), "xa\r\nb\r\nc");
    EXPECT_THAT(Folder::list("C:\\EST\\Memo*"), testing::IsEmpty());
    father->unload();
}

TEST_F(MemoTest, AMailLeavesTheProgramsOwnFilesAlone)
{
    const auto father = std::make_shared<Form>("Father", "", 100, 100);
    File::replace("C:\\EST\\Member.dt", "codes");
    for (const char *file :
         {"C:\\EST\\Member.dt", "C:\\EST\\MEMBER.DT. ", "C:\\EST\\Member.dt\\x\\..", "C:\\EST\\a.txt"}) {
        const QScopedValueRollback<decltype(fileReply)> name(fileReply, [=](const FileQuestion &) { return file; });
        const User<frmMemo> user([](frmMemo &memo) {
            memo.mnuSaveAs.click();
            memo.mnuRead.click();
            memo.cmdSent.press();
        });
        QString address = "a@b", title, body = "拝啓";
        EXPECT_TRUE(MailEdit(*father, address, title, body));
        EXPECT_FALSE(body.contains("codes")) << file;
        EXPECT_EQ(File::content("C:\\EST\\Member.dt"), "codes") << file;
    }
    EXPECT_TRUE(File::exists("C:\\EST\\a.txt"));
    father->unload();
}

TEST(MemoPages, HoldTheWholeTextWithinTheMargins)
{
    QStringList lines;
    for (int i = 0; i < 300; ++i)
        lines.append(QString("見a").repeated(i % 90) + QString::number(i));
    const Page blank({210, 297}, {5, 5, 5, 5});
    QString printed;
    int pages = 0;
    layOutMemo("印刷記録", lines.join("\r\n"), blank, [&](const Page &page) {
        ++pages;
        for (const Page::Text &text : page.texts()) {
            printed += text.text;
            EXPECT_LE(text.box().right(), blank.printable().width() - 6);
            EXPECT_LE(text.box().top(), blank.printable().height() - 10);
        }
        return true;
    });
    EXPECT_EQ(printed, "印刷記録" + lines.join(""));
    EXPECT_GT(pages, 5);
}

}
