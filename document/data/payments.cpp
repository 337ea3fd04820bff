#include "payments.h"

#include "cover.h"

#include "shell/text/number_format.h"

namespace {

// Nobody sends a bill over less.
constexpr Money bankFee = 1000;

bool haveOneSign(Money one, Money other)
{
    return (one > 0 && other > 0) || (one < 0 && other < 0);
}

bool isNearly(Money one, Money other)
{
    return abs(one - other) < bankFee;
}

// The amounts on the cover count what was paid of a bill twice. Where the customer was let off with less, nothing tells
// that from a payment.
Money guessedPayment(const Payments &shown)
{
    const Money twice = shown.received + shown.thisTime + shown.later - shown.total;
    if (!haveOneSign(twice, shown.thisTime))
        return 0;
    return !shown.later && isNearly(shown.received, shown.thisTime) ? shown.received : twice;
}

}

Payments Payments::in(const QStringList &Face, const Payments &known)
{
    const OnError skip{Answer::Next}; // A figure too large to reckon with counts as 0.
    const auto amount = [&](int field) { return floor(basQuillon::ToCurrency(Face.value(field))); };
    Payments found{amount(Cover::Total), amount(Cover::Received), amount(Cover::ThisTime), amount(Cover::Later),
                   known.paid};
    if (Face.value(Cover::Total).isEmpty())
        found.total = found.received + found.thisTime + found.later;
    if (found != known)
        found.paid = guessedPayment(found);
    return found;
}

void Payments::putInto(QStringList &Face) const
{
    Face[Cover::Total] = generalText(total);
    Face[Cover::Received] = generalText(received);
    Face[Cover::ThisTime] = generalText(thisTime);
    Face[Cover::Later] = generalText(later);
}

bool Payments::areAgreed() const
{
    return received || later || (thisTime && thisTime != total);
}

bool Payments::isSettled() const
{
    return !haveOneSign(open(), thisTime) || isNearly(thisTime, paid);
}

// What is due later takes the difference, and where it was let off with, that does.
Payments Payments::withTotal(Money changed) const
{
    if (haveOneSign(total, -changed)) // A copy that takes its bill back has no payments of its own.
        return Payments{.total = changed}.anew();
    const Money side = total + changed; // Either may be 0.
    const Money rest = changed - before() - thisTime, due = later + changed - total;
    const bool takesRest = thisTime == total - before();
    const bool isExceeded = haveOneSign(side, -due) && !haveOneSign(side, -later);
    Payments now = *this;
    now.total = changed;
    if (!takesRest)
        now.later = isExceeded ? Money() : due;
    if (takesRest || (isExceeded && haveOneSign(side, -rest)))
        now.thisTime += rest;
    return now;
}

bool Payments::isForThisBill(Money came) const
{
    const bool isAnswered = paid && abs(paid) <= abs(thisTime); // More may have been a slip of the pen.
    return haveOneSign(came, thisTime) &&
           (isAnswered || isNearly(came, thisTime) || abs(came) >= abs(thisTime + later));
}

bool Payments::mayBePaid(Money changed) const
{
    const Money came = changed - before();
    return haveOneSign(came, thisTime) && abs(came) >= bankFee && !isForThisBill(came);
}

Payments Payments::withReceived(Money changed) const
{
    const Money came = changed - before();
    if (isForThisBill(came))
        return withPaid(changed);
    const Money due = later - came;
    const bool isExceeded = !later || haveOneSign(later, -due);
    Payments now = *this;
    now.received = changed;
    now.paid = 0;
    now.later = isExceeded ? Money() : due;
    now.thisTime += isExceeded ? due : Money();
    return now;
}

Payments Payments::withPaid(Money changed) const
{
    Payments now = *this;
    now.received = changed;
    now.paid = changed - before();
    return now;
}

Payments Payments::withOpen(Money changed) const
{
    Payments now = *this;
    now.thisTime = paid + changed;
    now.later = total - received - changed;
    return now;
}

// Who empties it lets the customer off with what was agreed on, if anything was.
Payments Payments::withLater(Money changed) const
{
    Payments now = *this;
    now.later = changed;
    if (changed || !thisTime)
        now.thisTime = total - before() - changed;
    return now;
}

Payments Payments::asWritten() const
{
    Payments then = *this;
    then.received = before();
    then.paid = 0;
    return then;
}

Payments Payments::next() const
{
    return {.total = total, .received = total - later, .thisTime = later};
}
