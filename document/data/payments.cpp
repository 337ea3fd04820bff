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
    return received == thisTime ? thisTime : twice; // The firm may have asked for less than the total.
}

Money Payments::open() const
{
    return thisTime - paid();
}

bool Payments::isSettled() const
{
    return abs(open()) < bankFee;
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
    Payments now = *this;
    now.takeDifference(changed - total);
    now.total = changed;
    return now;
}

Payments Payments::withReceived(Money changed) const
{
    Payments now = *this;
    now.received = before();
    const Money came = changed - now.received;
    const bool isForThisBill = haveOneSign(came, thisTime) && abs(thisTime - came) < bankFee;
    if (!isForThisBill)
        now.takeDifference(-came);
    now.received = changed;
    return now;
}

Payments Payments::withOpen(Money changed) const
{
    Payments now = *this;
    now.thisTime = changed ? changed : paid();
    now.later = total - received - changed;
    return now;
}

// Who empties it lets the customer off with what was agreed on.
Payments Payments::withLater(Money changed) const
{
    Payments now = *this;
    now.later = changed;
    if (changed || !open())
        now.thisTime = total - before() - changed;
    return now;
}

Payments Payments::next() const
{
    return {.total = total, .received = total - later, .thisTime = later};
}
