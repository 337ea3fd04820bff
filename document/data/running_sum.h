// A sum that follows its amounts as they change. While it is too large for money it counts as 0, and it is right again
// as soon as it fits.
#pragma once

#include "platform/values/money.h"

class RunningSum {
public:
    void replace(Money before, Money now) { raw += Wide(now.raw()) - before.raw(); }
    bool isTooLarge() const { return raw != qint64(raw); }
    Money value() const { return isTooLarge() ? Money() : Money::ofRaw(qint64(raw)); }

private:
    __extension__ typedef __int128 Wide;

    Wide raw = 0;
};
