#include "table_sums.h"

#include <algorithm>

namespace {

bool isSum(const SummedRow &row)
{
    return row.called >= Called::Sum && row.called <= Called::Page;
}

}

TableSums::TableSums(std::vector<SummedRow> table, SubtotalScopes scopes) : rows(std::move(table)), levels(rows.size())
{
    bool hasItems = false, isTaxed = false;
    for (const SummedRow &row : rows) {
        const bool isTitle = !row.worth && !hasItems && !isTaxed && namesCosts(row.name); // of what follows
        const bool isOut = row.called == Called::Tax || row.called == Called::Aside || row.called == Called::Page;
        roles.push_back(isOut && (row.isItem || row.called != Called::Aside) ? LeftOut
                        : !isSum(row) || isTitle                             ? Line
                        : isTaxed && !row.worth                              ? LeftOut
                                                                             : Subtotal);
        hasItems = hasItems || row.isItem;
        isTaxed = isTaxed || row.called == Called::Tax;
        if (row.called == Called::Tax)
            tax += row.worth;
    }
    decide();
    sumUp(scopes);
}

Money TableSums::total() const
{
    Money total;
    for (size_t at = 0; at < rows.size(); ++at)
        if (roles[at] == Line)
            total += rows[at].worth;
    return total;
}

const SummedRow *TableSums::last() const
{
    for (size_t at = rows.size(); at-- > 0;)
        if (isSum(rows[at]) && rows[at].worth && roles[at] != Line)
            return &rows[at];
    return nullptr;
}

TableSums::Match TableSums::matches(const SummedRow &sum, Money lines) const
{
    const auto most = std::max<qsizetype>(1, std::ranges::count(roles, Line));
    return abs(lines - sum.worth) < most                ? Match::Same
           : tax && abs(lines + tax - sum.worth) < most ? Match::WithTax
                                                        : Match::None;
}

// The sum to which the lines come: the last, or else the largest
const SummedRow *TableSums::reached() const
{
    const SummedRow *sum = last();
    if (!sum || matches(*sum, total()) != Match::None)
        return sum;
    for (size_t at = 0; at < rows.size(); ++at)
        if (isSum(rows[at]) && roles[at] != Line && rows[at].worth > sum->worth)
            sum = &rows[at];
    return matches(*sum, total()) != Match::None ? sum : nullptr;
}

// A sum to which the lines of its own section or page come says nothing about the others, unless they took the place of
// some.
bool TableSums::isOfSection(const SummedRow &sum, const Roles &before) const
{
    const auto counts = [&](size_t at) { return before[at] == Line && rows[at].worth; };
    Money section;
    int lines = 0, left = 0, all = 0;
    bool isDetailed = false; // and no summary
    for (size_t at = 0; at < rows.size(); ++at)
        all += counts(at);
    for (size_t at = size_t(&sum - rows.data()); at-- > 0 && !(lines > 0 && before[at] == Subtotal);)
        if (counts(at)) {
            section += rows[at].worth;
            ++lines;
            left += roles[at] == Line;
            isDetailed = isDetailed || rows[at].isPriced;
        }
    return sum.called == Called::Page ||
           ((left == lines || isDetailed) && all > lines && abs(section - sum.worth) < lines);
}

// The first way in which the lines come to the table's own sum counts.
void TableSums::decide()
{
    if (!last())
        return;
    const Roles named = roles;
    const auto headings = [&](int fewest) { return withHeadings(named, fewest); };
    for (const auto &way : std::initializer_list<std::function<Roles()>>{
             [&] { return named; }, [&] { return headings(2); }, [&] { return headings(1); },
             [&] { return withoutRepetitions(named); }, [&] { return withoutRepetitions(headings(2)); },
             [&] { return withMissingDetails(named); }}) {
        roles = way();
        const SummedRow *sum = reached();
        if (sum && (roles == named || !(isOfSection(*sum, named) || isOfSection(*sum, headings(1)))))
            return;
    }
    roles = std::ranges::count(named, Line) > 0 ? named : withMissingDetails(named);
}

