// The desktop's screen saver. Switched off, it stays so for as long as this program runs at most.
#pragma once

namespace ScreenSaver {

bool active();
void setActive(bool);

}
