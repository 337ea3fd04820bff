#include "table_account.h"

#include "platform/values/value.h"

#include <algorithm>
#include <QRegularExpression>
#include <ranges>

namespace {

// What speaks for a reading, in digits that agree
constexpr int byChance = 3, sameAsLineAbove = 5; // So many mean nothing.
constexpr int midSection = 6;                    // Sums begin where their section does.
constexpr int named = 4;                         // "土工計", and also 土工 for what stands below it
constexpr int unlikely = 2;                      // a sum whose lines are not all there, or an option that counts
constexpr int unexpected = 3;                    // a line with the name of a sum
constexpr int mostLevels = 4;
constexpr int nearly = 6; // Another reading that is worse by no more is told.

// Zeros at the end mean little.
int evidenceOf(Money amount)
{
    qint64 digits = abs(amount).raw() / Money::scale;
    while (digits > 0 && digits % 10 == 0)
        digits /= 10;
    return int(QString::number(digits).size()) - byChance;
}

bool isSum(Called name)
{
    return name >= Called::Sum && name <= Called::Page;
}

// "土工計" sums up, but "水準計" has a quantity and a price.
int speaksForSum(const AccountRow &row)
{
    return isSum(row.called) || (row.called == Called::LikeSum && !row.isCounted) ? named : 0;
}

// Spreadsheets show rounded amounts, and the exact sum.
bool isRounded(Money shown, Money sum, qsizetype amounts)
{
    return abs(shown - sum) * 2 <= amounts + 1;
}

}

TableAccount::TableAccount(std::vector<AccountRow> table, const SubtotalScopes &scopes)
    : rows(std::move(table)), doubtful(rows.size()), levels(rows.size())
{
    Choices choices(rows.size());
    reading = read(choices);
    for (bool isBetter = true; isBetter;) {
        isBetter = false;
        const auto attempt = [&](const Choices &others) {
            Reading result = read(others);
            const std::vector<Alternative> next = result.open;
            if (result.evidence > reading.evidence) {
                reading = std::move(result);
                choices = others;
                isBetter = true;
            }
            return next;
        };
        const std::vector<Alternative> open = reading.open;
        for (const Choice together : {Choice::Repeats, Choice::Counts}) {
            Choices all = choices;
            std::vector<Alternative> next = open;
            for (int level = 0; level < mostLevels; ++level) { // A heading is known by those below it.
                for (const Alternative &it : next)
                    if (it.choice == together)
                        all[it.row] = together;
                next = attempt(all);
            }
        }
        for (const Alternative &it : open) {
            Choices others = choices;
            others[it.row] = it.choice;
            attempt(others);
        }
    }
    for (const auto &[row, choice, evidence] : reading.open) {
        Choices others = choices;
        others[row] = choice;
        if (reading.roles[row] == Line && reading.evidence - read(others).evidence <= nearly)
            doubtful[row] = true;
    }
    sumUp(scopes);
}

std::optional<Money> TableAccount::total() const
{
    std::optional<Money> total;
    bool isNamed = false;
    for (const Run &sum : reading.sums) {
        const bool mayBeLast = sum.end == reading.entries.size() || !rows[sum.row].name.contains(u'小');
        const bool isTotal = rows[sum.row].called == Called::Total;
        if (sum.rest || (sum.first == 0 && mayBeLast)) {
            total = sum.worth;
            isNamed = isTotal;
        }
        else if (isTotal || !isNamed)
            total.reset(); // It is that of a section.
    }
    return total;
}

TableAccount::Reading TableAccount::read(const Choices &choices) const
{
    Reading it{.roles = std::vector<Role>(rows.size(), Line), .first = std::vector<size_t>(rows.size())};
    bool startsSection = true;
    for (size_t row = 0; row < rows.size(); ++row) {
        const size_t sums = it.sums.size();
        if (rows[row].worth)
            readRow(it, row, choices[row], startsSection);
        startsSection = !rows[row].worth || (it.sums.size() > sums && rows[row].called != Called::Page) ||
                        (startsSection && it.roles[row] == Aside);
    }

    for (size_t at = 0; at < it.entries.size(); ++at) {
        const Entry &entry = it.entries[at];
        if (entry.startsSection)
            it.sections.push_back({.first = at});
        it.sections.back().end = at + 1;
        if (entry.kind == Entry::Counted)
            it.sections.back().worth += entry.worth;
    }

    for (size_t at = 0; at < it.entries.size(); ++at) {
        const Entry &entry = it.entries[at];
        if (entry.kind != Entry::Repeated && (entry.kind != Entry::Counted || rows[entry.row].isCounted))
            continue;
        const Run same = runElsewhere(it, at);
        if (entry.kind == Entry::Repeated) {
            it.evidence += same.evidence;
            it.roles[entry.row] = same.first > at && !isSum(rows[entry.row].called) ? Head : LeftOut;
            it.open.push_back({entry.row, Choice::Counts, -same.evidence});
        }
        else if (same.evidence > none)
            it.open.push_back({entry.row, Choice::Repeats, same.evidence});
    }

    // Long tables leave no time to try what is unlikely.
    const size_t most = 10 + 40'000 / std::max<size_t>(rows.size(), 1);
    std::ranges::stable_sort(it.open, std::greater(), &Alternative::evidence);
    if (it.open.size() > most)
        it.open.resize(most);
    return it;
}

