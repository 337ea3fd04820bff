#include "shell/core/font_spec.h"

#include <gtest/gtest.h>

TEST(FontSpec, ItsRatioIsACodeOrAPercentage)
{
    // clang-format off
    const struct { double ratio, wide, tall; } cases[] = {
        {  0, 1,   1},
        {  1, 1,   1},
        {  2, 2,   1},
        {  3, 1,   2},
        {  4, 2,   2},
        { 10, 0.1, 1},
        {150, 1.5, 1},
    };
    // clang-format on
    for (const auto &c : cases) {
        const Font font = FontSpec{.ratio = c.ratio};
        EXPECT_DOUBLE_EQ(font.wide, c.wide) << c.ratio;
        EXPECT_DOUBLE_EQ(font.tall, c.tall) << c.ratio;
    }
}

TEST(FontSpec, AStoredFlagIsASolidUnderline)
{
    EXPECT_EQ(FontSpec::underlineOf(-1), FontSpec::Underline::Solid);
    EXPECT_EQ(FontSpec::underlineOf(0), FontSpec::Underline::None);
    EXPECT_EQ(FontSpec::underlineOf(3), FontSpec::Underline::Dotted);
}
