// The small panel with the document's total and those of the levels above the sheet that the user works on.
//
// The window's own class for it derives from this one, knows its corner and answers its button.
#pragma once

#include "controls/mdi/MDIchild.h"
#include "platform/controls/figures.h"
#include "platform/grid/grid.h"
#include "shell/core/document_kind.h"

class clsEstData;
class StoredEstimate;
struct clsEstMdi;

class TotalsPanel {
public:
    struct Controls {
        MDIchild &mdiAmount;
        Grid &amount;
        Line &linInter; // The sums below this rule in the grid are not carried on.
    };
    TotalsPanel(StoredEstimate &, const Controls &);
    virtual ~TotalsPanel() = default;

    DocumentKind wk = DocumentKind::Estimate;

    void AmountFormat(int panel);             // Call it when another sheet or display has been chosen.
    void AmountDisp(int panel);               // Call it when amounts have changed.
    virtual void AmountMove() { fitFrame(); } // The panel or the window has a new size.

protected:
    void fitFrame(); // to the grid, as far as the window has room

private:
    struct Shown;
    bool shows(int panel) const;
    void fill(Shown &);
    void fit(Shown &);
    double columnsWidth() const;
    QString label(const Shown &, int level) const;

    StoredEstimate &document;
    const Controls controls;
};
