#include "value.h"

#include "dates.h"
#include "decimal.h"

#include <charconv>
#include <cmath>
#include <limits>

// Dates as numbers: days and their fractions since this one.
static const QDate firstDay(1899, 12, 30);
static constexpr double dayLength = 86400000;

bool Value::isNumeric() const
{
    return isText() ? ::isNumeric(std::get<QString>(data)) : !isDate();
}

Money Value::money(At at) const
{
    if (const auto *money = std::get_if<Money>(&data))
        return *money;
    if (const auto *text = std::get_if<QString>(&data)) {
        return resumable(at, [&] {
            const auto read = Decimal::read(*text);
            if (!read)
                fail(Err::WrongType);
            const auto money = read->money();
            if (!money)
                fail(Err::Overflow);
            return *money;
        });
    }
    return Money(number(at));
}

double Value::number(At at) const
{
    if (const auto *number = std::get_if<double>(&data))
        return *number;
    if (const auto *money = std::get_if<Money>(&data))
        return money->number();
    if (const auto *time = std::get_if<QDateTime>(&data))
        return double(firstDay.daysTo(time->date())) + time->time().msecsSinceStartOfDay() / dayLength;
    if (isEmpty())
        return 0;
    return resumable(at, [&] {
        const auto read = Decimal::read(std::get<QString>(data));
        if (!read)
            fail(Err::WrongType);
        return read->number();
    });
}

QString Value::text() const
{
    if (const auto *text = std::get_if<QString>(&data))
        return *text;
    if (const auto *money = std::get_if<Money>(&data))
        return generalText(*money);
    if (const auto *number = std::get_if<double>(&data))
        return generalText(*number);
    if (const auto *time = std::get_if<QDateTime>(&data))
        return formatDate(*time, time->time() == QTime(0, 0) ? u"yyyy/mm/dd" : u"yyyy/mm/dd h:nn:ss");
    return {};
}

QDateTime Value::date() const
{
    if (const auto *time = std::get_if<QDateTime>(&data))
        return *time;
    if (isText())
        if (const auto read = toDate(std::get<QString>(data)))
            return *read;
    if (!isNumeric())
        return {};
    const double days = number(), whole = std::floor(days);
    if (std::abs(days) > 3e6) // beyond the year 9999
        return {};
    const qint64 moment = std::llround((days - whole) * dayLength / 1000) * 1000;
    return QDateTime(firstDay.addDays(qint64(whole)), QTime(0, 0)).addMSecs(moment);
}

bool isNumeric(QStringView text)
{
    return Decimal::read(text).has_value();
}

std::optional<Money> toMoney(QStringView text)
{
    const auto read = Decimal::read(text);
    return read ? read->money() : std::nullopt;
}

double leadingNumber(QStringView text)
{
    QVarLengthArray<char, 64> plain;
    for (QChar c : text) {
        if (c == ' ' || c == '\t' || c == '\n')
            continue;
        if (c.unicode() > 126)
            break;
        plain.append(c.toLatin1());
    }
    const char *first = plain.begin(), *end = plain.end();
    if (end - first > 1 && first[0] == '&' && (first[1] == 'H' || first[1] == 'h')) {
        quint32 bits = 0;
        const auto read = std::from_chars(first + 2, end, bits, 16);
        return read.ptr - first <= 6 ? qint16(bits) : qint32(bits);
    }
    const bool negative = first != end && *first == '-';
    if (first != end && (*first == '-' || *first == '+'))
        ++first;
    if (first == end || !(*first == '.' || (*first >= '0' && *first <= '9')))
        return 0; // from_chars would read "inf" and a second sign
    double number = 0;
    std::from_chars(first, end, number);
    return negative ? -number : number;
}

template<class Int> static Int whole(const Value &value, At at)
{
    return resumable(at, [&] {
        const double number = std::nearbyint(value.number(at));
        if (!(number >= std::numeric_limits<Int>::min() && number <= std::numeric_limits<Int>::max()))
            fail(Err::Overflow);
        return Int(number);
    });
}

int toInteger(const Value &value, At at)
{
    return whole<qint16>(value, at);
}

int toLong(const Value &value, At at)
{
    return whole<qint32>(value, at);
}

QString hexText(qint64 number)
{
    return QString::number(number < 0 ? quint32(number) : quint64(number), 16).toUpper();
}

QString generalText(Money money)
{
    return Decimal(money).text();
}

QString generalText(double number)
{
    return Decimal(number).text();
}

// [a-z] or [!a-z] at the pattern's start, which is moved behind it.
static bool listed(QChar c, QStringView &pattern)
{
    qsizetype i = 1;
    const bool other = i < pattern.size() && pattern[i] == '!';
    i += other;
    bool found = false;
    for (; i < pattern.size() && pattern[i] != ']'; ++i) {
        const QChar first = pattern[i];
        const bool range = i + 2 < pattern.size() && pattern[i + 1] == '-' && pattern[i + 2] != ']';
        i += range ? 2 : 0;
        found = found || (first <= c && c <= pattern[i]);
    }
    if (i >= pattern.size())
        fail(Err::BadPattern);
    pattern = pattern.mid(i + 1);
    return found != other;
}

static bool matches(QStringView text, QStringView pattern)
{
    while (!pattern.isEmpty()) {
        const QChar next = pattern.front();
        if (next == '*') {
            pattern = pattern.mid(1);
            for (qsizetype i = 0; i <= text.size(); ++i)
                if (matches(text.mid(i), pattern))
                    return true;
            return false;
        }
        if (text.isEmpty()) {
            if (next == '[')
                listed({}, pattern); // A bad pattern raises its error here.
            return false;
        }
        const QChar c = text.front();
        text = text.mid(1);
        if (next == '[') {
            if (!listed(c, pattern))
                return false;
            continue;
        }
        if (next == '#' ? !(c >= '0' && c <= '9') : next != '?' && next != c)
            return false;
        pattern = pattern.mid(1);
    }
    return text.isEmpty();
}

bool like(QStringView text, QStringView pattern, At at)
{
    return resumable(at, [&] { return matches(text, pattern); });
}
