#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include "print.h"

#include <gmock/gmock.h>

using namespace basQuillon;

TEST(Width, TablesAreComplete)
{
    EXPECT_EQ(HalfAscii.size(), 95);
    EXPECT_EQ(FullAscii.size(), 95);
    EXPECT_EQ(HalfKana.size(), 64);
    EXPECT_EQ(FullKatakana.size(), 64);
    EXPECT_EQ(FullHiragana.size(), 64);
    EXPECT_EQ(HalfVoiced.size(), 52);
    EXPECT_EQ(FullVoiced.size(), 26);
    EXPECT_EQ(FullVoicedHiragana.size(), 26);
    EXPECT_EQ(Sjis::foreign(FullAscii + FullKatakana + FullHiragana + FullVoiced + FullVoicedHiragana), -1);
    EXPECT_EQ(Pc98Ascii.mid(2 * HalfAscii.indexOf('~'), 2), "\x85\x9B");
    EXPECT_EQ(Pc98Ascii.right(2), "\x85\x9E");
    EXPECT_EQ(Pc98Kana.right(2), "\x85\x9F");
    EXPECT_EQ(Pc98Kana.left(6), "\x85\x4D\x85\xDC\x85\xDD");
    EXPECT_EQ(Pc98Voiced.size(), 52);
}

TEST(Width, ToFull)
{
    // clang-format off
    const struct { const char *half, *katakana, *hiragana; } cases[] = {
        {"ｶﾞ", "ガ", "が"}, {"ｶ", "カ", "か"}, {"ﾞｶ", "゛カ", "゛か"}, {"ﾊﾟｲﾌﾟ", "パイプ", "ぱいぷ"}, {"ｳﾞ", "ヴ", "ヴ"},
        {"ｱﾞ", "ア゛", "あ゛"},
        {"A-1 \"x\"\\", "Ａ－１　゛ｘ゛￥", "Ａ－１　゛ｘ゛￥"}, {"漢字かなカナ", "漢字かなカナ", "漢字かなカナ"}, {"ｰ｡､", "ー。、", "ー。、"}, {"", "", ""},
    };
    // clang-format on
    for (const auto &[half, katakana, hiragana] : cases) {
        EXPECT_EQ(A2Z(half), katakana) << half;
        EXPECT_EQ(A2Hira(half), hiragana) << half;
    }
}

TEST(Width, ToHalf)
{
    // clang-format off
    const struct { const char *full, *half, *alsoHiragana; } cases[] = {
        {"ガ", "ｶﾞ", "ｶﾞ"}, {"が", "が", "ｶﾞ"}, {"゛", "\"", "\""}, {"．", ".", "."}, {"ビール", "ﾋﾞｰﾙ", "ﾋﾞ-ﾙ"},
        {"１２，３４５", "12,345", "12,345"},
        {"塗装　Ｂ種", "塗装 B種", "塗装 B種"}, {"ｱｰ", "ｱｰ", "ｱ-"}, {"plain", "plain", "plain"}, {"￥", "\\", "\\"},
    };
    // clang-format on
    for (const auto &[full, half, alsoHiragana] : cases) {
        EXPECT_EQ(Z2A(full), half) << full;
        EXPECT_EQ(Z2A(full, true), alsoHiragana) << full;
    }
    const QString all = HalfAscii + HalfVoiced + HalfKana.mid(2);
    EXPECT_EQ(Z2A(A2Z(all)), all);
}

TEST(ByteTexts, FillFieldsWithoutLeavingThem)
{
    char field[6] = {'x', 'x', 'x', 'x', 'x', 'x'};
    const auto shown = [&] { return QByteArray(field, 6); };
    Str2Byte(field, "abc");
    EXPECT_EQ(shown(), QByteArray("abc\0\0\0", 6));
    Str2Byte(field, "12345678", 5);
    EXPECT_EQ(shown(), QByteArray("abc\0"
                                  "12",
                                  6));
    Str2Byte(field, "z", 7);
    Str2Byte(field, "z", 0);
    EXPECT_EQ(shown(), QByteArray("abc\0"
                                  "12",
                                  6));
    Str2Byte(field, "12345678");
    EXPECT_EQ(shown(), "123456");

    QByteArray bytes;
    Str2Byte(bytes, "ab", 4);
    EXPECT_EQ(bytes, QByteArray("ab\0\0", 4));
    Str2Byte(bytes, "abc");
    EXPECT_EQ(bytes, "abc");

    EXPECT_EQ(ByteLen("ｱ亜a"), 4);
    EXPECT_EQ(LeftBytes("ｱ亜a", 2), "ｱ");
    EXPECT_TRUE(IsWideChar("亜a"));
    EXPECT_FALSE(IsWideChar("ｱ亜"));
}

TEST(Texts, AreCleanedAndEscaped)
{
    EXPECT_EQ(StripNul(QString(" a b ") + QChar(0) + QChar(0)), "a b");
    EXPECT_EQ(StripNul("   "), "");
    EXPECT_EQ(Var2Text(0), "");
    EXPECT_EQ(Var2Text(Value()), "");
    EXPECT_EQ(Var2Text(5), "5");
    EXPECT_EQ(Var2Text("0"), "0");
    EXPECT_EQ(Var2Text(QString("a") + QChar(0) + "b"), "ab");

    EXPECT_EQ(CtrlEscape("a\r\nb\tc\rd\ne", true), "a\\nb\\tc\\nd\\le");
    EXPECT_EQ(CtrlEscape("a\r\nb\tc\rd\ne"), "abcde");

    EXPECT_EQ(EscText("a,\"b\"\t\r\n", 0), "a\\c\\db\\d\\t\\n");
    for (const char *text : {"\\c", "\\\\c", "表\\,\"", "a\\", "\r\n\\n", "\t\\\\\\t"})
        EXPECT_EQ(EscText(EscText(text, 0), 1), text);
    EXPECT_EQ(EscText("a\\xb\\", 1), "a\\xb\\");
    EXPECT_EQ(Num2Kanji("１２,0-号ガ"), "一二、〇ー号ガ");
}

