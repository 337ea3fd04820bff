// What a line is called on screen and on paper. A subtotal line without a name is called by its level.
#pragma once

#include "document/data/clsEstData.h"

inline QString shownName(const clsEstData &sheet, int line, Side side)
{
    const QString name = sheet.Name(line, side);
    return name.isEmpty() && side == Side::Estimate ? sheet.kind(line).title : name;
}
