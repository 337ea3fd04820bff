// What a line is, beside its texts and figures. The menu 小計行, and what may be typed there, summed up and printed,
// ask here, so a further kind is a row in line_kind.cpp.
#pragma once

#include <span>

struct LineKind {
    enum Figures { Typed, None };

    int mark;            // So the cost side's note says it in the file. 0: a line like any other, as headings are.
    const char *title;   // It stands in the name's place while the line has none.
    const char *command; // It makes a line one of this kind.
    int sumLevel;        // Above 0, the line shows the sum of those above it, up to one of its level or higher.
    Figures figures;     // a unit, a quantity, a price and a sheet below

    bool takesFigures() const { return figures == Typed; }
    bool showsSum() const { return sumLevel > 0; }

    static const LineKind &of(int mark); // A mark that nobody knows means a line like any other.
    static const std::span<const LineKind> all;
};
