// How an amount becomes whole yen. The settings, the tax texts and the lists ask here, so a further way is a row in
// rounding.cpp.
#pragma once

#include <span>

// AsSet is the company's rounding of tax. A list's entries store these numbers.
enum class Rounding { AsSet, Down, HalfUp, Up };

struct RoundingRule {
    Rounding way;
    const char *title; // in the panel 消費税
    const char *signs; // A tax text that ends with one of them asks for this way.
    int added;         // in ten-thousandths of a yen; then the amount is cut to whole yen

    // Nothing: only a later version knows it.
    static const RoundingRule *of(Rounding);
    static const RoundingRule *stored(int); // as settings files count, from Down
    static const std::span<const RoundingRule> all;
};
