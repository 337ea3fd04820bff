#include "money.h"

#include "platform/core/errors.h"

#include <cmath>
#include <limits>

__extension__ typedef __int128 Wide;

qint64 Money::refused(int error)
{
    return resumable(At(0), [&]() -> qint64 { fail(error); });
}

qint64 Money::overflowed()
{
    return refused(Err::Overflow);
}

qint64 Money::ofNumber(double number)
{
    const double raw = std::nearbyint(number * scale);
    return std::abs(raw) < 0x1p63 ? qint64(raw) : overflowed();
}

static bool fits(Wide number)
{
    return number == qint64(number);
}

qint64 Money::wideProduct(qint64 a, qint64 b)
{
    const Wide product = rounded(Wide(a) * b, Wide(scale));
    return fits(product) ? qint64(product) : overflowed();
}

qint64 Money::wideQuotient(qint64 a, qint64 b)
{
    if (!b)
        return refused(Err::DivisionByZero);
    const Wide quotient = rounded(Wide(a) * scale, Wide(b));
    return fits(quotient) ? qint64(quotient) : overflowed();
}
