// The road from a list's entry to the document in its window.
#pragma once

#include "arrangement.h"
#include "list_entry.h"

#include "editor/moving/tree_panel.h"
#include "editor/outward/ledger_import.h"

class Opening {
public:
    struct Parts {
        Notices &notices;
        Totals &totals;
        DetailPanels &panels;
        CoverPanel &cover;
        Editors &editors;
        TreePanel &tree;
        LedgerImport &imports;
        Arrangement &arrangement;
        ListEntry &entry;
    };
    Opening(EstimateWindow &, const Parts &);

    [[nodiscard]] bool Form_Set(const DocumentToOpen &, Showing view);
    [[nodiscard]] News catchUp();

private:
    void readAgain(); // What was not saved is gone.
    void adopt(const DocumentToOpen &);
    void beginDocument();
    bool hasOwnWork() const;
    void goTo(const clsEstMdi &, const std::vector<int> &lines);
    void offerLeftCopies();
    void loadSettings();
    void beginCover();
    void readCover();
    void readLayout();
    void stepAside();
    void readItems();
    void settleWidths();
    void showItems();
    void greet(Showing view);

    EstimateWindow &window;
    StoredEstimate &cEst;
    const Parts parts;
};
