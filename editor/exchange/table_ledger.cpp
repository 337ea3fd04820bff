#include "table_ledger.h"

#include "sum_names.h"

#include <algorithm>
#include <array>
#include <ranges>

namespace {

// The last digit of 2,480,000 that is not 0 stands for 10,000.
qint64 lastPlace(Money amount)
{
    const qint64 units = abs(amount).raw() / Money::scale;
    qint64 place = 1;
    while (units && units % (place * 10) == 0)
        place *= 10;
    return place;
}

bool hasDigits(Money amount, int count)
{
    qint64 digits = abs(amount).raw() / Money::scale / lastPlace(amount);
    while (digits && --count > 0)
        digits /= 10;
    return digits > 0;
}

// Two such amounts are equal because they mean the same.
bool isUnmistakable(Money amount)
{
    return hasDigits(amount, 4);
}

// 2,480,000 is 2,481,329 with its end cut off.
bool isCut(Money shown, Money sum)
{
    return abs(shown - sum) < lastPlace(shown);
}

bool isNearly(Money agreed, Money sum)
{
    return agreed <= sum && agreed * 10 > sum * 9;
}

}

bool isRounded(Money shown, Money sum, qsizetype amounts)
{
    return abs(shown - sum) * 2 <= amounts + 1;
}

TableLedger::TableLedger(std::vector<WorthRow> table)
    : rows(std::move(table)), roles(rows.size(), Line), doubtful(rows.size())
{
    for (size_t row = 0; row < rows.size(); ++row)
        read(row);
    settle();
}

void TableLedger::read(size_t row)
{
    const WorthRow &it = rows[row];
    if (it.isHead || !it.worth) {
        const bool isSum = levelNamed(it.name) > 0 && (!it.isCounted || isCalledSum(it.name));
        roles[row] = it.isHead ? Head : isSum ? Subtotal : namesTax(it.name) ? LeftOut : Line;
        isBelowTitle = !isSum && !it.name.isEmpty();
        startsSection = true;
        return;
    }
    if (isTax(it)) {
        roles[row] = LeftOut;
        add(Entry::Tax, row, it.worth);
    }
    else if (!sumsUp(row) && !isMadeOfSum(row)) {
        if (namesTotal(it.name)) {
            const Sum all = sumFrom(0, row);
            const Money due = it.worth - (all.worth - all.due);
            totals.push_back({row, 0, entries.size(), it.worth, due, due});
        }
        doubtful[row] = mayRepeat(it, row);
        add(Entry::Counted, row, it.worth);
    }
    above = it.worth;
    isBelowTitle = false;
}

// A tax, or the sum with it where the tax has no row of its own
bool TableLedger::isTax(const WorthRow &row) const
{
    const auto isTaxOn = [&](Money sum) {
        return std::ranges::any_of(std::array{8, 10, 108, 110},
                                   [&](int percent) { return abs(row.worth * 100 - sum * percent) <= 100; });
    };
    return namesTax(row.name) ||
           (row.name.contains(u'税') && !row.isCounted && above && (isTaxOn(above) || isTaxOn(sumFrom(0, 0).worth)));
}

// Whoever writes the same amount again, or nearly that of the sum above, may say the same in other words.
bool TableLedger::mayRepeat(const WorthRow &it, size_t row) const
{
    if (it.isCounted)
        return namesSum(it.name) && sumAt(row, 1);
    if (namesSum(it.name) || namesPage(it.name) || sumAt(row, 2))
        return true;
    const QString title = entries.empty() ? QString() : titleAbove(entries.back().row);
    const bool isSame =
        it.worth == above && (isUnmistakable(it.worth) || (!title.isEmpty() && it.name.contains(title)));
    return !isBelowTitle && (isSame || (isBelowSum() && sums.back().first == 0 && isNearly(it.worth, above)));
}

// Without a name for it, a sum is known by its figure: it takes in whole sections, or a tax.
bool TableLedger::sumsUp(size_t row)
{
    const WorthRow &it = rows[row];
    const bool isOfPage = namesPage(it.name), isNamed = isOfPage || namesSum(it.name);
    const auto sum = sumAt(row, isNamed ? 1 : 2);
    if (!sum)
        return false;
    const bool isSure = !it.isCounted && !isBelowTitle && entries[sum->first].startsSection &&
                        (sum->worth != sum->due || isUnmistakable(sum->worth));
    const bool mayBeDevice = it.isCounted && !isCalledSum(it.name); // 水準計 may cost what the line above it costs.
    if (isNamed ? mayBeDevice : !isSure)
        return false;
    if (isNamed && !isOfPage)
        findHead(*sum);
    close(*sum, isNamed && !isOfPage ? Subtotal : LeftOut);
    return true;
}

// A lump sum that its section's own sum does not take in stands for the section.
void TableLedger::findHead(const Sum &section)
{
    if (section.first == 0 || entries[section.first].startsSection)
        return;
    Entry &head = entries[section.first - 1];
    if (head.kind != Entry::Counted || rows[head.row].isCounted || head.worth != section.worth)
        return;
    roles[head.row] = Head;
    doubtful[head.row] = doubtful[entries[section.first].row] = false;
    head.worth = Money();
}

