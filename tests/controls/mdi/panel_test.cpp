#include "panels.h"

#include "home.h"
#include "platform/files/file.h"
#include "platform/forms/waits.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Panel : testing::Test {
    const std::shared_ptr<frmPanels> form = std::make_shared<frmPanels>();
    MDIchild &one = form->mdiOne, &two = form->mdiTwo, &face = form->mdiFace, &other = form->mdiOther;
    Control &title = (form->show(), part(one, "TitleBar")), &frame = part(one, "sspFrame");

    void SetUp() override { form->take(); }
    void TearDown() override
    {
        form->unload();
        doEvents();
    }
    static Place placeOf(const Control &panel, const char *name)
    {
        return part(panel, QString::fromLatin1(name)).place();
    }
    static Color titleOf(const Control &panel) { return part(panel, "TitleBar").backColor(); }
};

}

TEST_F(Panel, LaysItsPartsOut)
{
    one.setScrollBars(Bars::Both);
    one.place({0, 0, 6000, 4000});
    EXPECT_EQ(placeOf(one, "TitleBar"), Place(80, 80, 5840, 270));
    EXPECT_EQ(placeOf(one, "cmdClose"), Place(5550, 30, 210, 210));
    EXPECT_EQ(placeOf(one, "cmdMax").left, 5330);
    EXPECT_EQ(placeOf(one, "cmdMin").left, 5120);
    EXPECT_EQ(placeOf(one, "HScroll"), Place(80, 3665, 5585, 255));
    EXPECT_EQ(placeOf(one, "VScroll"), Place(5665, 350, 255, 3315));
    EXPECT_EQ(placeOf(one, "pctRBcorner"), Place(5665, 3665, 255, 255));
    EXPECT_EQ(placeOf(one, "pctClient"), Place(80, 350, 5585, 3315));
    EXPECT_FLOAT_EQ(one.scaleTop(), 80 / 3.0f * 2 + 270);
    EXPECT_EQ(one.scaleLeft(), 80);
    EXPECT_EQ(one.scaleWidth(), 5585);
    EXPECT_EQ(one.scaleHeight(), 3315);
    one.setBorderStyle(mdBorder::固定);
    EXPECT_FLOAT_EQ(one.scaleWidth(), 6000 - 80 / 3.0f * 4);
    EXPECT_FALSE(part(one, "cmdMax").visible());
    one.setBorderStyle(mdBorder::なし);
    EXPECT_FALSE(part(one, "TitleBar").visible());
}

TEST_F(Panel, CutsALongCaptionBeforeItsButtons)
{
    const QString name = "設備&電気 鉄筋コンクリート造三階建事務所新築工事";
    one.setCaption(name);
    EXPECT_EQ(one.caption(), name);
    EXPECT_EQ(part(one, "lblCaption").caption(), "設備&&電気 鉄筋コンクリート造三階…");
    one.setWidth(9000);
    EXPECT_EQ(part(one, "lblCaption").caption(), "設備&&電気 鉄筋コンクリート造三階建事務所新築工事");
}

TEST_F(Panel, FollowsItsTitleInsideTheForm)
{
    drag(title, {1500, 100}, {{300, 150}, {600, 450}});
    EXPECT_EQ(one.place(), Place(900, 750, 4500, 3000));
    drag(title, {1500, 100}, {{300, 0}, {-6000, 0}});
    EXPECT_EQ(one.left(), 1200) << "outside the form it stays where it was";
    one.setWindowState(WindowState::Maximised);
    drag(title, {1500, 100}, {{300, 150}});
    EXPECT_EQ(one.left(), 1200);
}

