#include "name_editor.h"

#include "input/clsKeyin.h"

namespace Prices {

NameEditor::NameEditor(PriceFrame &window, PriceBook &prices, PriceView &rows, const FieldMode &textMode)
    : frame(window), box(window.txtPrice), book(prices), view(rows), mode(textMode)
{
    passTyping(box.on);
    box.on.gotFocus = {this, &NameEditor::enter};
    box.on.keyDown = {this, &NameEditor::keyDown};
    // When only another window has come to the front, the editor waits where it is.
    box.on.lostFocus = [this] { frame.activeControl() == &box ? take() : close(); };
}

void NameEditor::edit(int row)
{
    take();
    editedRow = row;
    view.moveTo(row);
    frame.nextRow = row;
    frame.nextCol = PriceFrame::ItemNameColumn;
    frame.listCells.InputDisp();
    view.refresh();
    if (box.hasFocus())
        enter();
    else
        box.setFocus();
}

void NameEditor::take()
{
    if (!detachInput(box) || box.text() == frame.spdPriceList.text(editedRow, PriceFrame::ItemNameColumn))
        return;
    frame.listCells.UndoPush(clsSpread::Change::Cell, editedRow, PriceFrame::ItemNameColumn);
    rename(editedRow, box.text());
}

void NameEditor::rename(int row, const QString &name)
{
    PriceItem item = book.index().items.all().value(row - 1);
    item.name.setText(name);
    book.store(row, item);
    view.refresh();
}

void NameEditor::close()
{
    if (!box.visible())
        return;
    take();
    box.setVisible(false);
    frame.focusGrid();
    book.keep();
    view.refresh();
}

void NameEditor::retrace(History way)
{
    take();
    frame.nextRow = editedRow;
    way == History::Undo ? frame.listCells.mnuUndo() : frame.listCells.mnuRedo();
    const int row = std::min(frame.nextRow, book.RowCount() + 1);
    if (row <= book.RowCount())
        rename(row, frame.spdPriceList.text(row, PriceFrame::ItemNameColumn));
    edit(row);
}

void NameEditor::keyDown(Key &key)
{
    keyin().Down(key);
    if (key.code == Keys::Escape && keyin().takeBack())
        key.code = Keys::None;
    else if (isOneOf(key.code, Keys::Enter, Keys::Escape, Keys::Tab))
        close();
    else if (key.code == Keys::Up && editedRow > 1)
        edit(editedRow - 1);
    else if (key.code == Keys::Down && editedRow < book.RowCount())
        edit(editedRow + 1);
    else if (!isOneOf(key.code, Keys::Up, Keys::Down))
        return;
    key.code = Keys::None;
}

}
