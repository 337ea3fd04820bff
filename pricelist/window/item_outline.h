// The item list as a tree whose headings fold.
#pragma once

#include "platform/grid/grid.h"
#include "pricelist/files/price_index.h"

namespace Prices {

class ItemOutline {
public:
    explicit ItemOutline(Grid &shown) : grid(shown) {}

    void show(const QList<PriceItem> &); // With no items, all rows are plain again.
    double width() const;
    int foldedInto(int row) const; // the collapsed heading that hides the row; 0: it is shown
    void unfoldTo(int row);
    void toggled(int heading); // by the user

private:
    int levelOf(int row) const { return levels.value(row - 1, PriceItem::noHeading); }
    bool isHeading(int row) const { return levelOf(row) > 0; }

    Grid &grid;
    QList<int> levels;
    bool folding = false;
};

}
