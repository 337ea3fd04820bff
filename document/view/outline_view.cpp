#include "outline_view.h"

#include "document/data/clsEstimate.h"

void OutlineView::fill()
{
    EstTree.clear();
    inserted(0, document.tree.count());
}

void OutlineView::inserted(int item, int count)
{
    for (int i = item; i < item + count; ++i) {
        EstTree.add(document.tree.caption(i), i);
        EstTree.setIndent(i, document.tree[i].indent);
    }
    for (int i = item; i < item + count; ++i) // opens only what has items below it
        changed(i);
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
