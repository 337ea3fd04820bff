#include "controls/gantry/library/bar.h"

#include "print.h"

#include <gtest/gtest.h>

TEST(DownloadBar, SaysHowFarItIsAndHowLongItWillTake)
{
    // clang-format off
    const std::pair<gantry::Progress, const char *> cases[] = {
        {{   1023,    1023,    5}, "100.0%  残り 0秒  1023.0/1023.0B"},
        {{    512,    1024,   59}, "50.0%  残り 59秒  0.500/1.000KB"},
        {{   1024,    2048,   60}, "50.0%  残り 1分00秒  1.000/2.000KB"},
        {{1048574, 1048575,    1}, "100.0%  残り 0秒  1023.998/1023.999KB"},
        {{ 262144, 1048576, 1201}, "25.0%  残り 1時間00分03秒  0.250/1.000MB"},
    };
    // clang-format on
    for (const auto &[progress, text] : cases)
        EXPECT_EQ(progress.percentText() + progress.remainingTimeText() + progress.sizeText(), text);
}
