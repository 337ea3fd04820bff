#include "key_queue.h"

#include "focus.h"
#include "form.h"
#include "keys.h"
#include "message.h"
#include "patience.h"
#include "router.h"
#include "screen.h"
#include "typed_ahead.h"
#include "view.h"
#include "waits.h"
#include "platform/system/system.h"
#include "platform/system/x_server.h"

#include <algorithm>
#include <QApplication>
#include <QTimer>
#include <QWindow>

#include <cstring>

namespace {

constexpr uint8_t sentByClient = 0x80;

int kindOf(const KeyQueue::Stroke &stroke)
{
    return stroke.response_type & ~sentByClient;
}

// The server changes nothing in an event that it passes on but its mark and its number.
bool isCopyOf(const KeyQueue::Stroke &sent, KeyQueue::Stroke come)
{
    if (come.response_type != (sent.response_type | sentByClient))
        return false;
    come.response_type = sent.response_type;
    come.sequence = sent.sequence;
    return std::memcmp(&sent, &come, sizeof sent) == 0;
}

enum Place { // on the keyboard
    Escape = 9,
    Enter = 36,
    Zenkaku = 49,
    Space = 65,
    Eisu = 66,
    Henkan = 100,
    Kana = 101,
    Muhenkan = 102,
    KeypadEnter = 104
};

bool givesAnswer(const KeyQueue::Stroke &stroke)
{
    return isOneOf(int(stroke.detail), Escape, Enter, Space, KeypadEnter);
}

bool isShift(const KeyQueue::Stroke &stroke)
{
    constexpr int leftCtrl = 37, leftShift = 50, rightShift = 62, leftAlt = 64, rightCtrl = 105, rightAlt = 108;
    return isOneOf(int(stroke.detail), leftCtrl, leftShift, rightShift, leftAlt, rightCtrl, rightAlt);
}

bool writes(const KeyQueue::Stroke &stroke)
{
    return !givesAnswer(stroke) && !(stroke.state & (XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1)) && !isShift(stroke);
}

bool switchesMethod(const KeyQueue::Stroke &stroke)
{
    constexpr int super = XCB_MOD_MASK_4;
    return isShift(stroke) || isOneOf(int(stroke.detail), Zenkaku, Eisu, Henkan, Kana, Muhenkan) ||
           (stroke.detail == Space && stroke.state & (XCB_MOD_MASK_CONTROL | super));
}

bool isPress(const KeyQueue::Stroke &stroke)
{
    return kindOf(stroke) == XCB_KEY_PRESS;
}
bool isRelease(const KeyQueue::Stroke &stroke)
{
    return kindOf(stroke) == XCB_KEY_RELEASE;
}

bool isMouseButton(const KeyQueue::Stroke &event)
{
    constexpr int press = 4, release = 5; // also as the events of newer devices have them
    const int kind = kindOf(event) == XCB_GE_GENERIC
                         ? reinterpret_cast<const xcb_ge_generic_event_t &>(event).event_type
                         : kindOf(event);
    return kind == press || kind == release;
}

xcb_window_t idOf(const QWindow *window)
{
    return window && window->handle() ? xcb_window_t(window->winId()) : xcb_window_t(XCB_NONE);
}

// The window to which the keys before have led, if the window system has yet to follow.
const QWindow *nextWindow()
{
    const QWidget *const awaited = Focus::awaited();
    const QWindow *const called = awaited ? awaited->windowHandle() : nullptr;
    const QWindow *const dialog = QGuiApplication::modalWindow();
    const bool isAbove = dialog && called && dialog->isAncestorOf(called); // help for that dialog
    return dialog && !isAbove ? dialog : called;
}

bool isForInputMethod()
{
    const Control::View *const view = Control::View::of(QGuiApplication::focusObject());
    return view && view->control && view->imeMode() != Ime::Off;
}

const Message *openMessage()
{
    QWidget *const dialog = QApplication::activeModalWidget();
    const Control::View *const view = dialog ? Control::View::of(dialog) : nullptr;
    return view && view->control ? as<Message>(&view->control->form()) : dynamic_cast<const Message *>(dialog);
}

}

