#include "driver.h"
#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/controls/text_box.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/explained.h"
#include "platform/forms/menu.h"

#include "platform/forms/screen.h"
#include "platform/forms/termination.h"
#include "platform/forms/view.h"
#include "platform/forms/waits.h"

#include <gmock/gmock.h>
#include <QAction>
#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QPushButton>
#include <QScopedValueRollback>
#include <QTimer>

using testing::ElementsAre;

namespace {

class frmKeys : public Form {
public:
    frmKeys() : Form("frmKeys", "入力", 6000, 4000)
    {
        for (TextBox *box : {&txtA, &txtB, &txtC}) {
            box->on.gotFocus = [this, box] { tell(box->name() + " got"); };
            box->on.lostFocus = [this, box] { tell(box->name() + " lost"); };
            box->on.keyDown = [this, box](Key &key) {
                tell(QString("%1 down %2/%3").arg(box->name()).arg(key.code).arg(key.shift));
            };
            box->on.keyPress = [this, box](char16_t &c) { tell(QString("%1 press %2").arg(box->name()).arg(int(c))); };
            box->on.keyUp = [this, box](Key &key) { tell(QString("%1 up %2").arg(box->name()).arg(key.code)); };
        }
        cmdOk.on.click = [this] { tell("ok"); };
        cmdNo.on.click = [this] { tell("no"); };
        mnuEdit.on.click = [this] { tell("edit"); };
        mnuCut.on.click = [this] { tell("cut"); };
        mnuPaste.on.click = [this] { tell("paste"); };
    }
    void onUnload(bool &) override { atEnd = txtA.text(); }
    QString atEnd;
    std::vector<std::string> told;
    void tell(const QString &t) { told.push_back(t.toStdString()); }
    std::vector<std::string> take() { return std::exchange(told, {}); }
    void quiet()
    {
        for (TextBox *box : {&txtA, &txtB, &txtC}) {
            box->on.keyDown = nullptr;
            box->on.keyPress = nullptr;
            box->on.keyUp = nullptr;
        }
    }

