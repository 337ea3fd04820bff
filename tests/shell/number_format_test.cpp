#include "shell/core/company.h"
#include "shell/text/date_text.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

using namespace basQuillon;

TEST(Reading, TakesNumbersAsPeopleWriteThem)
{
    // clang-format off
    const struct { const char *written, *plain; } cases[] = {
        {"1,200", "1,200"}, {" -3 ", "-3"}, {"¥1,200", "\\1,200"}, {"￥1,200", "\\1,200"}, {"5,000円", "5,000"},
        {"▲5", "-5"}, {"△ 1,234.5", "-1,234.5"}, {"▲￥500円", "-\\500"}, {"(500)", "-500"}, {"（￥５００）", "-\\500"},
        {"１２３", "123"}, {"－３", "-3"}, {"−3", "-3"}, {"ー３．５", "-3.5"}, {"1 234 567", "1234567"},
        {"1\u00a0234", "1234"}, {"１０", "10"},
        {"¥85,000-", "\\85,000"}, {"85,000.-", "85,000"}, {"85,000．―", "85,000"}, {"85,000※", "85,000"},
        {"85,000 ※1", "85,000"}, {"85,000 *1", "85,000"}, {"85,000*", "85,000"}, {"85,000(税別)", "85,000"}, {"金８５，０００円也（税別）", "85,000"}, {"@1,850-", "1,850"},
        {"▲85,000円-", "-85,000"},
        {"1,200\t", "1,200"}, {"\r\n1 200\r\n", "1200"}, {"1\t200", nullptr}, {"1\r\n200", nullptr}, {"1,200\t500", nullptr},
        {"", nullptr}, {"1 2", nullptr}, {"1234 567 8", nullptr}, {"(-5)", nullptr}, {"()", nullptr}, {"円", nullptr},
        {"5個", nullptr}, {"3-4", nullptr}, {"12*3", nullptr}, {"100(120)", nullptr}, {"(税別)", nullptr}, {"-", nullptr}, {"=RL(1,5)", nullptr},
    };
    // clang-format on
    for (const auto &[written, plain] : cases)
        EXPECT_EQ(plainNumber(written), plain ? std::optional(QString(plain)) : std::nullopt) << written;
}

TEST(Reading, NeverFails)
{
    // clang-format off
    const struct { Value value; const char *clean; double money; int whole; } cases[] = {
        {"\\1,234", "1234", 1234, 1234}, {"", "0", 0, 0}, {"12abc", "12abc", 12, 12}, {"x", "x", 0, 0},
        {" 2.5 ", " 2.5 ", 2.5, 2}, {"3.5", "3.5", 3.5, 4},
        {"1e99", "1e99", 0, 0}, {"40000", "40000", 40000, 0}, {"-1,000.5", "-1000.5", -1000.5, -1000},
    };
    // clang-format on
    for (const auto &[value, clean, money, whole] : cases) {
        EXPECT_EQ(CleanNumberText(value.text()), clean);
        EXPECT_EQ(ToCurrency(value), Money(money)) << clean;
        EXPECT_EQ(ToInteger(value), whole) << clean;
    }
    EXPECT_EQ(ToCurrency(Value()), 0);
    EXPECT_EQ(ToLong("40000"), 40000);
    EXPECT_EQ(ToLong("9999999999"), 0);
    EXPECT_EQ(ToNumber("-5"), 0);
    EXPECT_EQ(ToNumber("12.5mm"), 12.5);

    for (const char *blank : {"", "  ", "0", "0.00", "\\0"})
        EXPECT_TRUE(IsBlankZero(blank)) << blank;
    EXPECT_FALSE(IsBlankZero("a"));
    EXPECT_FALSE(IsBlankZero(Money::ofRaw(1)));
    EXPECT_TRUE(IsNumOrCalc("=a+b"));
    EXPECT_TRUE(IsNumOrCalc("1,200"));
    EXPECT_FALSE(IsNumOrCalc("a"));
}