void KeyQueue::prepare()
{
    for (const char *variable : {"IBUS_ENABLE_SYNC_MODE", "FCITX_QT_USE_SYNC"}) // They must answer a key at once.
        if (!qEnvironmentVariableIsSet(variable))
            qputenv(variable, "1");
}

static KeyQueue *installed = nullptr;

std::unique_ptr<KeyQueue> KeyQueue::onX11()
{
    xcb_connection_t *const connection = XServer::connection();
    if (!connection)
        return nullptr;
    // The keys go by a window of our own, since theirs may have been closed meanwhile.
    const xcb_window_t letterBox = XServer::makeLetterBox(connection);
    const auto send = [=](const Stroke &stroke) {
        xcb_send_event(connection, false, letterBox, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char *>(&stroke));
        xcb_flush(connection);
    };
    auto queue = std::make_unique<KeyQueue>(send, XServer::atom(connection, "WM_DELETE_WINDOW"));
    qGuiApp->installNativeEventFilter(queue.get());
    return queue;
}

KeyQueue::KeyQueue(std::function<void(const Stroke &)> sendToServer, xcb_atom_t closing)
    : send(std::move(sendToServer)), closeRequest(closing)
{
    installed = this;
}

KeyQueue::~KeyQueue()
{
    installed = nullptr;
}

bool KeyQueue::nativeEventFilter(const QByteArray &type, void *message, qintptr *)
{
    if (type != "xcb_generic_event_t")
        return false;
    auto &stroke = *static_cast<Stroke *>(message);
    if (isMouseButton(stroke) && state == State::Idle)
        fetchSoon(); // Qt hands it on later than a key, which the input method gets at once.
    const bool isKey = isPress(stroke) || isRelease(stroke);
    if (!isKey && !(state != State::Idle && isCloseRequest(stroke)))
        return false;
    if (state == State::Fetching && isCopyOf(waiting.front(), stroke)) {
        waiting.pop_front();
        noteDelivery(stroke);
        fetchSoon();
        return false;
    }
    if (state != State::Idle) {
        waiting.push_back(stroke);
        return true;
    }
    if (isRelease(stroke)) { // Qt knows a repeating key by the press right behind it.
        noteDelivery(stroke);
        return false;
    }
    const bool passes = stroke.event == idOf(QGuiApplication::focusWindow()) && isTurn() && !continuesWord(stroke) &&
                        (isRepeat(stroke) ? !isHeldFromElsewhere(stroke) : !Keys::isReleasePending());
    if (passes)
        noteDelivery(stroke);
    else
        waiting.push_back(stroke);
    fetchSoon();
    return !passes;
}

// It must not overtake the keys.
bool KeyQueue::isCloseRequest(const Stroke &event) const
{
    return kindOf(event) == XCB_CLIENT_MESSAGE && closeRequest != XCB_NONE &&
           reinterpret_cast<const xcb_client_message_event_t &>(event).data.data32[0] == closeRequest;
}

bool KeyQueue::isTurn()
{
    if (Router::isBreathing())
        return false;
    const QWindow *const focus = QGuiApplication::focusWindow(), *const next = nextWindow();
    if (QApplication::activePopupWidget() || (focus && (!next || next == focus || next->isAncestorOf(focus)))) {
        awaited = XCB_NONE;
        waited = -1;
        return true;
    }
    // While the program itself stands still, no window can get the keys.
    const double now = monotonic();
    const bool isNew = waited < 0 || awaited != idOf(next);
    waited = isNew ? 0 : waited + std::min(now - lookedAt, 10 * Patience::lookAgain / 1000.);
    awaited = idOf(next);
    lookedAt = now;
    return waited >= Patience::anyWindow / 1000.;
}

bool KeyQueue::isRepeat(const Stroke &press) const
{
    return press.detail == lastRelease.detail && press.time == lastRelease.time;
}

// A key that is held down repeats only where it went down.
bool KeyQueue::isHeldFromElsewhere(const Stroke &press) const
{
    const auto went = pressedIn.find(press.detail);
    return isRepeat(press) && went != pressedIn.end() && went->second != idOf(QGuiApplication::focusWindow());
}

