#include "estimates.h"
#include "full_disk.h"
#include "names.h"
#include "office.h"
#include "pdf.h"
#include "print_room.h"
#include "print_server.h"
#include "user.h"

#include "mail_server.h"

#include "printing/dialogs/frmPrinter.h"
#include "printing/frmEstPrint.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/text/text_conversion.h"

#include <QJsonObject>
#include <QRegularExpression>

using namespace basEstimate;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct PrintingDialog : PrintRoom {
    PrintingDialog()
    {
        Folder::makeAll("C:\\EST\\DATA");
        basQuillon::useDataFolder("C:\\EST\\DATA\\");
        fillEvenly(document, document.estm(0), {2, 2});
        document.cover.Face[Cover::Name] = document.cover.Face[Cover::Customer] = awkwardName;
    }
    ~PrintingDialog() override
    {
        if (dialog->isLoaded())
            dialog->unload();
    }

    // The user presses 印刷 when he has made his choice, and gives up if the dialog stays or comes back.
    bool print(const std::function<void(frmEstPrint &)> &choose = [](frmEstPrint &) {})
    {
        std::optional<User<frmEstPrint>> givingUp;
        const User<frmEstPrint> user([&](frmEstPrint &shown) {
            choose(shown);
            shown.cmdOk.press();
            givingUp.emplace([](frmEstPrint &again) { again.cmdEsc.press(); });
        });
        choice = {.document = &document, .EstNum = 12};
        if (!dialog->ask(choice) || !dialog->record(document))
            return false;
        dialog->deliver();
        return true;
    }

    static void storeFormats(const QString &neededRank = {})
    {
        QList<PrintFormat> formats = pfLoad("C:\\none.mit", DocumentKind::Estimate).formats;
        formats[firstUserFormat].PrintEnable = neededRank;
        pfPut(formatFilePath(DocumentKind::Estimate), formats);
    }

    clsEstimate document;
    PrintChoice choice;
    QScopedValueRollback<Company> firm{company, {}};
    const std::shared_ptr<frmEstPrint> dialog = std::make_shared<frmEstPrint>();
};

}

TEST_F(PrintingDialog, AFreshInstallationPrintsOnceItHasAPrinter)
{
    services.PrinterName.clear();
    EXPECT_FALSE(print());
    EXPECT_EQ(messages.size(), 1);

    services.PrinterName = "PDF";
    EXPECT_TRUE(print());
    EXPECT_TRUE(choice.recalculate);
    EXPECT_EQ(choice.feature, "見積書印刷");
    const QList<PdfPage> pages = readPdf(realPdf());
    ASSERT_EQ(pages.size(), 3);
    EXPECT_NEAR(pages[0].sheet.width(), 257, 0.5);
    EXPECT_EQ(printLog().size(), 1);
}

TEST_F(PrintingDialog, CopiesPaperAndTrayReachThePrinterAsOneJob)
{
    PrintServer server;
    services.PrinterName = PrintServer::office;
    EXPECT_TRUE(print([](frmEstPrint &shown) {
        shown.txtTime.setText("2");
        shown.cmbPaperFeed.setListIndex(shown.cmbPaperFeed.count() - 1);
    }));
    const QList<PrintServer::Job> jobs = server.jobs();
    ASSERT_EQ(jobs.size(), 1);
    EXPECT_EQ(jobs[0]["copies"], "2");
    EXPECT_THAT(jobs[0]["media-col"].toStdString(), HasSubstr("tray-2"));
    EXPECT_THAT(jobs[0]["media-col"].toStdString(), HasSubstr("18200"));
    EXPECT_EQ(printLog().size(), 1);
}

TEST_F(PrintingDialog, NoOtherPrinterTakesThePlaceOfOneThatIsGone)
{
    const PrintServer server;
    services.PrinterName = "Gone";
    EXPECT_FALSE(print([](frmEstPrint &shown) { EXPECT_EQ(shown.lblPrinter.caption(), "Gone (つながりません)"); }));
    EXPECT_THAT(messages.value(0).toStdString(), testing::StartsWith("プリンタ「Gone」につながりません"));
    EXPECT_THAT(server.jobs(), testing::IsEmpty());
}

