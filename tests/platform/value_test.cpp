#include "platform/values/value.h"

#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <random>

static Money money(double number)
{
    return Money(number);
}

TEST(Value, EmptyZeroAndNoTextDiffer)
{
    EXPECT_NE(Value(), Value(0));
    EXPECT_NE(Value(), Value(""));
    EXPECT_NE(Value(0), Value(""));
    EXPECT_EQ(Value().money(), 0);
    EXPECT_TRUE(Value().isNumeric());
    EXPECT_FALSE(Value("").isNumeric());
    EXPECT_EQ(tried([] { Value("abc").money(); }), 13);
    EXPECT_EQ(tried([] { Value("1e20").money(); }), 6);
    EXPECT_EQ(Value("\\1,234.5").money(), money(1234.5));
    EXPECT_EQ(Value(QDate(2024, 5, 1)).text(), "2024/05/01");
}

TEST(Numbers, AreReadAsJapaneseUsersWriteThem)
{
    // clang-format off
    const struct { const char *text; double number; } numeric[] = {
        {"0", 0}, {" 12 ", 12}, {"-1,234.50", -1234.5}, {"\\1,000", 1000}, {"-\\5", -5}, {"\\-5", -5}, {"+.5", 0.5},
        {"5.", 5},
        {"1e3", 1000}, {"1.5E-2", 0.015}, {"-0", 0}, {"000123.4500", 123.45},
    };
    // clang-format on
    for (const auto &[text, number] : numeric) {
        EXPECT_TRUE(isNumeric(QString(text))) << text;
        EXPECT_EQ(toMoney(QString(text)), money(number)) << text;
        EXPECT_EQ(Value(text).number(), number) << text;
    }
    for (const char *text : {"", " ", "-", ".", "\\", ",5", "12a", "1 2", "1.2.3", "1e", "--1", "1.5,0", "&H10", "一"})
        EXPECT_FALSE(isNumeric(QString(text))) << text;

    EXPECT_EQ(toMoney(u"0.00005"), 0);
    EXPECT_EQ(toMoney(u"0.00015"), Money::ofRaw(2));
    EXPECT_EQ(toMoney(u"0.000050001"), Money::ofRaw(1));
    EXPECT_EQ(toMoney(u"922337203685477.5807")->raw(), std::numeric_limits<qint64>::max());
    EXPECT_EQ(toMoney(u"-922337203685477.5808")->raw(), std::numeric_limits<qint64>::min());
    EXPECT_EQ(toMoney(u"922337203685477.5808"), std::nullopt);
    EXPECT_EQ(toMoney(u"1e999999999999"), std::nullopt);
}

TEST(Numbers, LeadingOnesEndAtTheFirstForeignCharacter)
{
    // clang-format off
    const struct { const char *text; double number; } cases[] = {
        {"12abc", 12}, {"  -3.5m", -3.5}, {"1,234", 1}, {"abc", 0}, {"", 0}, {"\\5", 0}, {"1 2", 12}, {"--5", 0},
        {"inf", 0},
        {"-inf", 0}, {"nan", 0}, {"1e2x", 100}, {"1e", 1}, {"&HFF", 255}, {"&h8000000F", -2147483633.0},
        {"&HFFFF", -1}, {"&H", 0},
        {".5.5", 0.5}, {"５", 0},
    };
    // clang-format on
    for (const auto &[text, number] : cases)
        EXPECT_EQ(leadingNumber(QString(text)), number) << text;
}

TEST(Numbers, BecomeWholeWithHalvesToEven)
{
    EXPECT_EQ(toInteger(2.5), 2);
    EXPECT_EQ(toInteger(3.5), 4);
    EXPECT_EQ(toInteger("-2.5"), -2);
    EXPECT_EQ(toLong(32768), 32768);
    EXPECT_EQ(tried([] { toInteger(32768); }), 6);
    EXPECT_EQ(tried([] { toLong(2147483647.5); }), 6);
    EXPECT_EQ(tried([] { toLong("x"); }), 13);
    EXPECT_EQ(hexText(255), "FF");
    EXPECT_EQ(hexText(-1), "FFFFFFFF");
}

