// Which commands can be given, and what they are called, at this level and on this row.
#pragma once

#include "father.h"
#include "price_frame.h"

#include "pricelist/prices/price_book.h"

namespace Prices {

QString nameOf(Level);
void MenuChecked(PriceFrame &, const PriceBook &, const Father &);

}
