// A figure on screen and on paper. It has all its digits, whatever room there is: who draws it condenses it.
#pragma once

#include "shell/text/number_format.h"

inline QString shownFigure(const Value &value, int decimals, bool minusAsTriangle = false)
{
    constexpr int mostLetters = 40;
    return basQuillon::NumFormat(value, mostLetters, decimals, true, minusAsTriangle).trimmed();
}
