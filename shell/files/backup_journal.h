// "Done.bat" in the data folder: what has changed since the last backup, one copy command a line.
#pragma once

#include <QStringList>

namespace basQuillon {

QString journalPath();
void Done(const QString &path);                                      // a file of the data folder was written
void DoneAll(const QStringList &paths);                              // reads the journal only once
void addToJournal(const QString &mark, const QString &relativePath); // "ORG>" data folder, "ENV>" program folder

// Brings back the lines of an earlier copy. Those that other stations have added since then stay.
void restoreJournal(const QString &copy);

}
