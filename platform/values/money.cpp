#include "money.h"

#include "platform/core/errors.h"

#include <cmath>
#include <limits>

__extension__ typedef __int128 Wide;

qint64 Money::refused(int error)
{
    return resumable(At(0), [&]() -> qint64 { fail(error); });
}

qint64 Money::ofNumber(double number)
{
    const double raw = std::nearbyint(number * scale);
    return std::abs(raw) < 0x1p63 ? qint64(raw) : refused(6);
}

static bool fits(Wide number)
{
    return number == qint64(number);
}

qint64 Money::wideProduct(qint64 a, qint64 b)
{
    const Wide product = rounded(Wide(a) * b, Wide(scale));
    return fits(product) ? qint64(product) : refused(6);
}

qint64 Money::wideQuotient(qint64 a, qint64 b)
{
    if (!b)
        return refused(11);
    const Wide quotient = rounded(Wide(a) * scale, Wide(b));
    return fits(quotient) ? qint64(quotient) : refused(6);
}
