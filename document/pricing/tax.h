// The total of a cover: the sum of the document in whole yen, with the tax as its tax text says.
#pragma once

#include "platform/values/money.h"

#include <QDate>
#include <QString>

struct Company;
struct Cover;

namespace basEstimate {

struct Taxed {
    Money total; // the amount to show
    Money net;   // It lacks an included tax.
};

// Whole yen of what a document comes to. Lines are cut downward by floor, but this towards 0: a bill and the one that
// takes it back must add up to 0.
inline Money wholeTotal(Money amount)
{
    return trunc(amount);
}

// The tax text of a cover says "外税", "内税" or a sum, and may name a rate. Its last sign decides the rounding: "+" or
// "上げ" up, "-" or "捨て" down, "=" or "四捨五入" to the nearest. What it leaves open is as the company has it.
Taxed TaxCalc(const Company &, Money amount, const QString &text);

// The same, for the sum of a document; but a total that was stored for this very sum and text stands, whatever rate or
// rounding the settings have by now, and also if it was made while such a text was read otherwise. A copy begins anew.
enum class Reading { AsStored, AsToday };
Taxed coverTotal(const Company &, const Cover &, Money sum);
Taxed coverTotal(const Company &, Money sum, const QString &text, const QString &stored, Reading = Reading::AsStored);
bool isOfFormerReading(const Company &, const Cover &); // The next change of the sum ends its stored total.

// The tax text with its rate, so that no other station or year reads it with another one. Where it names none, that is
// the rate with which the document's total was made, or else the company's.
QString taxWithRate(const Company &, const Cover &);
QString taxWithRate(const Company &, const QString &text, Money sum, const QString &total,
                    QDate issued); // of a stored cover
QString taxWithRate(const Company &, const QString &text);

Money taxRate(const Company &,
              const QString &text); // It is in tenths of a percent; a text that names none has the company's.

// "外税", "内税", "税抜": what the text makes of the amounts; nothing where it does not speak of tax.
QString taxKind(const QString &text);

// A tax that was typed as a sum stays when the lines change. Call it with their sum whenever text or lines may be
// others.
void noteTypedTax(Cover &, Money sum);

// Nobody has said what becomes of the tax: there is no text, or one like "別途10%", which only speaks of it.
bool lacksTax(const QString &text);

// What to tell a user whose text can be read as another tax than the one that it makes; usually nothing.
QString doubtAbout(const Company &, const QString &text);

// For the oldest files, which keep no total: a text without a rate means that of its day.
Money totalOf(const Company &, QDate issued, Money sum, const QString &text);

// A document that gets a new date takes today's tax. The user is asked before a rate that its text names is replaced.
QString atPresentRate(const Company &, const QString &text); // the same text if it names no other rate
QString ofToday(const Company &, const QString &text);       // with today's rate, if it has a place for one
QString rateQuestion(const Company &, const QString &text);

// The tax in a part of the total, which the text has made of the sum; 0 when it speaks of no tax.
Money includedTax(const Company &, Money part, const QString &text, Money sum, Money total);

}
