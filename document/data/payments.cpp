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

}

Payments Payments::in(const QStringList &Face)
{
    const OnError skip{Answer::Next}; // A figure too large to reckon with counts as 0.
    const auto amount = [&](int field) { return floor(basQuillon::ToCurrency(Face.value(field))); };
    Payments found{amount(Cover::Total), amount(Cover::Received), amount(Cover::ThisTime), amount(Cover::Later)};
    if (Face.value(Cover::Total).isEmpty())
        found.total = found.received + found.thisTime + found.later;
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

Money Payments::paid() const
{
    const Money twice = received + thisTime + later - total;
    if (!haveOneSign(twice, thisTime))
        return 0;
    const bool mayBeLetOff = !later && isNearly(received, thisTime);
    return mayBeLetOff ? received : twice;
}

Money Payments::open() const
{
    return thisTime - paid();
}

bool Payments::isSettled() const
{
    return isNearly(thisTime, paid());
}

void Payments::takeDifference(Money difference)
{
    if (takesRest()) {
        thisTime += difference;
        return;
    }
    const Money rest = later + difference;
    const bool isExceeded = haveOneSign(later, -rest);
    later = isExceeded ? Money() : rest;
    thisTime += isExceeded ? rest : Money();
}

Payments Payments::withTotal(Money changed) const
{
    if (haveOneSign(total, -changed)) // A copy that takes its bill back has no payments of its own.
        return Payments{.total = changed}.anew();
    Payments now = *this;
    now.takeDifference(changed - total);
    now.total = changed;
    return now;
}

Payments Payments::withReceived(Money changed) const
{
    const Money came = changed - before();
    const bool isAll = haveOneSign(came, thisTime) && isNearly(came, thisTime);
    const bool isTooMuch = !later && haveOneSign(came, thisTime) && abs(came) > abs(thisTime);
    if (isAll || isTooMuch || (came && paid()))
        return withPaid(changed);
    Payments now = *this;
    now.received = before();
    now.takeDifference(-came);
    now.received = changed;
    return now;
}

bool Payments::mayBePaid(Money changed) const
{
    const Money came = changed - received;
    return !paid() && haveOneSign(came, thisTime) && abs(came) >= bankFee && abs(came) < abs(thisTime) &&
           !isNearly(came, thisTime);
}

Payments Payments::withPaid(Money changed) const
{
    Payments now = *this;
    now.received = changed;
    const Money came = changed - before();
    const bool isLetOff = !later && before() + thisTime != total;
    if (isLetOff) // Only the gap in the amounts tells it, so the payment must not fill that.
        now.thisTime += isNearly(came, thisTime) ? before() : -came;
    return now;
}

Payments Payments::withOpen(Money changed) const
{
    Payments now = *this;
    now.thisTime = paid() + changed;
    now.later = total - received - changed;
    return now;
}

// Who empties it lets the customer off with what was agreed on.
Payments Payments::withLater(Money changed) const
{
    Payments now = *this;
    now.later = changed;
    now.thisTime = changed || isSettled() ? total - before() - changed : open();
    return now;
}

Payments Payments::asWritten() const
{
    Payments then = *this;
    then.received = before();
    return then;
}

Payments Payments::next() const
{
    return {.total = total, .received = total - later, .thisTime = later};
}
