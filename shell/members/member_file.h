// "Member.dt" on the data server holds the members, their rights and the time-out.
#pragma once

namespace basBrisk {

// Merges this station's changes with those of the others. Both answer whether it worked.
bool ChergeSave();
bool ChergeReload();

// Says that the file cannot be read, and which it is.
void tellMembersUnreadable();

// The rights are kept in the same file as the members.
void ProtectSave();
void ProtectLoad();

}
