#include "pdf.h"
#include "print_room.h"
#include "print_server.h"
#include "user.h"

#include "printing/device/clsFont.h"
#include "printing/preview/Delivery.h"

#include "platform/forms/waits.h"

using namespace basQuillon;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using Outcome = Delivery::Outcome;
using Subject = Delivery::Subject;

namespace {

struct Delivering : PrintRoom {
    static Printout estimate(int pages, const Printer &on = {.name = "PDF"})
    {
        Printout printout{on, "見積書", {}, {"見積書", "12", "山田様\r\n気付", "改修工事", "1000"}};
        clsFont device(printout);
        for (int page = 1; page <= pages; ++page) {
            device.PrintText(QString::number(page));
            device.NewPage();
        }
        return printout;
    }
    static Outcome previewed(int pages, const std::function<void(frmPreview &)> &act,
                             Subject subject = Subject::Document)
    {
        const User<frmPreview> user(act);
        return Delivery(Output::Preview, subject).deliver(estimate(pages));
    }
    static QString shown(frmPreview &window) { return textsOf(window.pctView.shownPage()).value(0); }
    static bool asksToGoOn(frmPreview &window) { return window.visible() && window.cmdEsc.caption() == "終了"; }
};

}

TEST_F(Delivering, ThePreviewTurnsPagesAndNeitherPrintsNorLogs)
{
    const Outcome outcome = previewed(12, [](frmPreview &window) {
        EXPECT_EQ(window.lblMessage.caption(), "続けますか");
        EXPECT_EQ(window.cmdEsc.caption(), "中止");
        press(window, "Return");
        press(window, "Return");
        EXPECT_EQ(shown(window), "3");

        window.timPage.setInterval(0);
        press(window, "Alt+C");
        EXPECT_EQ(window.cmdEsc.caption(), "中断");
        EXPECT_FALSE(window.cmdPage.enabled());
        press(window, "Escape");
        EXPECT_EQ(window.cmdEsc.caption(), "終了");
        EXPECT_FALSE(window.timPage.running());
        press(window, "Return");
        EXPECT_EQ(shown(window), "5");
        EXPECT_EQ(window.cmdEsc.caption(), "中止");
        press(window, "Escape");
    });
    EXPECT_EQ(outcome, Outcome::Stopped);
    EXPECT_FALSE(File::exists(pdf));
    EXPECT_THAT(printLog(), IsEmpty());
    EXPECT_FALSE(the<frmPreview>().isLoaded());
}

TEST_F(Delivering, TheLastPageOfADocumentStaysUntilItIsClosed)
{
    EXPECT_EQ(previewed(2,
                        [](frmPreview &window) {
                            for (int i = 0; i < 3; ++i)
                                press(window, "Return");
                            EXPECT_TRUE(window.visible());
                            EXPECT_FALSE(window.cmdPage.enabled());
                            window.unload(CloseBy::ControlMenu);
                        }),
              Outcome::Shown);
}

TEST_F(Delivering, RunningOnClosesADocumentButLeavesAListOpen)
{
    const auto runOn = [](frmPreview &window) {
        window.timPage.setInterval(1);
        window.cmdCont.press();
    };
    EXPECT_EQ(previewed(4, runOn), Outcome::Shown);

    const User<frmPreview> atTheEnd(
        [](frmPreview &window) {
            EXPECT_EQ(window.lblMessage.caption(), "終了しました。");
            EXPECT_EQ(shown(window), "4");
            press(window, "Return");
        },
        asksToGoOn);
    EXPECT_EQ(previewed(4, runOn, Subject::List), Outcome::Shown);
}

TEST_F(Delivering, AShortPreviewMayFollowALongOne)
{
    previewed(3, [](frmPreview &window) {
        window.setInnerSize(6000, 6000);
        for (const char *key : {"Return", "Return", "Escape"})
            press(window, key);
    });
    previewed(1, [](frmPreview &window) {
        EXPECT_EQ(shown(window), "1");
        press(window, "Escape");
    });
}