TEST(Fields, AreSplitByEachMode)
{
    // clang-format off
    const struct { int mode; const char *line, *fields; } cases[] = {
        {SplitBlanks, "a  b c", "a|b|c"}, {SplitBlanks, "a b\tc", "a b|c"}, {SplitBlanks, "a\t\tb", "a||b"},
        {SplitBlanks, "\"a\" b ", "a|b"},
        {SplitCommas, "a,\"b,c\",d", "a|b,c|d"}, {SplitCommas, "a ,,b", "a||b"}, {SplitCommas, "\"a", "\"a"},
        {SplitCommas, "\"a\"x,b", "a|b"},
        {SplitCommas, "a,", "a"}, {SplitCommas, "1,2,3,4,5,6", "1|2|3|4"}, {SplitWidths, "ab  cdefg", "ab|c|d|efg"},
        {SplitWidths, "ab", "ab"}, {SplitCommas, "", ""},
    };
    // clang-format on
    for (const auto &[mode, line, expected] : cases) {
        QStringList fields(4);
        const int count = CsvSplit(line, mode, {4, 1, 1, 9}, fields);
        EXPECT_EQ(fields.first(count).join('|'), expected) << line;
    }

    NextField("");
    QStringList fields;
    for (int i = 0; i < 4; ++i)
        fields.append(NextField("a,,b"));
    EXPECT_EQ(fields.join('|'), "a||b|");
    NextField("");
    EXPECT_EQ(NextField("x,y"), "x");

    int position = 1;
    EXPECT_EQ(NextNumber("12,x,3", position), 12);
    EXPECT_EQ(NextNumber("12,x,3", position), 0);
    EXPECT_EQ(NextNumber("12,x,3", position), 3);
    EXPECT_EQ(NextNumber("12,x,3", position), 0);
    EXPECT_EQ(position, 0);
    EXPECT_EQ(CountSeparators("a,b,"), 1);
    EXPECT_EQ(CountSeparators("a,b"), 1);
    EXPECT_EQ(FieldText("\"a\r\nb\"  ", 0, ""), "a\\nb");
    EXPECT_EQ(SecondField("a,b,c"), "b");
}

TEST(Texts, AreSearchedAndOverwritten)
{
    EXPECT_EQ(FindText("abc", "c"), 3);
    EXPECT_EQ(FindText("abc", ""), 0);
    EXPECT_EQ(InStrCase("aBc", "b"), 2);
    EXPECT_EQ(InStrCase("aBc", "b", 1, true), 0);
    EXPECT_EQ(InStrCase("abab", "AB", 2), 3);
    EXPECT_EQ(ReplaceChar("a/b/c", "/", "\\"), "a\\b\\c");
    EXPECT_EQ(ReplaceChar("abc", "c", "12"), "ab1");
    EXPECT_EQ(ReplaceChar("aaaa", "aa", "b"), "bbba");
    EXPECT_EQ(ReplaceChar("aa", "", "b"), "aa");
    EXPECT_EQ(ReplacePairs("aabb", {{"a", "x"}, {"b", ""}, {"?", "!"}}), "xab");
    EXPECT_EQ(DelSpace("a 　\tb"), "ab");
}

TEST(Texts, NumberColumnsAndSeries)
{
    const struct {
        int number;
        const char *name;
    } columns[] = {
        {1, "A"}, {26, "Z"}, {27, "AA"}, {702, "ZZ"}, {703, "AAA"}, {728, "AAZ"}, {0, ""}, {-3, ""},
    };
    for (const auto &[number, name] : columns) {
        EXPECT_EQ(ColName(number), name);
        if (number > 0) {
            EXPECT_EQ(ColNum(name), number);
        }
    }
    EXPECT_EQ(ColNum("b"), 2);
    EXPECT_EQ(ColNum("A1"), 26);
    EXPECT_EQ(ColNum("12.9"), 12);
    EXPECT_EQ(tried([] { ColNum(QString(50, 'Z')); }), 6);

    const struct {
        const char *text;
        int number;
    } numbers[] = {
        {"", 0}, {"12", 12}, {"M12", 12}, {"MM1", 0}, {"-5", -5}, {"x", 0}, {"1e99", 0}, {"2.5", 2},
    };
    for (const auto &[text, number] : numbers)
        EXPECT_EQ(TextNum(text), number) << text;

    EXPECT_EQ(NextSerial("A-9"), "A-10");
    EXPECT_EQ(NextSerial("A", 3), "A3");
    EXPECT_EQ(LeadNumber("12a3"), 12);
    EXPECT_EQ(HexPad(4, 255), "00FF");
    EXPECT_EQ(HexPad(2, 0x1FF), "FF");
    EXPECT_EQ(MakeLong(HiWord(0x12345678), LoWord(0x12345678)), 0x12345678);
    EXPECT_EQ(LoWord(0x8000), -32768);
    EXPECT_EQ(HiWord(-1), 0);
    EXPECT_EQ(HiByte(-1), 255);
}

TEST(Addresses, HaveHostAndPath)
{
    const struct {
        const char *address, *host, *path;
    } cases[] = {{"ftp://host/a/b", "ftp://host", "/a/b"},
                 {"ftp://host", "ftp://host", ""},
                 {"host/a", "host", "/a"},
                 {"", "", ""}};
    for (const auto &[address, host, path] : cases) {
        EXPECT_EQ(UrlHost(address), host);
        EXPECT_EQ(UrlPath(address), path);
    }
}
