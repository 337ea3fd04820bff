#include "table_account.h"

#include "platform/values/value.h"

#include <algorithm>
#include <QRegularExpression>
#include <ranges>

namespace {

// What speaks for a reading, in digits that agree
constexpr int byChance = 3, sameAsLineAbove = 5, ofDevice = 4;       // So many mean nothing.
constexpr int midSection = 6;                                        // Sums begin where their section does.
constexpr int called = 4, calledAlike = 3, withTax = 3, belongs = 4; // 土工 and what stands below it
constexpr int unlikely = 2;   // a sum whose lines are not all there, or an option that counts
constexpr int unexpected = 3; // a line with the name of a sum
constexpr int nearly = 4;     // Another reading that is worse by no more is told.

// "248" of 2,480,000
QString digitsOf(Money amount)
{
    static const QRegularExpression zeros("0+$");
    return QString::number(abs(amount).raw() / Money::scale).remove(zeros);
}

// 2,480,000 is 2,481,329 with its end cut off.
bool isCut(Money shown, Money sum)
{
    const QString whole = generalText(trunc(sum));
    return shown < sum && whole.size() == generalText(trunc(shown)).size() && whole.startsWith(digitsOf(shown));
}

int evidenceOf(Money amount)
{
    return int(digitsOf(amount).size()) - byChance;
}

bool isSum(Called name)
{
    return name >= Called::Sum && name <= Called::Page;
}

int speaksForSum(Called name)
{
    return isSum(name) ? called : name == Called::LikeSum ? calledAlike : 0;
}

}

bool isRounded(Money shown, Money sum, qsizetype amounts)
{
    return abs(shown - sum) * 2 <= amounts + 1;
}

