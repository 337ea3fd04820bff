#include "pdf.h"
#include "print_room.h"

#include "printing/device/clsFont.h"
#include "printing/device/direct_print.h"
#include "printing/device/drawing_routines.h"
#include "printing/device/font_routines.h"

#include "platform/forms/surface.h"

using testing::ElementsAre;
using Alignment = FontSpec::Alignment;
using Underline = FontSpec::Underline;

namespace {

constexpr double fiveMillimetres = 5 * 72 / 25.4; // in points: a full-width character is 5 mm wide and high

struct Device : PrintRoom {
    Device() { device.FontSize(fiveMillimetres); }
    const Page &page() const { return printout.pages.last(); }

    Printout printout{.printer = {.name = "PDF"}};
    clsFont device{printout};
    FontSpec spec{.name = "ＭＳ 明朝", .size = fiveMillimetres};
};

}

TEST_F(Device, BeginsNoPageOnWhichNothingIsDrawn)
{
    device.NewPage();
    device.PrintText("  ");
    device.LineDot(5, 5, 0, 0);
    device.NewPage();
    device.PrintText("表紙");
    device.NewPage();
    device.NewPage();
    device.PrintText("内訳");
    device.NewPage();
    ASSERT_EQ(printout.pages.size(), 2);
    EXPECT_THAT(textsOf(page()), ElementsAre("内訳"));
}

TEST_F(Device, ClearsOnlyThePresentPageAndDrawsNothingAfterTheEnd)
{
    device.PrintText("表紙");
    device.NewPage();
    device.Cls();
    device.PrintText("下書き");
    device.Cls();
    device.EndDoc();
    device.PrintText("後から");
    ASSERT_EQ(printout.pages.size(), 1);
    EXPECT_THAT(textsOf(page()), ElementsAre("表紙"));

    device.AbtDoc();
    device.StrDoc();
    device.PrintText("やり直し");
    ASSERT_EQ(printout.pages.size(), 1);
    EXPECT_THAT(textsOf(page()), ElementsAre("やり直し"));
}

TEST_F(Device, TheBlackMixTakesTheColourFromLinesAndFillsButNotFromTexts)
{
    device.ForeColor = device.FillColor = rgb(255, 0, 0);
    device.DrawMode = clsFont::Mix::Blacken;
    device.PrintLine({0, 0}, {9, 9}, clsFont::Shape::FilledBox);
    device.PrintText("赤");
    const Page::Layer &drawn = page().layers().first();
    EXPECT_EQ(drawn.areas[0].fill.color, Black);
    EXPECT_EQ(drawn.strokes[0].pen.color, Black);
    EXPECT_EQ(drawn.texts[0].color, device.ForeColor);
}

TEST_F(Device, ConvertsBetweenUnits)
{
    EXPECT_DOUBLE_EQ(clsFont::ScaleX(72, Scale::Points, Scale::Pixels), 254);
    EXPECT_DOUBLE_EQ(clsFont::ScaleY(6, Scale::Characters, Scale::Millimetres), 25.4);
}

TEST_F(Device, FitsATextIntoAWidth)
{
    struct Case {
        QString text;
        clsFont::TooWide remedy;
        Alignment alignment;
        QString printed;
        double left, right;
    };
    // clang-format off
    const Case cases[] = {
        {"あい",         clsFont::TooWide::Cut,      Alignment::Centre, "あい",          6, 16},
        {"あい",         clsFont::TooWide::Cut,      Alignment::Right,  "あい",         12, 22},
        {"あいうえおか", clsFont::TooWide::Cut,      Alignment::Right,  "あいう…",      0, 20},
        {"あいうえおか", clsFont::TooWide::Condense, Alignment::Centre, "あいうえおか",  0, 22 * 0.98},
    };
    // clang-format on
    for (const Case &c : cases) {
        device.CurrentX = 0;
        EXPECT_EQ(device.PrintAdjustText(c.text, 22, c.remedy, c.alignment), c.printed);
        EXPECT_NEAR(page().texts().last().box().left(), c.left, 0.01);
        EXPECT_NEAR(page().texts().last().box().right(), c.right, 0.01);
        EXPECT_NEAR(device.CurrentX, c.right, 0.01);
        EXPECT_EQ(device.Font_.wide, 1);
    }
}

TEST_F(Device, WritesANameWholeIntoItsCellInTwoSmallLinesWhereOneCannotBeRead)
{
    const QRectF cell(10, 20, 30, 7);
    device.CurrentY = 21;
    device.PrintInCell("普通の名称一式", cell);
    EXPECT_THAT(textsOf(page()), ElementsAre("普通の名称一式"));
    device.NewPage();
    device.PrintInCell(QString("鉄筋").repeated(20), cell);
    ASSERT_EQ(page().texts().size(), 2);
    EXPECT_EQ(textsOf(page()).join(""), QString("鉄筋").repeated(20));
    for (const Page::Text &line : page().texts()) {
        EXPECT_TRUE(cell.contains(line.box()));
        EXPECT_GE(line.font.wide, leastReadable);
    }
}

