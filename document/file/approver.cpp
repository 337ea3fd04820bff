#include "approver.h"

#include "shell/members/member_file.h"
#include "shell/members/members.h"

// It is the one of the highest rank, who must cancel first.
int approverOver(const QList<Permit> &permits, const std::function<bool(QString rank, QString own)> &counts)
{
    if (!basQuillon::membersSignIn())
        return 0;
    const QString own = basQuillon::memberNumbered(members.ChergeNum).Rank;
    int approver = 0;
    QString highest;
    for (const Permit &stamp : permits) {
        const QString rank = basBrisk::rankOn(stamp.number, stamp.regdate);
        if (stamp.number != 0 && counts(rank, own) && (approver == 0 || rank < highest)) {
            approver = stamp.number;
            highest = rank;
        }
    }
    return approver;
}
