// Lines of an estimate become items or rows of the open level, at its current row.
#pragma once

#include "price_book.h"

#include "document/data/clsEstData.h"

#include <functional>

namespace Prices {

struct Registration {
    const clsEstData &sheet;
    int first; // the selected lines
    int last;
    QString person;
    bool withCosts = true;  // The list shows them to everybody.
    int part = 0;           // The prices are those of this part.
    bool upToLimit = false; // As many lines as fit. Else it is all or none.
    enum Known { Replace, Keep, GiveUp };
    // Asked when rows that the list has already would lose a price. Prices that replace none are entered also with
    // Keep.
    std::function<Known(const QStringList &losses)> known = [](const QStringList &) { return Replace; };
    // Told of a line that is not registered, since its row stands in a list below.
    std::function<void(const QString &name, const QString &where)> isBelow = [](auto &&...) {};
};

[[nodiscard]] Outcome registerSelected(PriceBook &, const Registration &);

// A sub-list takes only the run of lines, from the first selected one on, that bear its name or none.
[[nodiscard]] Outcome registerAll(PriceBook &, const Registration &);

}
