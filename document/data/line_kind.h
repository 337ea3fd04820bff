// What a line is, beside its texts and figures. What may be typed there, summed up and printed asks here, so a further
// kind is a row in `all` and an item in the menu 小計行.
#pragma once

#include <algorithm>
#include <array>
#include <QString>

struct LineKind {
    int mark = 0;                // So the cost side's note says it in the file. 0: a line like any other.
    const char16_t *title = u""; // It stands in the name's place while the line has none.
    int sumLevel = 0;            // Above 0, the line shows the sum of those above it, up to one of its level or higher.

    // A unit, a quantity, a price and a sheet below are for lines that count.
    bool takesFigures() const { return mark == 0; }
    bool showsSum() const { return sumLevel > 0; }

    static const LineKind &of(int mark); // A mark that nobody knows means a line like any other.
    static const std::array<LineKind, 4> all;
};

inline constexpr std::array<LineKind, 4> LineKind::all{{
    {},
    {1, u"小計", 1},
    {2, u"中計", 2},
    {3, u"大計", 3},
}};

inline const LineKind &LineKind::of(int mark)
{
    const auto found = std::ranges::find(all, mark, &LineKind::mark);
    return found == all.end() ? all.front() : *found;
}
