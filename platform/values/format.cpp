#include "dates.h"
#include "decimal.h"
#include "value.h"

namespace {

struct Token {
    enum Kind { Literal, Digit, Zero, Point } kind;
    QChar c;
};

struct NumberPattern {
    QVarLengthArray<Token, 48> tokens;
    int whole = 0, places = 0, percent = 0; // digits before the point, behind it
    bool grouped = false;

    // Up to three sections: "above 0;below 0;0". One that is missing or empty leaves no tokens.
    NumberPattern(QStringView pattern, int section)
    {
        bool fraction = false;
        for (qsizetype i = 0; i < pattern.size(); ++i) {
            const QChar c = pattern[i];
            switch (c.unicode()) {
            case '#':
            case '0':
                tokens.append({c == '0' ? Token::Zero : Token::Digit, c});
                ++(fraction ? places : whole);
                break;
            case '.':
                tokens.append({fraction ? Token::Literal : Token::Point, c});
                fraction = true;
                break;
            case ',': grouped = true; break;
            case ';':
                if (section-- == 0)
                    return;
                tokens.clear();
                whole = places = percent = 0;
                grouped = fraction = false;
                break;
            case '"': {
                const qsizetype end = pattern.indexOf('"', i + 1);
                if (end < 0)
                    fail(Err::BadCall);
                for (++i; i < end; ++i)
                    tokens.append({Token::Literal, pattern[i]});
                break;
            }
            case '\\':
                if (++i == pattern.size())
                    fail(Err::BadCall);
                tokens.append({Token::Literal, pattern[i]});
                break;
            case '%': ++percent; [[fallthrough]];
            default: tokens.append({Token::Literal, c});
            }
        }
        if (section > 0)
            tokens.clear();
    }
};

QString formatNumber(Decimal number, QStringView text)
{
    const int section = !text.contains(u';') ? 0 : number.digits.isEmpty() ? 2 : number.negative ? 1 : 0;
    NumberPattern pattern(text, section);
    if (pattern.tokens.isEmpty())
        pattern = NumberPattern(text, 0);
    else if (section == 1)
        number.negative = false; // the pattern has its own sign
    if (!number.digits.isEmpty())
        number.point += 2 * pattern.percent;
    number.round(pattern.places);

    QVarLengthArray<QChar, 64> result;
    if (number.negative)
        result.append('-');
    const int count = int(number.digits.size());
    const auto digit = [&](int i) { return QChar(i >= 0 && i < count ? number.digits[i] : '0'); };
    int left = pattern.whole; // digits still to come before the point
    bool begun = false;
    const auto put = [&](int place) { // place: digits from here to the point
        result.append(digit(number.point - place));
        begun = true;
        if (pattern.grouped && place > 1 && place % 3 == 1)
            result.append(',');
    };
    int decimal = 0;
    bool fraction = false;
    for (const Token &token : pattern.tokens) {
        if (token.kind == Token::Literal || token.kind == Token::Point) {
            if (token.kind == Token::Point && !pattern.whole)
                for (int place = number.point; place > 0; --place)
                    put(place);
            fraction = fraction || token.kind == Token::Point;
            result.append(token.c);
        }
        else if (fraction) {
            if (token.kind == Token::Zero || number.point + decimal < count)
                result.append(digit(number.point + decimal));
            ++decimal;
        }
        else {
            if (left == pattern.whole)
                for (int place = number.point; place > left; --place)
                    put(place);
            if (begun || token.kind == Token::Zero || number.point >= left)
                put(left);
            --left;
        }
    }
    return QString(result.data(), result.size());
}

}

QString format(const Value &value, const QString &pattern, At at)
{
    if (pattern.isEmpty())
        return value.text();
    return resumable(at, [&] {
        if (isDatePattern(pattern)) {
            const QDateTime date = value.date();
            return date.isValid() ? formatDate(date, pattern) : value.text();
        }
        if (const auto *money = std::get_if<Money>(&value.data))
            return formatNumber(Decimal(*money), pattern);
        if (!value.isText())
            return formatNumber(Decimal(value.number()), pattern);
        const auto read = Decimal::read(std::get<QString>(value.data));
        return read ? formatNumber(*read, pattern) : value.text();
    });
}