void KeyQueue::noteDelivery(const Stroke &stroke)
{
    if (isRelease(stroke))
        lastRelease = stroke;
    else if (isPress(stroke) && !isRepeat(stroke))
        pressedIn[stroke.detail] = idOf(QGuiApplication::focusWindow());
    if (isPress(stroke)) {
        delivered = stroke;
        isUnderway = true;
        looksForEffect = isForInputMethod() ? Patience::composition / Patience::lookAgain : 0;
    }
    if (isPress(stroke) && !openMessage()) {
        lastElsewhere = stroke.time;
        isDropping = false;
    }
}

// What was typed before the work had its window is not meant for the button there.
bool KeyQueue::bringStopForward()
{
    if (!Router::isStoppable())
        return false;
    const Form *const form = Router::onStopButton();
    const xcb_window_t window = form ? idOf(form->view()->widget->windowHandle()) : XCB_NONE;
    const auto stop = std::ranges::find_if(waiting, [=](const Stroke &s) {
        return s.detail == Escape ? isPress(s) : givesAnswer(s) && window != XCB_NONE && s.event == window;
    });
    if (stop == waiting.end())
        return false;
    std::rotate(waiting.begin(), stop, stop + 1);
    return true;
}

void KeyQueue::dropUnforeseen()
{
    const Message *const message = openMessage();
    if (!message)
        return;
    const xcb_window_t window = idOf(QGuiApplication::modalWindow());
    const auto isEarlier = [=, this](const Stroke &s) { return isPress(s) && (s.event != window || continuesWord(s)); };
    const auto first = std::ranges::find_if(waiting, isPress); // What is behind it may find the message answered.
    if (first == waiting.end() || !isEarlier(*first) ||
        (message->isForeseen() && first->event != window && givesAnswer(*first) && !isHeldFromElsewhere(*first)))
        return;
    for (auto stroke = first; stroke != waiting.end();) {
        if (isEarlier(*stroke)) {
            // Pressing Enter again must not put off its answer.
            if (stroke->event != window || writes(*stroke) || message->isSurprise())
                lastElsewhere = stroke->time;
            isDropping = true;
            stroke = waiting.erase(stroke);
        }
        else {
            ++stroke;
        }
    }
}

bool KeyQueue::continuesWord(const Stroke &stroke) const
{
    const Message *const message = openMessage();
    if (!message)
        return false;
    auto before = lastElsewhere;
    if (message->isSurprise() && delivered && delivered->event != idOf(QGuiApplication::modalWindow()))
        before = std::max(before, std::optional(delivered->time)); // It may have answered another question.
    if (!before)
        return false;
    const bool isUnread = isDropping || (message->isSurprise() && givesAnswer(stroke));
    const xcb_timestamp_t pause = isUnread ? Patience::beforeEnter : Patience::inWord;
    return stroke.time - *before < pause && (isUnread || writes(stroke));
}

bool KeyQueue::keepsBack(QWidget &widget, const QSinglePointEvent &event)
{
    if (!installed || !event.spontaneous())
        return false;
    if (event.type() == QEvent::MouseMove) // Between a press that has waited and its release it would end the press.
        return !installed->clicks.empty() || Router::isBreathing();
    const auto isOlder = [&](const Stroke &s) { return isPress(s) && s.time <= event.timestamp(); };
    const bool endsWaited = event.type() == QEvent::MouseButtonRelease && installed->pressedLast;
    const bool isBehindKey = installed->isUnderway && isOlder(*installed->delivered);
    if (!endsWaited && !isBehindKey && !Router::isBreathing() && installed->clicks.empty() &&
        !installed->looksForEffect && std::ranges::none_of(installed->waiting, isOlder)) {
        installed->pressedLast = nullptr;
        return false;
    }
    installed->clicks.push_back({&widget, std::unique_ptr<QSinglePointEvent>(event.clone())});
    if (installed->state == State::Idle)
        installed->fetchSoon();
    return true;
}

void KeyQueue::noteEffect()
{
    if (!installed)
        return;
    installed->looksForEffect = 0;
    installed->isUnderway = false;
}

bool KeyQueue::hasSwitchedMethod()
{
    return installed && installed->delivered && switchesMethod(*installed->delivered);
}

