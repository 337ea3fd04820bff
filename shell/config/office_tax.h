// The consumption tax that all stations of an office reckon with.
#pragma once

#include "shell/core/document_kind.h"
#include "shell/core/rounding.h"

#include <optional>
#include <QDate>
#include <QStringList>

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

// What new estimates or bills say of the tax. They add the rate themselves. Nothing: the office has never said it.
inline const QStringList usualTaxes{"外税", "内税", "税抜"}; // The first one is nearly everybody's.
QString usualTax(DocumentKind, int book);
// For all companies. What stands there stays, unless it is what the user has seen and changed.
void saveUsualTax(DocumentKind, const QString &tax, const QString &seen = {});
// Call it before a document is made: it asks where nothing stands. None: the user wants no document.
std::optional<QString> settleUsualTax(DocumentKind, int book);

int lawfulTaxRate(QDate);
std::optional<int> typedTaxRate(const QString &percent); // Nothing: the user has been told.

}
