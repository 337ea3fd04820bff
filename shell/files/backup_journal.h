// "Done.bat" in the data folder: what has changed since the last backup, one copy command a line. Every station writes
// it, older versions too, and whoever may write to the folder.
#pragma once

#include <QStringList>

namespace basQuillon {

QString journalPath();
void Done(const QString &path);                                      // a file of the data folder was written
void DoneAll(const QStringList &paths);                              // reads the journal only once
void addToJournal(const QString &mark, const QString &relativePath); // "ORG>" data folder, "ENV>" program folder

struct BackupJournal {
    QStringList files;   // Each lies in the data folder or in the program folder.
    QStringList refused; // These lines name anything else.
    QByteArray content;

    static BackupJournal read();
    void remove() const; // It stays if another station has entered something meanwhile.
};

}
