#include "line_kind.h"

#include <algorithm>

// The compiler refuses a row that leaves something open.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

// clang-format off
static constexpr LineKind kinds[] = {
    {0, "",     "解除(&X)", 0, LineKind::Typed},
    {1, "小計", "小計(&S)", 1, LineKind::None},
    {2, "中計", "中計(&M)", 2, LineKind::None},
    {3, "大計", "大計(&L)", 3, LineKind::None},
};
// clang-format on

constinit const std::span<const LineKind> LineKind::all = kinds;

const LineKind &LineKind::of(int mark)
{
    const auto found = std::ranges::find(all, mark, &LineKind::mark);
    return found == all.end() ? all.front() : *found;
}