// Such a row has no equal above it: the sum was rounded, agreed on anew, divided by a quantity, or carried from a page
// that is not here.
bool TableLedger::isMadeOfSum(size_t row)
{
    const WorthRow &it = rows[row];
    if (namesCarried(it.name)) {
        roles[row] = LeftOut;
        add(Entry::Other, row, it.worth);
        return true;
    }
    const bool isNamed = namesTotal(it.name);
    if (it.isCounted || entries.empty() || !(isNamed || it.isUnitPrice || isBelowSum()))
        return false;
    const Sum sum = sumFrom(isBelowSum() ? sums.back().first : 0, row);
    if (it.isUnitPrice && abs(it.worth) <= abs(sum.worth)) {
        roles[row] = UnitPrice;
        return true;
    }
    const bool isAgreed = isNamed && isBelowSum() && it.worth < sum.worth && it.worth * 2 > sum.worth;
    const bool isRoundedOff =
        sum.end - sum.first > 1 && isCut(it.worth, sum.worth) && hasDigits(it.worth, isNamed ? 2 : 3);
    if (!isAgreed && !isRoundedOff)
        return false;
    add(Entry::Other, row, it.worth - sum.worth);
    close(sumFrom(sum.first, row), LeftOut);
    return true;
}

void TableLedger::add(Entry::Kind kind, size_t row, Money worth)
{
    entries.push_back({kind, row, worth, std::exchange(startsSection, false)});
}

void TableLedger::close(const Sum &sum, Role role)
{
    const QString &name = rows[sum.row].name;
    roles[sum.row] = role;
    sums.push_back(sum);
    if (namesTotal(name))
        totals.push_back(sum);
    for (size_t at = sum.first; role == Subtotal && entries[sum.first].startsSection && at < sum.end; ++at)
        doubtful[entries[at].row] = false; // The section's own sum takes it in.
    startsSection = !namesPage(name);      // Pages end where the paper does.
}

bool TableLedger::isBelowSum() const
{
    return !sums.empty() && sums.back().end == entries.size();
}

void TableLedger::Sum::add(const Entry &entry)
{
    worth += entry.worth;
    if (entry.kind != Entry::Tax)
        due += entry.worth;
    if (entry.kind == Entry::Counted)
        lines += entry.worth;
}

TableLedger::Sum TableLedger::sumFrom(size_t first, size_t row) const
{
    Sum sum{row, first, entries.size()};
    for (size_t at = first; at < entries.size(); ++at)
        sum.add(entries[at]);
    return sum;
}

// The longest run of entries right above the row that comes to it, with the taxes among them or without
std::optional<TableLedger::Sum> TableLedger::sumAt(size_t row, size_t atLeast) const
{
    std::optional<Sum> found;
    const Money worth = rows[row].worth;
    Sum sum{row, entries.size(), entries.size()};
    while (sum.first-- > 0) {
        sum.add(entries[sum.first]);
        const size_t count = entries.size() - sum.first;
        const bool isTaxed = isRounded(worth, sum.worth, qsizetype(count));
        if (count < atLeast || (!isTaxed && (found || !isRounded(worth, sum.due, qsizetype(count)))))
            continue;
        found = sum;
        found->worth = worth;
        found->due = isTaxed ? worth - (sum.worth - sum.due) : worth;
    }
    return found;
}

QString TableLedger::titleAbove(size_t row) const
{
    while (row > 0 && !rows[row - 1].worth)
        if (const QString &name = rows[--row].name; !name.isEmpty())
            return name;
    return {};
}

// The table's own total says which of the doubtful rows it takes in.
void TableLedger::settle()
{
    if (isBelowSum() && sums.back().first == 0)
        return trust(sums.back());
    Money counted;
    int lines = 0;
    for (const Entry &entry : entries)
        if (entry.kind == Entry::Counted) {
            counted += entry.worth;
            ++lines;
        }
    const auto found = suspects();
    for (const Sum &total : possibleTotals(counted)) {
        const bool isLine = roles[total.row] == Line;
        const Money excess = counted - total.lines - (isLine ? total.worth : Money());
        const bool isNamed = namesTotal(rows[total.row].name);
        std::vector<Suspect> others;
        std::ranges::copy_if(found, std::back_inserter(others), [&](const Suspect &it) {
            return it.row != total.row && (isNamed || (it.row >= entries[total.first].row && it.row < total.row));
        });
        if (!isRounded(excess, Money(), lines) && !leaveOut(others, excess))
            continue;
        if (isLine)
            roles[total.row] = Subtotal;
        return trust(total);
    }
    for (const Suspect &it : found)
        doubtful[it.row] = doubtful[it.row] || it.isLikely;
    for (const Sum &total : totals) {
        own = total.due;
        if (total.end > 0 && roles[total.row] == Line && isCalledSum(rows[total.row].name)) { // Its lines lack some.
            roles[total.row] = Subtotal;
            doubtful[total.row] = false;
        }
    }
}

