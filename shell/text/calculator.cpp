#include "calculator.h"

#include "shell/core/membership.h"

#include <cmath>

namespace basQuillon {

namespace {

const QString signs = "+-", operators = "+-*/#^", separators = "*/#+-()^ ,={}<>[]\\";
constexpr QChar ownMinus(1); // of what a pair of brackets came to: it joins no sign before it

struct Operand {
    Money value;
    QString text;
};

// One pair of brackets without others inside.
class Group {
public:
    explicit Group(QString text)
    {
        for (qsizetype size = -1; size != text.size();) {
            size = text.size();
            text.replace("--", "+").replace("+-", "-").replace("-+", "-").replace("++", "+");
        }
        QString operand;
        for (QChar c : text) {
            if (!operators.contains(c) || (signs.contains(c) && operand.isEmpty())) {
                operand += c;
                continue;
            }
            take(operand);
            steps += c;
            operand.clear();
        }
        take(operand);
    }

    std::optional<QString> calculate()
    {
        if (!readable)
            return {};
        for (const char *level : {"^", "*/", "#", "+-"}) {
            qsizetype left = 0; // the operand that the next step works on
            for (qsizetype i = 0; i < steps.size(); ++i) {
                if (!QLatin1String(level).contains(steps[i])) {
                    steps[left] = steps[i];
                    operands[++left] = operands[i + 1];
                }
                else if (!apply(operands[left], steps[i], operands[i + 1].value)) {
                    return {};
                }
            }
            steps.truncate(left);
            operands.resize(left + 1);
        }
        return operands.first().text;
    }

    std::optional<QString> read() { return readable ? std::optional<QString>("1") : std::nullopt; }

private:
    void take(QString text)
    {
        text.replace(ownMinus, u'-').replace("--", "").replace("+-", "-");
        const auto value = toMoney(text);
        readable = readable && value;
        operands.append({value.value_or(0), text});
    }

    static bool apply(Operand &operand, QChar sign, Money right)
    {
        Money &left = operand.value;
        switch (sign.unicode()) {
        case '+': left += right; break;
        case '-': left -= right; break;
        case '*': left *= right; break;
        case '/':
            if (!right)
                return false;
            left /= right;
            break;
        case '#': step([&] { left = remainder(left, right); }); break;
        case '^': step([&] { left = power(left, right); }); break;
        }
        operand.text = generalText(left);
        return true;
    }

    static Money remainder(Money left, Money right)
    {
        const auto whole = [](Money money) { return qint64(std::nearbyint(money.number())); };
        if (!whole(right))
            fail(Err::DivisionByZero);
        return whole(left) % whole(right);
    }

    static Money power(Money left, Money right)
    {
        const double result = std::pow(left.number(), right.number());
        if (std::isnan(result))
            fail(Err::BadCall);
        return Money(result);
    }

