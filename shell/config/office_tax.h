// The consumption tax that all stations of an office reckon with.
#pragma once

#include "shell/core/rounding.h"

#include <optional>
#include <QDate>
#include <QString>

namespace basQuillon {

void TaxLoad(); // what the office has set; keeps what the station has while the file is out of reach
struct OfficeTax {
    int rate; // in tenths of a percent, as all rates are
    Rounding rounding;
};
void saveTax(const OfficeTax &seen, const OfficeTax &edited); // only what was edited

// Nobody needs to be asked: the office has set a rate, or this station has the one of the law.
bool isTaxKnown();
bool settleTax(); // Call it before the first sum: it asks where nobody knows the rate. False: nor does the user.

int lawfulTaxRate(QDate);
std::optional<int> typedTaxRate(const QString &percent); // Nothing: the user has been told.

}
