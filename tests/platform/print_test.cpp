#include "full_disk.h"
#include "home.h"
#include "pdf.h"
#include "print.h"
#include "print_server.h"

#include "platform/core/application.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/print/device_state.h"
#include "platform/print/print_job.h"

#include <gmock/gmock.h>
#include <QApplication>
#include <QDialog>
#include <QImage>
#include <QLineEdit>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTimer>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const Font mincho{"ＭＳ 明朝", 11};
constexpr QSizeF b5(182, 257);

Page letter(const Printer &printer, const QString &text = "御見積書")
{
    Page page = printer.blankPage();
    page.text({10, 10}, text, mincho);
    return page;
}

struct Pdf : testing::Test {
    Home home;
    Printer printer{.name = "PDF"};
    const QString path = "C:\\out.pdf";

    void SetUp() override { Printer::pdfFile = path; }
    void TearDown() override
    {
        Printer::pdfFile.clear();
        PrintJob::pdfFolder.clear();
        fileReply = nullptr;
    }
    QString written(const QList<Page> &pages)
    {
        PrintJob job(printer, "試験");
        for (const Page &page : pages)
            job.add(page);
        EXPECT_TRUE(job.finish());
        return QString::fromUtf8(Paths::real(path));
    }
};

}

TEST_F(Pdf, HoldsEachWordWhereThePageHasItOnSheetsOfAnySize)
{
    Page lying = Printer{.name = "PDF", .paper = b5, .landscape = true}.blankPage();
    lying.text({200, 150}, "一式工事人工", {.name = "ＭＳ ゴシック", .size = 9});
    lying.text({0, 30}, "1,234,567", {.name = "ＭＳ 明朝", .size = 14, .wide = 0.6});
    const QList<Page> pages{letter(printer), lying};

    const QString file = written(pages);
    const QList<PdfPage> read = readPdf(file);
    ASSERT_EQ(read.size(), 2);
    for (int i = 0; i < 2; ++i) {
        EXPECT_NEAR(read[i].sheet.width(), pages[i].sheet.width(), 0.2);
        EXPECT_NEAR(read[i].sheet.height(), pages[i].sheet.height(), 0.2);
        for (const Page::Text &text : pages[i].texts()) {
            const auto word = std::ranges::find(read[i].words, text.text, &PdfPage::Word::text);
            ASSERT_NE(word, read[i].words.end()) << qPrintable(text.text);
            const QRectF box = text.box().translated(pages[i].corner());
            EXPECT_NEAR(word->box.left(), box.left(), 0.1);
            EXPECT_NEAR(word->box.right(), box.right(), 0.1);
            EXPECT_NEAR(word->box.center().y(), box.center().y(), 0.5);
        }
    }
    EXPECT_THAT(outputOf("pdffonts", {file}).toStdString(), testing::ContainsRegex("Mincho.* yes +(yes|no) +yes"));
}

TEST_F(Pdf, LetsTheDarkerWinUnlessAFillCovers)
{
    constexpr Color red = rgb(255, 0, 0);
    constexpr Color band = rgb(200, 200, 255);
    Page page(QSizeF(100, 20));
    for (const double x : {0, 20, 40})
        page.line({x, 10}, {x + 15, 10}, {.width = 4});
    page.fill(QRectF(0, 0, 15, 20), {band});
    page.fill(QRectF(60, 0, 15, 20), {band});
    page.picture({20, 0, 15, 20}, Picture::empty({4, 4}, red), Page::Blend::Darkens);
    page.picture({60, 0, 15, 20}, Picture::empty({4, 4}, White), Page::Blend::Darkens);
    page.fill(QRectF(38, 0, 20, 20), {.color = White, .covers = true});

    const QImage image = QImage::fromData(outputOf("pdftoppm", {"-r", "25.4", written({page})}));
    const auto colorAt = [&](int x, int y) { return image.pixelColor(x, y).name(); };
    EXPECT_EQ(colorAt(7, 10), "#000000");
    EXPECT_EQ(colorAt(7, 3), "#c8c8ff");
    EXPECT_EQ(colorAt(27, 10), "#000000");
    EXPECT_EQ(colorAt(27, 3), "#ff0000");
    EXPECT_EQ(colorAt(47, 10), "#ffffff");
    EXPECT_EQ(colorAt(67, 10), "#c8c8ff");
}

TEST_F(Pdf, IsGreyWhenNoColourIsWanted)
{
    constexpr Color red = rgb(255, 0, 0);
    Page page(QSizeF(80, 20));
    page.fill(QRectF(0, 0, 15, 20), {red});
    page.line({22, 10}, {35, 10}, {red, 4});
    page.picture({40, 0, 15, 20}, Picture::empty({4, 4}, red), Page::Blend::Darkens);
    page.text({60, 0}, "■", {"ＭＳ ゴシック", 56}, red);
    printer.color = false;

    const QImage image = QImage::fromData(outputOf("pdftoppm", {"-r", "25.4", written({page})}));
    EXPECT_TRUE(image.allGray());
    for (const int x : {7, 27, 47, 70})
        EXPECT_NEAR(image.pixelColor(x, 10).red(), qGray(255, 0, 0), 2) << x;
}

