#include "settings/exchange/frmData.h"

#include "document/data/cover.h"
#include "settings/dialogs/frmMemo.h"
#include "settings/dialogs/frmZip.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/core/services.h"
#include "shell/dialogs/frmInput.h"
#include "shell/files/byte_lines.h"

#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

#include "driver.h"
#include "mail_server.h"
#include "office.h"
#include "options.h"
#include "print.h"
#include "user.h"

#include <gmock/gmock.h>
#include <mutex>
#include <QScopedValueRollback>

using namespace basQuillon;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Stored = QMap<int, QString>; // the names of the documents, by their numbers

// Its document is only a name, and its transfer file the six lines of the head and "END".
struct Document : Form, DocumentWindow {
    Document(Stored &shelf, int number) : Form("Document", "", 100, 100), stored(shelf), name(shelf.value(number))
    {
        given = {.id = {.EstNum = number}, .EstFile = folders.EstPath + QString::number(number)};
        load();
    }

    bool DataPrint(File &file, const TransferOptions &options) override
    {
        file.printLine(options.withProcess ? "Quillon Estimate Data with Process" : "Quillon Estimate Data");
        for (const QString &line :
             QStringList{"FACE=28", " 4  1 500," + QString(options.cost ? "400" : "0"), "", "", name})
            file.printLine(line);
        file.printLine("END");
        return readable;
    }
    bool DataInput(File &file) override
    {
        QStringList lines(7);
        for (QString &line : lines)
            nLineInput(file, line);
        if (lines[6] == "END")
            name = lines[5];
        return lines[6] == "END";
    }
    void onUnload(bool &) override
    {
        if (stores)
            stored[given.id.EstNum] = name;
    }
    void closeUnsaved() override
    {
        stores = false;
        unload();
    }
    const DocumentToOpen &opened() const override { return given; }
    News catchUp() override
    {
        given.Locked = isOpenElsewhere;
        return News::None;
    }
    bool unUse() const override { return !isLoaded(); }
    bool Protect() override { return approved; }
    QString formulaDoubts() override { return lost; }
    QString Face(int field) const override
    {
        return field == Cover::Name ? name : field == Cover::Customer ? "髙橋" : "";
    }
    void Face(int, const QString &text) override { name = text; }

    bool Form_Set(const DocumentToOpen &, Showing) override { return true; }
    StoredEstimate &document() override { throw Error(Err::NoObject); }
    std::optional<SelectedLines> selection() const override { return {}; }
    void PriceQuote(const QList<QuoteLine> &, const QString &) override {}
    void mnuPrint_Click() override {}

    Stored &stored;
    QString name;
    DocumentToOpen given;
    QString lost;
    bool readable = true;
    bool approved = false;
    bool stores = true;
    bool isOpenElsewhere = false;
};

struct Documents : Form, basBrisk::ListWindow, DocumentList {
    Documents() : Form("Documents", "", 100, 100) {}

    std::shared_ptr<Form> EstmNew(int ex, int) override
    {
        EXPECT_EQ(ex, 4);
        if (full)
            return nullptr;
        stored[stored.lastKey() + 1] = "(new)";
        return std::make_shared<Document>(stored, stored.lastKey());
    }
    void takeBack(const DocumentId &id) override { stored.remove(id.EstNum); }

    void Form_Set() override {}
    void Form_Resize() override {}
    bool DirModal(const DocumentId &, const ListedCover &, const PaymentNews &) override { return true; }
    bool releaseLock(const DocumentId &) override { return true; }
    bool mayBeCredit(const DocumentId &, const QStringList &, Money) override { return false; }
    Whereabouts renewLock(const DocumentToOpen &, const IsStoredIn &) override { return {}; }
    Whereabouts addAgain(const DocumentToOpen &) override { return {}; }
    QString takeFileName(const DocumentId &) override { return {}; }
    std::shared_ptr<Form> EstmLoad(const DocumentId &id, Showing) override
    {
        return std::make_shared<Document>(stored, id.EstNum);
    }
    std::optional<DocumentId> pickForMerge() override { return {}; }

    Stored stored{{1, "新築工事"}};
    bool full = false;
};

QByteArray transferFile(const QString &name, const QByteArray &end = "END\r\n")
{
    return "QUILLON ESTIMATE DATA\r\nFACE=28\r\n 4  1 500\r\n\r\n\r\n" + Sjis::encode(name) + "\r\n" + end;
}

struct TransferDialogTest : testing::Test {
    using Ticks = std::vector<CheckBox frmData::*>;

