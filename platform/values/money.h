// Money is a signed 64-bit count of ten-thousandths. Products and quotients round to four places,
// halves to even; what does not fit is Err::Overflow. No double on the way.
#pragma once

#include <compare>
#include <concepts>
#include <QtGlobal>

class Money {
public:
    static constexpr qint64 scale = 10000;

    constexpr Money() = default;
    constexpr Money(std::integral auto units)
    {
        if (__builtin_mul_overflow(units, scale, &raw_))
            raw_ = overflowed();
    }
    explicit Money(std::floating_point auto number) : raw_(ofNumber(number)) {}
    static constexpr Money ofRaw(qint64 tenThousandths)
    {
        Money money;
        money.raw_ = tenThousandths;
        return money;
    }

    constexpr qint64 raw() const { return raw_; }
    constexpr double number() const { return double(raw_) / scale; }
    constexpr explicit operator bool() const { return raw_ != 0; }

    constexpr Money operator-() const { return Money() - *this; }
    constexpr Money &operator+=(Money other)
    {
        if (__builtin_add_overflow(raw_, other.raw_, &raw_))
            raw_ = overflowed();
        return *this;
    }
    constexpr Money &operator-=(Money other)
    {
        if (__builtin_sub_overflow(raw_, other.raw_, &raw_))
            raw_ = overflowed();
        return *this;
    }
    constexpr Money &operator*=(Money other)
    {
        qint64 product;
        const bool wide = __builtin_mul_overflow(raw_, other.raw_, &product);
        raw_ = wide ? wideProduct(raw_, other.raw_) : rounded(product, scale);
        return *this;
    }
    constexpr Money &operator/=(Money other) // A division by 0 is Err::DivisionByZero.
    {
        qint64 dividend;
        const bool wide = __builtin_mul_overflow(raw_, scale, &dividend) || !other.raw_;
        raw_ = wide ? wideQuotient(raw_, other.raw_) : rounded(dividend, other.raw_);
        return *this;
    }
    friend constexpr Money operator+(Money a, Money b) { return a += b; }
    friend constexpr Money operator-(Money a, Money b) { return a -= b; }
    friend constexpr Money operator*(Money a, Money b) { return a *= b; }
    friend constexpr Money operator/(Money a, Money b) { return a /= b; }
    friend constexpr auto operator<=>(Money, Money) = default;

private:
    template<class Int> static constexpr Int rounded(Int dividend, Int divisor) // halves to even
    {
        const Int quotient = dividend / divisor, rest = dividend % divisor;
        if (!rest)
            return quotient;
        const Int below = rest < 0 ? rest : -rest; // both negative: the smallest has no positive twin
        const Int other = (divisor < 0 ? divisor : -divisor) - below;
        if (below > other || (below == other && quotient % 2 == 0))
            return quotient;
        return quotient + ((dividend < 0) == (divisor < 0) ? 1 : -1);
    }
    static qint64 ofNumber(double);
    static qint64 wideProduct(qint64, qint64);
    static qint64 wideQuotient(qint64, qint64);
    static qint64 refused(int error); // asks the running procedure; 0 when it goes on
    static qint64 overflowed();

    qint64 raw_ = 0;
};

constexpr Money trunc(Money money) // towards 0
{
    return Money::ofRaw(money.raw() - money.raw() % Money::scale);
}

constexpr Money floor(Money money) // towards minus infinity
{
    const Money cut = trunc(money);
    return cut > money ? cut - 1 : cut;
}

constexpr Money abs(Money money)
{
    return money < 0 ? -money : money;
}
