// What belongs to an office's data: which files there are, where they lie, and what people call them. The backup takes
// them from there, and a restore brings them back.
#pragma once

#include "backup_target.h"

#include <QList>
#include <QRegularExpression>
#include <QStringList>

struct BackupSet {
    enum Kind {
        Plain,
        Covers,  // Each belongs to an older pair, whose details have come before it.
        Ledger,  // One file holds all records, so the user is asked first.
        Records, // Each file has a record in the ledger, which comes along when only one is wanted.
        List,    // It may name documents whose files lie elsewhere, and comes back only where there is none.
        Words,   // Each station has its own.
    };
    QString pattern;  // "%" stands for the number.
    QStringList from; // Of two files with one name the later is backed up. Without a folder none is.
    QString to;       // Here comes back what lies in none of them any more.
    Kind kind = Plain;
    QString nameHere{}; // The backup has it under the station's own name.

    QRegularExpression names(const QString &number = "*") const;
    QString folderOf(const QString &name) const; // A document that has been moved is opened from there.
};

struct BackupCategory {
    QString name; // "": people have no word for it
    QList<BackupSet> sets;
    bool isOffered = true; // Else it comes back only when all does.
};

namespace basQuillon {

QList<BackupCategory> backupTable(const BackupTarget & = BackupTarget::asSet());

// In a backup that several stations fill, what belongs to one of them has a name of its own.
QString nameOfStation(const QString &file); // "Dic1.dt" is "Dic1-3fa29c01.dt"

QString spokenName(const QString &file); // "MI7.MIT" is 見積書7. Of a further book it is 見積書7(2).
bool isDocument(const QString &file);    // An older pair of files is none.

}
