// Private to the platform: the program from which something was copied. Of one that does not answer Qt waits five
// seconds for each thing that it asks, so we ask first.
#pragma once

#include <QElapsedTimer>
#include <xcb/xcb.h>

class ClipboardOwner {
public:
    using Milliseconds = int;
    static constexpr Milliseconds brief = 50, patience = 5000;

    ClipboardOwner() = default;
    ~ClipboardOwner();
    Q_DISABLE_COPY_MOVE(ClipboardOwner)

    // Asks, unless an answer is still to come. However often you call it, the owner has no more than that time in all,
    // and a late answer is taken at the next call.
    bool answersWithin(Milliseconds);
    void forget(); // Call it when there is another owner.

private:
    void ask();
    bool takeAnswer();

    xcb_connection_t *connection = nullptr; // of our own, since Qt reads all that comes on its own
    xcb_window_t question = XCB_NONE;       // The answer goes to this window.
    QElapsedTimer asked;
};
