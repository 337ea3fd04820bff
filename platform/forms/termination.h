// The system ends programs by a signal: at its shut-down, or when their terminal goes.
#pragma once

#include <functional>

// The first function runs as a timer's tick would, also in the middle of long work. The second waits for that work, and
// is expected to end the program. Half a minute after the signal the program is ended in any case.
void onTermination(std::function<void()> save, std::function<void()> end);
