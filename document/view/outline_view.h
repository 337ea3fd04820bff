// The document's item tree in the outline beside its panels, item for item.
#pragma once

#include "document/data/window.h"
#include "platform/controls/outline.h"

class clsEstimate;

class OutlineView : public TreeRows {
public:
    OutlineView(clsEstimate &shown, Outline &tree) : document(shown), EstTree(tree) {}

    void fill(); // Call it when another document has been opened.

    void inserted(int item, int count) override;
    void removed(int item, int count) override;
    void changed(int item) override;
    void selected(int item) override { EstTree.setListIndex(item); }

private:
    clsEstimate &document;
    Outline &EstTree;
};
