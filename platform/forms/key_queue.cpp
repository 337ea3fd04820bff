#include "key_queue.h"

#include "focus.h"
#include "form.h"
#include "view.h"
#include "platform/system/system.h"

#include <QGuiApplication>
#include <QTimer>
#include <QWindow>

#include <cstring>

namespace {

constexpr uint8_t sentByClient = 0x80;
constexpr double patience = 2; // seconds; the user may have turned to another program
constexpr int lookAgain = 5;   // milliseconds

// The variable with which the input method is told to answer a key at once; null if there is no such input method.
const char *answerAtOnce()
{
    const QByteArray module = qgetenv("QT_IM_MODULE");
    if (module == "ibus")
        return "IBUS_ENABLE_SYNC_MODE";
    return module.startsWith("fcitx") ? "FCITX_QT_USE_SYNC" : nullptr;
}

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

bool givesAnswer(const KeyQueue::Stroke &stroke)
{
    enum Place { Escape = 9, Enter = 36, Space = 65, KeypadEnter = 104 };
    return isOneOf(int(stroke.detail), Escape, Enter, Space, KeypadEnter);
}

xcb_window_t idOf(const QWindow *window)
{
    return window && window->handle() ? xcb_window_t(window->winId()) : xcb_window_t(XCB_NONE);
}

const QWindow *windowOf(xcb_window_t id)
{
    for (const QWindow *window : QGuiApplication::allWindows())
        if (idOf(window) == id)
            return window;
    return nullptr;
}

bool takesKeys(const QWindow *window)
{
    const QWindow *const dialog = QGuiApplication::modalWindow();
    return window && window->isVisible() && (!dialog || window == dialog || dialog->isAncestorOf(window));
}

// A message or an error comes unasked, and what was typed before it is no answer to it.
bool awaitsText(const QWindow &dialog)
{
    const Control *const field = Focus::now();
    return field && field->view() && field->view()->takesText() &&
           field->form().view()->widget->windowHandle() == &dialog;
}

}

void KeyQueue::prepare()
{
    if (const char *variable = answerAtOnce(); variable && !qEnvironmentVariableIsSet(variable))
        qputenv(variable, "1");
}

std::unique_ptr<KeyQueue> KeyQueue::onX11()
{
    const auto *x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11)
        return nullptr;
    // The keys go by a window of our own, since theirs may have been closed meanwhile.
    xcb_connection_t *const connection = x11->connection();
    const xcb_window_t letterBox = xcb_generate_id(connection);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_create_window(connection, 0, letterBox, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      0, nullptr);
    auto queue = std::make_unique<KeyQueue>(answerAtOnce() ? Pace::OneByOne : Pace::Free, [=](const Stroke &stroke) {
        xcb_send_event(connection, false, letterBox, XCB_EVENT_MASK_NO_EVENT, reinterpret_cast<const char *>(&stroke));
        xcb_flush(connection);
    });
    qGuiApp->installNativeEventFilter(queue.get());
    return queue;
}

KeyQueue::KeyQueue(Pace keysPace, std::function<void(const Stroke &)> sendToServer)
    : pace(keysPace), send(std::move(sendToServer))
{}

bool KeyQueue::nativeEventFilter(const QByteArray &type, void *message, qintptr *)
{
    if (type != "xcb_generic_event_t")
        return false;
    noteWindows();
    auto &stroke = *static_cast<Stroke *>(message);
    const int kind = kindOf(stroke);
    // The window manager's request to close must not overtake keys. Its offer of the focus must, if they wait for it.
    const bool wouldOvertake = kind == XCB_CLIENT_MESSAGE && !waiting.empty() && !isBlind(waiting.front());
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE && !wouldOvertake)
        return false;

    if (state == State::Fetching && isCopyOf(waiting.front(), stroke)) {
        waiting.pop_front();
        fetchSoon();
        return false;
    }
    const bool wasForMenu = !wouldOvertake && isForMenu(stroke);
    if (wasForMenu)
        stroke.event = lastFocus; // There it finds the menu as long as there is one.
    if (state != State::Idle) {
        waiting.push_back(stroke);
        return true;
    }
    if (kind == XCB_KEY_RELEASE) // Qt knows a repeating key by the press right behind it.
        return false;
    const bool isEarly = isBlind(stroke) && !takesKeys(QGuiApplication::focusWindow()) && isWanted(stroke);
    // Even the first key for a menu waits: one that was read just before it may be about to close that menu.
    const bool waits = isEarly || wasForMenu;
    if (waits)
        waiting.push_back(stroke);
    else
        typedInto.reset();
    if (waits || pace == Pace::OneByOne)
        fetchSoon();
    return waits;
}

void KeyQueue::noteWindows()
{
    if (const QWindow *dialog = QGuiApplication::modalWindow())
        lastDialog = idOf(dialog);
    if (const QWindow *focus = QGuiApplication::focusWindow(); focus && focus->type() != Qt::Popup)
        lastFocus = idOf(focus);
}

bool KeyQueue::isForMenu(const Stroke &stroke) const
{
    const QWindow *const window = windowOf(stroke.event);
    return lastFocus != XCB_NONE && (window ? window->type() == Qt::Popup : stroke.event != lastDialog);
}

// Whether it was typed for a window that a dialog has blocked since, or for a dialog that is gone.
bool KeyQueue::isBlind(const Stroke &stroke) const
{
    if (kindOf(stroke) == XCB_CLIENT_MESSAGE)
        return false;
    return (QGuiApplication::modalWindow() || stroke.event == lastDialog) && !takesKeys(windowOf(stroke.event));
}

bool KeyQueue::isWanted(const Stroke &blind) const
{
    const QWindow *const dialog = QGuiApplication::modalWindow();
    if (kindOf(blind) == XCB_KEY_RELEASE || typedInto == idOf(dialog ? dialog : QGuiApplication::focusWindow()))
        return true;
    return !givesAnswer(blind) && (!dialog || awaitsText(*dialog));
}

void KeyQueue::fetchSoon()
{
    state = State::Delivering;
    giveUpAt = 0;
    QMetaObject::invokeMethod(this, &KeyQueue::fetchNext, Qt::QueuedConnection);
}

void KeyQueue::fetchNext()
{
    const QWindow *const focus = QGuiApplication::focusWindow();
    if (!waiting.empty() && isBlind(waiting.front()) && !takesKeys(focus)) {
        if (giveUpAt == 0)
            giveUpAt = monotonic() + patience;
        if (monotonic() < giveUpAt)
            return QTimer::singleShot(lookAgain, this, &KeyQueue::fetchNext);
    }
    while (!waiting.empty() && isBlind(waiting.front()) && !(takesKeys(focus) && isWanted(waiting.front())))
        waiting.pop_front();
    state = waiting.empty() ? State::Idle : State::Fetching;
    if (waiting.empty())
        return;
    Stroke &next = waiting.front();
    if (kindOf(next) == XCB_KEY_PRESS)
        typedInto = isBlind(next) ? std::optional(idOf(focus)) : std::nullopt;
    if (isBlind(next))
        next.event = idOf(focus);
    send(next);
}
