#include "driver.h"
#include "print.h"

#include "platform/controls.h"
#include "platform/forms/screen.h"
#include "shell/core/look.h"
#include "shell/files/file_names.h"
#include "shell/text/text_parts.h"
#include "shell/windows/control_routines.h"
#include "shell/windows/ime_link.h"
#include "shell/windows/screen_font.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

namespace {

using namespace basQuillon;

struct Window : Form {
    explicit Window(Font font = {.name = "ＭＳ Ｐゴシック"}) : Form("Window", "", 9000, 6000)
    {
        setFont(font);
        grid.setRows(100);
        grid.setCols(3);
    }
    // clang-format off
    Grid       grid   {this, "grid",   {   0,    0, 4000, 2000}};
    TextBox    editor {this, "editor", {   0,    0, 1000,  300}};
    TextBox    other  {this, "other",  {-75000, 0, 1000,  300}};
    VScrollBar bar    {this, "bar",    {5000,    0,  250, 2000}};
    CheckBox   check  {this, "check",  {5500,    0, 1000,  300}, "工程表"};
    Label      label  {this, "label",  {5500,  500, 1000,  300}, "名称"};
    PictureBox toolBox{this, "toolBox",{   0, 5000, 9000,  600}};
    Button     tool   {toolBox, "tool",{   0,    0,  570,  570}, "表紙"};
    // clang-format on
};

TEST(WheelScroll, MovesWithinTheLimits)
{
    const auto window = std::make_shared<Window>();
    window->show();
    window->bar.setMax(10);
    window->bar.setValue(9);
    for (const auto &[delta, value] : {std::pair{-120, 10}, {-120, 10}, {240, 8}, {2400, 0}}) {
        WheelScroll(window->bar, {delta, 0, 0});
        EXPECT_EQ(window->bar.value(), value);
    }
    Grid &grid = window->grid;
    grid.setTopRow(1);
    const int last = grid.bottomRow();
    for (const auto &[delta, limit, top] :
         {std::tuple{-360, 0, 4}, {-120, last + 4, 4}, {-120, last + 5, 5}, {600, 0, 5}, {480, 0, 1}}) {
        WheelScroll(grid, {delta, 0, 0}, limit);
        EXPECT_EQ(grid.topRow(), top) << delta << ' ' << limit;
    }
    window->unload();
}

TEST(CellEditor, FollowsTheCellAndHidesWithIt)
{
    const auto window = std::make_shared<Window>();
    window->show();
    window->grid.move(300, 400);
    window->grid.setRow(2);
    window->grid.setCol(1);
    PlaceCellEditor(window->grid, window->editor);
    EXPECT_TRUE(window->editor.visible() && window->editor.hasFocus());
    EXPECT_EQ(window->editor.top(), 400 + Twips(window->grid.cellTop()));
    window->grid.setTopRow(50);
    PlaceCellEditor(window->grid, window->editor);
    EXPECT_FALSE(window->editor.visible());
    window->unload();
}

TEST(CopyIfBlank, FillsEachFromTheOther)
{
    const auto window = std::make_shared<Window>();
    // clang-format off
    struct { const char *a, *b; Keep keep; const char *newA, *newB; } cases[] = {
        {"甲", "乙", KeepNeither, "甲", "乙"},     {"  ", "乙", KeepNeither, "乙", "乙"},    {"甲", "", KeepNeither, "甲", "甲"},
        {"甲", "2026/04/01", KeepNeither, "2026/04/01", "2026/04/01"},                       {"", "乙", KeepFirst, "", "乙"},
        {"甲", "", KeepSecond, "甲", ""},
    };
    // clang-format on
    for (const auto &c : cases) {
        window->editor.setText(c.a);
        window->other.setText(c.b);
        CopyIfBlank(window->editor, window->other, c.keep);
        EXPECT_EQ(window->editor.text(), c.newA);
        EXPECT_EQ(window->other.text(), c.newB);
    }
    window->unload();
}

TEST(UserFont, StretchesAWindowOnce)
{
    const QScopedValueRollback kept(look);
    look.ScreenFont = {.name = "ＭＳ Ｐゴシック", .size = 13.5};
    const auto window = std::make_shared<Window>();
    const QSizeF inner = window->innerSize();
    const double column = window->grid.colWidth(1);
    for (int i = 0; i < 2; ++i) {
        ApplyUserFont(*window);
        EXPECT_NEAR(window->innerSize().width(), inner.width() * 1.5, 1);
        EXPECT_NEAR(window->innerSize().height(), inner.height() * 1.5, 1);
        EXPECT_EQ(window->check.place(), Place(8250, 0, 1374, 450));
        EXPECT_EQ(window->label.font().size, 13.5);
        EXPECT_EQ(window->other.left(), -75000);
        EXPECT_EQ(window->tool.place(), Place(0, 0, 570, 570));
        EXPECT_EQ(window->tool.font().size, 9);
        EXPECT_NEAR(window->grid.colWidth(1), column * 1.5, 15);
    }
    window->unload();
    EXPECT_EQ(window->check.width(), 1000);
    window->unload();
}

TEST(UserFont, LeavesAllOfADialogOnTheScreen)
{
    struct Tall : Form {
        Tall() : Form("Tall", "", 6000, 9000, Border::Dialog) {}
        Button ok{this, "ok", {4500, 8500, 1200, 400}, "Ok"};
    };
    const QScopedValueRollback kept(look);
    look.ScreenFont = {.name = "ＭＳ 明朝", .size = 16};
    const auto window = std::make_shared<Tall>();
    for (int i = 0; i < 2; ++i) {
        ApplyUserFont(*window);
        EXPECT_LE(window->height(), Screen::height());
        EXPECT_GT(window->height(), 0.9 * Screen::height());
        EXPECT_LT(window->ok.top() + window->ok.height(), window->innerSize().height());
        EXPECT_EQ(window->ok.font(), window->font());
    }
    window->unload();
}

TEST(Texts, ExtensionsAndBrackets)
{
    EXPECT_EQ(ExtPart("C:\\a.b\\c"), "");
    EXPECT_EQ(ExtPart("C:\\a.b\\c.tar.gz"), ".tar.gz");
    EXPECT_EQ(CutBrackets("鉄筋[D13] 加工[a[b]]組立[c"), "鉄筋 加工]組立[c");
}

}

TEST(ImeLink, WritesTheReadingOfANameIntoAnotherBox)
{
    struct Names : Form {
        Names() : Form("Names", "", 4000, 2000) {}
        TextBox txtName{this, "txtName", {0, 0, 3000, 300}, "", {.ime = Ime::Hiragana}};
        TextBox txtReading{this, "txtReading", {0, 400, 3000, 300}};
    };
    const auto form = std::make_shared<Names>();
    form->show();
    basQuillon::HookImeText(form->txtName, form->txtReading);
    compose(*form, "やまだ");
    compose(*form, "山田");
    commit(*form, "山田");
    type(*form, "2");
    EXPECT_EQ(form->txtName.text(), "山田2");
    EXPECT_EQ(form->txtReading.text(), "ﾔﾏﾀﾞ2");
    for (int i = 0; i < 3; ++i)
        press(*form, "Backspace");
    EXPECT_EQ(form->txtReading.text(), "");
    basQuillon::UnhookImeText();
    type(*form, "3");
    EXPECT_EQ(form->txtReading.text(), "");
    form->unload();
}
