#include "grid_mouse.h"

#include "document/view/rows.h"
#include "shell/windows/control_routines.h"

#include "platform/forms/screen.h"

#include <QScopedValueRollback>

GridMouse::GridMouse(const EstimateParts &parts, CellEditor &cellEditor, CellKeys &cellKeys, Editors &boxes,
                     Descent &down, JumpPanel &jumpPanel)
    : EstimateParts(parts), cells(cellEditor), keys(cellKeys), editors(boxes), descent(down), jump(jumpPanel)
{
    Grid::Events &on = window.DB.on;
    on.mouseDown = {this, &GridMouse::db_MouseDown};
    on.mouseMove = {this, &GridMouse::db_MouseMove};
    on.mouseUp = {this, &GridMouse::db_MouseUp};
    on.click = {this, &GridMouse::db_Click};
    on.dblClick = window.txtDetail.on.dblClick = {this, &GridMouse::db_DblClick};
    on.keyDown = {this, &GridMouse::db_KeyDown};
    on.keyPress = {this, &GridMouse::db_KeyPress};
    on.wheel = {this, &GridMouse::db_Wheel};
    on.scroll = {this, &GridMouse::db_AfterScroll};
    on.columnResize = {this, &GridMouse::db_AfterUserResize};
    window.txtDetail.on.mouseDown = [this](const Mouse &mouse) { lastButton = mouse.button; };
    window.menus.mnuAllSelect.on.click = {this, &GridMouse::mnuAllSelect_Click};
}

// Selecting lines

void GridMouse::db_MouseDown(int panel, const Mouse &mouse)
{
    lastButton = mouse.button;
    dragsLines = false;
    editors.followFocus();
    if (const Cell *refused = cells.cell())
        return panels.grid().select(refused->row, refused->col, refused->row, refused->col);
    const Grid &grid = window.DB[panel];
    if (!isFree(panel) || mouse.button != MouseButton::Left || grid.mouseRow() < 1)
        return;
    dragsLines = grid.mouseCol() == SheetTable::Number;
    if (dragsLines)
        followDrag();
    else
        panels.unselect();
}

void GridMouse::followDrag()
{
    panels.select(panels.line(), RowToLine(panels.grid().rowSel()));
}

void GridMouse::db_MouseMove(int panel, const Mouse &mouse)
{
    const Grid &grid = window.DB[panel];
    const clsEstMdi &view = cEst.Ewn(panel);
    if (dragsLines && mouse.button & MouseButton::Left && isFree(panel))
        return followDrag();
    if (view.nephew < 0 || grid.mouseCol() <= SheetTable::Number)
        return;
    const Cell pointedAt(cEst.estm(view.nephew), view, std::max(grid.mouseRow(), 1), grid.mouseCol());
    notices.hint(cells.modes.hint(pointedAt));
}

void GridMouse::db_MouseUp(int panel, const Mouse &mouse)
{
    const bool hasDragged = std::exchange(dragsLines, false);
    if (!isFree(panel))
        return;
    if (hasDragged)
        return followDrag();
    if (mouse.button == MouseButton::Right)
        panels.grid().mouseCol() == SheetTable::Number ? popUp(mouse) : jump.openAt(panels.grid(), mouse);
}

void GridMouse::popUp(const Mouse &mouse)
{
    const int line = RowToLine(panels.grid().mouseRow());
    const SelectedLines lines = panels.selection();
    if (!panels.hasSelection() || line < lines.first || line > lines.last)
        panels.select(line, line);
    const QPointF point = window.pointOf(panels.grid(), mouse);
    window.menus.mnuNumbering.setVisible(false);
    window.popUp(window.menus.mnuPop, point.x(), point.y());
}

void GridMouse::mnuAllSelect_Click()
{
    if (panels.isOnSheet())
        runner.run({.name = "mnuAllSelect_Click", .changes = false, .right = std::nullopt},
                   [this] { panels.select(1, panels.sheet().numEnd()); });
}

