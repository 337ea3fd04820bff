// Other worlds, in which a paper, list or file of the same document reads the same.
#pragma once

#include "document/data/cover.h"

#include <QScopedValueRollback>

// It begins when it is made.
class SixWeeksLater {
    const QScopedValueRollback<decltype(now)> clock{now, [then = now().addDays(42)] { return then; }};
};

// What offices write into the fields of a cover. Over eight turns each field has had each text.
inline void writeAsOfficesDo(QStringList &fields, int turn)
{
    static const QStringList texts{"30日", "翌月末", "別途", "2027/1/5", "1か月", "令和9年1月5日", "", "9/30"};
    for (int field = Cover::Name; field < Cover::End; ++field)
        if (field != Cover::Tax && !std::ranges::count(Cover::amounts, field))
            fields[field] = texts[(field + turn) % texts.size()];
}
