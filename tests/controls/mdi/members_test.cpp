#include "panels.h"

#include "controls/mdi/Polygon.h"

#include <QImage>

using testing::ElementsAre;

namespace {

struct Row {
    const char *name;
    quint32 id;
    Member::Kind kind;
    Member::Type type;
};
// clang-format off
constexpr Row panelRows[] = {
    {"onFocus", 0x60030070, Member::Method, Member::Nothing},
    {"Active", 0x68030046, Member::Property, Member::Boolean},
    {"BorderStyle", 0x68030045, Member::Property, Member::Long},
    {"Caption", 0x68030044, Member::Property, Member::String},
    {"HScrollMin", 0x68030043, Member::Property, Member::Long},
    {"HScrollMax", 0x68030042, Member::Property, Member::Long},
    {"VScrollMin", 0x68030041, Member::Property, Member::Long},
    {"VScrollMax", 0x68030040, Member::Property, Member::Long},
    {"HScrollValue", 0x6803003f, Member::Property, Member::Long},
    {"HscrollLargeChange", 0x6803003e, Member::Property, Member::Long},
    {"HscrollSmallChange", 0x6803003d, Member::Property, Member::Long},
    {"VScrollValue", 0x6803003c, Member::Property, Member::Long},
    {"VScrollLargeChange", 0x6803003b, Member::Property, Member::Long},
    {"VScrollSmallChange", 0x6803003a, Member::Property, Member::Long},
    {"ScrollBars", 0x68030039, Member::Property, Member::Long},
    {"Visible", 0x68030038, Member::Property, Member::Any},
    {"WindowState", 0x68030037, Member::Property, Member::Short},
    {"Show", 0x6003007b, Member::Method, Member::Nothing},
    {"Finish", 0x6003007c, Member::Method, Member::Nothing},
    {"SetFocus", 0x6003007d, Member::Method, Member::Nothing},
    {"Icon", 0x68030036, Member::Property, Member::PictureObject},
    {"ArrowVisible", 0x68030035, Member::Property, Member::Boolean},
    {"ArrowChar", 0x68030034, Member::Property, Member::String},
    {"ArrowColor", 0x68030033, Member::Property, Member::Colour},
    {"ArrowFontName", 0x68030032, Member::Property, Member::String},
    {"ArrowFontSize", 0x68030031, Member::Property, Member::Float},
    {"ArrowLeft", 0x68030030, Member::Property, Member::Float},
    {"ArrowPosition", 0x6803002f, Member::Property, Member::Short},
    {"ArrowTop", 0x6803002e, Member::Property, Member::Float},
    {"ArrowWidth", 0x6803002d, Member::ReadOnly, Member::Float},
    {"ArrowHeight", 0x6803002c, Member::ReadOnly, Member::Float},
    {"BackColor", 0x6803002b, Member::Property, Member::Colour},
    {"ForeColor", 0x6803002a, Member::Property, Member::Colour},
    {"Appearance", 0x68030029, Member::Property, Member::Short},
    {"AutoRedraw", 0x68030028, Member::Property, Member::Boolean},
    {"ScaleLeft", 0x68030027, Member::Property, Member::Float},
    {"ScaleTop", 0x68030026, Member::Property, Member::Float},
    {"Top", 0x68030025, Member::Property, Member::Float},
    {"Left", 0x68030024, Member::Property, Member::Float},
    {"ScaleWidth", 0x68030023, Member::Property, Member::Float},
    {"ScaleMode", 0x68030022, Member::Property, Member::Short},
    {"ScaleHeight", 0x68030021, Member::Property, Member::Float},
    {"MaxButton", 0x68030020, Member::Property, Member::Boolean},
    {"MinButton", 0x6803001f, Member::Property, Member::Boolean},
    {"ControlBox", 0x6803001e, Member::Property, Member::Boolean},
    {"ClientView", 0x6803001d, Member::Property, Member::Boolean},
    {"CLS", 0x60030081, Member::Method, Member::Nothing},
    {"Prints", 0x60030082, Member::Method, Member::Nothing},
    {"CurrentX", 0x6803001c, Member::Property, Member::Float},
    {"CurrentY", 0x6803001b, Member::Property, Member::Float},
    {"TextWidth", 0x60030083, Member::Method, Member::Float},
    {"TextHeight", 0x60030084, Member::Method, Member::Float},
    {"FontName", 0x6803001a, Member::Property, Member::String},
    {"FontSize", 0x68030019, Member::Property, Member::Float},
    {"Picture", 0x68030018, Member::Property, Member::PictureObject},
    {"ResizeOnPlay", 0x68030017, Member::Property, Member::Boolean},
    {"ImageLeft", 0x68030016, Member::Property, Member::Float},
    {"ImageTop", 0x68030015, Member::Property, Member::Float},
    {"ImageWidth", 0x68030014, Member::Property, Member::Float},
    {"ImageHeight", 0x68030013, Member::Property, Member::Float},
    {"ImageMove", 0x60030085, Member::Method, Member::Nothing},
    {"ImageVisible", 0x68030012, Member::Property, Member::Boolean},
    {"Stretch", 0x68030011, Member::Property, Member::Float},
    {"LabelLeft", 0x68030010, Member::Property, Member::Float},
    {"LabelTop", 0x6803000f, Member::Property, Member::Float},
    {"LabelWidth", 0x6803000e, Member::Property, Member::Float},
    {"LabelHeight", 0x6803000d, Member::Property, Member::Float},
    {"LabelMove", 0x60030086, Member::Method, Member::Nothing},
    {"LabelVisible", 0x6803000c, Member::Property, Member::Boolean},
    {"LabelCaption", 0x6803000b, Member::Property, Member::String},
    {"LabelFont", 0x6803000a, Member::Property, Member::FontObject},
    {"BoxBorderWidth", 0x68030009, Member::Property, Member::Short},
    {"BoxBorderColor", 0x68030008, Member::Property, Member::Long},
    {"BoxLeft", 0x68030007, Member::Property, Member::Float},
    {"BoxTop", 0x68030006, Member::Property, Member::Float},
    {"BoxWidth", 0x68030005, Member::Property, Member::Float},
    {"BoxHeight", 0x68030004, Member::Property, Member::Float},
    {"BoxMove", 0x60030087, Member::Method, Member::Nothing},
    {"BoxVisible", 0x68030003, Member::Property, Member::Boolean},
    {"BoxShape", 0x68030002, Member::Property, Member::Short},
    {"ErrorFileName", 0x68030001, Member::WriteOnly, Member::String},
    {"ImageTone", 0x60030088, Member::Method, Member::Nothing},
    {"ImageResize", 0x60030089, Member::Method, Member::Nothing},
    {"Rotate", 0x6003008a, Member::Method, Member::Nothing},
    {"hDC", 0x68030000, Member::ReadOnly, Member::Long},
    {"ImagePush", 0x6003008b, Member::Method, Member::Nothing},
    {"ImagePop", 0x6003008c, Member::Method, Member::Nothing},
};
// clang-format on

struct Loaded {
    const std::shared_ptr<frmPanels> form = std::make_shared<frmPanels>();
    MDIchild &panel = form->mdiOne;
    Loaded() { form->load(); }
    ~Loaded() { form->unload(); }
};

}

