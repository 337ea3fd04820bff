#include "approvals.h"

#include "records.h"
#include "shell/members/members.h"

#include <algorithm>

static constexpr qsizetype mostPermits = sizeof(EstSettings::permits) / sizeof(EstSettings::permits[0]);

static bool isSame(const Permit &one, const Permit &other)
{
    return one.number == other.number && (one.number == 0 || one.regdate == other.regdate);
}

bool isApproved(const QList<Permit> &permits)
{
    return std::ranges::any_of(permits, [](const Permit &permit) { return permit.number != 0; });
}

Approvals Approvals::in(QByteArrayView file)
{
    const auto header = recordIn<EstHeader>(file);
    if (header.mark != EstHeader::usualMark)
        return {dateOf(recordIn<OldHeader>(file).issueDate), {}};
    Approvals found{dateOf(header.issueDate), {}};
    const auto settings = recordIn<EstSettings>(file);
    if (header.ex == 0 || settings.permitMark != 'P')
        return found;
    for (int slot = 0; slot <= settings.lastPermit && slot < mostPermits; slot++)
        found.permits += Permit{settings.permits[slot].number, dateOf(settings.permits[slot].date)};
    return found;
}

void Approvals::putInto(QByteArray &file) const
{
    auto header = recordIn<EstHeader>(file);
    if (header.mark != EstHeader::usualMark)
        return;
    putDate(header.issueDate, issueDate);
    putRecord(file, header);
    if (header.ex == 0 || permits.isEmpty())
        return;
    auto settings = recordIn<EstSettings>(file);
    const qsizetype count = std::min(permits.size(), mostPermits);
    settings.permitMark = 'P';
    settings.lastPermit = quint8(count - 1);
    for (int slot = 0; slot < count; slot++) {
        settings.permits[slot].number = quint16(permits[slot].number);
        putDate(settings.permits[slot].date, permits[slot].regdate);
    }
    putRecord(file, settings);
}

bool Approvals::operator==(const Approvals &other) const
{
    for (qsizetype slot = 0; slot < std::max(permits.size(), other.permits.size()); slot++)
        if (!isSame(permits.value(slot), other.permits.value(slot)))
            return false;
    return issueDate == other.issueDate;
}

QList<Permit> Approvals::stampsSince(const Approvals &earlier) const
{
    QList<Permit> since;
    for (const Permit &stamp : permits)
        if (stamp.number != 0 &&
            std::ranges::none_of(earlier.permits, [&](const Permit &old) { return isSame(old, stamp); }))
            since += stamp;
    return since;
}

Approvals Approvals::joined(const Approvals &base, const Approvals &theirs) const
{
    Approvals both{issueDate == base.issueDate ? theirs.issueDate : issueDate, theirs.permits};
    if (permits.isEmpty()) // They were never set, which leaves those of the file alone.
        return both;
    both.permits.resize(std::max(permits.size(), theirs.permits.size()));
    for (qsizetype slot = 0; slot < both.permits.size(); slot++) {
        const Permit ours = permits.value(slot), before = base.permits.value(slot);
        Permit &stored = both.permits[slot];
        if (isSame(ours, before))
            continue;
        if (stored.number == 0 || isSame(stored, before))
            stored = ours;
    }
    return both;
}

void dropStampsOfStrangers(QByteArray &file, const QMap<int, QString> &membersThere)
{
    Approvals approvals = Approvals::in(file);
    const auto isStranger = [&](const Permit &stamp) {
        const bool isKnown = basQuillon::MemberIndex(stamp.number) > 0;
        return stamp.number != 0 &&
               (!isKnown || basQuillon::memberNumbered(stamp.number).Name != membersThere.value(stamp.number));
    };
    if (std::ranges::none_of(approvals.permits, isStranger))
        return;
    std::ranges::replace_if(approvals.permits, isStranger, Permit());
    approvals.putInto(file);
}
