#pragma once

#include "platform/values/money.h"
#include "shell/core/rounding.h"

#include <QString>

namespace basEstimate {

// The amount to show for the tax text of the cover; for an included tax the amount becomes the one without it.
Money TaxCalc(Money &amount, QString &text);

Money taxRate(const QString &text); // It is in tenths of a percent; a text that names none has the company's.
Rounding taxRounding(const QString &text);

}
