#include "cover.h"

// What the earlier bills no longer ask for is due later once this one has gone out.
Payments Cover::after(const Payments &news) const
{
    const Payments now = payments(), agreement = now == followed ? agreed : now;
    const Payments next = agreement.after(news).withTotal(now.total);
    const Money freed = now.before - now.elsewhere - (news.before - news.elsewhere);
    const Money due = std::min(freed, next.asked() - std::max(now.asked(), agreement.asked()));
    return givenOut && due > 0 ? next.withLater(next.later + due) : next;
}

void Cover::agree(const Payments &now)
{
    if (const Payments former = payments(); now != former) {
        const Payments still = agreed.after(now);
        agreed = former == followed && still.withTotal(now.total) == now ? still : now;
        followed = now;
    }
    now.putInto(Face);
}
