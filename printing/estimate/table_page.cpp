#include "table_page.h"

#include "captions.h"

#include <algorithm>
#include <cmath>

static constexpr double slack = 0.01; // This part of a row is only a rounding error.

TablePage::TablePage(const PrintRun &shared)
    : columns(shared), run(shared), format(run.format), device(run.device), coverShared(run.tableSharesCover())
{}

void TablePage::nameSheet(const clsEstData &sheet)
{
    isBreakdown = sheet.mLebel() == 0;
    sheetTitle = sheet.hTitle(sheet.mLebel(), Side::Estimate);
}

void TablePage::numberNextPage(int atLeast)
{
    const int skipped = std::max(0, atLeast - 1 - pageNumber());
    PageNo += skipped;
    coverShared = coverShared && skipped == 0;
}

void TablePage::makeRoom(double rows)
{
    if (RowNo > 0 && rows > rowsLeft() + slack)
        close();
    if (!isOpen())
        HeaderPrint();
}

void TablePage::HeaderPrint()
{
    pageKind = std::exchange(coverShared, false) ? 0 : 1;
    if (pageKind != 0) {
        device.NewPage();
        ++PageNo;
    }
    const FontSpec &own = format.DetailTitleFont;
    const Font font = own.size > 0 ? styledAs(run.bodyFont(), own) : run.bodyFont();
    const double height = heightOf(font) * 1.3;
    measure(height);
    if (run.options.rules)
        drawHeading(font, height);
    CurY = BodyTop + height;
    RowNo = 0;
}

void TablePage::measure(double headerHeight)
{
    constexpr double freeBelow = 25;
    int rows = format.BodyLines[pageKind];
    if (run.options.userFormat && rows > 0 && format.BodyHeight[pageKind] >= rows) {
        pitch = PrintRun::millimetres(format.BodyHeight[pageKind]) / rows;
        BodyTop = run.PageTop() + PrintRun::millimetres(format.BodyTop[pageKind]) - headerHeight;
    }
    else {
        pitch = run.options.rowPitch > 0 ? run.options.rowPitch : 7;
        rows = std::max(2, int((device.ScaleHeight() - run.PageTop() - freeBelow) / pitch));
        BodyTop = run.PageTop() + headerHeight;
    }
    BodyBottom = BodyTop + headerHeight + rows * pitch;
}

bool isPrintableAscii(QChar character)
{
    return character >= u' ' && character <= u'~';
}

QString TablePage::spacedTitle(const QString &title, double room) const
{
    const QStringList letters = characters(title);
    const long spare = std::lround((room - device.TextWidth(title)) / 2 / PaperColumns::WidthUnit);
    if (std::ranges::all_of(title, isPrintableAscii) || spare <= letters.size())
        return title;
    return letters.join(QString(spare / letters.size(), u' '));
}

void TablePage::drawHeading(const Font &font, double height)
{
    using enum PaperColumns::Column;
    constexpr double inset = 0.4;
    CurY = BodyTop;
    MidGrid({});
    BandFill(height, format.HeaderFill);
    run.rule({columns.left(), BodyTop + height}, {columns.right(), BodyTop + height}, format.LineWidths[1]);

    device.Font_ = font;
    device.ForeColor =
        format.DetailTitleFont.name.isEmpty() ? run.colour(Side::Estimate) : format.DetailTitleFont.color;
    for (const PaperColumns::Column column : columns.shown()) {
        const bool joined = format.SpecificationBelowName && (column == Name || column == Specification);
        if (joined && column == Specification)
            continue;
        const QString title =
            joined ? columns.title(Name) + "・" + columns.title(Specification) : columns.title(column);
        const double room = columns.end(joined ? Specification : column) - columns.left(column);
        run.write(spacedTitle(title, room), {columns.left(column) + inset, BodyTop + (height - heightOf(font)) / 2},
                  room - 2 * inset, FontSpec::Alignment::Centre);
    }
}

