#include "table_sums.h"

#include <algorithm>
#include <set>

namespace {

bool isSum(const ReadRow &row)
{
    return row.called >= Called::Sum && row.called <= Called::Page;
}

}

TableSums::TableSums(std::vector<ReadRow> rows, SubtotalScopes scopes) : all(std::move(rows)), levels(all.size())
{
    bool hasItems = false, isTaxed = false;
    for (const ReadRow &row : all) {
        const bool isTitle = !row.worth && !hasItems && !isTaxed && namesCosts(row.name()); // of what follows
        const bool isOut = row.called == Called::Tax || row.called == Called::Page ||
                           (isTaxed && isSum(row) && !row.worth) || (row.called == Called::Aside && row.isItem);
        roles.push_back(isOut ? LeftOut : isSum(row) && !isTitle ? Subtotal : Line);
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
    for (size_t at = 0; at < all.size(); ++at)
        total += roles[at] == Line ? all[at].worth : Money();
    return total;
}

const ReadRow *TableSums::last() const
{
    for (size_t at = all.size(); at-- > 0;)
        if (isSum(all[at]) && all[at].worth && roles[at] != Line)
            return &all[at];
    return nullptr;
}

TableSums::Match TableSums::matches(const ReadRow *sum) const
{
    const auto most = std::max<qsizetype>(1, std::ranges::count(roles, Line));
    return !sum                                        ? Match::None
           : abs(total() - sum->worth) < most          ? Match::Same
           : tax && abs(withTax() - sum->worth) < most ? Match::WithTax
                                                       : Match::None;
}

// The last or the largest sum of the table
bool TableSums::comesToItsSum() const
{
    const auto worth = [](const ReadRow &row) { return isSum(row) ? row.worth : Money(); };
    return matches(last()) != Match::None || matches(&*std::ranges::max_element(all, {}, worth)) != Match::None;
}

// The first way in which the lines come to the table's own sum counts.
void TableSums::decide()
{
    const Roles named = roles;
    if (!last() || comesToItsSum())
        return;
    for (const auto way :
         {&TableSums::withoutHeadings, &TableSums::withoutRepetitions, &TableSums::withMissingDetails}) {
        roles = (this->*way)(named);
        if (comesToItsSum())
            return;
    }
    roles = std::ranges::count(named, Line) > 0 ? named : withMissingDetails(named);
}

// Whether the next lines, downwards or upwards, come to the amount of this row
bool TableSums::isSumOfNext(size_t row, int step, const Roles &to) const
{
    const Money worth = all[row].worth;
    Money sum;
    int count = 0;
    for (size_t next = row + step; next < all.size() && abs(sum) < 2 * abs(worth); next += step) {
        if (to[next] == Subtotal && all[next].worth && step > 0 && count == 0)
            return false; // The row is the last of its section.
        if (to[next] != Line || !all[next].worth)
            continue;
        sum += all[next].worth;
        if (std::min(abs(sum - worth), abs(sum + tax - worth)) < ++count)
            return true;
    }
    return false;
}

// "外構" above its 門 and 塀
TableSums::Roles TableSums::withoutHeadings(Roles to) const
{
    for (size_t at = all.size(); at-- > 0;)
        if (to[at] == Line && !all[at].isPriced && isSumOfNext(at, 1, to))
            to[at] = Heading;
    return to;
}

// A summary has the sums of sections that stand elsewhere.
TableSums::Roles TableSums::withoutRepetitions(Roles to) const
{
    std::set<Money> sums;
    for (const ReadRow &row : all)
        if (isSum(row) && row.worth)
            sums.insert(row.worth);
    sums.erase(std::prev(sums.end())); // that of all sections
    for (size_t at = 0; at < all.size(); ++at) {
        const ReadRow &row = all[at];
        const auto isFilled = [](const ReadRow &it) { return bool(it.worth); };
        const auto next = std::find_if(all.begin() + qsizetype(at) + 1, all.end(), isFilled);
        const bool isAlone = next != all.end() && isSum(*next) && next->worth == row.worth; // in its section
        if (to[at] == Line && !row.isPriced && !isAlone && sums.contains(row.worth))
            to[at] = LeftOut;
    }
    return to;
}

// "直接工事費" on the summary page of an estimate is a line, since nothing stands above it that comes to it.
TableSums::Roles TableSums::withMissingDetails(Roles to) const
{
    for (size_t at = 0; at < all.size(); ++at)
        if (to[at] == Subtotal && all[at].worth && !isSumOfNext(at, -1, to))
            to[at] = Line;
    return to;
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
    for (size_t at = 0; at < all.size(); ++at) {
        const ReadRow &row = all[at];
        if (roles[at] == Line && row.isItem)
            for (Scope &scope : open) {
                ++scope.lines;
                scope.sum += row.worth;
            }
        if (roles[at] != Subtotal)
            continue;
        const bool isTotal = row.called == Called::Total;
        for (int level = 1; level <= std::min(highest + 1, scopes.highest); ++level) {
            const Scope &scope = open[size_t(level) - 1];
            const bool isSame = row.worth ? abs(scope.sum - row.worth) < scope.lines : !isTotal || level > highest;
            if (isSame && scope.lines > 0 && !scopes.takeLinesAbove[size_t(level) - 1] && (levels[at] == 0 || isTotal))
                levels[at] = level;
        }
        if (levels[at] == 0)
            roles[at] = LeftOut;
        highest = std::max(highest, levels[at]);
        std::fill_n(open.begin(), levels[at], Scope());
        std::fill_n(scopes.takeLinesAbove.begin(), levels[at], false);
    }
}
