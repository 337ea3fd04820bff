// A plain text on paper: its caption, then its lines, broken at the right margin.
#pragma once

#include "platform/print/page.h"

#include <functional>

// Hands over each page as soon as it is full, for as long as `take` answers true. Answers whether all were taken.
bool layOutMemo(const QString &caption, const QString &text, const Page &blank,
                const std::function<bool(const Page &)> &take);
