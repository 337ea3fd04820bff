// Money is a signed 64-bit count of ten-thousandths. Products and quotients round to four places,
// halves to even; what does not fit is error 6. No double on the way.
#pragma once

#include <compare>
#include <concepts>
#include <QtGlobal>

class Money {
public:
    constexpr Money() = default;
    Money(std::integral auto units) : raw_(ofUnits(units).raw_) {}
    explicit Money(std::floating_point auto number) : raw_(ofNumber(number).raw_) {}
    static constexpr Money ofRaw(qint64 tenThousandths)
    {
        Money money;
        money.raw_ = tenThousandths;
        return money;
    }

    constexpr qint64 raw() const { return raw_; }
    double number() const { return double(raw_) / 10000; }
    explicit operator bool() const { return raw_ != 0; }

    Money operator-() const;
    Money &operator+=(Money);
    Money &operator-=(Money);
    Money &operator*=(Money);
    Money &operator/=(Money);               // by 0: error 11
    friend Money operator+(Money a, Money b) { return a += b; }
    friend Money operator-(Money a, Money b) { return a -= b; }
    friend Money operator*(Money a, Money b) { return a *= b; }
    friend Money operator/(Money a, Money b) { return a /= b; }
    friend constexpr auto operator<=>(Money, Money) = default;

private:
    static Money ofUnits(qint64);
    static Money ofNumber(double);

    qint64 raw_ = 0;
};

Money floor(Money);                         // towards minus infinity
Money trunc(Money);                         // towards 0
Money abs(Money);