TEST(PanelMembers, StandInTheirPublishedOrderWithIdsAndTypes)
{
    const Loaded form;
    const Row *row = panelRows;
    for (const Member &m : form.panel.members()) {
        ASSERT_NE(row, std::end(panelRows));
        EXPECT_STREQ(m.name, row->name);
        EXPECT_EQ(m.id, row->id) << m.name;
        EXPECT_EQ(m.kind, row->kind) << m.name;
        EXPECT_EQ(m.type, row->type) << m.name;
        ++row;
    }
    EXPECT_EQ(row, std::end(panelRows));
}

// What is put comes back, by name and by id; what no number of the type holds is an error.
TEST(PanelMembers, KeepWhatTheirTypeHolds)
{
    const Loaded form;
    MDIchild &panel = form.panel;
    const QStringList computed{"Active",    "HScrollValue", "VScrollValue", "Visible",   "WindowState",
                               "Icon",      "Picture",      "ScaleLeft",    "ScaleTop",  "Top",
                               "Left",      "ScaleWidth",   "ScaleHeight",  "LabelFont", "Stretch",
                               "ScaleMode", "FontName",     "ArrowFontName"};
    for (const Row &row : panelRows) {
        if (row.kind != Member::Property || computed.contains(row.name))
            continue;
        const int value = row.type == Member::Boolean ? -1 : 1;
        tried([&] { panel.put(row.name, 0); }); // some begin at 1
        panel.put(row.id, value);
        if (row.type == Member::String) {
            EXPECT_EQ(panel.get<QString>(row.name), "1") << row.name;
            continue;
        }
        EXPECT_EQ(panel.get<int>(row.name), value) << row.name;
        EXPECT_EQ(tried([&] { panel.put(row.id, "abc"); }), 13) << row.name;
        const double beyond = row.type == Member::Short ? 32768 : 4294967296;
        const bool whole = row.type == Member::Short || row.type == Member::Long || row.type == Member::Colour;
        EXPECT_TRUE(!whole || tried([&] { panel.put(row.id, beyond); }) == 6) << row.name;
    }
}

