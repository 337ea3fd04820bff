// The outline of the document's sheets beside the panels: a click shows a sheet, its picture opens the item.
#pragma once

#include "jump_panel.h"

#include "document/view/outline_view.h"

class TreePanel : public OutlineView, private EstimateParts {
public:
    TreePanel(const EstimateParts &, Descent &, JumpPanel &);

private:
    void EstTree_Click();
    void toggle(int item);
    std::optional<Descent::Below> sheetOf(int item);

    ItemTree &tree;
    Descent &descent;
};