TEST_F(Pdf, JoinsTheBitsOfAPictureWithWhatLiesBelow)
{
    using enum Page::Blend;
    Page page(QSizeF(100, 30), {5, 5, 5, 5});
    page.fill(QRectF(0, 10, 90, 10), {rgb(0, 0, 255)});
    for (const auto &[x, blend] : {std::pair{0.0, Erases}, {30.0, Inverts}, {60.0, Lightens}})
        page.picture({x, -10, 20, 30}, Picture::empty({4, 4}, rgb(255, 0, 0)), blend);

    const QImage image = QImage::fromData(outputOf("pdftoppm", {"-r", "25.4", written({page})}));
    const auto onPaperAndBlue = [&](int x) {
        QString names = image.pixelColor(x, 10).name() + ' ' + image.pixelColor(x, 20).name();
        return names.replace("fe", "ff"); // The renderer rounds down when it shrinks a picture.
    };
    EXPECT_EQ(onPaperAndBlue(15), "#000000 #ff0000");
    EXPECT_EQ(onPaperAndBlue(45), "#00ffff #ff00ff");
    EXPECT_EQ(onPaperAndBlue(75), "#ffffff #ff00ff");
    EXPECT_EQ(onPaperAndBlue(30), "#ffffff #0000ff");
}

TEST(PagePicture, HasTheDotsThatItsBoxNeeds)
{
    Page page;
    page.picture({0, 0, 18, 18}, Picture::empty({4000, 3000}), Page::Blend::Darkens);
    page.picture({0, 0, 18, 18}, Picture::empty({40, 3000}));
    EXPECT_EQ(page.layers()[0].pictures[0].picture.pixels(), QSize(425, 425));
    EXPECT_EQ(page.layers()[1].pictures[0].picture.pixels(), QSize(40, 425));
}

TEST_F(Pdf, TakesASheetThatWasScannedAt600Dpi)
{
    QImage scan(4960, 7016, QImage::Format_RGB32);
    scan.fill(Qt::red);
    File::replace("C:\\scan.png", "");
    ASSERT_TRUE(scan.save(QString::fromUtf8(Paths::real("C:\\scan.png"))));
    EXPECT_EQ(Picture::load("C:\\scan.png").pixels(), scan.size());
}

TEST_F(Pdf, ShowsTheUserDefinedThreeAsAThirdPower)
{
    EXPECT_EQ(widthOf("ｍ\uE565", mincho), widthOf("ｍ³", mincho));
    EXPECT_EQ(readPdf(written({letter(printer, "ｍ\uE565")}))[0].words.value(0).text, "ｍ³");
}

TEST_F(Pdf, AsksForAFileAndWritesNoneWhenCancelledOrDropped)
{
    PrintJob(printer, "捨てる").add(letter(printer));
    EXPECT_FALSE(File::exists(path));

    Printer::pdfFile.clear();
    Folder::make("C:\\見積");
    QString proposed;
    QStringList folders, answers{"C:\\見積\\a.pdf"};
    fileReply = [&](const FileQuestion &question) {
        proposed = question.name;
        folders += question.folder;
        return answers.isEmpty() ? std::nullopt : std::optional(answers.takeFirst());
    };
    PrintJob job(printer, "一覧 期間:2024/04/01");
    job.add(letter(printer));
    EXPECT_TRUE(job.finish());
    EXPECT_FALSE(job.finish());
    EXPECT_EQ(proposed, "一覧 期間20240401.pdf");
    EXPECT_THAT(folders, ElementsAre(folders[0], "C:\\見積\\"));
}

TEST_F(Pdf, AFolderThatDoesNotExistIsNamedAsItWasTyped)
{
    QStringList told;
    const QScopedValueRollback<decltype(msgBoxReply)> boxes(msgBoxReply,
                                                            [&](const QString &text, int, const QString &) {
                                                                told += text;
                                                                return Msg::okPressed;
                                                            });
    needApplication();
    QTimer user;
    user.callOnTimeout([&] {
        auto *const dialog = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        for (const char *name : {"C:\\なし\\a", "なし/a", "C:\\a"}) {
            if (!dialog)
                return;
            dialog->findChild<QLineEdit *>("fileNameEdit")->setText(name);
            dialog->accept();
        }
        user.stop();
    });
    user.start(1);
    EXPECT_EQ(askSaveFile({.filter = "PDF|*.pdf"}), "C:\\a.pdf");
    EXPECT_THAT(told, ElementsAre("C:\\なし\\a\rこのフォルダはありません", "なし/a\rこのフォルダはありません"));
}

