#include "formats.h"

#include "document/formats/format_file.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"

#include <QJsonArray>
#include <span>

using namespace basEstimate;

namespace {

template<class T> QJsonArray list(const T &items);

// clang-format off
QJsonValue json(int number)          { return number; }
QJsonValue json(double number)       { return number; }
QJsonValue json(Color colour)        { return qint32(colour); }
QJsonValue json(Money money)         { return Value(money).number(); }
QJsonValue json(const QString &text) { return text; }
QJsonValue json(const Value &value)  { return value.isText() ? json(value.text()) : json(value.number()); }

// Only the fonts of the cover's texts have a ratio in the file.
QJsonObject json(const FontSpec &font, double ratio = 0)
{
    return {{"name", font.name}, {"size", font.size}, {"bold", -int(font.bold)}, {"italic", -int(font.italic)},
            {"underline", int(font.underline)}, {"colour", json(font.color)}, {"align", int(font.align)}, {"ratio", ratio}};
}

QJsonObject json(const PrintPart &part)
{
    return {{"Shown", part.Shown}, {"Spare", part.Spare}, {"X", part.X}, {"Y", part.Y}, {"Width", part.Width},
            {"Height", part.Height}, {"Text", part.Text}, {"Font", json(part.Font, part.Font.ratio)}};
}

QJsonArray json(const FaceItem &item)
{
    return {json(item.label), json(item.value)};
}

QJsonObject json(const FaceRule &rule)
{
    return {{"Shown", rule.Shown}, {"Spare", rule.Spare}, {"Left", json(rule.Left)}, {"Top", json(rule.Top)},
            {"Width", json(rule.Width)}, {"Height", json(rule.Height)}, {"Kind", rule.Kind}, {"Name", rule.Name},
            {"Colour", json(rule.Colour)}, {"Fill", rule.Fill}};
}

QJsonObject json(const FaceImage &image)
{
    return {{"Shown", image.Shown}, {"Spare", image.Spare}, {"Left", json(image.Left)}, {"Top", json(image.Top)},
            {"Width", json(image.Width)}, {"Height", json(image.Height)}, {"File", image.File},
            {"RasterMode", image.RasterMode}};
}

QJsonObject json(const PrintFormat &f)
{
    return {
        {"Name", f.Name}, {"Printer", f.Printer}, {"PrinterSetup", f.PrinterSetup}, {"StandardMode", f.StandardMode},
        {"LineHeight", f.LineHeight}, {"Honorific", f.Honorific}, {"PageBreakPerItem", f.PageBreakPerItem},
        {"NoColour", f.NoColour}, {"SkipZeroQuantity", f.SkipZeroQuantity},
        {"SpecificationBelowName", f.SpecificationBelowName},
        {"HalvesRows", f.HalvesRows}, {"CondensesTexts", f.CondensesTexts}, {"WholeNumbersPlain", f.WholeNumbersPlain},
        {"SectionNumbersOff", f.SectionNumbersOff}, {"Style", f.style()}, {"TopMargin", json(f.TopMargin)},
        {"LeftMargin", json(f.LeftMargin)}, {"BodyOffset", list(f.BodyOffset)}, {"BodyTop", list(f.BodyTop)},
        {"BodyHeight", list(f.BodyHeight)}, {"BodyLines", list(f.BodyLines)},
        {"Measures", list(std::span(f.Measures).first(9))}, {"MainFont", json(f.MainFont)},

        {"FaceTitles", list(f.FaceTitles.mid(1))}, {"FaceRules", list(f.FaceRules)},
        {"FaceParts", list(f.FaceParts.mid(1))}, {"FaceTexts", list(f.FaceTexts)}, {"FaceImages", list(f.FaceImages)},
        {"FaceSep", f.FaceSep}, {"StampsOff", f.StampsOff}, {"StampX", json(f.StampX)}, {"StampY", json(f.StampY)},
        {"StampBoxes", f.StampBoxes}, {"StampSize", json(f.StampSize)}, {"StampFont", json(f.StampFont)},
        {"StampTexts", list(f.StampTexts)},

        {"DetailTitles", list(f.DetailTitles)}, {"DetailTitleFont", json(f.DetailTitleFont)},
        {"DetailTotalLabel1", f.DetailTotalLabel1}, {"DetailTotalLabel2", f.DetailTotalLabel2},
        {"DetailUnits", list(f.DetailUnits)}, {"RuleColour", json(f.RuleColour)}, {"HeaderFill", json(f.HeaderFill)},
        {"RowFill", list(f.RowFill)}, {"LineWidths", list(f.LineWidths)},

        {"TitleCapText1", f.TitleCapText1}, {"TitleCapText2", f.TitleCapText2},
        {"TitleCapPlace", f.TitleCapPlace}, {"TitleCapFont", json(f.TitleCapFont)},
        {"NameCapText", f.NameCapText}, {"NameCapPlace", f.NameCapPlace}, {"NameCapFont", json(f.NameCapFont)},
        {"CustCapText", f.CustCapText}, {"CustCapPlace", f.CustCapPlace}, {"CustCapFont", json(f.CustCapFont)},
        {"PageCapText", f.PageCapText}, {"PageCapPlace", f.PageCapPlace}, {"PageCapFont", json(f.PageCapFont)},
        {"CorpCapText", f.CorpCapText}, {"CorpCapPlace", f.CorpCapPlace}, {"CorpCapFont", json(f.CorpCapFont)},
        {"ItemCapText", f.ItemCapText}, {"ItemCapPlace", f.ItemCapPlace}, {"ItemCapFont", json(f.ItemCapFont)},
        {"PrintEnable", f.PrintEnable},
    };
}
// clang-format on

template<class T> QJsonArray list(const T &items)
{
    QJsonArray array;
    for (const auto &item : items)
        array += json(item);
    return array;
}

}

QJsonObject shownFormats(const QString &path)
{
    QJsonArray damage;
    msgBoxReply = [&](const QString &text, int, const QString &) {
        damage += text.section(u'\r', 0, 0);
        return Msg::noPressed;
    };
    const QString head = File::input(path).line();
    const QString layout = head.section(u':', 0, 0).section(u' ', 2);
    const bool isBill = path.section(u'\\', -1).startsWith("fb", Qt::CaseInsensitive);
    QList<PrintFormat> formats = pfLoad(path, isBill ? DocumentKind::Bill : DocumentKind::Estimate).formats;
    if (layout != "Ex3") // The standard forms of an old file are the built-in ones.
        formats = formats.mid(firstUserFormat);
    formats.removeIf([](const PrintFormat &format) { return format.isEmpty(); });
    msgBoxReply = {};
    return {{"layout", layout}, {"path", head.section(u':', 1)}, {"formats", list(formats)}, {"damage", damage}};
}
