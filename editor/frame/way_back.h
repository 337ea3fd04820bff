// Where a closing document leads back to: the ledger or the list of references from which it was opened.
#pragma once

#include "editor/outward/ledger_import.h"

class WayBack {
public:
    WayBack(EstimateWindow &, const LedgerImport &);

    QString hint() const;
    void go();

private:
    std::shared_ptr<Form> ledgerEstimates() const; // the father, or the father of the list
    void EstListWrite(LedgerEstimates &);

    EstimateWindow &window;
    const LedgerImport &imports;
};
