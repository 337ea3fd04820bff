#include "text_conversion.h"

#include "text_parts.h"

#include <algorithm>
#include <vector>

namespace basQuillon {

const QString HalfAscii =
    " !\"#$%&'()*+,-./0123456789:;<=>?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[\\]^_`abcdefghijklmnopqrstuvwxyz~{|}";
const QString FullAscii =
    "　！゛＃＄％＆’（）＊＋，－．／０１２３４５６７８９：；＜＝＞？＠ＡＢＣＤＥＦＧＨＩＪＫＬＭＮＯＰＱＲＳＴＵＶＷＸＹＺ［￥］＾＿"
    "‘ａｂｃｄｅｆｇｈｉｊｋｌｍｎｏｐｑｒｓｔｕｖｗｘｙｚ～｛｜｝";
const QString HalfKana = ".ﾞﾟｱｲｳｴｵｶｷｸｹｺｻｼｽｾｿﾀﾁﾂﾃﾄﾅﾆﾇﾈﾉﾊﾋﾌﾍﾎﾏﾐﾑﾒﾓﾔﾕﾖﾗﾘﾙﾚﾛﾜｦﾝｯｬｭｮｧｨｩｪｫｰ･｢｣､｡";
const QString FullKatakana =
    "．゛゜アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワヲンッャュョァィゥェォー・「」、。";
const QString FullHiragana =
    "．゛゜あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやゆよらりるれろわをんっゃゅょぁぃぅぇぉー・「」、。";
const QString HalfVoiced = "ｶﾞｷﾞｸﾞｹﾞｺﾞｻﾞｼﾞｽﾞｾﾞｿﾞﾀﾞﾁﾞﾂﾞﾃﾞﾄﾞﾊﾞﾋﾞﾌﾞﾍﾞﾎﾞﾊﾟﾋﾟﾌﾟﾍﾟﾎﾟｳﾞ";
const QString FullVoiced = "ガギグゲゴザジズゼゾダヂヅデドバビブベボパピプペポヴ";
const QString FullVoicedHiragana = "がぎぐげござじずぜぞだぢづでどばびぶべぼぱぴぷぺぽヴ";

static QByteArray pairs(QByteArrayView second)
{
    QByteArray result;
    for (char c : second)
        result.append('\x85').append(c);
    return result;
}

const QByteArray Pc98Ascii = [] {
    QByteArray codes;
    for (int k = 0; k < 95; ++k)
        codes.append(char((k < 64 ? 0x3F : 0x40) + k)); // 7F is no second byte
    return pairs(codes);
}();
const QByteArray Pc98Kana = [] {
    QByteArray codes;
    for (QChar c : HalfKana)
        codes.append(c == '.' ? '\x4D' : char(c.unicode() - u'｡' + 0x9F));
    return pairs(codes);
}();
const QByteArray Pc98Voiced = pairs("\xE4\xE5\xE6\xE7\xE8\xE9\xEA\xEB\xEC\xED\xEE\xEF"
                                    "\xF0\xF1\xF2\xF3\xF5\xF7\xF9\xFB\xF4\xF6\xF8\xFA\xFC\xE3");

static QString widened(const QString &text, const QString &fullKana, const QString &fullVoiced)
{
    QString result;
    result.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c < u' ' || (c > u'~' && c < u'｡') || c > u'ﾟ') {
            result += c;
            continue;
        }
        if (const qsizetype ascii = HalfAscii.indexOf(c); ascii >= 0) {
            result += FullAscii[ascii];
            continue;
        }
        if (i + 1 < text.size() && (text[i + 1] == u'ﾞ' || text[i + 1] == u'ﾟ')) {
            qsizetype pair = 0;
            while (pair < HalfVoiced.size() && (HalfVoiced[pair] != c || HalfVoiced[pair + 1] != text[i + 1]))
                pair += 2;
            if (pair < HalfVoiced.size()) {
                result += fullVoiced[pair / 2];
                ++i;
                continue;
            }
        }
        result += fullKana[HalfKana.indexOf(c)];
    }
    return result;
}

QString A2Z(const QString &text)
{
    return widened(text, FullKatakana, FullVoiced);
}

QString A2Hira(const QString &text)
{
    return widened(text, FullHiragana, FullVoicedHiragana);
}

