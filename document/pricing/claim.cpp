#include "claim.h"

#include "tax.h"

#include "document/data/cover.h"

// The parts of one document add up to its whole costs.
static Money shareUpTo(Money amount, Money total, Money whole)
{
    return total ? trunc(Money(whole.number() * (amount.number() / total.number()))) : Money();
}

Claim Claim::of(DocumentKind kind, const QStringList &Face, const Payments &payments, const BySide<Money> &sums)
{
    const QString tax = Face.value(Cover::Tax);
    const auto [total, net] = basEstimate::coverTotal(sums.estimate, tax, Face.value(Cover::Total));
    if (kind == DocumentKind::Estimate || !payments.areAgreed())
        return {total, total, net, sums.cost};
    const Money part = payments.thisTime;
    return {.amount = part,
            .open = payments.open(),
            .net = part - basEstimate::includedTax(part, tax, sums.estimate, total),
            .cost =
                shareUpTo(total - payments.later, total, sums.cost) - shareUpTo(payments.before(), total, sums.cost)};
}
