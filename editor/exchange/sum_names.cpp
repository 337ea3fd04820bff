#include "sum_names.h"

#include <algorithm>
#include <QRegularExpression>

namespace {

constexpr auto unicode = QRegularExpression::UseUnicodePropertiesOption;

// "【小　計】", "計 (2)" and "工事価格（千円未満切捨て）" without what stands around the word
QString wordOf(const QString &name)
{
    static const QRegularExpression blank(R"(\s)", unicode), front(R"(^[\p{P}\p{S}]+)", unicode),
        end(R"((?:(?<=.)[(（\[［【〔<＜].*|[\p{P}\p{S}]+|(?<=計)(?:※.*|税.{1,2}|[\dA-ZＡ-Ｚ①-⑳]{1,2}))$)", unicode);
    return QString(name).remove(blank).remove(front).remove(end);
}

const QString costs = "(?:直接|純|本|総|請負)?工事費|工事原価|工事価格|請負代金額";

}

bool namesCosts(const QString &name)
{
    static const QRegularExpression word("^(?:" + costs + ")$");
    return word.match(wordOf(name)).hasMatch();
}

bool namesSum(const QString &name)
{
    const Called called = calledBy(name);
    return called == Called::Sum || called == Called::Total;
}

Called calledBy(const QString &name)
{
    static const QRegularExpression discount("(?:値引|減額|控除)(?!.*[前後])"),
        tax(R"(^(?:内|うち)?(?:(?:地方)?消費税(?![込抜別])|税\d*$))", unicode),
        aside(R"(^\W*(?:うち(?!っ)|内(?=[\s、，,)）:：])|参考)|内数\W*$)", unicode),
        perUnit("(?:当た?り|あたり)(?:の?(?:単価|代価|金額|価格))?$");
    static const std::pair<Called, QRegularExpression> others[] = {
        {Called::Page, QRegularExpression("(?:[頁葉]|ページ|ﾍﾟｰｼﾞ).*(?:計|繰)|繰り?越|累計$")},
        {Called::Item, QRegularExpression("(?:(?<!仮)設|[会時統])計$|増額$|材料価格$")},
        {Called::Total, QRegularExpression("(?:[合総]計|額|価格|原価|後|改め?|改メ)$|^(?:" + costs + ")計?$")},
        {Called::Sum, QRegularExpression("計$")}};
    const QString word = wordOf(name);
    if (discount.match(word).hasMatch())
        return Called::Discount;
    if (tax.match(word).hasMatch())
        return Called::Tax;
    if (aside.match(name).hasMatch() || perUnit.match(word).hasMatch())
        return Called::Aside;
    const auto called = std::ranges::find_if(others, [&](const auto &it) { return it.second.match(word).hasMatch(); });
    return called == std::end(others) ? Called::Item : called->first;
}
