#include "tax.h"

#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

namespace basEstimate {

Rounding taxRounding(const QString &text)
{
    const QString last = text.right(1);
    const auto isOneOf = [&](const char *signs) { return QString(signs).contains(last); };
    if (isOneOf("+上げ＋"))
        return Rounding::Up;
    if (isOneOf("-捨て－"))
        return Rounding::Down;
    return isOneOf("=入＝") ? Rounding::HalfUp : Rounding::AsSet;
}

Money taxRate(const QString &text)
{
    const qsizetype named = text.indexOf("税率");
    const Money rate = named < 0 ? Money() : 10 * Money(leadingNumber(basQuillon::Z2A(text.mid(named + 2))));
    return rate ? rate : company.TaxRate;
}

Money TaxCalc(Money &amount, QString &text)
{
    const OnError skip{Answer::Next};
    text = text.trimmed();
    if (text.endsWith(u'%') && isNumeric(text.chopped(1)))
        return basQuillon::RoundOff(amount * (100 + Money(leadingNumber(text))) / 100, Rounding::AsSet);
    if (!text.isEmpty() && isNumeric(text))
        return amount + Money(leadingNumber(text));
    if (text.isEmpty() || !QString("内税外税").contains(text.left(2)))
        return amount;

    const Money rate = taxRate(text);
    if (text.startsWith("内税")) {
        const Money whole = amount;
        amount -= basQuillon::RoundOff(amount * rate / (1000 + rate), taxRounding(text));
        return whole;
    }
    return basQuillon::RoundOff(amount + amount * rate / 1000, taxRounding(text));
}

}
