// The document window that the price list serves. It is asked at the moment of use, since its sheets come and go.
#pragma once

#include "document/data/clsEstData.h"
#include "document/peers/document_window.h"
#include "document/view/sheet_table.h"

namespace Prices {

class Father {
public:
    Ref<Form> form;

    DocumentWindow *window() const;  // null: it is gone, or holds no document
    const clsEstData *sheet() const; // null: also while its cover is current
    QString MidleName() const;       // its title, empty where it has none
    ShownPart shownPart() const;     // Below a part head, prices are those of the part in the current panel.
    bool EstLock() const;
    bool showsOldBreakdown() const; // The breakdown of an old document takes nothing but items.
};

}
