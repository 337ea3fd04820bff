#include "cover.h"

Payments Cover::after(const Payments &news) const
{
    const Payments now = payments(), agreement = now == followed ? agreed : now;
    return agreement.after(news).withTotal(now.total);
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
