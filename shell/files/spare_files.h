// For other editions: ways to keep a file from being lost, by a free name beside it or a deletion that can be taken
// back.
#pragma once

#include <QString>

namespace basQuillon {

// Both answer a name that no file has; a name that is free already stays.
QString serFileName(const QString &path); // "a.txt" gives "a1.txt", and "a007.txt" gives "a008.txt".
QString DelZero(const QString &path);     // It drops the zeros: "a007.txt" gives "a8.txt".

// The file gets the extension ".del", in place of an older one.
void DeleteByRenaming(const QString &path);

}
