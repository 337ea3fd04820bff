#include "table_sums.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace {

bool isSum(const ReadRow &row)
{
    return row.called >= Called::Sum && row.called <= Called::Page;
}

}

TableSums::TableSums(std::vector<ReadRow> read, SubtotalScopes scopes) : rows(std::move(read))
{
    bool hasItems = false, isTaxed = false;
    for (ReadRow &row : rows) {
        const bool isTitle = !row.worth && !hasItems && !isTaxed && namesCosts(row.name()); // of what follows
        const bool isOut = row.called == Called::Tax || row.called == Called::Page ||
                           (isTaxed && isSum(row) && !row.worth) || (row.called == Called::Aside && row.isItem);
        row.role = isOut ? ReadRow::LeftOut : isSum(row) && !isTitle ? ReadRow::Subtotal : ReadRow::Line;
        hasItems = hasItems || row.isItem;
        isTaxed = isTaxed || row.called == Called::Tax;
        tax += row.called == Called::Tax ? row.worth : Money();
    }
    decide();
    sumUp(scopes);
}

Money TableSums::total() const
{
    Money total;
    for (const ReadRow &row : rows)
        total += row.role == ReadRow::Line ? row.worth : Money();
    return total;
}

const ReadRow *TableSums::last() const
{
    const auto counts = [](const ReadRow &row) { return isSum(row) && row.worth && row.role != ReadRow::Line; };
    const auto sum = std::find_if(rows.rbegin(), rows.rend(), counts);
    return sum == rows.rend() ? nullptr : &*sum;
}

TableSums::Match TableSums::matches(const ReadRow *sum) const
{
    const auto most = std::max<qsizetype>(1, std::ranges::count(rows, ReadRow::Line, &ReadRow::role));
    return !sum                                        ? Match::None
           : abs(total() - sum->worth) < most          ? Match::Same
           : tax && abs(withTax() - sum->worth) < most ? Match::WithTax
                                                       : Match::None;
}

// The last or the largest sum of the table
bool TableSums::comesToItsSum() const
{
    const auto worth = [](const ReadRow &row) { return isSum(row) ? row.worth : Money(); };
    return matches(last()) != Match::None || matches(&*std::ranges::max_element(rows, {}, worth)) != Match::None;
}

// The first way in which the lines come to the table's own sum counts.
void TableSums::decide()
{
    const std::vector<ReadRow> named = rows;
    for (const auto way :
         {&TableSums::leaveOutHeadings, &TableSums::leaveOutRepetitions, &TableSums::takeSumsWithoutDetails}) {
        if (!last() || comesToItsSum())
            return;
        rows = named;
        (this->*way)();
    }
    if (!comesToItsSum() && std::ranges::count(named, ReadRow::Line, &ReadRow::role) > 0)
        rows = named;
}

// Whether the next lines, downwards or upwards, come to the amount of this row
bool TableSums::isSumOfNext(size_t row, int step) const
{
    const Money worth = rows[row].worth;
    Money sum;
    int count = 0;
    for (size_t next = row + step; next < rows.size() && abs(sum) < 2 * abs(worth); next += step) {
        const auto &[role, amount] = std::pair(rows[next].role, rows[next].worth);
        if (role == ReadRow::Subtotal && amount && step > 0 && count == 0)
            return false; // The row is the last of its section.
        if (role != ReadRow::Line || !amount)
            continue;
        sum += amount;
        if (std::min(abs(sum - worth), abs(sum + tax - worth)) < ++count)
            return true;
    }
    return false;
}

// "外構" above its 門 and 塀
void TableSums::leaveOutHeadings()
{
    for (size_t at = rows.size(); at-- > 0;)
        if (rows[at].role == ReadRow::Line && !rows[at].isPriced && isSumOfNext(at, 1))
            rows[at].role = ReadRow::Heading;
}

// A summary has the sums of sections that stand elsewhere.
void TableSums::leaveOutRepetitions()
{
    std::set<Money> sums;
    for (const ReadRow &row : rows)
        if (isSum(row) && row.worth)
            sums.insert(row.worth);
    sums.erase(std::prev(sums.end())); // that of all sections
    Money sumBelow;
    for (ReadRow &row : rows | std::views::reverse) {
        const bool isAlone = sumBelow == row.worth; // in its section
        if (row.role == ReadRow::Line && !row.isPriced && !isAlone && sums.contains(row.worth))
            row.role = ReadRow::LeftOut;
        if (row.worth)
            sumBelow = isSum(row) ? row.worth : Money();
    }
}

// "直接工事費" on the summary page of an estimate is a line, since nothing stands above it that comes to it.
void TableSums::takeSumsWithoutDetails()
{
    for (size_t at = 0; at < rows.size(); ++at)
        if (rows[at].role == ReadRow::Subtotal && rows[at].worth && !isSumOfNext(at, -1))
            rows[at].role = ReadRow::Line;
}

// Each sum gets the level on which it takes in the lines that it has taken in there. Without amounts its name tells:
// 小計 goes back to the sum before it, 合計 to the beginning.
void TableSums::sumUp(SubtotalScopes scopes)
{
    struct Scope {
        Money sum;
        int lines = 0;
    };
    std::array<Scope, 3> open;
    int highest = 0;
    for (ReadRow &row : rows) {
        if (row.role == ReadRow::Line && row.isItem)
            for (Scope &scope : open) {
                ++scope.lines;
                scope.sum += row.worth;
            }
        if (row.role != ReadRow::Subtotal)
            continue;
        const bool isTotal = row.called == Called::Total;
        for (int level = 1; level <= std::min(highest + 1, scopes.highest); ++level) {
            const Scope &scope = open[size_t(level) - 1];
            const bool isSame = row.worth ? abs(scope.sum - row.worth) < scope.lines : !isTotal || level > highest;
            if (isSame && scope.lines > 0 && !scopes.takeLinesAbove[size_t(level) - 1] && (row.level == 0 || isTotal))
                row.level = level;
        }
        if (row.level == 0)
            row.role = ReadRow::LeftOut;
        highest = std::max(highest, row.level);
        std::fill_n(open.begin(), row.level, Scope());
        std::fill_n(scopes.takeLinesAbove.begin(), row.level, false);
    }
}
