#include "plain_number.h"

#include "number_format.h"
#include "text_conversion.h"

#include <QRegularExpression>

namespace basQuillon {

static QChar plainSign(QChar c)
{
    if (c.isSpace())
        return c < u' ' ? c : u' ';            // Between two figures a tab or a line end parts two cells.
    if (QStringView(u"▲△−–—―‐ー").contains(c)) // The last comes from the minus key while kana are typed.
        return u'-';
    return c == u'¥' ? u'\\' : c;
}

std::optional<QString> plainNumber(const QString &written)
{
    if (isNumeric(written))
        return written.trimmed();
    static const QRegularExpression front(R"(^\s*[金@]? *([-+]?) *(\\?) *)"),
        end(R"((?<=\d)(?: *円[也整]?)?[-. ]*(?:※\d*|(?<= )\*\d*)?(?: *[(\[【][^\d()][^()]*[)\]】])? *[※*]?\s*$)"),
        bracketed(R"(^\((\\?[\d,. ]+?)円?\)$)"), grouping(R"((?<=\d) (?=\d{3}(?!\d)))");
    QString text = written;
    std::ranges::transform(text, text.begin(), plainSign);
    text = Z2A(text).replace(front, "\\1\\2").remove(end).replace(bracketed, "-\\1").remove(grouping);
    return isNumeric(text) ? std::optional(text) : std::nullopt;
}

QString toldAmount(Money amount)
{
    return amount ? NumFormat(amount).trimmed() : "0";
}

QString yen(Money amount)
{
    return format(amount, "#,##0") + "円";
}

char16_t plainInFormula(char16_t written)
{
    static constexpr QStringView foreign = u"×÷ー−、", own = u"*/--,";
    constexpr char16_t first = u'！', last = u'～', distance = first - u'!';
    if (const qsizetype at = foreign.indexOf(QChar(written)); at >= 0)
        return own[at].unicode();
    return written >= first && written <= last ? char16_t(written - distance) : written;
}

QString plainFormula(const QString &written)
{
    static const QRegularExpression times(R"((?<=[\d)])[xX](?=[\d(]))");
    QString text = written.trimmed();
    std::ranges::transform(text, text.begin(), [](QChar c) { return QChar(plainInFormula(c.unicode())); });
    return text.startsWith(u'=') ? text.replace(times, "*") : written;
}

}
