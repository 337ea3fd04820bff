#include "format_fields.h"

#include "shell/core/font_weight.h"
#include "shell/text/old_data.h"

#include <cmath>

// Nothing on a sheet is longer, in millimetres, or wider, in percent or points. Such a number counts as missing.
static constexpr double mostMeasure = 1000;

void FormatFields::skipFields(int count)
{
    for (int field = 0; field < count; ++field)
        next<QString>();
}

void FormatFields::skipLines(int count)
{
    for (int skipped = 0; skipped < count; ++skipped)
        line();
}

std::optional<double> FormatFields::numberUpTo(double limit)
{
    double number = 0;
    file.read(number);
    return std::abs(number) <= limit ? std::optional(number) : std::nullopt;
}

int FormatFields::switchNumber()
{
    const QString text = next<QString>();
    return text == "True" ? -1 : int(std::clamp(leadingNumber(text), -1.0, 32767.0));
}

void FormatFields::take(Bold it)
{
    it.font.bold = meansBold(switchNumber());
}

void FormatFields::take(int &whole)
{
    if (const auto number = numberUpTo(32767))
        whole = int(std::nearbyint(*number));
}

void FormatFields::take(double &real)
{
    real = numberUpTo(mostMeasure).value_or(real);
}

void FormatFields::take(Money &money)
{
    if (const auto number = numberUpTo(mostMeasure))
        money = Money(*number);
}

void FormatFields::take(Color &colour)
{
    if (const auto number = numberUpTo(2147483648.0))
        colour = Color(qint64(*number));
}

void FormatFields::take(Value &value)
{
    const QString text = next<QString>();
    const std::optional<Money> number = toMoney(text);
    value = number ? Value(*number) : Value(text);
}

void FormatFields::take(FontSpec::Alignment &align)
{
    const int number = next<int>();
    align = number >= 0 && number <= int(FontSpec::Alignment::Spread) ? FontSpec::Alignment(number)
                                                                      : FontSpec::Alignment::Left;
}

QList<double> FormatFields::styleList(int count)
{
    QList<double> list{numberUpTo(65535).value_or(0)};
    while (list.size() < count)
        list += next<double>();
    return list;
}

QString FormatFields::oldText()
{
    return basQuillon::nvCnv(file.rawField());
}
