#include "table_sums.h"

#include <algorithm>
#include <set>

namespace {

using Rows = std::vector<ReadRow>;

int levelOf(const Rows &rows, size_t sum, const SubtotalScopes &scopes)
{
    const bool isOfAll = !rows[sum].worth && rows[sum].called == Called::Total;
    int level = 1;
    for (size_t at = 0; at < sum && isOfAll; ++at)
        level = std::max(level, rows[at].level + 1);
    for (; level <= scopes.highest; ++level) {
        size_t first = sum;
        while (first > 0 && rows[first - 1].level < level)
            --first;
        const TableSums sums{std::span(rows).subspan(first, sum - first)};
        const bool takesOthers = first == 0 && scopes.takeLinesAbove[size_t(level) - 1];
        if (!takesOthers && sums.lines > 0 && (!rows[sum].worth || abs(sums.total - rows[sum].worth) < sums.lines))
            return level;
    }
    return 0;
}

// So many of the sums are not those of any lines.
qsizetype doubtsIn(Rows rows)
{
    findLevels(rows, {}, ReadRow::Subtotal);
    const TableSums sums(rows);
    const auto isUnclear = [&](const ReadRow &row) {
        return row.isSum() && row.called != Called::Page && row.level == 0 &&
               sums.match(&row) == TableSums::Match::None;
    };
    const bool isRight =
        sums.match(sums.last) != TableSums::Match::None || sums.match(sums.largest) != TableSums::Match::None;
    return std::ranges::count_if(rows, isUnclear) + (isRight ? 0 : qsizetype(rows.size()));
}

// 外構 300 is a heading above 門 200 and 塀 100, or stands in a summary if there is a 外構計 300 elsewhere.
void leaveOutRepetitions(Rows &rows)
{
    std::set<Money> sums;
    for (const ReadRow &row : rows)
        sums.insert(row.isSum() ? row.worth : Money());
    Money nextSum;
    for (size_t at = rows.size(); at-- > 0;) {
        ReadRow &row = rows[at];
        nextSum = row.isSum() ? row.worth : nextSum;
        Money rest = row.worth;
        for (size_t below = at + 1; below < rows.size() && rest > 0 && !rows[at + 1].isSum(); ++below)
            rest -= rows[below].counts() ? rows[below].worth : Money();
        const bool isInSummary = nextSum && nextSum != row.worth && sums.contains(row.worth);
        if (row.counts() && !row.isPriced && (!rest || isInSummary))
            row.role = ReadRow::Heading;
    }
}

}

TableSums::TableSums(std::span<const ReadRow> rows)
{
    for (const ReadRow &row : rows) {
        total += row.counts() ? row.worth : Money();
        lines += row.role == ReadRow::Line && row.isItem;
        tax += row.called == Called::Tax ? row.worth : Money();
        last = row.isSum() ? &row : last;
        largest = row.isSum() && (!largest || row.worth > largest->worth) ? &row : largest;
    }
}

TableSums::Match TableSums::match(const ReadRow *sum) const
{
    const Money most = std::max<qsizetype>(lines, 1);
    return !sum                                          ? Match::None
           : abs(total - sum->worth) < most              ? Match::Same
           : tax && abs(total + tax - sum->worth) < most ? Match::WithTax
                                                         : Match::None;
}

// Where the lines don't come to the table's own sum, some of them repeat others.
void findRoles(Rows &rows)
{
    const TableSums sums(rows);
    if (!sums.last || sums.match(sums.last) != TableSums::Match::None)
        return;
    const Rows all = rows;
    leaveOutRepetitions(rows);
    if (doubtsIn(rows) < doubtsIn(all))
        return;
    rows = all;
    findLevels(rows, {}, ReadRow::Line); // 直接工事費 without its details
    if (doubtsIn(rows) > 0)
        rows = all;
    if (std::ranges::none_of(rows, &ReadRow::counts))
        for (ReadRow &row : rows)
            row.role = row.isSum() ? ReadRow::Line : row.role;
}

void findLevels(Rows &rows, const SubtotalScopes &scopes, ReadRow::Role ofOthers)
{
    const ReadRow *const last = TableSums(rows).last;
    bool hasItems = false, isTaxed = false;
    for (size_t at = 0; at < rows.size(); ++at) {
        ReadRow &row = rows[at];
        hasItems = hasItems || row.isItem;
        isTaxed = isTaxed || row.called == Called::Tax;
        if (row.role != ReadRow::Subtotal || row.called == Called::Page || isTaxed)
            continue;
        row.level = levelOf(rows, at, scopes);
        if (!hasItems)
            row.role = ReadRow::Line; // "直接工事費" above its lines
        else if (row.level == 0 && row.worth && &row != last)
            row.role = ofOthers;
    }
}
