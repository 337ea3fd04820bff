#include "dates.h"

#include "value.h"

#include <algorithm>
#include <QLocale>
#include <QRegularExpression>

namespace {

struct Era {
    QDate first;
    QString name;
    char letter;
};

// clang-format off
const Era eras[] = {
    {{2019, 5, 1}, "令和", 'R'}, {{1989, 1, 8}, "平成", 'H'}, {{1926, 12, 25}, "昭和", 'S'},
    {{1912, 7, 30}, "大正", 'T'}, {{1868, 1, 25}, "明治", 'M'},
};
// clang-format on

const Era *eraOf(QDate date)
{
    for (const Era &era : eras)
        if (date >= era.first)
            return &era;
    return nullptr;
}

const Era *eraNamed(QStringView name)
{
    for (const Era &era : eras)
        if (era.name.startsWith(name) || (name.size() == 1 && name[0].toUpper() == QLatin1Char(era.letter)))
            return &era;
    return nullptr;
}

std::optional<QDate> toDay(const QString &text)
{
    static const QRegularExpression form(
        "^(?:(?:(\\d{1,4})|(\\D{1,2})(\\d{1,2}|元))[/年.-])?(\\d{1,2})[/月.-](\\d{1,2})日?$");
    const auto match = form.match(text);
    if (!match.hasMatch())
        return {};
    int year = match.capturedView(1).toInt();
    if (match.capturedLength(2) > 0) {
        const Era *era = eraNamed(match.capturedView(2));
        if (!era)
            return {};
        year = era->first.year() - 1 + (match.capturedView(3) == u"元" ? 1 : match.capturedView(3).toInt());
    }
    else if (match.capturedLength(1) == 0)
        year = now().date().year();
    else if (match.capturedLength(1) <= 2)
        year += year < 45 ? 2000 : 1900;
    const QDate date(year, match.capturedView(4).toInt(), match.capturedView(5).toInt());
    return date.isValid() && year >= 100 ? std::optional(date) : std::nullopt;
}

std::optional<QTime> toTime(const QString &text)
{
    static const QRegularExpression form("^(\\d{1,2}):(\\d{1,2})(?::(\\d{1,2}))?$");
    const auto match = form.match(text);
    const QTime time(match.capturedView(1).toInt(), match.capturedView(2).toInt(), match.capturedView(3).toInt());
    return match.hasMatch() && time.isValid() ? std::optional(time) : std::nullopt;
}

}

std::optional<QDateTime> toDate(QStringView view)
{
    const QString text = view.trimmed().toString();
    const qsizetype blank = text.indexOf(' ');
    if (const auto time = toTime(text.mid(blank + 1))) {
        if (blank < 0)
            return QDateTime(QDate(1899, 12, 30), *time);
        const auto date = toDay(text.left(blank));
        return date ? std::optional(QDateTime(*date, *time)) : std::nullopt;
    }
    const auto date = toDay(text);
    return date ? std::optional(date->startOfDay()) : std::nullopt;
}

bool isDate(QStringView text)
{
    return toDate(text).has_value();
}

QDate dateOf(int year, int month, int day)
{
    return QDate(year, 1, 1).addMonths(month - 1).addDays(day - 1);
}

namespace {

struct Part { // "yyyy" is the letter and 4.
    char letter;
    qsizetype least, most;
};
// clang-format off
constexpr Part patternParts[] = {
    {'y', 1, 4}, {'m', 1, 4}, {'d', 1, 4}, {'a', 3, 4}, {'g', 1, 3}, {'e', 1, 2},
    {'h', 1, 2}, {'n', 1, 2}, {'s', 1, 2},
};
// clang-format on

template<class Belongs> qsizetype lengthOf(QStringView text, Belongs belongs)
{
    return std::ranges::find_if_not(text, belongs) - text.begin();
}

// The Latin letters with which a text begins.
QStringView word(QStringView text)
{
    return text.left(lengthOf(text, [](QChar c) { return c.toLower() >= 'a' && c.toLower() <= 'z'; }));
}

qsizetype repeated(QStringView letters)
{
    return lengthOf(letters, [&](QChar c) { return c.toLower() == letters[0].toLower(); });
}

// "yyyymmdd" means a date, and "Date" is a word.
bool meansDate(QStringView letters)
{
    for (qsizetype count; !letters.isEmpty(); letters = letters.mid(count)) {
        count = repeated(letters);
        if (std::ranges::none_of(patternParts, [&](const Part &part) {
                return letters[0].toLower() == part.letter && count >= part.least && count <= part.most;
            }))
            return false;
    }
    return true;
}

QString partOf(const QDateTime &time, QChar letter, qsizetype count)
{
    const QDate date = time.date();
    const Era *era = eraOf(date);
    const auto number = [count](int n) { return QString::number(n).rightJustified(count, '0'); };
    const auto length = count == 3 ? QLocale::ShortFormat : QLocale::LongFormat;
    switch (letter.unicode()) {
    case 'y':
        return count > 2 ? QString::number(date.year()).rightJustified(4, '0')
                         : QString::number(date.year() % 100).rightJustified(2, '0');
    case 'm': return count > 2 ? QLocale::c().monthName(date.month(), length) : number(date.month());
    case 'd': return count > 2 ? QLocale::c().dayName(date.dayOfWeek(), length) : number(date.day());
    case 'a': return QString("月火水木金土日")[date.dayOfWeek() - 1] + QString(count == 3 ? "" : "曜日");
    case 'g': return !era ? QString() : count == 1 ? QString(QChar(era->letter)) : era->name.left(count - 1);
    case 'e': return number(era ? date.year() - era->first.year() + 1 : date.year());
    case 'h': return number(time.time().hour());
    case 'n': return number(time.time().minute());
    default: return number(time.time().second());
    }
}

}

// What stands in quotation marks at the beginning, with them; a missing end is that of the text.
static QStringView quoted(QStringView text)
{
    const qsizetype end = text.indexOf('"', 1);
    return end < 0 ? text : text.left(end + 1);
}

bool isDatePattern(QStringView pattern)
{
    bool found = false;
    for (qsizetype i = 0, count; i < pattern.size(); i += count) {
        const QStringView letters = word(pattern.mid(i));
        count = std::max<qsizetype>(1, letters.size());
        if (pattern[i] == '\\')
            count = 2;
        else if (pattern[i] == '"')
            count = quoted(pattern.mid(i)).size();
        else if (pattern[i] == '#' || pattern[i] == '0')
            return false;
        else
            found |= !letters.isEmpty() && meansDate(letters);
    }
    return found;
}

QString formatDate(const QDateTime &time, QStringView pattern)
{
    QString text;
    bool minutes = false; // "m" behind "h" means minutes
    for (qsizetype i = 0, count; i < pattern.size(); i += count) {
        const QStringView letters = word(pattern.mid(i));
        if (!letters.isEmpty() && meansDate(letters)) {
            count = repeated(letters);
            const QChar letter = letters[0].toLower();
            text += partOf(time, letter == 'm' && minutes ? 'n' : letter, count);
            minutes = letter == 'h';
        }
        else if (pattern[i] == '\\') {
            if (i + 1 == pattern.size())
                fail(Err::BadCall);
            text += pattern[i + 1];
            count = 2;
        }
        else if (pattern[i] == '"') {
            const QStringView literal = quoted(pattern.mid(i));
            text += literal.toString().remove('"');
            count = literal.size();
        }
        else {
            count = std::max<qsizetype>(1, letters.size());
            text += pattern.mid(i, count);
        }
    }
    return text;
}