TEST_F(Delivering, AClickZoomsAndTheWindowComesBackInItsSize)
{
    previewed(1, [](frmPreview &window) {
        window.setInnerSize(6000, 6000);
        const Twips fitted = window.pctView.height();
        EXPECT_NEAR(window.pctView.width() / fitted, 210.0 / 297, 0.001);
        EXPECT_FALSE(window.vscPreview.visible());
        click(window.pctView, {.x = 30, .y = 30});
        EXPECT_GE(window.pctView.height(), 2 * fitted);
        const Twips top = window.pctView.top();
        wheel(window.pctView, -120);
        EXPECT_EQ(window.pctView.top(), top - 300);

        click(window.pctView, {.x = 900, .y = 900, .button = MouseButton::Middle});
        EXPECT_EQ(window.caption(), "見積書 ←→");
        wheel(window.pctView, -120);
        EXPECT_EQ(window.pctView.left(), -300);
        click(window.pctView, {.x = 900, .y = 900});
        EXPECT_EQ(window.pctView.height(), fitted);
        window.cmdEsc.press();
    });
    previewed(1, [](frmPreview &window) {
        EXPECT_EQ(window.innerSize(), QSizeF(6000, 6000));
        window.cmdEsc.press();
    });
}

TEST_F(Delivering, AnInterruptedRunGoesOnOrPrintsNothing)
{
    for (const bool goesOn : {false, true}) {
        Delivery delivery(Output::Paper);
        ASSERT_TRUE(delivery.progress("見積書", "1/3"));
        the<frmPreview>().cmdEsc.press();
        const User<frmPreview> user([&](frmPreview &window) { (goesOn ? window.cmdPage : window.cmdEsc).press(); },
                                    asksToGoOn);
        EXPECT_EQ(delivery.deliver(estimate(3)), goesOn ? Outcome::Printed : Outcome::Stopped);
        EXPECT_EQ(File::exists(pdf), goesOn);
        EXPECT_EQ(printLog().size(), goesOn ? 1 : 0);
    }
    EXPECT_EQ(readPdf(realPdf()).size(), 3);
}

TEST_F(Delivering, OneJobGivesOneLineAndAFailedOneNone)
{
    PrintServer server;
    const Printout printout = estimate(2, {.name = PrintServer::office, .paper = paperSize("B5"), .copies = 2});
    server.stop();
    reply = [] { return Msg::cancelPressed; };
    EXPECT_EQ(Delivery(Output::Paper).deliver(printout), Outcome::Failed);
    EXPECT_THAT(messages, ElementsAre("プリンタ「Office」につながりません。プリンタとネットワークを確かめてください"));
    EXPECT_THAT(printLog(), IsEmpty());

    reply = [&] {
        server.start();
        return Msg::retryPressed;
    };
    members.NetWork = true;
    EXPECT_EQ(Delivery(Output::Paper).deliver(printout), Outcome::Printed);
    EXPECT_EQ(server.jobs().size(), 1);
    EXPECT_THAT(
        printLog(),
        ElementsAre("見積書,日時=2024/05/01 09:05:07,担当=ビジター,番号=12,宛先=山田様 気付,名称=改修工事,合計=1000"));
}

TEST_F(Delivering, APausedPrinterIsToldBeforeTheJobIsSent)
{
    const PrintServer server;
    const Printout printout = estimate(1, {.name = PrintServer::paused});
    reply = [] { return Msg::noPressed; };
    EXPECT_EQ(Delivery(Output::Paper).deliver(printout), Outcome::Failed);
    EXPECT_THAT(messages,
                ElementsAre("プリンタ「Paused」は止まっています。動きだすと印刷されます\r今、送っておきますか"));
    EXPECT_THAT(server.jobs(), IsEmpty());
    EXPECT_THAT(printLog(), IsEmpty());

    reply = [] { return Msg::yesPressed; };
    EXPECT_EQ(Delivery(Output::Paper).deliver(printout), Outcome::Printed);
    EXPECT_EQ(server.jobs().size(), 1);
    EXPECT_THAT(printLog().value(0).toStdString(), testing::EndsWith(",状態=プリンタ待ち"));
}

