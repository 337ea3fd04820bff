#include "tax.h"

#include "document/data/cover.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"

#include <algorithm>
#include <array>
#include <QRegularExpression>

namespace basEstimate {

namespace {

struct TaxRule {
    enum Kind { Nothing, Sum, Added, Included } kind = Nothing;
    Money sum;                 // It is added as it is.
    std::optional<Money> rate; // In tenths of a percent; without one it is the company's.
    Rounding rounding = Rounding::AsSet;
};

std::optional<Money> namedRate(const QString &text)
{
    static const QRegularExpression forms[] = {QRegularExpression(R"(税率 *([\d.]+))"),
                                               QRegularExpression(R"(([\d.]+) *%)"),
                                               QRegularExpression(R"((?<![\d,./])(\d\d?)(?![\d,./年月日]))")};
    const QString plain = basQuillon::Z2A(text);
    for (const QRegularExpression &form : forms)
        if (const auto match = form.match(plain); match.hasMatch())
            return 10 * Money(leadingNumber(match.captured(1)));
    return {};
}

Rounding roundingIn(const QString &text)
{
    const QString last = text.right(1);
    const auto isOneOf = [&](const char *signs) { return QString(signs).contains(last); };
    if (isOneOf("+上げ＋"))
        return Rounding::Up;
    if (isOneOf("-捨て－"))
        return Rounding::Down;
    return isOneOf("=入＝") ? Rounding::HalfUp : Rounding::AsSet;
}

TaxRule ruleOf(QString text)
{
    static const QRegularExpression title(R"(^消費税等?[\s:：]*)"), percent("^(.+)[%％]$");
    text = text.trimmed().remove(title);
    if (const auto number = basQuillon::plainNumber(text))
        return {TaxRule::Sum, basQuillon::ToCurrency(*number)};
    if (const auto match = percent.match(text); match.hasMatch())
        if (const auto number = basQuillon::plainNumber(match.captured(1)))
            return {TaxRule::Added, {}, 10 * basQuillon::ToCurrency(*number)};
    if (text.startsWith("税率") && namedRate(text))
        text.prepend("外税 ");
    if (text.isEmpty() || !QString("内税外税").contains(text.left(2)))
        return {};
    return {text.startsWith("内税") ? TaxRule::Included : TaxRule::Added, {}, namedRate(text), roundingIn(text)};
}

Money withTax(Money amount, Money rate, Rounding rounding)
{
    return basQuillon::RoundOff(amount + amount * (rate / 1000), rounding);
}

Money taxIn(Money whole, const TaxRule &rule)
{
    const Money rate = rule.rate.value_or(company.TaxRate);
    return basQuillon::RoundOff(whole * rate / (1000 + rate), rule.rounding);
}

// The rate with which this or an earlier year's settings make the total; none if there is no such rate.
std::optional<Money> rateBehind(Money total, Money sum, const TaxRule &rule)
{
    constexpr int highestRate = 250;
    if (rule.kind != TaxRule::Added)
        return {};
    const auto makesTotal = [&](Money rate) {
        return std::ranges::any_of(std::array{Rounding::Down, Rounding::HalfUp, Rounding::Up}, [&](Rounding rounding) {
            return total == withTax(sum, rate, rule.rounding == Rounding::AsSet ? rounding : rule.rounding);
        });
    };
    if (const Money usual = rule.rate.value_or(company.TaxRate); makesTotal(usual))
        return usual;
    for (Money rate = 10; !rule.rate && rate <= highestRate; rate += 10)
        if (makesTotal(rate))
            return rate;
    return {};
}

}

Money taxRate(const QString &text)
{
    return ruleOf(text).rate.value_or(company.TaxRate);
}

Money includedTax(Money part, const Cover &cover, Money sum)
{
    const OnError skip{Answer::Next};
    TaxRule rule = ruleOf(cover.Face.value(Cover::Tax));
    const Money whole = floor(sum);
    if (const auto rate = rateBehind(coverTotal(cover, sum).total, whole, rule))
        rule.rate = rate;
    return rule.kind == TaxRule::Added || rule.kind == TaxRule::Included ? taxIn(part, rule) : Money();
}

Taxed TaxCalc(Money amount, const QString &text)
{
    const OnError skip{Answer::Next};
    const TaxRule rule = ruleOf(text);
    switch (rule.kind) {
    case TaxRule::Sum: return {amount + rule.sum, amount};
    case TaxRule::Added: return {withTax(amount, rule.rate.value_or(company.TaxRate), rule.rounding), amount};
    case TaxRule::Included: return {amount, amount - taxIn(amount, rule)};
    case TaxRule::Nothing: break;
    }
    return {amount, amount};
}

Taxed coverTotal(Money sum, const QString &text, const QString &stored)
{
    const OnError skip{Answer::Next};
    sum = floor(sum);
    Taxed taxed = TaxCalc(sum, text);
    taxed.total = floor(taxed.total);
    if (const Money was = basQuillon::ToCurrency(stored); was != taxed.total && rateBehind(was, sum, ruleOf(text)))
        taxed.total = was;
    return taxed;
}

Taxed coverTotal(const Cover &cover, Money sum)
{
    const Cover::Stored &was = cover.stored;
    const QString tax = cover.Face.value(Cover::Tax);
    return coverTotal(sum, tax, floor(sum) == was.sum && tax == was.tax ? was.total : QString());
}

std::optional<Money> claimedPart(const QStringList &Face)
{
    const OnError skip{Answer::Next};
    const auto amount = [&](int field) { return floor(basQuillon::ToCurrency(Face.value(field))); };
    if (!amount(Cover::Received) && !amount(Cover::Later))
        return {};
    return amount(Cover::ThisTime);
}

}