    Home home;
    QStringList said;
    bool staysOpen = false;
    int reply = Msg::okPressed;
    std::function<void(Document &)> prepare = [](Document &) {};
    const std::shared_ptr<Documents> list = std::make_shared<Documents>();
    QScopedValueRollback<decltype(msgBoxReply)> replies{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            said.append(text);
                                                            return reply;
                                                        }};
    TransferDialogTest()
    {
        folders = {.ProgPath = "C:\\EST\\", .EstPath = "C:\\EST\\est\\"};
        company = {};
        services = {};
        members = {};
        Folder::makeAll(folders.EstPath);
        beginSettings(NameFileName());
        Folder::enter(folders.ProgPath);
    }
    ~TransferDialogTest() override { list->unload(); }

    // Opens the dialog on document 1, and presses a button. Answers the last message.
    QString command(Button frmData::*button, const QString &name, const Ticks &ticks = {})
    {
        said.clear();
        const auto marked = std::make_shared<Document>(list->stored, 1);
        prepare(*marked);
        const User<frmData> user([&](frmData &dialog) {
            dialog.tabData.setPage(button == &frmData::cmdRecieve ? frmData::Receiving : frmData::Sending);
            for (const auto box : ticks)
                (dialog.*box).setValue(1);
            dialog.cmbFileName[dialog.tabData.page()].setText(name);
            (dialog.*button).press();
            staysOpen = dialog.visible();
            dialog.cmdEsc.press();
        });
        std::make_shared<frmData>()->exchange(*list, marked.get());
        marked->unload();
        return said.value(said.size() - 1);
    }
    QString send(const QString &name, const Ticks &ticks = {}) { return command(&frmData::cmdSend, name, ticks); }
    QString receive(const QString &name, const Ticks &ticks = {}) { return command(&frmData::cmdRecieve, name, ticks); }
};

TEST_F(TransferDialogTest, ADocumentAndItsChartGoOutAndComeIn)
{
    File::replace("est\\PE1.mit", "one\rtwo\r\n");
    EXPECT_EQ(send("abc", {&frmData::chkProcess}), "");
    EXPECT_EQ(receive("abc"), "読み込むデータは新築工事です\r取り込みますか");
    EXPECT_FALSE(staysOpen);
    EXPECT_EQ(File::content("est\\PE2.mit"), "one\r\ntwo\r\n");
    receive("ABC.TXT", {&frmData::chkProcReject});
    EXPECT_FALSE(File::exists("est\\PE3.mit"));

    File::replace("other.dat", transferFile(""));
    const User<frmInput> user([](frmInput &box) { box.cmdOk.press(); });
    receive("other.dat", {&frmData::chkOverWrite});
    EXPECT_THAT(list->stored.values(), ElementsAre("other.dat", "新築工事", "新築工事"));

    receive("ABC");
    QStringList history;
    Exload(MemberFileName(), "[データ転送]", history);
    EXPECT_THAT(history, ElementsAre("other.dat", "ABC.TXT", "abc"));
}

TEST_F(TransferDialogTest, ReceivingHasNoOptionWithoutAnEffectAndNoneThatStaysAfterCancel)
{
    File::replace("est\\PE1.mit", "one\r\ntwo\r\n");
    send("abc", {&frmData::chkProcess});
    const QByteArray sent = File::content("abc.txt");
    OfferingDialog{.type = typeid(frmData),
                   .begin =
                       [&] {
                           for (const QString &path : filesIn(home))
                               QFile::remove(path);
                           beginSettings(NameFileName());
                           File::replace("abc.txt", sent);
                           list->stored = {{1, "倉庫"}};
                       },
                   .open =
                       [&] {
                           const auto marked = std::make_shared<Document>(list->stored, 1);
                           std::make_shared<frmData>()->exchange(*list, marked.get());
                           marked->unload();
                       },
                   .left = [&] { return QStringList(list->stored.values()).join(u'\n') + contentsOf(filesIn(home)); },
                   .idle = {"chkGenka", "chkMail", "chkProcess", "chkN88Style", "chkPriceCut"}, // They are for sending.
                   .prepare =
                       [](Form &dialog) {
                           auto &form = dynamic_cast<frmData &>(dialog);
                           form.tabData.setPage(frmData::Receiving);
                           form.cmbFileName[frmData::Receiving].setText("abc");
                       },
                   .accept = [](Form &dialog) { dynamic_cast<frmData &>(dialog).cmdRecieve.press(); }}
        .tryEach();
}