    // clang-format off
    TextBox  txtA    {this, "A", { 100,  100, 2000, 300}};
    Label    lblB    {this, "L", {2200,  500,  500, 300}, "名称(&N)"};
    TextBox  txtB    {this, "B", { 100,  500, 2000, 300}};
    TextBox  txtC    {this, "C", { 100,  900, 2000, 300}};
    Button   cmdOk   {this, "cmdOk", { 100, 1500, 1000, 400}, "はい(&Y)", {.isDefault = true}};
    Button   cmdNo   {this, "cmdNo", {1200, 1500, 1000, 400}, "いいえ", {.isCancel = true}};
    MenuItem mnuEdit  {this,    "mnuEdit",  "編集(&E)"};
    MenuItem mnuCut   {mnuEdit, "mnuCut",   "切取り(&T)",   {"Ctrl+X"}};
    MenuItem mnuPaste {mnuEdit, "mnuPaste", "貼り付け(&P)", {.shortcut = "Ctrl+I", .enabled = false}};
    MenuItem mnuMore  {mnuEdit, "mnuMore",  "一括(&M)",     {.visible = false}};
    MenuItem mnuAll   {mnuMore, "mnuAll",   "すべて(&A)"};
    // clang-format on
};

class InputTest : public testing::Test {
protected:
    void SetUp() override
    {
        form->show();
        form->take();
    }
    void TearDown() override { form->unload(); }
    std::shared_ptr<frmKeys> form = std::make_shared<frmKeys>();
};

// Acts on a widget of the window system's as soon as it has come up.
void whenThere(const std::function<QWidget *()> &widget, const std::function<void(QWidget &)> &act)
{
    QTimer::singleShot(1, [=] {
        if (QWidget *const there = widget())
            act(*there);
        else
            whenThere(widget, act);
    });
}

TEST_F(InputTest, FocusIsToldOnceWhenTheHandlerHasReturned)
{
    form->quiet();
    frmKeys &f = *form;
    f.cmdOk.on.click = [&] { f.txtB.setFocus(), f.txtC.setFocus(), f.tell("done"); };
    f.cmdOk.press();
    EXPECT_THAT(f.take(), ElementsAre("done", "A lost", "C got")); // B was only passed over
    f.cmdOk.on.click = [&] { f.txtB.setFocus(), f.txtC.setFocus(); };
    f.cmdOk.press();
    EXPECT_THAT(f.take(), ElementsAre("C lost", "C got")); // away and back
    f.cmdOk.on.click = [&] { f.txtB.setFocus(), doEvents(), f.tell("done"); };
    f.cmdOk.press();
    EXPECT_THAT(f.take(), ElementsAre("C lost", "B got", "done"));

    f.txtB.on.lostFocus = [&] { f.txtC.setFocus(), f.tell("B lost"); }; // the last request wins
    f.txtA.setFocus();
    EXPECT_THAT(f.take(), ElementsAre("B lost", "C got"));
    f.txtC.on.lostFocus = [&] { f.tell("C lost"), f.txtC.setFocus(); };
    f.txtA.setFocus();
    EXPECT_THAT(f.take(), ElementsAre("C lost", "C got"));
    EXPECT_EQ(f.activeControl(), &f.txtC);
}

TEST_F(InputTest, FocusLeavesWhatIsHiddenOrDisabled)
{
    form->quiet();
    frmKeys &f = *form;
    f.txtA.setVisible(false);
    EXPECT_THAT(f.take(), ElementsAre("A lost", "B got"));
    f.txtB.setEnabled(false);
    EXPECT_THAT(f.take(), ElementsAre("B lost", "C got"));
    EXPECT_EQ(tried([&] { f.txtA.setFocus(); }), 5);
    EXPECT_EQ(tried([&] { f.txtB.setFocus(); }), 5);
    EXPECT_EQ(tried([&] { f.lblB.setFocus(); }), 5);
    f.txtB.setEnabled(true);
    f.txtB.setContainer(f.cmdNo);
    f.cmdNo.setVisible(false);
    EXPECT_TRUE(f.txtB.visible());
    EXPECT_EQ(tried([&] { f.txtB.setFocus(); }), 5);
}

TEST_F(InputTest, MessageBoxesMoveNoFocus)
{
    form->quiet();
    const auto before = std::exchange(msgBoxReply, nullptr);
    whenThere(QApplication::activeModalWidget, [](QWidget &box) { box.close(); });
    msgBox("はい？", Msg::Ok);
    msgBoxReply = before;
    EXPECT_THAT(form->take(), ElementsAre());
    EXPECT_TRUE(form->txtA.hasFocus());
}

TEST_F(InputTest, EnterGivesTheAnswerThatHasTheFocus)
{
    const auto before = std::exchange(msgBoxReply, nullptr);
    whenThere([] { return QApplication::activeModalWidget() ? QApplication::focusWidget() : nullptr; },
              [](QWidget &) {
                  for (const int key : {Qt::Key_Tab, Qt::Key_Return}) {
                      QKeyEvent down(QEvent::KeyPress, key, Qt::NoModifier);
                      QApplication::sendEvent(QApplication::focusWidget(), &down);
                  }
              });
    EXPECT_EQ(msgBox("削除しますか", Msg::YesNo), Msg::noPressed);
    msgBoxReply = before;
}

TEST_F(InputTest, WhatNobodyAnswersIsAnsweredAsIfItHadBeenClosed)
{
    const auto before = std::exchange(msgBoxReply, nullptr);
    const auto closed = [](auto question) {
        whenThere(QApplication::activeModalWidget, [](QWidget &box) { box.close(); });
        return question();
    };
    const auto unattended = [](auto question) {
        const Unattended nobody;
        return question();
    };
    for (const int kind : {Msg::Ok, Msg::OkCancel, Msg::YesNoCancel, Msg::YesNo, Msg::RetryCancel}) {
        const auto ask = [&] { return msgBox("続けますか", kind | Msg::Question); };
        EXPECT_EQ(unattended(ask), closed(ask)) << kind;
    }
    const auto choose = [] { return askOneOf("どちらにしますか", {"8％", "10％"}, "消費税"); };
    EXPECT_EQ(unattended(choose), closed(choose));
    msgBoxReply = before;
}

TEST_F(InputTest, AltYAnswersBeforeTheKeyBehindIt)
{
    const auto before = std::exchange(msgBoxReply, nullptr);
    whenThere(QApplication::activeModalWidget, [](QWidget &question) {
        QShortcutEvent altY({}, 0);
        QApplication::sendEvent(question.findChildren<QPushButton *>().first(), &altY);
        QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        QApplication::sendEvent(&question, &escape);
    });
    EXPECT_EQ(msgBox("記録しますか", Msg::YesNo), Msg::yesPressed);
    msgBoxReply = before;
}

TEST_F(InputTest, KeysArriveInOrder)
{
    frmKeys &f = *form;
    press(f, "a");
    EXPECT_THAT(f.take(), ElementsAre("A down 65/0", "A press 97", "A up 65"));
    EXPECT_EQ(f.txtA.text(), "a");
    f.keyPreview = true;
    f.on.keyDown = [&](Key &key) { f.tell("form"), key.code = 0; };
    press(f, "b");
    EXPECT_THAT(f.take(), ElementsAre("form", "A up 66"));
    f.on.keyDown = nullptr;
    f.txtA.on.keyPress = [](char16_t &c) { c = c == 'x' ? 0 : u'ア'; };
    press(f, "x");
    press(f, "y");
    EXPECT_EQ(f.txtA.text(), "aア");
    f.take();

    press(f, "Tab"); // KeyDown, then the focus, and the release for the new control
    EXPECT_THAT(f.take(), ElementsAre("A down 9/0", "A lost", "B got", "B up 9"));
    f.txtB.on.lostFocus = [&] { f.tell(Keyboard::down(9) && Keyboard::down(16) ? "B lost by Shift+Tab" : "B lost"); };
    press(f, "Shift+Tab");
    EXPECT_THAT(f.take(), ElementsAre("B down 9/1", "B lost by Shift+Tab", "A got", "A up 9"));
    f.txtA.on.keyDown = [&](Key &) { f.txtC.setFocus(); };
    f.txtA.on.keyPress = [&](char16_t &) { f.tell("A press"); };
    press(f, "Tab"); // the handler has moved it: no further
    EXPECT_THAT(f.take(), ElementsAre("A lost", "C got", "C up 9"));
    f.txtA.setFocus();
    f.take();
    press(f, "z"); // the character still goes to the old control
    EXPECT_THAT(f.take(), ElementsAre("A lost", "C got", "A press", "C up 90"));
}

TEST_F(InputTest, KanaLockIsOnWhileTheKeysTypeKana)
{
    constexpr int kana = 21;
    press(*form, "Hiragana Katakana");
    EXPECT_EQ(form->take().front(), "A down 21/0");
    EXPECT_FALSE(Keyboard::toggled(kana));
    type(*form, "チ゛");
    EXPECT_TRUE(Keyboard::toggled(kana));
    type(*form, "1a");
    EXPECT_FALSE(Keyboard::toggled(kana));
    EXPECT_EQ(form->txtA.text(), "ﾁﾞ1a");
}

TEST_F(InputTest, EnterAndEscapeGoToTheirButtons)
{
    frmKeys &f = *form;
    press(f, "Return");
    EXPECT_THAT(f.take(), ElementsAre("ok", "A up 13"));
    EXPECT_TRUE(f.txtA.hasFocus());
    press(f, "Escape");
    EXPECT_THAT(f.take(), ElementsAre("no", "A up 27"));
    f.defaultButton = &f.cmdNo;
    press(f, "Return");
    EXPECT_THAT(f.take(), ElementsAre("no", "A up 13"));
    f.cmdNo.setVisible(false);
    press(f, "Return");
    EXPECT_THAT(f.take(), ElementsAre("A down 13/0", "A press 13", "A up 13"));
    f.defaultButton = &f.cmdOk;
    f.txtA.takesEnter = true;
    press(f, "Return");
    EXPECT_THAT(f.take(), ElementsAre("A down 13/0", "A press 13", "A up 13"));

    f.cmdNo.setVisible(true); // what a key opens is not closed by the same stroke
    f.cancelButton = nullptr;
    f.txtA.on.keyDown = [&](Key &) { f.cancelButton = &f.cmdNo; };
    keyDown(f, "Escape");
    keyDown(f, "Escape", true);
    keyUp(f, "Escape");
    EXPECT_THAT(f.take(), ElementsAre("A press 27", "A press 27", "A up 27"));
    press(f, "Escape");
    EXPECT_THAT(f.take(), ElementsAre("no", "A up 27"));
}

TEST_F(InputTest, ButtonsByKeysMouseAndAccessKey)
{
    form->quiet();
    frmKeys &f = *form;
    f.cmdNo.setFocus();
    f.take();
    keyDown(f, "Space");
    EXPECT_THAT(f.take(), ElementsAre());
    keyUp(f, "Space");
    press(f, "Return"); // its own, not the default button's
    EXPECT_THAT(f.take(), ElementsAre("no", "no"));
    press(f, "Alt+N"); // the label's next control
    EXPECT_THAT(f.take(), ElementsAre("B got"));
    press(f, "Alt+Y");
    EXPECT_THAT(f.take(), ElementsAre("B lost", "ok"));
    mouseDown(f.cmdNo);
    mouseMove(f.cmdNo, {3000, 0});
    mouseUp(f.cmdNo, {3000, 0});
    click(f.txtC);
    EXPECT_THAT(f.take(), ElementsAre("C got"));
    click(f.cmdNo); // the focus has moved before the click
    EXPECT_THAT(f.take(), ElementsAre("C lost", "no"));
}

TEST_F(InputTest, MenuShortcutsComeBeforeTheControl)
{
    frmKeys &f = *form;
    press(f, "Ctrl+X");
    EXPECT_THAT(f.take(), ElementsAre("edit", "cut"));
    press(f, "Ctrl+I"); // disabled: nothing at all
    EXPECT_THAT(f.take(), ElementsAre("edit"));
    f.mnuEdit.on.click = [&] { f.mnuPaste.setEnabled(true); };
    press(f, "Ctrl+I");
    EXPECT_THAT(f.take(), ElementsAre("paste"));
    f.mnuPaste.setVisible(false);
    press(f, "Ctrl+I");
    EXPECT_THAT(f.take(), ElementsAre("paste"));
    f.mnuEdit.setVisible(false);
    press(f, "Ctrl+I");
    EXPECT_THAT(f.take(), ElementsAre("A down 73/2", "A press 9", "A up 73"));
    EXPECT_EQ(f.txtA.text(), "");
    f.mnuPaste.click(); // from code whatever the state
    EXPECT_THAT(f.take(), ElementsAre("paste"));
}

// The click of a head comes before its menu is read, and may change the bar it stands in.
TEST_F(InputTest, MenusShowTheStateTheyOpenWith)
{
    frmKeys &f = *form;
    f.mnuEdit.on.click = [&] {
        f.mnuCut.setCaption("外す(&T)");
        f.mnuCut.setChecked(true);
        f.mnuPaste.setVisible(false);
        f.mnuEdit.setCaption("直す(&E)");
    };
    QStringList seen;
    for (int i = 0; i < 2; ++i) {
        whenThere(QApplication::activePopupWidget, [&](QWidget &menu) {
            for (const QAction *action : menu.actions())
                seen += action->text() + (action->isChecked() ? " *" : "");
            QKeyEvent letter(QEvent::KeyPress, Qt::Key_T, Qt::NoModifier, "t");
            QApplication::sendEvent(&menu, &letter);
        });
        press(f, "Alt+E");
        waitUntil([&] { return seen.size() > i; }, 30);
    }
    EXPECT_EQ(seen, (QStringList{"外す(&T)\tCtrl+X *", "外す(&T)\tCtrl+X *"}));
    EXPECT_THAT(f.take(), ElementsAre("cut", "cut"));
    EXPECT_TRUE(f.txtA.hasFocus());
}

static void hit(Qt::Key key, Qt::KeyboardModifiers modifiers = {}, const QString &text = {})
{
    for (const QEvent::Type half : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QWidget *const menu = QApplication::activePopupWidget();
        QKeyEvent event(half, key, modifiers, text);
        QApplication::sendEvent(menu ? menu : QApplication::focusWidget(), &event);
    }
}

static void awaitKeys(Form &form)
{
    waitUntil([&] { return QApplication::focusWidget() == form.activeControl()->view()->widget; }, 30);
    ASSERT_TRUE(QApplication::focusWidget());
}

TEST_F(InputTest, OneKeyLeavesTheMenuBar)
{
    frmKeys &f = *form;
    f.quiet();
    awaitKeys(f);
    const auto hasKeys = [&] { return QApplication::focusWidget() == f.txtA.view()->widget; };
    for (const Qt::Key leave : {Qt::Key_Escape, Qt::Key_Alt}) {
        hit(Qt::Key_E, Qt::AltModifier, "e");
        const auto *const menu = qobject_cast<QMenu *>(QApplication::activePopupWidget());
        ASSERT_TRUE(menu);
        EXPECT_EQ(menu->activeAction(), menu->actions().first());
        hit(leave);
        EXPECT_TRUE(hasKeys());

        hit(Qt::Key_Alt);
        EXPECT_FALSE(hasKeys());
        hit(leave);
        EXPECT_TRUE(hasKeys());

        hit(Qt::Key_Alt);
        hit(Qt::Key_E, {}, "e");
        EXPECT_TRUE(QApplication::activePopupWidget());
        hit(leave);
        EXPECT_TRUE(hasKeys());
    }
    hit(Qt::Key_Alt);
    click(f.txtA);
    EXPECT_TRUE(hasKeys());
}

TEST_F(InputTest, AWindowThatIsTurnedToHasTheKeysWhereItsFrameStands)
{
    frmKeys &f = *form;
    f.quiet();
    awaitKeys(f);
    hit(Qt::Key_Alt);
    const auto other = std::make_shared<frmKeys>();
    other->show();
    awaitKeys(*other);
    f.view()->widget->activateWindow();
    awaitKeys(f);
    hit(Qt::Key_E, {}, "e");
    EXPECT_EQ(f.txtA.text(), "e");
    other->unload();
}

TEST_F(InputTest, AltLeavesAMenuWithAllThatAreOpenAboveIt)
{
    frmKeys &f = *form;
    f.mnuMore.setVisible(true);
    awaitKeys(f);
    hit(Qt::Key_E, Qt::AltModifier, "e");
    const QWidget *const outer = QApplication::activePopupWidget();
    hit(Qt::Key_M, {}, "m");
    ASSERT_THAT(QApplication::activePopupWidget(), testing::Not(testing::AnyOf(outer, nullptr)));
    hit(Qt::Key_Alt);
    EXPECT_FALSE(QApplication::activePopupWidget());
}

TEST_F(InputTest, ADialogIsNotHiddenByAWindowThatStaysOnTop)
{
    form->setTopMost(true);
    const auto dialog = std::make_shared<frmKeys>();
    dialog->move(form->left(), form->top());
    dialog->showAlone();
    EXPECT_TRUE(dialog->view()->widget->windowFlags().testFlag(Qt::WindowStaysOnTopHint));
    dialog->unload();
}

TEST_F(InputTest, ComposedTextArrivesAsKeyPresses)
{
    frmKeys &f = *form;
    f.txtA.setText("古い");
    f.txtA.select(0, 2);
    compose(f, "けんせつ");
    EXPECT_EQ(f.txtA.text(), "古い");
    EXPECT_THAT(f.take(), ElementsAre());
    commit(f, "建設〜🏠"); // one has another code here, one has none
    EXPECT_EQ(f.txtA.text(), "建設～〓");
    EXPECT_THAT(f.take(), ElementsAre("A press 24314", "A press 35373", "A press 65374", "A press 12307"));
    type(f, "¥−"); // keys as well
    EXPECT_EQ(f.txtA.text(), "建設～〓\\－");
    f.txtA.setImeMode(Ime::Off);
    commit(f, "家");
    EXPECT_EQ(f.txtA.text(), "建設～〓\\－");
    f.txtA.setText("");
    f.txtA.setImeMode(Ime::KatakanaHalf);
    commit(f, "０３−１２ー３〜４　ほガぱー「本」㎥");
    EXPECT_EQ(f.txtA.text(), "03-12-3~4 ﾎｶﾞﾊﾟｰ｢本｣ｍ\uE565");

    f.txtA.setText("");
    f.txtA.on.keyPress = [&] { commit(f, "ほん"); }; // as the system does when the focus leaves
    commit(f, "本");
    EXPECT_EQ(f.txtA.text(), "本");
}

// No input method answers here, as with those that drop what they are asked to write.
TEST_F(InputTest, WhatIsHalfComposedIsThereForWhateverComesNext)
{
    frmKeys &f = *form;
    f.quiet();
    f.txtA.setImeMode(Ime::Hiragana);
    QString seen;
    f.lblB.on.click = f.mnuCut.on.click = f.cmdNo.on.click = [&] { seen = f.txtA.text(); };
    const std::pair<const char *, std::function<void()>> ways[] = {
        {"a shortcut", [&] { press(f, "Ctrl+X"); }},
        {"a key", [&] { press(f, "Esc"); }},
        {"a click that leaves the focus", [&] { click(f.lblB); }},
        {"closing", [&] { f.unload(), seen = f.atEnd; }},
    };
    for (const auto &[name, act] : ways) {
        f.txtA.setText("");
        compose(f, "まど");
        press(f, "Shift");
        EXPECT_EQ(f.txtA.text(), "") << name;
        act();
        EXPECT_EQ(std::exchange(seen, {}), "まど") << name;
    }
}

TEST_F(InputTest, WheelAndDropsFindTheirHandler)
{
    frmKeys &f = *form;
    f.on.wheel = [&](const Wheel &w) { f.tell(QString("wheel %1").arg(w.delta)); };
    wheel(f.txtB, 60);
    wheel(f.txtB, 60);
    wheel(f.txtB, -240);
    EXPECT_THAT(f.take(), ElementsAre("wheel 120", "wheel -240"));
    drop(f.txtB, "Text");
    f.txtB.on.drop = [&](const Drop &d) { f.tell(d.source ? d.source->tag() : d.text); };
    drop(f.txtB, "a\nb");
    EXPECT_THAT(f.take(), ElementsAre("a\r\nb"));

    f.lblB.setTag("E1");
    f.txtC.on.mouseMove = [&] { f.lblB.beginDrag(); };
    f.txtC.on.mouseUp = [&] { f.tell("up"); };
    mouseDown(f.txtC);
    mouseMove(f.txtC);
    f.take();
    mouseUp(f.txtC, {1000, -200}); // over B, after the source has been told
    EXPECT_THAT(f.take(), ElementsAre("up", "E1"));
}

TEST_F(InputTest, BreathingLetsOnlyEscapeAndTheFormsButtonsThrough)
{
    form->quiet();
    frmKeys &f = *form;
    QWidget *const window = f.view()->widget;
    const auto post = [&](QWidget *to, int key) {
        QApplication::postEvent(
            to, new QKeyEvent(QEvent::KeyPress, key, Qt::NoModifier, key < 128 ? QString(QChar(key)) : QString()));
        QApplication::postEvent(to, new QKeyEvent(QEvent::KeyRelease, key, Qt::NoModifier));
    };
    post(window, 'A');
    post(window, Qt::Key_Escape);
    post(window, 'B');
    breatheStoppably(&f);
    breatheStoppably(&f);
    EXPECT_THAT(f.take(), ElementsAre("no"));
    EXPECT_EQ(f.txtA.text(), "");
    doEvents();
    EXPECT_EQ(f.txtA.text(), "AB");

    for (const auto &[button, heard] : {std::pair{&f.cmdNo, "no"}, {&f.cmdOk, ""}}) {
        button->setFocus();
        f.take();
        post(window, Qt::Key_Return);
        breatheStoppably(&f);
        const auto told = f.take();
        EXPECT_EQ(told.empty() ? "" : told.front(), heard);
        doEvents();
    }

    const auto disabled = std::make_shared<frmKeys>();
    disabled->show();
    disabled->setEnabled(false);
    doEvents();
    f.take();
    disabled->take();
    post(disabled->view()->widget, Qt::Key_Escape);
    breatheStoppably(&f);
    EXPECT_THAT(f.take(), ElementsAre("no"));
    EXPECT_THAT(disabled->take(), ElementsAre());
    disabled->unload();
}

}

