#include "protection.h"

#include "document/data/cover_field.h"
#include "platform/core/taken_event.h"
#include "shell/members/members.h"

using namespace basQuillon;

Protection::Protection(EstimateWindow &owner, Notices &messages) : window(owner), notices(messages)
{
    window.cEst.guard = this;
}

bool Protection::Protect()
{
    if (forbids())
        return true;
    const Approvals given{{}, window.cEst.cover.permits};
    isOpened = true;
    if (!membersSignIn() || !isApproved(given.permits) || agreed == given)
        return false;
    if (eventNumber() != 0 && eventNumber() == declined) // The input method hands over a whole word at once.
        return true;
    QStringList names;
    for (const Permit &stamp : given.permits)
        if (stamp.number != 0)
            names.append(memberNumbered(stamp.number).Name + stamp.regdate.toString(" (yyyy/MM/dd)"));
    const QString question = "この" + window.estTitle() + "は" + names.join("、") +
                             "によって承認済みです。\r変更すると、承認は取り消されます。変更しますか";
    if (notices.confirmLoss(question))
        agreed = given;
    else
        declined = eventNumber();
    return agreed != given;
}

void Protection::takeStampsOff()
{
    QList<Permit> &stamps = window.cEst.cover.permits;
    if (!std::exchange(isOpened, false) || agreed != Approvals{{}, stamps} || !window.cEst.file.isChanged())
        return;
    stamps = QList<Permit>(stamps.size());
    agreed.reset();
}

bool Protection::forbids(Stamps stamps)
{
    if (window.cEst.flags.Locked) {
        notices.refuse("この" + window.estTitle() + "は書込み禁止です" + window.becauseLocked());
        return true;
    }
    const int number = approver(stamps);
    if (number != 0)
        notices.refuse("この" + window.estTitle() + "は" + memberNumbered(number).Name + "によって承認済みです");
    return number != 0;
}

bool Protection::covers(int coverField) const
{
    return CoverField::of(coverField).meaning != CoverField::WhatCame || !takesPayments();
}

NeededRight Protection::toReadCosts() const
{
    return {.path = Right::ShowCosts(EstTyp()), .refusal = "使用者制限の為原価を使う計算式は入力できません"};
}

bool Protection::refuses(const NeededRight &right)
{
    if (ChergeProtect(right.feature, right.path) == Access::Allowed)
        return false;
    if (!right.refusal.isEmpty())
        notices.refuse(right.refusal, right.caption);
    return true;
}

bool Protection::lacks(const Right::Path &path) const
{
    return ChergeProtect(path) == Access::Refused;
}

bool Protection::allows(Change change)
{
    switch (change) {
    case Append:
        return !isProtected() &&
               !refuses({.path = Right::AppendLine(EstTyp()), .refusal = "使用者制限の為行の追加はできません"});
    case Delete: return !Protect() && !lacks(Right::CopyOrDeleteLines(EstTyp()));
    case Revive: return !Protect();
    case Insert: break;
    }
    return !Protect() && !refuses(toInsertLines());
}
