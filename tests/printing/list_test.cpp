#include "pdf.h"
#include "print_room.h"
#include "print_server.h"
#include "user.h"

#include "printing/list/clsPrint.h"
#include "shell/core/build.h"
#include "shell/dialogs/frmStatus.h"

#include "platform/system/system.h"

#include <random>
#include <sys/resource.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using Column = ListPrinter::Column;
using Separator = ListPrinter::Separator;
using Stop = ListPrinter::Stop;

namespace {

struct List : PrintRoom {
    List()
    {
        list.Header = "一覧表";
        list.upSide = 16;
        list.bottomSide = 5;
        list.leftSide = 10;
        list.rightSide = 10;
    }
    const QList<Page> &pages() const { return list.printout().pages; }
    // The strip says for two seconds that it has finished.
    void finish()
    {
        const User<frmPreview> user([](frmPreview &window) { window.cmdEsc.press(); },
                                    [](frmPreview &window) { return window.timClose.running(); });
        list.fin();
    }

    clsPrint list;
    const QString csv = "C:\\EST\\list.csv";
};

void expectTidy(const Page &page)
{
    const QList<Page::Text> texts = page.texts();
    QList<QRectF> boxes;
    for (const Page::Text &text : texts) {
        const QRectF box = text.box().adjusted(0.01, 0.01, -0.01, -0.01);
        EXPECT_TRUE(page.printable().contains(box)) << qPrintable(text.text);
        for (qsizetype i = 0; i < boxes.size(); ++i)
            ASSERT_FALSE(boxes[i].intersects(box)) << qPrintable(text.text + " on " + texts[i].text);
        boxes += box;
    }
}

}

TEST_F(List, CellsAreFormattedAndCutByTheirColumn)
{
    struct Case {
        Column column;
        Value cell;
        QString printed;
    };
    // clang-format off
    const Case cases[] = {
        {{"", 12},                                  "あいうえお", "あいう"},
        {{"", 12},                                  "2005/01/02", "/01/02"},
        {{"", 30, Column::Number},                  1234567,      "1,234,567"},
        {{"", 30, Column::Number},                  0,            ""},
        {{"", 10, Column::Number},                  1234567,      "#1,23"},
        {{"", 0,  Column::Right},                   "隠す",       ""},
        {{.width = 10, .type = Column::Check},      "-3",         "■"},
        {{.width = 10, .type = Column::Check},      "",           "□"},
    };
    // clang-format on
    for (const Case &c : cases) {
        list.Arrange({.columns = {c.column, {"", 20}}, .Prev = Output::Preview});
        list.OneLine({"", {c.cell, "終"}});
        EXPECT_EQ(textsOf(pages()[0]).mid(3).join(""), c.printed + "終");
    }
}

TEST_F(List, ARowWithOneCellIsAHeadingAcrossTheColumns)
{
    list.Arrange({.columns = {{"", 5}, {"", 5}}});
    list.OneLine({"", {"第一部　建築工事", ""}});
    EXPECT_EQ(boxOf(pages()[0], "第一部　建築工事").left(), 10);
}

TEST_F(List, EveryRowStandsOnceAndInOrderAndNothingOverlaps)
{
    std::mt19937 random(7);
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    const QScopedValueRollback<decltype(monotonic)> still(monotonic, [] { return 0.0; });
    for (int round = 0; round < 12; ++round) {
        const Font font{"ＭＳ ゴシック", 7.0 + upTo(9)};
        const QList<Column> columns{{"番号", 16, Column::Right, font},
                                    {"名称", 20 + upTo(40), Column::Left, font},
                                    {"金額", 25, Column::Number, font}};
        clsPrint run;
        run.Header = QString("条件").repeated(upTo(60));
        run.PaperSize = upTo(1) ? "A4" : "B5";
        run.Orient = upTo(1) ? "縦" : "横";
        run.upSide = upTo(20);
        if (round % 3 == 0)
            run.dicArrange(columns, Output::Preview);
        else
            run.Arrange({.columns = columns, .Prev = Output::Preview, .vart = upTo(1) ? "true" : ""});
        QStringList numbers;
        for (int row = 0; row < 150; ++row) {
            numbers += "N" + QString::number(row);
            run.OneLine({"", {numbers.last(), QString("工").repeated(1 + upTo(30)), upTo(99'999'999)}});
        }

        QStringList printed;
        for (qsizetype i = 0; i < run.printout().pages.size(); ++i) {
            const Page &page = run.printout().pages[i];
            expectTidy(page);
            EXPECT_THAT(textsOf(page), Contains("名称"));
            EXPECT_THAT(textsOf(page), Contains(QString::number(i + 1)));
            printed += textsOf(page).filter("N");
        }
        EXPECT_EQ(printed, numbers);
    }
}

