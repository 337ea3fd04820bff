// The members of an office.
#pragma once

#include "shell/core/membership.h"
#include "shell/files/section_files.h"
#include "shell/members/features.h"
#include "shell/members/members.h"

// As another station has stored it, whatever stood there.
inline void storeForOffice(const QString &section, const QStringList &values)
{
    basQuillon::exSave(QString(basQuillon::WinFileName()), section, values);
}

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

// Signs in somebody whose rank has these rights.
inline void enter(const char *rank, int ranks)
{
    add("所長", "A");
    add("担当", rank);
    signIn(members.ChergeTable.last().Number);
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = ranks;
}

// Signs in somebody who has all rights but one.
inline void deny(Right::Path right)
{
    enter("C", 0xFF);
    members.PermitTable[right] = 1;
}
