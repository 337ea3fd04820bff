#include "address_sheets.h"

#include "printing/device/clsFont.h"
#include "printing/device/drawing_routines.h"
#include "shell/core/folders.h"
#include "shell/text/text_conversion.h"

#include <algorithm>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

constexpr Color guideGrey = 0xC0C0C0;
constexpr Color guideRed = rgb(255, 0, 0);
constexpr double clockwise = 270;
constexpr double linePitch = 1.2;

// Where the digits of a postal code stand, from the first.
QList<double> digitPlaces(PostalCode code)
{
    if (code == PostalCode::FiveDigits)
        return {0, 9.5, 19, 29.5, 39};
    return {0, 7, 14, 21.6, 28.4, 35.2, 42};
}

// The last of five boxes stands closer than its digit.
QList<double> boxPlaces(PostalCode code)
{
    return code == PostalCode::FiveDigits ? QList<double>{0, 9.5, 19, 29.5, 38} : digitPlaces(code);
}

void useFont(clsFont &device, const Font &font)
{
    device.FontName(font.name);
    device.FontSize(font.size);
    device.Font_.bold = font.bold;
    device.Font_.italic = font.italic;
    device.Font_.wide = font.wide;
}

void printAt(clsFont &device, QPointF at, const QString &text)
{
    device.CurrentX = at.x();
    device.CurrentY = at.y();
    device.PrintText(text);
}

void printTurned(clsFont &device, QPointF topRight, const QString &text)
{
    const QScopedValueRollback turned(device.Font_.angle, clockwise);
    printAt(device, topRight, text);
}

void guideBox(clsFont &device, const QRectF &onPaper, Color color)
{
    const QRectF box = onPaper.translated(device.ScaleLeft(), device.ScaleTop());
    device.PrintLine(box.topLeft(), box.bottomRight(), clsFont::Shape::Box, color);
}

QString digitsOf(const QString &code)
{
    return code.normalized(QString::NormalizationForm_KC).remove(QRegularExpression("[^0-9]"));
}

void printCode(clsFont &device, QPointF at, const QString &text, PostalCode code, Qt::Orientation direction)
{
    const QString digits = digitsOf(text);
    const QList<double> places = digitPlaces(code);
    for (qsizetype i = 0; i < std::min(digits.size(), places.size()); ++i) {
        if (direction == Qt::Horizontal)
            printAt(device, at + QPointF(places[i], 0), digits[i]);
        else
            printTurned(device, at + QPointF(0, places[i]), digits[i]);
    }
}

QString withKanjiDigits(QString text)
{
    for (QChar &character : text)
        if (character.isDigit())
            character = QStringView(u"〇一二三四五六七八九")[character.digitValue()];
    return text;
}

// In downward writing a stop or a comma stands at the top right of its square.
void printUpright(clsFont &device, QPointF at, const QString &character)
{
    constexpr double shift = 0.7;
    if (character == "。" || character == "、")
        at += QPointF(device.TextWidth("あ"), -device.TextHeight()) * shift;
    printAt(device, at, character);
}

void printPostcardColumn(clsFont &device, QPointF at, double height, const QString &text)
{
    const QStringList all = characters(withKanjiDigits(text));
    const double needed = device.TextHeight() * double(all.size());
    if (needed > height)
        device.FontSize(device.FontSize() * height / needed);
    for (qsizetype i = 0; i < all.size() && double(i) * device.TextHeight() < height; ++i)
        printUpright(device, at + QPointF(0, double(i) * device.TextHeight()), all[i]);
}

// The text of one field of an envelope, written across or downwards.
class EnvelopeText {
public:
    EnvelopeText(clsFont &on, const QRectF &field) : device(on), box(field), downwards(field.height() > field.width())
    {}

    void print(const QString &text)
    {
        constexpr double smallest = 5;
        const QString full = basQuillon::A2Z(text).simplified();
        const QStringList words = (downwards ? withKanjiDigits(full) : full).split(' ');
        while (!fits(lines(words)) && device.FontSize() > smallest)
            device.FontSize(std::max(smallest, device.FontSize() - 1));
        const QStringList all = lines(words);
        for (qsizetype i = 0; i < all.size(); ++i)
            printLine(all[i], double(i) * thickness() * linePitch);
    }

private:
    double length() const { return downwards ? box.height() : box.width(); }
    double thickness() const { return downwards ? device.TextWidth("感") : device.TextHeight(); }
    double advance() const { return downwards ? device.TextHeight() : device.TextWidth("感"); }
    double lengthOf(const QString &line) const { return double(characters(line).size()) * advance(); }

    QStringList lines(const QStringList &words) const
    {
        QStringList all;
        for (const QString &word : words) {
            if (!all.isEmpty() && lengthOf(all.last() + "　" + word) <= length())
                all.last() += "　" + word;
            else
                all += word;
        }
        return all;
    }

    bool fits(const QStringList &all) const
    {
        const double breadth = downwards ? box.width() : box.height();
        return thickness() * (1 + linePitch * double(all.size() - 1)) <= breadth &&
               std::all_of(all.begin(), all.end(), [this](const QString &line) { return lengthOf(line) <= length(); });
    }

    void printLine(const QString &line, double offset)
    {
        const QStringList all = characters(line);
        const double spare = (length() - lengthOf(line)) / double(std::max<qsizetype>(1, all.size() - 1));
        const double step = advance() + std::clamp(spare, 0.0, device.TextHeight() / 2);
        for (qsizetype i = 0; i < all.size(); ++i) {
            const double along = double(i) * step;
            if (!downwards)
                printAt(device, box.topLeft() + QPointF(along, offset), all[i]);
            else if (QStringView(u"（）-－ー～＝").contains(all[i]))
                printTurned(device, box.topRight() + QPointF(-offset, along), all[i]);
            else
                printUpright(device, box.topRight() + QPointF(-offset - thickness(), along), all[i]);
        }
    }

