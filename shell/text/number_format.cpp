#include "number_format.h"

#include "shell/core/company.h"

#include <algorithm>
#include <cmath>

namespace basQuillon {

QString CleanNumberText(const QString &text)
{
    if (text.isEmpty())
        return "0";
    return isNumeric(text) ? QString(text).remove('\\').remove(',') : text;
}

Money ToCurrency(const Value &value)
{
    Money money;
    tried([&] { money = value.isNumeric() ? value.money() : Money(leadingNumber(value.text())); });
    return money;
}

int ToLong(const Value &value)
{
    int number = 0;
    tried([&] { number = toLong(value.isNumeric() ? value : Value(leadingNumber(value.text()))); });
    return number;
}

int ToInteger(const Value &value)
{
    const int number = ToLong(value);
    return number == qint16(number) ? number : 0;
}

double ToNumber(const Value &value)
{
    return std::max(0.0, value.isText() ? leadingNumber(value.text()) : value.number());
}

bool IsBlankZero(const Value &value)
{
    if (value.isNumeric())
        return value.number() == 0;
    return value.isText() && value.text().trimmed().isEmpty();
}

bool IsNumOrCalc(const QString &text)
{
    return text.startsWith('=') || isNumeric(text);
}

Money RoundOff(Money value, Rounding rounding)
{
    const RoundingRule *const rule = RoundingRule::of(rounding == Rounding::AsSet ? company.TaxRound : rounding);
    return floor(value + Money::ofRaw(rule ? rule->added : 0));
}

Money RoundDec(const Value &value, int places)
{
    const double unit = std::pow(10, places);
    Money rounded;
    tried([&] {
        const double number = value.isNumeric() ? value.number() : leadingNumber(value.text());
        const double raised = leadingNumber(generalText(number * unit)); // 100.49999999999999 is 100.5
        rounded = Money(std::floor(raised + 0.5) / unit);
    });
    return rounded;
}

namespace {

// A field of fixed width whose columns count from 1; what does not fit is cut.
class Columns {
public:
    explicit Columns(int width) : text(width, ' ') {}
    QChar &operator[](int column) { return text.data()[column - 1]; }
    int width() const { return int(text.size()); }
    void put(int column, QStringView part)
    {
        for (QChar c : part)
            if (column++ <= width())
                (*this)[column - 1] = c;
    }
    QString text;
};

// A negative number whose further decimals are cut shows the next lower one, which may have a digit more.
QString lowered(Columns field, int sign, int whole)
{
    int column = field.width();
    for (; column > sign && field[column] != ' '; --column) {
        QChar &c = field[column];
        if (c == '.' || c == ',')
            continue;
        c = c == '9' ? u'0' : QChar(c.unicode() + 1);
        if (c != '0')
            return field.text;
    }
    const QString lead = QString(field[sign]) + (whole % 3 ? "1" : "1,");
    if (const int start = column + 1 - int(lead.size()); start > 0) {
        field.put(start, lead);
        return field.text;
    }
    return ("#-1" + field.text.mid(1).remove(',')).left(field.width());
}

}

QString NumFormat(const Value &value, int width, Decimals decimals, bool commas, bool triangle)
{
    if (!value.isNumeric())
        return value.text();
    const double size = std::abs(value.number());
    const bool zero = size < 0.0001;
    QString digits = zero ? "0" : value.isText() ? generalText(value.number()) : value.text();

    if (!commas) {
        if (decimals.count > 0)
            return format(zero ? Value(0) : value, "####################." + QString(decimals.count, '0'));
        if (decimals.count == 0)
            digits = generalText(std::floor(zero ? 0 : value.number()));
        return digits == "0" ? QString() : digits;
    }

    const bool negative = digits.startsWith('-');
    digits.remove(0, negative);
    if (width <= 0)
        width = int(digits.size() + (digits.size() - 1) / 3) + negative;
    Columns field(width);
    if (zero)
        return field.text;

    const qsizetype point = digits.indexOf('.');
    const int whole = int(point < 0 ? digits.size() : point);
    const QStringView fraction = QStringView(digits).mid(whole);
    const int room = decimals.count < 0 ? int(fraction.size()) : decimals.count ? decimals.count + 1 : 0;
    int start = width - room - whole - (whole - 1) / 3 + 1 - negative;
    if (start < 1) {
        if (start + room < 1)
            return ('#' + digits).leftJustified(width, ' ', true);
        start = start + room == 2 ? 2 : 1; // a single column behind the digits would hold only the point
    }

    int column = start + negative;
    const int sign = triangle && start > 1 ? start - 1 : start;
    if (negative)
        field[sign] = sign < start ? u'▲' : u'-';
    for (int left = whole; left > 0; --left) {
        field[column++] = digits[whole - left];
        if (left > 1 && left % 3 == 1)
            field[column++] = ',';
    }
    if (column < width) {
        field.put(column, u".0000");
        field.put(column, fraction);
    }
    if (negative && decimals.count >= 0 && fraction.size() - 1 > decimals.count)
        return lowered(field, sign, whole);
    return field.text;
}

}
