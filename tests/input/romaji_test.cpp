#include "input/romaji.h"

#include <gmock/gmock.h>
#include <QStringList>

namespace {

TEST(Romaji, GivesTheKanaOfEveryRow)
{
    // clang-format off
    const struct {
        const char *letters;
        QStringList kana;                   // with A I U E O
    } rows[] = {
        {"", {"ｱ", "ｲ", "ｳ", "ｴ", "ｵ"}},          {"k", {"ｶ", "ｷ", "ｸ", "ｹ", "ｺ"}},          {"s", {"ｻ", "ｼ", "ｽ", "ｾ", "ｿ"}},
        {"t", {"ﾀ", "ﾁ", "ﾂ", "ﾃ", "ﾄ"}},         {"n", {"ﾅ", "ﾆ", "ﾇ", "ﾈ", "ﾉ"}},          {"h", {"ﾊ", "ﾋ", "ﾌ", "ﾍ", "ﾎ"}},
        {"m", {"ﾏ", "ﾐ", "ﾑ", "ﾒ", "ﾓ"}},         {"y", {"ﾔ", "ｲ", "ﾕ", "ｴ", "ﾖ"}},          {"r", {"ﾗ", "ﾘ", "ﾙ", "ﾚ", "ﾛ"}},
        {"l", {"ﾗ", "ﾘ", "ﾙ", "ﾚ", "ﾛ"}},         {"w", {"ﾜ", "ｲ", "ｳ", "ｴ", "ｦ"}},          {"c", {"ｶ", "ｼ", "ｸ", "ｾ", "ｺ"}},
        {"f", {"ﾌｧ", "ﾌｨ", "ﾌ", "ﾌｪ", "ﾌｫ"}},     {"j", {"ｼﾞｬ", "ｼﾞ", "ｼﾞｭ", "ｼﾞｪ", "ｼﾞｮ"}}, {"v", {"ｳﾞｧ", "ｳﾞｨ", "ｳﾞ", "ｳﾞｪ", "ｳﾞｫ"}},
        {"x", {"ｧ", "ｨ", "ｩ", "ｪ", "ｫ"}},         {"g", {"ｶﾞ", "ｷﾞ", "ｸﾞ", "ｹﾞ", "ｺﾞ"}},     {"z", {"ｻﾞ", "ｼﾞ", "ｽﾞ", "ｾﾞ", "ｿﾞ"}},
        {"d", {"ﾀﾞ", "ﾁﾞ", "ﾂﾞ", "ﾃﾞ", "ﾄﾞ"}},    {"b", {"ﾊﾞ", "ﾋﾞ", "ﾌﾞ", "ﾍﾞ", "ﾎﾞ"}},     {"p", {"ﾊﾟ", "ﾋﾟ", "ﾌﾟ", "ﾍﾟ", "ﾎﾟ"}},
        {"ch", {"ﾁｬ", "ﾁ", "ﾁｭ", "ﾁｪ", "ﾁｮ"}},    {"sh", {"ｼｬ", "ｼ", "ｼｭ", "ｼｪ", "ｼｮ"}},     {"ky", {"ｷｬ", "ｷｨ", "ｷｭ", "ｷｪ", "ｷｮ"}},
        {"ry", {"ﾘｬ", "ﾘｨ", "ﾘｭ", "ﾘｪ", "ﾘｮ"}},   {"gy", {"ｷﾞｬ", "ｷﾞｨ", "ｷﾞｭ", "ｷﾞｪ", "ｷﾞｮ"}}, {"py", {"ﾋﾟｬ", "ﾋﾟｨ", "ﾋﾟｭ", "ﾋﾟｪ", "ﾋﾟｮ"}},
        {"ny", {"ﾆｬ", "ﾆｨ", "ﾆｭ", "ﾆｪ", "ﾆｮ"}},   {"zy", {"ｼﾞｬ", "ｼﾞｨ", "ｼﾞｭ", "ｼﾞｪ", "ｼﾞｮ"}},
    };
    // clang-format on
    for (const auto &row : rows)
        for (int vowel = 0; vowel < 5; ++vowel)
            EXPECT_EQ(Romaji::kana(row.letters + QString("aiueo"[vowel])), row.kana[vowel]) << row.letters << vowel;
}

TEST(Romaji, KnowsWhatStandsBetweenTheRows)
{
    // clang-format off
    const std::pair<const char *, const char *> cases[] = {
        {"yA", "ｬ"},      {"tsu", "ﾂ"},     {"xtu", "ｯ"},     {"ltsu", "ｯ"},    {"nn", "ﾝ"},         {"hon", "ﾎﾝ"},
        {"honya", "ﾎﾆｬ"}, {"nka", "ﾝｶ"},    {"tta", "ｯﾀ"},    {"gga", "ｯｶﾞ"},   {"sshi", "ｯｼ"},      {"xya", "ｬ"},
        {"cya", "ｬ"},     {"jya", "ｼﾞｬ"},   {"ko-ka", "ｺｰｶ"}, {"ko\\", "ｺｰ"},  {"ko|", "ｺｰ"},       {"12hon", "12ﾎﾝ"},
        {"teI", "ﾃｨ"},    {"deIsu", "ﾃﾞｨｽ"}, {"jE", "jE"},    {"siE", "ｼｪ"},    {"pa-thi", "ﾊﾟｰﾃｨ"}, {"hon2-n\\", "ﾎﾝ2-ﾝｰ"},
    };
    // clang-format on
    for (const auto &[letters, kana] : cases)
        EXPECT_EQ(Romaji::kana(letters), kana) << letters;
}

TEST(Romaji, KeepsEveryLetterThatMakesNoKana)
{
    const std::pair<const char *, const char *> cases[] = {
        {"VP100", "VP100"},
        {"H-200x100", "H-200x100"},
        {"A-1", "A-1"},
        {"SUS304", "SUS304"},
        {"m2", "m2"},
        {"t=12.5", "t=12.5"},
        {"LEDshoumei", "LEDｼｮｳﾒｲ"},
        {"12.5mmgouhan", "12.5mmｺﾞｳﾊﾝ"},
        {"24hkanki", "24hｶﾝｷ"},
        {"No.3", "No.3"},
        {"Low-E", "Low-E"},
        {"Ptairu", "Pﾀｲﾙ"},
        {"Hkou", "Hｺｳ"},
        {"kabeB", "ｶﾍﾞB"},
        {"rankuA", "ﾗﾝｸA"},
        {"100kVA", "100kVA"},
        {"konkuri-to", "ｺﾝｸﾘｰﾄ"},
        {"K-2026-15", "K-2026-15"},
        {"q", "q"},
        {"k1a", "k1ｱ"},
        {"kta", "kﾀ"},
        {"kan2f", "ｶﾝ2f"},
    };
    for (const auto &[letters, text] : cases)
        EXPECT_EQ(Romaji::kana(letters), text) << letters;
}

TEST(KanaKeyboard, GivesWhatIsPrintedOnTheKeys)
{
    const QString keys = "1234567890-^\\QWERTYUIOP@[ASDFGHJKL;:]ZXCVBNM,./#$%&'(){}<>?~";
    const QString kana = "ﾇﾌｱｳｴｵﾔﾕﾖﾜﾎﾍｰﾀﾃｲｽｶﾝﾅﾆﾗｾﾞﾟﾁﾄｼﾊｷｸﾏﾉﾘﾚｹﾑﾂｻｿﾋｺﾐﾓﾈﾙﾒｧｩｪｫｬｭｮ｢｣､｡･ｦ";
    for (int i = 0; i < keys.size(); ++i)
        EXPECT_EQ(kanaOfKey(keys[i].toLower(), 0, false), kana[i]);
    EXPECT_EQ(kanaOfKey('E', 'E', true), QChar(u'ｨ'));
    EXPECT_EQ(kanaOfKey('Z', 'Z', true), QChar(u'ｯ'));
    EXPECT_EQ(kanaOfKey('\\', 226, false), QChar(u'ﾛ'));
    EXPECT_EQ(kanaOfKey('!', '1', true), QChar(u'!'));
    QString digits;
    for (const QChar c : QString("ﾇﾌｱｳｴｵﾔﾕﾖﾜﾙﾚﾎ"))
        digits += digitOfKana(c);
    EXPECT_EQ(digits, "1234567890.+-");
}

}
