// Names of firms and customers as lists and printouts show them.
#pragma once

#include <QStringList>

// The customer ledger's side of its window. Editions without that ledger have no such window.
struct CustomerLedger {
    virtual ~CustomerLedger() = default;
    virtual QString dataText(int customer, int item) = 0;

    // Element 0 is the customer's header; a customer who is not there has no elements.
    virtual QStringList customerByNumber(int customer) = 0;
    virtual QStringList customerByCode(const QString &code) = 0;
};

namespace basQuillon {

// For narrow columns: "株式会社ＡＢＣ" gives "㈱ABC".
QString ShortCorp(const QString &name);

// The mail address of the customer with that number, or "".
QString CustomText(const QString &number);

// The header of the customer that "12" or "@code" refers to. Any other text is its own header.
QString CustomHeadText(const QString &reference);

}
