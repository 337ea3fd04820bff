#include "line_names_panel.h"

#include "input/clsKeyin.h"

namespace Prices {

LineNamesPanel::LineNamesPanel(PriceFrame &window, PriceBook &prices, PriceView &rows, const FieldMode &textMode)
    : frame(window), book(prices), view(rows)
{
    Array<TextBox> &boxes = frame.txtPriceLine;
    passTyping(boxes.on);
    boxes.on.gotFocus = [&](int line) { attachInput(boxes[line], book, Right::EditPriceItems, textMode); };
    boxes.on.lostFocus = [&](int line) { detachInput(boxes[line]); };
    boxes.on.keyDown = {this, &LineNamesPanel::keyDown};
    frame.cmdPLok.on.click = {this, &LineNamesPanel::accept};
    frame.cmdPLesc.on.click = {this, &LineNamesPanel::close};
}

void LineNamesPanel::open()
{
    for (TextBox &box : frame.txtPriceLine.each())
        box.setText(book.index().lineNames[size_t(box.index())].text());
    frame.pctPriceLine.setVisible(true);
    frame.pctPriceLine.toFront();
    frame.txtPriceLine[0].setFocus();
    frame.defaultButton = &frame.cmdPLok;
    frame.cancelButton = &frame.cmdPLesc;
}

void LineNamesPanel::accept()
{
    if (!frame.pctPriceLine.visible())
        return;
    for (TextBox &box : frame.txtPriceLine.each()) {
        detachInput(box);
        book.setLineName(box.index(), box.text());
    }
    close();
}

void LineNamesPanel::close()
{
    frame.defaultButton = frame.cancelButton = nullptr;
    frame.pctPriceLine.setVisible(false);
    frame.focusGrid();
    view.refresh();
}

void LineNamesPanel::keyDown(int line, Key &key)
{
    keyin().Down(key);
    if (!isOneOf(key.code, Keys::Up, Keys::Down))
        return;
    frame.txtPriceLine[std::clamp(line + (key.code == Keys::Up ? -1 : 1), 0, priceLines - 1)].setFocus();
    key.code = Keys::None;
}

}
