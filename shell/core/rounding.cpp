#include "rounding.h"

#include <algorithm>

// The compiler refuses a row that leaves something open.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

// clang-format off
static constexpr RoundingRule rules[] = {
    {Rounding::Down,   "切り捨て(&C)", "-捨て－", 0},
    {Rounding::HalfUp, "四捨五入(&M)", "=入＝",   5000},
    {Rounding::Up,     "切り上げ(&R)", "+上げ＋", 9990},
};
// clang-format on

constinit const std::span<const RoundingRule> RoundingRule::all = rules;

template<Rounding way>
static constexpr const RoundingRule *row = [] {
    const auto found = std::ranges::find(rules, way, &RoundingRule::way);
    return found->title ? found : nullptr; // Where there is no row above, this does not compile.
}();

const RoundingRule *RoundingRule::of(Rounding way)
{
    switch (way) { // A further name does not compile until it stands here.
    case Rounding::AsSet: return nullptr;
    case Rounding::Down: return row<Rounding::Down>;
    case Rounding::HalfUp: return row<Rounding::HalfUp>;
    case Rounding::Up: return row<Rounding::Up>;
    }
    return nullptr;
}

const RoundingRule *RoundingRule::stored(int number)
{
    return number < int(all.size()) ? of(Rounding(number + 1)) : nullptr;
}
