// A figure on screen and on paper. It has all its digits, whatever room there is: who draws it condenses it.
#pragma once

#include "document/data/clsEstData.h"
#include "shell/text/number_format.h"

inline QString shownFigure(const Value &value, int decimals, bool minusAsTriangle = false)
{
    constexpr int mostLetters = 40;
    return basQuillon::NumFormat(value, mostLetters, decimals, true, minusAsTriangle).trimmed();
}

// Such a price is not shown: that of a single piece. One percent has another one than its amount.
inline bool repeatsAmount(const clsEstData &sheet, int line, Side side, int part)
{
    return basQuillon::ToCurrency(sheet.Data(line, {DataColumn::Quantity, part}, side)) == 1 &&
           basQuillon::IsNumOrCalc(sheet.Data(line, {DataColumn::Price, part}, side).text()) && // perhaps サービス
           !sheet.isPercentage(line, side);
}
