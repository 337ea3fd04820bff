// The box in the grid in which the name of an item is typed.
#pragma once

#include "typing_field.h"

#include "pricelist/window/price_view.h"

namespace Prices {

class NameEditor {
public:
    NameEditor(PriceFrame &, PriceBook &, PriceView &, const FieldMode &textMode);

    void open() { edit(book.CurRow()); } // on the current item, or on the free row
    void close();                        // stores the name, if the editor is open
    void retrace(History);

private:
    void edit(int row);
    void enter() { attachInput(box, book, Right::EditPriceLines, mode); }
    void take();
    void rename(int row, const QString &);
    void keyDown(Key &);

    PriceFrame &frame;
    TextBox &box;
    PriceBook &book;
    PriceView &view;
    const FieldMode &mode;
    int editedRow = 0;
};

}