// Amounts to which the lines below them come, so many at least
TableSums::Roles TableSums::withHeadings(Roles to, int fewest) const
{
    for (size_t at = rows.size(); at-- > 0;) {
        const Money worth = rows[at].worth;
        if (to[at] != Line || rows[at].isPriced || worth <= 0)
            continue;
        Money below;
        int count = 0;
        for (size_t next = at + 1; next < rows.size() && below < 2 * worth && to[at] == Line; ++next) {
            if (to[next] == Subtotal && rows[next].worth && count == 0)
                break; // It is the last of its section.
            if (to[next] != Line || !rows[next].worth)
                continue;
            below += rows[next].worth;
            if (++count >= fewest && abs(below - worth) < count)
                to[at] = Heading;
        }
    }
    return to;
}

// A summary has the sums of sections that stand elsewhere.
TableSums::Roles TableSums::withoutRepetitions(Roles to) const
{
    std::vector<Money> sums;
    for (const SummedRow &row : rows)
        if (isSum(row) && row.worth)
            sums.push_back(row.worth);
    std::ranges::sort(sums);
    const SummedRow *below = nullptr;
    for (size_t at = rows.size(); at-- > 0;) {
        const SummedRow &row = rows[at];
        const bool isAlone = below && isSum(*below) && below->worth == row.worth; // in its section
        if (to[at] == Line && !row.isPriced && !isAlone && std::ranges::binary_search(sums, row.worth))
            to[at] = LeftOut;
        below = row.worth ? &row : below;
    }
    return to;
}

// "直接工事費" on the summary page of an estimate is a line, since nothing stands above it that comes to it.
TableSums::Roles TableSums::withMissingDetails(Roles to) const
{
    for (size_t at = 0; at < rows.size(); ++at) {
        if (to[at] != Subtotal)
            continue;
        Money above;
        int count = 0;
        bool isExplained = false;
        for (size_t before = at; before-- > 0 && !isExplained;)
            if (to[before] == Line && rows[before].worth) {
                above += rows[before].worth;
                ++count;
                isExplained = abs(above - rows[at].worth) < count || (tax && abs(above + tax - rows[at].worth) < count);
            }
        if (!isExplained)
            to[at] = Line;
    }
    return to;
}

// Each sum gets the level on which it takes in the lines that it has taken in there. Without amounts its name tells:
// 小計 goes back to the sum before it, 合計 to the beginning.
void TableSums::sumUp(SubtotalScopes scopes)
{
    struct Scope {
        Money sum;
        int lines = 0, first = 0;
    };
    std::array<Scope, 3> open;
    int lines = 0, highest = 0;
    for (size_t at = 0; at < rows.size(); ++at) {
        const SummedRow &row = rows[at];
        if (roles[at] == Line && row.isItem) {
            for (Scope &scope : open) {
                scope.first = scope.lines++ == 0 ? lines : scope.first;
                scope.sum += row.worth;
            }
            ++lines;
        }
        if (roles[at] != Subtotal)
            continue;
        const bool isTotal = row.called == Called::Total;
        const auto fits = [&](int level) {
            const Scope &scope = open[size_t(level) - 1];
            const bool isSame = row.worth ? abs(scope.sum - row.worth) < scope.lines : !isTotal || scope.first == 0;
            return isSame && scope.lines > 0 && level <= scopes.highest && !scopes.takeLinesAbove[size_t(level) - 1];
        };
        const int next = std::min(highest + 1, int(open.size()));
        for (int tried = 0; tried < int(open.size()) && levels[at] == 0; ++tried) {
            const int level = !isTotal ? tried + 1 : tried < next ? next - tried : tried + 1;
            levels[at] = fits(level) ? level : 0;
        }
        if (levels[at] == 0) {
            roles[at] = LeftOut;
            continue;
        }
        highest = std::max(highest, levels[at]);
        std::fill_n(open.begin(), levels[at], Scope());
        std::fill_n(scopes.takeLinesAbove.begin(), levels[at], false);
    }
}
