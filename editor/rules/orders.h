// What a document asks to be bought, and when that has to be paid. A line names its supplier in the cost side's
// specification, as "[supplier::delivery>>extra]", and its maker as "<key::text>".
#pragma once

#include "platform/values/money.h"

#include <functional>
#include <QDate>
#include <QString>
#include <vector>

class clsEstimate;

namespace Orders {

struct Order {
    int supplierNumber = 0; // in the customer ledger
    QString supplier;
    QString delivery;
    QString extra;
    QString makerKey;
    QString makerText;

    QString item;
    QString specification;
    QString unit;
    QString note;
    Money quantity;
    Money price;
    Money amount;
    QString position; // "2.1.5"
};

struct Gathered {
    enum End { Whole, Stopped, Damaged };
    std::vector<Order> orders;
    End end = Whole;
};
Gathered gather(clsEstimate &, const std::function<bool(int level)> &goOn);

// Writes the supplier's tag into the line at that position. False: no line of that name stands there any longer.
bool setSupplier(clsEstimate &, const QString &position, const QString &item, const QString &tag);

struct Payment {
    QDate date;
    int supplierNumber;
    QString supplier;
    QString item;
    Money amount;
};
QDate payDay(const QString &delivery); // by the company's terms
std::vector<Payment> payments(const std::vector<Order> &);

}
