#include "shell/core/membership.h"
#include "shell/text/calculator.h"

#include "print.h"

#include <cmath>
#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <random>

using namespace basQuillon;

static QString calculated(const QString &formula)
{
    QString result = "?";
    return Fnc_Calc(formula, result) ? result : result.isEmpty() ? "fails" : "fails with a result";
}

TEST(Calculator, Calculates)
{
    // clang-format off
    const struct { const char *formula, *result; } cases[] = {
        {"2+3*4^2", "50"}, {"2^3^2", "64"}, {"8/2/2", "2"}, {"7#3*2", "1"}, {"10-2-3", "5"}, {"5--3", "8"},
        {"2*-3", "-6"}, {"5-(-3)", "8"},
        {"1/3", "0.3333"}, {"1,000*2", "2000"}, {"(1+2)*(1+2)", "9"}, {"((2))", "2"}, {" 1 2 + 3 ", "15"},
        {"-(3)+1", "-2"}, {"\\5*2", "10"},
        {"2^0.5", "1.4142"}, {"-7#3", "-1"}, {"2.5#2", "0"}, {"1,000", "1,000"}, {"0.1+0.2", "0.3"},
        {"2*(3+4*(1-5))", "-26"}, {"+-5", "-5"},
        {"100000000*1000000", "100000000000000"}, {"1.00005*10000", "10000"},
        {"12-(4-7)^2", "3"}, {"((4-1)^2+(3-5)^2)^0.5", "3.6056"}, {"-(4-7)", "3"}, {"-3^2", "9"},
    };
    // clang-format on
    for (const auto &[formula, result] : cases)
        EXPECT_EQ(calculated(formula), result) << formula;
    EXPECT_EQ(CalcCy("3*(2+1)"), 9);
}

// Writes a formula and answers what it comes to. Signs that meet are one: behind a value it is the step to the next,
// elsewhere it belongs to what follows. Powers go first, then products, rests and sums, each from the left.
static std::optional<Money> writtenAtRandom(std::mt19937 &random, QString &text, int depth = 0)
{
    QList<Money> values;
    QString steps;
    bool isKnown = true;
    for (int left = 1 + int(random() % 4); left > 0; --left) {
        QChar step = values.isEmpty() ? u'=' : QString("+-*/#^")[qsizetype(random() % 6)];
        bool isNegative = false;
        if (step != '=')
            text += step;
        for (; random() % 4 == 0; text += random() % 2 ? '+' : '-')
            ;
        for (qsizetype at = text.size() - 1; at >= 0 && (text[at] == '+' || text[at] == '-'); --at)
            isNegative ^= text[at] == '-';
        if (step == '+' || step == '-')
            step = std::exchange(isNegative, false) ? u'-' : u'+';
        Money value = int(random() % 100);
        if (depth < 3 && random() % 3 == 0) {
            text += '(';
            const auto inner = writtenAtRandom(random, text, depth + 1);
            text += ')';
            isKnown &= inner.has_value();
            value = inner.value_or(0);
        }
        else {
            value = value / (random() % 4 ? 1 : 8);
            text += generalText(value);
        }
        values += isNegative ? -value : value;
        steps += step;
    }
    const auto apply = [](Money a, QChar step, Money b) -> std::optional<Money> {
        const auto whole = [](Money of) { return qint64(std::nearbyint(of.number())); };
        const double power = step == '^' ? std::pow(a.number(), b.number()) : 0;
        if ((step == '/' && !b) || (step == '#' && !whole(b)) || std::isnan(power))
            return {};
        return step == '^'   ? Money(power)
               : step == '*' ? a * b
               : step == '/' ? a / b
               : step == '#' ? Money(whole(a) % whole(b))
               : step == '+' ? a + b
                             : a - b;
    };
    for (const QString level : {"^", "*/", "#", "+-"})
        for (qsizetype i = 1; isKnown && i < values.size();) {
            if (!level.contains(steps[i])) {
                ++i;
                continue;
            }
            std::optional<Money> result;
            isKnown = tried([&] { result = apply(values[i - 1], steps[i], values[i]); }) == 0 && result;
            values[i - 1] = result.value_or(0);
            values.remove(i);
            steps.remove(i, 1);
        }
    return isKnown ? std::optional(values.first()) : std::nullopt;
}