TEST_F(TransferDialogTest, AChartThatIsCutIsNotTaken)
{
    File::replace("est\\PE1.mit", "one\r\ntwo\r\n");
    send("abc", {&frmData::chkProcess});
    File::replace("abc.txt", File::content("abc.txt").chopped(3));
    EXPECT_TRUE(receive("abc", {&frmData::chkOverWrite}).endsWith("読込に失敗しました"));
    EXPECT_EQ(File::content("est\\PE1.mit"), "one\r\ntwo\r\n");
    EXPECT_FALSE(receive("abc", {&frmData::chkProcReject}).endsWith("読込に失敗しました"));
}

TEST_F(TransferDialogTest, ANameCanBePastedOnEitherPage)
{
    Clipboard::setText("abc\r\n");
    const auto marked = std::make_shared<Document>(list->stored, 1);
    const User<frmData> user([](frmData &dialog) {
        for (const auto tab : {frmData::Receiving, frmData::Sending}) {
            press(dialog, "Ctrl+Tab");
            press(dialog, "Ctrl+V");
            EXPECT_EQ(dialog.cmbFileName[tab].text(), "abc");
        }
        dialog.cmdEsc.press();
    });
    std::make_shared<frmData>()->exchange(*list, marked.get());
    marked->unload();
}

TEST_F(TransferDialogTest, TheLastFileIsNotOfferedAsAnAddress)
{
    send("abc");
    const auto marked = std::make_shared<Document>(list->stored, 1);
    const User<frmData> user([](frmData &dialog) {
        ComboBox &box = dialog.cmbFileName[frmData::Sending];
        EXPECT_EQ(box.text(), "abc");
        dialog.chkMail.setValue(1);
        EXPECT_EQ(box.text(), "");
        box.setText("Kyaku@Example.jp");
        dialog.chkMail.setValue(0);
        dialog.chkMail.setValue(1);
        EXPECT_EQ(box.text(), "kyaku@example.jp");
        dialog.cmdEsc.press();
    });
    std::make_shared<frmData>()->exchange(*list, marked.get());
    marked->unload();
}

TEST_F(TransferDialogTest, TheReceiverIsShownAFileThatIsNamedWithADate)
{
    EXPECT_EQ(send("緑町 見積12.29"), "");
    EXPECT_TRUE(File::exists("緑町 見積12.29.txt"));
    EXPECT_EQ(receive("緑町 見積12.29"), "読み込むデータは新築工事です\r取り込みますか");
}

TEST_F(TransferDialogTest, AFeeWhoseLineIsGoneIsToldBeforeItIsSent)
{
    prepare = [](Document &document) { document.lost = "現場管理費"; };
    for (const int answer : {Msg::noPressed, Msg::yesPressed}) {
        const QScopedValueRollback on(msgBoxReply, std::function([&](const QString &text, int, const QString &) {
                                          said.append(text);
                                          return answer;
                                      }));
        send("U");
        EXPECT_EQ(said.value(0), "現場管理費\r送信しますか");
        EXPECT_EQ(File::exists("C:\\EST\\U.txt"), answer == Msg::yesPressed);
    }
}

TEST_F(TransferDialogTest, ADocumentThatIsNotWrittenWholeIsNotSent)
{
    File::replace("old.txt", "before");
    prepare = [](Document &document) { document.readable = false; };
    EXPECT_EQ(send("old"), "ファイルが作れません 中止します");
    EXPECT_EQ(File::content("old.txt"), "before");
    EXPECT_EQ(send("a@example.jp", {&frmData::chkMail}), "ファイルが作れません 中止します");
    EXPECT_EQ(send("", {&frmData::chkMail}), "宛先のﾒｰﾙｱﾄﾞﾚｽがありません");
    EXPECT_EQ(send("none\\a"), "ファイルが作れません 中止します");
    EXPECT_TRUE(staysOpen);
}