TEST(Rounding, ByModeAndPlaces)
{
    const struct {
        double value;
        int down, half, up;
    } cases[] = {{2.5, 2, 3, 3},    {-2.5, -3, -2, -2},    {-1.2, -2, -1, -1},   {-1.5, -2, -1, -1}, {-1.6, -2, -2, -1},
                 {1.0001, 1, 1, 1}, {10.0005, 10, 10, 10}, {10.001, 10, 10, 11}, {7, 7, 7, 7}};
    for (const auto &[value, down, half, up] : cases) {
        EXPECT_EQ(RoundOff(Money(value), Rounding::Down), down) << value;
        EXPECT_EQ(RoundOff(Money(value), Rounding::HalfUp), half) << value;
        EXPECT_EQ(RoundOff(Money(value), Rounding::Up), up) << value;
        EXPECT_EQ(RoundOff(Money(value), Rounding(9)), down) << "of a later version";
    }
    const QScopedValueRollback saved(company);
    company.TaxRound = Rounding::HalfUp;
    EXPECT_EQ(RoundOff(Money(2.5), Rounding::AsSet), 3);

    EXPECT_EQ(RoundDec(Money(1.005), 2), Money(1.01));
    EXPECT_EQ(RoundDec(-2.5), -2);
    EXPECT_EQ(RoundDec(2.49996), 2);
    EXPECT_EQ(RoundDec("10.449", 1), Money(10.4));
    EXPECT_EQ(RoundDec(Money(1.2345), 9), Money(1.2345));
}

