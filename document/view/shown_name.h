// What a line is called on screen and on paper. A subtotal line without a name is called by its level.
#pragma once

#include "document/data/line.h"

class clsEstData;

QString shownName(const clsEstData &, int line, Side);
