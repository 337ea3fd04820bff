#include "home.h"

#include "platform/controls/containers.h"
#include "platform/files/file.h"
#include "platform/forms/form.h"

#include <gmock/gmock.h>
#include <QImage>
#include <random>

namespace {

class Board : public Form {
public:
    Board() : Form("Board", "板", 4500, 3000) {}
    PictureBox pct{this, "pct", {150, 150, 3000, 1500}, "", {.back = White}};
};

std::set<Color> colors(const Picture &p)
{
    std::set<Color> found;
    for (int y = 0; y < p.pixels().height(); ++y)
        for (int x = 0; x < p.pixels().width(); ++x)
            found.insert(p.pixel(x, y));
    return found;
}

bool same(const Picture &a, const Picture &b)
{
    return a.bmp() == b.bmp();
}

TEST(Surface, FiguresDrawnTwiceRestoreWhatWasThere)
{
    const auto board = std::make_shared<Board>();
    PictureBox &pct = board->pct;
    pct.setScale(Scale::Pixels);
    pct.print("見積書 123");
    pct.box(20, 20, 90, 60, rgb(200, 30, 30), Surface::Paint::Filled);
    const Picture before = pct.drawing();

    std::mt19937 random(7);
    const auto any = [&](int limit) { return double(random() % unsigned(limit)); };
    for (const DrawMode mode : {DrawMode::Invert, DrawMode::Xor, DrawMode::NotXor})
        for (int figure = 0; figure < 40; ++figure) {
            const double a = any(200), b = any(100), c = any(200), d = any(100);
            const Color color = random() & 0xFFFFFF;
            pct.drawWidth = 1 + figure % 4;
            pct.fillStyle = figure % 2 ? FillStyle::Solid : FillStyle::None;
            pct.drawStyle = figure % 3 ? DrawStyle::Solid : DrawStyle::Dot;
            pct.drawMode = mode;
            const auto draw = [&] {
                switch (figure % 5) {
                case 0: return pct.line(a, b, c, d, color);
                case 1: return pct.line(a, b, a, d, color);
                case 2:
                    return pct.box(a, b, c, d, color,
                                   figure % 10 == 2 ? Surface::Paint::Filled : Surface::Paint::Outline);
                case 3: return pct.circle(a, b, 1 + c / 4, color, 0.7);
                case 4: return pct.polygon({{a, b}, {c, d}, {c, b}}, color);
                }
            };
            draw();
            EXPECT_FALSE(same(pct.drawing(), before)) << int(mode) << " " << figure;
            draw();
            ASSERT_TRUE(same(pct.drawing(), before)) << int(mode) << " " << figure;
        }
}

TEST(Surface, DrawingIsKeptUntilClearedOrSizedAnew)
{
    const auto board = std::make_shared<Board>();
    PictureBox &pct = board->pct;
    pct.box(0, 0, 600, 600, rgb(1, 2, 3), Surface::Paint::Filled);
    pct.move(300, 300);
    pct.setVisible(false);
    pct.setVisible(true);
    EXPECT_THAT(colors(pct.drawing()), testing::ElementsAre(rgb(1, 2, 3), White));
    pct.setWidth(3300);
    EXPECT_THAT(colors(pct.drawing()), testing::ElementsAre(White));
    pct.box(0, 0, 600, 600, rgb(1, 2, 3), Surface::Paint::Filled);
    board->unload();
    EXPECT_THAT(colors(pct.drawing()), testing::ElementsAre(White));
    board->unload();
}

TEST(Surface, ScalesMeasureTheSameThing)
{
    const auto board = std::make_shared<Board>();
    PictureBox &pct = board->pct;
    struct {
        Scale scale;
        double width, twip;
    } scales[] = {{Scale::Twips, 3000, 1},
                  {Scale::Pixels, 200, 1 / 15.0},
                  {Scale::Points, 150, 1 / 20.0},
                  {Scale::Millimetres, 52.9167, 25.4 / 1440}};
    for (const auto &s : scales) {
        pct.setScale(s.scale);
        EXPECT_NEAR(pct.innerWidth(), s.width, 1e-4);
        EXPECT_NEAR(pct.textWidth("工事"), 360 * s.twip, 1e-6);
        EXPECT_NEAR(pct.textHeight(), 180 * s.twip, 1e-6);
        EXPECT_NEAR(pct.toTwipsX(pct.fromTwipsX(123)), 123, 1e-6);
    }
    pct.setScale(-10, 10, 10, -10); // the second axis grows upwards
    EXPECT_EQ(pct.innerWidth(), 20);
    EXPECT_EQ(pct.innerHeight(), -20);
    pct.box(0, 0, 10, 10, Black, Surface::Paint::Filled);
    const Picture picture = pct.drawing();
    EXPECT_EQ(picture.pixel(150, 25), Black);
    EXPECT_EQ(picture.pixel(50, 25), White);
    EXPECT_EQ(picture.pixel(150, 75), White);
}

TEST(Surface, TextsFollowEachOther)
{
    const auto board = std::make_shared<Board>();
    PictureBox &pct = board->pct;
    pct.setFont({"ＭＳ ゴシック", 12});
    pct.print("見積", Surface::LineEnd::Without);
    EXPECT_EQ(pct.currentX, 480);
    pct.print("ab", Surface::LineEnd::Without);
    EXPECT_EQ(pct.currentX, 720);
    pct.print("\r\n次");
    EXPECT_EQ(pct.currentX, 0);
    EXPECT_EQ(pct.currentY, 480);
}

TEST(Font, MeasuresAreExactAndAddUp)
{
    struct {
        const char *name, *text;
        double ems;
    } cases[] = {{"ＭＳ ゴシック", "見積書", 3},
                 {"ＭＳ 明朝", "ｱｲｳ123", 3},
                 {"標準ゴシック", "\\1,000", 3},
                 {"標準明朝", "あa", 1.5},
                 {"Webdings", "56", 2}};
    for (const auto &c : cases)
        for (const double size : {9.0, 10.5, 13.3})
            EXPECT_NEAR(Font({c.name, size}).width(c.text), c.ems * size * 20, 1e-6) << c.name << size;
    EXPECT_EQ(Font({"System", 14}).width("あ"), Font({"System", 9}).width("あ"));
    const Font font{"ＭＳ Ｐゴシック", 11};
    EXPECT_NEAR(font.width("工事AVA件名"), font.width("工事A") + font.width("VA件名"), 1e-9);
    EXPECT_EQ(font.height(), 220);
}

TEST(Picture, IsAValue)
{
    QImage image(4, 2, QImage::Format_RGB32);
    image.fill(Qt::white);
    const Picture before(image);
    image.setPixelColor(0, 0, Qt::black);
    const Picture a(image);
    EXPECT_EQ(a.pixel(0, 0), Black);
    EXPECT_EQ(before.pixel(0, 0), White);
    EXPECT_EQ(a.turned(90).pixels(), QSize(2, 4));
    EXPECT_EQ(a.turned(90).pixel(1, 0), Black);
    EXPECT_EQ(Picture::empty({1, 1}, rgb(64, 128, 255)).gamma(1).pixel(0, 0), rgb(64, 128, 255));
    EXPECT_EQ(Picture::empty({1, 1}, rgb(64, 128, 255)).gamma(0).pixel(0, 0), Black);
    EXPECT_EQ(Picture::resource(":/icons/print.svg", {16, 16}).pixels(), QSize(16, 16));
    EXPECT_TRUE(Picture().scaled({5, 5}).isEmpty());
    EXPECT_EQ(Picture().pixel(0, 0), notSet);
    EXPECT_TRUE(Picture::resource(":/icons/missing.svg").isEmpty());
}

TEST(Picture, ADrawingFromOutsideThatHasNoEndIsRefused)
{
    const Home home;
    const QString path = "C:\\seal.svg", box = "<rect id='box' width='5' height='5'/>";
    QString nested = "<g id='g0'>" + box + "</g>";
    for (int level = 1; level <= 24; ++level)
        nested += QString("<g id='g%1'>").arg(level) + QString("<use xlink:href='#g%1'/>").arg(level - 1).repeated(10) +
                  "</g>";
    const QString photo =
        "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
    const struct {
        const char *what;
        QString content;
        bool isDrawn;
    } cases[] = {
        {"shapes", box + "<use xlink:href='#box' x='9'/><image width='5' height='5' xlink:href='" + photo + "'/>",
         true},
        {"glyphs that are used often", box + QString("<use xlink:href='#box'/>").repeated(5000), true},
        {"itself as a file", "<image width='5' height='5' xlink:href='" + home.path() + "/drives/c/seal.svg'/>", false},
        {"itself as a group", "<g id='a'><use xlink:href='#a'/></g>", false},
        {"itself as a whole", "<use xlink:href='#whole'/>", false},
        {"groups of groups", nested, false},
        {"a deep nest", QString("<g>").repeated(50000) + box + QString("</g>").repeated(50000), false},
    };
    for (const auto &c : cases) {
        File::replace(
            path, ("<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' id='whole'>" +
                   c.content + "</svg>")
                      .toUtf8());
        Picture picture;
        EXPECT_EQ(tried([&] { picture = Picture::load(path); }), c.isDrawn ? 0 : Err::BadPicture) << c.what;
        EXPECT_EQ(!picture.isEmpty(), c.isDrawn) << c.what;
    }
}

}