TEST_F(PrintingDialog, TheLabelNamesThePrinterThatPrints)
{
    const PrintServer server;
    services.PrinterName = PrintServer::office;
    QList<PrintFormat> formats = pfLoad("C:\\none.mit", DocumentKind::Estimate).formats;
    formats += formats[firstUserFormat];
    formats[firstUserFormat].Printer = "Laser of the head office";
    formats[firstUserFormat + 1].Printer = PrintServer::uneven;
    pfPut(formatFilePath(DocumentKind::Estimate), formats);
    const QScopedValueRollback<decltype(basBrisk::setPrinter)> asking(basBrisk::setPrinter, frmPrinter::setPrinter);
    EXPECT_TRUE(print([](frmEstPrint &shown) {
        shown.cmbFormPrint.setListIndex(2);
        EXPECT_EQ(shown.lblPrinter.caption(), PrintServer::uneven);
        shown.cmbFormPrint.setListIndex(1);
        EXPECT_EQ(shown.lblPrinter.caption(), PrintServer::office);
        const User<frmPrinter> user([](frmPrinter &choice) {
            choice.cmbPrinter.setText(PrintServer::copier);
            choice.cmdOk.press();
        });
        shown.cmdPrinter.press();
        shown.cmbFormPrint.setListIndex(0);
        EXPECT_EQ(shown.lblPrinter.caption(), PrintServer::copier);
    }));
    EXPECT_THAT(server.jobs().value(0)["job-printer-uri"].toStdString(), testing::EndsWith("/Copier"));
}

TEST_F(PrintingDialog, AMemberCanChooseOnlyTheCostPrintsThatHeMayMake)
{
    add("佐藤", "B");
    signIn(1);
    constexpr DocumentKind kind = DocumentKind::Estimate;
    for (const auto right : {Right::PrintComparison, Right::PrintParts, Right::PrintPartCosts})
        members.PermitTable[right(kind)] = 1;
    members.PermitTable[Right::PrintCosts(kind)] = 3;
    members.PermitTable[Right::PrintParts(kind)] = 3;
    members.PermitTable[Right::ShowCosts(kind)] = 3;

    print([](frmEstPrint &shown) {
        shown.chkGenkaPrint.setValue(true);
        EXPECT_FALSE(shown.opEstCost.enabled());
    });
    EXPECT_EQ(choice.right, Right::PrintCosts(kind));

    print([](frmEstPrint &shown) {
        EXPECT_FALSE(shown.chkGenkaPrint.value());
        shown.chkGenkaPrint.setValue(true);
        shown.chkBuibetu.setValue(true);
        EXPECT_FALSE(shown.chkGenkaPrint.value());
    });
    EXPECT_EQ(choice.right, Right::PrintParts(kind));

    deny(Right::ShowCosts(kind));
    print([](frmEstPrint &shown) {
        EXPECT_FALSE(shown.chkGenkaPrint.enabled());
        shown.chkBuibetu.setValue(true);
        EXPECT_FALSE(shown.chkGenkaPrint.enabled());
    });
}

TEST_F(PrintingDialog, ABillThatIsPaidInPartsAsksForItsPart)
{
    document.cover.Face[Cover::Total] = "1000";
    for (const auto &[kind, thisTime, later, part] : {std::tuple(DocumentKind::Bill, "400", "600", true),
                                                      {DocumentKind::Bill, "", "1000", true},
                                                      {DocumentKind::Bill, "1000", "", false},
                                                      {DocumentKind::Estimate, "400", "600", false}}) {
        document.cover.Face[Cover::ThisTime] = thisTime;
        document.cover.Face[Cover::Later] = later;
        const User<frmEstPrint> user([&](frmEstPrint &shown) {
            EXPECT_EQ(shown.chkThisTime.value(), part);
            shown.cmdEsc.press();
        });
        choice = {.document = &document, .wk = kind};
        EXPECT_FALSE(dialog->ask(choice));
    }
}

