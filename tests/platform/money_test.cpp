#include "platform/core/errors.h"
#include "platform/values/money.h"

#include <gmock/gmock.h>
#include <limits>
#include <random>

using namespace testing;

__extension__ typedef __int128 Wide;

static Money raw(qint64 tenThousandths)
{
    return Money::ofRaw(tenThousandths);
}

template<class T>
concept MixesWithDouble = requires(T a)
{
    a * 0.08;
};
static_assert(!MixesWithDouble<Money>, "a rate must be money, or it is lost");
static_assert(std::is_convertible_v<int, Money> && !std::is_convertible_v<double, Money>);

TEST(Money, RoundsProductsAndQuotientsHalvesToEven)
{
    EXPECT_EQ(raw(5) * raw(1000), raw(0));  // 0.00005
    EXPECT_EQ(raw(15) * raw(1000), raw(2)); // 0.00015
    EXPECT_EQ(raw(-15) * raw(1000), raw(-2));
    EXPECT_EQ(Money(1) / 3, raw(3333));
    EXPECT_EQ(Money(2) / 3, raw(6667));
    EXPECT_EQ(Money(-2) / 3, raw(-6667));
    EXPECT_EQ(Money(0.00005), raw(0));
    EXPECT_EQ(Money(1234.5678), raw(12345678));
}

TEST(Money, FloorGoesDownAndTruncGoesToZero)
{
    const struct {
        double value;
        int floored, cut;
    } cases[] = {
        {1.2, 1, 1}, {-1.2, -2, -1}, {-2, -2, -2}, {0, 0, 0}, {-0.0001, -1, 0},
    };
    for (const auto &[value, floored, cut] : cases) {
        EXPECT_EQ(floor(Money(value)), floored) << value;
        EXPECT_EQ(trunc(Money(value)), cut) << value;
    }
}

TEST(Money, WhatDoesNotFitIsAnError)
{
    const Money most = raw(std::numeric_limits<qint64>::max()), least = raw(std::numeric_limits<qint64>::min());
    EXPECT_EQ(tried([&] { most + 1; }), 6);
    EXPECT_EQ(tried([&] { least - 1; }), 6);
    EXPECT_EQ(tried([&] { -least; }), 6);
    EXPECT_EQ(tried([&] { most * 2; }), 6);
    EXPECT_EQ(tried([&] { most / raw(1); }), 6);
    EXPECT_EQ(tried([] { Money(1) / 0; }), 11);
    EXPECT_EQ(tried([] { Money(1e15); }), 6);
    EXPECT_EQ(tried([] { return Money(std::numeric_limits<double>::quiet_NaN()); }), 6);
    EXPECT_EQ(tried([] { return Money(std::numeric_limits<qint64>::max()); }), 6);
    EXPECT_EQ(most * 1, most);
    EXPECT_EQ(least / 1, least);
    EXPECT_EQ(Money(1) / least, 0);

    const OnError skip{Answer::Next};
    EXPECT_EQ(most + 1, 0);
}

TEST(Money, AgreesWithExactArithmetic)
{
    std::mt19937_64 random(7);
    const auto number = [&] { return qint64(random()) >> (random() % 63); };
    const auto exact = [](Wide dividend, Wide divisor) { // floor of the doubled quotient decides
        const Wide doubled = 2 * dividend, sign = divisor < 0 ? -1 : 1, by = divisor * sign;
        Wide twice = doubled * sign / by;
        if (twice * by > doubled * sign)
            --twice;
        const bool precise = twice * by == doubled * sign;
        const Wide below = twice >= 0 ? twice / 2 : -((1 - twice) / 2);
        if (twice == 2 * below)
            return below;
        return precise && below % 2 == 0 ? below : below + 1;
    };
    for (int i = 0; i < 200000; ++i) {
        const qint64 a = number(), b = number();
        const Wide product = exact(Wide(a) * b, 10000);
        qint64 result = 0;
        int error = tried([&] { result = (raw(a) * raw(b)).raw(); });
        ASSERT_EQ(error, product == qint64(product) ? 0 : 6) << a << " * " << b;
        if (!error) {
            ASSERT_EQ(result, qint64(product)) << a << " * " << b;
        }
        if (!b)
            continue;
        const Wide quotient = exact(Wide(a) * 10000, b);
        error = tried([&] { result = (raw(a) / raw(b)).raw(); });
        ASSERT_EQ(error, quotient == qint64(quotient) ? 0 : 6) << a << " / " << b;
        if (!error) {
            ASSERT_EQ(result, qint64(quotient)) << a << " / " << b;
        }
    }
}
