// The account of a job, as one of its bills knows it: what other bills have asked for, what this one asks for and what
// is due later are always the total. What comes for the bill changes none of them.
#pragma once

#include "platform/values/money.h"

#include <QStringList>

constexpr bool haveOneSign(Money one, Money other)
{
    return (one > 0 && other > 0) || (one < 0 && other < 0);
}

struct Payments {
    Money total;
    Money before;    // Other bills have asked for this,
    Money later;     // and later ones will.
    Money paid;      // It came for this bill; below 0 it is missing from what the others have asked for.
    Money elsewhere; // The user has said so of this part of `before`. The rest came with the copy of an earlier bill.

    Money asked() const { return total - before - later; }
    // The cover shows these, the total and what is due later.
    Money received() const { return before + paid; }
    Money open() const { return asked() - paid; }
    // Less has come than the other bills have asked for.
    bool isShort() const { return haveOneSign(paid, -total); }
    // More has come than was asked for, or more has gone back than had come.
    bool isOdd() const { return haveOneSign(open(), -asked()) || haveOneSign(paid, -asked()); }
    bool isInParts() const { return received() || later; }
    // With this bill more is asked for than the job: a nought too many, or a minus that lacks.
    bool isBeyondJob() const { return haveOneSign(later, -total) || (!before && haveOneSign(asked(), -total)); }

    // The fields keep all but how much was paid for this very bill. That is known where they are still the same; an
    // older program may have changed them, and then they have to tell it.
    static Payments in(const QStringList &Face, const Payments &known);
    static Payments of(Money total, Money received, Money asked, Money later, Money paid);
    void putInto(QStringList &Face) const;
    bool operator==(const Payments &) const = default;

    [[nodiscard]] Payments withTotal(Money) const;
    [[nodiscard]] Payments withReceived(Money) const;
    [[nodiscard]] Payments withOpen(Money changed) const { return withLater(total - received() - changed); }
    [[nodiscard]] Payments withLater(Money) const;
    [[nodiscard]] Payments after(const Payments &news) const; // of what others asked for and what came
    [[nodiscard]] Payments beginningAt(Money end) const;      // The bill before it ends there now.
    [[nodiscard]] Payments withoutAsked(Money part) const;    // Another bill has asked for this part of what came.

    [[nodiscard]] Payments next() const { return {.total = total, .before = total - later}; } // the bill after this one
};
