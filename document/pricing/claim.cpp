#include "claim.h"

#include "tax.h"

#include "document/data/cover.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

using basQuillon::yen;

// The parts of one document add up to its whole costs.
static Money shareUpTo(Money amount, Money total, Money whole)
{
    return total ? basEstimate::wholeTotal(Money(whole.number() * (amount.number() / total.number()))) : Money();
}

QString Claim::askedElsewhere(Money came)
{
    return yen(came) + "は、手付金や前の回として、別の請求書で請求した分ですか。\r"
                       "「はい」なら、この請求書の売上には数えません。";
}

Claim Claim::of(const Company &company, DocumentKind kind, const QStringList &Face, const Payments &payments,
                const BySide<Money> &sums)
{
    const QString tax = Face.value(Cover::Tax);
    const auto [total, net] = basEstimate::coverTotal(company, sums.estimate, tax, Face.value(Cover::Total));
    const Payments now = kind == DocumentKind::Bill ? payments.withTotal(total) : Payments{.total = total};
    const Money part = now.asked();
    const bool isWhole = part == total;
    Claim claim{.amount = part,
                .open = now.open(),
                .net = isWhole ? net : part - basEstimate::includedTax(company, part, tax, sums.estimate, total)};
    if (basQuillon::mayTakeCostsOut(kind))
        claim.cost = isWhole ? sums.cost
                             : shareUpTo(total - now.later, total, sums.cost) - shareUpTo(now.before, total, sums.cost);
    return claim;
}
