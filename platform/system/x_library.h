#pragma once

// Other libraries, as a desktop's theme, have connections to the screen of their own. Whichever of them notices first
// that the screen has gone would end the program at once.
void onLostScreen(void (*lose)());
