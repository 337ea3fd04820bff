#include "format_sections.h"

#include "built_in_formats.h"
#include "old_formats.h"

#include <QHash>

using namespace basEstimate;

std::optional<QString> formatName(const QString &field)
{
    if (!field.startsWith(u'{'))
        return {};
    return field.mid(1, std::max<qsizetype>(0, field.size() - 2));
}

FormatSections::FormatSections(FormatFields &fields, PrintFormat &read, int index)
    : in(fields), format(read), ownFonts(index >= firstUserFormat)
{}

std::optional<QString> FormatSections::readAll()
{
    // clang-format off
    static const QHash<QString, Reader> readers{
        {"[Standerd]",        &FormatSections::standard},
        {"[Style]",           &FormatSections::style},
        {"[FaceTitle]",       &FormatSections::faceTitles},
        {"[FaceLine]",        &FormatSections::faceLines},
        {"[Form]",            &FormatSections::form},
        {"[Printer]",         &FormatSections::printer},
        {"[FaceText]",        &FormatSections::faceTexts},
        {"[StampData]",       &FormatSections::stamps},
        {"[ImageData]",       &FormatSections::images},
        {"[FontData]",        &FormatSections::fonts},
        {"[FaceSep]",         &FormatSections::separator},
        {"[DetailTitle]",     &FormatSections::detailTitles},
        {"[DetailTitleFont]", &FormatSections::detailTitleFont},
        {"[DetailTotal]",     &FormatSections::totalLabels},
        {"[DetailUnit]",      &FormatSections::units},
        {"[DetailColor]",     &FormatSections::colours},
        {"[DetailLineWidth]", &FormatSections::lineWidths},
        {"[TitleCap]",        &FormatSections::titleCaption},
        {"[NameCap]",         &FormatSections::nameCaption},
        {"[CustCap]",         &FormatSections::customerCaption},
        {"[PageCap]",         &FormatSections::pageCaption},
        {"[CorpCap]",         &FormatSections::companyCaption},
        {"[ItemCap]",         &FormatSections::itemCaption},
        {"[PrintEnable]",     &FormatSections::approval},
        {"[FaceName]",        &FormatSections::faceNames},
    };
    // clang-format on
    while (!in.atEnd()) {
        const QString field = in.next<QString>();
        if (const std::optional<QString> following = formatName(field))
            return following;
        const QString heading = field.left(field.indexOf(u']') + 1);
        const QString number = field.mid(heading.size()).trimmed();
        countInHeading = number.isEmpty() ? std::nullopt : std::optional<int>(number.toShort());
        if (const Reader reader = readers.value(heading))
            (this->*reader)();
    }
    return {};
}

int FormatSections::count()
{
    return in.next<int>();
}

int FormatSections::countUnlessInHeading()
{
    return countInHeading ? *countInHeading : count();
}

void FormatSections::standard()
{
    const int values = count();
    in.read(format.StandardMode, format.LineHeight, format.PageBreakPerItem);
    if (values >= 4)
        in.read(format.SpecificationBelowName);
    if (values >= 5)
        in.readSwitch(format.NoColour);
    if (values >= 6)
        in.readSwitch(format.HalvesRows);
    if (values >= 7)
        in.readSwitch(format.CondensesTexts);
    if (values >= 8)
        in.read(format.WholeNumbersPlain);
    if (values >= 9)
        in.read(format.SectionNumbersOff);
    if (values >= 10)
        in.read(format.Honorific);
    if (values >= 11)
        in.read(format.SkipZeroQuantity);
    in.skipLines(values - 11);
}

void FormatSections::style()
{
    applyStyleList(format, in.styleList(count() + 1));
}

void FormatSections::faceTitles()
{
    const int titles = count();
    count();
    format.FaceTitles = {Value()};
    for (int title = 1; title <= titles; ++title)
        format.FaceTitles += in.next<Value>();
}

void FormatSections::faceLines()
{
    const int rules = count();
    const int lines = count();
    format.FaceRules.clear();
    while (format.FaceRules.size() < rules) {
        FaceRule rule;
        in.read(rule.Shown, rule.Left, rule.Top, rule.Width, rule.Height, rule.Kind);
        rule.Name = in.line();
        in.read(rule.Colour);
        if (lines >= 9)
            in.read(rule.Fill);
        if (lines >= 10)
            in.read(rule.Spare);
        in.skipLines(lines - 10);
        format.FaceRules += rule;
    }
}

void FormatSections::form()
{
    const int items = count();
    const int lines = count();
    if (lines <= 25)
        return readOldForm(in, format, items, lines);
    format.FaceParts = {FaceItem()};
    while (format.FaceParts.size() <= items) {
        FaceItem item;
        formPart(item.label, lines);
        formPart(item.value, lines);
        format.FaceParts += item;
    }
}

static void giveRatio(PrintPart &part)
{
    if (part.Shown && part.Font.ratio == 0)
        part.Font.ratio = 1;
}

void FormatSections::formPart(PrintPart &part, int linesPerItem)
{
    FontSpec dropped;
    FontSpec &font = part.Font;
    FontSpec &named = ownFonts ? font : dropped;
    in.read(part.Shown, part.X, part.Y, part.Width, part.Height, font.ratio);
    part.Text = in.line();
    in.read(named.name, named.size, font.underline);
    in.readBold(font);
    captionColour(font);
    if (linesPerItem > 26)
        in.read(font.align);
    if (linesPerItem > 28)
        in.read(part.Spare);
    in.skipLines((linesPerItem - 29) / 2);
    giveRatio(part);
}

void FormatSections::printer()
{
    format.Printer = in.line();
    format.PrinterSetup = in.line();
}

