#include "approver.h"

#include "shell/members/member_file.h"
#include "shell/members/members.h"

// It is the one of the highest rank, who must cancel first. One whose rank is not known counts as such.
int approverOver(const QList<Permit> &permits, Stamps stamps)
{
    if (!basQuillon::membersSignIn())
        return 0;
    const MemberRank own = basQuillon::memberNumbered(members.ChergeNum).Rank;
    int approver = 0;
    MemberRank highest;
    for (const Permit &stamp : permits) {
        const MemberRank rank = basBrisk::rankOn(stamp.number, stamp.regdate);
        const bool counts =
            !rank.isKnown() || rank.outranks(own) || (rank == own && stamps == Stamps::OfHisRankOrHigher);
        if (stamp.number != 0 && counts && (approver == 0 || !rank.isKnown() || rank.outranks(highest))) {
            approver = stamp.number;
            highest = rank;
        }
    }
    return approver;
}
