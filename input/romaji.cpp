#include "romaji.h"

#include "platform/forms/key_codes.h"

#include <QHash>
#include <QRegularExpression>
#include <QStringList>

namespace {

const QString vowels = "aiueo";

// Each consonant's kana with A I U E O.
const QHash<QString, QStringList> &syllables()
{
    static const QHash<QString, QStringList> all = [] {
        // clang-format off
        QHash<QString, QStringList> rows{
            {"",   {"ｱ", "ｲ", "ｳ", "ｴ", "ｵ"}},          {"x",  {"ｧ", "ｨ", "ｩ", "ｪ", "ｫ"}},
            {"k",  {"ｶ", "ｷ", "ｸ", "ｹ", "ｺ"}},          {"g",  {"ｶﾞ", "ｷﾞ", "ｸﾞ", "ｹﾞ", "ｺﾞ"}},
            {"s",  {"ｻ", "ｼ", "ｽ", "ｾ", "ｿ"}},          {"z",  {"ｻﾞ", "ｼﾞ", "ｽﾞ", "ｾﾞ", "ｿﾞ"}},
            {"t",  {"ﾀ", "ﾁ", "ﾂ", "ﾃ", "ﾄ"}},          {"d",  {"ﾀﾞ", "ﾁﾞ", "ﾂﾞ", "ﾃﾞ", "ﾄﾞ"}},
            {"h",  {"ﾊ", "ﾋ", "ﾌ", "ﾍ", "ﾎ"}},          {"b",  {"ﾊﾞ", "ﾋﾞ", "ﾌﾞ", "ﾍﾞ", "ﾎﾞ"}},
            {"n",  {"ﾅ", "ﾆ", "ﾇ", "ﾈ", "ﾉ"}},          {"p",  {"ﾊﾟ", "ﾋﾟ", "ﾌﾟ", "ﾍﾟ", "ﾎﾟ"}},
            {"m",  {"ﾏ", "ﾐ", "ﾑ", "ﾒ", "ﾓ"}},          {"r",  {"ﾗ", "ﾘ", "ﾙ", "ﾚ", "ﾛ"}},
            {"y",  {"ﾔ", "ｲ", "ﾕ", "ｴ", "ﾖ"}},          {"l",  {"ﾗ", "ﾘ", "ﾙ", "ﾚ", "ﾛ"}},
            {"w",  {"ﾜ", "ｲ", "ｳ", "ｴ", "ｦ"}},          {"c",  {"ｶ", "ｼ", "ｸ", "ｾ", "ｺ"}},
            {"f",  {"ﾌｧ", "ﾌｨ", "ﾌ", "ﾌｪ", "ﾌｫ"}},      {"v",  {"ｳﾞｧ", "ｳﾞｨ", "ｳﾞ", "ｳﾞｪ", "ｳﾞｫ"}},
            {"j",  {"ｼﾞｬ", "ｼﾞ", "ｼﾞｭ", "ｼﾞｪ", "ｼﾞｮ"}}, {"jy", {"ｼﾞｬ", "ｼﾞ", "ｼﾞｭ", "ｼﾞｪ", "ｼﾞｮ"}},
            {"sh", {"ｼｬ", "ｼ", "ｼｭ", "ｼｪ", "ｼｮ"}},      {"ch", {"ﾁｬ", "ﾁ", "ﾁｭ", "ﾁｪ", "ﾁｮ"}},
            {"th", {"ﾃｬ", "ﾃｨ", "ﾃｭ", "ﾃｪ", "ﾃｮ"}},      {"dh", {"ﾃﾞｬ", "ﾃﾞｨ", "ﾃﾞｭ", "ﾃﾞｪ", "ﾃﾞｮ"}},
            {"ts", {"ﾂｧ", "ﾂｨ", "ﾂ", "ﾂｪ", "ﾂｫ"}},
        };
        // clang-format on
        const QStringList glides{"ｬ", "ｨ", "ｭ", "ｪ", "ｮ"};
        for (const QChar row : QString("ksthnmrlgzdbpcfvwx")) {
            const bool hasKana = !QString("cfvwx").contains(row);
            for (const QString &glide : glides)
                rows[QString(row) + 'y'] += (hasKana ? rows[row][1] : QString()) + glide;
        }
        for (const char *small : {"xt", "lt", "xts", "lts"})
            rows[small] = {{}, {}, "ｯ", {}, {}};
        return rows;
    }();
    return all;
}

// "No.3" and "Low-E" are words, but the P of Pﾀｲﾙ and LED before ｼｮｳﾒｲ are not.
bool isWithinWord(const QString &text)
{
    static const QRegularExpression word("(?<![A-Za-z])[B-DF-HJ-NP-TV-Z][aiueo][a-z]*$");
    return word.match(text).hasMatch();
}

// Shift makes a vowel small where Japanese has such a sound, as in ﾃｨ. Elsewhere it is the letter itself.
QString smallVowel(const QString &before, qsizetype vowel)
{
    static const QStringList takenBy{"ﾌ", "ﾃﾌｳ", "ﾄ", "ｼﾁﾌｳ", "ﾌｳ"};
    const qsizetype last = before.size() - (before.endsWith(u'ﾞ') ? 2 : 1);
    return vowel >= 0 && last >= 0 && takenBy[vowel].contains(before[last]) ? syllables()["x"][vowel] : QString();
}

}