TEST_F(Pdf, CompletesTheTypedNameAndAsksBeforeItReplacesAFileThatCannotBeKept)
{
    File::replace(path, "older");
    Printer::pdfFile.clear();
    QStringList typed{"C:\\out", "C:\\No.12"};
    std::optional<FullDisk> disk;
    fileReply = [&](const FileQuestion &) {
        if (disk)
            disk.reset();
        else
            disk.emplace(3);
        return typed.takeFirst();
    };
    const QScopedValueRollback<decltype(msgBoxReply)> no(
        msgBoxReply, [](const QString &, int, const QString &) { return Msg::noPressed; });
    PrintJob job(printer, "試験");
    job.add(letter(printer));
    EXPECT_TRUE(job.finish());
    EXPECT_EQ(File::size(path), 5);
    EXPECT_TRUE(File::exists("C:\\No.12.pdf"));
}

TEST_F(Pdf, TheNewestHasThePlainNameAndEachFormerItsDayAndTime)
{
    Printer::pdfFile.clear();
    fileReply = [&](const FileQuestion &) { return path; };
    for (const QString text : {"一", "一", "二", "二", "三", "一"}) {
        PrintJob job(printer, "試験");
        job.add(letter(printer, text));
        EXPECT_TRUE(job.finish());
        EXPECT_EQ(readPdf(QString::fromUtf8(Paths::real(path))).value(0).words.value(0).text, text);
    }
    QStringList kept;
    for (const QString &file : Folder::list("C:\\out ?*.pdf")) {
        EXPECT_TRUE(file.contains(QRegularExpression(R"(^out \d+月\d+日\d\d時\d\d分( \(\d\))?\.pdf$)")))
            << file.toStdString();
        kept += readPdf(QString::fromUtf8(Paths::real("C:\\" + file))).value(0).words.value(0).text;
    }
    EXPECT_THAT(kept, testing::UnorderedElementsAre("一", "二", "三"));
}

TEST(Printers, AreOnlyPdfWithoutAServer)
{
    EXPECT_THAT(Printer::installed(), ElementsAre("PDF"));
    EXPECT_TRUE(Printer().isPdf());
}

TEST(Printers, TellTheirBinsPapersAndBorders)
{
    const PrintServer server;
    EXPECT_THAT(Printer::installed(), ElementsAre("Office", "Asleep", "Closed", "Copier", "Paused", "Uneven", "PDF"));
    EXPECT_EQ(Printer::find("copier"), PrintServer::copier);
    EXPECT_EQ(Printer::find("Cop"), std::nullopt);
    Printer office{.paper = b5};
    EXPECT_THAT(office.bins(), ElementsAre(PaperBin{"自動", 7}, PaperBin{"手差し", 4}, PaperBin{"トレイ1", 257},
                                           PaperBin{"トレイ2", 258}));
    EXPECT_TRUE(office.takes(b5));
    EXPECT_FALSE(office.takes({297, 420}));
    EXPECT_NEAR(office.border().top(), 4.2, 0.2);
    EXPECT_NEAR(office.border().bottom(), 6, 0.1);
}

TEST(Printers, GetLyingPagesOnUprightSheetsWhereEachEdgeIsItsOwn)
{
    const PrintServer server;
    const Printer office{.name = PrintServer::office, .paper = b5, .landscape = true};
    Page page = office.blankPage();
    page.text({0, 0}, "表", mincho);
    page.text({page.printable().right() - widthOf("裏", mincho), 0}, "裏", mincho);
    PrintJob job(office, "見積書");
    job.add(page);
    ASSERT_TRUE(job.finish());
    const PdfPage printed = readPdf(server.pdfOf(server.jobs().value(0))).value(0);
    EXPECT_NEAR(printed.sheet.width(), b5.width(), 0.2);
    ASSERT_EQ(printed.words.size(), 2);
    EXPECT_NEAR(printed.words[0].box.bottom(), b5.height() - 6, 0.2);
    EXPECT_NEAR(printed.words[1].box.top(), 4.2, 0.2);
    EXPECT_LT(printed.words[1].box.right(), 10);
}

TEST(Printers, GetOneJobWithItsOptions)
{
    const PrintServer server;
    const Printer printer{.name = PrintServer::office, .paper = b5, .color = false, .bin = 258, .copies = 2};
    PrintJob job(printer, "見積書");
    job.add(letter(printer));
    job.add(letter(printer, "内訳書"));
    EXPECT_THAT(server.jobs(), testing::IsEmpty());
    ASSERT_TRUE(job.finish());

    const QList<PrintServer::Job> jobs = server.jobs();
    ASSERT_EQ(jobs.size(), 1);
    EXPECT_EQ(jobs[0]["job-name"], "見積書");
    EXPECT_EQ(jobs[0]["copies"], "2");
    EXPECT_EQ(jobs[0]["print-color-mode"], "monochrome");
    EXPECT_THAT(jobs[0]["media-col"].toStdString(), HasSubstr("x-dimension=18200 y-dimension=25700"));
    EXPECT_THAT(jobs[0]["media-col"].toStdString(), HasSubstr("media-source=tray-2"));
    EXPECT_EQ(readPdf(server.pdfOf(jobs[0])).size(), 2);
}

