// What is replaced by a restore stays beside the data: as "MI7.DEL", or as "MI7-1.DEL" where that name is taken.
#pragma once

#include <QStringList>

namespace PutAside {

// It may have another number by now, and have been changed since.
bool isSameDocument(const QString &path, const QString &other);

QString freeName(const QString &name);               // the name itself if nothing is there
void keep(const QString &file, const QString &name); // The copy takes a free name: no other one is lost for it.
QStringList of(const QString &document);             // whatever number it had then

}
