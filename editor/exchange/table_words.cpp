#include "table_words.h"

#include "platform/values/value.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <QRegularExpression>
#include <QStringList>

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

bool namesOnlySum(const QString &name)
{
    static const QRegularExpression word("^(?:(?:[小中大合総頁]|.*[工事費])?計|純工事費|工事原価|工事価格)$");
    return word.match(wordOf(name)).hasMatch();
}

bool isBlankOrSum(const QStringList &row)
{
    return std::ranges::all_of(row, [](const QString &cell) { return cell.isEmpty() || namesOnlySum(cell); });
}

int levelNamedBy(const QString &name)
{
    static const QStringList words[] = {{}, {"小計", "計"}, {"中計"}, {"大計", "合計", "総合計", "総計"}};
    const auto named = std::ranges::find_if(words, [word = wordOf(name)](const auto &it) { return it.contains(word); });
    return named == std::end(words) ? 0 : int(named - words);
}

Called calledBy(const QString &name)
{
    // but no 内　部　足　場
    static const QRegularExpression aside(R"(^\W*(?:うち(?!っ)|内(?=[、，,)）:：]|\s++(?!\S(?:\s|$)))|参考)|内数\W*$)",
                                          unicode);
    static const std::pair<Called, QRegularExpression> words[] = {
        {Called::Discount, QRegularExpression("(?:値引|減額|控除)(?!.*[前後])")},
        {Called::Tax, QRegularExpression(R"(^内?(?:(?:地方)?消費税(?![込抜別])|税\d*$))", unicode)},
        {Called::Aside,
         QRegularExpression(R"((?:当た?り|あたり)(?:の?(?:単価|代価|金額|価格))?$|^(?:税率)?\d+[%％]対象)")},
        {Called::Page, QRegularExpression("(?:[頁葉]|ページ|ﾍﾟｰｼﾞ).*(?:計|繰)|繰り?越|累計$|^[前次][頁葉]")},
        {Called::Item, QRegularExpression("(?:(?<!仮)設|[会時統])計$|増額$|材料価格$")},
        {Called::Total, QRegularExpression("(?:[合総]計|額|価格|原価|後|改め?|改メ)$|^(?:" + costs + ")計?$")},
        {Called::Sum, QRegularExpression("計$")}};
    if (aside.match(name).hasMatch())
        return Called::Aside;
    const QString word = wordOf(name);
    const auto called = std::ranges::find_if(words, [&](const auto &it) { return it.second.match(word).hasMatch(); });
    return called == std::end(words) ? Called::Item : called->first;
}

std::optional<Money> figureIn(const QString &cell)
{
    constexpr int decimals = 4;
    static const QRegularExpression nothing(R"(^[\s\\¥￥]*[-－−–—―‐ー]+\s*$)");
    if (nothing.match(cell).hasMatch())
        return Money();
    if (std::ranges::none_of(cell, [](QChar character) { return character.isDigit(); }))
        return {};
    static const QRegularExpression old(R"(^[(（][\d.,]+[)）]\s+(?=\S)|(?<=\S)\s+[(（][\d.,]+[)）]$)"); // "(120) 130"
    const bool isShare = cell.endsWith(u'%') || cell.endsWith(u'％');
    QString plain = basQuillon::plainNumber(QString(isShare ? cell.chopped(1) : cell).remove(old)).value_or(QString());
    if (const qsizetype point = plain.indexOf(u'.'); point >= 0 && !plain.contains(u'e', Qt::CaseInsensitive))
        plain.truncate(point + 1 + decimals);
    const auto number = toMoney(plain);
    return number && isShare ? *number / 100 : number;
}

std::optional<CountedUnit> countedUnitIn(const QString &cell)
{
    static const QRegularExpression both(R"(^([\d.,．，]+|一(?=式)) *((?!円)[\p{L}\p{So}%％].*)$)", unicode);
    const auto match = both.match(cell);
    if (!match.hasMatch())
        return {};
    return CountedUnit{match.captured(1).replace(u'一', u'1'), match.captured(2)};
}