TEST_F(PrintingDialog, AFormMayAskForAnApproval)
{
    storeFormats("B");
    services.PrintDefault = "=== BA1UE";
    add("部長", "B");
    add("課長", "C");
    members.NetWork = true;
    EXPECT_FALSE(print());
    document.cover.permits = {{2, {}}};
    EXPECT_FALSE(print());
    EXPECT_THAT(messages, testing::Each(QString("この印刷用紙はBﾗﾝｸ以上の承認が必要です")));
    document.cover.permits += Permit{1, {}};
    EXPECT_TRUE(print());
}

TEST_F(PrintingDialog, AChoiceEndsWithItsPrintout)
{
    EXPECT_TRUE(print([](frmEstPrint &shown) { shown.cmbNumB.setListIndex(2); }));
    print([](frmEstPrint &shown) {
        EXPECT_EQ(shown.cmbNumB.listIndex(), 0);
        shown.cmbNumB.setListIndex(2);
        shown.chkItem.setValue(false); // With the cover alone the list is grey, and does not count.
        shown.chkDetail.setValue(false);
    });
    EXPECT_THAT(outputOf("pdftotext", {realPdf(), "-"}).toStdString(), HasSubstr("￥１"));
}

TEST_F(PrintingDialog, TrayAndKindOfCostPrintStayChosen)
{
    const PrintServer server;
    services.PrinterName = PrintServer::office;
    print([](frmEstPrint &shown) {
        shown.cmbPaperFeed.setListIndex(2);
        shown.chkGenkaPrint.setValue(true);
        shown.opCost.setValue(true);
    });
    services.PrinterName = "PDF";
    print([](frmEstPrint &shown) {
        EXPECT_EQ(shown.cmbPaperFeed.text(), "自動");
        EXPECT_FALSE(shown.chkGenkaPrint.value());
        shown.chkBuibetu.setValue(true);
    });
    services.PrinterName = PrintServer::office;
    print([](frmEstPrint &shown) {
        EXPECT_EQ(shown.cmbPaperFeed.listIndex(), 2);
        shown.chkGenkaPrint.setValue(true);
        EXPECT_TRUE(shown.opCost.value());
    });
    EXPECT_EQ(choice.feature, "見積書原価印刷");
    EXPECT_EQ(server.jobs().last()["media-col"], server.jobs().first()["media-col"]);
}

TEST_F(PrintingDialog, OnlyAPaperWithTheTotalHasGoneOutToTheCustomer)
{
    using Outcome = PrintDialog::Outcome;
    const std::pair<std::function<void(frmEstPrint &)>, Outcome> papers[] = {
        {[](frmEstPrint &) {}, Outcome::GivenOut},
        {[](frmEstPrint &shown) {
             shown.chkItem.setValue(false);
             shown.chkDetail.setValue(false);
         },
         Outcome::GivenOut},
        {[](frmEstPrint &shown) {
             shown.chkFace.setValue(false);
             shown.chkItem.setValue(false);
         },
         Outcome::Kept},
        {[](frmEstPrint &shown) { shown.cmbNumB.setListIndex(2); }, Outcome::Kept},
        {[](frmEstPrint &shown) { shown.chkGenkaPrint.setValue(true); }, Outcome::Kept}};
    for (const auto &[choose, outcome] : papers) {
        const User<frmEstPrint> user([&](frmEstPrint &shown) {
            choose(shown);
            shown.cmdOk.press();
        });
        choice = {.document = &document, .EstNum = 12};
        ASSERT_TRUE(dialog->ask(choice) && dialog->record(document));
        EXPECT_EQ(choice.isForCustomer, outcome == Outcome::GivenOut);
        EXPECT_EQ(dialog->deliver(), outcome);
    }
}

