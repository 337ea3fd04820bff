// The total of a cover: the sum of the document in whole yen, with the tax as its tax text says.
#pragma once

#include "platform/values/money.h"
#include "shell/core/rounding.h"

#include <optional>
#include <QStringList>

struct Cover;

namespace basEstimate {

// The amount to show for the tax text of the cover; for an included tax the amount becomes the one without it.
Money TaxCalc(Money &amount, QString &text);

// The same, for the sum of a document; but a total that was stored for this very sum and text stands, whatever rate or
// rounding the settings have by now.
Money coverTotal(const Cover &, Money &sum);
Money coverTotal(Money &sum, QString text, const QString &stored);

// What a document that is paid in parts asks for this time; none when it asks for its whole total.
std::optional<Money> claimedPart(const QStringList &Face);

Money taxRate(const QString &text); // It is in tenths of a percent; a text that names none has the company's.
Rounding taxRounding(const QString &text);

// The tax in a part of the total, for the sum of the document; 0 when the tax text speaks of no tax.
Money includedTax(Money part, const Cover &, Money sum);

}
