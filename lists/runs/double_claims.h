// Nothing in the files ties the bills of a job together. So whoever makes a further one is told of each that may ask
// for the same money, and whoever changes one of each that goes on from it. He decides.
#pragma once

#include "lists/book/book.h"

namespace DoubleClaims {

QStringList in(const Book &, const ListedCover &bill); // a line for each: "7番 山田邸改修　1,200,000円"

// Those that begin where the bill has ended before, and where no bill ends any more.
QStringList leftBehind(const Book &, const ListedCover &bill, QList<Money> formerEnds);

}
