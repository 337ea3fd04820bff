#include "plain_number.h"

#include "text_conversion.h"

#include <QRegularExpression>

namespace basQuillon {

static QChar plainSign(QChar c)
{
    if (c.isSpace())
        return u' ';
    if (QStringView(u"▲△−–—―‐ー").contains(c)) // The last comes from the minus key while kana are typed.
        return u'-';
    return c == u'¥' ? u'\\' : c;
}

std::optional<QString> plainNumber(const QString &written)
{
    if (isNumeric(written))
        return written.trimmed();
    static const QRegularExpression front(R"(^\s*[金@]? *([-+]?) *(\\?) *)"),
        end(R"((?<=\d)(?: *円[也整]?)?[-. ]*(?:[※*]\d*)?(?: *[(\[【][^\d()][^()]*[)\]】])? *[※*]?\s*$)"),
        bracketed(R"(^\((\\?[\d,. ]+?)円?\)$)"), grouping(R"((?<=\d) (?=\d{3}(?!\d)))");
    QString text = written;
    std::ranges::transform(text, text.begin(), plainSign);
    text = Z2A(text).replace(front, "\\1\\2").remove(end).replace(bracketed, "-\\1").remove(grouping);
    return isNumeric(text) ? std::optional(text) : std::nullopt;
}

}
