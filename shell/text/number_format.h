// Typed texts as numbers, rounding, and numbers as grids and printouts show them.
#pragma once

#include "platform/values/value.h"
#include "shell/core/rounding.h"

namespace basQuillon {

// These never ask: what cannot be read is 0.
QString CleanNumberText(const QString &); // "\1,234" gives "1234", "" gives "0"
Money ToCurrency(const Value &);
int ToLong(const Value &);
int ToInteger(const Value &);
double ToNumber(const Value &); // It is meant for sizes, and is never below 0.
bool IsBlankZero(const Value &);
bool IsNumOrCalc(const QString &); // a number, or a formula: "=..."

Money RoundOff(Money, Rounding);               // The result is a whole number.
Money RoundDec(const Value &, int places = 0); // half up

struct Decimals { // -1 or "/": as many as the number has
    int count;
    Decimals(int places) : count(places) {}
    Decimals(const QString &code) : count(code == "/" ? -1 : ToInteger(code)) {}
};
QString NumFormat(const Value &, int width = 0, Decimals = -1, bool commas = true, bool triangle = false);

}