    QList<Operand> operands;
    QString steps;
    bool readable = true;
};

// A value stands only where an operand may: 2(3+4) is no formula.
bool mayMeet(QChar before, QChar c)
{
    if (c == '(')
        return before == '(' || operators.contains(before);
    return before != ')' || c == ')' || operators.contains(c);
}

// None when it is no formula. "1" may stand for whatever a pair of brackets comes to.
std::optional<QString> reduced(const QString &formula, std::optional<QString> (Group::*valueOf)())
{
    QStringList open{""}; // what stands so far in each bracket that is still open
    std::optional<QString> result;
    QChar before = '(';
    for (QChar c : formula + ')') {
        if (c == ' ')
            continue;
        if (open.isEmpty() || !mayMeet(before, c))
            return {};
        before = c;
        if (c == '(') {
            open.append("");
            continue;
        }
        if (c != ')') {
            open.last() += c;
            continue;
        }
        const auto value = (Group(open.takeLast()).*valueOf)();
        if (!value)
            return {};
        if (open.isEmpty())
            result = value;
        else
            open.last() += QString(*value).replace(u'-', ownMinus);
    }
    return result;
}

}

bool Fnc_Calc(const QString &formula, QString &result)
try {
    const OnError rule{[](int error) { return error == Err::Overflow ? Answer::Leave : Answer::Report; }};
    const auto value = reduced(formula, &Group::calculate);
    result = value.value_or("");
    return value.has_value();
}
catch (const Leave &) {
    result.clear();
    return false;
}

bool canCalculate(const QString &formula)
{
    return reduced(formula, &Group::read).has_value();
}

Money CalcCy(const QString &formula)
{
    QString result;
    return Fnc_Calc(formula, result) ? toMoney(result).value_or(0) : 0;
}

QString ChooseCalc(const QString &arguments)
{
    const QStringList parts = arguments.split(',');
    const Money value = CalcCy(parts.first());
    for (qsizetype i = 1; i + 1 < parts.size(); i += 2) {
        const bool last = parts[i].trimmed().isEmpty();
        if (last && i == 1)
            break;
        if (!last && value > CalcCy(parts[i]))
            continue;
        QString chosen = parts[i + 1];
        for (qsizetype place = chosen.indexOf("$$"); place >= 0; place = chosen.indexOf("$$", place + 1))
            if (isVariable(chosen, int(place) + 1, 2))
                return chosen.replace(place, 2, generalText(value));
        return chosen;
    }
    return {};
}

QString GetInParenthesis(const QString &text, int position)
{
    int depth = 0;
    for (qsizetype i = position; i < text.size(); ++i) {
        if (text[i] == ')' && depth-- == 0)
            return text.mid(position, i - position);
        depth += text[i] == '(';
    }
    return text.mid(position);
}

bool isVariable(const QString &text, int position, int length)
{
    const qsizetype first = position - 1, end = first + length;
    return (first <= 0 || separators.contains(text[first - 1])) &&
           (end >= text.size() || separators.contains(text[end]));
}

static const QString comparisons = "=<>";

int FindCompare(const QString &text)
{
    for (qsizetype i = 0; i < text.size(); ++i)
        if (comparisons.contains(text[i]))
            return i + 1 < text.size() && comparisons.contains(text[i + 1]) ? -int(i + 1) : int(i + 1);
    return 0;
}

QString CompareLeft(const QString &text)
{
    const int place = std::abs(FindCompare(text));
    return place ? text.left(place - 1) : text;
}

// None for an operator that does not exist.
static std::optional<bool> compared(const QString &condition)
{
    const int place = FindCompare(condition);
    if (!place)
        return leadingNumber(condition) != 0;
    const int length = place < 0 ? 2 : 1;
    const QString sign = condition.mid(std::abs(place) - 1, length), left = CompareLeft(condition).trimmed(),
                  right = condition.mid(std::abs(place) - 1 + length).trimmed();
    const bool numbers = isNumeric(left) && isNumeric(right);
    const double difference = numbers ? Value(left).number() - Value(right).number() : QString::compare(left, right);

    if (length == 2 && !QStringList{">=", "=>", "<=", "=<", "<>", "><"}.contains(sign))
        return {};
    return (sign.contains('=') && difference == 0) || (sign.contains('<') && difference < 0) ||
           (sign.contains('>') && difference > 0);
}

bool CompCalc(const QString &condition)
{
    return compared(condition).value_or(false);
}

QString IfCalc(const QString &condition, const QString &then, const QString &otherwise)
{
    const auto holds = compared(condition);
    return !holds ? QString() : *holds ? then : otherwise;
}

QString ReplaceTag(QString text)
{
    const auto replaceFirst = [&](const QString &tag, const QString &replacement) {
        if (const qsizetype place = text.indexOf(tag, 0, Qt::CaseInsensitive); place >= 0)
            text.replace(place, tag.size(), replacement);
    };
    replaceFirst("<today>", "DateValue(#" + format(now(), "yyyy/mm/dd") + "#)");
    replaceFirst("<member>", members.NetWork ? members.ChergeTable.value(members.ChergeIndex).Name : QString());
    return text;
}

}