TEST_F(TransferDialogTest, WhatCannotBeReceivedChangesNothing)
{
    File::replace("cut.txt", transferFile("半分", ""));
    File::replace("good.txt", transferFile("改修"));
    File::replace("letter.txt", "Dear sirs\r\n");
    EXPECT_EQ(receive(""), "転送元を入力してください");
    EXPECT_EQ(receive("gone"), "データがありません");
    EXPECT_EQ(receive("gone\\*"), "データがありません");
    EXPECT_EQ(receive("letter"), "クイロンのデータと違います。　中止します");
    EXPECT_EQ(receive("let*"), "読込に失敗しました");
    const QByteArray asUtf8 = transferFile("") + "半分", withoutReturns = transferFile("半分").replace("\r", "");
    for (const QByteArray &resaved : {asUtf8, withoutReturns}) {
        File::replace("resaved.txt", resaved);
        EXPECT_TRUE(receive("resaved").startsWith("このファイルは、他のソフトで保存し直されています。"));
    }
    EXPECT_EQ(receive("cut"), "読込に失敗しました");
    EXPECT_EQ(receive("cut", {&frmData::chkOverWrite}), "読込に失敗しました");
    list->full = true;
    EXPECT_EQ(receive("good"), "読込に失敗しました");

    prepare = [](Document &document) { document.isOpenElsewhere = true; };
    EXPECT_EQ(receive("good", {&frmData::chkOverWrite}), "現在の反転行の見積書はロックされています。");
    prepare = [](Document &document) { document.approved = true; };
    receive("good", {&frmData::chkOverWrite});
    EXPECT_TRUE(staysOpen);

    members.NetWork = true;
    add("佐藤", "B");
    signIn(1);
    members.PermitTable[Right::OpenDocument(DocumentKind::Estimate)] = 3;
    members.PermitTable[Right::NewDocument(DocumentKind::Estimate)] = 1;
    EXPECT_EQ(receive("go*", {&frmData::chkOverWrite}), "使用者制限の為見積書の新規作成はできません");
    deny(Right::InsertLines(DocumentKind::Estimate));
    EXPECT_EQ(receive("good", {&frmData::chkOverWrite}), "使用者制限の為、現在行に取り込みはできません。");
    EXPECT_THAT(list->stored.values(), ElementsAre("新築工事"));
}

TEST_F(TransferDialogTest, ADocumentIsReplacedOnceItIsClosedElsewhere)
{
    File::replace("good.txt", transferFile("改修"));
    prepare = [](Document &document) { document.given.Locked = true; };
    receive("good", {&frmData::chkOverWrite});
    EXPECT_THAT(list->stored.values(), ElementsAre("改修"));
}

TEST_F(TransferDialogTest, WhatWasSavedInAnOpenWindowIsKeptWhenItIsReplaced)
{
    File::replace("good.txt", transferFile("改修"));
    File::replace("est\\1.mit", "saved a minute ago");
    prepare = [](Document &document) { document.show(); };
    receive("good", {&frmData::chkOverWrite});
    EXPECT_TRUE(said.first().endsWith("「復元」で番号を入れると戻せます。"));
    EXPECT_EQ(File::content("Former\\1.mit"), "saved a minute ago");
}

TEST_F(TransferDialogTest, WhatAColleagueHasOpenIsSentAsItWasSavedLastIfTheUserWants)
{
    prepare = [](Document &document) { document.given.Locked = true; };
    EXPECT_EQ(send("abc"), "") << "He has closed it since.";
    prepare = [](Document &document) {
        document.isOpenElsewhere = true;
        document.given.holder = "佐藤が開いています";
    };
    EXPECT_EQ(send("more"), "佐藤が開いています。\r最後に保存された内容を転送しますか");
    EXPECT_TRUE(File::exists("more.txt"));
    reply = Msg::cancelPressed;
    send("none");
    EXPECT_FALSE(File::exists("none.txt"));
}

TEST_F(TransferDialogTest, APatternTakesItsFilesInTheOrderOfTheirNumbers)
{
    for (const QString number : {"2", "10", "1"})
        File::replace("EST" + number + ".txt", transferFile(number));
    File::replace("ESTimate.txt", "no transfer file\r\n");
    EXPECT_EQ(receive("EST*", {&frmData::chkOverWrite}), "");
    EXPECT_THAT(list->stored.values(), ElementsAre("新築工事", "1", "2", "10"));

    File::replace("EST2.txt", transferFile("2", ""));
    EXPECT_EQ(receive("C:\\EST\\EST*.txt"), "読込に失敗しました\r\rEST2.txt\r\rほかの2件は取り込みました");
    EXPECT_THAT(list->stored.values(), ElementsAre("新築工事", "1", "2", "10", "1", "10"));
}

TEST_F(TransferDialogTest, ABillIsNotTakenForAnEstimateUnasked)
{
    File::replace("bill.txt", transferFile("改修").replace("QUILLON ESTIMATE DATA", "Quillon Estimate Data Bill"));
    EXPECT_EQ(receive("bil*"), "読込に失敗しました\r\rbill.txt（請求書）");
    receive("bill");
    EXPECT_EQ(said.first(), "「改修」は請求書です。\r見積書として取り込みますか");
}

