#include "sheet_range.h"

#include <algorithm>
#include <QRegularExpression>

// A 0 and whatever follows it set no limit.
static QList<int> levelsOf(const QString &text)
{
    static const QRegularExpression separator("[^0-9]");
    QList<int> levels;
    for (const QString &digits : text.trimmed().split(separator).mid(0, 10)) {
        if (digits.toInt() <= 0)
            break;
        levels += digits.toInt();
    }
    return levels;
}

SheetRange::SheetRange(const QString &first, const QString &last)
    : RangeStart(levelsOf(first)), RangeEnd(levelsOf(last))
{}

SheetRange::Place SheetRange::placeOf(const QList<int> &numbers) const
{
    if (const auto [own, end] = std::ranges::mismatch(numbers, RangeEnd);
        own != numbers.end() && end != RangeEnd.end() && *own > *end)
        return Behind;
    const auto [own, start] = std::ranges::mismatch(numbers, RangeStart);
    if (start == RangeStart.end())
        return Inside;
    if (own == numbers.end())
        return OnTheWay;
    return *own < *start ? Before : Inside;
}