TEST_F(Delivering, ASheetWithoutPaperIsMadeSmallerAsAWholeOrNotPrinted)
{
    const PrintServer server;
    const Printer a3{.name = PrintServer::office, .paper = paperSize("A3"), .landscape = true};
    Page page = a3.blankPage();
    const QRectF frame(QPointF(), page.printable().size());
    page.text(frame.topLeft(), "左上", {.name = "ＭＳ 明朝", .size = 20});
    page.text(frame.bottomRight() - QPointF(20, 10), "右下", {.name = "ＭＳ 明朝", .size = 20});
    const Printout printout{a3, "見積書", {page}, {"見積書"}};
    for (const int answer : {Msg::noPressed, Msg::yesPressed}) {
        reply = [=] { return answer; };
        EXPECT_EQ(Delivery(Output::Paper).deliver(printout) == Outcome::Printed, answer == Msg::yesPressed);
    }
    EXPECT_THAT(messages,
                testing::Each(QString("プリンタ「Office」では A3 の用紙は使えません。A4 に縮小して印刷しますか")));
    ASSERT_EQ(server.jobs().size(), 1);
    EXPECT_THAT(server.jobs()[0]["media-col"].toStdString(), testing::HasSubstr("x-dimension=21000"));
    const PdfPage printed = readPdf(server.pdfOf(server.jobs()[0])).value(0);
    EXPECT_NEAR(printed.sheet.width(), 210, 0.2);
    ASSERT_EQ(printed.words.size(), 2);
    for (const PdfPage::Word &word : printed.words)
        EXPECT_TRUE(QRectF(QPointF(4, 4), printed.sheet - QSizeF(8, 8)).contains(word.box)) << qPrintable(word.text);
}

TEST_F(Delivering, APdfThatCannotBeWrittenIsNoSuccessEvenWhenTheErrorIsIgnored)
{
    const QScopedValueRollback<decltype(reportError)> ignoring(reportError, [](auto &&...) { return Answer::Next; });
    SetPdfFileName("C:\\GONE\\out.pdf");
    EXPECT_EQ(Delivery(Output::Paper).deliver(estimate(1)), Outcome::Failed);
    EXPECT_THAT(printLog(), IsEmpty());
}

TEST_F(Delivering, AListThatWasNotPrintedSaysSo)
{
    const QScopedValueRollback<decltype(reportError)> ignoring(reportError, [](auto &&...) { return Answer::Next; });
    SetPdfFileName("C:\\GONE\\out.pdf");
    bool told = false;
    const User<frmPreview> user(
        [&](frmPreview &window) {
            told = true;
            press(window, "Alt+X"); // That is for the list behind it.
            EXPECT_FALSE(window.visible());
        },
        [](const frmPreview &window) { return window.lblMessage.caption() == "中断しました"; });
    EXPECT_EQ(Delivery(Output::Paper, Subject::List).deliver(estimate(1)), Outcome::Failed);
    EXPECT_TRUE(told);
}

TEST_F(Delivering, EachLogHasItsOwnSwitch)
{
    services.LogMode = MailLog;
    RegistOut(OutputKind::Print, {"見積書"});
    RegistOut(OutputKind::Mail, {.title = "件名", .addressee = "", .attachments = "a.pdf"});
    EXPECT_THAT(printLog(), IsEmpty());
    EXPECT_THAT(linesOf("C:\\EST\\mail.log"), ElementsAre("件名,日時=2024/05/01 09:05:07,宛先=,添付=a.pdf"));
}

TEST_F(Delivering, PrintingIsRefusedUntilThereIsAPrinter)
{
    for (const char *name : {"", "Office"}) {
        services.PrinterName = name;
        EXPECT_EQ(fpreviewCheck(), PrintCheck::Refused);
    }
    ASSERT_EQ(messages.size(), 2);
    EXPECT_THAT(messages[0].toStdString(), StartsWith("クイロンでプリンタの設定が"));
    EXPECT_THAT(messages[1].toStdString(), StartsWith("プリンタ「Office」につながりません"));
    services.PrinterName = "PDF";
    EXPECT_EQ(fpreviewCheck(), PrintCheck::Ready);

    const PrintServer server;
    services.PrinterName = "closed";
    EXPECT_EQ(fpreviewCheck(), PrintCheck::Ready);
    PrinterSelect();
    EXPECT_EQ(printer.name, "Closed");
    PrinterSelect("Gone"); // The pages are for nobody else.
    EXPECT_EQ(printer.name, "Gone");
}

TEST(Papers, HaveTheirCodes)
{
    const std::pair<const char *, int> cases[] = {{"A3", 8},  {"A4", 9},    {"A5", 11}, {"B4", 12}, {"B5", 13},
                                                  {"A2", 66}, {"葉書", 43}, {"A", 8},   {"", 256},  {"B9", 256}};
    for (const auto &[word, code] : cases)
        EXPECT_EQ(PaperCode(word), code) << word;
}
