// Members (担当), their sign-in codes and their rights.
#pragma once

#include "rights.h"
#include "shell/core/membership.h"
#include "shell/core/result.h"

namespace basQuillon {

QList<ChergeRec> membersInUse();                 // Neither the visitor nor those who have retired are among them.
int lastMember();                                // who is signed in, or was before
bool membersSignIn();                            // also in a folder of their own, by what the station knows
int MemberIndex(int number = members.ChergeNum); // Answers the place in ChergeTable, or 0 for nobody.
ChergeRec memberNumbered(int number);            // the visitor, when there is no such member
int MemberIndexByName(const QString &);          // Only members in use are found.

// Asks whether the member may. A refusal is shown to him when the feature is named.
Access ChergeProtect(const QString &feature, Right::Path);
Access ChergeProtect(Right::Path);
// Asks for the right of the field that has the focus, which is in ProtectPath.
Access ChergeProtect(const QString &feature = {});

// Outside of the program anybody reads and prints them.
bool mayTakeCostsOut(Right::Kind);
// In a folder that is not the office's, documents are opened by other rights, if by any.
bool mayCopyOut(Right::Kind);
bool mayCopyAllOut(const QString &deed); // It does so with all documents. A refusal is shown.

QString GetMemberCode(int index);
void SetMemberCode(int index, const QString &code);

// Keeps codes and passwords in the settings from being read at a glance. One that was stored in the clear is read too.
enum class Scramble { Store, Read };
QString ScrambleText(const QString &, Scramble);

}
