#include "tax.h"

#include "document/data/cover.h"
#include "shell/config/cover_contents.h"
#include "shell/config/office_tax.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>

static_assert(basEstimate::taxContent == Cover::Tax - 1);

namespace basEstimate {

namespace {

constexpr int highestRate = 250; // in tenths of a percent; any other is a slip of the pen

struct TaxRule {
    enum Kind { Nothing, Sum, Added, Included } kind = Nothing;
    Money sum;                 // It is added as it is.
    std::optional<Money> rate; // In tenths of a percent; without one it is the company's.
    Rounding rounding = Rounding::AsSet;
};

// What a rule makes of any sum: so many tenths of a percent, and so much besides.
struct Tax {
    Money rate, fixed;
};

constexpr auto anyWidth = QRegularExpression::UseUnicodePropertiesOption;

// Behind 税率, or directly behind 外税 or 内税 what can only be a rate, or a percentage alone. Any other number in the
// text counts the floors, or the instalments.
QRegularExpressionMatch findRate(const QString &text)
{
    static const QRegularExpression forms[] = {
        QRegularExpression(R"(税率[\s:：(（]*([\d.．]+))", anyWidth),
        QRegularExpression(
            R"([内外]税[\s:：(（]*((?:[1１]?\d|[2２][0-4０-４])(?:[.．]\d+)?|[2２][5５])(?=\s*(?:[%％)）切捨上]|四捨|[-－+＋=＝]?\s*$)))",
            anyWidth),
        QRegularExpression(R"(^\s*(?:消費税等?[\s:：]*)?([\d.．]+)\s*[%％]\s*$)", anyWidth)};
    for (const QRegularExpression &form : forms)
        if (auto match = form.match(text); match.hasMatch())
            return match;
    return {};
}

QList<Money> percentagesIn(const QString &text)
{
    static const QRegularExpression percentage(R"(([\d.．]+)\s*[%％])", anyWidth);
    QList<Money> found;
    for (const QRegularExpressionMatch &match : percentage.globalMatch(text))
        found += 10 * Money(leadingNumber(basQuillon::Z2A(match.captured(1))));
    return found;
}

std::optional<Money> namedRate(const QString &text)
{
    const auto match = findRate(text);
    if (!match.hasMatch())
        return {};
    return 10 * Money(leadingNumber(basQuillon::Z2A(match.captured(1))));
}

QString presentRate(const Company &company)
{
    return generalText(Money(company.TaxRate) / 10);
}

Rounding roundingIn(const QString &text)
{
    for (const RoundingRule &rule : RoundingRule::all)
        if (QString(rule.signs).contains(text.back()))
            return rule.way;
    return Rounding::AsSet;
}

TaxRule ruleOf(QString text)
{
    static const QRegularExpression title(R"(^消費税等?[\s:：]*)"), percent("^(.+)[%％]$");
    text = text.trimmed().remove(title);
    if (const auto number = basQuillon::plainNumber(text))
        return {TaxRule::Sum, basQuillon::ToCurrency(*number), {}, Rounding::Down};
    if (const auto match = percent.match(text); match.hasMatch())
        if (const auto number = basQuillon::plainNumber(match.captured(1)))
            return {TaxRule::Added, {}, 10 * basQuillon::ToCurrency(*number)};
    if (text.startsWith("税率") && namedRate(text))
        text.prepend("外税 ");
    if (text.isEmpty() || !QString("内税外税").contains(text.left(2)))
        return {};
    return {text.startsWith("内税") ? TaxRule::Included : TaxRule::Added, {}, namedRate(text), roundingIn(text)};
}

// Older versions took only what follows 税率 for a rate, and no tax from a text that begins otherwise.
TaxRule formerRuleOf(const QString &typed)
{
    const QString text = typed.trimmed(), figure = text.endsWith(u'%') ? text.chopped(1) : text;
    if (isNumeric(figure))
        return text == figure ? TaxRule{TaxRule::Sum, Money(leadingNumber(text)), {}, Rounding::Down}
                              : TaxRule{TaxRule::Added, {}, 10 * Money(leadingNumber(figure))};
    if (text.isEmpty() || !QString("内税外税").contains(text.left(2)))
        return {};
    TaxRule rule{text.startsWith("内税") ? TaxRule::Included : TaxRule::Added, {}, {}, roundingIn(text)};
    if (const Money rate(leadingNumber(basQuillon::Z2A(text.section("税率", 1)))); rate != 0)
        rule.rate = 10 * rate;
    return rule;
}

// For the same reason as wholeTotal it rounds an amount below 0 like one above.
Money rounded(const Company &company, Money amount, Rounding rounding)
{
    if (rounding == Rounding::AsSet)
        rounding = company.TaxRound;
    return amount < 0 ? -basQuillon::RoundOff(-amount, rounding) : basQuillon::RoundOff(amount, rounding);
}

// The total and the share of each part are reckoned with this alone, or the parts would not make the whole.
Tax taxBy(const Company &company, const TaxRule &rule)
{
    switch (rule.kind) {
    case TaxRule::Sum: return {0, rule.sum};
    case TaxRule::Added:
    case TaxRule::Included: return {rule.rate.value_or(company.TaxRate), 0};
    case TaxRule::Nothing: break;
    }
    return {};
}

Money taxIn(const Company &company, Money part, Money total, const TaxRule &rule)
{
    const auto [rate, fixed] = taxBy(company, rule);
    const Money share = total ? Money(part.number() * (fixed.number() / total.number())) : Money();
    return rounded(company, share + (part - share) * rate / (1000 + rate), rule.rounding);
}

Taxed taxed(const Company &company, Money sum, const TaxRule &rule)
{
    if (rule.kind == TaxRule::Included)
        return {sum, sum - taxIn(company, sum, sum, rule)};
    const auto [rate, fixed] = taxBy(company, rule);
    return {rounded(company, sum + fixed + sum * (rate / 1000), rule.rounding), sum};
}

// The rate with which this or an earlier year's settings make the total; none if there is no such rate.
std::optional<Money> rateBehind(const Company &company, Money total, Money sum, const TaxRule &rule)
{
    if (rule.kind != TaxRule::Added)
        return {};
    const auto makesTotal = [&](Money rate) {
        return std::ranges::any_of(RoundingRule::all, [&](const RoundingRule &each) {
            TaxRule tried = rule;
            tried.rate = rate;
            tried.rounding = rule.rounding == Rounding::AsSet ? each.way : rule.rounding;
            return total == taxed(company, sum, tried).total;
        });
    };
    if (const Money usual = rule.rate.value_or(company.TaxRate); makesTotal(usual))
        return usual;
    for (Money rate = 10; !rule.rate && rate <= highestRate; rate += 10)
        if (makesTotal(rate))
            return rate;
    return {};
}

// What has made this total of the sum: the text as it is read today, or as it once was; none if neither has.
std::optional<TaxRule> ruleBehind(const Company &company, Money total, Money sum, const QString &text)
{
    for (TaxRule rule : {ruleOf(text), formerRuleOf(text)}) {
        if (const auto rate = rateBehind(company, total, sum, rule))
            rule.rate = rate;
        else if (taxed(company, sum, rule).total != total)
            continue;
        return rule;
    }
    return {};
}

}

Money taxRate(const Company &company, const QString &text)
{
    return ruleOf(text).rate.value_or(company.TaxRate);
}

// The company's rate is the one of today's law.
static Money rateOf(const Company &company, QDate issued)
{
    const int then = basQuillon::lawfulTaxRate(issued);
    return then == basQuillon::lawfulTaxRate(now().date()) ? company.TaxRate : then;
}

Money totalOf(const Company &company, QDate issued, Money sum, const QString &text)
{
    const OnError skip{Answer::Next};
    TaxRule rule = ruleOf(text);
    if (rule.kind != TaxRule::Added || rule.rate || !issued.isValid())
        return coverTotal(company, sum, text, {}).total;
    rule.rate = rateOf(company, issued);
    return taxed(company, wholeTotal(sum), rule).total;
}

// Behind "外税" or "内税", and before what the text says of the rounding.
static QString withRate(const QString &text, Money rate)
{
    static const QRegularExpression kind("^(\\s*(?:消費税等?[\\s:：]*)?[内外]税)");
    return QString(text).replace(kind, "\\1 税率" + basQuillon::A2Z(generalText(rate / 10)) + "％");
}

QString taxWithRate(const Company &company, const QString &text)
{
    return ruleOf(text).rate ? text : withRate(text, company.TaxRate);
}

QString taxWithRate(const Company &company, const QString &text, Money sum, const QString &total, QDate issued)
{
    const TaxRule rule = ruleOf(text);
    if (rule.rate)
        return text;
    if (rule.kind == TaxRule::Included && issued.isValid())
        return withRate(text, rateOf(company, issued));
    return withRate(
        text, rateBehind(company, basQuillon::ToCurrency(total), wholeTotal(sum), rule).value_or(company.TaxRate));
}

QString taxWithRate(const Company &company, const Cover &cover)
{
    const QString text = cover.Face.value(Cover::Tax);
    const Cover::Stored &was = cover.stored;
    return text == was.tax ? taxWithRate(company, text, was.sum, was.total, cover.issueDate)
                           : taxWithRate(company, text);
}

QString taxKind(const QString &text)
{
    switch (ruleOf(text).kind) {
    case TaxRule::Added: return "外税";
    case TaxRule::Included: return "内税";
    case TaxRule::Sum:
    case TaxRule::Nothing: break;
    }
    return text.contains("税抜") ? "税抜" : "";
}

void noteTypedTax(Cover &cover, Money sum)
{
    const OnError skip{Answer::Next};
    if (const Money tax = ruleOf(cover.Face.value(Cover::Tax)).sum; tax != cover.typedTax.tax)
        cover.typedTax = {tax, floor(sum)};
}

bool lacksTax(const QString &text)
{
    const bool speaksOfTax =
        text.contains("外税") || text.contains("内税") || text.contains("税率") || !percentagesIn(text).isEmpty();
    return ruleOf(text).kind == TaxRule::Nothing && !text.contains("税抜") && (speaksOfTax || text.trimmed().isEmpty());
}

QString doubtAbout(const Company &company, const QString &text)
{
    const TaxRule rule = ruleOf(text);
    const QString quoted = "「" + text.trimmed() + "」";
    if (!text.trimmed().isEmpty() && lacksTax(text))
        return quoted + "では消費税を計算しません。\r「外税」「内税」「税抜」のどれかから書き始めてください。";
    const QString yen = generalText(rule.sum);
    if (rule.sum >= 1 && 10 * rule.sum <= highestRate)
        return quoted + "は、" + yen + "円の消費税として計算します。税率のときは「" + yen + "%」と書きます。";
    if (rule.kind != TaxRule::Added && rule.kind != TaxRule::Included)
        return {};
    const Money rate = rule.rate.value_or(company.TaxRate);
    const QList<Money> named = percentagesIn(text);
    const bool isClear = rate <= highestRate && named.count(rate) == named.size();
    return isClear ? QString() : quoted + "は、税率" + generalText(rate / 10) + "%として計算します。";
}

QString atPresentRate(const Company &company, const QString &text)
{
    const TaxRule rule = ruleOf(text);
    if (!rule.rate || !*rule.rate || *rule.rate == company.TaxRate)
        return text;
    const auto match = findRate(text);
    const bool isWide = match.captured(1).front() > u'9';
    return QString(text).replace(match.capturedStart(1), match.capturedLength(1),
                                 isWide ? basQuillon::A2Z(presentRate(company)) : presentRate(company));
}

QString ofToday(const Company &company, const QString &text)
{
    return taxWithRate(company, atPresentRate(company, text));
}

QString rateQuestion(const Company &company, const QString &text)
{
    return "表紙の消費税は「" + text.trimmed() + "」です。\r" + presentRate(company) + "%にしますか";
}

Money includedTax(const Company &company, Money part, const QString &text, Money sum, Money total)
{
    const OnError skip{Answer::Next};
    return taxIn(company, part, total, ruleBehind(company, total, wholeTotal(sum), text).value_or(ruleOf(text)));
}

Taxed TaxCalc(const Company &company, Money amount, const QString &text)
{
    const OnError skip{Answer::Next};
    return taxed(company, amount, ruleOf(text));
}

Taxed coverTotal(const Company &company, Money sum, const QString &text, const QString &stored, Reading reading)
{
    const OnError skip{Answer::Next};
    sum = wholeTotal(sum);
    Taxed taxed = TaxCalc(company, sum, text);
    taxed.total = wholeTotal(taxed.total);
    const Money was = basQuillon::ToCurrency(stored);
    const bool wasCutDownward = sum < 0 && was == taxed.total - 1; // as earlier versions did below 0
    const auto isMade = [&] {
        return rateBehind(company, was, sum, ruleOf(text)) ||
               (reading == Reading::AsStored && ruleBehind(company, was, sum, text));
    };
    if (was != taxed.total && !stored.isEmpty() && (wasCutDownward || isMade()))
        taxed.total = was;
    return taxed;
}

Taxed coverTotal(const Company &company, const Cover &cover, Money sum)
{
    const Cover::Stored &was = cover.stored;
    const bool isStored = wholeTotal(sum) == was.sum && cover.Face.value(Cover::Tax) == was.tax;
    return coverTotal(company, sum, taxWithRate(company, cover), isStored ? was.total : QString());
}

bool isOfFormerReading(const Company &company, const Cover &cover)
{
    const auto &[sum, tax, total] = cover.stored;
    const auto read = [&](Reading reading) { return coverTotal(company, sum, tax, total, reading).total; };
    return !total.isEmpty() && tax == cover.Face.value(Cover::Tax) && read(Reading::AsStored) != read(Reading::AsToday);
}

}
