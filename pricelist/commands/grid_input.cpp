#include "grid_input.h"

#include "platform/dialogs/dialogs.h"
#include "shell/windows/control_routines.h"

namespace Prices {

GridInput::GridInput(Desk &shared, LevelCommands &levelCommands, RowCommands &rowCommands, QuoteCommands &quoteCommands,
                     FolderCommands &folderCommands, Session &use)
    : desk(shared), grid(shared.frame.spdPriceList), book(shared.book), levels(levelCommands), rows(rowCommands),
      quotes(quoteCommands), folder(folderCommands), session(use)
{
    desk.frame.on.keyDown = {this, &GridInput::escapeDown};
    desk.frame.on.keyUp = {this, &GridInput::escapeUp};
    grid.on.keyDown = {this, &GridInput::keyDown};
    grid.on.keyUp = {this, &GridInput::keyUp};
    grid.on.mouseDown = {this, &GridInput::mouseDown};
    grid.on.mouseMove = {this, &GridInput::mouseMove};
    grid.on.mouseUp = {this, &GridInput::mouseUp};
    grid.on.click = {this, &GridInput::click};
    grid.on.dblClick = {this, &GridInput::doubleClick};
    grid.on.wheel = [this](const Wheel &wheel) {
        desk.details.close();
        basQuillon::WheelScroll(grid, wheel);
    };
    grid.on.scroll = [this] { desk.view.placeEditor(); };

    // The first click of a double click on an item has opened the editor, which then gets the second.
    desk.frame.txtPrice.on.dblClick = [this] { desk.run("ui2ud", [this] { levels.ui2ud(); }); };
}

// ------------------------------------------------------------------------------------------------ keys

void GridInput::escapeDown(Key &key)
{
    if (key.code != Keys::Escape)
        return;
    if (desk.frame.editing() != PriceFrame::Editing::Nothing) {
        escapeSpent = true;
        return;
    }
    const Session::Closing closing = key.shift & Keys::Shift ? Session::Closing::Forced : Session::Closing::Usual;
    key.code = Keys::None;
    if (escapeSpent)
        return;
    escapeWaits = desk.isRunning() || desk.frame.activeControl() != &grid;
    if (!escapeWaits)
        desk.run("form_Close", [&] { session.leave(closing); });
}

void GridInput::escapeUp(Key &key)
{
    escapeSpent = false;
    if (key.code != Keys::Escape || !std::exchange(escapeWaits, false))
        return;
    if (desk.isRunning())
        folder.askToStop();
    else
        desk.run("form_Close", [this] { session.leave(); });
}

void GridInput::keyDown(Key &key)
{
    if (key.code == Keys::Enter)
        desk.run("udDown", [this] { levels.openRow(); });
    else if (key.code == Keys::Space)
        desk.run("udTake", [this] { quotes.udTake(); });
    else if (isOneOf(key.code, Keys::Back, Keys::Delete))
        desk.run("udRemove", [this] { quotes.udRemove(); });
    else if (!desk.view.move(key))
        return;
    key.code = Keys::None;
}

void GridInput::keyUp()
{
    if (book.level() == Level::Names && !book.linkAt(book.CurRow()))
        desk.frame.mnuDown.setCaption("詳細へ(&D)");
}

// ------------------------------------------------------------------------------------------------ mouse

bool GridInput::isSelected(int row) const
{
    const RowRange selected = desk.view.selection();
    return row >= selected.first && row < selected.first + selected.count;
}

// The grid has already moved its own cursor; the book follows when the button is let go or a drag begins.
void GridInput::mouseDown(const Mouse &mouse)
{
    press = {mouse.button, grid.mouseRow(), grid.mouseCol(), {mouse.x, mouse.y}, book.level()};
    press.mayDrag =
        mouse.button == MouseButton::Left && !(mouse.shift & Keys::Shift) && press.row >= 1 && press.col > 1;
    desk.frame.imgPriceDrag.setVisible(false);
    desk.details.close();
}

void GridInput::mouseMove(const Mouse &mouse)
{
    constexpr double tremor = 60; // No hand is quite still during a click.
    if (!press.mayDrag || !(mouse.button & MouseButton::Left) ||
        (QPointF(mouse.x, mouse.y) - press.place).manhattanLength() < tremor)
        return;
    press.mayDrag = false;
    press.isDrag = true;
    desk.run("spdPriceList_MouseMove", [this] { beginDrag(); });
    if (desk.frame.imgPriceDrag.visible()) // The end of a command has lit the rows again.
        grid.setHighlight(false);
}

void GridInput::beginDrag()
{
    if (!isSelected(press.row) || desk.view.runsUpwards())
        desk.view.select({press.row, 1});
    if (!desk.view.revealSelection().isEmpty()) // Only what the user has seen is quoted.
        return beep();
    const RowRange selected = desk.view.selection();
    quotes.beginDrag(selected);
    if (quotes.DragBuffer().isEmpty())
        return;
    const double height = grid.rowHeight(1);
    const double top = std::max(grid.cellTop() + (selected.first - grid.row()) * height, grid.rowHeight(0));
    Image &image = desk.frame.imgPriceDrag;
    image.place({grid.left(), grid.top() + Twips(top), grid.width(), Twips(height)});
    image.setVisible(true);
    image.toFront();
}

void GridInput::mouseUp(const Mouse &mouse)
{
    press.mayDrag = false;
    desk.frame.imgPriceDrag.setVisible(false);
    if (press.row < 1 || press.isDrag || press.level != book.level() || desk.isRunning())
        return desk.view.selline();
    if (mouse.button == MouseButton::Left) {
        const int end = grid.rowSel();
        desk.view.moveTo(grid.row());
        desk.view.extendTo(end);
        book.isReadOnly() ? desk.view.showStatus() : desk.frame.StatusDisp("");
    }
    if (mouse.button == MouseButton::Right) {
        desk.editors.commit();
        if (desk.view.selection().count == 1)
            desk.view.moveTo(press.row);
        desk.frame.popUp(desk.frame.mnuPopupEdit, grid.left() + mouse.x,
                         desk.frame.pctClient.top() + grid.top() + mouse.y);
    }
}

void GridInput::click()
{
    if (press.button != MouseButton::Left || press.isDrag || press.row != book.CurRow() ||
        desk.view.selection().count > 1)
        return;
    if (press.col == desk.view.markColumn())
        desk.run("udTake", [this] { quotes.udTake(); });
    else if (book.level() == Level::Items && press.col == PriceFrame::ItemNameColumn &&
             !desk.frame.mnuItemTree.checked())
        desk.run("mnuItemInp_Click", [this] { rows.editItemName(); });
}

// The first click may have followed a link: the second is then not meant for the row that has come under the pointer.
void GridInput::doubleClick()
{
    const Press first = std::exchange(press, {});
    if (first.button != MouseButton::Left || first.row < 1 || first.level != book.level())
        return desk.view.selline();
    desk.run("spdPriceList_DblClick", [&] {
        const bool isBeyond = first.row > book.RowCount() + (book.level() == Level::Items ? 0 : 1);
        const bool hasSuppliers = book.linkAt(book.CurRow()) && book.currentRow().has(PriceRow::Supplier);
        if (isBeyond)
            desk.view.select({book.RowCount(), 1});
        else if (first.col == desk.view.markColumn())
            quotes.udRemove();
        else if (!hasSuppliers || !desk.details.DetailView())
            levels.openRow();
    });
}

}