bool KeyQueue::isRepeating()
{
    const auto repeats = [](const Stroke &s) { return isPress(s) && installed->isRepeat(s); };
    return installed && (std::ranges::any_of(installed->waiting, repeats) ||
                         (installed->looksForEffect && repeats(*installed->delivered)));
}

// An input method that hands a key back names only its character.
std::unique_ptr<QKeyEvent> KeyQueue::completed(const QKeyEvent &key)
{
    if (!installed || !installed->delivered || key.nativeScanCode())
        return std::unique_ptr<QKeyEvent>(key.clone());
    const Stroke &stroke = key.type() == QEvent::KeyPress ? *installed->delivered : installed->lastRelease;
    auto whole = std::make_unique<QKeyEvent>(key.type(), key.key(), key.modifiers(), stroke.detail,
                                             key.nativeVirtualKey(), key.nativeModifiers(), key.text());
    whole->setTimestamp(stroke.time);
    return whole;
}

bool Keyboard::again()
{
    return installed && installed->repeat();
}

bool KeyQueue::repeat()
{
    if (!delivered || state != State::Delivering)
        return false;
    waiting.push_front(*delivered);
    return true;
}

void deliverTyped()
{
    waitUntil([] { return !installed || installed->isIdle(); }, Patience::anyWindow / 1000.);
}

bool KeyQueue::isClickNext() const
{
    return !clicks.empty() && (waiting.empty() || clicks.front().event->timestamp() < waiting.front().time);
}

void KeyQueue::deliverClick()
{
    const Click click = std::move(clicks.front());
    clicks.pop_front();
    const QWidget *const dialog = QApplication::activeModalWidget();
    if (!click.widget || (dialog && dialog != click.widget->window() && !dialog->isAncestorOf(click.widget)))
        return;
    const auto *const mouse = dynamic_cast<const QMouseEvent *>(click.event.get());
    if (!mouse)
        return void(QCoreApplication::sendEvent(click.widget, click.event.get()));
    // The keys before may have put something else under the mouse. A release goes where the press went.
    const QPointF at = mouse->globalPosition();
    if (mouse->type() != QEvent::MouseButtonRelease) {
        const QWidget &window = *click.widget->window();
        pressedLast = window.childAt(window.mapFromGlobal(at).toPoint());
    }
    QWidget &target = pressedLast ? *pressedLast : *click.widget;
    QMouseEvent now(mouse->type(), target.mapFromGlobal(at), at, mouse->button(), mouse->buttons(), mouse->modifiers());
    QCoreApplication::sendEvent(&target, &now);
}

void KeyQueue::fetchSoon()
{
    state = State::Delivering;
    QMetaObject::invokeMethod(this, &KeyQueue::fetchNext, Qt::QueuedConnection);
}

bool KeyQueue::isEffectMissing()
{
    return looksForEffect && --looksForEffect;
}

void KeyQueue::fetchNext()
{
    if (isEffectMissing())
        return QTimer::singleShot(Patience::lookAgain, this, &KeyQueue::fetchNext);
    // Space acts when it is let go, and what it does may concern the next key.
    if (Keys::isReleasePending() && !waiting.empty() && isPress(waiting.front()) && !isRepeat(waiting.front()) &&
        !Router::isBreathing()) {
        fetchSoon(); // first, since it may open a dialog that waits for keys
        return Keys::finishRelease();
    }
    if ((!waiting.empty() || !clicks.empty()) && !isTurn() && !bringStopForward())
        return QTimer::singleShot(Patience::lookAgain, this, &KeyQueue::fetchNext);
    if (isClickNext() && !Router::isBreathing()) {
        fetchSoon(); // first, for the same reason
        return deliverClick();
    }
    dropUnforeseen();
    while (!waiting.empty() && isPress(waiting.front()) && isHeldFromElsewhere(waiting.front()))
        waiting.pop_front();
    const QWindow *const focus = QGuiApplication::focusWindow();
    if (!focus) {
        waiting.clear();
        clicks.clear();
    }
    state = waiting.empty() ? State::Idle : State::Fetching;
    if (waiting.empty())
        return;
    Stroke &next = waiting.front();
    if (isPress(next) || isRelease(next))
        next.event = idOf(focus);
    send(next);
}
