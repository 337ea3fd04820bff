#include "home.h"

#include <gmock/gmock.h>

int main(int argc, char **argv)
{
    const Home notTheUsers;
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
