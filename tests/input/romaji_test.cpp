#include "input/romaji.h"

#include <gmock/gmock.h>
#include <QStringList>

namespace {

QString typed(const QString &letters) // a capital is typed with Shift
{
    Romaji machine;
    QString text;
    for (const QChar letter : letters)
        text += machine.type(letter, letter.isUpper());
    return text + machine.flush();
}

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
            EXPECT_EQ(typed(row.letters + QString("aiueo"[vowel])), row.kana[vowel]) << row.letters << vowel;
}

TEST(Romaji, KnowsWhatStandsBetweenTheRows)
{
    // clang-format off
    const std::pair<const char *, const char *> cases[] = {
        {"A", "ｧ"},       {"yA", "ｬ"},      {"YA", "ｬ"},     {"Ya", "ﾔ"},      {"tsu", "ﾂ"},     {"xtu", "ｯ"},    {"ltu", "ｯ"},   {"nn", "ﾝ"},
        {"hon", "ﾎﾝ"},    {"honya", "ﾎﾆｬ"}, {"nka", "ﾝｶ"},   {"tta", "ｯﾀ"},    {"gga", "ｯｶﾞ"},   {"k1a", "1ｶ"},   {"kta", "ﾀ"},   {"tsa", "ｻ"},
        {"tchi", "ﾋ"},    {"xya", "ｬ"},     {"cya", "ｬ"},    {"jya", "ｼﾞｬ"},   {"ko-ka", "ｺ-ｶ"}, {"ko\\", "ｺｰ"},  {"ko|", "ｺｰ"},  {"kqa", "ｶ"},
        {"k", ""},        {"dha", "ﾊ"},     {"12hon", "12ﾎﾝ"},  {"hon2-n\\", "ﾎﾝ2-ﾝｰ"},
    };
    // clang-format on
    for (const auto &[letters, kana] : cases)
        EXPECT_EQ(typed(letters), kana) << letters;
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
