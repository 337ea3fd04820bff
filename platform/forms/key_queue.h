// Private to the platform. Keys that a fast typist has pressed too early wait here for their turn, in three cases.
//
// Qt discards the keys that arrive between the opening or closing of a dialog and the moment at which the window
// system has moved the focus. They are handed on after that, but never answer a question that nobody has seen.
//
// An open menu gets all keys from the server, and those behind the one that closes it would end with it. So they come
// one by one, addressed to the window below.
//
// Qt offers each key to the system's input method as soon as it has been read, while the keys before it have not yet
// moved the focus: figures would be composed as part of the name before them. With such an input method every key
// waits until the one before it has had its effect.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>

#include <xcb/xcb.h>

#include <deque>
#include <functional>
#include <memory>
#include <optional>

class KeyQueue final : public QObject, public QAbstractNativeEventFilter {
public:
    using Stroke = xcb_key_press_event_t;
    enum class Pace { Free, OneByOne };

    // Call it before the application is made, which is when the input method reads its settings.
    static void prepare();
    static std::unique_ptr<KeyQueue> onX11(); // Elsewhere there is none.

    // Qt takes keys from the server only, so a key whose turn has come is sent there, and comes back.
    KeyQueue(Pace, std::function<void(const Stroke &)> sendToServer);

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;

private:
    enum class State { Idle, Delivering, Fetching };

    void noteWindows();
    bool isForMenu(const Stroke &) const;
    bool isBlind(const Stroke &) const;
    bool isWanted(const Stroke &) const;
    void fetchSoon();
    void fetchNext();

    const Pace pace;
    const std::function<void(const Stroke &)> send;
    std::deque<Stroke> waiting;
    State state = State::Idle;
    xcb_window_t lastDialog = XCB_NONE;
    xcb_window_t lastFocus = XCB_NONE; // A menu does not count.
    // It has got a blind key, so an Enter is no mere double of the one that opened it.
    std::optional<xcb_window_t> typedInto;
    double giveUpAt = 0;
};