TEST(AWindowThatHasJustOpened, GetsTheMessagesBeforeTheWindowSystemKnowsOfItAndKeepsTheKeys)
{
    const auto older = std::make_shared<frmKeys>();
    const auto newer = std::make_shared<frmKeys>();
    older->show();
    doEvents();
    newer->show();
    const QWidget *below = nullptr;
    QTimer::singleShot(0, [&] {
        below = QApplication::activeModalWidget()->parentWidget();
        QApplication::activeModalWidget()->close();
    });
    msgBox("ロック");
    EXPECT_EQ(below, newer->view()->widget);

    // The third click of a hurried double click comes late, and must not lead the keys back.
    doEvents();
    click(older->txtA);
    QKeyEvent key(QEvent::KeyPress, Qt::Key_A, Qt::NoModifier, "a");
    key.setTimestamp(1);
    QApplication::sendEvent(newer->view()->widget, &key);
    EXPECT_EQ(Form::active(), newer.get());
    EXPECT_EQ(std::tuple(older->txtA.text(), newer->txtA.text()), std::tuple("", "a"));
    keyUp(*newer, "a");
    newer->unload();
    older->unload();
}

TEST(Explained, F1LeadsToTheTopicAlsoInAQuestionUnlessAHandlerTakesIt)
{
    struct frmExplained : Form, Explained {
        frmExplained() : Form("frmExplained", "", 3000, 2000) {}
        void explain() const override { ++asked; }
        TextBox txtWord{this, "txtWord", {100, 100, 2000, 300}};
        mutable int asked = 0;
    };
    const auto form = std::make_shared<frmExplained>();
    form->show();
    press(*form, "F1");
    press(*form, "Shift+F1");
    EXPECT_EQ(form->asked, 1);
    form->txtWord.on.keyDown = [](Key &key) { key.code = Keys::None; };
    press(*form, "F1");
    EXPECT_EQ(form->asked, 1);

    const auto before = std::exchange(msgBoxReply, nullptr);
    whenThere(QApplication::activeModalWidget, [](QWidget &question) {
        QKeyEvent f1(QEvent::KeyPress, Qt::Key_F1, Qt::NoModifier);
        QApplication::sendEvent(&question, &f1);
        question.close();
    });
    msgBox("実行しますか", Msg::YesNo);
    msgBoxReply = before;
    EXPECT_EQ(form->asked, 2);
    form->unload();
}

