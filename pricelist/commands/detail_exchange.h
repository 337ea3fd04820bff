// Fills the separate detail window, where the program has one, and takes its content back.
#pragma once

#include "outside.h"

#include "pricelist/window/price_view.h"

namespace Prices {

class DetailExchange : DetailOwner {
public:
    DetailExchange(PriceBook &prices, PriceView &rows) : book(prices), view(rows) {}

    bool DetailView(); // shows the current row to whoever may see it; false: there is no such window
    void removeSuppliers();
    void close();
    void unload();

private:
    PriceDetailWindow *window();
    RowDetails udPush(int row) const;
    void udPop() override;

    PriceBook &book;
    PriceView &view;
    std::shared_ptr<Form> form;
};

}
