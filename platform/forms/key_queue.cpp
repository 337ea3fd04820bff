#include "key_queue.h"

#include <QGuiApplication>

#include <algorithm>

namespace {

constexpr uint8_t sentByClient = 0x80;

// The variable with which the input method is told to answer a key at once; null if there is no such input method.
const char *answerAtOnce()
{
    const QByteArray module = qgetenv("QT_IM_MODULE");
    if (module == "ibus")
        return "IBUS_ENABLE_SYNC_MODE";
    return module.startsWith("fcitx") ? "FCITX_QT_USE_SYNC" : nullptr;
}

// The server changes nothing in an event that it passes on but its mark and its number.
bool isCopyOf(const xcb_raw_generic_event_t &sent, const xcb_raw_generic_event_t &come)
{
    return come.response_type == (sent.response_type | sentByClient) && come.pad0 == sent.pad0 &&
           std::ranges::equal(come.pad, sent.pad);
}

}

void KeyQueue::prepare()
{
    if (const char *variable = answerAtOnce(); variable && !qEnvironmentVariableIsSet(variable))
        qputenv(variable, "1");
}

KeyQueue::KeyQueue()
{
    const auto *x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11 || !answerAtOnce())
        return;
    connection = x11->connection();
    letterBox = xcb_generate_id(connection);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_create_window(connection, 0, letterBox, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      0, nullptr);
    qGuiApp->installNativeEventFilter(this);
}

bool KeyQueue::nativeEventFilter(const QByteArray &type, void *message, qintptr *)
{
    if (type != "xcb_generic_event_t")
        return false;
    const auto &event = *static_cast<const xcb_raw_generic_event_t *>(message);
    const int kind = event.response_type & ~sentByClient;
    const bool wouldOvertake = kind == XCB_CLIENT_MESSAGE && !waiting.empty(); // It may ask the window to close.
    if (kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE && !wouldOvertake)
        return false;
    if (state == State::Idle && kind == XCB_KEY_RELEASE) // Qt knows a repeating key by the press right behind it.
        return false;

    const bool isFetched = state == State::Fetching && isCopyOf(waiting.front(), event);
    if (isFetched)
        waiting.pop_front();
    else if (state != State::Idle) {
        waiting.push_back(event);
        return true;
    }
    state = State::Delivering;
    QMetaObject::invokeMethod(this, &KeyQueue::fetchNext, Qt::QueuedConnection);
    return false;
}

// Qt takes keys from the server only. They go by a window of our own, since theirs may have been closed meanwhile.
void KeyQueue::fetchNext()
{
    state = waiting.empty() ? State::Idle : State::Fetching;
    if (waiting.empty())
        return;
    xcb_send_event(connection, false, letterBox, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char *>(&waiting.front()));
    xcb_flush(connection);
}
