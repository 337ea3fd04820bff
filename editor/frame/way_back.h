// Where a closing document leads back to: the ledger or the list of references from which it was opened.
#pragma once

#include "editor/outward/ledger_import.h"

class WayBack {
public:
    WayBack(EstimateWindow &, const LedgerImport &);

    QString hint() const;
    void EstListWrite(); // the document's row in the ledger
    void go();

private:
    std::shared_ptr<Form> ledgerEstimates() const; // the father, or the father of the list

    EstimateWindow &window;
    const LedgerImport &imports;
};
