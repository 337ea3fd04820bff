// Commands that reach beyond the price list: a row's reference, the cost data, the removal of suppliers.
#pragma once

#include "desk.h"

namespace Prices {

class OutsideCommands {
public:
    explicit OutsideCommands(Desk &);

private:
    void showReference();
    void removeSuppliers();
    void takeCostData();
    void insertCostRows(const QList<CostRecord> &);

    Desk &desk;
    PriceBook &book;
};

}
