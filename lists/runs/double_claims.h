// Nothing in the files ties the bills of a job together. So whoever makes a further one is told of each that may ask
// for the same money, and of what came too little or too much for those before it. Whoever changes one is told of each
// that goes on from it. He decides.
#pragma once

#include "lists/book/book.h"

namespace DoubleClaims {

QStringList in(const Book &, const ListedCover &bill); // a line for each: "7番 山田邸改修　1,200,000円"
QString doubt(const QStringList &claims);              // The question follows.

// The bill with that number ends there by now. Those that went on from its former ends, where no other bill ends, are
// to go on from it.
QList<Book::Account> following(const Book &, const ListedCover &bill, int number, const QList<Money> &formerEnds,
                               Money end);
// The bill has come back, and others have taken its place in the job. One that came alone goes on from where the one
// before it ends by now.
QList<Book::Account> displaced(const Book &, const ListedCover &bill, const PickEntry &, bool isAlone);

// When the bill goes, what it had taken along and what came for it go back there.
std::optional<Book::Account> formerOf(const Book &, const ListedCover &bill, int number);
// What one took along stands in the former one as well, since either has come back as it was before: a line for each.
// For a bill that has come back alone only its customer's are read.
QStringList countedTwice(const Book &, const std::optional<ListedCover> &bill);

// Something has come for these since they went out, but not what they ask for. What is missing belongs to the job: that
// of the bill with the given number, or one that may be the same. What came too much is the customer's, and
// stands behind.
QList<Book::Account> unsettled(const Book &, const ListedCover &bill, int former);

// The job's earlier bills for which not all has come, and each as if it had. That number is the bill's own.
QList<Book::Account> openBefore(const Book &, const ListedCover &bill, int number);

// What was noted on the bill with that number may have been paid too much for these, and then it leaves them.
QList<Book::Account> creditsIn(const Book &, const ListedCover &bill, int number, Money noted);

}
