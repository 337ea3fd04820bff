// ﾃﾞｨｽｸ転写: brings all documents of a list on another disk to the end of a book, each under a new number.
#pragma once

#include "progress.h"
#include "transfer_record.h"

#include "lists/book/book.h"

struct TransferSource {
    BookPlace place;
    bool isOlderDisk = false; // Its pairs lie in the root, and its list cannot be read.

    // None: the drive holds no data of ours in any of the known layouts.
    static std::optional<TransferSource> on(const QString &drive, DocumentKind, int book);
};

class DiskTransfer {
public:
    DiskTransfer(TransferSource, Book &destination, Book::Charts);

    enum class Ending { Failed, Completed, Empty, Stopped, Full, Damaged, OldFolderAway };
    enum class Begin { AtTheFirst, WhereItStopped };
    bool hasStopped(const TransferRecord &) const; // an earlier transfer from this source
    Ending run(TransferRecord &, Begin, const ListProgress &);

    const QList<int> &leftBehind() const { return failures; } // by their numbers on the other disk
    const QString &current() const { return currentBase; }

private:
    struct Document {
        int number;
        DocumentFiles files;
    };
    QList<Document> listed() const;
    QList<Document> onOlderDisk() const;
    bool hasCome(const Document &, const TransferRecord::Step &last) const;
    ListOutcome bring(const Document &, TransferRecord &);
    void copyCover(const QString &from, const QString &to, FileMoves &) const;
    void copyFiles(const Document &, int number, const Shelf &, FileMoves &) const;

    const TransferSource source;
    Book &book;
    const Book::Charts charts;
    QMap<int, QString> membersThere; // their names by their numbers
    QList<int> failures;
    QString currentBase;
};
