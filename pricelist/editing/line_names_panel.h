// The panel in which the three price lines get their names.
#pragma once

#include "typing_field.h"

#include "pricelist/window/price_view.h"

namespace Prices {

class LineNamesPanel {
public:
    LineNamesPanel(PriceFrame &, PriceBook &, PriceView &, const FieldMode &textMode);

    void open();
    void accept(); // stores the names and closes the panel, if it is open

private:
    void close();
    void keyDown(int line, Key &);

    PriceFrame &frame;
    PriceBook &book;
    PriceView &view;
};

}