TEST_F(PrintingDialog, TheOwnFormComesBackAfterWhatHasOnlyTheStandardOne)
{
    storeFormats();
    print([](frmEstPrint &shown) {
        shown.cmbFormPrint.setListIndex(1);
        for (CheckBox *box : {&shown.chkGenkaPrint, &shown.chkBuibetu}) {
            box->setValue(true);
            EXPECT_EQ(shown.cmbFormPrint.listIndex(), 0);
            box->setValue(false);
            EXPECT_EQ(shown.cmbFormPrint.listIndex(), 1);
        }
    });
}

TEST_F(PrintingDialog, AMarginIsStoredAmongWhatAnotherStationHasChangedMeanwhile)
{
    storeFormats();
    const QString path = formatFilePath(DocumentKind::Estimate);
    EXPECT_TRUE(print([&](frmEstPrint &shown) {
        shown.cmbFormPrint.setListIndex(1);
        shown.txtTop.setText("20");
        QList<PrintFormat> theirs = pfLoad(path, DocumentKind::Estimate).formats;
        for (PrintFormat &format : theirs)
            format.LeftMargin = 30;
        theirs += theirs[firstUserFormat];
        pfPut(path, theirs);
    }));
    dialog->unload();
    const QList<PrintFormat> stored = pfLoad(path, DocumentKind::Estimate).formats;
    ASSERT_EQ(stored.size(), firstUserFormat + 2);
    EXPECT_EQ(stored[firstUserFormat].TopMargin, 20);
    EXPECT_EQ(stored[firstUserFormat].LeftMargin, 30);
}

TEST_F(PrintingDialog, ADamagedFormatFileIsNeverWrittenOver)
{
    storeFormats();
    const QString path = formatFilePath(DocumentKind::Estimate);
    const QByteArray whole = File::content(path);
    EXPECT_TRUE(print([](frmEstPrint &shown) { shown.cmbFormPrint.setListIndex(1); }));
    dialog->unload();
    EXPECT_FALSE(File::exists(path.chopped(3) + "bak"));

    File::replace(path, whole.left(700));
    reply = [] { return Msg::noPressed; };
    EXPECT_TRUE(print([](frmEstPrint &shown) { shown.txtTop.setText("20"); }));
    dialog->unload();
    EXPECT_EQ(messages.size(), 1);
    EXPECT_EQ(File::content(path), whole.left(700));
}

TEST_F(PrintingDialog, OnlyThePdfOfThisRunIsMailed)
{
    const MailServer server;
    basQuillon::exSave(basQuillon::NameFileName(), "[MAILSERVER]", {server.address()});
    useOfficeAccount("office@example.com", "secret");
    services.PdfPrinter = "PDF";
    const auto mailTo = [](const QString &address) {
        return [address](frmEstPrint &shown) {
            shown.chkMail.setValue(true);
            shown.txtMail.setText(address);
        };
    };
    EXPECT_FALSE(print(mailTo("nobody")));
    EXPECT_THAT(messages, ElementsAre("ﾒｰﾙｱﾄﾞﾚｽが間違えています"));

    EXPECT_TRUE(print(mailTo("customer@example.com")));
    EXPECT_EQ(server.lastMail()["subject"].toString(), "見積書[" + awkwardName + "]");
    const QJsonObject attached = server.lastMail()["files"].toObject();
    ASSERT_EQ(attached.size(), 1) << "A job may be called anything, and its mail goes out all the same.";
    EXPECT_TRUE(attached.keys()[0].endsWith(".pdf"));
    EXPECT_TRUE(QByteArray::fromHex(attached.begin()->toString().toUtf8()).startsWith("%PDF"));

    const auto left = [] { return Folder::list("C:\\EST\\*.pdf"); };
    const auto protect = [&](bool isProtected) {
        for (const QString &file : left())
            File::setReadOnly("C:\\EST\\" + file, isProtected);
    };
    const qsizetype papers = left().size();
    server.forget();
    protect(true);
    {
        const FullDisk disk(1000);
        const QScopedValueRollback<decltype(reportError)> ignoring(reportError,
                                                                   [](auto &&...) { return Answer::Next; });
        print(mailTo("competitor@example.com"));
    }
    EXPECT_TRUE(server.lastMail().isEmpty()) << "It brings what was written for another customer.";
    EXPECT_EQ(Printer::pdfFile, "");
    protect(false);

    EXPECT_TRUE(print([&](frmEstPrint &shown) {
        mailTo("boss@example.com")(shown);
        shown.chkGenkaPrint.setValue(true);
        shown.opEstCost.setValue(true);
    }));
    EXPECT_EQ(server.lastMail()["subject"].toString(), "見積原価対照書[" + awkwardName + "]");
    EXPECT_LE(left().size(), papers) << "Each mail leaves its paper behind.";
}

