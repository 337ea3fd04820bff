// The test plays the X server. The offscreen platform moves the focus only when events are processed, so the moment
// between a dialog's opening and its focus lasts as long as the test wants.
#include "driver.h"

#include "platform/controls/buttons.h"
#include "platform/controls/text_box.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/form.h"
#include "platform/forms/key_queue.h"
#include "platform/forms/keys.h"
#include "platform/forms/message.h"
#include "platform/forms/view.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <gmock/gmock.h>
#include <QApplication>
#include <QDeadlineTimer>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTimer>
#include <QtTest/qtestspontaneevent.h>
#include <QWindow>

namespace {

using Stroke = KeyQueue::Stroke;

class frmAsk : public Form {
public:
    frmAsk() : Form("frmAsk", "", 3000, 2000) {}
    TextBox txtWord{this, "txtWord", {100, 100, 2000, 300}};
    Button cmdOk{this, "cmdOk", {100, 500, 1000, 400}, "OK"};
};

class frmMessage : public Form, public Message {
public:
    frmMessage() : Form("frmMessage", "", 3000, 2000) {}
    bool isForeseen() const override { return isCalled; }
    bool isSurprise() const override { return isByTheWay; }
    bool isCalled = false, isByTheWay = false;
    Button cmdOk{this, "cmdOk", {100, 500, 1000, 400}, "OK"};
};

xcb_window_t idOf(Form &form)
{
    return xcb_window_t(form.view()->widget->winId());
}

class KeyQueueTest : public testing::Test {
protected:
    void SetUp() override
    {
        window->show();
        awaitFocus(*window);
    }
    void TearDown() override
    {
        dialog->unload();
        window->unload();
    }

    void start()
    {
        queue.emplace([this](const Stroke &stroke) { atServer.push_back(stroke); });
    }

    static void awaitFocus(Form &form)
    {
        waitUntil([&] { return QGuiApplication::focusWindow() == form.view()->widget->windowHandle(); });
    }

    // A letter stands for the key with that number, and "$" is Enter.
    void typeFor(Form &form, const std::string &keys)
    {
        for (const char key : keys)
            for (const int kind : {XCB_KEY_PRESS, XCB_KEY_RELEASE})
                arrive({.response_type = uint8_t(kind), .detail = uint8_t(key), .time = ++time, .event = idOf(form)});
    }

    void arrive(Stroke stroke)
    {
        if (queue->nativeEventFilter("xcb_generic_event_t", &stroke, nullptr) ||
            (stroke.response_type & 0x7F) != XCB_KEY_PRESS)
            return;
        passed[stroke.event] += char(stroke.detail);
        if (!isComposed)
            KeyQueue::noteEffect();
    }

    // False means that nothing was sent.
    bool answer(const std::function<void()> &handleEvents = &doEvents)
    {
        handleEvents();
        if (atServer.empty())
            return false;
        EXPECT_EQ(atServer.size(), 1u);
        Stroke stroke = std::exchange(atServer, {}).front();
        stroke.response_type |= 0x80;
        stroke.sequence = uint16_t(++time);
        arrive(stroke);
        return true;
    }

    // The queue's own look for the focus may come later than ours; a last key shows when it is through.
    std::string keysOf(Form &form)
    {
        awaitFocus(form);
        time += 1000;
        typeFor(form, "!");
        while (!passed[idOf(form)].ends_with('!'))
            answer();
        while (answer()) {}
        return std::exchange(passed[idOf(form)], {});
    }

