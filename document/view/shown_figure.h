// A figure on screen and on paper. It has all its digits, whatever room there is: who draws it condenses it.
#pragma once

#include "platform/values/value.h"

QString shownFigure(const Value &, int decimals, bool minusAsTriangle = false);
