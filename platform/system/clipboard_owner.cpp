#include "clipboard_owner.h"

#include "x_server.h"

#include <cstdlib>
#include <poll.h>
#include <utility>

ClipboardOwner::~ClipboardOwner()
{
    if (connection)
        xcb_disconnect(connection);
}

void ClipboardOwner::ask()
{
    if (!connection)
        connection = xcb_connect(nullptr, nullptr);
    if (xcb_connection_has_error(connection))
        return;
    question = XServer::makeLetterBox(connection);
    const xcb_atom_t clipboard = XServer::atom(connection, "CLIPBOARD"), targets = XServer::atom(connection, "TARGETS");
    xcb_convert_selection(connection, question, clipboard, targets, targets, XCB_CURRENT_TIME);
    xcb_flush(connection);
    asked.start();
}

void ClipboardOwner::forget()
{
    if (question != XCB_NONE)
        xcb_destroy_window(connection, std::exchange(question, XCB_NONE));
}

bool ClipboardOwner::answersWithin(Milliseconds limit)
{
    if (question == XCB_NONE)
        ask();
    while (question != XCB_NONE && !takeAnswer()) {
        const qint64 left = limit - asked.elapsed();
        if (left <= 0)
            return false;
        pollfd answer{xcb_get_file_descriptor(connection), POLLIN, 0};
        ::poll(&answer, 1, int(left));
    }
    return true;
}

bool ClipboardOwner::takeAnswer()
{
    bool hasCome = xcb_connection_has_error(connection);
    while (xcb_generic_event_t *const event = xcb_poll_for_event(connection)) {
        const auto *const answer = reinterpret_cast<const xcb_selection_notify_event_t *>(event);
        hasCome |= (event->response_type & 0x7f) == XCB_SELECTION_NOTIFY && answer->requestor == question;
        std::free(event);
    }
    if (hasCome)
        forget();
    return hasCome;
}
