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

// A figure goes on as a formula behind "=", and behind a sign that calculates: "1284*0.85" is "=1284*0.85".
void typeFigure(TextBox &, char16_t &character, const PriceBook &, Right::Path);

// For a box or an array of boxes.
void passTyping(ControlEvents &);

}
