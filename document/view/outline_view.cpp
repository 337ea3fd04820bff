#include "outline_view.h"

#include "document/data/clsEstimate.h"
#include "platform/controls/outline_filling.h"

void OutlineView::fill()
{
    EstTree.clear();
    inserted(0, document.tree.count());
}

void OutlineView::inserted(int item, int count)
{
    {
        const OutlineFilling untilAllAreThere;
        for (int i = item; i < item + count; ++i) {
            EstTree.add(" ", i);
            EstTree.setIndent(i, document.tree[i].indent);
        }
        for (int i = item + 1; i < item + count; ++i) // opens only what has items below it
            changed(i);
    }
    if (count > 0)
        changed(item);
    selected(document.tree.ListIndex);
}

void OutlineView::removed(int item, int)
{
    EstTree.remove(item);
    selected(document.tree.ListIndex);
}

void OutlineView::changed(int item)
{
    const clsTree &it = document.tree[item];
    EstTree.setItem(item, document.tree.caption(item));
    EstTree.setExpanded(item, it.expanded);
    EstTree.setPictureType(item, it.opened);
}