void TableAccount::readRow(Reading &it, size_t at, Choice choice, bool startsSection) const
{
    const AccountRow &row = rows[at];
    const auto add = [&](Entry::Kind kind, Money worth) { it.entries.push_back({kind, at, worth, startsSection}); };
    if (row.called == Called::Tax) {
        it.roles[at] = LeftOut;
        return add(Entry::Tax, row.worth);
    }
    if (choice == Choice::Repeats)
        return add(Entry::Repeated, row.worth);
    const bool isOption = row.called == Called::Aside, isCalledSum = isSum(row.called);
    const int asLine = isOption ? -unlikely : isCalledSum ? -unexpected : 0, asAside = isOption ? 0 : none;
    Run sum = runAbove(it.entries, at);
    if (isCalledSum && sum.evidence < -unlikely)
        sum = otherSum(it, at);
    const int best = std::max(sum.evidence, asAside);
    if (choice == Choice::Counts || (choice == Choice::Free && asLine >= best)) {
        it.evidence += asLine;
        if (best > none)
            it.open.push_back({at, Choice::SumsUp, best});
        return add(Entry::Counted, row.worth);
    }
    it.evidence += best;
    if (best == asAside || sum.rest)
        it.open.push_back({at, Choice::Counts, asLine});
    if (best == asAside) {
        it.roles[at] = Aside;
        return;
    }
    if (sum.rest)
        add(sum.isTaxed ? Entry::Tax : Entry::Other, sum.rest);
    const bool isOwn = sum.isPlain && speaksForSum(row) && row.called != Called::Page;
    it.roles[at] = isOwn ? Subtotal : LeftOut;
    it.first[at] = it.entries.empty() ? at : it.entries[sum.first].row;
    sum.end = it.entries.size();
    sum.row = at;
    it.sums.push_back(sum);
}

// One that its rows don't explain: it was rounded, or some of them are on another page.
TableAccount::Run TableAccount::otherSum(const Reading &it, size_t at) const
{
    const AccountRow &row = rows[at];
    const bool isTaxed = row.name.contains("税込"),
               takesAll = row.called == Called::Total || row.called == Called::Page;
    Run sum{.worth = row.worth, .rest = row.worth, .evidence = -unlikely, .isPlain = false, .isTaxed = isTaxed};
    if (!takesAll && !it.sums.empty())
        sum.first = it.sums.back().end == it.entries.size() ? it.sums.back().first : it.sums.back().end;
    for (const Entry &entry : it.entries | std::views::drop(sum.first))
        if (entry.kind == Entry::Counted || entry.kind == Entry::Other || (entry.kind == Entry::Tax && isTaxed))
            sum.rest -= entry.worth;
    if (isTaxed)
        sum.worth -= sum.rest;
    return sum;
}

// The run right above the row that speaks most for a sum, and of several the longest
TableAccount::Run TableAccount::runAbove(const std::vector<Entry> &entries, size_t at) const
{
    const AccountRow &row = rows[at];
    const int name = speaksForSum(row);
    Run found;
    if (row.isCounted && row.called == Called::Item)
        return found;
    Money counted, taxes, repeated;
    for (size_t first = entries.size(); first-- > 0;) {
        const Entry &entry = entries[first];
        (entry.kind == Entry::Tax ? taxes : entry.kind == Entry::Repeated ? repeated : counted) += entry.worth;
        const qsizetype count = std::ssize(entries) - qsizetype(first);
        if (!name && count > 1 && !entry.startsSection)
            continue;
        const auto comesTo = [&](Money sum) { return isRounded(row.worth, sum, count); };
        const bool isPlain = comesTo(counted), isTaxed = !isPlain && !comesTo(counted + repeated);
        if (isTaxed && !comesTo(counted + taxes) && !comesTo(counted + repeated + taxes))
            continue;
        int evidence = evidenceOf(row.worth);
        if (name)
            evidence += name - (entry.startsSection || row.called == Called::Page ? 0 : midSection);
        else if (const QString title = entry.kind == Entry::Repeated ? rows[entry.row].name : titleAbove(entry.row);
                 !title.isEmpty() && row.name.contains(title))
            evidence += named;
        else if (count == 1)
            evidence -= sameAsLineAbove;
        if (evidence >= found.evidence)
            found = {first, entries.size(), isTaxed ? row.worth - taxes : row.worth, {}, evidence, isPlain, isTaxed};
    }
    return found;
}

