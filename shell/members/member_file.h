// "Member.dt" on the data server holds the members, their rights and the time-out.
#pragma once

#include "shell/core/member_rank.h"

#include <QByteArray>
#include <QDate>
#include <QString>

namespace basBrisk {

struct MemberFile {
    int error = 0;
    bool exists = false;
    QByteArray text;
    int timesKnown = 0; // What this station has read or written since is newer.
    bool isAway() const;
};
MemberFile readMemberFile();

// Merges this station's changes with those of the others. Both answer whether it worked.
bool ChergeSave();
bool ChergeReload(const MemberFile & = readMemberFile());

// Each station keeps a copy of the members for the days without their server.
void rememberMembers();                          // Call it when somebody has signed in.
QString rememberedServer();                      // Nothing: this station has no copy for the present server.
QString copiedServerIn(const QString &settings); // whose members a station knew when these were its own settings
void forgetCopiedServerIn(const QString &settings);
bool hasOurMembers(const QString &folder); // They sign in there as they do here.
bool mayJoin(const QString &server);       // A refusal is shown.
bool settleMembers(const QString &folder); // A new server is to be there. False: this station knows nobody.

// What a member did then counts with the rank that he had.
MemberRank rankOn(int member, QDate);

// Documents, settings and locks of members who are forgotten may still carry their numbers.
int numberForNewMember();

// Says that the file cannot be read, and which it is.
void tellMembersUnreadable();

// The rights are kept in the same file as the members.
// The ranks that may use a feature, a bit each: what somebody has changed here goes over what others have stored.
int mergedRanks(int present, int before, int mine);
void ProtectSave();
void ProtectLoad(); // for other editions

}
