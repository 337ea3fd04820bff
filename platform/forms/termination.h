// The system ends programs by a signal: at its shut-down, or when their terminal goes.
#pragma once

#include <functional>

// The function runs like the handler of an event, and is expected to end the program. Should it wait for an answer
// that nobody gives, the program is ended half a minute after the signal.
void onTermination(std::function<void()> end);
