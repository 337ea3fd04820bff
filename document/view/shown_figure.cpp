#include "shown_figure.h"

#include "shell/text/number_format.h"

QString shownFigure(const Value &value, int decimals, bool minusAsTriangle)
{
    constexpr int mostLetters = 40;
    return basQuillon::NumFormat(value, mostLetters, decimals, true, minusAsTriangle).trimmed();
}