// A summary may call its total 計, as the sections do theirs.
std::vector<TableLedger::Sum> TableLedger::possibleTotals(Money counted) const
{
    std::vector<Sum> possible(totals.rbegin(), totals.rend());
    const auto largest = std::ranges::max_element(sums, {}, &Sum::lines);
    if (largest != sums.end() && largest->end - largest->first > 1 && isUnmistakable(counted - largest->lines))
        possible.push_back(*largest);
    return possible;
}

void TableLedger::trust(const Sum &total)
{
    doubtful.assign(rows.size(), false);
    own = total.due;
    for (const Sum &sum : sums)
        if (sum.lines == total.lines) // It may have been rounded further down.
            own = sum.due;
    for (const Entry &entry : entries)
        if (entry.row > total.row && entry.kind == Entry::Counted && roles[entry.row] != Line &&
            isNearly(entry.worth, total.due))
            own = entry.worth;
}

std::vector<TableLedger::Section> TableLedger::sections() const
{
    std::vector<Section> found;
    for (size_t at = 0; at < entries.size(); ++at) {
        const Entry &entry = entries[at];
        const auto begins = [&](const Sum &sum) { return sum.first == at && !namesPage(rows[sum.row].name); };
        if (entry.startsSection || std::ranges::any_of(sums, begins))
            found.push_back({entry.row, entry.row, Money(), 0});
        found.back().lastRow = entry.row;
        found.back().worth += entry.worth;
        ++found.back().lines;
    }
    for (const Sum &sum : sums)
        found.push_back({entries[sum.first].row, sum.row, sum.worth, int(sum.end - sum.first)});
    return found;
}

// A summary stands above the sections that it names, or below them.
std::vector<TableLedger::Suspect> TableLedger::suspects() const
{
    std::vector<Suspect> found;
    const std::vector<Section> all = sections();
    for (const Entry &entry : entries) {
        const WorthRow &row = rows[entry.row];
        if (entry.kind != Entry::Counted || !entry.worth || row.isCounted)
            continue;
        Suspect it{entry.row, namesSum(row.name) ? Subtotal : LeftOut, doubtful[entry.row]};
        bool isFound = it.isLikely;
        for (const Section &section : all) {
            const bool isWithin = entry.row >= section.firstRow && entry.row <= section.lastRow;
            if (isWithin || !isRounded(entry.worth, section.worth, section.lines))
                continue;
            isFound = true;
            it.isLikely = it.isLikely || section.lines > 1 || titleAbove(section.firstRow).contains(row.name);
            if (entry.row < section.firstRow)
                it.role = Head;
        }
        if (isFound)
            found.push_back(it);
    }
    addHeads(found);
    return found;
}

// A section may stand as a lump sum right above its own lines.
void TableLedger::addHeads(std::vector<Suspect> &found) const
{
    std::vector<Money> below; // the last is the nearest
    bool isLastOfSection = true;
    for (const Entry &entry : entries | std::views::reverse) {
        const bool mayBeHead = entry.kind == Entry::Counted && entry.worth && !rows[entry.row].isCounted;
        size_t count = 0;
        Money sum;
        for (size_t lines = 1; lines <= below.size() && !count && mayBeHead; ++lines) {
            sum += below[below.size() - lines];
            if ((lines > 1 || !isLastOfSection) && isRounded(entry.worth, sum, qsizetype(lines)))
                count = lines;
        }
        isLastOfSection = entry.startsSection;
        const bool isLikely = count > 1 || isUnmistakable(entry.worth);
        if (isLikely)
            below.resize(below.size() - count);
        below.push_back(entry.worth);
        if (count == 0)
            continue;
        const auto known = std::ranges::find(found, entry.row, &Suspect::row);
        if (known == found.end())
            found.push_back({entry.row, Head, isLikely});
        else if (isLikely)
            *known = {entry.row, Head, true};
    }
}

// Leaves out those that are the excess, if there are such.
bool TableLedger::leaveOut(const std::vector<Suspect> &found, Money excess)
{
    constexpr size_t most = 16; // Of more, all or none are tried.
    std::vector<Suspect> chosen;
    const auto areExcess = [&] {
        Money sum;
        for (const Suspect &it : chosen)
            sum += rows[it.row].worth;
        return !chosen.empty() && isRounded(excess, sum, std::ssize(chosen));
    };
    std::ranges::copy_if(found, std::back_inserter(chosen), &Suspect::isLikely);
    bool isFound = areExcess();
    if (!isFound) {
        chosen = found;
        isFound = areExcess();
    }
    for (size_t choice = 1; !isFound && found.size() <= most && choice < size_t(1) << found.size(); ++choice) {
        chosen.clear();
        for (size_t at = 0; at < found.size(); ++at)
            if (choice >> at & 1)
                chosen.push_back(found[at]);
        isFound = areExcess();
    }
    for (const Suspect &it : chosen)
        if (isFound)
            roles[it.row] = it.role;
    return isFound;
}
