// What belongs to an office's data: which files there are, where they lie, and what people call them. The backup takes
// them from there, and a restore brings them back.
#pragma once

#include "backup_target.h"

#include <QList>
#include <QRegularExpression>
#include <QStringList>

struct BackupSet {
    enum Kind {  // What a restore does to what is there by now
        Plain,   // It is replaced.
        Covers,  // Each belongs to an older pair, whose details have come before it.
        Ledger,  // One file holds all records, so the user is asked first.
        Records, // Each file has a record in the ledger, which comes along when only one is wanted.
        List,    // It may name documents whose files lie elsewhere, and comes back only where there is none.
        Words,   // Those of others are added to what is there.
        Prices,  // All of them belong together, and whoever takes those of others is asked first.
    };
    QString pattern;  // "%" stands for the number.
    QStringList from; // Of two files with one name the later is backed up. Without a folder none is.
    QString to;       // Here comes back what lies in none of them any more.
    Kind kind;
    // Several stations may fill one backup. What belongs to one of them has its mark there: nameOfStation.
    enum Owner { Office, Station };
    Owner owner = Office;

    QRegularExpression names(const QString &number = "*") const;  // among the data
    QRegularExpression copies(const QString &number = "*") const; // in the backup
    // Whoever has none of his own there may want those of another station, or of the time when all had one.
    QRegularExpression copiesOfAnybody(const QString &number = "*") const;
    QString folderOf(const QString &name) const; // A document that has been moved is opened from there.
};

struct BackupCategory {
    QString name; // It is empty where people have no word for it.
    QList<BackupSet> sets;
    bool isOffered = true; // Else it comes back only when all does.
};

namespace basQuillon {

QList<BackupCategory> backupTable(const BackupTarget & = BackupTarget::asSet());

QString nameOfStation(const QString &file); // "Dic1.dt" is "Dic1-3fa29c01.dt".
QString withoutStation(const QString &copy);

QString spokenName(const QString &file); // "MI7.MIT" is 見積書7. Of a further book it is 見積書7(青空建設).
bool isDocument(const QString &file);    // An older pair of files is none.

}