TEST(Numbers, HaveAPlainText)
{
    // clang-format off
    const struct { Value value; const char *text; } cases[] = {
        {money(1234.5), "1234.5"}, {money(-0.05), "-0.05"}, {0, "0"}, {100, "100"}, {0.1 + 0.2, "0.3"}, {1e15, "1E+15"},
        {123456789012345.0, "123456789012345"}, {1.5e-20, "1.5E-20"}, {-2.0, "-2"}, {0.001, "0.001"},
    };
    // clang-format on
    for (const auto &[value, text] : cases)
        EXPECT_EQ(value.text(), text);

    std::mt19937_64 random(3);
    for (int i = 0; i < 100000; ++i) {
        const Money any = Money::ofRaw(qint64(random()) >> (random() % 64));
        ASSERT_EQ(toMoney(generalText(any)), any) << any.raw();
    }
}

TEST(Format, Numbers)
{
    // clang-format off
    const struct { Value value; const char *pattern, *text; } cases[] = {
        {1234567, "#,###,###,##0", "1,234,567"},
        {0, "#,###,###,##0", "0"},
        {0, "###,###,###", ""},
        {0, "#####", ""},
        {7, "##00", "07"},
        {12345, "##00", "12345"},
        {1234567, "##########,###", "1,234,567"},
        {1234567, "####,#########", "1,234,567"},
        {money(1.005), "0.00", "1.01"},
        {1.005, "0.00", "1.01"},
        {money(-1.005), "0.00", "-1.01"},
        {money(0.5), "####################.00", ".50"},
        {money(1234.5), "####################.000", "1234.500"},
        {9.996, "###0.00", "10.00"},
        {0.05, "##0.0%", "5.0%"},
        {money(0.1234), "###0%", "12%"},
        {1234567, "\\\\##########,###", "\\1,234,567"},
        {-1234, "\\\\##########,###", "-\\1,234"},
        {1234, "\\\\###,###,###※", "\\1,234※"},
        {1234, "\\\\###,###,###,###.", "\\1,234."},
        {1234, "###########,##0\\*", "1,234*"},
        {0.125, "合計 \\(##0.0%\\f\\r\\e\\e\\)", "合計 (12.5%free)"},
        {5, "#.##", "5."},
        {money(5.1), "###.###", "5.1"},
        {-0.001, "0.0", "0.0"},
        {5, "0,000", "0,005"},
        {"1,234.5", "#####", "1235"},
        {"abc", "#,##0", "abc"},
        {"", "#,##0", ""},
        {1234, "", "1234"},
        {1234567, "###-####", "123-4567"},
        {5, "\"約 #\"0", "約 #5"},
        {0.0004, "###0.000", "0.000"},
        {99.95, "##0.0", "100.0"},
        {1e20, "#,##0", "100,000,000,000,000,000,000"},
        {1234, "#,##0;▲#,##0", "1,234"},
        {-1234, "#,##0;▲#,##0", "▲1,234"},
        {0, "#,##0;▲#,##0", "0"},
        {-5, "0.0;;なし", "-5.0"},
        {0, "0.0;;なし", "なし"},
    };
    // clang-format on
    for (const auto &[value, pattern, text] : cases)
        EXPECT_EQ(format(value, pattern), text) << pattern;
    EXPECT_EQ(tried([] { format(1, "0\\"); }), 5);
    EXPECT_EQ(tried([] { format(1, "\"0"); }), 5);
}

