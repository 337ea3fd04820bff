#include "x_server.h"

#include <cstdlib>
#include <memory>
#include <QGuiApplication>

xcb_connection_t *XServer::connection()
{
    const auto *x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return x11 ? x11->connection() : nullptr;
}

xcb_atom_t XServer::atom(xcb_connection_t *connection, std::string_view name)
{
    const auto request = xcb_intern_atom(connection, false, uint16_t(name.size()), name.data());
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> reply(
        xcb_intern_atom_reply(connection, request, nullptr), &std::free);
    return reply ? reply->atom : XCB_NONE;
}

xcb_window_t XServer::makeLetterBox(xcb_connection_t *connection)
{
    const xcb_window_t window = xcb_generate_id(connection);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    xcb_create_window(connection, 0, window, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, 0,
                      nullptr);
    return window;
}
