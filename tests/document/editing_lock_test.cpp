#include "document/data/clsEstimate.h"
#include "platform/core/taken_event.h"
#include "platform/forms/termination.h"

#include <gtest/gtest.h>

TEST(EditingLock, OneEventTakesItAgainAnotherIsRefused)
{
    EditingLock lock;
    const TakenEvent click;
    auto typing = lock.take(EditingLock::Typing);
    {
        const auto save = lock.take(EditingLock::Saving);
        ASSERT_TRUE(save);
        EXPECT_TRUE(lock.nowOnSave());

        const TakenEvent timer; // while a message box is open
        const auto refused = lock.take(EditingLock::Typing);
        EXPECT_FALSE(refused);
        EXPECT_EQ(refused.reason(), EditingLock::Saving);
    }
    EXPECT_FALSE(lock.nowOnSave());
    {
        const TakenEvent timer;
        EXPECT_EQ(lock.take(EditingLock::Saving).reason(), EditingLock::Typing);
    }
    typing.release();
    {
        const TakenEvent next;
        EXPECT_TRUE(lock.take(EditingLock::Recalculating));
    }
}

TEST(DelayQueue, ShowsEachEditOnceWhenTheDocumentIsFree)
{
    clsEstimate document;
    std::vector<int> panels;
    document.delayed.show = [&](int panel) { panels.push_back(panel); };
    for (const int panel : {0, 2, 0})
        document.delayed.DelayOn(panel);

    const auto tick = document.lock.inBackground([&] {
        EXPECT_TRUE(Unattended::now());
        document.delayed.DelayTimer();
    });
    const auto typing = document.lock.take(EditingLock::Typing);
    {
        const TakenEvent timer;
        tick();
        EXPECT_TRUE(panels.empty());
    }
    EXPECT_TRUE(document.WaitForSaving());
    EXPECT_EQ(panels, (std::vector{0, 2}));
    EXPECT_FALSE(document.delayed.DelayOn());
}
