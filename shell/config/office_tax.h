// The consumption tax that all stations of an office reckon with.
#pragma once

#include "shell/core/rounding.h"

#include <optional>
#include <QDate>
#include <QString>

namespace basQuillon {

void TaxLoad(); // what the office has set; keeps what the station has while the file is out of reach
void saveTax(int rate, Rounding);

// Nobody needs to be asked: the office has set a rate, or this station has the one of the law.
bool isTaxKnown();
bool settleTax(); // Call it before the first sum: it asks where nobody knows the rate. False: nor does the user.

int lawfulTaxRate(QDate);                                // in tenths of a percent, as all rates are
std::optional<int> typedTaxRate(const QString &percent); // Nothing: the user has been told.

}
