#include "driver.h"
#include "platform/controls/timer.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <gmock/gmock.h>

namespace {

class frmClock : public Form {
public:
    frmClock() : Form("frmClock", "", 1000, 1000)
    {
        timTick.on.tick = [this] { ++ticks, work(); };
    }
    int ticks = 0;
    std::function<void()> work = [] {};
    Timer timTick{this, "timTick", 5, false};
};

class WaitsTest : public testing::Test {
protected:
    void SetUp() override { form->load(); }
    void TearDown() override { form->unload(); }
    std::shared_ptr<frmClock> form = std::make_shared<frmClock>();
};

TEST_F(WaitsTest, EndWithTheConditionTheTimeOrTheWindow)
{
    frmClock &f = *form;
    f.timTick.setRunning(true);
    EXPECT_EQ(waitUntil([&] { return f.ticks == 3; }, 5), Wait::Done);
    const double start = monotonic();
    EXPECT_EQ(waitUntil([] { return false; }, 0.1), Wait::TimeOut);
    EXPECT_GE(monotonic() - start, 0.09);
    f.work = [&] { f.unload(); };
    EXPECT_EQ(waitUntil([] { return false; }, 5, &f), Wait::Gone);

    f.load();
    f.work = [&] {
        f.timTick.setRunning(false);
        EXPECT_EQ(waitUntil([] { return true; }, 5, &f), Wait::Done);
    };
    f.timTick.setRunning(true);
    EXPECT_EQ(waitUntil([] { return false; }, 5, &f), Wait::Gone); // a newer one for the same window
}

TEST_F(WaitsTest, TimersNeverNestAndStartAnew)
{
    frmClock &f = *form;
    int inside = 0;
    f.work = [&] {
        EXPECT_EQ(inside++, 0);
        f.timTick.setInterval(f.timTick.interval());
        waitUntil([] { return false; }, 0.03);
        --inside;
    };
    const auto timeFor = [&](int ticks) {
        const double start = monotonic();
        EXPECT_EQ(waitUntil([&] { return f.ticks == ticks; }, 10), Wait::Done);
        return monotonic() - start;
    };
    f.timTick.setInterval(20);
    f.timTick.setRunning(true);
    EXPECT_GE(timeFor(3), 0.12); // nothing is caught up
    f.work = [] {};
    f.timTick.setInterval(60);
    waitUntil([] { return false; }, 0.04);
    f.ticks = 0;
    f.timTick.setInterval(60); // begins the period anew
    EXPECT_GE(timeFor(1), 0.05);
    f.ticks = 0;
    f.timTick.setInterval(0);
    waitUntil([] { return false; }, 0.05);
    EXPECT_EQ(f.ticks, 0);
    EXPECT_TRUE(f.timTick.running());

    f.timTick.setInterval(1);
    f.ticks = 0;
    for (const double end = monotonic() + 0.03; monotonic() < end;)
        breatheStoppably(&f);
    EXPECT_EQ(f.ticks, 0);
}

}
