// How events go on while the program is at work: the main loop, and the loops inside of handlers.
#pragma once

#include <functional>

class Form;

void doEvents();

// Paints everything; hands over only Escape and that form's buttons. All other input keeps its order and waits.
void breathe(Form *buttonsOf = nullptr);

enum class Wait { Done, TimeOut, Gone }; // Gone: the form or the program has ended, or a newer wait of the form began
Wait waitUntil(const std::function<bool()> &condition, double seconds = 0, Form *with = nullptr); // 0: no limit

int startProgram(int argc, char **argv, const std::function<void()> &main); // runs until the last form is gone
