// What an estimate gets of a row.
#pragma once

#include "document/peers/quote_line.h"
#include "pricelist/files/price_index.h"
#include "pricelist/files/price_list.h"

namespace Prices {

// Percentages of the list price are worked out, and a line without a price takes the row's rate.
QString priceOf(const PriceRow &, int line);
QString costOf(const PriceRow &);

QuoteLine oneData(const PriceItem &);
QuoteLine oneData(const PriceList &, int row, int line);

}