void FormatSections::faceTexts()
{
    const int packed = count();
    const int values = packed % 100;
    format.FaceTexts.clear();
    while (format.FaceTexts.size() <= packed / 100) {
        PrintPart text, dropped;
        PrintPart &box = ownFonts ? text : dropped;
        in.read(text.Shown, text.X, text.Y, box.Width, box.Height, box.Font.name, box.Font.size);
        in.readBold(box.Font);
        in.readSwitch(box.Font.italic);
        in.read(box.Font.underline);
        if (values >= 11)
            text.Text = in.line().replace("\\n", "\r\n");
        if (values >= 12)
            in.read(text.Font.color);
        if (values >= 13)
            in.read(text.Spare);
        if (values >= 14)
            in.read(text.Font.align);
        if (values >= 15) {
            in.read(text.Font.ratio);
            giveRatio(text);
        }
        in.skipFields(values - 15);
        format.FaceTexts += text;
    }
}

void FormatSections::stamps()
{
    int values = countInHeading.value_or(7);
    if (const QString counts = countInHeading ? QString() : in.line(); counts.contains(u','))
        values = counts.section(u',', 0, 0).toShort();
    in.read(format.StampsOff, format.StampX, format.StampY, format.StampBoxes, format.StampSize);
    in.read(format.StampFont.name, format.StampFont.size);
    const int texts = count();
    in.skipLines(values - 7);
    format.StampTexts.clear();
    while (format.StampTexts.size() < texts)
        format.StampTexts += in.next<QString>();
}

void FormatSections::images()
{
    const int packed = countUnlessInHeading();
    const int values = packed % 100;
    format.FaceImages.clear();
    while (format.FaceImages.size() <= packed / 100) {
        FaceImage image;
        const QString shown = in.next<QString>();
        image.Shown = shown == "True" ? 1 : shown.toShort();
        in.read(image.File, image.Left, image.Top, image.Width, image.Height);
        if (values > 6)
            in.read(image.Spare);
        if (values > 7)
            in.read(image.RasterMode);
        in.skipFields(values - 8);
        format.FaceImages += image;
    }
}

void FormatSections::fonts()
{
    const int further = count();
    FontSpec dropped;
    FontSpec &font = ownFonts ? format.MainFont : dropped;
    in.read(font.name, font.size);
    in.skipFields(further);
}

void FormatSections::separator()
{
    const int values = countUnlessInHeading();
    in.read(format.FaceSep);
    in.skipFields(values - 1);
}

void FormatSections::detailTitles()
{
    const int last = count();
    for (int column = 0; column <= last; ++column) {
        const QString title = in.next<QString>();
        if (title.startsWith(u'['))
            return;
        if (size_t(column) < format.DetailTitles.size())
            format.DetailTitles[size_t(column)] = title;
    }
}

void FormatSections::detailTitleFont()
{
    const int values = count();
    captionFont(format.DetailTitleFont);
    in.read(format.DetailTitleFont.color);
    if (values > 5)
        in.readSwitch(format.DetailTitleFont.italic);
    in.skipFields(values - 6);
}

void FormatSections::totalLabels()
{
    const int values = count();
    in.read(format.DetailTotalLabel1, format.DetailTotalLabel2);
    in.skipFields(values - 2);
}

void FormatSections::units()
{
    const int values = count();
    in.read(format.DetailUnits[0], format.DetailUnits[1]);
    in.skipFields(values - 2);
}

void FormatSections::colours()
{
    const int values = count();
    in.read(format.RuleColour, format.HeaderFill);
    if (values > 2)
        in.read(format.RowFill[1], format.RowFill[0]);
    in.skipFields(values - 4);
}

void FormatSections::lineWidths()
{
    const int values = count();
    in.read(format.LineWidths[0], format.LineWidths[1]);
    in.skipFields(values - 2);
}

void FormatSections::captionFont(FontSpec &font)
{
    in.read(font.name, font.size, font.underline);
    in.readSwitch(font.bold);
}

void FormatSections::captionColour(FontSpec &font)
{
    in.readSwitch(font.italic);
    in.read(font.color);
}

void FormatSections::titleCaption()
{
    const int values = count();
    format.TitleCapText1 = in.line();
    format.TitleCapText2 = in.line();
    in.read(format.TitleCapPlace);
    if (values == 4)
        in.read(format.TitleCapFont.underline);
    if (values == 7 || values == 9)
        captionFont(format.TitleCapFont);
    if (values == 9)
        captionColour(format.TitleCapFont);
}

void FormatSections::caption(int values, QString &text, int &place, FontSpec &font)
{
    if (values != 3 && values <= 5)
        return;
    text = in.line();
    in.read(place);
    if (values == 3)
        return in.read(font.underline);
    captionFont(font);
    if (values == 8)
        captionColour(font);
}

void FormatSections::nameCaption()
{
    const int values = count();
    if (values == 2)
        in.read(format.NameCapPlace, format.NameCapFont.underline);
    else
        caption(values, format.NameCapText, format.NameCapPlace, format.NameCapFont);
}

void FormatSections::customerCaption()
{
    caption(count(), format.CustCapText, format.CustCapPlace, format.CustCapFont);
}

void FormatSections::pageCaption()
{
    caption(count(), format.PageCapText, format.PageCapPlace, format.PageCapFont);
}

void FormatSections::companyCaption()
{
    caption(count(), format.CorpCapText, format.CorpCapPlace, format.CorpCapFont);
}

void FormatSections::itemCaption()
{
    count();
    caption(8, format.ItemCapText, format.ItemCapPlace, format.ItemCapFont);
}

void FormatSections::approval()
{
    count();
    in.read(format.PrintEnable);
}

void FormatSections::faceNames()
{
    const int names = count();
    for (int row = 0; row < names; ++row)
        nameCoverRow(format, row, in.oldText());
}