    clsFont &device;
    const QRectF box;
    const bool downwards;
};

QString honorificOf(const EnvelopeLayout::Field &field, const AddressRecord &record)
{
    if (field.honorific == "なし" || (field.yieldsTo && !record.values.value(*field.yieldsTo).isEmpty()))
        return {};
    if (field.honorific != "自動")
        return field.honorific;
    return record.note == "法人" || record.note == "支店" ? "御中" : "様";
}

void printImage(clsFont &device, const EnvelopeLayout::Field &field, const QRectF &box)
{
    const QString path = field.file.isEmpty() || field.file.contains('\\') ? field.file : folders.DataPath + field.file;
    const bool ownSize = !box.isEmpty() && !field.stretched;
    device.PrintPicture(basQuillon::pictureOrEmpty(path), box.topLeft(), ownSize ? QSizeF(0, 0) : box.size());
}

}

void drawLabel(clsFont &device, const LabelLayout &layout, QPointF origin, int number, const AddressRecord &record)
{
    const int column = number % layout.lblX;
    const int row = number / layout.lblX % layout.lblY;
    const QPointF corner = origin + QPointF(layout.label.width() * column, layout.label.height() * row);
    for (qsizetype i = 0; i < layout.fields.size(); ++i) {
        const std::optional<AddressField> &field = layout.fields[i];
        if (!field)
            continue;
        const QScopedValueRollback before(device.Font_);
        const QString text = record.values.value(i);
        useFont(device, field->font);
        if (const double width = device.TextWidth(text); width > field->length)
            device.FontSize(device.FontSize() * field->length / width);
        printAt(device, corner + field->at, text);
    }
}

void drawPostcard(clsFont &device, const PostcardLayout &layout, QPointF origin, const AddressRecord &record)
{
    for (qsizetype i = 0; i < layout.fields.size(); ++i) {
        const AddressField &field = layout.fields[i];
        const QScopedValueRollback before(device.Font_);
        useFont(device, field.font);
        if (i == 0)
            printCode(device, origin + field.at, record.values.value(i), layout.code, Qt::Horizontal);
        else
            printPostcardColumn(device, origin + field.at, field.length, record.values.value(i));
    }
}

void drawEnvelope(clsFont &device, const EnvelopeLayout &layout, QPointF origin, const AddressRecord &record)
{
    using Field = EnvelopeLayout::Field;
    for (qsizetype i = 0; i < layout.fields.size(); ++i) {
        const Field &field = layout.fields[i];
        if (!field.printed)
            continue;
        const QScopedValueRollback before(device.Font_);
        const QRectF box = field.box.translated(origin);
        const QString value = record.values.value(i);
        useFont(device, field.font);
        if (field.kind == Field::Image)
            printImage(device, field, box);
        else if (field.kind == Field::Text && !value.isEmpty())
            EnvelopeText(device, box).print(value + honorificOf(field, record));
        else if (field.kind == Field::Code && layout.code != PostalCode::None && field.turned)
            printCode(device, box.topRight(), value, layout.code, Qt::Vertical);
        else if (field.kind == Field::Code && layout.code != PostalCode::None)
            printCode(device, box.topLeft(), value, layout.code, Qt::Horizontal);
    }
}

QSizeF envelopePaper(QSizeF size)
{
    // clang-format off
    static constexpr std::pair<QSizeF, QSizeF> papers[] = {
        {{120, 260}, {120,   235}},   // 長形3号, without its flap
        {{240, 330}, {240,   332}},   // 角形2号
        {{270, 382}, {279.4, 431.8}}, // 角形1号 goes in as a tabloid sheet.
    };
    // clang-format on
    const auto known = std::ranges::find(papers, size, &std::pair<QSizeF, QSizeF>::first);
    return known != std::end(papers) ? known->second : size;
}

void drawGuides(clsFont &device, const LabelLayout &layout, QPointF origin)
{
    const QPointF corner = origin + QPointF(device.ScaleLeft(), device.ScaleTop());
    const auto at = [&](int column, int row) {
        return corner + QPointF(layout.label.width() * column, layout.label.height() * row);
    };
    for (int row = 0; row <= layout.lblY; ++row)
        device.PrintLine(at(0, row), at(layout.lblX, row), clsFont::Shape::Line, guideGrey);
    for (int column = 0; column <= layout.lblX; ++column)
        device.PrintLine(at(column, 0), at(column, layout.lblY), clsFont::Shape::Line, guideGrey);
}

void drawGuides(clsFont &device, const PostcardLayout &layout)
{
    const QRectF stamp(11, 11, 22, 22);
    const QList<double> places = boxPlaces(layout.code);
    for (qsizetype i = 0; i < places.size(); ++i) {
        const bool old = layout.code == PostalCode::FiveDigits;
        guideBox(device, old ? QRectF(47 + places[i], 10.5, 7, 9.5) : QRectF(43 + places[i], 12, 5.7, i < 3 ? 7 : 6.8),
                 guideGrey);
    }
    guideBox(device, stamp, guideGrey);
}

void drawGuides(clsFont &device, const EnvelopeLayout &layout)
{
    if (layout.code == PostalCode::None)
        return;
    const QSizeF upright = layout.code == PostalCode::FiveDigits ? QSizeF(7, 9.5) : QSizeF(5.7, 7);
    for (const double place : boxPlaces(layout.code)) {
        if (layout.guidesTurned)
            guideBox(device, {layout.guidesAt + QPointF(0, place), upright.transposed()}, guideRed);
        else
            guideBox(device, {layout.guidesAt + QPointF(place, 0), upright}, guideRed);
    }
}
