#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/ranges.h"
#include "platform/forms/form.h"

#include "driver.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Sheet : public Form {
public:
    Sheet() : Form("Sheet", "用紙", 6000, 6000)
    {
        for (Control *c : controls())
            c->on.click = [this, c] { heard += c->name(); };
    }
    QStringList heard;

    // clang-format off
    Label        lbl     {this, "lbl", {0, 0, 100, 100}, "見積", {.autoSize = true, .font = {"ＭＳ ゴシック", 9}}};
    Frame        fra     {this, "fra", {0, 300, 3000, 1200}, "種類"};
    OptionButton optA    {fra,  "optA", {100, 300, 900, 255}, "甲"};
    OptionButton optB    {fra,  "optB", {1000, 300, 900, 255}, "乙"};
    OptionButton optC    {this, "optC", {0, 1600, 900, 255}, "丙"};
    CheckBox     chk     {this, "chk", {0, 2000, 900, 255}, "確認", {.value = 2}};
    RibbonButton rib     {this, "rib", {0, 2400, 400, 400}};
    TabControl   tab     {this, "tab", {3000, 0, 3000, 3000}, {"標準", "詳細", "その他(&Z)"}};
    Button       btnTab  {{tab, 1}, "btnTab", {100, 600, 900, 300}, "押す"};
    PictureBox   bar     {this, "bar", {0, 0, 10, 400}};
    TextBox      txt     {this, "txt", {3000, 3100, 900, 300}, "12"};
    UpDown       upd     {this, "upd", {3900, 3100, 240, 300}, txt, 1, 20};
    // clang-format on
};

TEST(Controls, LabelsFitTheirTextInTheNextStatement)
{
    const auto sheet = std::make_shared<Sheet>();
    EXPECT_EQ(sheet->lbl.width(), 360);
    sheet->lbl.setVisible(false);
    sheet->lbl.setCaption("見積書 12");
    EXPECT_EQ(sheet->lbl.width(), 810);
    EXPECT_EQ(sheet->lbl.height(), 180);
    sheet->lbl.setCaption("見積書\r\n請求書");
    EXPECT_EQ(sheet->lbl.width(), 540);
    EXPECT_EQ(sheet->lbl.height(), 360);
    sheet->lbl.setFont({"ＭＳ ゴシック", 18});
    EXPECT_EQ(sheet->lbl.width(), 1080);
    EXPECT_FALSE(sheet->visible());
    sheet->unload();
}

TEST(Controls, OneOptionOfAContainerIsChosen)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->optC.setValue(true);
    sheet->optA.setValue(true);
    sheet->optB.setValue(true);
    sheet->optB.setValue(true);
    EXPECT_FALSE(sheet->optA.value());
    EXPECT_TRUE(sheet->optB.value());
    EXPECT_TRUE(sheet->optC.value());
    sheet->optB.setValue(false); // none chosen
    EXPECT_THAT(sheet->heard, ElementsAre("optC", "optA", "optB"));
    sheet->unload();
}

TEST(Controls, ChangesInsideAClickRunAtOnce)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->rib.on.click = [&] {
        sheet->heard += sheet->rib.pressed() ? "in" : "out";
        if (sheet->rib.pressed()) {
            sheet->rib.setPressed(false);
            sheet->heard += "after";
        }
    };
    sheet->rib.setPressed(true);
    sheet->rib.setPressed(false);
    sheet->chk.on.click = [&] { sheet->chk.setState(CheckBox::State::Grey); }; // refused: set back
    sheet->chk.setValue(1);
    EXPECT_EQ(sheet->chk.state(), CheckBox::State::Grey);
    EXPECT_THAT(sheet->heard, ElementsAre("in", "out", "after"));
    EXPECT_EQ(tried([&] { sheet->chk.setState(CheckBox::State(3)); }), 380);
    sheet->unload();
}

TEST(Controls, AFrameDisablesItsContentsWithoutTouchingTheirFlags)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->show();
    sheet->fra.setEnabled(false);
    EXPECT_TRUE(sheet->optA.enabled());
    EXPECT_EQ(tried([&] { sheet->optA.setFocus(); }), 5);
    sheet->fra.setEnabled(true);
    EXPECT_EQ(tried([&] { sheet->optA.setFocus(); }), 0);
    sheet->unload();
}

TEST(Controls, PagesOfATabHideTheirControlsButKeepThemWithinReach)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->show();
    EXPECT_EQ(tried([&] { sheet->btnTab.setFocus(); }), 5);
    sheet->btnTab.setCaption("変更");
    EXPECT_TRUE(sheet->btnTab.visible());
    sheet->tab.setPage(1);
    sheet->tab.setPage(1);
    EXPECT_EQ(tried([&] { sheet->btnTab.setFocus(); }), 0);
    sheet->tab.setPage(9);
    EXPECT_EQ(sheet->tab.page(), 1);
    EXPECT_THAT(sheet->heard, ElementsAre("tab"));
    sheet->tab.setPage(0);
    EXPECT_FALSE(sheet->btnTab.hasFocus());
    sheet->unload();
}

TEST(Controls, ThePageHasChangedWhenTheFocusComes)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->show();
    sheet->tab.on.gotFocus = [&] { sheet->heard += QString("focus on %1").arg(sheet->tab.page()); };
    click(sheet->tab, {1000, 150});
    press(*sheet, "Right");
    sheet->tab.setPage(0);
    sheet->chk.setFocus();
    press(*sheet, "Alt+Z");
    EXPECT_THAT(sheet->heard, ElementsAre("tab", "focus on 1", "tab", "tab", "tab", "focus on 2"));
    sheet->unload();
}

TEST(Controls, TheUserChecksAndChooses)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->show();
    for (const int value : {0, 1, 0}) { // the grey one is emptied first
        click(sheet->chk, {100, 100});
        EXPECT_EQ(sheet->chk.state(), CheckBox::State(value));
    }
    type(*sheet, " ");
    EXPECT_EQ(sheet->chk.value(), 1);
    click(sheet->optA, {100, 100});
    click(sheet->optA, {100, 100});
    press(*sheet, "Down");
    EXPECT_TRUE(sheet->optB.value());
    EXPECT_TRUE(sheet->optB.hasFocus());
    EXPECT_THAT(sheet->heard, ElementsAre("chk", "chk", "chk", "chk", "optA", "optB"));
    sheet->unload();
}

TEST(Controls, UpDownCountsFromWhatWasTyped)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->show();
    sheet->txt.on.change = [&] { sheet->heard += sheet->txt.text(); };
    click(sheet->upd, {100, 50});
    click(sheet->upd, {100, 250});
    sheet->txt.setText("19.4");
    click(sheet->upd, {100, 50});
    click(sheet->upd, {100, 50});
    sheet->txt.setText("なし");
    click(sheet->upd, {100, 250});
    EXPECT_THAT(sheet->heard, ElementsAre("13", "12", "19.4", "20", "なし", "19"));
    sheet->unload();
}

TEST(Controls, DockedPicturesFollowTheWindow)
{
    const auto sheet = std::make_shared<Sheet>();
    sheet->bar.setDock(PictureBox::Bottom);
    EXPECT_EQ(sheet->bar.place(), Place(0, 5600, 6000, 400));
    sheet->setInnerSize(7500, 4500);
    EXPECT_EQ(sheet->bar.place(), Place(0, 4100, 7500, 400));
    sheet->bar.setHeight(600);
    EXPECT_EQ(sheet->bar.place(), Place(0, 3900, 7500, 600));
    sheet->unload();
}

}
