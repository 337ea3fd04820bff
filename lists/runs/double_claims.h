// Nothing in the files ties the bills of a job together. So whoever makes a further one is told of each that may ask
// for the same money, and of what came too little or too much for those before it. Whoever changes one is told of each
// that goes on from it. He decides.
#pragma once

#include "lists/book/book.h"

namespace DoubleClaims {

QStringList in(const Book &, const ListedCover &bill); // a line for each: "7番 山田邸改修　1,200,000円"

struct Relative {
    PickEntry entry;
    QString name; // "7番 山田邸改修"
    ListedCover cover;
};

// Those that begin where the bill has ended before, and where no bill ends any more.
QList<Relative> leftBehind(const Book &, const ListedCover &bill, QList<Money> formerEnds);

// Something has come for these since they went out, but not what they ask for. What is missing belongs to the job: that
// of the bill with the given number, or one that may be the same. What came too much is the customer's, and
// stands behind.
QList<Relative> unsettled(const Book &, const ListedCover &bill, int former);

}