TEST_F(PrintingDialog, ALetterThatHasNotGoneComesBackAsItWasWritten)
{
    struct Memo : Form, basBrisk::MemoWindow {
        explicit Memo(QStringList &all) : Form("Memo", "", 1000, 1000), shown(all) {}
        QStringList &shown;
        std::optional<QString> editMemo(const QString &, const QString &, Form *, Saving) override { return {}; }
        std::optional<MailText> editMail(const MailText &text, Form &) override
        {
            shown += text.body;
            return MailText{text.address, text.title, "三行の手紙"};
        }
    };
    QStringList shown;
    const QScopedValueRollback<basBrisk::Factory> factory{basBrisk::NewMemo,
                                                          [&] { return std::make_shared<Memo>(shown); }};
    useOfficeAccount("office@example.com", "secret");
    services.PdfPrinter = "PDF";
    document.cover.Face[Cover::Name] = "改修";
    const QScopedValueRollback<int> member(members.ChergeNum);
    for (const int writer : {1, 1, 2}) { // The document has changed meanwhile, and nothing was printed.
        members.ChergeNum = writer;
        const User<frmEstPrint> user([](frmEstPrint &asking) {
            asking.chkMail.setValue(true);
            asking.txtMail.setText("customer@example.com");
            asking.cmdOk.press();
        });
        choice = {.document = &document, .EstNum = 12};
        EXPECT_TRUE(dialog->ask(choice));
    }
    ASSERT_EQ(shown.size(), 3);
    EXPECT_NE(shown[0], shown[1]);
    EXPECT_EQ(shown[1], "三行の手紙");
    EXPECT_EQ(shown[2], shown[0]) << "It is not his.";
}

TEST_F(PrintingDialog, AMailTellsNoMoreThanItsPaper)
{
    const MailServer server;
    basQuillon::exSave(basQuillon::NameFileName(), "[MAILSERVER]", {server.address()});
    useOfficeAccount("office@example.com", "secret");
    services.PdfPrinter = "PDF";
    const auto mailed = [&](BlankFigures blank) {
        EXPECT_TRUE(print([blank](frmEstPrint &shown) {
            shown.chkMail.setValue(true);
            shown.txtMail.setText("competitor@example.com");
            shown.cmdExpand.press();
            shown.cmbNumB.setListIndex(int(blank));
            shown.chkThisTime.setValue(true);
        }));
        const QJsonObject mail = server.lastMail();
        return mail["subject"].toString() + mail["body"].toString() + mail["files"].toObject().keys().join(u' ');
    };
    const QString before = mailed(BlankFigures::All);
    const Money total = document.Total(Side::Estimate);
    document.estm(1).price(1, Side::Estimate, 7'654'321);
    document.Account();
    ASSERT_NE(document.Total(Side::Estimate), total);
    EXPECT_EQ(difference(mailed(BlankFigures::All), before), "") << "The paper has no figures.";

    const Money whole = document.Total(Side::Estimate), asked = trunc(whole / 4);
    document.cover.agree(Payments{.total = whole}.withOpen(asked));
    static const QRegularExpression figure(R"(\d{1,3}(,\d{3})+)");
    for (const QRegularExpressionMatch &each : figure.globalMatch(basQuillon::Z2A(mailed(BlankFigures::None))))
        EXPECT_EQ(toMoney(each.captured()), asked) << "The paper asks for another sum.";
}