    const QScopedValueRollback<std::function<double()>> stoppedClock{monotonic, [] { return 1.0; }};
    std::shared_ptr<frmAsk> window = std::make_shared<frmAsk>();
    std::shared_ptr<frmAsk> dialog = std::make_shared<frmAsk>();
    std::optional<KeyQueue> queue;
    std::vector<Stroke> atServer;
    std::map<xcb_window_t, std::string> passed;
    xcb_timestamp_t time = 0;
    bool isComposed = false; // The input method takes the keys.
};

TEST_F(KeyQueueTest, EachKeyWaitsForTheEffectOfTheOneBeforeIt)
{
    start();
    typeFor(*window, "aa$b");
    EXPECT_EQ(passed[idOf(*window)], "a");
    answer(); // the release
    answer();
    EXPECT_EQ(passed[idOf(*window)], "aa");
    typeFor(*window, "c");
    EXPECT_EQ(keysOf(*window), "aa$bc!");
}

TEST_F(KeyQueueTest, AKeyWaitsForTheTextThatTheInputMethodMakesOfTheOneBeforeIt)
{
    isComposed = true;
    start();
    typeFor(*window, "ab");
    EXPECT_FALSE(answer());
    compose(*window, "あ");
    waitUntil([this] { return answer(); }); // the release
    waitUntil([this] { return answer(); });
    EXPECT_EQ(passed[idOf(*window)], "ab");
}

// Some input methods drop the word then.
TEST_F(KeyQueueTest, AWordStaysWhenTheInputMethodIsSwitchedButNotWhenItIsTakenBack)
{
    constexpr uint8_t escape = 9, zenkaku = 49;
    start();
    for (const auto &[key, text] : {std::pair{escape, ""}, {zenkaku, "まど"}}) {
        compose(*window, "まど");
        arrive({.response_type = XCB_KEY_PRESS, .detail = key, .time = ++time, .event = idOf(*window)});
        compose(*window, "");
        EXPECT_EQ(window->txtWord.text(), text);
        while (!queue->isIdle())
            doEvents();
    }
}

TEST_F(KeyQueueTest, AKeyThatTheInputMethodHandsBackIsLetGo)
{
    constexpr int down = 116;
    int released = 0;
    window->txtWord.on.keyUp = [&](const Key &key) { released = key.code; };
    start();
    arrive({.response_type = XCB_KEY_PRESS, .detail = down, .time = ++time, .event = idOf(*window)});
    QKeyEvent handedBack(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier);
    QKeyEvent up(QEvent::KeyRelease, Qt::Key_Down, Qt::NoModifier, down, 0, 0);
    for (QKeyEvent *half : {&handedBack, &up})
        QApplication::sendEvent(window->view()->widget->windowHandle(), half);
    EXPECT_EQ(released, Keys::Down);
}

TEST_F(KeyQueueTest, AKeyWaitsForTheClickBeforeIt)
{
    start();
    arrive({.response_type = XCB_BUTTON_PRESS, .time = ++time, .event = idOf(*window)});
    typeFor(*window, "a");
    EXPECT_EQ(passed[idOf(*window)], "") << "Qt has yet to hand the click on.";
    EXPECT_EQ(keysOf(*window), "a!");
}

// By then another control stands under the mouse than when the button went down, and the mouse has moved on.
TEST_F(KeyQueueTest, AClickThatHasWaitedIsWhole)
{
    QWidget &before = *window->txtWord.view()->widget, &button = *window->cmdOk.view()->widget;
    const auto mouse = [&](QEvent::Type type, QPointF at, Qt::MouseButtons held) {
        const QPointF global = button.mapToGlobal(at);
        const Qt::MouseButton which = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, before.mapFromGlobal(global), global, which, held, Qt::NoModifier);
        event.setTimestamp(++time);
        QSpontaneKeyEvent::setSpontaneous(&event);
        qApp->notify(&before, &event);
    };
    int clicks = 0;
    window->cmdOk.on.click = [&] { ++clicks; };
    start();
    for (const bool comesLate : {false, true}) {
        window->cmdOk.on.mouseDown = [&] {
            if (!comesLate)
                mouse(QEvent::MouseMove, {500, 500}, Qt::NoButton);
        };
        typeFor(*window, "ab");
        mouse(QEvent::MouseButtonPress, {5, 5}, Qt::LeftButton);
        EXPECT_FALSE(window->cmdOk.view()->down) << "The keys come first.";
        if (comesLate)
            keysOf(*window);
        mouse(QEvent::MouseButtonRelease, {5, 5}, Qt::NoButton);
        keysOf(*window);
        EXPECT_EQ(std::exchange(clicks, 0), 1) << comesLate;
    }

    window->cmdOk.on.mouseDown = [] {};
    window->cmdOk.setFocus();
    isComposed = true; // The key has come back from the server, and stands behind the click in Qt's own queue.
    arrive({.response_type = XCB_KEY_PRESS, .detail = 'a', .time = ++time, .event = idOf(*window)});
    mouse(QEvent::MouseButtonPress, {5, 5}, Qt::LeftButton);
    EXPECT_FALSE(window->cmdOk.view()->down);
    isComposed = false;
    KeyQueue::noteEffect();
    mouse(QEvent::MouseButtonRelease, {5, 5}, Qt::NoButton);
    keysOf(*window);
    EXPECT_EQ(std::exchange(clicks, 0), 1);