TEST(Calculator, AgreesWithItsRulesOnWhateverIsWritten)
{
    const QScopedValueRollback<decltype(reportError)> reporter(reportError, [](auto &&...) { return Answer::Leave; });
    std::mt19937 random(97);
    for (int round = 0; round < 20'000; ++round) {
        QString formula;
        const auto truth = writtenAtRandom(random, formula);
        ASSERT_EQ(toMoney(calculated(formula)), truth) << formula.toStdString();
    }
}

TEST(Calculator, FailsInSilence)
{
    const QScopedValueRollback reporter(reportError, std::function([](const Error &error, const Where &, int) {
                                            ADD_FAILURE() << error.number;
                                            return Answer::Leave;
                                        }));
    for (const char *formula : {"", " ", "1/0", "(1+2", "1+2)", "1)+(2", "()", "2(3+4)", "(1)(2)", "(1)2", "1+", "*2",
                                "a+1", "2*/3", "99999999999999*99999999", "10^99", "1E-3", "1e300", ")("})
        EXPECT_EQ(calculated(formula), "fails") << formula;
    EXPECT_EQ(calculated(QString(100000, '(')), "fails");
    EXPECT_EQ(CalcCy("1/0"), 0);
}

TEST(Calculator, ReportsOtherErrors)
{
    int shown = 0;
    Answer answer = Answer::Leave;
    const QScopedValueRollback reporter(reportError, std::function([&](const Error &error, const Where &where, int) {
                                            shown = error.number;
                                            EXPECT_EQ(where.procedure, "Fnc_Calc");
                                            return answer;
                                        }));
    EXPECT_EQ(calculated("5#0"), "fails");
    EXPECT_EQ(shown, 11);
    answer = Answer::Next;
    EXPECT_EQ(calculated("5#0+1"), "6");
}

TEST(Calculator, Chooses)
{
    // clang-format off
    const struct { const char *arguments, *result; } cases[] = {
        {"50,100,A,200,B", "A"}, {"100,100,A,200,B", "A"}, {"150,100,A,200,B", "B"}, {"250,100,A,200,B", ""},
        {"150,100,A,,B", "B"}, {"150,,B", ""},
        {"50,100, A ,200", " A "}, {"50", ""}, {"", ""}, {"25*2,100,$$*2", "50*2"}, {"1,2,a$$+$$+$$", "a$$+1+$$"},
    };
    // clang-format on
    for (const auto &[arguments, result] : cases)
        EXPECT_EQ(ChooseCalc(arguments), result) << arguments;
}

TEST(Calculator, FindsNamesAndBrackets)
{
    EXPECT_FALSE(isVariable("AB+A", 1, 1));
    EXPECT_TRUE(isVariable("AB+A", 4, 1));
    EXPECT_TRUE(isVariable("(A)", 2, 1));
    EXPECT_EQ(GetInParenthesis("f(a(b)c)d", 2), "a(b)c");
    EXPECT_EQ(GetInParenthesis("f(a(b)", 2), "a(b)");
}

TEST(Calculator, Compares)
{
    // clang-format off
    const struct { const char *condition; bool holds; } cases[] = {
        {"5>3", true}, {"5 >= 5", true}, {"5=>6", false}, {"5=<6", true}, {"5<>5", false}, {"5><6", true},
        {"1,000=1000", true}, {"a=a", true}, {"a=A", false},
        {"10>9", true}, {"x10>x9", false}, {"5==5", false}, {"", false}, {"0", false}, {"2", true}, {"abc", false},
    };
    // clang-format on
    for (const auto &[condition, holds] : cases)
        EXPECT_EQ(CompCalc(condition), holds) << condition;
    EXPECT_EQ(IfCalc("1>0", "a", "b"), "a");
    EXPECT_EQ(IfCalc("1<0", "a", "b"), "b");
    EXPECT_EQ(IfCalc("1==0", "a", "b"), "");
    EXPECT_EQ(FindCompare("a>=b"), -2);
    EXPECT_EQ(CompareLeft("a>=b"), "a");
}

TEST(Calculator, ReplacesTags)
{
    const QScopedValueRollback clock(now, std::function([] { return QDateTime(QDate(2024, 5, 1), QTime(12, 0)); }));
    const QScopedValueRollback saved(members);
    EXPECT_EQ(ReplaceTag("<TODAY> <today>"), "DateValue(#2024/05/01#) <today>");
    EXPECT_EQ(ReplaceTag("担当<member>"), "担当");
    members.NetWork = true;
    members.ChergeTable = {{}, {.Number = 7, .Name = "山田"}};
    members.ChergeIndex = 1;
    EXPECT_EQ(ReplaceTag("担当<Member>"), "担当山田");
}
