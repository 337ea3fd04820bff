#include "painting.h"
#include "user_characters.h"
#include "platform/core/application.h"
#include "platform/values/foreign_text.h"

#include <map>
#include <memory>
#include <optional>
#include <QFontDatabase>
#include <QGlyphRun>
#include <QRawFont>
#include <QRegularExpression>
#include <QTextBoundaryFinder>
#include <QTextLayout>
#include <utility>

namespace {

// Names are compared in lower case, and without regard to their characters' width.
bool matches(const QString &name, const char *pattern)
{
    return QRegularExpression(QString::fromUtf8(pattern)).match(name).hasMatch();
}

// Of the same kind and width as the font that was asked for: else figures would grow out of their columns.
QString standInFor(const QString &name)
{
    const bool isJapanese =
        matches(name, "[\\x{3040}-\\x{9fff}]|^(hg|yu|meiryo|hiragino|kozuka|ipa)|^ms (p|ui )?(gothic|mincho)");
    const bool isProportional = isJapanese
                                    ? matches(name, "p(?=[\\x{3040}-\\x{9fff}])|pgothic|pmincho|ui gothic|^hg[ps]")
                                    : !matches(name, "mono|courier|console|typewriter|terminal");
    const bool isMincho =
        matches(name, "明朝|mincho|楷書|行書|教科書|隷書|serif|roman|times|century|garamond|georgia|cambria|song") &&
        !matches(name, "sans|gothic|ゴシック");
    const QString kind = QString(isProportional ? "P" : "") + (isMincho ? "Mincho" : "Gothic");
    return QFontDatabase::hasFamily("BIZ UD" + kind) ? "BIZ UD" + kind : "IPA" + kind;
}

const QString &familyFor(const QString &name)
{
    static std::map<QString, QString> known;
    const auto [entry, isNew] = known.try_emplace(name);
    if (!isNew)
        return entry->second;
    const QString folded = name.normalized(QString::NormalizationForm_KC).toLower();
    // The program's layouts are made for the stand-ins of these, whether they are installed or not.
    const bool isUsual = matches(folded, "^((ms p?|標準)?(明朝|ゴシック)|system|times new roman|)$");
    return entry->second = !isUsual && QFontDatabase::hasFamily(name) ? name : standInFor(folded);
}

// One family in one weight. Characters that it lacks come from the fonts that Qt finds for them.
class Face {
public:
    struct Glyph {
        quint32 index = 0;
        int font = -1;
        double advance = 0; // It is a share of the em.
    };

    Face(const QString &family, bool isBold)
    {
        const bool hasBold = isBold && QFontDatabase::styles(family).contains("Bold");
        QFont f(family);
        f.setPixelSize(design);
        f.setBold(hasBold);
        f.setHintingPreference(QFont::PreferVerticalHinting);
        f.setStyleStrategy(QFont::PreferOutline);
        font = f;
        drawnTwice = isBold && !hasBold;
        fonts.push_back({QRawFont::fromFont(f), {}});
    }

    const Glyph &glyph(char32_t c)
    {
        if (c < 0x10000) {
            auto &page = pages[c >> 8];
            if (!page)
                page = std::make_unique<Glyph[]>(256);
            Glyph &g = page[c & 0xFF];
            return g.font < 0 ? g = look(c) : g;
        }
        const auto [entry, isNew] = others.try_emplace(c);
        return isNew ? entry->second = look(c) : entry->second;
    }

    const QRawFont &sized(int number, double em)
    {
        auto &[raw, sizes] = fonts[size_t(number)];
        const auto [entry, isNew] = sizes.try_emplace(em, raw);
        if (isNew)
            entry->second.setPixelSize(em);
        return entry->second;
    }

    bool drawnTwice = false;

private:
    static constexpr int design = 1000;

    Glyph look(char32_t c)
    {
        const QString text = QString::fromUcs4(&c, 1);
        if (QChar::category(c) == QChar::Other_PrivateUse && !UserCharacters::font().isEmpty()) {
            if (!userFont)
                userFont = QRawFont(UserCharacters::font(), design, QFont::PreferVerticalHinting);
            if (const quint32 index = userFont->glyphIndexesForString(text).value(0))
                return glyphIn(*userFont, index);
        }
        const QList<quint32> own = fonts[0].raw.glyphIndexesForString(text);
        if (!own.isEmpty() && own[0])
            return {own[0], 0, advance(fonts[0].raw, own[0])};
        if (c == ForeignText::cubed)
            return glyph(U'³');
        QTextLayout layout(text, font);
        layout.beginLayout();
        layout.createLine();
        layout.endLayout();
        const QList<QGlyphRun> runs = layout.glyphRuns();
        if (runs.isEmpty() || runs[0].glyphIndexes().isEmpty())
            return {0, 0, 0};
        return glyphIn(runs[0].rawFont(), runs[0].glyphIndexes()[0]);
    }

    Glyph glyphIn(const QRawFont &found, quint32 index)
    {
        auto at = std::find_if(fonts.begin(), fonts.end(), [&](const Sizes &s) { return s.raw == found; });
        if (at == fonts.end())
            at = fonts.insert(at, {found, {}});
        return {index, int(at - fonts.begin()), advance(found, index)};
    }

    static double advance(const QRawFont &raw, quint32 index)
    {
        return raw.advancesForGlyphIndexes({index}, QRawFont::UseDesignMetrics).value(0).x() / design;
    }

