// The backup in its folder or on its server. Beside the files lies a list of them, each as it was here when it was
// copied: so what is missing is found by comparing, whoever has changed it and however often a backup has failed. The
// list also says whose backup it is, since a second office may have begun as a copy of the first. Of each document it
// keeps one earlier state, too: a mistake is often noticed only when the backup has it already.
#pragma once

#include "shell/core/hook.h"
#include "shell/files/backup_target.h"

#include <functional>
#include <memory>
#include <optional>
#include <QDateTime>
#include <QHash>
#include <QMap>
#include <QStringList>

class Transfer;

// What only the rooms above know.
inline Hook<bool(const QByteArray &file)> isReadableDocument; // Half a document is none.
inline Hook<QStringList()> lockedDocuments;                   // by their members, such as "MI7"

class BackupStore {
public:
    struct State {
        qint64 size = 0;
        qint64 time = 0;
        QString content = {}; // a short sign of it, for files of one size and time that may change places
    };
    struct Source {
        QString path;
        QString name; // It is called so in the backup.
        State state;
        bool isWork = true; // Else it goes along with the rest, but is no reason to ask.
    };
    using Sources = QMap<QString, Source>;                   // by their names in capitals
    using IsGone = std::function<bool(const QString &name)>; // It is no longer among the data.

    // What the target lacks. A folder tells by itself, since its disk may have been emptied or replaced by another one.
    // A server, or a disk that is away, is not asked: what the last backup has noted here counts.
    static Sources missingSinceLast(const BackupTarget &, const Sources &);
    // What none of the stations' last backups has; nothing when there is no such backup.
    static std::optional<Sources> missingEverywhere(const Sources &);
    static void giveUp(); // This station has no target any more.

    explicit BackupStore(const BackupTarget & = BackupTarget::asSet());
    ~BackupStore();

    // After false, failure() says why.
    bool open();
    bool begin(const IsGone &); // From here on the backup is this data folder's.
    bool put(const Source &);
    bool get(const QString &name, const QString &path);
    bool finish(const IsGone &);
    QStringList unreadable() const { return leftOut; } // In place of these documents the backup kept what it had.
    QString failure() const { return reason; }
    bool isLost() const; // After a failure: no further file would get there.

    void cancel(); // Whatever waits for the server answers false at once, and so does all that follows.
    bool isCancelled() const { return cancelled; }

    bool isOfOthers() const;
    bool wasEmptied() const; // Nothing is left there of what this station has copied. Its disk may not be connected.
    void takeOver();
    void forget(); // Everything is missing then.
    Sources missing(const Sources &) const;

    QStringList names() const { return found.values(); }
    static QString earlierName(const QString &document); // what it was at the end of an earlier day
    QDateTime savedAt(const QString &name) const;        // A server does not know it of what an older version copied.
    bool wasDeleted(const QString &name) const;          // It was no longer among the data at the last complete backup.
    bool isWhole(const QString &name, qint64 size) const;
    // The office's members when the file was copied, by their numbers. Nobody: it is not known who they were.
    QMap<int, QString> membersOf(const QString &name) const;

private:
    struct List {
        QString mark; // Each backup has a new one, and its data folder keeps them all.
        QMap<int, QString> members;
        QHash<QString, State> files;
        static List from(const QByteArray &);
        QByteArray text() const;
        Sources missing(const Sources &) const;
    };
    bool attempt(const std::function<void()> &);
    void ask(const std::function<void(Transfer &)> &);
    void look();
    QByteArray contentThere(const QString &name);
    bool wouldSpoil(const Source &, const QString &there);
    void replace(const Source &, const QString &there);
    bool hasEarlierDay(const Source &) const;
    void keepList();

    QString address;                // as it is set
    QString folder;                 // On a server it counts from where the account begins.
    std::unique_ptr<Transfer> line; // There is none to a folder.
    QMap<QString, QString> found;   // the names there, by the same in capitals
    List list;
    QStringList leftOut;
    QString reason;
    int error = 0;
    double listKept = 0;
    bool cancelled = false;
};
