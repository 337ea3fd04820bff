// Members (担当), their sign-in codes and their rights.
#pragma once

#include "shell/core/membership.h"

namespace basQuillon {

int MemberIndex(int number = members.ChergeNum); // in ChergeTable; 0: nobody
int MemberIndexByName(const QString &);          // of those in use

// 0 allowed, -1 refused; a refusal is told when the feature has a name. Without a path it is that of the focused field.
int ChergeProtect(const QString &feature, const QList<int> &path);
template<std::integral... Index> int ChergeProtect(const QString &feature, Index... path)
{
    return ChergeProtect(feature, QList<int>{int(path)...});
}
template<std::integral... Index> int ChergeProtect(Index... path)
{
    return ChergeProtect(QString(), QList<int>{int(path)...});
}

QString GetMemberCode(int index);
void SetMemberCode(int index, const QString &code);
QString ScrambleText(const QString &, bool store); // codes and passwords in settings; clear ones are read too

}