TEST(Format, Dates)
{
    const QDateTime time(QDate(2024, 5, 1), QTime(9, 3, 7));
    // clang-format off
    const struct { Value value; const char *pattern, *text; } cases[] = {
        {time, "yyyy/mm/dd", "2024/05/01"},
        {time, "yy/m/d", "24/5/1"},
        {time, "yyyy年mm月dd日", "2024年05月01日"},
        {time, "ggge年mm月dd日", "令和6年05月01日"},
        {time, "gggee年m月d日", "令和06年5月1日"},
        {time, "ggg", "令和"},
        {time, "mm", "05"},
        {time, "hh:nn:ss", "09:03:07"},
        {time, "h:mm", "9:03"},
        {QDate(2019, 4, 30), "ggge", "平成31"},
        {QDate(2019, 5, 1), "ggge", "令和1"},
        {QDate(1989, 1, 7), "ge", "S64"},
        {"2024/5/1", "yyyy/mm/dd", "2024/05/01"},
        {"そのうち", "yyyy/mm/dd", "そのうち"},
        {time, "mmmm d, yyyy", "May 1, 2024"},
        {time, "Issued ddd, d mmm yy", "Issued Wed, 1 May 24"},
        {time, "YYYY年M月D日(aaa)", "2024年5月1日(水)"},
        {time, "aaaa", "水曜日"},
        {time, "yyyy\"年 m\"\"\"mm", "2024年 m05"},
        {time, "yyyymmdd", "20240501"},
        {1.5 / 24, "h:nn", "1:30"},
        {90.0 / 86400, "nn", "01"},
    };
    // clang-format on
    for (const auto &[value, pattern, text] : cases)
        EXPECT_EQ(format(value, pattern), text) << pattern;
}

TEST(Dates, AreReadInTheFormsInUse)
{
    const QScopedValueRollback clock(now, std::function([] { return QDateTime(QDate(2024, 6, 15), QTime(12, 0)); }));
    // clang-format off
    const struct { const char *text; QDate date; } cases[] = {
        {"2024/5/1", {2024, 5, 1}}, {"24/05/01", {2024, 5, 1}}, {"29/1/1", {2029, 1, 1}}, {"30/4/1", {2030, 4, 1}}, {"45/1/1", {1945, 1, 1}},
        {"5/1", {2024, 5, 1}}, {"令和6年05月01日", {2024, 5, 1}}, {"平成31年4月30日", {2019, 4, 30}}, {"令和元年5月1日", {2019, 5, 1}},
        {"R6/5/1", {2024, 5, 1}}, {"2024年5月1日", {2024, 5, 1}}, {" 2024/5/1 ", {2024, 5, 1}},
        {"2024/2/29 9:30", {2024, 2, 29}},
    };
    // clang-format on
    for (const auto &[text, date] : cases) {
        ASSERT_TRUE(isDate(QString(text))) << text;
        EXPECT_EQ(toDate(QString(text))->date(), date) << text;
    }
    for (const char *text :
         {"", "    /  /  ", "2024/ 5/ 1", "2023/2/29", "13/1", "2/30", "2024", "5", "24:00", "あ", "2024/5/1 x"})
        EXPECT_FALSE(isDate(QString(text))) << text;
    EXPECT_EQ(toDate(u"9:30")->time(), QTime(9, 30));

    EXPECT_EQ(dateOf(1998, 2, 30), QDate(1998, 3, 2));
    EXPECT_EQ(dateOf(2024, 13, 1), QDate(2025, 1, 1));
    EXPECT_EQ(dateOf(2024, 3, 0), QDate(2024, 2, 29));
}

TEST(Like, MatchesWholeTexts)
{
    // clang-format off
    const struct { const char *text, *pattern; bool matches; } cases[] = {
        {"file.mit", "*.mit", true}, {"file.MIT", "*.mit", false}, {"", "", true}, {"", "*", true}, {"a", "", false},
        {"abc", "a?c", true},
        {"a1c", "a#c", true}, {"abc", "a#c", false}, {"b", "[a-c]", true}, {"d", "[a-c]", false},
        {"d", "[!a-c]", true}, {"", "[a]", false},
        {"-", "[a-]", true}, {"*", "[*]", true}, {"見積書", "見*書", true}, {"aXbXc", "*X*c", true}, {"ab", "a", false},
    };
    // clang-format on
    for (const auto &[text, pattern, matches] : cases)
        EXPECT_EQ(like(QString(text), QString(pattern)), matches) << text << " " << pattern;
    EXPECT_EQ(tried([] { like(u"a", u"[a"); }), 93);
    EXPECT_EQ(tried([] { like(u"", u"[a"); }), 93);
}
