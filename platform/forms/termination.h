// The program is ended from outside: by the system's signal at its shut-down or when a terminal goes, by a log-out, or
// because its screen or its session has gone.
#pragma once

#include "platform/core/for_scope.h"

#include <functional>

// "save" runs as a timer's tick would, also in the middle of long work, and answers whether all work is in its files:
// if not, it stops a log-out. "end" waits some time for that work, unless the screen has gone, and is expected to end
// the program. Half a minute later the program is ended in any case.
void onTermination(std::function<bool()> save, std::function<void()> end);

// For its scope nobody is there to answer: a message box answers as if it had been closed, and a modal window does not
// wait for its user.
struct Unattended : ForScope<Unattended> {};

// The system ends the program, and does not wait for long: within this scope all waits for other stations have ten
// seconds together.
class LastMoments {
public:
    LastMoments();
    ~LastMoments();
    static bool areOver();

private:
    const Unattended nobodyAnswers;
};
