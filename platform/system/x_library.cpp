#include "x_library.h"

#include <X11/Xlib.h>

static void (*answer)() = nullptr;

void onLostScreen(void (*lose)())
{
    answer = lose;
    XSetIOErrorHandler([](Display *) {
        answer();
        return 0;
    });
}
