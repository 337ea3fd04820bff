// A number digit by digit, 0.DIGITS x 10^point: what reading, rounding and formatting share.
#pragma once

#include "money.h"

#include <optional>
#include <QString>
#include <QVarLengthArray>

struct Decimal {
    bool negative = false;
    int point = 0;
    QVarLengthArray<char, 40> digits; // none before or behind that is 0

    Decimal() = default;
    explicit Decimal(Money);
    explicit Decimal(double); // 15 significant digits
    static std::optional<Decimal> read(QStringView);

    std::optional<Money> money() const; // halves to even; none when it does not fit
    double number() const;
    QString text() const;
    void round(int places); // halves away from 0

private:
    void trim();
};
