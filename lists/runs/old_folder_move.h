// Moves the boundary up to which a book's documents lie in its old folder, and the documents with it. The boundary
// follows each single document, so the move may end at any point.
#pragma once

#include "progress.h"

#include "lists/book/book.h"

#include <QSet>

class OldFolderMove {
public:
    OldFolderMove(Book &, const Station &, QSet<int> openInWindows);

    struct Ending {
        ListOutcome outcome = ListOutcome::Failed;
        int number = 0; // of the document that was locked or could not be moved
        bool isStopped = false;
    };
    Ending run(int last, const ListProgress &);

private:
    int firstInUse(const ListImage &, int above, int upTo) const;
    QString prepareOldFolder(const Shelf &);

    Book &book;
    const Station who;
    const QSet<int> open;
};
