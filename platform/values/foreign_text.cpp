#include "foreign_text.h"

#include "sjis.h"
#include "value.h"

#include <algorithm>
#include <map>
#include <optional>
#include <QCoreApplication>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QTextBoundaryFinder>

namespace {

const QString noEquivalent = "〓";

// What Unicode itself does not call equivalent: in each word a character that the page lacks, and what stands for it.
// clang-format off
constexpr char16_t standIns[] =
    u"㎥ｍ\uE565 ³\uE565 –－ ‒－ ⁃－ ˗－ Øφ øφ ⌀φ ∅φ ˚° º° ℓL ⁄/ ∕/ ∗* ✕× ✖× ≤≦ ≥≧ ⩽≦ ⩾≧ ≈≒ ≅≒ ∆Δ \u00C5\u212B •・ ·・ ∙・ ⋅・ ◦・ "
    u"✓レ ✔レ ☐□ ☑■ ☒■ ▪■ ▫□ ➡→ ⬅← ⬆↑ ⬇↓ ⇨⇒ ↔⇔ «≪ »≫ „“ ‹〈 ›〉 ☎℡ \u3099゛ \u309A゜ "
    u"©(C) ®(R) €EUR ßss æae ÆAE œoe ŒOE łl ŁL "
    // forms of kanji, old and new, and those in names
    u"俱倶 俠侠 倂併 內内 剝剥 卽即 吞呑 吳呉 啞唖 噓嘘 嚙噛 囊嚢 圡土 塡填 姬姫 姸妍 屛屏 屢屡 巢巣 幷并 徵徴 戶戸 戾戻 揭掲 "
    u"搔掻 摑掴 擊撃 攢攅 晚晩 曆暦 杮柿 柹柿 槗橋 步歩 歷歴 每毎 涉渉 淚涙 渴渇 溫温 潑溌 瀆涜 焰焔 狀状 瘦痩 禱祷 稅税 簞箪 "
    u"緣縁 繡繍 繫繋 脫脱 萊莱 蔣蒋 虛虚 蟬蝉 蠟蝋 說説 軀躯 醬醤 醱醗 銳鋭 錄録 閱閲 雞鶏 頰頬 顚顛 驒騨 鷗鴎 鹼鹸 麴麹 麵麺 "
    u"黃黄 𠮟叱 𠮷吉 𡈽土 𣘺橋 "
    // radicals, which many PDF files have in place of characters
    u"⺠民 ⻁虎 ⻄西 ⻆角 ⻑長 ⻘青 ⻝食 ⻣骨 ⻤鬼 ⻨麦 ⻩黄 ⻫斉 ⻭歯 ⻯竜 ⻲亀";
// clang-format on

std::optional<QString> standIn(char32_t character)
{
    static const std::map<char32_t, QString> known = [] {
        std::map<char32_t, QString> read;
        for (const QString &word : QString::fromUtf16(standIns).split(u' ')) {
            const QList<uint> characters = word.toUcs4();
            read[characters[0]] = word.sliced(QChar::requiresSurrogates(characters[0]) ? 2 : 1);
        }
        return read;
    }();
    const auto found = known.find(character);
    return found == known.end() ? std::nullopt : std::optional(found->second);
}

// Accents, joiners and the like. A stroke through a sign is none: it turns the meaning round.
bool mayBeLeftOut(char32_t character)
{
    constexpr int stroke = 1;
    switch (QChar::category(character)) {
    case QChar::Mark_NonSpacing:
    case QChar::Mark_Enclosing: return QChar::combiningClass(character) != stroke;
    case QChar::Other_Format:
    case QChar::Other_Control: return true;
    default: return false;
    }
}

std::optional<QString> equivalent(char32_t character, QChar before)
{
    const QString own = QString::fromUcs4(&character, 1);
    if (Sjis::foreign(own) < 0)
        return own;
    if (QChar::isSpace(character))
        return " ";
    if (const auto known = standIn(character))
        return known;
    if (mayBeLeftOut(character))
        return QString();
    QString parts;
    for (const uint part : QChar::decomposition(character).toUcs4()) {
        const auto taken = equivalent(part, {});
        if (!taken)
            return {};
        parts += *taken;
    }
    if (parts.trimmed().isEmpty())
        return {};
    switch (QChar::decompositionTag(character)) { // 3½, 10⁶ and ㉑ must not become other numbers.
    case QChar::Fraction: return before.isDigit() ? u' ' + parts : parts;
    case QChar::Super: return before.isDigit() ? u'^' + parts : parts;
    case QChar::Circle: return u'(' + parts + u')';
    default: return parts;
    }
}

// A sign as people see it, which may be several characters: what its first one lacks the others cannot make up for.
QString equivalent(QStringView sign, QChar before)
{
    QString result;
    for (const uint character : sign.toString().normalized(QString::NormalizationForm_C).toUcs4()) {
        const auto part = equivalent(character, before);
        if (!part && result.isEmpty())
            return noEquivalent;
        result += part.value_or(noEquivalent);
    }
    return result;
}

// "-20%" and "@1,200" are none.
bool runsAsFormula(const QString &cell)
{
    static const QRegularExpression signedText("^\\s*(?:[=＝]|[-+@＋－＠](.+?)[%％]?\\s*$)",
                                               QRegularExpression::DotMatchesEverythingOption);
    const auto match = signedText.match(cell);
    return match.hasMatch() && !isNumeric(match.capturedView(1));
}

}

QString ForeignText::taken(const QString &text)
{
    QString own = text;
    own.replace(QChar::Nbsp, u' ');
    if (Sjis::foreign(own) >= 0) {
        static const QRegularExpression square("(?<![A-Za-z])[mｍ]²"), cubic("(?<![A-Za-z])[mｍ]³");
        const QString written = own.replace(square, "㎡").replace(cubic, "㎥");
        own.clear();
        QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, written);
        for (qsizetype start = 0, end; (end = finder.toNextBoundary()) > 0; start = end) {
            const QStringView sign = QStringView(written).sliced(start, end - start);
            if (Sjis::foreign(sign) < 0)
                own += sign; // Normalising would change some of what the page has.
            else
                own += equivalent(sign, own.isEmpty() ? QChar() : own.back());
        }
        // It comes last, since the command that takes the text has words of its own for the status line.
        if (missing && qApp && own.count(noEquivalent) > text.count(noEquivalent))
            QMetaObject::invokeMethod(qApp, missing, Qt::QueuedConnection);
    }
    return Sjis::decode(Sjis::encode(own)); // Where Unicode has two characters for one of the page, it is ours now.
}

QByteArray ForeignText::taken(const QByteArray &file)
{
    QStringDecoder decoder(QStringDecoder::Utf8);
    const QString text = decoder(file);
    const bool isUtf8 = !decoder.hasError() && std::ranges::any_of(text, [](QChar c) { return c >= u'\u0800'; });
    return isUtf8 ? Sjis::encode(taken(text)) : file;
}

QString ForeignText::given(QString text)
{
    return text.replace(QString("ｍ") + QChar(cubed), "㎥").replace(cubed, u'³');
}

QString ForeignText::asCell(const QString &text)
{
    return runsAsFormula(text) ? '\'' + text : text;
}

QString ForeignText::ofCell(const QString &cell)
{
    return cell.startsWith('\'') && runsAsFormula(cell.sliced(1)) ? cell.sliced(1) : cell;
}