namespace {

struct Half {
    char16_t first = 0, second = 0; // second: the voiced mark
};

class HalfForms {
public:
    explicit HalfForms(bool alsoHiragana) : forms(0x10000)
    {
        if (alsoHiragana) // what is entered first holds
            enter("ーｰ", "--");
        enter(FullAscii, HalfAscii);
        enter(FullKatakana, HalfKana);
        enter(FullVoiced, HalfVoiced);
        if (alsoHiragana) {
            enter(FullHiragana, HalfKana);
            enter(FullVoicedHiragana, HalfVoiced);
        }
    }
    Half operator[](QChar c) const { return forms[c.unicode()]; }

private:
    void enter(const QString &full, const QString &half)
    {
        const qsizetype width = half.size() / full.size();
        for (qsizetype i = 0; i < full.size(); ++i)
            if (Half &form = forms[full[i].unicode()]; !form.first)
                form = {half[i * width].unicode(), width == 2 ? half[i * 2 + 1].unicode() : u'\0'};
    }
    std::vector<Half> forms;
};

}

QString Z2A(const QString &text, bool alsoHiragana)
{
    static const HalfForms plain(false), withHiragana(true);
    const HalfForms &forms = alsoHiragana ? withHiragana : plain;
    QString result(text.size() * 2, Qt::Uninitialized);
    QChar *end = result.data();
    for (QChar c : text) {
        const Half half = forms[c];
        *end++ = half.first ? QChar(half.first) : c;
        if (half.second)
            *end++ = half.second;
    }
    result.truncate(end - result.constData());
    return result;
}

QString LeftBytes(const QString &text, int bytes)
{
    return Sjis::decode(Sjis::cut(text, std::max(bytes, 0)));
}

bool IsWideChar(const QString &text)
{
    return ByteLen(text.left(1)) > 1;
}

void Str2Byte(std::span<char> field, QByteArrayView text)
{
    const auto end = std::copy_n(text.begin(), std::min<qsizetype>(text.size(), field.size()), field.begin());
    std::fill(end, field.end(), '\0');
}

void Str2Byte(std::span<char> field, QByteArrayView text, int start)
{
    const qsizetype room = qsizetype(field.size()) - start + 1;
    if (start > 0 && room > 0)
        std::copy_n(text.begin(), std::min(text.size(), room), field.begin() + start - 1);
}

void Str2Byte(QByteArray &bytes, QByteArrayView text, int length)
{
    bytes.resize(length < 0 ? text.size() : length);
    Str2Byte(std::span<char>(bytes.data(), bytes.size()), text);
}

QString StripNul(QString text)
{
    while (text.endsWith(u'\0'))
        text.chop(1);
    text = withoutEnd(text);
    while (text.startsWith(' '))
        text.remove(0, 1);
    return text;
}

QString Var2Text(const Value &value)
{
    if (value.isText())
        return value.text().remove(u'\0');
    return value.isNumeric() && value.number() == 0 ? QString() : value.text();
}

QString CtrlEscape(QString text, bool escape)
{
    const std::pair<const char *, const char *> forms[] = {
        {"\t", "\\t"}, {"\r\n", "\\n"}, {"\r", "\\n"}, {"\n", "\\l"}};
    for (const auto &[control, escaped] : forms)
        text.replace(control, escape ? escaped : "");
    return text;
}

QString EscText(const QString &text, int mode)
{
    static const std::pair<QString, QChar> forms[] = {
        {"\\", '\\'}, {"\"", 'd'}, {",", 'c'}, {"\t", 't'}, {"\r\n", 'n'}};
    QString result = text;
    if (mode == 0) {
        for (const auto &[plain, letter] : forms)
            result.replace(plain, QString("\\") + letter);
        return result;
    }
    for (qsizetype i = result.indexOf('\\'); i >= 0 && i + 1 < result.size(); i = result.indexOf('\\', i + 1))
        for (const auto &[plain, letter] : forms)
            if (result[i + 1] == letter) {
                result.replace(i, 2, plain);
                i += plain.size() - 1;
                break;
            }
    return result;
}

QString Num2Kanji(const QString &text)
{
    static const QString half = "0123456789,､-", kanji = "〇一二三四五六七八九、、ー";
    QString result = text;
    for (QChar &c : result)
        if (const qsizetype place = half.indexOf(Z2A(c)); place >= 0)
            c = kanji[place];
    return result;
}

QByteArray Pc98AsciiText(QByteArrayView text)
{
    QByteArray result;
    for (char c : text)
        if (const qsizetype place = HalfAscii.indexOf(QLatin1Char(c)); place >= 0)
            result += Pc98Ascii.mid(2 * place, 2);
        else
            result += c;
    return result;
}

}
