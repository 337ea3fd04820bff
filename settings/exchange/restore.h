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
    // What became of it, in people's words.
    struct Outcome {
        QStringList failed;            // These could not come back, or this is why nothing could.
        QStringList refused;           // Nobody may replace these documents who may not change them.
        QStringList moved;             // These found another document under their number.
        QStringList replaced;          // What these documents held can be brought back, too.
        int unapproved = 0;            // So many documents have lost the stamps that the backup has.
        QMap<QString, QDateTime> same; // These files were already as the backup has them, and when they were saved.
        bool hasChanged = false;
        bool hasDocuments = false; // Some came back, and the lists do not know them yet.
        bool noneIsWanted = false; // None of the contents that were offered.

        bool leftAll() const // There was something, and it is as before.
        {
            return !hasChanged && (noneIsWanted || !(same.keys() + moved + refused).isEmpty());
        }
    };

    static QStringList categories();

    Restore();
    ~Restore();
    void look(); // Finds out what the backup has.
    bool isOfOthers() const { return backup.isOfOthers(); }

    // Without categories everything is meant, without a number all files of them.
    void choose(const QStringList &categories, const QString &number = {});
    QStringList files() const;            // The backup has these of them.
    bool has(const QString &title) const; // "MI7" is among the chosen.
    QStringList deletedSince() const;     // These were no longer among the data at the last backup.
    // The backup lacks what was written in these documents since, and their approvals. It is empty with a typed number,
    // whose contents are asked about one by one.
    QStringList changedSince();
    void leaveOut(const QStringList &files);

    Outcome run();
    void cancel() { backup.cancel(); }
    bool isCancelled() const { return backup.isCancelled(); }
    bool hasBackup() const { return whyEmpty.isEmpty() && !backup.isLost(); } // False, too, after it was cancelled.

private:
    struct Content { // of one document
        QString path;
        QDateTime saved;
        QString name;
        Money amount, paid;
        bool isApproved = false;
    };

    QStringList matching(const BackupSet &) const;
    bool lacks(const BackupCategory &) const;
    bool findHere(const BackupCategory &);
    bool bring(const BackupCategory &);
    bool bringOf(const BackupSet &, const QString &name);
    bool bringMeant(const QString &name, const QString &current);
    QStringList wantedPrices(const BackupSet &);
    void noteFailure(const QString &name);
    bool uncoverPair(const QString &cover, const QString &folder);
    bool mayReplaceLedger(const QString &name) const;
    bool bringFile(const QString &name, const QString &current, const QString &source = {});
    bool bringWords(const BackupSet &, const QString &name);
    bool replace(const QString &name, const QString &current, const QString &fetched);
    bool isProtected(const QString &document);
    bool bringElsewhere(const QString &name, const QString &fetched, const QString &folder);
    QHash<QUuid, QString> &filesLike(const QString &pattern);
    QHash<QUuid, QString> &present(const QString &prefix) { return filesLike(prefix + "*.mit"); }
    void noteOldCopy(const QString &document);
    bool isMeant(const QString &name, const QString &target) const;
    bool noteMove(const QString &text, const QString &name, const QString &now);
    QByteArray withDueStamps(const QString &name, QByteArray document) const;
    bool isWhole(const QString &name, const QString &fetched) const;
    QString wantedContent(const QString &name, const QString &current, const QString &fetched);
    QList<Content> contentsOf(const QString &name, const QString &current, const QString &fetched);
    QString fetchEarlier(const QString &name, const QString &document);

    BackupStore backup;
    QString whyEmpty; // Then there is no backup.
    QStringList names;
    QString wanted;
    QList<BackupCategory> chosen;
    QMap<QString, QStringList> here;                 // files of the documents that have, or had, the typed number
    bool isAnswered = false;                         // Which of them is meant has been said, or that it is none.
    QStringList locked;                              // documents, such as "MI7"
    QHash<QString, QHash<QUuid, QString>> documents; // files by what tells their documents apart, for each pattern
    Outcome outcome;
};
