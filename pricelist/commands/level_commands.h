// Going up and down, and making and dissolving the levels.
#pragma once

#include "desk.h"

#include "pricelist/prices/item_levels.h"

namespace Prices {

class LevelCommands {
public:
    explicit LevelCommands(Desk &);

    void ui2ud();
    void udDown();  // follows a link, or opens the row itself
    void openRow(); // by whichever of the two the level has

private:
    void group();
    void dissolve();
    void makeSupplierRow();
    void stepLevel(LevelStep);

    Desk &desk;
    PriceBook &book;
};

}
