// The totals panel in its corner of the window.
#pragma once

#include "document/view/totals_panel.h"
#include "editor/window/notices.h"

class Totals : public TotalsPanel {
public:
    Totals(EstimateWindow &, Notices &);

    void open(); // as the document's layout says
    void keepPlace();
    void AmountMove() override;

private:
    enum Corner { Free, TopRight, BottomRight, BottomLeft, TopLeft };

    Twips besideTitleButtons(Twips usual);
    void mnuAmountDisp_Click();
    void mnuAmountPos_Click(int corner);
    void mdiAmount_Resize();

    EstimateWindow &window;
    Layout &layout;
};
