// The total of a cover: the sum of the document in whole yen, with the tax as its tax text says.
#pragma once

#include "platform/values/money.h"

#include <optional>
#include <QStringList>

struct Cover;

namespace basEstimate {

struct Taxed {
    Money total; // the amount to show
    Money net;   // It lacks an included tax.
};

// The tax text of a cover says "外税", "内税" or a sum, and may name a rate. Its last sign decides the rounding: "+" or
// "上げ" up, "-" or "捨て" down, "=" or "四捨五入" to the nearest. What it leaves open is as the company has it.
Taxed TaxCalc(Money amount, const QString &text);

// The same, for the sum of a document; but a total that was stored for this very sum and text stands, whatever rate or
// rounding the settings have by now.
Taxed coverTotal(const Cover &, Money sum);
Taxed coverTotal(Money sum, const QString &text, const QString &stored);

// What a document that is paid in parts asks for this time; none when it asks for its whole total.
std::optional<Money> claimedPart(const QStringList &Face);

Money taxRate(const QString &text); // It is in tenths of a percent; a text that names none has the company's.

// The tax in a part of the total, for the sum of the document; 0 when the tax text speaks of no tax.
Money includedTax(Money part, const Cover &, Money sum);

}
