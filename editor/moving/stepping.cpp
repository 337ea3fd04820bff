#include "stepping.h"

#include "document/data/part_table.h"
#include "document/view/rows.h"
#include "document/view/shown_name.h"
#include "editor/rules/sub_items.h"

Stepping::Stepping(const EstimateParts &parts, Descent &down) : EstimateParts(parts), descent(down)
{
    EstimateMenus &menus = window.menus;
    const auto stepTo = [this](const char *name, Item item) {
        return [this, name, item] {
            runner.run({.name = name, .changes = false, .right = std::nullopt}, [&] { goItem(item); });
        };
    };
    menus.mnuTop.on.click = stepTo("mnuTop_Click", Item::First);
    menus.mnuBefore.on.click = stepTo("mnuBefore_Click", Item::Previous);
    menus.mnuNext.on.click = stepTo("mnuNext_Click", Item::Next);
    menus.mnuEnd.on.click = stepTo("mnuEnd_Click", Item::Last);
    menus.mnuUP.on.click = menus.mnuPopUp.on.click = [this] {
        runner.run({.name = "mnuUp_Click", .changes = false, .right = std::nullopt}, [this] {
            const int from = panels.view().nephew;
            goUp();
            if (panels.view().nephew != from)
                notices.lastWord("上位項に戻りました");
        });
    };
    menus.mnuPrePos.on.click = [this] {
        runner.run({.name = "mnuPrePos_Click", .changes = false, .right = std::nullopt}, [this] { goBack(); });
    };
    menus.mnuItem.on.click = [this] {
        runner.run({.name = "mnuItem_Click", .changes = false, .right = std::nullopt}, [this] { goItemSheet(); });
    };
    menus.mnuArray.on.click = {this, &Stepping::showInPanel};
    menus.mnuReload.on.click = {this, &Stepping::mnuReload_Click};
}

void Stepping::goItemSheet()
{
    descent.present({0, 0}, 0);
    panels.unselect();
}

// The cursor may have left blank lines behind it.
static int lastItem(const clsEstData &sheet)
{
    int line = sheet.numEnd();
    while (line > 1 && sheet.isBlank(line) && !sheet.hasSheetBelow(line))
        --line;
    return line;
}

void Stepping::goItem(Item item)
{
    if (!panels.isOnSheet() || panels.sheet().Mother < 0)
        return;
    const clsEstData &parent = cEst.estm(panels.sheet().Mother);
    const int part = panels.view().Bpos;
    const int line = item == Item::First      ? 1
                     : item == Item::Previous ? panels.ownLine() - 1
                     : item == Item::Next     ? panels.ownLine() + 1
                                              : lastItem(parent);
    if (line < 1)
        return;
    const bool isThere = line <= parent.numEnd();
    if (isThere && !descent.leadsBelow(parent, line)) {
        goUp();
        panels.aim(rowOf(line));
        const QString why = SubItems::refusal(parent, line).value_or(QString()).replace(u'\r', u'。');
        return notices.lastWord(QString("%1行目には下位項がありません").arg(line) + (why.isEmpty() ? "" : "。" + why));
    }
    const auto found = descent.below(parent.id, part, line);
    if (!found) {
        goUp();
        return panels.aim(rowOf(parent.isPartHead() ? line : std::min(line, parent.numEnd())));
    }
    descent.present(*found, panels.current());
    notices.lastWord(QString("「%1」の明細書に移りました").arg(shownName(parent, line, Side::Estimate).trimmed()));
    if (const int above = panels.showing(parent.id, part); above >= 0)
        window.DB[above].select(rowOf(line), 1, rowOf(line), 1);
}

void Stepping::goUp()
{
    if (!panels.isOnSheet() || panels.sheet().Mother < 0)
        return;
    const int line = panels.ownLine();
    const clsEstData &parent = cEst.estm(panels.sheet().Mother);
    descent.present({parent.id, parent.isBelowPartHead() ? panels.view().Bpos : 0},
                    parent.id == 0 ? 0 : panels.current());
    panels.aim(rowOf(line));
}

void Stepping::goBack()
{
    if (panels.PrePosList.isEmpty())
        return;
    const DetailPanels::Position to = panels.PrePosList.takeLast();
    const int part = partNow(cEst, to.sheet, to.partLine);
    if (part < 0)
        return goBack();                    // to where he was before that
    const auto earlier = panels.PrePosList; // The way back is not itself a step to come back to.
    const int panel = to.sheet == 0 ? 0 : panels.current() > 0 ? panels.current() : panels.DetailOpen();
    descent.present({to.sheet, part}, panel);
    panels.PrePosList = earlier;
    if (sideOf(to.row) == Side::Cost)
        panels.showCosts(panels.current(), true);
    panels.aim(std::min(to.row, rowOf(panels.sheet().numEnd(), sideOf(to.row))), to.col);
}

void Stepping::showInPanel(int panel)
{
    if (cEst.Ewn(panel).nephew >= 0)
        runner.run({.name = "mnuArray_Click", .changes = false, .right = std::nullopt},
                   [&] { panels.makeCurrent(panel); });
}

// The oldest files do not say how their texts are coded, so the user is shown one reading and may ask for the other.
void Stepping::mnuReload_Click()
{
    const QString caption = "明細書の再読み込み";
    if (!window.isOldStyle() || !panels.isOnSheet())
        return;
    runner.run({.name = "mnuReload_Click", .changes = false, .right = std::nullopt}, [&] {
        const QString warning = "読み込むと修正したデータがディスクの内容に書き換えられます 実行しますか";
        if (panels.sheet().dirty && !notices.confirmLoss(warning, caption))
            return;
        reload(Conversion::On);
        if (notices.confirmLoss("文字が正しく読めないときは、もう一つの読み方で読み直せます。\r読み直しますか",
                                caption))
            reload(Conversion::Off);
    });
}

void Stepping::reload(Conversion conversion)
{
    cEst.file.reload(panels.view().nephew, conversion);
    panels.DetailAllDisp();
}
