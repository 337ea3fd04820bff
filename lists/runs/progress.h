#pragma once

#include <functional>

// A long run calls this for each document, and stops when the answer is false.
using ListProgress = std::function<bool(int done, int all)>;
