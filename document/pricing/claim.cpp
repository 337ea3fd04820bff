#include "claim.h"

#include "tax.h"

#include "document/data/cover.h"

// The parts of one document add up to its whole costs.
static Money shareUpTo(Money amount, Money total, Money whole)
{
    return total ? trunc(Money(whole.number() * (amount.number() / total.number()))) : Money();
}

Claim Claim::of(DocumentKind kind, const QStringList &Face, const BySide<Money> &sums)
{
    const QString tax = Face.value(Cover::Tax);
    const auto [total, net] = basEstimate::coverTotal(sums.estimate, tax, Face.value(Cover::Total));
    const Payments payments = Payments::in(Face);
    if (kind == DocumentKind::Estimate || !payments.areAgreed())
        return {total, total, net, sums.cost};
    const Money part = payments.thisTime;
    const Money before = payments.before();
    return {.amount = part,
            .open = payments.open(),
            .net = part - basEstimate::includedTax(part, tax, sums.estimate, total),
            .cost = shareUpTo(before + part, total, sums.cost) - shareUpTo(before, total, sums.cost)};
}
