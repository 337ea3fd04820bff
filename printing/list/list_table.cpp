#include "list_table.h"

#include "shell/text/number_format.h"

#include <algorithm>
#include <cmath>
#include <QScopedValueRollback>

namespace {

constexpr int columnGap = 2;
constexpr int thin = 1;
constexpr int thick = 3;

Font withOwn(Font base, const Font &font)
{
    if (!font.name.isEmpty())
        base.name = font.name;
    if (font.size > 0)
        base.size = font.size;
    base.bold = font.bold;
    return base;
}

bool isHeading(const QList<Value> &cells)
{
    const auto isBlank = [](const Value &cell) { return cell.text().isEmpty(); };
    return cells.isEmpty() || std::all_of(cells.begin() + 1, cells.end(), isBlank);
}

}

ListTable::ListTable(clsFont &device, const ListPrinter &run)
    : cfont(device), settings(run), defaultFont(device.Font_), leftX(run.leftSide), topY(run.upSide),
      rightX(qRound(device.ScaleWidth() - run.rightSide)), bottomY(qRound(device.ScaleHeight() - run.bottomSide)),
      blockTop(topY)
{
    cfont.CurrentX = leftX;
    cfont.CurrentY = topY;
    PitchAdjust();
}

void ListTable::placeColumns(const QList<Column> &wanted)
{
    columns.clear();
    int x = leftX;
    for (const Column &column : wanted) {
        Placed &placed = columns.emplaceBack(Placed{column, x});
        placed.font = withOwn(defaultFont, column.font);
        x += column.width + columnGap;
    }
    cfont.Font_ = headerFont();
    PitchAdjust();
    lineNo = 0;
    setNo = 0;
    page = std::max(1, page);
    if (!pageNumberAt)
        pageNumberAt =
            QPointF((rightX - cfont.TextWidth("999")) / 2, std::floor(bottomY - cfont.TextHeight())).toPoint();
}

void ListTable::HeadData(const QList<Column> &wanted)
{
    placeColumns(wanted);
    setCount = 1;
    for (Placed &column : columns)
        column.width = std::clamp(rightX - column.x, 0, std::max(0, column.width));
}

void ListTable::repeatAcross(const QList<Column> &wanted)
{
    constexpr int spacing = 3;
    placeColumns(wanted);
    int needed = spacing;
    for (const Column &column : wanted)
        needed += column.width + spacing;
    setCount = std::max(1, (rightX - leftX) / needed);
    setWidth = (rightX - leftX) / setCount;
    blockTop = topY + cfont.TextHeight();
}

void ListTable::printAt(double x, double y, const QString &text)
{
    cfont.CurrentX = x;
    cfont.CurrentY = y;
    cfont.PrintText(text);
}

void ListTable::printWhole(const Placed &column, double y, const QString &text, Column::Alignment align)
{
    using enum FontSpec::Alignment;
    cfont.CurrentY = y;
    cfont.PrintInCell(text, {setNo * setWidth + double(column.x), ruleAbove(y), double(column.width), lineHeight},
                      align == Column::Left      ? Left
                      : align == Column::Centred ? Centre
                                                 : Right);
}

void ListTable::goToRow()
{
    cfont.CurrentX = leftX + setNo * setWidth;
    cfont.CurrentY = rowTop(lineNo);
}

QString ListTable::short_(QString text, double width) const
{
    if (cfont.TextWidth(text) <= width)
        return text;
    const bool fromLeft = (text.size() >= 8 && text[4] == '/' && text[7] == '/') || isDate(text);
    QStringList rest = characters(text);
    for (double left = cfont.TextWidth(text); left > width && !rest.isEmpty();)
        left -= cfont.TextWidth(fromLeft ? rest.takeFirst() : rest.takeLast());
    return rest.join("");
}

void ListTable::HeadNew(std::optional<double> belowTop)
{
    blockTop = belowTop ? topY + *belowTop : cfont.CurrentY;
    lineNo = 0;
}

// A table's title stands in the line above it, which must not be the last row of the table before.
void ListTable::continueBelow()
{
    HeadNew({});
    if (rowsEnd > 0)
        blockTop = std::max(blockTop, rowsEnd + lineHeight);
}

