// A data server that moves leaves a sign in its old folder, where the documents stay. So no station goes on working
// there alone, without codes and locks.
#pragma once

#include <QMap>
#include <QString>

namespace basBrisk {

void leaveSign(const QString &oldFolder, const QString &newFolder);
void removeSign(const QString &folder);
QString movedTo(const QString &folder); // Nothing: it did not move away.

// For a station that knows members and finds none. Nothing: all is well.
QString whyNobodyCanSignIn();

// The names by the members' numbers, also where the server has moved away.
QMap<int, QString> membersIn(const QString &folder);

}
