#include "romaji.h"

#include "platform/forms/key_codes.h"

#include <QHash>

namespace {

// clang-format off
const QHash<QChar, QString> rows{
    {'K', "ｶｷｸｹｺ"}, {'S', "ｻｼｽｾｿ"}, {'T', "ﾀﾁﾂﾃﾄ"}, {'N', "ﾅﾆﾇﾈﾉ"}, {'H', "ﾊﾋﾌﾍﾎ"}, {'M', "ﾏﾐﾑﾒﾓ"},
    {'Y', "ﾔｲﾕｴﾖ"}, {'R', "ﾗﾘﾙﾚﾛ"}, {'W', "ﾜｲｳｴｦ"}, {'C', "ｶｼｸｾｺ"}, {'X', "ｧｨｩｪｫ"},
};
// clang-format on
const QString vowels = "AIUEO", plain = "ｱｲｳｴｵ", small = "ｧｨｩｪｫ", glides = "ｬｨｭｪｮ";
constexpr int I = 1, U = 2;

constexpr QChar afterGlide = u'*';   // KY has given ｷ: the vowel adds a small one
const QString glideRows = "KSTNHMR"; // the others have no kana of their own before a glide

}

QString Romaji::type(QChar typed, bool shift)
{
    if (typed == '\\' || typed == '|')
        return (isOpen() ? flush() : QString()) + "ｰ";
    const QChar letter = typed.toUpper();
    if (letter < 'A' || letter > 'Z')
        return isOpen() ? flush() + typed : QString(typed);
    const qsizetype v = vowels.indexOf(letter);
    if (v < 0)
        return letter == 'Q' ? QString() : consonant(letter);
    const QString kana = vowel(int(v), shift);
    reset();
    return kana;
}

QString Romaji::flush()
{
    const QString last = isOpen() ? "ﾝ" : "";
    reset();
    return last;
}

QString Romaji::kana(const QString &letters)
{
    Romaji machine;
    QString text;
    for (const QChar letter : letters)
        text += machine.type(letter);
    return text + machine.flush();
}

QString Romaji::vowel(int v, bool shift) const
{
    const auto with = [v](const char *kana, const QString &row, int alone) {
        return QString(kana) + (v == alone ? QString() : row[v]);
    };
    QChar row = first;
    if (!second.isNull()) {
        if (second == 'H' && first == 'C')
            return with("ﾁ", glides, I);
        if (second == 'H' && first == 'S')
            return with("ｼ", glides, I);
        if (v == U && second == 'T' && (first == 'X' || first == 'R'))
            return "ｯ";
        if (v == U && second == 'S' && first == 'T')
            return "ﾂ";
        row = second;
    }
    switch (row.unicode()) {
    case 0: return (shift ? small : plain)[v];
    case afterGlide.unicode(): return glides[v];
    case 'Y': return (shift ? glides : rows['Y'])[v];
    case 'F': return with("ﾌ", small, U);
    case 'J': return with("ｼﾞ", glides, I);
    case 'V': return with("ｳﾞ", small, U);
    default: return rows[row][v] + mark;
    }
}

QString Romaji::consonant(QChar letter)
{
    if (first == 'J' && (letter == 'N' || letter == 'Y'))
        return {};
    if (letter == 'Y' && !first.isNull() && first != 'Y' && first != afterGlide) {
        const QString kana = glideRows.contains(first) ? rows[first][I] + mark : QString();
        first = afterGlide;
        second = {};
        return kana;
    }

    static const QString voiced = "GZDBP", unvoiced = "KSTHH";
    mark = "";
    if (const qsizetype at = voiced.indexOf(letter); at >= 0) {
        mark = letter == 'P' ? "ﾟ" : "ﾞ";
        letter = unvoiced[at];
    }
    else if (letter == 'L') {
        letter = 'R';
    }
    if (isOpen()) {
        first = letter == 'N' ? QChar() : letter;
        return "ﾝ";
    }
    if (first == letter && second.isNull())
        return "ｯ";
    (first.isNull() ? first : second) = letter;
    return {};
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