void GridMouse::db_KeyDown(int panel, Key &key)
{
    typedKey.reset();
    const Key pressed = key;
    const bool movesRow = isOneOf(key.code, Keys::Up, Keys::Down, Keys::PageUp, Keys::PageDown, Keys::Home, Keys::End);
    if (movesRow || isOneOf(key.code, Keys::Left, Keys::Right, Keys::Tab, Keys::Enter, Keys::Back))
        key.code = Keys::None;
    if (!isFree(panel) || isOneOf(pressed.code, Keys::ShiftKey, Keys::CtrlKey, Keys::AltKey))
        return;
    if (movesRow && pressed.shift & Keys::Shift)
        return extendSelection(pressed.code);
    const bool goesToEnd = isOneOf(pressed.code, Keys::Home, Keys::End);
    if (pressed.shift & Keys::Alt || (pressed.shift & Keys::Ctrl && !goesToEnd))
        return;
    if (panels.hasSelection() && isOneOf(pressed.code, Keys::Delete, Keys::Back)) {
        key.code = Keys::None; // The next one would find a cell.
        return notices.lastWord("行の削除は Ctrl+Y");
    }
    const int last = std::max(panels.sheet().numEnd(), 1);
    const Cell from(panels.sheet(), panels.view(), rowOf(std::min(panels.line(), last)), panels.cursorCell().col);
    const bool leads = movesRow && (pressed.shift || !goesToEnd);
    const GridPlace to = leads ? keys.placeAfter(from, pressed) : GridPlace{from.row, from.col};
    if (!leads)
        typedKey = pressed;
    panels.aim(to.row, to.col);
    editors.resume();
}

void GridMouse::db_KeyPress(char16_t &character)
{
    const auto key = std::exchange(typedKey, std::nullopt);
    if (!key)
        return;
    editors.type({*key, std::exchange(character, 0)});
}

void GridMouse::extendSelection(int key)
{
    Grid &grid = panels.grid();
    int distance = panels.sheet().numEnd();
    if (isOneOf(key, Keys::Up, Keys::Down))
        distance = 1;
    else if (isOneOf(key, Keys::PageUp, Keys::PageDown))
        distance = panels.rowsOfPage() / (panels.view().gk ? 2 : 1);
    const bool isUpward = isOneOf(key, Keys::Up, Keys::PageUp, Keys::Home);
    panels.select(panels.line(), RowToLine(grid.rowSel()) + (isUpward ? -distance : distance));
    grid.reveal(rowOf(RowToLine(grid.rowSel())), grid.leftCol());
}

// Clicks

void GridMouse::db_Click(int panel)
{
    if (!isFree(panel))
        return;
    const GridPlace place{panels.grid().mouseRow(), panels.grid().mouseCol()};
    if (lastButton == MouseButton::Left && place == GridPlace{0, 0})
        return window.menus.mnuAllSelect.click();
    QString why;
    if (lastButton == MouseButton::Left && place.row > 0 && place.col >= 0)
        why = clickCell(place);
    editors.resume();
    why.isEmpty() ? cells.click() : cells.openInstead(why);
}

QString GridMouse::clickCell(GridPlace place)
{
    const bool isBelow = RowToLine(place.row) > panels.sheet().numEnd();
    if (isBelow) {
        const int line = lineFor(RowToLine(place.row));
        if (line == 0)
            return {};
        place.row = rowOf(line, sideOf(place.row));
    }
    if (place.col == SheetTable::Number) {
        if (isBelow)
            panels.select(panels.sheet().numEnd(), panels.sheet().numEnd());
        return {};
    }
    const GridPlace to = cells.cursor().clicked(place);
    panels.aim(to.row, to.col);
    if (panels.view().Bdsp != PartDisplay::Standard || to.col == place.col)
        return {};
    if (place.col == SheetTable::Amount && to.col == SheetTable::Price)
        return "金額は数量×単価です。単価を直すときは、単価の欄をクリックします";
    if (place.col == SheetTable::Quantity && to.col == SheetTable::Amount)
        return "「" + cEst.flags.SetUnit + "」の数量は 1 です。金額を直すときは、金額の欄をクリックします";
    return {};
}

