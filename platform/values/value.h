// A cell's value, and the readers and formats of numbers and dates that all stored texts rely on.
#pragma once

#include "money.h"
#include "platform/core/errors.h"

#include <optional>
#include <QDateTime>
#include <QString>
#include <variant>

// Empty, 0 and "" are three different values.
class Value {
public:
    Value() = default;
    Value(Money money) : data(money) {}
    Value(std::integral auto number) : data(Money(number)) {}
    Value(std::floating_point auto number) : data(double(number)) {}
    Value(QString text) : data(std::move(text)) {}
    Value(const char *text) : data(QString::fromUtf8(text)) {}
    Value(QDateTime time) : data(std::move(time)) {}
    Value(QDate date) : data(date.startOfDay()) {}

    bool isEmpty() const { return data.index() == 0; }
    bool isText() const { return std::holds_alternative<QString>(data); }
    bool isDate() const { return std::holds_alternative<QDateTime>(data); }
    bool isNumeric() const;     // a number, or a text that reads as one; empty counts as 0
    Money money(At = {}) const; // a text that is no number: Err::WrongType
    double number(At = {}) const;
    QString text() const;
    QDateTime date() const; // A text that reads as a date and a count of days are dates too; the rest is invalid.
    bool operator==(const Value &) const = default;

private:
    friend QString format(const Value &, const QString &, At);
    std::variant<std::monostate, Money, double, QString, QDateTime> data;
};

bool isNumeric(QStringView); // sign, "1,234", "\1,000", exponent, blanks around
std::optional<Money> toMoney(QStringView);
double leadingNumber(QStringView);     // up to the first foreign character; "&H" hexadecimal; 0 when there is none
int toInteger(const Value &, At = {}); // 16 bits, halves to even; beyond them Err::Overflow
int toLong(const Value &, At = {});    // 32 bits
QString hexText(qint64);               // negative numbers as 32 bits

bool isDate(QStringView);
std::optional<QDateTime> toDate(QStringView); // "2024/5/1", "24/05/01", "5/1", "令和6年05月01日", "9:30"
QDate dateOf(int year, int month, int day);   // overflowing months and days roll over: 2/30 is 3/1 or 3/2

QString generalText(Money);  // "1234.5", without grouping
QString generalText(double); // 15 significant digits
QString format(const Value &, const QString &pattern,
               At = {}); // "#,##0.0%", "gggee年m月d日"; an unreadable one: Err::BadCall
bool like(QStringView text, QStringView pattern, At = {}); // * ? # [a-z] [!a-z]; an unclosed "[" is Err::BadPattern

// The clock of the whole program; tests replace it.
inline std::function<QDateTime()> now = [] { return QDateTime::currentDateTime(); };