TEST_F(List, TheDictionaryFlowsThroughFourSetsBeforeItTurnsThePage)
{
    list.dicArrange({{"No", 10, Column::Right}, {"読み", 18}, {"漢字", 22}}, Output::Paper);
    for (int row = 1; pages().size() < 2; ++row)
        list.OneLine({"", {row, "ｶｸ", "角"}});
    EXPECT_EQ(textsOf(pages()[0]).count("読み"), 4);
    const qsizetype perSet = textsOf(pages()[0]).count("角") / 4;
    const QRectF second = boxOf(pages()[0], QString::number(perSet + 1));
    EXPECT_NEAR(second.right(), 10 + 66 + 10, 0.01);
    EXPECT_EQ(second.top(), boxOf(pages()[0], "角").top());
    finish();
    EXPECT_THAT(printLog(), ElementsAre("辞書,日時=2024/05/01 09:05:07,番号=一覧表"));
}

TEST_F(List, TotalsAndCountCloseTheTable)
{
    list.Arrange({.columns = {{"名称", 30},
                              {.title = "済", .width = 10, .type = Column::Check},
                              {.title = "金額", .width = 30, .align = Column::Number, .type = Column::Sum},
                              {.width = 30, .type = Column::Count, .countText = "計COUNT件"}},
                  .vart = "3d 13"});
    list.OneLine({"", {"甲", 1, 1500}});
    list.OneLine({"", {"乙", 0, "2,500"}});
    finish();
    list.fin();
    EXPECT_EQ(list.Break, Stop::None);
    EXPECT_THAT(textsOf(pages()[0]).last(4), ElementsAre("2,500", "合計", "4,000", "計2件"));
    EXPECT_EQ(std::ranges::count_if(pages()[0].strokes(),
                                    [](const Page::Stroke &rule) { return rule.points[0].x() == rule.points[1].x(); }),
              4);
    EXPECT_EQ(readPdf(realPdf()).size(), 1);
    EXPECT_EQ(printLog().size(), 1);
}

TEST_F(List, ALetterHeadStandsAboveTheTableOnTheFirstPageOnly)
{
    list.Orient = "縦";
    list.Arrange({.columns = {{"番号", 20}, {"名称", 60}}});
    list.DirectPrint("合計請求書", {ListPrinter::Across::Centre}, {ListPrinter::Down::Top}, Font{.size = 24});
    list.DirectPrint("山田建設\r\n", {ListPrinter::Across::Right}, {ListPrinter::Down::Top, 35});
    list.HeadNew(55);
    while (pages().size() < 2)
        list.OneLine({"", {"a", "b"}});
    EXPECT_NEAR(boxOf(pages()[0], "合計請求書").center().x(), 100, 0.01);
    EXPECT_NEAR(boxOf(pages()[0], "山田建設").right(), 190, 0.01);
    EXPECT_EQ(boxOf(pages()[0], "名称").top(), 16 + 55);
    EXPECT_EQ(boxOf(pages()[1], "名称").top(), 16);
}

TEST_F(List, AContinuedListLeavesTheRowsBeforeItClear)
{
    for (const bool Cont : {false, true}) {
        list.Arrange(
            {.columns = {{"番号", 20, Column::Left, {.size = Cont ? 20.0 : 9.0}}, {"名称", 60}}, .Cont = Cont});
        list.OneLine({"", {1, Cont ? "乙" : "甲"}});
    }
    ASSERT_EQ(pages().size(), 1);
    EXPECT_EQ(textsOf(pages()[0]).count("名称"), 2);
    expectTidy(pages()[0]);
}

TEST_F(List, AStoppedRunPrintsNothing)
{
    list.Arrange({.columns = {{"番号", 20}, {"名称", 60}}});
    list.OneLine({"1/9", {1, "甲"}});
    EXPECT_EQ(the<frmPreview>().lblMessage.caption(), "印刷中：1/9");
    the<frmPreview>().cmdEsc.press();
    const User<frmPreview> user([](frmPreview &window) {
        EXPECT_EQ(window.lblMessage.caption(), "印刷を中止しますか");
        press(window, "Return");
    });
    while (list.Break == Stop::None)
        list.Counter("2/9");
    list.OneLine({"", {"", "合計"}});
    list.fin();
    EXPECT_FALSE(File::exists(pdf));
    EXPECT_THAT(printLog(), IsEmpty());
}

TEST_F(List, IsNotPrintedOnASmallerPaperAgainstTheUsersWill)
{
    const PrintServer server;
    list.strPrinterName = PrintServer::office;
    list.PaperSize = "A3";
    reply = [] { return Msg::noPressed; };
    const User<frmPreview> user([](frmPreview &window) { press(window, "Return"); });
    list.Arrange({.columns = {{"番号", 20}, {"名称", 60}}});
    list.OneLine({"", {1, "甲"}});
    list.fin();
    EXPECT_EQ(list.Break, Stop::Stopped);
    EXPECT_EQ(messages.size(), 1);
    EXPECT_THAT(server.jobs(), IsEmpty());
}