// A click below the last line makes the next one, unless an empty one waits there. The lines of a part head are columns
// in all sheets below, so one comes only where somebody has aimed at its row. Elsewhere nothing is replaced, and the
// answer is 0.
int GridMouse::lineFor(int clicked)
{
    const clsEstMdi &view = panels.view();
    const clsEstData &sheet = panels.sheet();
    const int last = std::max(sheet.numEnd(), 1);
    const bool isNext = clicked == last + 1;
    if (!isNext && sheet.isPartHead()) {
        panels.aim(rowOf(last));
        editors.resume();
        cells.goToEnd();
        notices.lastWord("新しい行は、最後の行のすぐ下をクリックするとできます");
        return 0;
    }
    if (!isNext && sheet.isBlank(last))
        return last;
    if (panels.appendLine(view.nephew))
        return sheet.numEnd();
    panels.aim(std::min(view.DBrow, rowOf(last, Side::Cost)), view.DBcol);
    return 0;
}

void GridMouse::db_DblClick(int panel)
{
    if (!isCurrent(panel))
        return;
    const bool isOnHeading = !cells.isOpen() && panels.grid().mouseRow() < 1;
    if (lastButton != MouseButton::Left || isOnHeading)
        return editors.resume();
    runner.run({.name = "db_DblClick", .changes = false, .right = std::nullopt}, [this] { goDown(); });
}

void GridMouse::goDown()
{
    const clsEstData &sheet = panels.sheet();
    const int line = panels.line();
    const bool isDeepest = sheet.mLebel() >= cEst.flags.EstDepth - 1;
    if (line > sheet.numEnd())
        return;
    panels.unselect();
    if (!sheet.kind(line).takesFigures())
        notices.refuse("小計行では下位項を作ることはできません");
    else if (isDeepest && window.isOldStyle())
        notices.refuse("従来型の明細書では下位項を作ることはできません");
    else if (isDeepest && !sheet.hasSheetBelow(line))
        notices.refuse("これ以上下位項は作ることはできません");
    else
        descent.goDown(Descent::Into::PanelOfItsOwn);
}

// Scrolling and column widths

void GridMouse::db_Wheel(int panel, const Wheel &wheel)
{
    if (!isCurrent(panel))
        return;
    constexpr int rowsOfLine = 2;
    Grid &grid = panels.grid();
    const int before = grid.topRow();
    basQuillon::WheelScroll(grid, {wheel.delta * rowsOfLine, wheel.x, wheel.y});
    if (wheel.delta > 0 && grid.topRow() == before) // Less than a whole step was left.
        grid.setTopRow(1);
    editors.resume();
}

void GridMouse::db_AfterScroll(int panel)
{
    if (!InScroll) {
        const QScopedValueRollback scrolling(InScroll, true);
        panels.scrollBars(panel);
        panels.scrollGrid(panel); // The grid goes no further than the bars do.
    }
    cells.followCell();
}

void GridMouse::db_AfterUserResize(int panel, int col)
{
    if (!isCurrent(panel))
        return;
    runner.run({.name = "db_AfterUserResize", .changes = false, .right = std::nullopt}, [&] {
        clsEstData &sheet = panels.sheet();
        const Grid &grid = panels.grid();
        const SheetTable::Column column = SheetTable(cEst, sheet, panels.view()).columns.at(size_t(col));
        const double character = grid.font().width(column.isText() ? "感" : "A");
        sheet.colW(column.holds, qRound(grid.colWidth(col) / character));
        sheet.dirty = sheet.dirty || !protection.isProtected();
        panels.unselect();
        panels.DetailFormat(panel);
        panels.DetailDisp(panel);
    });
}