TEST_F(Panel, AnEdgeIsDraggedWithABandAndAppliedAtTheEnd)
{
    form->take();
    drag(frame, {4485, 1500}, {{150, 0}, {450, 0}}, [&] {
        EXPECT_EQ(one.width(), 4500);
        EXPECT_EQ(placeOf(one, "TitleBar").width, 4340);
    });
    EXPECT_EQ(one.place(), Place(300, 300, 4950, 3000));
    EXPECT_EQ(placeOf(one, "TitleBar").width, 4790);
    EXPECT_THAT(form->take(), Contains("mdiOne Resize").Times(4));

    // clang-format off
    struct { Hand from; QPointF move; Place result; } const cases[] = {
        {{2000, 30},   {0, 300},      {300, 600, 4950, 2700}},      // top edge
        {{2000, 30},   {0, 6000},     {300, 2870, 4950, 430}},      // not below its least height: the bottom edge stays
    };
    // clang-format on
    for (const auto &c : cases) {
        drag(frame, c.from, {c.move});
        EXPECT_EQ(one.place(), c.result);
    }
    one.place({300, 300, 4500, 3000});
    drag(frame, {30, 1500}, {{3000, 0}});
    EXPECT_EQ(one.place(), Place(300, 300, 2000, 3000)) << "the right edge moves in";
    drag(frame, {1000, 1500}, {{450, 450}});
    EXPECT_EQ(one.place(), Place(300, 300, 2000, 3000)) << "inside nothing is dragged";
}

TEST_F(Panel, FollowsThePointerStepByStepWhenAskedTo)
{
    one.setResizeOnPlay(true);
    drag(frame, {4485, 1500}, {{150, 0}, {300, 0}, {450, 0}}, [&] { EXPECT_EQ(one.width(), 4950); });
    EXPECT_EQ(one.width(), 4950);
    drag(frame, {15, 1500}, {{150, 0}, {300, 0}, {450, 0}});
    EXPECT_EQ(one.place(), Place(750, 300, 4500, 3000));
    one.setScrollBars(Bars::Both);
    drag(part(one, "pctRBcorner"), {150, 150}, {{150, 150}, {300, 300}});
    EXPECT_EQ(one.place(), Place(750, 300, 4800, 3300));
}

TEST_F(Panel, MinimisedOnesStandInARow)
{
    const auto slots = [&] { return form->pctClient.tag().toStdString(); };
    click(part(face, "cmdMin"));
    click(part(other, "cmdMin"));
    EXPECT_EQ(face.place(), Place(0, 3570, 2000, 430));
    EXPECT_EQ(other.place(), Place(2000, 3570, 2000, 430));
    EXPECT_EQ(slots(), "11");
    EXPECT_EQ(face.scaleHeight(), 0);

    face.setScrollBars(Bars::Horizontal); // laid out again, it keeps its slot
    EXPECT_EQ(slots(), "11");
    doubleClick(part(face, "lblCaption"));
    EXPECT_EQ(face.place(), Place(300, 300, 4500, 3000));
    EXPECT_EQ(slots(), " 1");
    face.setCaption("x");
    other.setWindowState(WindowState::Normal);
    EXPECT_EQ(slots(), "");
    EXPECT_EQ(other.place(), Place(5100, 300, 4500, 3000));
}

TEST_F(Panel, WhatStandsInItHidesWithItAndComesBack)
{
    click(part(one, "cmdMin"));
    EXPECT_FALSE(form->txtOne.visible());
    one.setWindowState(WindowState::Minimised);
    one.setScrollBars(Bars::Vertical);
    click(part(one, "cmdMin"));
    EXPECT_TRUE(form->txtOne.visible());
    EXPECT_FALSE(form->lblHidden.visible());
    EXPECT_EQ(one.place(), Place(300, 300, 4500, 3000));
}

