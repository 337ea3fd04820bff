// The panel below the grid in which one row is edited: five boxes and three price lines.
#pragma once

#include "typing_field.h"

#include "pricelist/prices/detail_texts.h"
#include "pricelist/window/price_view.h"

namespace Prices {

class DetailPanel {
public:
    DetailPanel(PriceFrame &, PriceBook &, PriceView &);

    void open();  // on the current row
    void dt2ud(); // stores the row and closes the panel, if it is open
    void retrace(History);

private:
    struct Cell {
        int row = 1; // price lines from 1
        int col = PriceFrame::PriceCell;
    };

    DetailTexts texts() const;
    void leaveByEscape();

    void enterBox(int box);
    void leaveBox(int box);
    void boxKey(int box, Key &);
    TextBox &boxBeside(int box, int step); // He may not see the one for the cost.

    void edit(Cell);
    void enterCell();
    void takeCell();
    void leaveCells();
    void cellKey(Key &);
    void refuse(const QString &amount);
    std::optional<Cell> neighbour(const Key &) const;

    PriceFrame &frame;
    Grid &lines;
    PriceBook &book;
    PriceView &view;
    int row = 0;
    Cell edited;
    bool isTouched = false; // Mere looking neither adds the free row nor stores the dates that were proposed.
};

}
