// What start and sign-in load beside the settings: the own company's details, its terms of payment and the units.
#pragma once

#include "shell/core/books.h"

#include <QStringList>

namespace basQuillon {

void NameLoad(int book = books.CurBook);
QStringList companyOf(int book);    // the name and address that were entered for it
void refreshCompany();              // for its own panel; all others call refreshOffice()
QStringList companyLines();         // name, three lines of address, home page, mail address and password
void saveCompany(QStringList seen); // only what differs from the lines that were shown

struct PaymentTerms {
    int closingDay, month, day;
    bool operator==(const PaymentTerms &) const = default;
};
void PaymentLoad();
PaymentTerms paymentTerms();
void savePayment(const PaymentTerms &seen, const PaymentTerms &edited); // only what was edited

void UnitLoad();
QStringList builtInUnits(); // They have the form of UnitTable.

}
