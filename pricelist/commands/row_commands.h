// Inserting, deleting and reviving rows, and calling up the editors of names.
#pragma once

#include "desk.h"

namespace Prices {

class RowCommands {
public:
    explicit RowCommands(Desk &);

    void editItemName();

private:
    void insert();
    void remove();
    void revive();

    Desk &desk;
    PriceBook &book;
};

}
