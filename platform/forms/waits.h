// How events go on while the program is at work: the main loop, and the loops inside of handlers.
#pragma once

#include <functional>

class Form;

void doEvents();

// Paints everything, while the user's input keeps its order and waits.
void breathe();
// Likewise in long work that can be stopped: Escape gets through, and that form's buttons.
void breatheStoppably(Form *buttonsOf = nullptr);

enum class Wait { Done, TimeOut, Gone }; // Gone: the form or the program has ended, or a newer wait of the form began
Wait waitUntil(const std::function<bool()> &condition, double seconds = 0,
               Form *with = nullptr); // With 0 seconds there is no limit.

int startProgram(int argc, char **argv, const std::function<void()> &main); // runs until the last form is gone
