// 索引再編成: builds a book's list anew from its documents. Nothing is held while the covers are read; at the end the
// result is merged with what other stations have done meanwhile.
#pragma once

#include "progress.h"

#include "lists/book/book.h"

#include <QSet>

class Reorganisation {
public:
    struct Plan {
        int start = 1;
        bool keepsAbsent = false; // Entries stay whose documents are on another disk, or lost.
        QSet<int> open;           // The windows of this station hold these, perhaps without a file yet.
        std::function<void(int number, const DocumentFiles &)> repair; // none: only the list is rebuilt
    };
    enum class Ending { Failed, Completed, Stopped, NothingFound, TooMany, OldRangeMoved, OldFolderAway };

    Reorganisation(Book &, const Station &, Plan);
    Ending run(const ListProgress &); // Unless it is completed, the list stays as it was.

private:
    using Entries = std::map<int, PickEntry>;

    void separateNumbers(int oldLastAtStart);
    bool walk(const Shelf &, const ListProgress &);
    void separateCopies(const Shelf &) const;
    std::optional<PickEntry> entryFor(int number, const DocumentFiles &) const;
    void lookAgain(const Entries &present, const Shelf &);
    Entries merged(const Entries &present) const;
    Ending finish(const PickHeader &atStart);
    static Entries entriesOf(const ListImage &);

    Book &book;
    const Station who;
    const Plan plan;

    Entries before;
    Entries found;
    int OldLast = 0;
};
