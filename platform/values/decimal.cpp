#include "decimal.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

static bool isDigit(QChar c)
{
    return c >= '0' && c <= '9';
}

Decimal::Decimal(Money money) : negative(money.raw() < 0)
{
    quint64 rest = negative ? -quint64(money.raw()) : money.raw();
    char buffer[20], *first = std::end(buffer);
    for (; rest; rest /= 10)
        *--first = char('0' + rest % 10);
    digits.append(first, std::end(buffer) - first);
    point = int(digits.size()) - 4;
    trim();
}

Decimal::Decimal(double number) : negative(number < 0)
{
    char buffer[32]; // "-1.23456789012345e+100"
    const auto [end, _] = std::to_chars(buffer, std::end(buffer), std::abs(number), std::chars_format::scientific, 14);
    const char *exponent = std::find(buffer, end, 'e');
    if (exponent == end)
        return; // no number at all
    digits.append(buffer[0]);
    digits.append(buffer + 2, exponent - buffer - 2);
    std::from_chars(exponent + (exponent[1] == '+' ? 2 : 1), end, point);
    ++point;
    trim();
}

std::optional<Decimal> Decimal::read(QStringView text)
{
    text = text.trimmed();
    Decimal result;
    qsizetype i = 0;
    const auto take = [&](char16_t c) { return i < text.size() && text[i] == c && ++i; };
    const auto sign = [&] { return take('-') ? -1 : take('+') ? 1 : 0; };

    const int before = sign();
    take('\\');
    const int behind = before ? 0 : sign();
    result.negative = before < 0 || behind < 0;

    const qsizetype first = i;
    for (; i < text.size() && (isDigit(text[i]) || (i > first && text[i] == ',')); ++i)
        if (text[i] != ',')
            result.digits.append(text[i].toLatin1());
    result.point = int(result.digits.size());
    if (take('.'))
        for (; i < text.size() && isDigit(text[i]); ++i)
            result.digits.append(text[i].toLatin1());
    if (result.digits.isEmpty())
        return {};

    if (take('e') || take('E')) {
        const int direction = sign() < 0 ? -1 : 1;
        const qsizetype start = i;
        int exponent = 0;
        for (; i < text.size() && isDigit(text[i]); ++i)
            exponent = std::min(exponent * 10 + text[i].digitValue(), 9999);
        if (i == start)
            return {};
        result.point += direction * exponent;
    }
    if (i < text.size())
        return {};
    result.trim();
    return result;
}

void Decimal::trim()
{
    while (!digits.isEmpty() && digits.last() == '0')
        digits.removeLast();
    const qsizetype zeros = std::ranges::find_if(digits, [](char c) { return c != '0'; }) - digits.begin();
    digits.remove(0, zeros);
    point = digits.isEmpty() ? 0 : point - int(zeros);
    negative = negative && !digits.isEmpty();
}

std::optional<Money> Decimal::money() const
{
    const int places = point + 4;
    if (places < 0 || digits.isEmpty())
        return Money();
    if (places > 19)
        return {};
    quint64 raw = 0;
    for (int i = 0; i < places; ++i)
        raw = raw * 10 + (i < digits.size() ? digits[i] - '0' : 0);
    if (places < digits.size()) {
        const bool half = digits[places] == '5' && places + 1 == digits.size();
        raw += half ? raw % 2 : digits[places] >= '5';
    }
    const quint64 limit = quint64(std::numeric_limits<qint64>::max()) + negative;
    if (raw > limit)
        return {};
    return Money::ofRaw(qint64(negative ? -raw : raw));
}

double Decimal::number() const
{
    QVarLengthArray<char, 64> text;
    text.append('.');
    text.append(digits.data(), digits.size());
    text.append('e');
    char exponent[12];
    text.append(exponent, std::to_chars(exponent, std::end(exponent), point).ptr - exponent);
    double result = 0;
    if (!digits.isEmpty() && std::from_chars(text.begin(), text.end(), result).ec != std::errc())
        result = point > 0 ? std::numeric_limits<double>::infinity() : 0;
    return negative ? -result : result;
}

void Decimal::round(int places)
{
    const int kept = point + places;
    if (kept >= digits.size())
        return;
    const bool up = kept >= 0 && digits[kept] >= '5';
    digits.resize(std::max(kept, 0));
    if (up) {
        while (!digits.isEmpty() && digits.last() == '9')
            digits.removeLast();
        if (digits.isEmpty()) {
            digits.append('1');
            ++point;
        }
        else {
            ++digits.last();
        }
    }
    trim();
}

QString Decimal::text() const
{
    if (digits.isEmpty())
        return "0";
    const int count = int(digits.size());
    QVarLengthArray<char, 48> text;
    if (negative)
        text.append('-');
    if (point > 15 || count - point > 15) {
        text.append(digits[0]);
        if (count > 1)
            text.append('.');
        text.append(digits.data() + 1, count - 1);
        return QString::fromLatin1(text.data(), text.size()) + QString::asprintf("E%+03d", point - 1);
    }
    for (int i = std::min(point - 1, 0); i < std::max(point, count); ++i) {
        if (i == point)
            text.append('.');
        text.append(i >= 0 && i < count ? digits[i] : '0');
    }
    return QString::fromLatin1(text.data(), text.size());
}
