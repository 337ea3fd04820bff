#include "format_sections.h"

#include "built_in_formats.h"
#include "old_formats.h"

#include <QHash>

using namespace basEstimate;
using Bold = FormatFields::Bold;
using Switch = FormatFields::Switch;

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

void FormatSections::standard()
{
    const int further = count() - 3;
    in.read(format.StandardMode, format.LineHeight, format.PageBreakPerItem);
    in.skipLines(in.readFirst(further, format.SpecificationBelowName, Switch{format.NoColour},
                              Switch{format.HalvesRows}, Switch{format.CondensesTexts}, format.WholeNumbersPlain,
                              format.SectionNumbersOff, format.Honorific, format.SkipZeroQuantity));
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
        in.skipLines(in.readFirst(lines - 8, rule.Fill, rule.Spare));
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
    in.read(Bold{font}, Switch{font.italic}, font.color);
    in.skipLines(in.readFirst((linesPerItem - 25) / 2, font.align, part.Spare));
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
        in.read(Bold{box.Font}, Switch{box.Font.italic}, box.Font.underline);
        if (values >= 11)
            text.Text = in.line().replace("\\n", "\r\n");
        in.skipFields(in.readFirst(values - 11, text.Font.color, text.Spare, text.Font.align, text.Font.ratio));
        if (values >= 15)
            giveRatio(text);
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
        in.skipFields(in.readFirst(values - 6, image.Spare, image.RasterMode));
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
    const int further = count() - 5;
    captionFont(format.DetailTitleFont);
    in.read(format.DetailTitleFont.color);
    in.skipFields(in.readFirst(further, Switch{format.DetailTitleFont.italic}));
}

void FormatSections::colours()
{
    const int further = count() - 2;
    in.read(format.RuleColour, format.HeaderFill);
    in.skipFields(in.readFirst(further, format.RowFill[1], format.RowFill[0]));
}

void FormatSections::captionFont(FontSpec &font)
{
    in.read(font.name, font.size, font.underline, Switch{font.bold});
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
        in.read(Switch{format.TitleCapFont.italic}, format.TitleCapFont.color);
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
        in.read(Switch{font.italic}, font.color);
}

void FormatSections::nameCaption()
{
    const int values = count();
    if (values == 2)
        in.read(format.NameCapPlace, format.NameCapFont.underline);
    else
        caption(values, format.NameCapText, format.NameCapPlace, format.NameCapFont);
}

void FormatSections::faceNames()
{
    const int names = count();
    for (int row = 0; row < names; ++row)
        nameCoverRow(format, row, in.oldText());
}