void TablePage::BandFill(double height, Color colour)
{
    if (colour == White)
        return;
    device.FillColor = colour;
    device.PrintLine({columns.left(), CurY}, {columns.right(), CurY + height}, clsFont::Shape::FilledBox, White);
}

// From the current row on there is a rule behind every column but these.
void TablePage::MidGrid(PaperColumns::Set open)
{
    const bool namesSpecification = columns.has(PaperColumns::Specification);
    if (namesSpecification && (format.SpecificationBelowName || !format.DottedAfterName))
        open.set(PaperColumns::Name);
    for (const PaperColumns::Column column : columns.shown()) {
        std::optional<double> &top = ruleTops[column];
        if (!open[column] && column != columns.shown().last()) {
            top = top.value_or(CurY);
        }
        else if (top) {
            const double x = columns.end(column);
            const Dash dash = column == PaperColumns::Name && namesSpecification ? Dash::Dot : Dash::Solid;
            run.rule({x, *top}, {x, CurY}, format.LineWidths[0], dash);
            top.reset();
        }
    }
}

void TablePage::heavyRule()
{
    if (run.options.rules)
        run.rule({columns.left(), CurY}, {columns.right(), CurY}, format.LineWidths[1]);
}

void TablePage::endRow(double rows, PaperColumns::Set open)
{
    const double height = rows * pitch;
    if (run.options.rules) {
        BandFill(height, format.RowFill[size_t(RowNo % 2)]);
        MidGrid(open);
        run.rule({columns.left(), CurY + height}, {columns.right(), CurY + height}, format.LineWidths[0]);
    }
    CurY += height;
    ++RowNo;
    if (rowsLeft() < slack)
        FinalGrid();
}

void TablePage::emptyRow()
{
    if (isOpen())
        endRow(std::min(plainRow(), rowsLeft()));
}

void TablePage::fillUpTo(double rows)
{
    while (isOpen() && rowsLeft() > rows + slack)
        emptyRow();
}

void TablePage::close()
{
    while (isOpen())
        emptyRow();
}

void TablePage::FinalGrid()
{
    if (run.options.rules) {
        MidGrid(PaperColumns::Set().set());
        device.DrawWidth = format.LineWidths[1];
        device.PrintLine({columns.left(), BodyTop}, {columns.right(), CurY}, clsFont::Shape::Box, format.RuleColour);
    }
    drawCaptions();
    RowNo = -1;
}

QString TablePage::titleCaption() const
{
    QString title = isBreakdown ? format.TitleCapText1 : format.TitleCapText2;
    if (run.options.showsCosts())
        title = "■■■" + run.options.titleOf(run.source) + "■■■";
    else if (title.isEmpty())
        title = run.source.estTitle() + (isBreakdown ? "内訳書" : "明細書");
    title.replace(u'*', run.source.estTitle().left(2));
    return title.size() >= 10 || (!title.isEmpty() && !isPrintableAscii(title[0])) ? characters(title).join(u' ')
                                                                                   : title;
}

void TablePage::drawCaptions()
{
    const bool onCover = pageKind == 0;
    QList<PrintedCaption> captions{
        {titleCaption(), format.TitleCapPlace, format.TitleCapFont},
        {captionText(run, format.NameCapText, run.source.Face(Cover::Name)), format.NameCapPlace, format.NameCapFont},
        {captionText(run, format.CustCapText, run.source.Face(Cover::Customer)), format.CustCapPlace,
         format.CustCapFont},
        {captionText(run, format.ItemCapText, sheetTitle), format.ItemCapPlace, format.ItemCapFont}};
    if (!onCover || !format.CoverUnnumbered)
        captions += pageCaption(run, pageNumber());
    if (!onCover || (!format.CoverUnnumbered && format.CompanyOnCover))
        captions += companyCaption(run);
    if (!format.BodyOffset[pageKind])
        captions.removeIf([](const PrintedCaption &caption) { return caption.isAbove(); });
    DrawCaptions(run, captions, {QPointF(columns.left(), BodyTop), QPointF(columns.right(), CurY)});
}