TEST_F(Device, WrapsInTheFontThatItDraws)
{
    struct Case {
        QString text;
        double ratio;
        TextBlock block;
        QStringList lines;
    };
    // clang-format off
    const Case cases[] = {
        {"AB\r\nCD",     1,   {},       {"AB", "CD"}},
        {"あいうえ",     1,   {15},     {"あいう", "え"}},
        {"あいうえ",     2,   {21},     {"あい", "うえ"}},
        {"あいうえ",     150, {16},     {"あい", "うえ"}},
        {"あいう",       1,   {1},      {"あ", "い", "う"}},
        {"あい御中",     1,   {15},     {"あい", "御中"}},
        {"あいうえお",   1,   {5, 7},   {"あ", "い"}},
        {"あいうえお",   1,   {-10},    {"あいうえお"}},
    };
    // clang-format on
    for (const Case &c : cases) {
        device.NewPage();
        spec.ratio = c.ratio;
        device.ShowFont(c.text, 50, 0, spec, c.block);
        EXPECT_EQ(textsOf(page()), c.lines);
    }
}

TEST_F(Device, AlignsAndUnderlinesAStretchedText)
{
    spec.ratio = FontSpec::DoubleBoth;
    spec.underline = Underline::Double;
    EXPECT_NEAR(device.ShowFont("合計\r\n金", 10, 0, spec), 20, 0.01);
    EXPECT_NEAR(boxOf(page(), "金").top(), 12, 0.01);
    ASSERT_EQ(page().strokes().size(), 4);
    EXPECT_NEAR(page().strokes()[1].points[1].x(), 30, 0.01);
    EXPECT_NEAR(page().strokes()[1].points[1].y(), 11, 0.01);

    EXPECT_EQ(device.ShowFont("右", 10, 50, spec, {-40}), -40);
    EXPECT_NEAR(boxOf(page(), "右").right(), 50, 0.01);
    spec.align = Alignment::Spread;
    device.ShowFont("御見積", 10, 80, spec, {90});
    EXPECT_NEAR(boxOf(page(), "見").center().x(), 55, 0.01);
    EXPECT_NEAR(boxOf(page(), "積").right(), 100, 0.01);
}

TEST_F(Device, LaysItsBackgroundColourBehindEachLine)
{
    device.BackColor = rgb(255, 255, 0);
    device.ShowFont("一行目\r\n二", 10, 0, spec);
    const QList<Page::Area> &grounds = page().layers().first().areas;
    ASSERT_EQ(grounds.size(), 2);
    EXPECT_EQ(grounds[1].figure.bounds(), boxOf(page(), "二"));
}

TEST_F(Device, LaysStoredFontsOverEachOther)
{
    const FontSpec body{.name = "本文", .size = 10, .bold = true};
    const FontSpec item{.underline = Underline::Solid, .color = 255, .align = Alignment::Centre, .ratio = 4};
    FontSpec expected = item;
    expected.name = "本文";
    expected.size = 10;
    expected.bold = true;
    EXPECT_EQ(device.resolved({}, body, item), expected);
    EXPECT_EQ(device.resolved({.name = "選択", .size = 14}, body, {.size = 20}),
              (FontSpec{.name = "選択", .size = 14}));
    EXPECT_EQ(device.resolved({.name = "選択"}, body, {.name = "項目", .size = 20}),
              (FontSpec{.name = "項目", .size = 20}));
    EXPECT_EQ(device.resolved({}), look.EstFont);
}

TEST_F(Device, PadsByBytes)
{
    EXPECT_EQ(clsFont::FormatRight("12", 5), "   12");
    EXPECT_EQ(clsFont::FormatLeft(" あ", 5), "あ  ");
    EXPECT_EQ(clsFont::FormatCenter("あ", 6), "  あ");
    EXPECT_EQ(tried([] { clsFont::FormatLeft("あい", 3); }), Err::BadCall);
}

TEST_F(Device, AFontSurvivesItsArrayAndAnUnreadableElementStaysEmpty)
{
    const FontSpec font{"明朝", 10.5, true, true, Underline::Dotted, true, 7, 0xFF00FF, Alignment::Spread, 150};
    EXPECT_EQ(basQuillon::ArrayFont(basQuillon::FontArray(font)), font);
    EXPECT_EQ(basQuillon::ArrayFont({"明朝", "大", 0, -1}), (FontSpec{.name = "明朝", .bold = true}));
}

TEST_F(Device, PlacesATextInACornerAndNothingBeyondThePage)
{
    Page sheet(QSizeF(100, 60));
    EXPECT_EQ(basQuillon::ShowFont(sheet, "外", {101, 0}, spec), 0);
    EXPECT_TRUE(sheet.isEmpty());
    basQuillon::PlaceText(sheet, "右下", 9, {}, spec, {1, 2, 3, 4});
    EXPECT_NEAR(boxOf(sheet, "右下").right(), 97, 0.01);
    EXPECT_NEAR(boxOf(sheet, "右下").bottom(), 56, 0.01);
}

TEST_F(Device, DirectPrintingTakesTheTextsFromTheirTarget)
{
    using namespace basQuillon;
    printer = {.name = "PDF", .landscape = true};
    Page target;
    DirectPrintStart();
    for (const char *text : {"one", "two"}) {
        ShowFont(target, text, {250, 10}, spec);
        DirectPageEnd(device);
    }
    ASSERT_TRUE(DirectPrintEnd());
    const QList<PdfPage> pages = readPdf(realPdf());
    ASSERT_EQ(pages.size(), 2);
    EXPECT_EQ(pages[1].words.value(0).text, "two");
    EXPECT_TRUE(target.isEmpty());
    ShowFont(target, "three", {}, spec);
    EXPECT_THAT(textsOf(target), ElementsAre("three"));
}
