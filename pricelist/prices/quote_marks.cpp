#include "quote_marks.h"

#include <algorithm>

namespace Prices {

std::optional<int> QuoteMarks::lineOf(const RowKey &key) const
{
    const auto mark = std::ranges::find(marks, key, &Mark::key);
    return mark == marks.end() ? std::nullopt : std::optional(mark->line);
}

QList<QuoteLine> QuoteMarks::records() const
{
    QList<QuoteLine> lines;
    for (const Mark &mark : marks)
        lines += mark.record;
    return lines;
}

bool QuoteMarks::set(const Mark &mark)
{
    if (const auto known = std::ranges::find(marks, mark.key, &Mark::key); known != marks.end()) {
        *known = mark;
        return true;
    }
    if (count() >= most)
        return false;
    marks += mark;
    return true;
}

}
