// ﾃﾞｨｽｸ転写: brings all documents of a list on another disk to the end of a book, each under a new number.
#pragma once

#include "progress.h"

#include "lists/book/book.h"

#include <QMap>

#include <algorithm>

struct TransferSource {
    BookPlace place;
    bool isOlderDisk = false;     // Its pairs lie in the root, and its list cannot be read.
    QMap<int, QString> members{}; // If the office itself has worked there, their stamps come along.

    // None: the drive holds no data of ours in any of the known layouts.
    static std::optional<TransferSource> on(const QString &drive, DocumentKind, int book);
};

class DiskTransfer {
public:
    DiskTransfer(TransferSource, Book &destination, Book::Charts);

    enum class Ending { Failed, Completed, Empty, Stopped, Full, Damaged, OldFolderAway };
    enum class Choice { New, All };
    // First it looks which documents have come before, as from a transfer that was cut short. All means these again.
    Ending look(const ListProgress &);
    int count() const { return int(documents.size()); }
    int known() const { return int(std::ranges::count(documents, Document::Known, &Document::state)); }
    Ending run(Choice, const ListProgress &);

    const QList<int> &leftBehind() const { return failures; } // by their numbers on the other disk
    const QList<int> &changed() const { return newer; }       // The former state of these stands in the book, too.
    const QString &current() const { return currentBase; }

private:
    struct Document {
        enum State { New, Known, Changed };
        int number;
        DocumentFiles files;
        State state = New;
    };
    QList<Document> listed() const;
    QList<Document> onOlderDisk() const;
    QUuid arrivalOf(const QByteArray &file) const;
    ListOutcome bring(const Document &);
    void copyCover(const QString &from, const QString &to, FileMoves &) const;
    void copyFiles(const Document &, int number, const Shelf &, FileMoves &) const;

    const TransferSource source;
    Book &book;
    const Book::Charts charts;
    QList<Document> documents;
    Choice choice = Choice::New;
    QList<int> failures, newer;
    QString currentBase;
};

// While documents come from another disk, the station holds this file beside the list open. So others can tell a
// transfer that runs from one whose station has died.
class TransferRecord {
public:
    explicit TransferRecord(const BookPlace &destination); // Err::Locked: another station is bringing documents in.
    ~TransferRecord();
    Q_DISABLE_COPY_MOVE(TransferRecord)

    static bool isInUse(const BookPlace &destination);

private:
    File file;
};
