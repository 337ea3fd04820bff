// Brings files back from the backup, where they lie side by side, each into its own folder of the data in use.
// A current file is only ever replaced by a whole one, and what it held stays beside it.
#pragma once

#include "shell/files/backup_table.h"
#include "shell/network/backup_store.h"

#include "platform/values/money.h"

#include <QDateTime>
#include <QHash>
#include <QMap>
#include <QStringList>
#include <QUuid>

class Restore {
public:
    static QStringList categories();

    Restore();
    ~Restore();
    void look(); // for what the backup has that is set up

    // Without categories everything is meant, without a number all files of them.
    void choose(const QStringList &categories, const QString &number = {});
    QStringList files() const;            // what the backup has of them
    bool has(const QString &title) const; // "MI7" is among the chosen.
    QStringList deletedSince() const;     // These were no longer among the data at the last backup.
    // The backup lacks what was written in these documents since, and their approvals. It is empty with a typed number,
    // whose contents are asked about one by one.
    QStringList changedSince() const;
    void leaveOut(const QStringList &files);

    void run();
    void cancel() { backup.cancel(); }
    bool isCancelled() const { return backup.isCancelled(); }
    bool hasBackup() const { return !names.isEmpty() && !backup.isLost(); } // False, too, after it was cancelled.
    QStringList whatFailed() const { return failures; }
    bool hasDocuments() const { return documentsAreBack; } // Some came back, and the lists do not know them yet.
    QStringList whatMoved() const { return moved; }        // These found another document under their number.
    bool hasChangedNothing() const
    {
        return !somethingIsBack && (noneIsWanted || !(unchanged.keys() + moved).isEmpty());
    }
    QStringList whatWasReplaced() const { return replaced; } // What these documents held can be brought back, too.
    QStringList whatWasTheSame() const { return unchanged.keys(); } // These files were already as the backup has them.

    QDateTime savedAt(const QString &file) const { return backup.savedAt(unchanged[file]); }

private:
    struct Content { // of one document
        QString path;
        QDateTime saved;
        QString name;
        Money amount;
    };

    QStringList matching(const BackupSet &) const;
    bool lacks(const BackupCategory &) const;
    bool findDeleted(const BackupCategory &);
    bool fetch(const QString &name, const QString &path);
    void bring(const BackupCategory &);
    bool bringOf(const BackupSet &, const QString &name);
    void noteFailure(const QString &name);
    bool uncoverPair(const QString &cover, const QString &folder);
    bool mayReplaceLedger(const QString &name) const;
    bool bringFile(const QString &name, const QString &folder);
    bool bringWords(const BackupSet &, const QString &name);
    bool replace(const QString &name, const QString &current, const QString &fetched);
    bool bringElsewhere(const QString &name, const QString &fetched, const QString &folder);
    QHash<QUuid, QString> &present(const QString &prefix, const QString &folder);
    bool isMeant(const QString &name, const QString &target) const;
    bool noteMove(const QString &text, const QString &name, const QString &now);
    bool hasOwnStamps(const QString &name, const QString &fetched) const;
    bool isWhole(const QString &name, const QString &fetched) const;
    QString wantedContent(const QString &name, const QString &current, const QString &fetched);
    QList<Content> contentsOf(const QString &name, const QString &current, const QString &fetched);
    QString fetchEarlier(const QString &name, const QString &document);

    BackupStore backup;
    QStringList names;
    QString wanted;
    QList<BackupCategory> chosen;
    QStringList failures, moved, replaced;
    QMap<QString, QString> unchanged;   // their names in the backup
    QMap<QString, QString> deletedHere; // files that no backup has, by the names they would have in it
    bool documentsAreBack = false, somethingIsBack = false, noneIsWanted = false;
    QHash<QString, QHash<QUuid, QString>> documents; // their files by what tells them apart, for each book asked about
};