TEST_F(Panel, MaximisedItFillsWhatBarsLeaveOfItsContainer)
{
    click(part(face, "cmdMax"));
    EXPECT_EQ(face.place(), Place(0, 0, 12000, 4000));
    EXPECT_EQ(face.scaleLeft(), 0);
    EXPECT_EQ(face.scaleTop(), 270);
    click(part(face, "cmdMin"));
    click(part(face, "cmdMin"));
    EXPECT_EQ(face.place(), Place(300, 300, 4500, 3000)) << "the bounds from before it was maximised";

    class frmBars : public Form {
    public:
        frmBars() : Form("frmBars", "", 9000, 6000) {}
        // clang-format off
        PictureBox toolbox   {this, "toolBox",   {0,    0, 9000, 420}};
        PictureBox pctStatus {this, "pctStatus", {0, 5700, 9000, 300}};
        MDIchild   panel     {this, "panel",     {0,  600, 3000, 2000}};
        // clang-format on
    };
    const auto bars = std::make_shared<frmBars>();
    bars->show();
    doubleClick(part(bars->panel, "TitleBar"), {1000, 100});
    EXPECT_EQ(bars->panel.place(), Place(0, 420, 9000, 5280));
    bars->panel.setWindowState(WindowState::Normal);
    bars->toolbox.setVisible(false);
    click(part(bars->panel, "cmdMax"));
    EXPECT_EQ(bars->panel.place(), Place(0, 0, 9000, 5700));
    bars->unload();
}

TEST_F(Panel, TheFocusActivatesAndOnlyLeavingWithEverythingDeactivates)
{
    form->txtOne.setFocus();
    form->take();
    EXPECT_TRUE(one.active());
    click(part(one, "TitleBar"), {2000, 100});
    EXPECT_TRUE(form->txtOne.hasFocus()) << "an open editor stays open";
    EXPECT_THAT(form->take(), ElementsAre("mdiOne Resize", "mdiOne Click"));

    click(part(two, "TitleBar"), {2000, 100});
    EXPECT_THAT(form->take(), ElementsAre("mdiOne Deactivate", "mdiTwo Resize", "mdiTwo Click"));
    EXPECT_EQ(titleOf(one), SystemColor::InactiveTitle);
    EXPECT_EQ(titleOf(two), SystemColor::ActiveTitle);
    press(*form, "Tab");
    EXPECT_THAT(form->take(), ElementsAre("mdiTwo Deactivate", "mdiFace GotFocus"));

    one.setFocus();
    EXPECT_THAT(form->take(), ElementsAre("mdiFace Deactivate", "mdiOne GotFocus"));
    form->txtOne.setFocus();
    EXPECT_THAT(form->take(), IsEmpty());
}

TEST_F(Panel, TheFocusRestoresAMinimisedOne)
{
    one.setWindowState(WindowState::Minimised);
    two.setFocus();
    one.setFocus();
    EXPECT_EQ(one.windowState(), WindowState::Normal);
    EXPECT_EQ(one.place(), Place(300, 300, 4500, 3000));
}

TEST_F(Panel, MinimisedFromAnEditorItKeepsTheFocus)
{
    two.setWindowState(WindowState::Minimised);
    form->txtOne.setFocus();
    click(part(one, "cmdMin"));
    EXPECT_EQ(one.windowState(), WindowState::Minimised);
    EXPECT_EQ(two.windowState(), WindowState::Minimised);
    EXPECT_TRUE(one.active());
}

TEST_F(Panel, ClosingTellsFirstAndThenHides)
{
    one.on.mdiClose = [&] {
        EXPECT_TRUE(one.visible());
        one.setVisible(true);
    };
    click(part(one, "cmdClose"));
    EXPECT_FALSE(one.visible());
    form->take();
    one.setVisible(true);
    EXPECT_THAT(form->take(), Contains("mdiOne Activate"));
}

TEST_F(Panel, ItsFormMayEndInAnyOfItsEvents)
{
    for (const char *const pressed : {"cmdClose", "cmdMin", "cmdMax", "TitleBar", "sspFrame"}) {
        auto host = std::make_shared<frmPanels>();
        host->show();
        const auto end = [&host] {
            if (host)
                std::exchange(host, nullptr)->unload();
        };
        host->mdiOne.on.mdiClose = end;
        host->mdiOne.on.resize = end;
        Control &part = ::part(host->mdiOne, QString::fromLatin1(pressed));
        mouseDown(part, {15, 15});
        if (host)
            mouseUp(part, {15, 15});
        EXPECT_EQ(host, nullptr) << pressed;
    }
}

