#include "payments.h"

#include "cover.h"

#include "shell/text/number_format.h"

// Files of older versions count what was paid of a bill twice. Where the customer was let off with less, nothing tells
// that from a payment.
static Money guessedPayment(Money total, Money received, Money asked, Money later)
{
    constexpr Money bankFee = 1000;
    const Money twice = received + asked + later - total;
    if (!haveOneSign(twice, asked))
        return 0;
    return !later && abs(received - asked) < bankFee ? received : twice;
}

Payments Payments::in(const QStringList &Face, const Payments &known)
{
    const OnError skip{Answer::Next}; // A figure too large to reckon with counts as 0.
    const auto amount = [&](int field) { return floor(basQuillon::ToCurrency(Face.value(field))); };
    const Money received = amount(Cover::Received), asked = amount(Cover::ThisTime), later = amount(Cover::Later);
    const Money total = Face.value(Cover::Total).isEmpty() ? received + asked + later : amount(Cover::Total);
    Payments found = of(total, received, asked, later, known.paid);
    found.elsewhere = known.elsewhere;
    return found == known ? known : of(total, received, asked, later, guessedPayment(total, received, asked, later));
}

// In the oldest files a bill over the total names no amount. Others let the customer off with a part: it is due later.
Payments Payments::of(Money total, Money received, Money asked, Money later, Money paid)
{
    const Money before = received - paid;
    return {.total = total, .before = before, .later = asked ? total - before - asked : later, .paid = paid};
}

void Payments::putInto(QStringList &Face) const
{
    Face[Cover::Total] = generalText(total);
    Face[Cover::Received] = generalText(received());
    Face[Cover::ThisTime] = generalText(asked());
    Face[Cover::Later] = generalText(later);
}

// What is due later takes the difference until nothing is.
Payments Payments::withTotal(Money changed) const
{
    Payments now = *this;
    now.total = changed;
    if (later)
        now.later += changed - total;
    if (haveOneSign(later, total) && haveOneSign(now.later, -total))
        now.later = 0;
    return now;
}

Payments Payments::withReceived(Money changed) const
{
    Payments now = *this;
    now.paid = changed - before;
    return now;
}

Payments Payments::withLater(Money changed) const
{
    Payments now = *this;
    now.later = changed;
    return now;
}

// This bill and later ones ask for what they did, whatever the total would have to be.
Payments Payments::after(const Payments &news) const
{
    Payments now = news;
    now.total = total + news.before - before;
    now.later = later;
    return now;
}

Payments Payments::beginningAt(Money end) const
{
    Payments news = *this;
    news.before = end;
    return after(news).withTotal(total);
}

Payments Payments::withoutAsked(Money part) const
{
    Payments now = *this;
    now.before += part;
    now.elsewhere += part;
    now.paid -= part;
    return now;
}
