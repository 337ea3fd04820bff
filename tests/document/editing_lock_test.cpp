#include "document/data/EditingLock.h"
#include "platform/taken_event.h"

#include <gtest/gtest.h>

TEST(EditingLock, OneEventTakesItAgainAnotherIsRefused)
{
    EditingLock lock;
    int stopped = 0;
    lock.stopTimers = [&] {
        stopped++;
        return [&] { stopped--; };
    };

    const TakenEvent click;
    auto typing = lock.take(EditingLock::Typing);
    {
        const auto save = lock.take(EditingLock::Saving);
        ASSERT_TRUE(save);
        EXPECT_TRUE(lock.nowOnSave());
        EXPECT_EQ(stopped, 1);

        const TakenEvent timer;             // while a message box is open
        const auto refused = lock.take(EditingLock::Typing);
        EXPECT_FALSE(refused);
        EXPECT_EQ(refused.reason(), "OUT");
    }
    EXPECT_FALSE(lock.nowOnSave());
    {
        const TakenEvent timer;
        EXPECT_EQ(lock.take(EditingLock::Saving).reason(), "KEY");
    }
    EXPECT_EQ(stopped, 1);
    typing.release();
    EXPECT_EQ(stopped, 0);
    {
        const TakenEvent next;
        EXPECT_TRUE(lock.take(EditingLock::Recalculating));
    }
    EXPECT_EQ(stopped, 0);
}
