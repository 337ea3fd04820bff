#pragma once

#include <QString>

// One line of the price list on its way into a document. Prices are texts, since they may be formulas.
struct QuoteLine {
    QString name;
    QString specification;
    QString unit;
    QString costPrice;
    QString costName;
    QString price; // It comes from the chosen price line.
    QString listPrice;
    QString costSpecification;
    bool isNamedAbove = false; // The name is that of a row above, and needs no second line.

    bool operator==(const QuoteLine &) const = default;
};
