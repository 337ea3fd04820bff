#include "font_spec.h"

FontSpec FontSpec::standard()
{
    return {.name = "ＭＳ 明朝", .size = 11};
}

FontSpec::Underline FontSpec::underlineOf(int stored)
{
    return stored >= 0 && stored <= int(Underline::Dotted) ? Underline(stored) : Underline::Solid;
}

// Files may hold anything, and Qt ends the program over a letter that is stretched a thousandfold.
double FontSpec::wide() const
{
    constexpr double mostPercent = 1000;
    if (ratio > mostPercent)
        return 1;
    if (ratio >= LeastPercent)
        return ratio / 100;
    return ratio == DoubleWidth || ratio == DoubleBoth ? 2 : 1;
}

double FontSpec::tall() const
{
    return ratio == DoubleHeight || ratio == DoubleBoth ? 2 : 1;
}

FontSpec::operator Font() const
{
    return {.name = name,
            .size = size > 0 ? size : Font().size,
            .bold = bold,
            .italic = italic,
            .underline = underline != Underline::None,
            .strikeout = strikethrough,
            .wide = wide(),
            .tall = tall()};
}
