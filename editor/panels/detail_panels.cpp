#include "detail_panels.h"

#include "document/data/part_table.h"
#include "document/view/rows.h"
#include "document/view/sheet_table.h"

#include <algorithm>
#include <QScopedValueRollback>

DetailPanels::DetailPanels(EstimateWindow &owner, Notices &messages, const Protection &guard, Totals &totalsPanel)
    : SheetView(owner.cEst, {owner.pctClient, owner.mdiDetail, owner.DB, owner.txtDetail}), window(owner),
      cEst(owner.cEst), notices(messages), protection(guard), totals(totalsPanel)
{
    cEst.panels = this;
    cEst.delayed.timer = [this](bool on) { window.timDelay.setRunning(on); };
    cEst.delayed.show = [this](int panel) { EwnFlip(panel); };
    cEst.delayed.showTotals = [this] { totals.AmountDisp(current()); };
    window.timDelay.on.tick = cEst.lock.inBackground([this] { cEst.delayed.DelayTimer(); });
    window.mdiDetail.on.resize = {this, &DetailPanels::mdiDetail_Resize};
    window.mdiDetail.on.vScrollChange = window.mdiDetail.on.hScrollChange = [this](int panel) { scrollGrid(panel); };
}

int DetailPanels::line() const
{
    return std::max(RowToLine(grid().row()), 1);
}

Cell DetailPanels::cursorCell() const
{
    return {sheet(), view(), std::max(view().DBrow, 1), std::clamp(view().DBcol, 1, grid().cols() - 1)};
}

void DetailPanels::show(int panel, int id, int part)
{
    clsEstMdi &shown = cEst.Ewn(panel);
    if (panel == current())
        rememberPlace();
    if (panel != current() && isOnSheet())
        shown.gk = view().gk;
    if (cEst.flags.ColFix && id > 0)
        for (int slot = SheetTable::Number; slot <= SheetTable::Amount; ++slot)
            cEst.estm(id).colW(slot, DefColW[size_t(slot)]);
    const bool wasFree = shown.nephew < 0;
    shown.nephew = id;
    shown.Bpos = part;
    shown.selBegin = 0;
    shown.Number = shown.DBrow = shown.DBcol = shown.nextRow = shown.nextCol = 1;
    shown.cost = Side::Estimate;

    const Grid::Frozen frozen(window.DB[panel]);
    MDIchild &frame = window.mdiDetail[panel];
    frame.restoreIfMinimised();
    if (wasFree)
        takeSize(panel);
    DetailFormat(panel);
    DetailDisp(panel);
    window.DB[panel].setTopRow(1);
    window.DB[panel].setLeftCol(1);
    frame.setVisible(true);
}

// The columns decide how wide a panel is; its height is the stored one, as far as the window has the room.
void DetailPanels::takeSize(int panel)
{
    const QScopedValueRollback off(mdiDetailOff, true);
    MDIchild &frame = window.mdiDetail[panel];
    if (frame.windowState() != WindowState::Normal)
        return;
    constexpr Twips least = 1000; // What is smaller was never chosen.
    const Twips stored = Twips(cEst.flags.ColFix ? DefColW[heightSlot] : cEst.estm(0).colW(heightSlot));
    const Twips room = window.pctClient.height() - frame.top();
    frame.setHeight(std::max(stored < least ? room : std::min(stored, room), least));
}

void DetailPanels::close(int panel)
{
    clsEstMdi &shown = cEst.Ewn(panel);
    const int parent = parentOf(panel);
    const bool wasCurrent = panel == current();
    if (panel > 0)
        shown.nephew = -1;
    else if (panel == 0 && shown.nephew != 0) // The totals of the cover are those of the first panel's sheet.
        show(0, 0);
    window.frameOf(panel).setVisible(false);
    if (wasCurrent)
        makeCurrent(panelAfterClosing(parent, panel == 0 ? coverPanel : 0));
}

void DetailPanels::frameResized(int panel)
{
    totals.AmountMove(); // Its title buttons may be elsewhere now.
    if (panel != current() || window.frameOf(panel).windowState() != WindowState::Minimised)
        return;
    makeCurrent(panelAfterClosing(parentOf(panel), panel == 0 ? coverPanel : 0));
    tried([&] { window.frameOf(current()).setFocus(); }); // The frame hands it on to the cell.
}

int DetailPanels::parentOf(int panel) const
{
    const int sheet = panel == coverPanel ? 0 : cEst.Ewn(panel).nephew;
    return sheet > 0 ? cEst.estm(sheet).Mother : -1;
}

