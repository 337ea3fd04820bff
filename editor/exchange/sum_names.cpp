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

const QString like = "(?:(?<=仮設)|(?<![設会統時]))計$"; // and no 設計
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
    return called >= Called::LikeSum && called <= Called::Total;
}

bool namesUnitPrice(const QString &text)
{
    static const QRegularExpression word("(?:当た?り|あたり)(?:の?(?:単価|代価|金額|価格))?$");
    return word.match(wordOf(text)).hasMatch();
}

Called calledBy(const QString &name)
{
    static const QRegularExpression tax(R"(^(?:内|うち)?(?:(?:地方)?消費税(?![込抜別])|税\d*$))", unicode),
        aside(R"(^\W*(?:うち(?!っ)|内(?=[\s、，,)）:：])|参考)|内数\W*$)", unicode),
        offer(R"((?:(?:[\dA-ZＡ-Ｚ甲乙丙別代]|代替)案|プラン[\dA-ZＡ-Ｚ]|オプション|別途工事)(?![件内]|.*計$))");
    static const std::pair<Called, QRegularExpression> sums[] = {
        {Called::Page, QRegularExpression("(?:[頁葉]|ページ|ﾍﾟｰｼﾞ).*(?:計|繰)|^(?:[次前](?:へ|より))?繰り?越|累計$")},
        {Called::Total, QRegularExpression("^(?:(?:大|合|総|総合)計|(?:" + costs +
                                           ")計?)$|^(?:差引)?(?:改め?|改メ)(?:合?計|金額)?$|^出精(?!値引)|総額$|"
                                           "(?:見積|請負|契約|請求|決定|税込|税抜|合計|差引)金?額$")},
        {Called::Sum, QRegularExpression("^[小中]?計$|案[小中合]?計$")},
        {Called::LikeSum, QRegularExpression(like)}};
    const QString word = wordOf(name);
    if (tax.match(word).hasMatch())
        return Called::Tax;
    if (aside.match(name).hasMatch() || offer.match(word).hasMatch())
        return Called::Aside;
    const auto called = std::ranges::find_if(sums, [&](const auto &it) { return it.second.match(word).hasMatch(); });
    return called == std::end(sums) ? Called::Item : called->first;
}