    bool isWorking = true;
    const auto comeDuringWork = [&] {
        isWorking = false;
        arrive({.response_type = XCB_BUTTON_PRESS, .time = ++time, .event = idOf(*window)});
        mouse(QEvent::MouseMove, {4, 4}, Qt::NoButton);
        mouse(QEvent::MouseButtonPress, {5, 5}, Qt::LeftButton);
        mouse(QEvent::MouseButtonRelease, {5, 5}, Qt::NoButton);
    };
    QTimer::singleShot(0, &button, comeDuringWork);
    while (isWorking)
        breathe();
    keysOf(*window);
    EXPECT_EQ(clicks, 1);
}

TEST_F(KeyQueueTest, KeysForAMenuThatHasClosedGoToItsWindow)
{
    constexpr xcb_window_t menu = 0xFFFFFF;
    start();
    for (const char key : {'o', '$'})
        arrive({.response_type = XCB_KEY_PRESS, .detail = uint8_t(key), .time = ++time, .event = menu});
    EXPECT_EQ(passed[idOf(*window)], "");
    EXPECT_EQ(keysOf(*window), "o$!");
}

TEST_F(KeyQueueTest, AWindowGetsAllThatWasTypedBehindItsCallAndNothingBehindItsEnd)
{
    start();
    dialog->showAlone();
    typeFor(*window, "$ab$");
    typeFor(*dialog, "c");
    EXPECT_EQ(keysOf(*dialog), "$ab$c!");

    dialog->hide();
    typeFor(*dialog, "$de");
    EXPECT_EQ(keysOf(*window), "$de!");

    dialog->show();
    typeFor(*window, "f$");
    EXPECT_EQ(keysOf(*dialog), "f$!");
}

TEST_F(KeyQueueTest, HelpForADialogGetsWhatWasTypedBehindItsCall)
{
    start();
    dialog->showAlone();
    awaitFocus(*dialog);
    showHelp();
    typeFor(*dialog, "a");
    waitUntil([this] { return !answer() && !passed.empty(); });
    const QWidget *const help = QApplication::activeWindow();
    EXPECT_EQ(passed, (std::map<xcb_window_t, std::string>{{xcb_window_t(help->winId()), "a"}}));
    EXPECT_NE(help, dialog->view()->widget);
}

TEST_F(KeyQueueTest, AMessageTakesNothingThatWasTypedBeforeIt)
{
    const auto message = std::make_shared<frmMessage>();
    for (const auto &[isForeseen, typed, taken] :
         {std::tuple{false, "$y$", "!"}, {true, "$y", "$!"}, {true, "y$", "!"}}) {
        start();
        message->isCalled = isForeseen;
        message->showAlone();
        typeFor(*window, typed);
        awaitFocus(*message);
        typeFor(*message, "n"); // the rest of the word
        EXPECT_EQ(keysOf(*message), taken) << typed;
        message->unload();
        awaitFocus(*window);
    }
}

TEST_F(KeyQueueTest, AQuestionByTheWayIsNotAnsweredBeforeItCanHaveBeenRead)
{
    const auto message = std::make_shared<frmMessage>(), other = std::make_shared<frmMessage>();
    message->isByTheWay = true;
    for (const bool followsQuestion : {false, true}) {
        start();
        if (followsQuestion) {
            other->showAlone();
            awaitFocus(*other);
        }
        time += 1000;
        typeFor(followsQuestion ? static_cast<Form &>(*other) : *window, "a");
        while (answer()) {}
        other->unload();
        message->showAlone();
        awaitFocus(*message);
        for (const int pause : {300, 300, 600, 800}) {
            time += xcb_timestamp_t(pause);
            typeFor(*message, "$");
            while (answer()) {}
        }
        EXPECT_EQ(keysOf(*message), "$!") << followsQuestion;
        message->unload();
        awaitFocus(*window);
    }
}

TEST_F(KeyQueueTest, AMessageThatComesWithinAWordTakesNoLetterOfIt)
{
    const auto message = std::make_shared<frmMessage>();
    for (const auto &[typed, taken] : {std::pair{"n", "!"}, {"", "$!"}}) {
        start();
        typeFor(*window, "a");
        while (answer()) {}
        message->showAlone();
        awaitFocus(*message);
        typeFor(*message, typed);
        time += 400; // Who ends a word hesitates.
        typeFor(*message, "$");
        EXPECT_EQ(keysOf(*message), taken) << typed;
        message->unload();
        awaitFocus(*window);
    }
}