TEST_F(List, AnExportKeepsEveryValueInItsColumn)
{
    const std::pair<Separator, QStringList> cases[] = {
        {Separator::Comma,
         {R"("一覧表")", R"("番号","名称","金額")", "12,\"塩ビ管 2\"\",\t継手\",1234.5", R"("ｍ3",,"1,000")"}},
        {Separator::Tab, {"一覧表", "番号\t名称\t金額", "12\t塩ビ管 2\", 継手\t1234.5", "ｍ3\t\t1,000"}}};
    for (const auto &[separator, lines] : cases) {
        ASSERT_EQ(list.Arrange(csv, {"番号", "名称", "金額"}, separator), 0);
        list.DirectPrint("合計請求書", {}, {});
        list.OneLine({"1/2", {12, "塩ビ管 2\",\t継手", 1234.5}});
        list.LineDraw();
        list.OneLine({"2/2", {"ｍ\uE565", {}, "1,000"}});
        list.fin();
        EXPECT_EQ(list.Break, Stop::None);
        EXPECT_EQ(linesOf(csv), lines);
    }
    EXPECT_THAT(printLog(), IsEmpty());
    EXPECT_EQ(list.Arrange("C:\\GONE\\list.csv", {"番号"}, Separator::Comma), Err::NoPath);
}

TEST_F(List, NoCellOfAnExportRunsAsAFormula)
{
    const QStringList formulas{"=1+1", "@SUM(A1)", "-2+A1", "+cmd|' /C calc'!A0", "＝1+1", " =1", "\t=1", "=\"1\""};
    const QStringList others{"-500 ", "-20%", "@1,200", "-", "'=1", "1=1"};
    for (const Separator separator : {Separator::Comma, Separator::Tab}) {
        ASSERT_EQ(list.Arrange(csv, {"=1+1"}, separator), 0);
        for (const QString &text : formulas + others)
            list.OneLine({"", {text}});
        list.fin();
        QStringList cells = linesOf(csv).mid(1);
        if (separator == Separator::Comma)
            for (QString &cell : cells)
                cell = cell.mid(1).chopped(1);
        for (qsizetype row = 0; row <= formulas.size(); ++row)
            EXPECT_TRUE(cells.value(row).startsWith(u'\'')) << cells.value(row).toStdString();
        EXPECT_EQ(cells.mid(1 + formulas.size(), others.size()), others);
    }
}

TEST_F(List, ACancelledExportLeavesTheOlderFile)
{
    File::replace(csv, "old");
    ASSERT_EQ(list.Arrange(csv, {"番号"}, Separator::Comma), 0);
    list.OneLine({"1", {1}});
    the<frmStatus>().cmdCancel.press();
    while (list.Break == Stop::None)
        list.OneLine({"2", {2}});
    list.fin();
    EXPECT_THAT(linesOf(csv), ElementsAre("old"));
    EXPECT_FALSE(the<frmStatus>().isLoaded());
}

