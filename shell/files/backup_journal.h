// "Done.bat" in the data folder: what has changed since the last backup, one copy command a line.
#pragma once

#include <QString>

namespace basQuillon {

QString journalPath();
void Done(const QString &path);                                      // a file of the data folder was written
void addToJournal(const QString &mark, const QString &relativePath); // "ORG>" data folder, "ENV>" program folder

}
