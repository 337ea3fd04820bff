// A data server that moves leaves a sign in its old folder, where the documents stay. So no station goes on working
// there alone, without codes and locks.
#pragma once

#include <QMap>
#include <QString>

namespace basBrisk {

void leaveSign(const QString &oldFolder, const QString &newFolder);
void removeSign(const QString &folder);
QString movedTo(const QString &folder); // Nothing: it did not move away.

// Each station has this disk for itself, and can send no other one there.
bool isOnOwnDisk(const QString &folder);

// A dead server cannot be given a sign. Whoever may change the drive is asked, when he has signed in at another server,
// whether the office has left it for good; then it gets one as soon as it answers again, unless somebody has gone on
// working there.
void leaveIfDead(const QString &oldFolder);
void signDeadServer(); // Call it once a minute.

// For a station that knows members and finds none. Nothing: all is well.
QString whyNobodyCanSignIn();

// The names by the members' numbers, also where the server has moved away.
QMap<int, QString> membersIn(const QString &folder);

}