// The library's own errors go to its log and its own dialog, never to the host.
TEST_F(Panel, ReportsItsOwnErrors)
{
    const Home home;
    Folder::makeAll("C:\\EST");
    one.put("ErrorFileName", "C:\\EST\\mdi.log");
    one.put("Picture", Picture::empty({10, 10}));
    QString shown;
    form->timAnswer.setInterval(20);
    form->timAnswer.on.tick = [&] {
        for (const auto &f : Form::all())
            if (Control *leave = f->control("cmdExit")) {
                shown = f->control("lblErrorMsg")->caption() + '|' + f->control("lblErPoint")->caption();
                click(*f->control("cmdExpand"));
                click(*leave);
            }
    };
    one.call("ImageResize", {30000, 10});
    EXPECT_TRUE(shown.startsWith("380.") && shown.contains("|MDIchild ImageResize ")) << shown.toStdString();
    const QByteArray log = File::content("C:\\EST\\mdi.log");
    EXPECT_TRUE(log.startsWith("MDI 1.1.5 MDIchild ImageResize 380-") && log.count('\n') == 1) << log.toStdString();
    one.put("ErrorFileName", "");
}

TEST_F(Panel, AnArrayOfThemGrowsAndSharesItsEvents)
{
    class frmArray : public Form {
    public:
        frmArray() : Form("frmArray", "", 12000, 6000)
        {
            mdiDetail[0].setBorderStyle(mdBorder::固定);
            mdiDetail.on.click = [this](int index) { clicked.push_back(index); };
            mdiDetail.on.deactivate = [this](int index) { clicked.push_back(10 + index); };
        }
        std::vector<int> clicked;
        Array<MDIchild> mdiDetail{this, "mdiDetail", {{0, {0, 0, 3000, 2000}, "零"}, {1, {3300, 0, 3000, 2000}, "一"}}};
    };
    const auto host = std::make_shared<frmArray>();
    host->show();
    MDIchild &loaded = host->mdiDetail.load(3);
    EXPECT_FALSE(loaded.visible());
    EXPECT_EQ(loaded.borderStyle(), mdBorder::固定);
    loaded.place({6600, 0, 3000, 2000});
    loaded.setVisible(true);
    click(part(host->mdiDetail[1], "TitleBar"), {1000, 100});
    host->clicked.clear();
    click(part(loaded, "TitleBar"), {1000, 100});
    EXPECT_THAT(host->clicked, ElementsAre(11, 3));
    EXPECT_FALSE(host->mdiDetail[1].active());

    int closed = 0;
    host->mdiDetail.on.mdiClose = [&](int index) {
        ++closed;
        host->mdiDetail.unload(index);
    };
    loaded.setBorderStyle(mdBorder::可変);
    loaded.setWindowState(WindowState::Minimised);
    EXPECT_EQ(host->tag(), "1");
    host->mdiDetail.unload(3);
    EXPECT_FALSE(host->mdiDetail.has(3));
    EXPECT_EQ(host->tag(), "");
    for (const bool byHand : {true, false}) {
        MDIchild &closing = host->mdiDetail.load(3);
        closing.setVisible(true);
        byHand ? mouseDown(part(closing, "cmdClose")) : closing.finish();
        EXPECT_FALSE(host->mdiDetail.has(3)) << "it ends in its own event";
    }
    EXPECT_EQ(closed, 3);
    host->unload();
}

TEST_F(Panel, KeysTypedInItGoToTheHost)
{
    QString typed;
    one.on.keyPress = [&](char16_t &c) { typed += QChar(c); };
    one.setFocus();
    type(*form, "a1");
    form->txtTwo.setFocus();
    type(*form, "b");
    EXPECT_EQ(typed, "a1");
}