TEST(Printers, DoWhatOfficeAndUserHaveSetUnlessTheJobNamesIt)
{
    const PrintServer server;
    PrintServer::setOptions("Dest Copier UserCode=1234 PageSize=A4 landscape=true");
    const auto restore = qScopeGuard([] { PrintServer::setOptions(""); });
    const auto sent = [&](Printer printer) {
        printer.name = PrintServer::copier;
        PrintJob job(printer, "見積書");
        job.add(letter(printer));
        EXPECT_TRUE(job.finish());
        return server.jobs().last();
    };
    const PrintServer::Job plain = sent({});
    EXPECT_EQ(plain["UserCode"], "1234");
    for (const char *option : {"InputSlot", "sides", "PageSize", "landscape"})
        EXPECT_FALSE(plain.contains(option)) << option;
    EXPECT_THAT(plain["media-col"].toStdString(), testing::Not(HasSubstr("media-source")));

    EXPECT_EQ(sent({.landscape = true})["sides"], "two-sided-short-edge");
    EXPECT_EQ(sent({.landscape = true, .bothSides = false})["sides"], "one-sided");
    EXPECT_EQ(sent({.bothSides = true})["sides"], "two-sided-long-edge");
    PrintServer::setOptions("Dest Copier InputSlot=Tray1 Duplex=None ColorModel=RGB");
    EXPECT_FALSE(sent({.landscape = true}).contains("sides"));
    const PrintServer::Job chosen = sent({.color = false, .bothSides = true, .bin = 258});
    EXPECT_EQ(chosen["print-color-mode"], "monochrome");
    EXPECT_THAT(chosen["media-col"].toStdString(), HasSubstr("media-source=tray-2"));
    for (const char *option : {"InputSlot", "Duplex", "ColorModel"})
        EXPECT_FALSE(chosen.contains(option)) << option;
}

TEST(Printers, TellWhatKeepsThemFromPrinting)
{
    const PrintServer server;
    EXPECT_EQ(Printer{}.obstacle(), std::nullopt);
    EXPECT_EQ(Printer{.name = "PDF"}.obstacle(), std::nullopt);
    EXPECT_EQ(Printer{.name = "Gone"}.obstacle(), PrintObstacle::Missing);
    EXPECT_EQ(Printer{.name = PrintServer::asleep}.obstacle(), PrintObstacle::Off);
    EXPECT_EQ(Printer{.name = PrintServer::closed}.obstacle(), PrintObstacle::Refusing);
    EXPECT_EQ(Printer{.name = PrintServer::paused}.obstacle(), PrintObstacle::Stopped);
}

TEST(Printers, AreNotStoppedByATrayThatIsAlwaysEmpty)
{
    using enum PrintObstacle;
    const std::tuple<int, const char *, std::optional<PrintObstacle>> cases[] = {
        {IPP_PSTATE_IDLE, "none", {}},
        {IPP_PSTATE_IDLE, "media-empty-report", {}},
        {IPP_PSTATE_PROCESSING, "toner-low-report,media-empty-warning", {}},
        {IPP_PSTATE_PROCESSING, "media-empty-warning,media-needed-warning", NoPaper},
        {IPP_PSTATE_STOPPED, "media-empty-warning", NoPaper},
        {IPP_PSTATE_IDLE, "media-empty-error", NoPaper},
        {IPP_PSTATE_PROCESSING, "offline-report", Off},
        {IPP_PSTATE_STOPPED, "paused", Stopped},
    };
    for (const auto &[state, reasons, obstacle] : cases)
        EXPECT_EQ(obstacleIn(state, QByteArray(reasons).split(',')), obstacle) << reasons;
}

TEST(Printers, FailWhenTheJobIsRefusedOrTheServerGoneAndWorkWhenItIsBack)
{
    PrintServer server;
    PrintJob refused({.name = PrintServer::closed}, "見積書");
    refused.add(letter({}));
    EXPECT_EQ(tried([&] { refused.finish(); }), Err::PrinterFault);

    PrintJob job({}, "見積書");
    job.add(letter({}));
    server.stop();
    EXPECT_EQ(tried([&] { job.finish(); }), Err::PrinterFault);
    server.start();
    EXPECT_TRUE(job.finish());
    EXPECT_EQ(server.jobs().size(), 1);
}
