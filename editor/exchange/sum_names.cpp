#include "sum_names.h"

#include <QRegularExpression>
#include <QStringList>

namespace {

constexpr auto unicode = QRegularExpression::UseUnicodePropertiesOption;

// "【小　計】", "計 (2)" and "工事価格（千円未満切捨て）" without what stands around the word
QString wordOf(const QString &name)
{
    static const QRegularExpression blank(R"(\s)"), front(R"(^[\p{P}\p{S}]+)", unicode),
        end(R"((?:(?<=.)[(（\[［【〔<＜].*|[\p{P}\p{S}]+|(?<=計)(?:※.*|税.{1,2}|[\dA-ZＡ-Ｚ①-⑳]{1,2}))$)", unicode);
    return QString(name).remove(blank).remove(front).remove(end);
}

}

int levelNamed(const QString &name)
{
    static const QRegularExpression sum(
        "([小中大合総]?)(?:(?<=仮設)|(?<!設|時|会|統|歪|温度|湿度|照度|濃度|速度|流量|雨量|電力|圧力|応力|水位|風速|"
        "流速|土圧|水圧|傾斜|沈下|変位|伸縮|騒音|振動|ひずみ))計$");
    const auto match = sum.match(wordOf(name));
    if (!match.hasMatch())
        return 0;
    const QString size = match.captured(1);
    return size == "大" || size == "総" ? 3 : size == "中" || size == "合" ? 2 : 1;
}

bool namesCosts(const QString &name)
{
    static const QStringList names{"直接工事費", "純工事費", "工事原価",   "工事価格",
                                   "本工事費",   "総工事費", "請負工事費", "請負代金額"};
    return names.contains(wordOf(name));
}

static bool namesAgreed(const QString &name)
{
    static const QRegularExpression agreed("^(?:差引)?(?:改め?|改メ)(?:計|合計|金額)?$");
    return agreed.match(wordOf(name)).hasMatch();
}

bool namesSum(const QString &name)
{
    return levelNamed(name) > 0 || namesCosts(name) || namesAgreed(name);
}

bool namesTotal(const QString &name)
{
    static const QRegularExpression total("(?:総額|(?:見積|請負|契約|請求|決定|税込|税抜|合計|差引)金?額)$");
    return levelNamed(name) > 1 || namesCosts(name) || namesAgreed(name) || total.match(wordOf(name)).hasMatch();
}

bool isCalledSum(const QString &name)
{
    static const QRegularExpression sum("^(?:[小中大合総]|総合)?計$");
    return sum.match(wordOf(name)).hasMatch();
}

bool namesTax(const QString &name)
{
    static const QRegularExpression tax(R"(^\W*(?:内|うち)?\W*(?:地方)?消費税)", unicode);
    return tax.match(name).hasMatch();
}

bool namesPage(const QString &name)
{
    static const QRegularExpression page("(?:[頁葉]|ページ|ﾍﾟｰｼﾞ).*(?:計|繰)|^(?:[次前](?:へ|より))?繰り?越|累計$");
    return page.match(wordOf(name)).hasMatch();
}

bool namesCarried(const QString &name)
{
    static const QRegularExpression carried("前.*繰|(?:より|から)繰");
    return namesPage(name) && carried.match(wordOf(name)).hasMatch();
}

bool namesUnitPrice(const QString &name)
{
    static const QRegularExpression price("(?:当た?り|あたり)(?:の?(?:単価|代価|金額|価格))?$");
    return price.match(wordOf(name)).hasMatch();
}
