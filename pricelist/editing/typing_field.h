// How the boxes of the price list window take their keys.
#pragma once

#include "input/text_history.h"
#include "platform/controls/text_box.h"
#include "pricelist/prices/price_book.h"
#include "shell/core/field_mode.h"
#include "shell/members/rights.h"

namespace Prices {

// A box is read-only without the right, and in a list that may not be changed.
bool mayType(const PriceBook &, Right::Path);
void attachInput(TextBox &, const PriceBook &, Right::Path, FieldMode);

// Completes what is half typed, and answers whether the text was changed. It does nothing to a box that has been left.
bool detachInput(TextBox &);

// For a box or an array of boxes.
void passTyping(ControlEvents &);

}
