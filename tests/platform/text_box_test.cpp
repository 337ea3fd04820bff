#include "driver.h"
#include "platform/controls/text_box.h"
#include "platform/controls/text_drag.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <gmock/gmock.h>
#include <QApplication>
#include <QMenu>
#include <QRandomGenerator>

namespace {

class frmTexts : public Form {
public:
    frmTexts() : Form("frmTexts", "", 6000, 4000)
    {
        for (TextBox *box : {&txtLine, &txtLines})
            box->on.change = [this] { ++changes; };
    }
    int changes = 0;
    // clang-format off
    TextBox txtLine  {this, "txtLine",  {100, 100, 2000,  300}, "abcdef", {.maxLength = 8}};
    TextBox txtLines {this, "txtLines", {100, 500, 3000, 2000}, "eins\r\nzwei", {.multiLine = true}};
    // clang-format on
};

class TextBoxTest : public testing::Test {
protected:
    void SetUp() override { form->show(); }
    void TearDown() override { form->unload(); }
    std::shared_ptr<frmTexts> form = std::make_shared<frmTexts>();
};

TEST_F(TextBoxTest, CodeAndKeysChangeTheSameText)
{
    TextBox &box = form->txtLine;
    EXPECT_EQ(box.selStart(), 0);
    box.select(1, 2);
    box.setSelText("XY1");
    EXPECT_EQ(box.text(), "aXY1def");
    EXPECT_EQ(box.selStart(), 4);
    EXPECT_EQ(form->changes, 1);
    box.setText("aXY1def"); // no change
    EXPECT_EQ(form->changes, 1);
    type(*form, "23"); // one is too many
    EXPECT_EQ(box.text(), "aXY12def");
    press(*form, "Backspace");
    press(*form, "Del");
    EXPECT_EQ(box.text(), "aXY1ef");
    press(*form, "Shift+Left");
    press(*form, "Shift+Left");
    EXPECT_EQ(box.selText(), "Y1");
    press(*form, "Home");
    EXPECT_EQ(box.selStart(), 0);
    box.setText("0123456789"); // the limit is for typing alone
    EXPECT_EQ(box.text().size(), 10);
    EXPECT_EQ(box.selStart(), 0);
    box.select(4, 99);
    EXPECT_EQ(box.selLength(), 6);
    box.setReadOnly(true);
    press(*form, "a");
    press(*form, "Del");
    EXPECT_EQ(box.text(), "0123456789");
    box.setPasswordChar('*');
    EXPECT_EQ(box.text(), "0123456789");
}

TEST_F(TextBoxTest, SelectionsStayWhenTheWindowIsActiveAgain)
{
    form->txtLine.select(1, 3);
    form->txtLines.select(2, 5);
    for (TextBox *focused : {&form->txtLines, &form->txtLine}) {
        focused->setFocus();
        const auto other = std::make_shared<frmTexts>();
        other->show();
        doEvents();
        other->unload();
        doEvents();
        EXPECT_EQ(form->txtLine.selText(), "bcd");
        EXPECT_EQ(form->txtLines.selText(), "ns\r\nz");
    }
}

TEST_F(TextBoxTest, DroppedTextGoesWhereItIsLetGo)
{
    TextBox &box = form->txtLines;
    allowDraggingOut(box);
    box.on.drop = [&](const Drop &dropped) { box.setSelText(dropped.text); };
    box.select(6, 4);
    drop(box, "null ");
    EXPECT_EQ(box.text(), "null eins\r\nzwei");
}

TEST_F(TextBoxTest, NothingOfTheWidgetsOwnEntersText)
{
    TextBox &box = form->txtLine;
    Clipboard::setText("?");
    box.select(0, 3);
    for (const char *keys : {"Ctrl+Z", "Ctrl+Y", "Ctrl+K", "Ctrl+Del", "Ctrl+I", "Ctrl+J", "Ctrl+M"})
        press(*form, keys);
    click(box, {.button = 4});
    drop(box, "Text");
    EXPECT_EQ(box.text(), "abcdef");
    form->txtLines.setFocus();
    for (const char *keys : {"Ctrl+Z", "Ctrl+I", "Ctrl+J", "Ctrl+M", "Tab"})
        press(*form, keys);
    EXPECT_EQ(form->txtLines.text(), "eins\r\nzwei");
}

TEST_F(TextBoxTest, CutsCopiesPastesAndUndoes)
{
    TextBox &box = form->txtLine;
    box.select(0, 2);
    press(*form, "Ctrl+X");
    press(*form, "End");
    press(*form, "Shift+Ins");
    EXPECT_EQ(box.text(), "cdefab");
    Clipboard::setText("1\t234\r\n5");
    press(*form, "Ctrl+V");
    EXPECT_EQ(box.text(), "cdefab12");
    press(*form, "Ctrl+Z");
    EXPECT_EQ(box.text(), "abcdef");
    press(*form, "Ctrl+Z");
    EXPECT_EQ(box.text(), "cdefab12");
    box.setText("other");
    press(*form, "Ctrl+Z");
    EXPECT_EQ(box.text(), "other");

    form->txtLines.setFocus();
    press(*form, "Ctrl+A");
    press(*form, "Ctrl+V");
    EXPECT_EQ(form->txtLines.text(), "1234\r\n5");
}

TEST_F(TextBoxTest, TheClipboardPassesNoGuard)
{
    TextBox &box = form->txtLine;
    const auto tryAll = [&] {
        Clipboard::setText("xy");
        for (const char *keys : {"Ctrl+A", "Ctrl+V", "Shift+Ins", "Ctrl+X", "Shift+Del"})
            press(*form, keys);
        return box.text();
    };
    box.setReadOnly(true);
    EXPECT_EQ(tryAll(), "abcdef");
    box.setReadOnly(false);
    int refusals = 0;
    box.on.keyPress = [&](char16_t &character) { refusals += std::exchange(character, 0) >= ' '; };
    EXPECT_EQ(tryAll(), "abcdef");
    EXPECT_EQ(refusals, 2);

    box.on.keyPress = nullptr;
    box.setPasswordChar('*');
    press(*form, "Ctrl+C");
    press(*form, "Ctrl+X");
    EXPECT_EQ(Clipboard::text(), "xy");
}

TEST_F(TextBoxTest, TheRightButtonsMenuPressesTheSameKeys)
{
    const auto pasteByMenu = [&] {
        click(form->txtLine, {.button = 2});
        auto *const menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        menu->close();
        for (QAction *action : menu->actions())
            if (action->text().startsWith("貼り付け"))
                action->trigger();
    };
    Clipboard::setText("xy");
    form->txtLine.select(0, 3);
    pasteByMenu();
    EXPECT_EQ(form->txtLine.text(), "xydef");
    form->txtLine.on.keyDown = [](Key &key) { key.code = Keys::None; };
    pasteByMenu();
    EXPECT_EQ(form->txtLine.text(), "xydef");
}

// Typing, assigning and moving at random, against a plain string. Line ends of every kind may have been assigned.
TEST_F(TextBoxTest, LinesStayInStepWithTheirWidget)
{
    TextBox &box = form->txtLines;
    box.setFocus();
    QRandomGenerator random(7);
    const QStringList pieces{"a", "建設", "\r\n", "\n", "", "x\r\ny", "\r"};
    QString truth = box.text();
    for (int i = 0; i < 2000; ++i) {
        const int start = random.bounded(int(truth.size()) + 1), length = random.bounded(4);
        const QString piece = pieces[random.bounded(int(pieces.size()))];
        const bool splits = (start && start < truth.size() && truth[start - 1] == '\r' && truth[start] == '\n') ||
                            (start + length < truth.size() && start + length && truth[start + length - 1] == '\r' &&
                             truth[start + length] == '\n');
        if (splits)
            continue; // no key leads into the middle of a line end
        box.select(start, length);
        box.setSelText(piece);
        truth.replace(start, length, piece);
        ASSERT_EQ(box.text(), truth);
        ASSERT_EQ(box.selStart(), start + piece.size());
        if (i % 50 == 0) {
            press(*form, "Ctrl+End");
            ASSERT_EQ(box.selStart(), truth.size()) << i;
            press(*form, "Return");
            truth += "\r\n";
            press(*form, "Shift+Left");
            ASSERT_EQ(box.selText(), "\r\n");
            press(*form, "Right");
            press(*form, "Backspace");
            truth.chop(2);
            ASSERT_EQ(box.text(), truth);
        }
        if (truth.size() > 300)
            box.setText(truth = "neu\r\n");
    }
}

}
