// What a disk must offer before several stations can work in one of its folders.
#pragma once

#include <QString>

enum class Sharing { Works, KeepsLocks, RefusesFiles }; // KeepsLocks: other stations do not learn of them.

Sharing trySharing(const QString &folder); // It makes a file there, and takes it away.

// It lies where this computer has its system or the program's files, so no share is mounted there.
bool isOnThisComputer(const QString &folder);

bool diesWith(const QString &folder, const QString &other); // One broken disk takes both along.