TableAccount::TableAccount(std::vector<AccountRow> table) : rows(std::move(table)), doubtful(rows.size())
{
    Choices choices(rows.size());
    reading = read(choices);
    for (bool isBetter = true; isBetter;) {
        isBetter = false;
        const auto attempt = [&](const Choices &others) {
            Reading result = read(others);
            if (result.evidence <= reading.evidence)
                return;
            reading = std::move(result);
            choices = others;
            isBetter = true;
        };
        const std::vector<Alternative> open = reading.open;
        Choices all = choices;
        for (const Alternative &it : open)
            if (it.choice == Choice::Repeats)
                all[it.row] = it.choice;
        attempt(all);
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
    sumUpUnpriced();
}

std::optional<Money> TableAccount::total() const
{
    const std::vector<Entry> &entries = reading.entries;
    size_t end = 0; // Below a 合計 may stand what is no part of it, such as options.
    for (const Run &sum : reading.sums)
        if (sum.isTotal || (sum.first == 0 && sum.end == entries.size()))
            end = sum.first == 0 ? sum.end : 0;
    if (std::ranges::find(entries, Entry::Other, &Entry::kind) != entries.end())
        end = entries.size();
    Money sum;
    for (const Entry &entry : entries | std::views::take(end))
        if (entry.kind == Entry::Counted || entry.kind == Entry::Other)
            sum += entry.worth;
    return end > 0 ? std::optional(sum) : std::nullopt;
}

TableAccount::Reading TableAccount::read(const Choices &choices) const
{
    Reading it{.roles = std::vector<Role>(rows.size(), Line), .first = std::vector<size_t>(rows.size())};
    bool startsSection = true;
    for (size_t row = 0; row < rows.size(); ++row) {
        const size_t entries = it.entries.size(), sums = it.sums.size();
        if (rows[row].worth)
            readRow(it, row, choices[row], startsSection);
        const bool isSummedUp = it.sums.size() > sums && rows[row].called != Called::Page;
        const bool isFirstLine = it.entries.size() > entries && it.entries.back().kind != Entry::Repeated;
        startsSection = !rows[row].worth || isSummedUp || (startsSection && !isFirstLine);
    }

    for (size_t at = 0; at < it.entries.size(); ++at) {
        const Entry &entry = it.entries[at];
        if (entry.startsSection)
            it.sections.push_back({.first = at});
        it.sections.back().end = at + 1;
        if (entry.kind == Entry::Counted)
            it.sections.back().worth += entry.worth;
    }
    std::ranges::copy_if(it.sums, std::back_inserter(it.sections), &Run::isPlain);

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
    const bool isOption = row.called == Called::Aside, isCalledSum = isSum(row.called);
    const bool isBelowSum = !it.sums.empty() && it.sums.back().end == it.entries.size();
    const Money sum = isCalledSum || isBelowSum || row.called == Called::UnitPrice ? due(it, at) : Money();
    if (row.called == Called::UnitPrice && abs(row.worth) <= abs(sum)) {
        it.roles[at] = UnitPrice;
        return;
    }
    Run above = runAbove(it.entries, at);
    const int asLine = isOption                                                             ? -unlikely
                       : isCalledSum && (!it.entries.empty() || row.called == Called::Page) ? -unexpected
                                                                                            : 0;
    const int asAside = isOption ? 0 : row.isBracketed ? -unlikely : none;
    const int asOther = row.isCounted && !isCalledSum         ? none
                        : isBelowSum && isCut(row.worth, sum) ? evidenceOf(row.worth) + 1 + speaksForSum(row.called)
                        : isCalledSum                         ? -unlikely
                                                              : none;
    const int best = std::max({above.evidence, asAside, asOther});
    if (choice == Choice::Repeats)
        return add(Entry::Repeated, row.worth);
    if (choice == Choice::Counts || (choice == Choice::Free && asLine >= best)) {
        it.evidence += asLine;
        if (best > none)
            it.open.push_back({at, Choice::SumsUp, best});
        return add(Entry::Counted, row.worth);
    }
    it.evidence += best;
    if (best == asAside) {
        it.roles[at] = Aside;
        it.open.push_back({at, Choice::Counts, asLine});
        return;
    }
    if (best == asOther) {
        above = {.first = isBelowSum ? it.sums.back().first : 0, .worth = row.worth, .isPlain = false};
        it.open.push_back({at, Choice::Counts, asLine});
        add(row.name.contains("税込") ? Entry::Tax : Entry::Other, row.worth - sum);
        above.end = it.entries.size();
    }
    const bool isOwn = above.isPlain && speaksForSum(row.called) && row.called != Called::Page;
    it.roles[at] = isOwn ? Subtotal : LeftOut;
    it.first[at] = it.entries.empty() ? at : it.entries[above.first].row;
    above.isTotal = row.called == Called::Total;
    it.sums.push_back(above);
}

// What the row would say if it were a sum
Money TableAccount::due(const Reading &it, size_t at) const
{
    const bool isBelowSum = !it.sums.empty() && it.sums.back().end == it.entries.size();
    const bool takesAll = rows[at].called == Called::Total || rows[at].called == Called::Page;
    if (isBelowSum && (!takesAll || it.sums.back().first == 0))
        return it.sums.back().worth;
    const bool isTaxed = rows[at].name.contains("税込");
    Money sum;
    for (const Entry &entry : it.entries | std::views::drop(takesAll || it.sums.empty() ? 0 : it.sums.back().end))
        if (entry.kind == Entry::Counted || entry.kind == Entry::Other || (entry.kind == Entry::Tax && isTaxed))
            sum += entry.worth;
    return sum;
}

// The run right above the row that speaks most for a sum, and of several the longest
TableAccount::Run TableAccount::runAbove(const std::vector<Entry> &entries, size_t at) const
{
    const AccountRow &row = rows[at];
    const int name = speaksForSum(row.called);
    Run found;
    if (row.isCounted && !name)
        return found;
    Money counted, taxes, repeated;
    for (size_t first = entries.size(); first-- > 0;) {
        const Entry &entry = entries[first];
        (entry.kind == Entry::Tax ? taxes : entry.kind == Entry::Repeated ? repeated : counted) += entry.worth;
        const qsizetype count = std::ssize(entries) - qsizetype(first);
        const auto comesTo = [&](Money sum) { return isRounded(row.worth, sum, count); };
        const bool isPlain = comesTo(counted),
                   isWithTax = comesTo(counted + taxes) || comesTo(counted + repeated + taxes);
        const bool mayBegin = name || count == 1 || entry.startsSection;
        if (!mayBegin || !(isPlain || isWithTax || comesTo(counted + repeated)))
            continue;
        int evidence = evidenceOf(row.worth) + (isWithTax && !isPlain && taxes ? withTax : 0);
        if (name)
            evidence += name - (entry.startsSection || row.called == Called::Page ? 0 : midSection);
        else if (const QString title = entry.kind == Entry::Repeated ? rows[entry.row].name : titleAbove(entry.row);
                 !title.isEmpty() && row.name.contains(title))
            evidence += belongs;
        else if (count == 1)
            evidence -= sameAsLineAbove;
        if (row.isCounted && !isSum(row.called))
            evidence -= ofDevice;
        if (evidence >= found.evidence)
            found = {first, entries.size(), row.worth, evidence, isPlain};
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
        const bool isSetIn = first == at + 1 && std::all_of(next - count, next, isDeeper) &&
                             (next == it.entries.end() || !isDeeper(*next));
        const bool isTitled = !row.name.isEmpty() && titleAbove(it.entries[first].row).contains(row.name);
        const int evidence = evidenceOf(row.worth) + speaksForSum(row.called) +
                             (isSetIn || isTitled ? belongs
                              : count == 1        ? -sameAsLineAbove
                                                  : 0);
        if (evidence > found.evidence)
            found = {first, end, row.worth, evidence};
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

// Without prices a sum takes in what its name says, and one right below another takes in whole sections.
void TableAccount::sumUpUnpriced()
{
    constexpr int ofSection = 1, ofSections = 2, ofAll = 3;
    std::vector<int> ranks(rows.size());
    const auto firstOf = [&](size_t sum) {
        size_t first = sum;
        while (first > 0 && (ranks[sum] == ofAll || ranks[first - 1] < ranks[sum]))
            --first;
        return first;
    };
    const auto isEmpty = [&](size_t first, size_t end) {
        return std::ranges::none_of(std::views::iota(first, end),
                                    [&](size_t row) { return rows[row].isItem && reading.roles[row] == Line; });
    };
    bool isBelowTitle = true, isTaxed = false;
    for (size_t at = 0; at < rows.size(); ++at) {
        const AccountRow &row = rows[at];
        Role &role = reading.roles[at];
        const bool isTitle = isBelowTitle && namesCosts(row.name);
        const bool isCalledSum = isSum(row.called) || (row.called == Called::LikeSum && !row.isCounted);
        isTaxed = isTaxed || row.called == Called::Tax;
        if (row.called == Called::Tax || (!row.worth && isCalledSum && (isTaxed || row.called == Called::Page)))
            role = LeftOut;
        else if (!row.worth && isCalledSum && !isTitle)
            role = Subtotal;
        isBelowTitle = role == Line && !row.isItem && (isBelowTitle || !row.name.isEmpty());
        if (role != Subtotal)
            continue;
        ranks[at] = row.called == Called::Total ? ofAll : row.called == Called::Middle ? ofSections : ofSection;
        while (ranks[at] < ofAll && isEmpty(firstOf(at), at))
            ++ranks[at];
        if (!row.worth)
            reading.first[at] = firstOf(at);
    }
}