int DetailPanels::panelAfterClosing(int parent, int whenNoneIsShown) const
{
    const auto isOpen = [this](int panel) {
        const MDIchild &frame = window.mdiDetail[panel];
        return frame.visible() && frame.windowState() != WindowState::Minimised;
    };
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel)
        if (cEst.Ewn(panel).nephew == parent && isOpen(panel))
            return panel;
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel)
        if (isOpen(panel))
            return panel;
    return whenNoneIsShown;
}

int DetailPanels::DetailOpen() const
{
    int oldest = std::min(1, cEst.MaxDetail);
    for (int panel = 1; panel <= cEst.MaxDetail; ++panel) {
        if (!window.mdiDetail[panel].visible())
            return panel;
        if (cEst.Ewn(panel).mdar > cEst.Ewn(oldest).mdar)
            oldest = panel;
    }
    return oldest;
}

int DetailPanels::showing(int id, int part) const
{
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel)
        if (const clsEstMdi &shown = cEst.Ewn(panel);
            shown.nephew == id && (!cEst.estm(id).isBelowPartHead() || shown.Bpos == part))
            return panel;
    return -1;
}

void DetailPanels::rememberPlace()
{
    constexpr qsizetype most = 6;
    if (!isOnSheet())
        return;
    unselect(); // An upward selection has its cursor on a cost row.
    PrePosList.append({view().nephew, partLine(cEst, view().nephew, view().Bpos), grid().row(), grid().col()});
    PrePosList = PrePosList.last(std::min(PrePosList.size(), most));
}

void DetailPanels::makeCurrent(int panel)
{
    if (panel != current())
        rememberPlace();
    cEst.dtIndex = panel;
    MDIchild &frame = window.frameOf(panel);
    frame.restoreIfMinimised();
    frame.setVisible(true);
    frame.setActive(true);
    markUsed(panel);
    TabStopSw(panel);
    if (!frame.contains(window.activeControl()))
        restFocus();
    follow();
    if (isOnSheet() && sheet().isStray && !protection.isProtected())
        offerToClearMark();
}

// Tab out of the jump panel leads back to where the user was, and not into another panel.
void DetailPanels::TabStopSw(int panel)
{
    for (int each = coverPanel; each <= cEst.MaxDetail; ++each)
        window.frameOf(each).setTabStop(each == panel);
    for (TextBox &editor : window.txtDetail.each())
        editor.setTabStop(editor.index() == panel);
    for (Control *control : window.controls())
        if (dynamic_cast<TextBox *>(control) && window.mdiFace.contains(control))
            control->setTabStop(panel == coverPanel);
}

// Only a damaged file has a sheet that claims to lie below a part head, and belongs to no part.
void DetailPanels::offerToClearMark()
{
    sheet().isStray = false;
    if (!notices.confirmLoss("データ不良!\r\n部位別記号が入っていますが解除しますか？") || !window.isLoaded())
        return;
    clsEstData &mother = cEst.estm(sheet().Mother);
    sheet().hBui({});
    mother.LBui(sheet().hNum(sheet().mLebel()), {});
    sheet().dirty = mother.dirty = true;
    DetailFormat(current());
    DetailDisp(current());
}

void DetailPanels::markUsed(int panel)
{
    for (int other = 1; other <= cEst.MaxDetail && panel > 0; ++other)
        if (cEst.Ewn(other).mdar < cEst.Ewn(panel).mdar)
            ++cEst.Ewn(other).mdar;
    cEst.Ewn(panel).mdar = 0;
}

void DetailPanels::restFocus()
{
    Control &rest = current() == coverPanel ? static_cast<Control &>(window.mdiFace) : grid();
    tried([&] { rest.setFocus(); }); // A window that works unseen has no focus to give.
}

void DetailPanels::follow()
{
    cEst.delayed.DelayTimer();
    hideLostCosts();
    totals.AmountFormat(current());
    if (!isOnSheet())
        return;
    cEst.tree.select(cEst.tree.TreeLookup(view().nephew, view().Bpos));
}

void DetailPanels::hideLostCosts()
{
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel)
        if (cEst.Ewn(panel).gk && !protection.mayShowCosts()) {
            showCosts(panel, false);
            totals.AmountFormat(current());
        }
}

void DetailPanels::aim(int row, int col)
{
    unselect();
    view().nextRow = row;
    view().nextCol = col;
}

void DetailPanels::aimAtCursor()
{
    unselect();
    aim(std::max(grid().row(), 1), std::max(grid().col(), 1));
}

