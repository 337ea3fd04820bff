// Private to the platform: what several of its parts ask the X server beside Qt.
#pragma once

#include <string_view>
#include <xcb/xcb.h>

namespace XServer {
xcb_connection_t *connection(); // Qt's own, or null under another window system
xcb_atom_t atom(xcb_connection_t *, std::string_view name);
xcb_window_t makeLetterBox(xcb_connection_t *); // a window that nobody sees and that only gets events
}
