#include "cover.h"

void Cover::agree(const Payments &now)
{
    if (const Payments former = payments(); now != former) {
        const Payments still = agreed.after(now);
        agreed = former == followed && still.withTotal(now.total) == now ? still : now;
        followed = now;
    }
    now.putInto(Face);
}
