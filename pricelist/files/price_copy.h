// A copy of a price list in another folder.
#pragma once

#include "price_folder.h"

namespace Prices {

struct CopyWatcher {
    virtual ~CopyWatcher() = default;
    virtual bool mayCopy(int file, int lastFile) = 0; // before each, from 0; false stops the copy
    virtual bool mayPassOver(const QString &file, int error) = 0;
};

struct Copied {
    enum { Whole, Stopped, Failed } state;
    int error = 0; // the last one
};

// The index comes last, so that a copy which ends half-way has no item that opens a missing or a foreign list.
Copied CopyListFiles(const PriceFolder &, const QString &target, CopyWatcher &);
void removePriceFiles(const PriceFolder &);

}
