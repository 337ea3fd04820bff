#include "tree_panel.h"

TreePanel::TreePanel(const EstimateParts &parts, Descent &down, JumpPanel &jump)
    : OutlineView(parts.cEst, parts.window.EstTree), EstimateParts(parts), tree(parts.cEst.tree), descent(down)
{
    cEst.rows = this;
    Outline &outline = window.EstTree;
    outline.takesNoFocus = true;
    outline.on.click = {this, &TreePanel::EstTree_Click};
    outline.on.pictureClick = [this](int item) { toggle(item); };
    outline.on.dblClick = [this] { toggle(window.EstTree.listIndex()); };
    jump.openOnRightButton(outline);
}

void TreePanel::EstTree_Click()
{
    const int item = std::max(window.EstTree.listIndex(), 0);
    runner.run({.name = "EstTree_Click", .changes = false, .right = std::nullopt}, [&] {
        if (item >= tree.count())
            return;
        const int current = panels.current();
        const int beside = current == coverPanel ? panels.DetailOpen() : std::min(1, cEst.MaxDetail);
        if (const auto found = sheetOf(item))
            descent.present(*found, item == 0 ? 0 : current > 0 ? current : beside);
    });
    selected(tree.ListIndex);
}

std::optional<Descent::Below> TreePanel::sheetOf(int item)
{
    if (item == 0)
        return Descent::Below{0, 0};
    const auto above = sheetOf(tree.parent(item));
    if (!above)
        return {};
    const int line = tree[item].num;
    const auto loaded = descent.loadedBelow(above->sheet, above->part, line);
    return loaded ? loaded : descent.below(above->sheet, above->part, line);
}

// No command: those let the tree follow the current sheet, which would open again what has just been closed.
void TreePanel::toggle(int item)
{
    const auto hold = cEst.WaitForSaving();
    if (!hold)
        return cEst.messages->tell("保存ができないので移動できません", "移動", Messages::Critical);
    if (item < 1 || item >= tree.count())
        return;
    if (tree[item].expanded)
        tree.collapse(item);
    else
        tree.expand(item);
}