TEST(NumFormat, LaysOutColumns)
{
    // clang-format off
    const struct { double value; int width, decimals; bool triangle; const char *text; } cases[] = {
        {1234567, 0, -1, false, "1,234,567"},
        {-1234, 7, 0, true, "▲ 1,234"},
        {-1234, 0, 0, true, "-1,234"},
        {0, 0, -1, false, " "},
        {0, 5, 2, false, "     "},
        {0.00005, 3, -1, false, "   "},
        {1234567, 5, -1, false, "#1234"},
        {1234567890, 12, -1, false, "#1234567890 "},
        {12.5, 6, 2, false, " 12.50"},
        {-1.005, 6, 2, false, " -1.01"},
        {-9.999, 6, 2, false, "-10.00"},
        {-9.999, 5, 2, false, "#-10."},
        {-9.999, 7, 2, true, " ▲10.00"},
        {-999.5, 8, 0, false, "  -1,000"},
        {-999'999.5, 12, 0, true, "  ▲1,000,000"},
        {1.999, 6, 2, false, "  1.99"},
        {-1.99, 5, 2, false, "-1.99"},
        {1234.5, 0, -1, false, "1,234.5"},
        {123.45, 0, -1, false, " 123.45"},
        {1234.5678, 6, 2, false, " 1,234"},
        {1234.5678, 7, 2, false, "1,234.5"},
        {12, 8, 0, false, "      12"},
        {12, 8, 3, false, "  12.000"},
        {0.5, 0, -1, false, "0.5"},
    };
    // clang-format on
    for (const auto &[value, width, decimals, triangle, text] : cases)
        EXPECT_EQ(NumFormat(Money(value), width, decimals, true, triangle), text) << value << " in " << width;
    EXPECT_EQ(NumFormat("abc", 8), "abc");
    EXPECT_EQ(NumFormat("1,234", 8, QString("/")), "   1,234");
    EXPECT_EQ(NumFormat(5, 6, QString("2")), "  5.00");

    const struct {
        double value;
        int decimals;
        const char *text;
    } plain[] = {{-1.5, 0, "-2"},        {0, 0, ""},  {0.4, 0, ""},      {1234.5, 0, "1234"},
                 {1234.5, -1, "1234.5"}, {0, -1, ""}, {0.456, 2, ".46"}, {1234.5, 3, "1234.500"},
                 {0, 2, ".00"}};
    for (const auto &[value, decimals, text] : plain)
        EXPECT_EQ(NumFormat(Money(value), 20, decimals, false), text) << value;
}

// Whatever the width, nothing is written beside it, and what is shown is never above the value.
TEST(NumFormat, KeepsToItsField)
{
    for (double value :
         {0.0001, 0.5, 9.9999, 99.995, 999.5, 1234.5678, 999999.9999, 123456789.12, -0.5, -9.9999, -999.5, -1234.5678})
        for (int width = 1; width < 18; ++width)
            for (int decimals = -1; decimals < 6; ++decimals) {
                const QString text = NumFormat(Money(value), width, decimals);
                ASSERT_LE(text.size(), width);
                if (text.startsWith('#'))
                    continue;
                ASSERT_EQ(text.size(), width);
                if (value > 0 || width == 17) {
                    ASSERT_LE(toMoney(text), Money(value)) << width << "," << decimals << ": " << text.toStdString();
                }
            }
}

TEST(Dates, AreCompletedFromTheBase)
{
    // clang-format off
    const struct { const char *text; Value base; const char *date; } cases[] = {
        {"3/4", QDate(2024, 5, 10), "2025/03/04"},
        {"12/25", QDate(2024, 5, 10), "2024/12/25"},
        {"5/1", QDate(2024, 5, 10), "2024/05/01"},
        {"5/1", 2023, "2023/05/01"},
        {"1998/02/30", QDate(2024, 5, 10), "1998/03/02"},
        {"    /  /  ", QDate(2024, 5, 10), "2024/  /  "},
        {"1924/04/01", QDate(2024, 5, 10), "2024/04/01"},
        {"1944/12/31", QDate(2024, 5, 10), "2044/12/31"},
        {"1945/01/01", QDate(2024, 5, 10), "1945/01/01"},
        {"2024/04/  ", QDate(2024, 5, 10), "2024/ 4/  "},
        {"1924/00/00", QDate(2024, 5, 10), "2024/  /  "},
        {"98/5/3", QDate(2024, 5, 10), "1998/05/03"},
        {"2/30", QDate(2024, 5, 10), "2024/03/01"},
        {"", QDate(2024, 5, 10), "2024/  /  "},
    };
    // clang-format on
    const QScopedValueRollback clock(now, std::function([] { return QDateTime(QDate(2024, 5, 10), QTime(12, 0)); }));
    for (const auto &[text, base, date] : cases)
        EXPECT_EQ(Year2000(text, base), date) << text;
    EXPECT_EQ(Year2000("3/4"), "2025/03/04");

    EXPECT_EQ(MonthEnd(2024, 2, 31), QDate(2024, 2, 29));
    EXPECT_EQ(MonthEnd(2024, 12, 31), QDate(2024, 12, 31));
    EXPECT_EQ(MonthEnd(2024, 13, 5), QDate(2025, 1, 5));

    const QDate base(2024, 12, 20);
    EXPECT_EQ(NextDate(base, 10), QDate(2025, 1, 10));
    EXPECT_EQ(NextDate(base, 20), base);
    EXPECT_EQ(NextDate(base, 31), QDate(2024, 12, 31));
    EXPECT_EQ(NextDate(base, 331), QDate(2025, 3, 31));
    EXPECT_EQ(NextDate(base, 1225), QDate(2024, 12, 25));
    EXPECT_EQ(NextDate(base, -1), base);
    EXPECT_FALSE(NextDate(base, 0).isValid());

    EXPECT_EQ(EraDate("24/5/1"), "2024年 5月 1日");
    EXPECT_EQ(EraDate("2024/5/1", true), "令和6年 5月 1日");
    EXPECT_EQ(EraDate("98"), "1998");
    EXPECT_EQ(Ymd2Date("20240501"), "2024/05/01");
    EXPECT_EQ(Ymd2Date("20241301"), "20241301");
}
