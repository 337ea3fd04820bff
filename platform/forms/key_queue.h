// Private to the platform. Qt offers each key to the system's input method as soon as it has been read, while the keys
// before it have not yet moved the focus: a fast typist's figures would be composed as part of the name before them.
// So a key waits here until the one before it has had its effect.
#pragma once

#include <QAbstractNativeEventFilter>
#include <QObject>

#include <xcb/xcb.h>

#include <deque>

class KeyQueue final : public QObject, private QAbstractNativeEventFilter {
public:
    // Call it before the application is made, which is when the input method reads its settings.
    static void prepare();

    // It does nothing without an input method that runs beside the program, and nothing outside X11.
    KeyQueue();

private:
    enum class State { Idle, Delivering, Fetching };

    bool nativeEventFilter(const QByteArray &type, void *message, qintptr *result) override;
    void fetchNext();

    xcb_connection_t *connection = nullptr;
    xcb_window_t letterBox = XCB_NONE;
    std::deque<xcb_raw_generic_event_t> waiting;
    State state = State::Idle;
};
