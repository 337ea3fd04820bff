#pragma once

#include "platform/values/money.h"

#include <QString>

namespace basEstimate {

// The amount to show for the tax text of the cover; for an included tax the amount becomes the one without it.
Money TaxCalc(Money &amount, QString &text);

}