bool isLatin(QChar c)
{
    return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
}

bool isKana(QChar c)
{
    return c >= u'ｦ' && c <= u'ﾟ';
}

QString Romaji::type(QChar typed, const QString &before)
{
    const qsizetype vowel = vowels.indexOf(typed.toLower());
    if (!isLatin(typed)) {
        const QString settled = flush();
        const QString text = before + settled;
        const bool lengthens =
            typed == '\\' || typed == '|' || (typed == '-' && !text.isEmpty() && isKana(text.back()));
        return settled + (lengthens ? QChar(u'ｰ') : typed);
    }
    if (typed.isUpper()) {
        if (letters == "y" && vowel >= 0)
            return syllables()[std::exchange(letters, {}).prepend('x')][vowel];
        const QString small = letters.isEmpty() ? smallVowel(before, vowel) : QString();
        return small.isEmpty() ? flush() + typed : small;
    }
    if (letters.isEmpty() && isWithinWord(before + typed))
        return typed;
    if (vowel < 0) {
        const bool isAfterN = letters == "n" && typed != 'y';
        if (isAfterN)
            letters.clear();
        if (!isAfterN || typed != 'n')
            letters += typed;
        return isAfterN ? "ﾝ" : "";
    }
    QString rest = std::exchange(letters, {}), row;
    qsizetype from = 0;
    while (syllables().value(rest.mid(from)).value(vowel).isEmpty())
        ++from;
    row = rest.mid(from);
    rest.truncate(from);
    QString doubled;
    while (!row.isEmpty() && rest.endsWith(row[0])) {
        rest.chop(1);
        doubled += u'ｯ';
    }
    return rest + doubled + syllables()[row][vowel];
}

QString Romaji::flush()
{
    const QString last = std::exchange(letters, {});
    return last == "n" ? "ﾝ" : last;
}

QString Romaji::kana(const QString &letters)
{
    Romaji machine;
    QString text;
    for (const QChar letter : letters)
        text += machine.type(letter, text);
    return text + machine.flush();
}

static const QString keys = "1234567890-^\\QWERTYUIOP@[ASDFGHJKL;:]ZXCVBNM,./\\#$%&'(){}<>?~";
static const QString kanaOfKeys = "ﾇﾌｱｳｴｵﾔﾕﾖﾜﾎﾍｰﾀﾃｲｽｶﾝﾅﾆﾗｾﾞﾟﾁﾄｼﾊｷｸﾏﾉﾘﾚｹﾑﾂｻｿﾋｺﾐﾓﾈﾙﾒﾛｧｩｪｫｬｭｮ｢｣､｡･ｦ";

QChar kanaOfKey(QChar typed, int keyCode, bool shift)
{
    if (typed == '\\' && keyCode == Keys::Ro)
        return u'ﾛ';
    const qsizetype key = keys.indexOf(typed.toUpper());
    const QChar kana = key < 0 ? typed : kanaOfKeys[key];
    return shift && kana == u'ｲ' ? u'ｨ' : shift && kana == u'ﾂ' ? u'ｯ' : kana;
}

QChar digitOfKana(QChar kana)
{
    const qsizetype at = QStringView(u"ﾇﾌｱｳｴｵﾔﾕﾖﾜﾙﾚﾎ").indexOf(kana);
    return at < 0 ? kana : QChar(u"1234567890.+-"[at]);
}
