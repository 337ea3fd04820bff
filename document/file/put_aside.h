// What is replaced by a restore stays beside the data: as "MI7.DEL", or as "MI7-1.DEL" where that name is taken. What a
// document was before it was last changed at this station stays in the program's folder.
#pragma once

#include <QStringList>

namespace PutAside {

// It may have another number by now, and have been changed since.
bool isSameDocument(const QString &path, const QString &other);

QString freeName(const QString &name);                  // the name itself if nothing is there
QString keep(const QString &file, const QString &name); // The copy takes a free name, and answers it: no other is lost.
void keepFormer(const QString &copy, const QString &document); // The oldest makes room for it.
// Whatever number it had then. The document itself may be gone, so one of its contents tells which it is.
QStringList of(const QString &document, const QString &content);

}