TEST_F(List, AnExportOnAFullDiskSaysSoAndLeavesTheOlderFile)
{
    File::replace(csv, "old");
    rlimit before{};
    ::getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small{100, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    ::setrlimit(RLIMIT_FSIZE, &small);
    const int error = list.Arrange(csv, {"名称"}, Separator::Comma);
    for (int row = 0; row < 100; ++row)
        list.OneLine({"", {"改修工事"}});
    list.fin();
    ::setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_EQ(error, 0);
    EXPECT_EQ(list.Break, Stop::Stopped);
    EXPECT_EQ(messages.size(), 1);
    EXPECT_THAT(linesOf(csv), ElementsAre("old"));
}

TEST_F(List, AChartGetsItsSeriesOrIsRefusedWithoutAWindow)
{
    struct frmChart : Form, ChartWindow {
        frmChart() : Form("frmChart", "", 3000, 3000) {}
        void MenuChecked() override {}
    };
    const ListChart::Setup setup{.titles = {"日付", "金額", "", "利益率"}};
    clsPrint refused;
    refused.Arrange(setup);
    EXPECT_THAT(messages, ElementsAre("グラフの機能は使えません"));
    EXPECT_EQ(refused.Break, Stop::Stopped);

    const auto window = std::make_shared<frmChart>();
    const QScopedValueRollback<basBrisk::Factory> offered(basBrisk::NewChart, [&] { return window; });
    list.Header = "月別条件:成約";
    list.Arrange(setup);
    list.OneLine({"1", {"4月", "1,000", "x", 25}});
    list.OneLine({"*", {"合計", 1000, "", 25}});
    list.fin();
    const Chart &chart = window->mscGraph;
    EXPECT_TRUE(window->visible());
    EXPECT_EQ(chart.Footnote, "条件:成約");
    ASSERT_EQ(chart.SeriesCollection.size(), 2);
    EXPECT_TRUE(chart.SeriesCollection[1].SecondaryAxis);
    ASSERT_EQ(chart.DataGrid.size(), 1);
    EXPECT_EQ(chart.DataGrid[0].RowLabel, "4月");
    EXPECT_THAT(chart.DataGrid[0].Data, ElementsAre(Value(1000), Value(25)));
    window->unload();
}

TEST_F(List, LabelsFillASheetAndNoBlankOneFollows)
{
    list.labelArrange({{80, 50}, 2, 5, {std::nullopt, AddressField{{5, 5}, 30}}}, Output::Paper);
    for (int label = 1; label <= 20; ++label)
        list.LabelPrint({"", {"略", label == 20 ? "とても長い名前の株式会社御中" : QString::number(label)}});
    ASSERT_EQ(pages().size(), 2);
    EXPECT_EQ(boxOf(pages()[0], "10").topLeft(), QPointF(10 + 80 + 5, 16 + 200 + 5));
    EXPECT_EQ(boxOf(pages()[1], "11").topLeft(), QPointF(15, 21));
    EXPECT_NEAR(pages()[1].texts().last().box().width(), 30, 0.01);
    EXPECT_THAT(pages()[0].strokes(), IsEmpty());
}

TEST_F(List, APostcardHasItsCodeInTheBoxesAndItsAddressDownwards)
{
    list.postArrange({.fields = {{{30, 0}}, {{60, 10}, 12}}}, Output::Paper);
    list.postPrint({"", {"〒100-０００5", "12-3番地"}});
    ASSERT_EQ(pages().size(), 1);
    EXPECT_EQ(pages()[0].sheet, QSizeF(100, 148));
    EXPECT_EQ(textsOf(pages()[0]).join(""), "1000005一二-三番地");
    EXPECT_NEAR(boxOf(pages()[0], "5").left(), 10 + 30 + 42, 0.01);
    EXPECT_NEAR(boxOf(pages()[0], "地").bottom(), 16 + 10 + 12, 0.01);
}

TEST_F(List, AnEnvelopeChoosesTheHonorificAndKeepsItsTextsInTheirFields)
{
    const QRectF firm(50, 30, 16, 60);
    const Font large{.size = 24};
    list.MailArrange({.size = {90, 205},
                      .fields = {{.box = firm, .font = large, .honorific = "自動", .yieldsTo = 1},
                                 {.box = {20, 30, 12, 100}, .font = large, .honorific = "様"}}},
                     Output::Paper);
    list.MailPrint({"法人", {"(株)山田建設 第2営業所", ""}});
    list.MailPrint({"個人", {"山田", ""}});
    list.MailPrint({"法人", {"山田建設", "太郎"}});
    ASSERT_EQ(pages().size(), 3);
    EXPECT_EQ(textsOf(pages()[0]).join(""), "（株）山田建設第二営業所御中");
    EXPECT_EQ(textsOf(pages()[1]).join(""), "山田様");
    EXPECT_EQ(textsOf(pages()[2]).join(""), "山田建設太郎様");
    expectTidy(pages()[0]);
    for (const Page::Text &text : pages()[0].texts())
        EXPECT_TRUE(firm.adjusted(-0.01, -0.01, 0.01, 0.01).contains(text.box())) << qPrintable(text.text);
}

TEST_F(List, AnEnvelopeGoesOutOnItsStandardPaperWithItsPicturesInProportion)
{
    using Field = EnvelopeLayout::Field;
    folders.DataPath = folders.ProgPath;
    Picture::empty({40, 20}, Black).save(folders.DataPath + "logo.bmp");
    const auto logo = [](QSizeF size) { return Field{.kind = Field::Image, .box = {{}, size}, .file = "logo.bmp"}; };
    QList<Field> fields{logo({30, 0}), logo({0, 30}), logo({30, 30}), logo({0, 0}), logo({30, 30}), logo({9, 9})};
    fields[2].stretched = true;
    fields[5].file = "gone.bmp";
    list.MailArrange({.size = {330, 240}, .fields = fields}, Output::Paper);
    list.MailPrint({});

    ASSERT_EQ(pages().size(), 1);
    EXPECT_EQ(pages()[0].sheet, QSizeF(332, 240));
    QList<QSize> sizes;
    for (const Page::Layer &layer : pages()[0].layers())
        sizes += layer.pictures.value(0).box.size().toSize();
    EXPECT_THAT(sizes, ElementsAre(QSize(30, 15), QSize(60, 30), QSize(30, 30), QSize(11, 5), QSize(11, 5)));
}
