// A copy of a price list in another folder.
#pragma once

#include "price_folder.h"

namespace Prices {

struct CopyWatcher {
    virtual ~CopyWatcher() = default;
    virtual bool mayCopy(int file, int lastFile) = 0; // before each, from 0; false stops the copy
    virtual bool mayPassOver(const QString &file, int error) = 0;
};

// The folder of a copy, and what it holds while the user is asked. Whoever looks into an empty folder leaves an index
// there that has only its header.
class CopyTarget {
public:
    CopyTarget(const QString &path, PriceQuestions &);

    const PriceFolder &folder() const { return place; }
    int items() const { return index.items.count(); }
    bool holdsPrices() const { return index.damaged || items() > 0; }
    bool isAsSeen(const QByteArray &file) const;

private:
    PriceFolder place;
    QByteArray seen;
    PriceIndex index;
};

struct Copied {
    // Changed: the target no longer holds what the user knows of. Refused: another station writes there, or none may.
    // Neither has touched anything.
    enum State { Whole, Stopped, Failed, Changed, Refused } state;
    int error = 0;       // the last one
    QString former = {}; // the folder that keeps the replaced list
};

// The index comes last, so that a copy which ends half-way has no item that opens a missing or a foreign list. A list
// that was there is kept, and comes back unless the copy is whole.
Copied CopyListFiles(const PriceFolder &, const CopyTarget &, CopyWatcher &);
void removePriceFiles(const PriceFolder &);

}
