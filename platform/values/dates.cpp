#include "dates.h"

#include "value.h"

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

static const QString dateLetters = "ymdgehns";

bool isDatePattern(QStringView pattern)
{
    bool found = false;
    for (qsizetype i = 0; i < pattern.size(); ++i) {
        if (pattern[i] == '\\')
            ++i;
        else if (pattern[i] == '#' || pattern[i] == '0')
            return false;
        else
            found = found || dateLetters.contains(pattern[i]);
    }
    return found;
}

QString formatDate(const QDateTime &time, QStringView pattern)
{
    const QDate date = time.date();
    const Era *era = eraOf(date);
    const auto number = [](int n, qsizetype width) {
        return QString::number(n).rightJustified(std::min<qsizetype>(width, 2), '0');
    };

    QString text;
    bool minutes = false; // "m" behind "h" means minutes
    for (qsizetype i = 0, count; i < pattern.size(); i += count) {
        const QChar letter = pattern[i];
        for (count = 1; i + count < pattern.size() && pattern[i + count] == letter;)
            ++count;
        switch (letter.unicode()) {
        case 'y':
            text += count > 2 ? QString::number(date.year()).rightJustified(4, '0') : number(date.year() % 100, 2);
            break;
        case 'm': text += number(minutes ? time.time().minute() : date.month(), count); break;
        case 'd': text += number(date.day(), count); break;
        case 'g':
            text += !era ? QString() : count == 1 ? QString(QChar(era->letter)) : era->name.left(count - 1);
            break;
        case 'e': text += number(era ? date.year() - era->first.year() + 1 : date.year(), count); break;
        case 'h': text += number(time.time().hour(), count); break;
        case 'n': text += number(time.time().minute(), count); break;
        case 's': text += number(time.time().second(), count); break;
        case '\\':
            if (i + 1 == pattern.size())
                fail(Err::BadCall);
            text += pattern[i + 1];
            count = 2;
            break;
        default: text += pattern.mid(i, count);
        }
        if (letter.isLower())
            minutes = letter == 'h';
    }
    return text;
}