TEST(AWidgetThatCannotPaint, IsNotedWhateverItsCallerWants)
{
    struct Broken : QWidget {
        void paintEvent(QPaintEvent *) override { fail(Err::BadPicture); }
    } widget;
    QList<std::pair<int, bool>> noted;
    const QScopedValueRollback<decltype(reportError)> reporter(reportError,
                                                               [&](const Error &error, const Where &, int) {
                                                                   noted.append({error.number, Unattended::now()});
                                                                   return Answer::Leave;
                                                               });
    widget.show();
    doEvents();
    noted.clear();
    EXPECT_EQ(tried([&] { widget.repaint(); }), 0);
    EXPECT_THAT(noted, ElementsAre(std::pair(int(Err::BadPicture), true)));
}

TEST(AnErrorThatPassesThroughAnEvent, LeavesTheNextOneAFrameOfItsOwn)
{
    doEvents();
    enum Timer { Outer = 1, Inner };
    struct Failing : QWidget {
        void timerEvent(QTimerEvent *event) override
        {
            if (event->timerId() == Inner)
                fail(Err::NoPath);
            met = tried([&] { send(Inner); });
        }
        void send(int timer)
        {
            QTimerEvent event(timer);
            QApplication::sendEvent(this, &event);
        }
        int met = 0;
    } widget;
    QList<int> reported;
    const QScopedValueRollback<decltype(reportError)> reporter(
        reportError,
        [&](const Error &error, const Where &, int) { return reported.append(error.number), Answer::Leave; });
    widget.send(Outer);
    EXPECT_EQ(widget.met, Err::NoPath);
    EXPECT_THAT(reported, testing::IsEmpty());
    widget.send(Inner);
    EXPECT_THAT(reported, ElementsAre(int(Err::NoPath)));
}

// A release waits a moment, in case it is a held key's repeat. The next key ends that wait, and so the button acts
// then.
TEST(AWindowThatSpaceCloses, TakesNoKeyThatComesRightBehind)
{
    for (const QEvent::Type behind : {QEvent::KeyPress, QEvent::KeyRelease}) {
        const auto form = std::make_shared<frmKeys>();
        form->cmdNo.on.click = [&] { form->unload(); };
        form->show();
        form->cmdNo.setFocus();
        doEvents();
        const auto send = [&](QEvent::Type type, Qt::Key key, quint64 time) {
            QKeyEvent event(type, key, Qt::NoModifier);
            event.setTimestamp(time);
            QApplication::sendEvent(form->view()->widget, &event);
        };
        send(QEvent::KeyPress, Qt::Key_Space, 1);
        send(QEvent::KeyRelease, Qt::Key_Space, 2);
        ASSERT_TRUE(form->isLoaded());
        send(behind, Qt::Key_Return, 3);
        EXPECT_FALSE(form->isLoaded());
        EXPECT_THAT(form->take(), testing::Not(testing::Contains("ok")));
    }
}