TEST_F(TransferDialogTest, MailsTheFileAndSaysSoOnce)
{
    const MailServer server;
    exSave(NameFileName(), "[MAILSERVER]", {server.address()});
    company = {};
    useOfficeAccount("office@example.jp", "secret");
    const QScopedValueRollback<basBrisk::Factory> memos(basBrisk::NewMemo, [] { return std::make_shared<frmMemo>(); });
    const User<frmMemo> user([](frmMemo &memo) {
        EXPECT_THAT(Folder::list(folders.EstPath + "*.txt"), IsEmpty()) << "A colleague may be mailing the same.";
        memo.cmdSent.press();
    });
    send("kyaku@example.jp", {&frmData::chkMail});
    EXPECT_THAT(said, ElementsAre("メール送信しました。"));
    const QJsonObject mail = server.lastMail();
    EXPECT_EQ(mail["subject"].toString(), "新築工事見積書送付");
    EXPECT_FALSE(File::exists(Folder::temporary() + "1.txt"));
    send("same");
    EXPECT_EQ(mail["files"]["1.txt"].toString().toLatin1(), File::content("same.txt").toHex());
}

struct DataServerTest : TransferDialogTest {
    std::mutex mutex;
    QString found;
    std::string verdict = "success";
    std::string whole;
    std::vector<std::string> requests;
    std::string uploaded;
    const Server server{[this](const std::string &request, int client) {
                            const std::lock_guard alone(mutex);
                            requests.push_back(request.substr(0, request.rfind(' ')));
                            if (request.starts_with("POST"))
                                uploaded = whole;
                            const bool searches = request.find("search.asp") != std::string::npos;
                            say(client, page(searches ? Sjis::encode(found).toStdString() : verdict));
                        },
                        &whole};

    QString sendTo(const QString &name, const QString &reply)
    {
        services.DataServer = server.address() + '/';
        {
            const std::lock_guard alone(mutex);
            found = reply;
            requests.clear();
        }
        return command(&frmData::cmdDataserver, name);
    }
};

TEST_F(DataServerTest, SearchesUploadsAndAnnounces)
{
    company.CompanyName = "見本";
    EXPECT_EQ(sendTo(" A&B ", "A&B|p||f|x|l|7|"), "転送しました");
    EXPECT_EQ(said.first(), "A&Bへ送信します");
    EXPECT_THAT(requests, ElementsAre("GET /dataserver/search.asp?name=A%26B", "POST /dataserver/dataupload.asp",
                                      "GET /dataserver/upload.asp?name=x&number=8&myName=%8C%A9%96%7B"));
    EXPECT_THAT(uploaded, testing::HasSubstr("filename=\"/dataserver/x/EST8.txt\""));
    EXPECT_THAT(uploaded, testing::HasSubstr(" 500,0\r\n"));
    EXPECT_THAT(Folder::list("C:\\EST\\EST*.txt"), IsEmpty());

    verdict = "later";
    const User<frmZip> picker([](frmZip &window) {
        EXPECT_EQ(window.lstZip.count(), 3);
        press(window, "Down");
        press(window, "Return");
    });
    const User<frmInput> typist([](frmInput &box) {
        box.txtInput.setText("pw");
        box.cmdOk.press();
    });
    EXPECT_EQ(sendTo("建設", "甲建設|f|a|\r\n乙建設|f|b|p|pw\r\n"), "転送に失敗しました");
    EXPECT_THAT(uploaded, testing::HasSubstr("/dataserver/b/EST1.txt"));
}

TEST_F(DataServerTest, NothingIsUploadedToACompanyThatIsNotFoundOrNotOpened)
{
    const User<frmInput> typist([](frmInput &box) { box.cmdOk.press(); });
    // clang-format off
    const std::pair<const char *, const char *> cases[] = {
        {"ERROR",              "接続できません"},
        {"",                   "その名前の会社は存在しません"},
        {"<body>login</body>", "接続出来ません"},
        {"甲|p|pw|f|a|",       "パスワードが違います"},
    };
    // clang-format on
    for (const auto &[reply, message] : cases) {
        EXPECT_EQ(sendTo("甲", reply), message);
        EXPECT_TRUE(staysOpen);
    }
    EXPECT_EQ(uploaded, "");
    services.DataServer.clear();
    EXPECT_EQ(command(&frmData::cmdDataserver, "甲"), "接続できません");
}

}
