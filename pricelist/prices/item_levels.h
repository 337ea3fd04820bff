// The level that an item gets in the item tree.
#pragma once

#include "pricelist/files/price_index.h"

namespace Prices {

enum class LevelStep { Up, Down, Clear };
int steppedLevel(const PriceTable<PriceItem> &, int row, LevelStep);

int lastBelow(const PriceTable<PriceItem> &, int heading); // of another item: itself

}