void ListTable::HeadPrint(std::optional<double> titleTop)
{
    if (columns.isEmpty())
        return;
    const double y = !titleTop ? std::max(0.0, blockTop - lineHeight) : *titleTop < 0 ? blockTop : *titleTop;
    cfont.Font_ = headerFont();
    const QString today = now().toString("yyyy年MM月dd日");
    const double dateLeft = rightX - cfont.TextWidth(today);
    // The title names all the conditions of an extract, and may be longer than the line.
    cfont.CurrentX = leftX;
    cfont.CurrentY = y;
    cfont.PrintAdjustText(settings.Header, dateLeft - columnGap - leftX, clsFont::TooWide::Condense);
    printAt(dateLeft, y, today);
    if (std::exchange(numberedPage, page) != page)
        printAt(pageNumberAt->x(), pageNumberAt->y(), QString::number(page));

    blockTop = std::nearbyint(y + lineHeight);
    for (int set = 0; set < setCount; ++set)
        for (const Placed &column : columns) {
            if (column.isWhole) {
                printWhole(column, blockTop, column.title, Column::Centred);
                continue;
            }
            const QString title = short_(column.title, column.width);
            printAt(set * setWidth + column.x + (column.width - cfont.TextWidth(title)) / 2, blockTop, title);
        }

    cfont.CurrentY = blockTop;
    if (settings.VartLine.isEmpty()) {
        LineDraw(1);
    }
    else {
        const QScopedValueRollback pen(cfont.DrawWidth, thick);
        for (lineNo = 0; lineNo <= 1; ++lineNo)
            LineDraw();
    }
    lineNo = 1;
    goToRow();
}

double ListTable::LineDraw(std::optional<int> lines)
{
    if (!lines)
        goToRow();
    const double y = ruleAbove(cfont.CurrentY);
    if (lines.value_or(0) == 0) {
        cfont.PrintLine({double(leftX), y}, {double(rightX), y});
        return y;
    }
    const double height = *lines * lineHeight;
    const QScopedValueRollback pen(cfont.DrawWidth, thick);
    cfont.PrintLine({double(leftX), y}, {double(rightX), y + height}, clsFont::Shape::Box);
    cfont.CurrentY += height;
    return y + height;
}

void ListTable::VarticalLine()
{
    if (settings.VartLine.isEmpty() || lineNo == 0)
        return;
    const QScopedValueRollback pen(cfont.DrawWidth, thick);
    const double bottom = LineOff || setNo != 0 ? cfont.CurrentY : LineDraw();
    const double top = ruleAbove(blockTop);
    verticalRule(leftX, top, bottom, 0, thick);
    for (qsizetype i = 1; i < columns.size(); ++i)
        verticalRule(columns[i].x - widthOf("A", headerFont()) / 2, top, bottom, i, thin);
    verticalRule(rightX, top, bottom, columns.size(), thick);
}

void ListTable::verticalRule(double x, double top, double bottom, qsizetype number, int penWidth)
{
    const QScopedValueRollback width(cfont.DrawWidth, penWidth);
    const QScopedValueRollback style(cfont.DrawStyle, Dash::Solid);
    const QString kinds = settings.VartLine.toLower();
    if (kinds != "true") {
        const QChar kind = number < kinds.size() ? kinds[number] : QChar();
        cfont.DrawWidth = kind.isDigit() ? kind.digitValue() : thin;
        cfont.DrawStyle = kind == 'd'   ? Dash::Dot
                          : kind == 'p' ? Dash::Dash
                          : kind == 'm' ? Dash::DashDot
                                        : Dash::Solid;
        if (!QStringView(u"12345dpm").contains(kind))
            return;
    }
    cfont.PrintLine({x, top}, {x, bottom});
}

bool ListTable::isFull(double rows) const
{
    const int foot = std::min(bottomY, pageNumberAt ? pageNumberAt->y() : bottomY);
    const double next = lineNo == 0 ? rowTop(1) : cfont.CurrentY;
    return next > foot - rows * lineHeight;
}

bool ListTable::nextSet()
{
    if (setNo + 1 >= setCount)
        return false;
    ++setNo;
    lineNo = 1;
    return true;
}

void ListTable::NewPage()
{
    if (cfont.pageBegun())
        ++page;
    cfont.NewPage();
    lineNo = 0;
    setNo = 0;
    rowsEnd = 0;
    blockTop = topY;
    goToRow();
}

