// The document window that the price list serves. It is asked at the moment of use, since its sheets come and go.
#pragma once

#include "document/data/clsEstData.h"
#include "document/peers/document_window.h"

namespace Prices {

class Father {
public:
    Ref<Form> form;

    DocumentWindow *window() const;  // null: it is gone, or holds no document
    const clsEstData *sheet() const; // null: also while its cover is current
    QString MidleName() const;       // its title, empty where it has none
    QString person() const;          // who changes prices
    int part() const;                // The current panel shows this one of it.
    int preferredLine() const;       // It takes this one of the list's prices, from 0.
    void prefer(int line);
    bool EstLock() const;
    // The breakdown of an old document takes nothing but items.
    bool showsOldBreakdown() const { return sheet() && sheet()->isOldBreakdown(); }
};

}