    struct Sizes {
        QRawFont raw;
        std::map<double, QRawFont> sizes;
    };
    QFont font;
    std::optional<QRawFont> userFont;
    std::vector<Sizes> fonts;
    std::unique_ptr<Glyph[]> pages[256];
    std::map<char32_t, Glyph> others;
};

Face &faceOf(const Font &f)
{
    needApplication();
    static std::map<std::pair<QString, bool>, std::unique_ptr<Face>> faces;
    if (static int edition = 0; std::exchange(edition, UserCharacters::edition()) != UserCharacters::edition())
        faces.clear();
    auto &face = faces[{familyFor(f.name), f.bold}];
    if (!face)
        face = std::make_unique<Face>(familyFor(f.name), f.bold);
    return *face;
}

char32_t drawn(char32_t c, bool arrows)
{
    if (c == '\\')
        return U'¥';
    return !arrows ? c : c == '5' ? U'▲' : c == '6' ? U'▼' : c;
}

template<class F> void eachGlyph(QStringView text, const Font &f, F use)
{
    Face &face = faceOf(f);
    const bool arrows = f.name.compare(QLatin1String("Webdings"), Qt::CaseInsensitive) == 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        char32_t c = text[i].unicode();
        if (text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate())
            c = QChar::surrogateToUcs4(text[i], text[i + 1]), ++i;
        if (c >= ' ')
            use(face.glyph(drawn(c, arrows)));
    }
}

}

// "System" has one size, whichever is asked for: windows are measured in it before they take the user's font.
double emPixels(const Font &f)
{
    const bool fixed = f.size <= 0 || f.name == QLatin1String("System");
    return (fixed ? 9 : f.size) * 96 / 72;
}

QFont toQt(const Font &f)
{
    needApplication();
    QFont font(familyFor(f.name));
    font.setPointSizeF(emPixels(f) * 72 / 96);
    font.setBold(f.bold);
    font.setItalic(f.italic);
    font.setUnderline(f.underline);
    font.setStrikeOut(f.strikeout);
    font.setHintingPreference(QFont::PreferVerticalHinting);
    if (f.wide != 1)
        font.setStretch(qBound(1, qRound(f.wide * 100), 4000));
    return font;
}

QString withYen(QString text)
{
    return text.replace('\\', u'¥').replace(ForeignText::cubed, u'³');
}

Caption::Caption(const QString &caption)
{
    text.reserve(caption.size());
    for (qsizetype i = 0; i < caption.size(); ++i) {
        if (caption[i] == '&' && ++i < caption.size() && caption[i] != '&')
            letter = text.size();
        if (i < caption.size())
            text += caption[i];
    }
}

double textWidth(QStringView text, const Font &f, double em)
{
    double sum = 0;
    eachGlyph(text, f, [&](const Face::Glyph &g) { sum += g.advance; });
    return sum * f.wide * (em > 0 ? em : emPixels(f));
}

QStringList brokenLines(const QString &text, const Font &f, double width)
{
    QStringList lines;
    QString plainEnds = text;
    plainEnds.replace("\r\n", "\n").replace('\r', '\n');
    for (const QString &paragraph : plainEnds.split('\n')) {
        QTextBoundaryFinder finder(QTextBoundaryFinder::Line, paragraph);
        qsizetype start = 0, fits = 0;
        while (fits < paragraph.size()) {
            const qsizetype next = finder.toNextBoundary();
            if (next < 0)
                break;
            QStringView piece = QStringView(paragraph).mid(start, next - start);
            while (piece.endsWith(' '))
                piece.chop(1);
            if (textWidth(piece, f) > width + 0.01 && fits > start) {
                lines += paragraph.mid(start, fits - start);
                start = fits;
            }
            fits = next;
        }
        lines += paragraph.mid(start);
    }
    return lines;
}

void drawText(QPainter &painter, QPointF topLeft, const QString &text, const Font &f, const QColor &color, double em)
{
    if (em <= 0)
        em = emPixels(f);
    QGlyphRun run;
    QList<quint32> indexes;
    QList<QPointF> places;
    double x = 0;
    int font = 0;
    Face *face = &faceOf(f);

    painter.save();
    painter.setPen(color);
    painter.translate(topLeft);
    if (f.angle != 0)
        painter.rotate(-f.angle);
    if (f.wide != 1 || f.tall != 1)
        painter.scale(f.wide, f.tall);

    const auto draw = [&] {
        if (indexes.isEmpty())
            return;
        run.setRawFont(face->sized(font, em));
        run.setGlyphIndexes(indexes);
        run.setPositions(places);
        if (f.italic) {
            painter.save();
            painter.translate(0, em * textBaseline);
            painter.shear(-0.2, 0);
            painter.translate(0, -em * textBaseline);
        }
        painter.drawGlyphRun({}, run);
        if (face->drawnTwice)
            painter.drawGlyphRun({em / 32, 0}, run);
        if (f.italic)
            painter.restore();
        indexes.clear();
        places.clear();
    };
    eachGlyph(text, f, [&](const Face::Glyph &g) {
        if (g.font != font)
            draw();
        font = g.font;
        indexes += g.index;
        places += QPointF(x, em * textBaseline);
        x += g.advance * em;
    });
    draw();
    const double thin = std::max(1.0, em / 16);
    if (f.underline)
        painter.fillRect(QRectF(0, em - thin, x, thin), color);
    if (f.strikeout)
        painter.fillRect(QRectF(0, em / 2, x, thin), color);
    painter.restore();
}

double Font::width(const QString &text) const
{
    return textWidth(text, *this, emPixels(*this) * twipsPerPixel);
}

double Font::height() const
{
    return emPixels(*this) * twipsPerPixel * tall;
}

QStringList Font::names()
{
    needApplication();
    QStringList all{"ＭＳ ゴシック", "ＭＳ Ｐゴシック", "ＭＳ 明朝", "ＭＳ Ｐ明朝"};
    for (const QString &family : QFontDatabase::families())
        if (!family.startsWith('@') && !QFontDatabase::isPrivateFamily(family))
            all += family;
    return all;
}