// The row may stand for those right below it or, in a summary, for a section elsewhere.
TableAccount::Run TableAccount::runElsewhere(const Reading &it, size_t at) const
{
    const AccountRow &row = rows[it.entries[at].row];
    Run found;
    const auto attempt = [&](size_t first, size_t end, Money sum) {
        const qsizetype count = qsizetype(end - first);
        if (!isRounded(row.worth, sum, count))
            return;
        const auto isDeeper = [&](const Entry &entry) { return rows[entry.row].indent > row.indent; };
        const auto next = it.entries.begin() + qsizetype(end);
        const bool isSetIn = first == at + 1 && std::all_of(next - count, next, isDeeper);
        const bool isTitled = !row.name.isEmpty() && titleAbove(it.entries[first].row).contains(row.name);
        const bool isChance = count == 1 || first != at + 1;
        const int evidence = evidenceOf(row.worth) + speaksForSum(row) +
                             (isSetIn || isTitled ? named
                              : isChance          ? -sameAsLineAbove
                                                  : 0);
        if (evidence > found.evidence)
            found = {first, end, row.worth, {}, evidence};
    };
    Money below;
    for (size_t end = at + 1; end < it.entries.size(); ++end)
        if (it.entries[end].kind == Entry::Counted)
            attempt(at + 1, end + 1, below += it.entries[end].worth);
    for (const Run &section : it.sections)
        if (at < section.first || at >= section.end)
            attempt(section.first, section.end, section.worth);
    return found;
}

QString TableAccount::titleAbove(size_t row) const
{
    while (row > 0 && !rows[row - 1].worth)
        if (const QString &name = rows[--row].name; !name.isEmpty())
            return name;
    return {};
}

// Without prices a sum takes in what its name says, and one right below another takes in whole sections. It stays a sum
// where a subtotal takes in the same.
void TableAccount::sumUp(SubtotalScopes scopes)
{
    enum Extent { Section, Sections, All };
    std::array<size_t, All + 1> starts{}; // where each would begin
    bool isBelowTitle = true, isTaxed = false;
    const auto firstLine = [&](size_t row, size_t end) {
        while (row < end && (reading.roles[row] != Line || !rows[row].isItem))
            ++row;
        return row;
    };
    for (size_t at = 0; at < rows.size(); ++at) {
        const AccountRow &row = rows[at];
        Role &role = reading.roles[at];
        const bool isCalledSum = speaksForSum(row) > 0, isTitle = isBelowTitle && namesCosts(row.name);
        isTaxed = isTaxed || row.called == Called::Tax;
        if (row.called == Called::Tax || (!row.worth && isCalledSum && (isTaxed || row.called == Called::Page)))
            role = LeftOut;
        else if (!row.worth && isCalledSum && !isTitle)
            role = Subtotal;
        isBelowTitle = role == Line && !row.isItem && (isBelowTitle || !row.name.isEmpty());
        if (role == Line && row.isItem)
            std::ranges::replace(scopes.first, size_t(0), at + 1);
        if (role != Subtotal)
            continue;

        int extent = row.called == Called::Total ? All : Section;
        while (extent < All && firstLine(starts[size_t(extent)], at) == at)
            ++extent;
        const size_t first = firstLine(row.worth ? reading.first[at] : starts[size_t(extent)], at);
        std::fill_n(starts.begin(), std::min(extent + 1, int(All)), at + 1);
        const auto scope = std::ranges::find(scopes.first, first == at ? 0 : first + 1);
        levels[at] = int(scope - scopes.first.begin()) + 1;
        if (levels[at] <= scopes.highest)
            std::fill_n(scopes.first.begin(), levels[at], 0);
        else
            role = LeftOut;
    }
}