bool ListTable::wantsPitchRule() const
{
    return settings.pitch > 0 && !LineOff && setNo == 0 && lineNo > 1 && (lineNo - 1) % settings.pitch == 0;
}

// Goes on in the next set of columns, or on a new page, when so many rows no longer fit.
void ListTable::makeRoom(double rows)
{
    if (isFull(rows) && !nextSet()) {
        VarticalLine();
        NewPage();
    }
    if (lineNo == 0)
        HeadPrint();
}

void ListTable::NextLine(PitchRule rule)
{
    makeRoom(1.5);
    if (rule == PitchRule::Drawn && wantsPitchRule())
        LineDraw();
    ++lineNo;
    goToRow();
}

void ListTable::OneLine(const QList<Value> &cells)
{
    ++rowCount;
    if (!isHeading(cells))
        for (qsizetype i = 0; i < std::min(cells.size(), columns.size()); ++i)
            if (columns[i].type == Column::Sum)
                columns[i].total += basQuillon::ToCurrency(cells[i]);
    printRow(cells, RowKind::Data);
}

void ListTable::printRow(const QList<Value> &cells, RowKind kind)
{
    makeRoom(1);
    if (wantsPitchRule())
        LineDraw();

    goToRow();
    if (isHeading(cells)) {
        cfont.Font_ = headerFont();
        cfont.PrintText(cells.value(0).text());
    }
    else {
        for (qsizetype i = 0; i < std::min(cells.size(), columns.size()); ++i)
            printCell(columns[i], cells[i], kind);
    }
    rowsEnd = rowTop(++lineNo);
    goToRow();
}

void ListTable::printCell(const Placed &column, const Value &cell, RowKind kind)
{
    cfont.Font_ = column.font;
    QString text = column.align == Column::Number && cell.isNumeric() ? format(cell.money(), "#,###") : cell.text();
    Column::Alignment align = column.align;
    if (column.type == Column::Check && kind == RowKind::Data) {
        text = leadingNumber(cell.text()) != 0 ? "■" : "□";
        align = Column::Centred;
    }
    if (column.isWhole)
        return printWhole(column, rowTop(lineNo), text, align);
    const bool toRight = align == Column::Right || align == Column::Number;
    if (toRight && cfont.TextWidth(text) > column.width)
        text.prepend('#');
    text = short_(text, column.width);
    const double spare = column.width - cfont.TextWidth(text);
    const double indent = toRight ? spare : align == Column::Centred ? spare / 2 : 0;
    printAt(setNo * setWidth + column.x + indent, rowTop(lineNo), text);
}

void ListTable::printTotals()
{
    if (rowCount == 0)
        return;
    if (std::any_of(columns.begin(), columns.end(), [](const Placed &column) { return column.total != 0; })) {
        QList<Value> cells;
        for (const Placed &column : columns) {
            if (column.type == Column::Count)
                cells += QString(column.countText).replace("COUNT", QString::number(rowCount), Qt::CaseInsensitive);
            else if (cells.isEmpty() && column.total == 0)
                cells += "合計";
            else
                cells += format(column.total, "#,###");
        }
        LineDraw();
        printRow(cells, RowKind::Totals);
    }
    VarticalLine();
}

void ListTable::DirectPrint(QString text, ListPrinter::Across across, ListPrinter::Down down,
                            const std::optional<Font> &font)
{
    using Across = ListPrinter::Across;
    const QScopedValueRollback before(cfont.Font_);
    if (font) {
        cfont.Font_ = withOwn(cfont.Font_, *font);
        cfont.Font_.italic = font->italic;
        cfont.Font_.underline = font->underline;
    }
    const bool endsLine = text.endsWith("\r\n");
    if (endsLine)
        text.chop(2);

    double x = cfont.CurrentX;
    switch (across.from) {
    case Across::Left: x = leftX; break;
    case Across::Centre: x = (leftX + rightX - cfont.TextWidth(text)) / 2; break;
    case Across::Right: x = rightX - cfont.TextWidth(text); break;
    case Across::Here: break;
    }
    const double y = (down.from == ListPrinter::Down::Top ? topY : cfont.CurrentY) + down.by;
    printAt(x + across.by, y, text);
    if (!endsLine)
        return;
    cfont.CurrentX = leftX;
    cfont.CurrentY = y + lineHeight;
    // Above a table the count stays 0, or its header would never come.
    if (lineNo > 0)
        ++lineNo;
}