TEST(PanelMembers, TheContainersOwnAnswerNothing)
{
    const Loaded form;
    MDIchild &panel = form.panel;
    EXPECT_TRUE(panel.get("Visible").isEmpty());
    panel.put("Visible", false);
    panel.call("Show");
    EXPECT_TRUE(panel.visible());
    panel.put("Left", 750);
    EXPECT_EQ(panel.left(), 750);
    EXPECT_EQ(panel.get<float>("Left"), 0);
}

TEST(PanelMembers, SavedAndReadAgainLeavesDefaultsOut)
{
    class frmBag : public Form {
    public:
        explicit frmBag(const PropertyBag &bag) : Form("frmBag", "", 9000, 6000) { panel.design(bag); }
        MDIchild panel{this, "mdiPanel"};
    };
    const auto plain = std::make_shared<frmBag>(PropertyBag());
    MDIchild &panel = plain->panel;
    EXPECT_EQ(panel.width(), 3000);
    EXPECT_EQ(panel.height(), 600);
    EXPECT_EQ(panel.borderStyle(), mdBorder::可変);
    EXPECT_EQ(panel.caption(), "mdiPanel");
    EXPECT_TRUE(panel.properties().keys().isEmpty());

    panel.setMinButton(false);
    panel.setScrollBars(Bars::Both);
    panel.setCaption("明細");
    panel.place({150, 300, 4500, 3000});
    panel.setBorderStyle(mdBorder::固定);
    const PropertyBag bag = panel.properties();
    EXPECT_EQ(bag.keys(),
              QStringList({"Left", "Top", "Width", "Height", "Min", "BorderStyle", "ScrollBars", "Caption"}));
    plain->unload();

    const auto again = std::make_shared<frmBag>(bag);
    EXPECT_EQ(again->panel.place(), Place(150, 300, 4500, 3000));
    EXPECT_EQ(again->panel.borderStyle(), mdBorder::固定);
    EXPECT_FALSE(again->panel.minButton());
    EXPECT_EQ(again->panel.scrollBars(), Bars::Both);
    EXPECT_EQ(again->panel.properties().keys(), bag.keys());
    again->unload();
}

TEST(PanelMembers, RefusedScrollValuesArePassedOverButForOne)
{
    const Loaded form;
    MDIchild &panel = form.panel;
    panel.setVScrollMax(100);
    panel.setVScrollMax(40000);
    EXPECT_EQ(panel.vScrollMax(), 100);
    form.form->take();
    panel.setVScrollValue(101);
    EXPECT_EQ(panel.vScrollValue(), 0);
    panel.setVScrollValue(50);
    panel.setVScrollValue(50);
    EXPECT_THAT(form.form->take(), ElementsAre("mdiOne VScrollChange"));
    panel.setHScrollSmallChange(0);
    EXPECT_EQ(panel.hScrollSmallChange(), 1);
    EXPECT_EQ(tried([&] { panel.setVScrollSmallChange(0); }), 380);
    EXPECT_EQ(tried([&] { panel.setVScrollSmallChange(40000); }), 6);
    EXPECT_EQ(tried([&] { panel.put("ScaleWidth", -9000); }), 0);
}

TEST(Overlays, StandAroundTheBox)
{
    const Loaded form;
    MDIchild &panel = form.panel;
    panel.put("ArrowFontSize", 12);
    panel.call("BoxMove", {1000, 1000, 2000, 1000});
    const float w = panel.get<float>("ArrowWidth"), h = panel.get<float>("ArrowHeight");
    // clang-format off
    struct { int position; const char *arrow; float left, top; } const cases[] = {
        {1, "m", 1000 - w, 1000 - h},           {2, "i", 2000 - w / 2, 1000 - h}, {3, "l", 3000, 1000 - h}, {4, "f", 3000, 1500 - h / 2},
        {5, "j", 3000, 2000},                   {6, "h", 2000 - w / 2, 2000},     {7, "k", 1000 - w, 2000}, {8, "g", 1000 - w, 1500 - h / 2},
        {9, "g", 3000, 2000},
    };
    // clang-format on
    panel.put("ArrowVisible", true);
    for (const auto &c : cases) {
        panel.put("ArrowPosition", c.position);
        EXPECT_EQ(panel.get<QString>("ArrowChar"), c.arrow) << c.position;
    }
    panel.put("ArrowPosition", 4);
    EXPECT_EQ(panel.get<float>("ArrowLeft"), 3000);
    EXPECT_TRUE(panel.get<bool>("ArrowVisible"));
    panel.put("ArrowPosition", 0);
    EXPECT_FALSE(panel.get<bool>("ArrowVisible"));
    EXPECT_EQ(panel.get<float>("ArrowTop"), 2000);

    panel.put("BoxVisible", false);
    panel.put("BoxWidth", 0);
    EXPECT_FALSE(panel.get<bool>("BoxVisible"));
    panel.put("BoxWidth", 600);
    EXPECT_TRUE(panel.get<bool>("BoxVisible"));
    panel.call("LabelMove", {Variant(), Variant(), 900});
    EXPECT_EQ(panel.get<float>("LabelWidth"), 900);
    EXPECT_EQ(panel.get<float>("LabelLeft"), 0);
}

