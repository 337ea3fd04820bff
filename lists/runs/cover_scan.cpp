#include "cover_scan.h"

#include "document/pricing/tax.h"
#include "lists/book/entry_rules.h"
#include "platform/files/file.h"
#include "platform/values/sjis.h"
#include "shell/text/company_names.h"
#include "shell/text/text_parts.h"

using namespace basQuillon;

CoverScan::CoverScan(const Shelf &where, CoverFilter wanted)
    : shelf(where), documents(shelf.inventory()), filter(std::move(wanted)),
      unreached(shelf.isOutOfReach(1) ? shelf.OldLast() : 0), left(WorkingCopy::all())
{
    left.removeIf([](const WorkingCopy &copy) { return !copy.isChanged(); });
}

void CoverScan::compareWith(const ListImage &list, int first, int last)
{
    const Station here = Station::here();
    using By = CoverFilter::MemberBy;
    if (filter.seeksMember() && !filter.findMember(persons(list, Persons::BeginningAlike), By::Name))
        filter.findMember(persons(list, Persons::All), By::Part);
    absentees = 0;
    for (int index = 1; index <= list.count(); ++index) {
        const int number = list.number(index);
        if (number < first || number > last || !isWanted(number))
            continue;
        const PickEntry entry = list.entry(index);
        if (!documents.contains(number))
            absentees += filter.mayMean(entry);
        else if (entry.lock == PickEntry::oldCopy)
            copies.insert(number);
        else if (EntryRules::isEditedByOther(entry, here))
            edited[number] = EntryRules::EntryLabel(entry) + ' ' + EntryRules::holder(entry);
    }
}

QStringList CoverScan::persons(const ListImage &list, Persons which) const
{
    const auto firstLetter = [](const QString &name) { return soughtName(name).left(1); };
    QStringList found;
    for (int index = 1; index <= list.count(); ++index) {
        const PickEntry entry = list.entry(index);
        if (which == Persons::All || firstLetter(entry.person) == firstLetter(filter.wanted().person))
            found += withoutTelephone(personOf(entry, list.number(index)));
    }
    return found;
}

// The list has room for the first letters of a name. A cover on the server takes its time.
QString CoverScan::personOf(const PickEntry &entry, int number) const
{
    const auto document = documents.find(number);
    std::optional<ListedCover> cover;
    if (Sjis::encode(entry.person).size() >= PickEntry::personRoom - 1 && document != documents.end())
        tried([&] { cover = document->second.cover(); });
    return cover ? cover->fields.value(Cover::PersonInCharge) : entry.person;
}

int CoverScan::oldCopies() const
{
    return int(std::ranges::count_if(copies, [this](int number) { return passed.contains(number); }));
}

QStringList CoverScan::openElsewhere() const
{
    QStringList labels;
    for (const auto &[number, label] : edited)
        if (passed.contains(number))
            labels.append(label);
    return firstOf(labels);
}

QList<int> CoverScan::numbers(int first, int last) const
{
    QList<int> found;
    for (auto next = documents.lower_bound(first); next != documents.end() && next->first <= last; ++next)
        if (isWanted(next->first))
            found.append(next->first);
    return found;
}

QList<int> CoverScan::others(int first, int last) const
{
    QList<int> found;
    for (const auto &[number, files] : documents)
        if (number < first || number > last || !isWanted(number))
            found.append(number);
    return found;
}

std::optional<ListedCover> CoverScan::passing(int number)
{
    const auto cover = read(number);
    if (cover && filter.ListPick(*cover)) {
        const QString label = QString("%1番 %2").arg(number).arg(cover->fields.value(Cover::Name));
        const bool isNew = passed.insert(number).second;
        if (isNew && cover->payments().isBeyondJob())
            excessive += label;
        if (isNew && cover->payments().open() && basEstimate::lacksTax(cover->fields.value(Cover::Tax)))
            withoutTax += label;
        if (isNew && isKeptHere(documents.at(number)))
            notHome += label;
        return cover;
    }
    if (cover)
        leaveOut(*cover);
    return {};
}

bool CoverScan::isKeptHere(const DocumentFiles &files) const
{
    std::optional<QUuid> identity;
    if (!left.isEmpty()) // Each file is read once more for it.
        tried([&] { identity = FileHead::readIdentity(files.coverFile()); });
    return std::ranges::any_of(left, [&](const WorkingCopy &copy) { return copy.isOf(files.base, identity); });
}

void CoverScan::passOver(int number)
{
    if (const auto cover = read(number))
        leaveOut(*cover);
}

std::optional<ListedCover> CoverScan::read(int number)
{
    const auto listed = documents.find(number);
    if (listed == documents.end())
        return {};
    std::optional<ListedCover> cover;
    if (tried([&] { cover = listed->second.cover(); }) == Err::NoFile) {
        // Another station has deleted or moved it since the folders were listed.
        const auto files = shelf.find(number);
        if (!files)
            return {};
        tried([&] { cover = files->cover(); });
    }
    if (!cover)
        failures.append(number);
    return cover;
}

void CoverScan::leaveOut(const ListedCover &cover)
{
    if (const QString name = filter.nearMiss(cover); !name.isEmpty())
        missed.append({name, cover.claim(shelf.place().wk)});
}

QStringList CoverScan::nearMisses(Money Claim::*figure) const
{
    struct Customer {
        QString name;
        Money sum;
        int count = 0;
    };
    QMap<QString, Customer> customers;
    for (const auto &[name, claim] : missed)
        if (const Money amount = claim.*figure) {
            Customer &customer = customers[customerKey(name)];
            customer = {name, customer.sum + amount, customer.count + 1};
        }
    QStringList lines;
    for (const auto &[name, sum, count] : customers)
        lines.append(QString("%1　%2円 (%3件)").arg(ShortCorp(name), format(sum, "#,##0")).arg(count));
    return firstOf(lines);
}
