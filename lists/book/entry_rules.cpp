#include "entry_rules.h"

#include "document/data/cover.h"
#include "document/pricing/tax.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/members/members.h"
#include "shell/members/office_day.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"

using namespace basQuillon;

Station Station::here()
{
    return {members.ChergeNum, members.ChergeRank == "A", members.NetWork, basBrisk::officeDay()};
}

namespace EntryRules {

int LockOn(const PickEntry &entry, const Station &who)
{
    if (entry.lock == PickEntry::memberLock || entry.lock == PickEntry::oldCopy)
        return -1;
    if (!isBeingEdited(entry, who))
        return 0;
    return entry.member > 0 ? entry.member : -1;
}

bool isLocked(const PickEntry &entry, const Station &who)
{
    return LockOn(entry, who) != 0;
}

bool isBeingEdited(const PickEntry &entry, const Station &who)
{
    return who.network && entry.lock == who.today.day();
}

// After a forced release, or after a night, a second member may have opened the document.
bool isEditedByOther(const PickEntry &entry, const Station &who)
{
    return isBeingEdited(entry, who) && entry.member != std::max(who.member, 0);
}

// A member gets back what they left locked, as after a crash.
bool mayWrite(const PickEntry &entry, const Station &who)
{
    const int holder = LockOn(entry, who);
    return holder == 0 || holder == who.member;
}

bool mayRelease(const PickEntry &entry, const Station &who)
{
    return entry.lock != PickEntry::oldCopy &&
           (entry.lock != PickEntry::memberLock || entry.member < 1 || entry.member == who.member || who.rankA);
}

QString holder(const PickEntry &entry)
{
    return (MemberIndex(entry.member) ? memberNumbered(entry.member).Name : "他のメンバー") +
           (entry.lock == PickEntry::memberLock ? "がロックしています" : "が開いています");
}

void setLock(PickEntry &entry, int lock, const Station &who)
{
    entry.lock = lock;
    entry.member = lock > 0 && who.network ? std::max(who.member, 0) : 0;
}

PickEntry entryOf(DocumentKind kind, int number, const ListedCover &cover)
{
    const QString tax = cover.fields.value(Cover::Tax).trimmed();
    PickEntry entry{.number = number,
                    .name = ShortCorp(cover.fields.value(Cover::Name)),
                    .customer = ShortCorp(cover.fields.value(Cover::Customer)),
                    .person = ShortCorp(cover.fields.value(Cover::PersonInCharge)),
                    .amount = cover.rawSums[Side::Estimate],
                    .date = cover.issueDate,
                    .site = !cover.fields.value(Cover::SiteNumber).isEmpty()};
    const Money total = cover.claim(kind).amount;
    // The row shows this amount, as a sum and a rate where the two give it whatever the settings will say.
    const Money rate = tax.contains("外税") ? basEstimate::taxRate(company, tax) : Money();
    for (const RoundingRule &rule : RoundingRule::all) {
        entry.tax = rate <= PickEntry::highestTax ? ToInteger(rate) : 0;
        entry.rounding = std::min(rule.way, PickEntry::highestRounding);
        if (withTax(entry) == total)
            return entry;
    }
    entry.amount = total;
    entry.tax = rate ? PickEntry::taxHeld : 0;
    return entry;
}

PickEntry unasked(DocumentKind kind, PickEntry row, const PickEntry &listed)
{
    if (kind == DocumentKind::Bill && (listed.amount || !listed.name.isEmpty())) {
        row.amount = listed.amount;
        row.tax = listed.tax;
        row.rounding = listed.rounding;
    }
    return row;
}

Money withTax(const PickEntry &entry)
{
    const int rate = entry.tax == PickEntry::taxHeld ? 0 : entry.tax;
    return RoundOff(entry.amount * (Money(1000 + rate) / 1000), entry.rounding);
}

QString dateText(QDate date)
{
    return date.isValid() ? format(date, "yyyy/mm/dd") : QString("    /  /  ");
}

QString EntryLabel(const PickEntry &entry)
{
    return ' ' + QString::number(entry.number) + '.' + entry.name;
}

}
