// The amounts of a cover that is paid in parts. What a bill asks for this time is an agreement: when the total or the
// payments change, what is due later takes the difference.
#pragma once

#include "platform/values/money.h"

#include <QStringList>

struct Payments {
    Money total;
    Money received; // With what has come for this very bill: that is missing from no other amount.
    Money thisTime;
    Money later;
    Money paid; // This much of what was received came for this very bill. No field of the cover shows it.

    // The fields keep four of the amounts. The last one is known where these are still the same; an older program may
    // have changed them, and then they have to tell it.
    static Payments in(const QStringList &Face, const Payments &known);
    void putInto(QStringList &Face) const;
    bool operator==(const Payments &) const = default;

    bool areAgreed() const;                          // Else the document asks for its total.
    Money before() const { return received - paid; } // what had come when the bill was written
    Money open() const { return thisTime - paid; }   // what the bill still asks for; below 0 when too much has come
    bool isSettled() const;                          // but for what a bank keeps of a payment

    [[nodiscard]] Payments withTotal(Money) const;
    // As somebody types them.
    [[nodiscard]] Payments withReceived(Money) const;
    [[nodiscard]] Payments withPaid(Money received) const; // What is new came for this very bill.
    bool mayBePaid(Money received) const; // Only the user knows: it may as well have come before the bill was written.
    [[nodiscard]] Payments withOpen(Money) const;
    [[nodiscard]] Payments withLater(Money) const;

    [[nodiscard]] Payments next() const;      // for the bill that comes after this one
    [[nodiscard]] Payments asWritten() const; // before anything was paid of this bill
    [[nodiscard]] Payments anew() const { return {.total = total, .thisTime = total}; }

private:
    bool isForThisBill(Money came) const;
};