TEST(Images, AreResampledTurnedAndTakenBack)
{
    const Loaded form;
    MDIchild &panel = form.panel;
    QImage picture(200, 100, QImage::Format_RGB32);
    picture.fill(QColor(64, 64, 64));
    picture.setPixelColor(0, 0, Qt::red);
    panel.put("Picture", Picture(picture));
    panel.call("ImagePush");
    std::vector<std::pair<float, float>> sizes;
    panel.on.imageResize = [&](float width, float height) { sizes.push_back({width, height}); };

    panel.call("Rotate", {1});
    const Picture turned = panel.get<Picture>("Picture");
    EXPECT_EQ(turned.pixels(), QSize(100, 200));
    EXPECT_EQ(turned.pixel(99, 0), rgb(255, 0, 0));
    EXPECT_EQ(panel.place(), Place(300, 300, 3000, 4500));

    panel.call("ImageResize", {40, 30});
    EXPECT_EQ(panel.get<Picture>("Picture").pixels(), QSize(40, 30));
    EXPECT_THAT(sizes, ElementsAre(std::pair(1500.0f, 3000.0f), std::pair(600.0f, 450.0f)));

    panel.call("ImagePop");
    EXPECT_EQ(panel.get<Picture>("Picture").pixels(), QSize(200, 100));
    EXPECT_EQ(panel.place(), Place(300, 300, 4500, 3000));

    panel.put("ScaleMode", int(Scale::Pixels));
    panel.call("BoxMove", {10, 20, 30, 40});
    panel.call("ImagePush");
    panel.call("BoxMove", {0, 0, 1, 1});
    panel.call("ImagePop");
    EXPECT_EQ(panel.get<float>("BoxTop"), 20);
    EXPECT_EQ(panel.get<float>("BoxWidth"), 30);

    panel.call("ImageTone", {0});
    EXPECT_EQ(panel.get<Picture>("Picture").pixel(5, 5), rgb(64, 64, 64));
    panel.call("ImageTone", {100});
    EXPECT_EQ(panel.get<Picture>("Picture").pixel(5, 5), Black);
}

TEST(PolygonTest, DrawsWhatHasARule)
{
    class frmShape : public Form {
    public:
        frmShape() : Form("frmShape", "", 6000, 3000) {}
        Polygon shape{this, "shape", {0, 0, 1500, 1500}};
    };
    const auto form = std::make_shared<frmShape>();
    form->load();
    Polygon &shape = form->shape;
    const auto &surface = dynamic_cast<const Surface &>(part(shape, "surface"));
    const auto at = [&](int x, int y) { return surface.drawing().pixel(x, y) == plain(shape.backColor()) ? '.' : '#'; };
    const auto corners = [&] {
        return std::string{at(3, 3),   at(50, 3), at(96, 3),  at(3, 50), at(50, 50),
                           at(96, 50), at(3, 96), at(50, 96), at(96, 96)};
    };

    EXPECT_EQ(corners(), ".#..#.###") << "a black triangle with its apex at the top middle";
    shape.setTagPosition(tyTagPosition::下);
    EXPECT_EQ(corners(), "###.#..#.");
    shape.setPolygonStyle(tyPolygonStyle::菱形);
    EXPECT_EQ(corners(), ".#.###.#.");
    shape.setFillStyle(tyFillStyle::透明);
    EXPECT_EQ(at(50, 50), '.');
    shape.setPolygonStyle(tyPolygonStyle::台形);
    EXPECT_EQ(corners(), ".........");

    shape.put("PolygonStyle", 5);
    shape.setBorderWidth(50);
    shape.setTagPoint(101);
    shape.put("TagPosition", 40000);
    EXPECT_EQ(shape.polygonStyle(), tyPolygonStyle::台形);
    EXPECT_EQ(shape.borderWidth(), 1);
    EXPECT_EQ(shape.tagPoint(), 50);
    EXPECT_TRUE(shape.properties().find("TagPosition"));
    form->unload();
}
