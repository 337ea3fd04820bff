// Who copies a list from paper types its sums as well. They are no work that anybody pays for.
#pragma once

#include "document/data/clsEstimate.h"

// An amount has been typed behind 小計, 計 or the like. Where it is the sum of the lines above, the line becomes that
// subtotal. The answer tells that, or that the sum is another one; empty: the line has nothing to do with sums.
QString takeTypedSum(clsEstimate &, int sheet, int line);
