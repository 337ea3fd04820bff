// The edit and conversion menus that windows with text entry have in common. Items that a window lacks are passed over.
#pragma once

#include "platform/menu.h"

namespace basQuillon {

void enableMenu(Form *, const char *item, bool);
void EditMenuEnable(Form &, bool);          // what works on the focused text; pasting hangs on the clipboard

}
