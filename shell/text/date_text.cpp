#include "date_text.h"

#include "number_format.h"

namespace basQuillon {

static QString twoColumns(int number)
{
    return (number ? QString::number(number) : QString()).rightJustified(2);
}

QString Year2000(const QString &text, const Value &base)
{
    const QDate from = base.isNumeric() ? QDate() : base.date().date();
    const int baseYear = from.isValid() ? from.year() : ToInteger(base);
    int year = 0, month = 0, day = 0;
    if (const auto date = toDate(text)) {
        month = date->date().month(), day = date->date().day();
        year = text.size() < 6 ? baseYear + (month < from.month()) : date->date().year();
    }
    else {
        const QStringList parts = text.split('/');
        const int first = parts.size() == 2 ? 0 : 1;
        month = ToInteger(parts.value(first)), day = ToInteger(parts.value(first + 1));
        year = text.size() > 5 && isNumeric(text.left(4)) ? ToInteger(text.left(4)) : baseYear;
        year += year < 50 ? 2000 : year < 1900 ? 1900 : 0;
    }
    if (year >= 1900 && year < 1945)
        year += 100;

    if (month && day)
        if (const QDate date = dateOf(year, month, day); date.isValid())
            return format(date, "yyyy/mm/dd");
    return QString::number(year).rightJustified(4) + '/' + twoColumns(month) + '/' + twoColumns(day);
}

QDate MonthEnd(int year, int month, int day)
{
    return day == 31 ? dateOf(year, month + 1, 0) : dateOf(year, month, day);
}

QDate NextDate(QDate base, int rule)
{
    if (rule <= 0)
        return rule < 0 ? base : QDate();
    if (rule > 100) {
        const QDate date = MonthEnd(base.year(), rule / 100, rule % 100);
        return date < base ? MonthEnd(base.year() + 1, rule / 100, rule % 100) : date;
    }
    return MonthEnd(base.year(), base.month() + (base.day() > rule), rule);
}

QString EraDate(const QString &text, bool era)
{
    int year = ToInteger(text);
    year += year < 45 ? 2000 : year < 100 ? 1900 : 0;
    const QStringList parts = text.split('/');
    const int month = ToInteger(parts.value(1)), day = ToInteger(parts.value(2));
    const QString shown = era ? format(dateOf(year, month ? month : 1, day ? day : 1), "ggge") : QString::number(year);
    return parts.size() < 3 ? shown : shown + "年" + twoColumns(month) + "月" + twoColumns(day) + "日";
}

QString Ymd2Date(const QString &text)
{
    const int month = ToInteger(text.mid(4, 2)), day = ToInteger(text.mid(6, 2));
    if (text.size() != 8 || !(text.startsWith("19") || text.startsWith("20")) || month < 1 || month > 12 || day < 1 ||
        day > 31)
        return text;
    return text.left(4) + '/' + text.mid(4, 2) + '/' + text.mid(6);
}

QString dateTemplate()
{
    return QString::number(now().date().year()) + "/  /  ";
}

}
