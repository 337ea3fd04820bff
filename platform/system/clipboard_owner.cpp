#include "clipboard_owner.h"

#include <cstdlib>
#include <memory>
#include <poll.h>
#include <string_view>
#include <utility>

static xcb_atom_t atom(xcb_connection_t *connection, std::string_view name)
{
    const auto request = xcb_intern_atom(connection, false, uint16_t(name.size()), name.data());
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> reply(
        xcb_intern_atom_reply(connection, request, nullptr), &std::free);
    return reply ? reply->atom : XCB_NONE;
}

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
    question = xcb_generate_id(connection);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_create_window(connection, 0, question, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      0, nullptr);
    const xcb_atom_t targets = atom(connection, "TARGETS");
    xcb_convert_selection(connection, question, atom(connection, "CLIPBOARD"), targets, targets, XCB_CURRENT_TIME);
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