// However the cursor comes to a cost row, only those see it who may see costs.
void DetailPanels::showCosts(int panel, bool shown)
{
    shown = shown && protection.mayShowCosts();
    Grid &rows = window.DB[panel];
    cEst.Ewn(panel).gk = shown;
    if (!shown && rows.row() > 0)
        rows.setRow(rowOf(RowToLine(rows.row())));
    GenkaShow(panel);
    ScrollBarsView(panel);
}

void DetailPanels::showParts(int panel, PartDisplay display)
{
    cEst.Ewn(panel).Bdsp = display;
    DetailFormat(panel);
    DetailDisp(panel);
}

bool DetailPanels::appendLine(int id)
{
    const LineRack::Result result = cEst.rack.append(id);
    if (result == LineRack::Full)
        tellFull(id);
    return result == LineRack::Done;
}

void DetailPanels::dropUnnamedPart(int panel)
{
    const int id = cEst.Ewn(panel).nephew;
    if (id < 0 || protection.isProtected())
        return;
    const clsEstData &head = cEst.estm(id);
    const int last = head.numEnd();
    if (!head.isPartHead() || last < 2 || !isBlankPart(cEst, id, last))
        return;
    cEst.history.keepSoFar();
    (void)cEst.rack.discard(id, last, 1);
    cEst.history.settle();
}

void DetailPanels::tellFull(int id) const
{
    const clsEstData &full = cEst.estm(id);
    const QString kind = full.mLebel() == 0 ? "内訳書" : "明細書";
    const QString limit = QString::number(full.numEnd() + cEst.rack.room(id));
    notices.refuse((window.isOldStyle() ? "従来型の" : "この") + kind + "では" + limit + "行までしか入力できません");
}

SelectedLines DetailPanels::selection() const
{
    const int other = hasSelection() ? std::max(RowToLine(grid().rowSel()), 1) : line();
    return {view().nephew, std::min(line(), other), std::max(line(), other)};
}

void DetailPanels::select(int from, int to)
{
    const int last = std::max(sheet().numEnd(), 1);
    from = std::clamp(from, 1, last);
    to = std::clamp(to, 1, last);
    const bool upward = to < from;
    const int row = rowOf(from, upward ? Side::Cost : Side::Estimate);
    grid().select(row, 1, rowOf(to, upward ? Side::Estimate : Side::Cost), grid().cols() - 1);
    grid().setHighlight(true);
    view().selBegin = row;
    view().Number = std::min(from, to);
}

void DetailPanels::unselect()
{
    if (!hasSelection())
        return;
    view().selBegin = 0;
    grid().setHighlight(false);
    grid().setRow(rowOf(line()));
}

// An edit that is undone is shown where it was made, if need be in another panel.
void DetailPanels::show(const UndoPlace &place)
{
    if (place.field >= 0)
        return makeCurrent(coverPanel);
    int panel = showing(place.sheet, place.part);
    if (panel < 0) {
        panel = place.sheet == 0 ? 0 : DetailOpen();
        show(panel, place.sheet, place.part);
    }
    if (cEst.Ewn(panel).Bdsp != place.display)
        showParts(panel, place.display);
    if (place.side == Side::Cost)
        showCosts(panel, true);
    makeCurrent(panel);
    aim(rowOf(place.line, place.side), std::max(place.col, 1));
}

void DetailPanels::closed(int panel)
{
    SheetView::closed(panel);
    if (panel == 0)
        show(0, 0);
    if (panel == current())
        makeCurrent(panelAfterClosing(0, 0));
}

void DetailPanels::left(int id)
{
    PrePosList.removeIf([id](const Position &position) { return position.sheet == id; });
}

void DetailPanels::mdiDetail_Resize(int panel)
{
    MDIchild &frame = window.mdiDetail[panel];
    if (!mdiDetailOff && frame.visible())
        frameResized(panel);
    if (mdiDetailOff || !frame.visible() || frame.windowState() == WindowState::Minimised || cEst.Ewn(panel).nephew < 0)
        return;
    if (frame.left() < 0 || frame.top() < 0)
        frame.move(std::max(frame.left(), Twips(0)), std::max(frame.top(), Twips(0)));
    if (frame.windowState() == WindowState::Normal) {
        clsEstData &shown = cEst.estm(cEst.Ewn(panel).nephew);
        shown.colW(widthSlot, qRound(frame.width()));
        shown.colW(heightSlot, qRound(frame.height()));
    }
    ScrollBarsView(panel);

    Grid &rows = window.DB[panel];
    const int filling = 2 * int(double(rows.height()) / std::max(rows.rowHeight(1), 1.0));
    if (const int had = rows.rows(); had < filling) {
        rows.setRows(filling | 1);
        LineFormat(panel, had);
    }
}
