// Shows the open level in the grid, and moves the cursor in it. Nothing is ever read back from a cell.
#pragma once

#include "father.h"
#include "item_outline.h"
#include "price_frame.h"

#include "pricelist/prices/price_book.h"

namespace Prices {

class PriceView {
public:
    PriceView(PriceFrame &, PriceBook &, const Father &);

    void refresh(); // after any change: layout, rows, cursor, menus and status bar
    void selline(); // only the cursor and the menus
    void showMenus();
    void placeEditor();

    // The selection reaches from the anchor to the book's current row.
    RowRange selection() const;
    QList<int> selectedRows() const; // those that somebody can see, and that are there
    bool runsUpwards() const { return upwards; }
    int foldedInSelection() const; // so many of the selected rows nobody can see
    QString revealSelection();     // so that nothing is changed unseen; says what has come to light
    void select(RowRange);
    void moveTo(int row);
    void extendTo(int row);
    bool move(const Key &); // false: it is no key that moves the cursor

    int markColumn() const;
    void showStatus();

private:
    void PbLayout();
    double layOutLabels();
    void fitColumns();
    void ShowItems();
    void ShowNames();
    int visibleRows() const;
    int rowFrom(int row, int steps) const;
    void toggle(MenuItem &);

    PriceFrame &frame;
    Grid &grid;
    PriceBook &book;
    const Father &father;
    ItemOutline outline{grid};
    std::pair<Level, int> shown{}; // the open level and its list
    std::pair<bool, int> fitted;   // whether the columns were those of the items, and how many
    int anchor = 0;                // 0: only the current row is selected
    bool upwards = false;
};

}
