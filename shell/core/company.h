// What holds for the whole firm: its address, units, rates, tax and terms of payment.
#pragma once

#include "rounding.h"
#include "platform/values/money.h"
#include "platform/values/value.h"

#include <array>
#include <QList>
#include <QStringList>

struct Company {
    QString CompanyName;
    QStringList CompanyData; // The name is followed by three lines of address.
    QString CompanyHome, MailAddress, MailPassword;
    // The three texts hold the units' key characters, their names parted by tabs, and the automatic conversion.
    QStringList UnitTable{"", "", ""};
    QList<Value> RateTable; // A rate in percent is followed by its rounding code.
    int TaxRate = 50;       // The unit is a tenth of a percent.
    Rounding TaxRound = Rounding::Down;
    int PayClose = 31, PayMonth = 1, PayDay = 31;
    QStringList DateForm{"//0", "//0", "0"};
    bool DosCompat = true; // The files keep within the limits of the program's DOS version.
    // The first row has the old codes of user-defined characters, the second what each has become.
    std::array<std::array<int, 24>, 2> DosCodeTable = userCodes();
    bool operator==(const Company &) const = default;

private:
    static constexpr std::array<std::array<int, 24>, 2> userCodes()
    {
        std::array<std::array<int, 24>, 2> table{};
        for (int i = 0; i < 24; ++i) {
            table[0][i] = 0xEBA1 + i;
            table[1][i] = 0xF780 + i;
        }
        return table;
    }
};
inline Company company;
