// The members of an office.
#pragma once

#include "shell/core/membership.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"

inline void add(const QString &name, const QString &rank, const QString &code = "1234")
{
    members.ChergeTable.append({.Number = members.ChergeTable.last().Number + 1, .Name = name, .Rank = rank});
    basQuillon::SetMemberCode(int(members.ChergeTable.size()) - 1, code);
    ++members.ChergeMax;
}

inline void signIn(int number)
{
    members.ChergeNum = number;
    members.ChergeIndex = basQuillon::MemberIndex();
    members.ChergeRank = members.ChergeTable[members.ChergeIndex].Rank;
    basQuillon::beginSettings(basQuillon::MemberFileName());
}