// Who presses Enter again and again, because nothing happens, must not be kept waiting by that.
TEST_F(KeyQueueTest, AMessageIsAnsweredByAKeyThatIsRepeated)
{
    const auto message = std::make_shared<frmMessage>();
    start();
    typeFor(*window, "a");
    while (answer()) {}
    message->showAlone();
    awaitFocus(*message);
    typeFor(*message, "n");
    for (int press = 0; press < 4; ++press) {
        time += 250;
        typeFor(*message, "$");
    }
    EXPECT_EQ(keysOf(*message), "$$!");
    message->unload();
    awaitFocus(*window);
}

TEST_F(KeyQueueTest, WhatWasTypedBehindAnAnswerGoesOn)
{
    const auto message = std::make_shared<frmMessage>();
    start();
    typeFor(*window, "a");
    while (answer()) {}
    message->showAlone();
    typeFor(*message, "$bc");
    awaitFocus(*message);
    while (!answer()) {}
    EXPECT_EQ(passed[idOf(*message)], "$");
    message->unload();
    EXPECT_EQ(keysOf(*window), "abc!");
}

TEST_F(KeyQueueTest, ADialogThatOpensWhenAKeyIsLetGoGetsItsKeys)
{
    start();
    std::optional<std::string> got;
    window->txtWord.on.keyUp = [&](const Key &) {
        dialog->show();
        awaitFocus(*dialog);
        typeFor(*dialog, "b");
        const std::string &keys = passed[idOf(*dialog)];
        for (const QDeadlineTimer patience(5000); !keys.ends_with('b') && !patience.hasExpired();)
            answer();
        got = keys;
    };
    for (const auto half : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent up(half, Qt::Key_Up, Qt::NoModifier);
        up.setTimestamp(1);
        Keys::handle(*window, up);
    }
    typeFor(*window, "a");
    waitUntil([&] { return got.has_value(); });
    EXPECT_EQ(got, "ab");
}

TEST_F(KeyQueueTest, OnlyWhatWasTypedForTheButtonThatEndsTheWorkPassesItBy)
{
    start();
    dialog->cancelButton = &dialog->cmdOk;
    dialog->showAlone();
    typeFor(*window, "$");
    awaitFocus(*dialog);
    typeFor(*dialog, "a$");
    const auto work = [this](int milliseconds) {
        for (const QDeadlineTimer end(milliseconds); !end.hasExpired() && passed[idOf(*dialog)].empty();)
            answer([this] { breatheStoppably(dialog.get()); });
        return passed[idOf(*dialog)];
    };
    EXPECT_EQ(work(50), "");
    dialog->cmdOk.setFocus();
    EXPECT_EQ(work(5000), "$");
    EXPECT_EQ(keysOf(*dialog), "$$a!");
}

TEST_F(KeyQueueTest, AHeldKeyIsNotLetGoWhileTheInputMethodThinks)
{
    constexpr uint8_t down = 116;
    int released = 0;
    window->txtWord.on.keyUp = [&] { ++released; };
    const auto atServer = [&](int kind) {
        arrive({.response_type = uint8_t(kind), .detail = down, .time = time, .event = idOf(*window)});
    };
    const auto inProgram = [&](QEvent::Type half) {
        QKeyEvent event(half, Qt::Key_Down, Qt::NoModifier, down, 0, 0);
        event.setTimestamp(time);
        QApplication::sendEvent(window->view()->widget->windowHandle(), &event);
        for (const QDeadlineTimer end(60); !end.hasExpired();)
            doEvents();
    };
    isComposed = true;
    start();
    ++time;
    atServer(XCB_KEY_PRESS);
    inProgram(QEvent::KeyPress);
    ++time;
    atServer(XCB_KEY_RELEASE);
    atServer(XCB_KEY_PRESS);
    inProgram(QEvent::KeyRelease);
    EXPECT_EQ(released, 0);
    inProgram(QEvent::KeyPress);
    ++time;
    atServer(XCB_KEY_RELEASE);
    inProgram(QEvent::KeyRelease);
    EXPECT_EQ(released, 1);
}

TEST_F(KeyQueueTest, AHeldKeyRepeatsOnlyWhereItWentDown)
{
    start();
    const auto hold = [this](Form &form) {
        ++time;
        for (const int kind : {XCB_KEY_RELEASE, XCB_KEY_PRESS})
            arrive({.response_type = uint8_t(kind), .detail = '$', .time = time, .event = idOf(form)});
    };
    arrive({.response_type = XCB_KEY_PRESS, .detail = '$', .time = ++time, .event = idOf(*window)});
    hold(*window);
    dialog->showAlone();
    hold(*window);
    hold(*dialog);
    EXPECT_EQ(keysOf(*dialog), "!");
}

}
