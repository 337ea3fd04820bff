#include "descent.h"

#include "document/data/empty_sheets.h"
#include "document/data/part_table.h"
#include "editor/rules/sub_items.h"

Descent::Descent(const EstimateParts &parts) : EstimateParts(parts)
{
    window.menus.mnuDown.on.click = window.menus.mnuPopdown.on.click = {this, &Descent::mnuDown_Click};
    window.mdiDetail.on.mdiClose = {this, &Descent::mdiDetail_Close};
    window.mdiFace.on.mdiClose = [this] { mdiDetail_Close(coverPanel); };
    window.menus.mnuClose.on.click = [this] { mdiDetail_Close(panels.current()); };
}

std::optional<Descent::Below> Descent::below(int id, int part, int line)
{
    clsEstData &sheet = cEst.estm(id);
    line = std::min(line, sheet.numEnd() + 1);
    if (sheet.isPartHead() && (line > sheet.numEnd() || isBlankPart(cEst, id, line))) {
        notices.lastWord("先に、部位の名称を入れます");
        return {};
    }
    if (!mayEnter(sheet, line))
        return {};
    if (line > sheet.numEnd() && !panels.appendLine(id))
        return {};

    const bool exists = sheet.hasSheetBelow(line);
    const int son = exists ? cEst.LinePush(id, line) : cEst.ItemPush(id, line);
    panels.lineChanged(id, line);
    if (son < 0) {
        notices.refuse(exists ? "データに異常があります" : "これ以上下位項は作ることはできません");
        return {};
    }
    const Below found{son, sheet.isPartHead() ? line : part};
    if (const int item = cEst.tree.TreeLookup(found.sheet, found.part); item > 0)
        cEst.tree.expand(item);
    return found;
}

std::optional<Descent::Below> Descent::loadedBelow(int id, int part, int line)
{
    const clsEstData &sheet = cEst.estm(id);
    const int son = sheet.son(line) > 0 ? cEst.LinePush(id, line) : -1;
    return son > 0 ? std::optional(Below{son, sheet.isPartHead() ? line : part}) : std::nullopt;
}

bool Descent::leadsBelow(const clsEstData &sheet, int line) const
{
    const bool mayBeMade = !protection.isProtected() && !isApproved(cEst.cover.permits);
    return (sheet.hasSheetBelow(line) || mayBeMade) && !SubItems::refusal(sheet, line);
}

bool Descent::mayEnter(clsEstData &sheet, int line)
{
    if (!SubItems::refusalByKind(sheet, line) && !sheet.hasSheetBelow(line) && protection.Protect())
        return false;
    const auto refusal = SubItems::refusal(sheet, line);
    if (refusal)
        notices.refuse(*refusal);
    return !refusal;
}

void Descent::goDown(Into into)
{
    const auto found = below(panels.view().nephew, panels.view().Bpos, panels.line());
    if (found)
        present(*found, into == Into::SamePanel && panels.current() > 0 ? panels.current() : panels.DetailOpen());
}

void Descent::present(const Below &wanted, int panel)
{
    if (const int already = panels.showing(wanted.sheet, wanted.part); already >= 0)
        return panels.makeCurrent(already);
    if (panel != panels.current() && panels.isOnSheet() && cEst.flags.ColFix)
        cEst.Ewn(panel).mds = cEst.layout.madoScale;
    panels.show(panel, wanted.sheet, wanted.part);
    panels.makeCurrent(panel);
}

void Descent::mnuDown_Click()
{
    if (panels.isOnSheet() && panels.sheet().mLebel() + 1 < cEst.flags.EstDepth)
        runner.run({.name = "mnuDown_Click", .changes = false, .right = std::nullopt},
                   [this] { goDown(Into::SamePanel); });
}

void Descent::mdiDetail_Close(int panel)
{
    runner.run({.name = "mdiDetail_Close", .changes = false, .right = std::nullopt}, [&] {
        const int shown = cEst.Ewn(panel).nephew;
        panels.close(panel);
        if (shown > 0)
            dropIfEmpty(shown);
    });
}

// Going down only to look leaves nothing behind.
void Descent::dropIfEmpty(int id)
{
    const clsEstData &sheet = cEst.estm(id), &parent = cEst.estm(sheet.Mother);
    if (protection.isProtected() || sheet.isBelowPartHead() || isInUse(sheet) ||
        !isEmptyBelow(parent, sheet.hNum(sheet.mLebel())))
        return;
    cEst.unlink(id);
    panels.sheetChanged(parent.id);
}
