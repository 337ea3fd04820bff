#pragma once

#include <functional>

// Another copy of the program has found out that this one is the first, and ends.
void onSecondCopy(const std::function<void()> &);
