#include "built_in_formats.h"

#include "document/file/cover_titles.h"
#include "shell/core/books.h"
#include "shell/core/look.h"
#include "shell/core/services.h"

namespace basEstimate {

// clang-format off
static constexpr std::array<std::array<CoverRow, 2>, coverRows> covers{{
    //  A4                    B5
    {{{  0,  10, 2, 250}, {  0,  10, 2, 210}}},
    {{{160,  10, 2, 250}, {145,  10, 2, 210}}},
    {{{ 50, 105, 4,   0}, { 40,  90, 4,   0}}},
    {{{ 35, 230, 1,   9}, { 35, 180, 1,   9}}},
    {{{ 52, 190, 0,   9}, { 52, 170, 0,   9}}},
    {{{ 70,  45, 1,  10}, { 60,  35, 1,  10}}},
    {{{ 75,  65, 1,   1}, { 65,  55, 1,   1}}},
    {{{ 75, 110, 1,   1}, { 65, 100, 1,   1}}},
    {{{ 80,  20, 1,   9}, { 73,  20, 1,   9}}},
    {{{ 85,  20, 1,   9}, { 78,  20, 1,   9}}},
    {{{ 23,  20, 0,  10}, { 25,  20, 0,  10}}},
    {{{ 39,  40, 0,   0}, { 36,  40, 0,   0}}},
    {{{105,  30, 1,   9}, { 92,  30, 1,   9}}},
    {{{110,  30, 1,   9}, { 96,  30, 1,   9}}},
    {{{115,  30, 1,   9}, {100,  30, 1,   9}}},
    {{{120,  30, 1,   9}, {104,  30, 1,   9}}},
    {{{125,  30, 1,   9}, {108,  30, 1,   9}}},
    {{{130,  30, 1,   9}, {112,  30, 1,   9}}},
    {{{130, 175, 0,   2}, {102, 130, 0,   2}}},
    {{{136, 175, 0,   1}, {108, 130, 0,   1}}},
    {{{142, 175, 0,   1}, {112, 130, 0,   1}}},
    {{{148, 175, 0,   1}, {118, 130, 0,   1}}},
    {{{152, 177, 0,   1}, {122, 130, 0,   1}}},
    {{{152, 210, 0,   1}, {122, 170, 0,   1}}},
    {{{ 75, 150, 9,   9}, { 65, 145, 9,   9}}},
    {{{ 80, 150, 9,   9}, { 70, 145, 9,   9}}},
    {{{ 84, 150, 9,   9}, { 75, 145, 9,   9}}},
    {{{ 88, 150, 9,   9}, { 80, 145, 9,   9}}},
}};
// clang-format on

void SetFaceTitles(QStringList &names, QList<Value> &titles, DocumentKind kind)
{
    static const QList<Value> standard{
        "上線", "下線", "タイトル", "番号", "発行日付", 14,       "工事費", "消費税等", 0,  2,  4,  6,  9,  10,
        11,     12,     13,         15,     "会社名",   "住所１", "住所２", "住所３",   25, 27, 14, 16, 18, 20};
    const QStringList fields = GetEstFaceTitle(kind, books.CurBook);
    if (titles.size() <= FaceItem::standardCount)
        titles = QList<Value>(FaceItem::standardCount + 1);
    names.resize(coverRows);
    for (int row = 0; row < coverRows; ++row) {
        const Value &entry = standard[row];
        if (row >= coverRules)
            titles[row - coverRules + 1] = entry;
        if (names[row].isEmpty())
            names[row] = entry.isText() ? entry.text() : fields.value(toInteger(entry));
    }
}

static void unpack(PrintPart &part, double packed)
{
    const int bits = int(std::clamp(packed, 0.0, 32767.0));
    part.Font.ratio = bits & 7;
    part.Font.underline = bits & 8 ? FontSpec::Underline::Solid : FontSpec::Underline::None;
    part.Font.bold = bits & 16;
    part.Shown = part.Font.ratio != 0;
}

void setCoverRow(PrintFormat &format, int row, const CoverRow &numbers)
{
    const auto [top, left, third, fourth] = numbers;
    if (row < coverRules) {
        format.FaceRules.resize(std::max<qsizetype>(format.FaceRules.size(), coverRules));
        const int kind = int(std::clamp(third, 0.0, 32767.0)) & 3;
        format.FaceRules[row] = {.Shown = kind != FaceRule::None,
                                 .Left = Money(left),
                                 .Top = Money(top),
                                 .Width = Money(fourth),
                                 .Kind = kind};
        return;
    }
    const int number = row - coverRules + 1;
    format.FaceParts.resize(std::max<qsizetype>(format.FaceParts.size(), number + 1));
    FaceItem &item = format.FaceParts[number];
    item = {.label = {.X = left, .Y = top}};
    unpack(item.label, third);
    unpack(item.value, fourth);
}

void alignPayments(PrintFormat &format)
{
    for (int item = FaceItem::WholeAmount; item <= FaceItem::Later && item < format.FaceParts.size(); ++item) {
        format.FaceParts[item].value.Font.align = FontSpec::Alignment::Right;
        format.FaceParts[item].value.Width = 26;
    }
}

void nameCoverRow(PrintFormat &format, int row, const QString &name)
{
    const int item = row - coverRules + 1;
    if (row < coverRules && row < format.FaceRules.size())
        format.FaceRules[row].Name = name;
    else if (row >= coverRules && item < format.FaceParts.size())
        format.FaceParts[item].label.Text = name;
}

PrintFormat defaultFormat(int index, DocumentKind kind)
{
    PrintFormat format;
    if (index >= firstUserFormat) {
        format.MainFont.name = "ＭＳ 明朝";
        format.MainFont.size = 10;
    }
    format.FaceSep = ":";
    format.HeaderFill = White;
    format.RowFill = {White, White};
    format.TitleCapText1 = "*内訳書";
    format.TitleCapText2 = "*明細書";
    format.TitleCapPlace = 2;
    format.NameCapPlace = 1;
    format.PageCapText = "No. *";
    format.PageCapPlace = 3;
    format.CorpCapPlace = 6;
    format.LineWidths = {1, 3};
    QStringList names;
    SetFaceTitles(names, format.FaceTitles, kind);
    return format;
}

static void setCover(PrintFormat &format, int index, DocumentKind kind)
{
    QStringList names;
    SetFaceTitles(names, format.FaceTitles, kind);
    format.FaceRules.clear();
    format.FaceParts.clear();
    for (int row = 0; row < coverRows; ++row) {
        setCoverRow(format, row, covers[size_t(row)][index == standardA4 ? 0 : 1]);
        nameCoverRow(format, row, names[row]);
    }
    alignPayments(format);
    format.FaceSep = ":";
}

static void setSheets(PrintFormat &format, int index)
{
    const bool a4 = index == standardA4;
    format.SpareStyle0 = format.SpareStyle1 = format.DottedAfterName = format.CondensesTexts = true;
    format.QuantityBeforeUnit = format.NarrowQuantities = format.NarrowPrices = format.NarrowAmounts = false;
    format.Portrait = format.ThisTime = format.BreakdownOnCover = format.MinusAsTriangle = false;
    format.TopMargin = a4 ? 16 : 8;
    format.LeftMargin = a4 ? 9 : 11;
    format.BodyOffset = {a4 ? 68 : 46, a4 ? 15 : 48};
    format.BodyTop = {19, 19};
    format.BodyHeight = {150, 150};
    format.BodyLines = {a4 ? 22 : 6, 22};
    if (a4)
        format.Measures = {8, 21, 22, 6, 14, 14, 18, 14};
    else
        format.Measures = {6, 21, 22, 6, 12, 12, 14, 7};
}

static void takeSettings(PrintFormat &format)
{
    const auto setting = [](int position) { return services.PrintDefault.mid(position - 1, 1); };
    format.MainFont.name = look.EstFont.name;
    format.MainFont.size = look.EstFont.size;
    format.NumberFont.name = look.PrintFont.name;
    format.NumberFont.size = look.PrintFont.size;
    format.Printer = services.PrinterName;
    format.PrinterSetup = services.PrintDefault;
    format.StandardMode = int(QStringList{"A", "F", "G"}.indexOf(setting(6))) + 1;
    format.LineHeight = setting(7).toInt();
    format.PageBreakPerItem = setting(8) == "D";
    format.RuleLines = setting(17) != "L";
}

void setBuiltIn(PrintFormat &format, int index, DocumentKind kind)
{
    setCover(format, index, kind);
    setSheets(format, index);
    takeSettings(format);
    if (index >= firstUserFormat) {
        format.Name = "指定用紙";
        return;
    }
    format.PaperSize = index == standardA4 ? "A4" : "B5";
    format.Name = "標準" + format.PaperSize;
}

PrintFormat builtInFormat(int index, DocumentKind kind)
{
    PrintFormat format = defaultFormat(index, kind);
    setBuiltIn(format, index, kind);
    return format;
}

}
