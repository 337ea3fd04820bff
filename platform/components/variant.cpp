#include "variant.h"

#include "platform/values/value.h"

#include <cmath>

double Variant::number() const
{
    if (const auto truth = std::get_if<bool>(&data))
        return *truth ? -1 : 0;
    if (const auto whole = std::get_if<qint64>(&data))
        return double(*whole);
    if (const auto real = std::get_if<double>(&data))
        return *real;
    if (const auto text = std::get_if<QString>(&data); text && isNumeric(*text))
        return Value(*text).number();
    if (isEmpty())
        return 0;
    fail(Err::WrongType);
}

float Variant::single() const
{
    const double value = number();
    if (std::abs(value) > std::numeric_limits<float>::max())
        fail(Err::Overflow);
    return float(value);
}

qint64 Variant::whole(qint64 least, qint64 most) const
{
    const double value = std::nearbyint(number());
    if (!(value >= double(least) && value <= double(most)))
        fail(Err::Overflow);
    return qint64(value);
}

QString Variant::text() const
{
    if (const auto text = std::get_if<QString>(&data))
        return *text;
    if (const auto truth = std::get_if<bool>(&data))
        return *truth ? "True" : "False";
    return isEmpty() ? QString() : generalText(number());
}
