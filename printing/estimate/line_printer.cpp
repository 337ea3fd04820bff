#include "line_printer.h"

#include "document/data/english.h"
#include "document/view/shown_figure.h"
#include "document/view/shown_name.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

#include <cmath>

using namespace basQuillon;
using enum PaperColumns::Column;
using Alignment = FontSpec::Alignment;

static constexpr double WidthUnit = PaperColumns::WidthUnit;
static constexpr double textInset = 1;
static constexpr double figureInset = 0.6; // A figure that fills its column stays clear of the rule before it.
static constexpr double wideFigures = 1.33;
static constexpr double lineSpacing = 1.2;

static Money amountOf(const PrintedLine &it, Side side)
{
    return it.sheet.kind(it.line).showsSum() ? it.sheet.MidleAmount(it.line, side) : it.sheet.LTotal(it.line, side);
}

static PaperColumns::Set setOf(std::initializer_list<PaperColumns::Column> members)
{
    PaperColumns::Set set;
    for (const PaperColumns::Column column : members)
        set.set(column);
    return set;
}

LinePrinter::LinePrinter(const PrintRun &shared, TablePage &page)
    : run(shared), format(run.format), options(run.options), device(run.device), table(page), columns(page.columns),
      bodyFont(run.bodyFont()), numberFont(run.numberFont())
{}

// A font that is too high for the rows would print them into each other.
void LinePrinter::useFont(const Font &font)
{
    const double line = table.RowPitch() / (format.SpecificationBelowName ? 2 : 1) / lineSpacing;
    device.Font_ = font;
    device.Font_.size *= std::min(1.0, line / heightOf(font));
}

// A text stands on the rule below it, or in the middle of a row that has little room to spare.
double LinePrinter::TextBaseY(double rows) const
{
    const double row = rows * table.RowPitch();
    const double text = device.TextHeight();
    return table.top() + std::max(row - lineSpacing * text, (row - text) / 2);
}

// The document has no English word for its breakdown; a format for English papers does.
QString LinePrinter::titleOf(const clsEstData &sheet) const
{
    const QString japanese = sheet.hTitle(sheet.mLebel(), Side::Estimate);
    const QString &heading = format.TitleCapText1;
    const bool isHeadingEnglish =
        options.userFormat && !heading.contains(u'*') && std::ranges::all_of(heading, isPrintableAscii);
    const QString english = sheet.mLebel() > 0 ? englishIn(sheet.hTitle(sheet.mLebel(), Side::Cost))
                            : isHeadingEnglish ? heading
                                               : QString();
    if (options.language == Language::Japanese || english.isEmpty() || english == japanese)
        return japanese;
    return options.language == Language::English ? english : japanese + " / " + english;
}

void LinePrinter::TitleLine(const clsEstData &sheet, const QString &number)
{
    QString title = titleOf(sheet);
    if (!number.isEmpty() && !format.SectionNumbersOff)
        title.prepend(number + "   ");

    table.makeRoom(table.plainRow());
    table.nameSheet(sheet);
    useFont(bodyFont);
    device.ForeColor = run.colour(Side::Estimate);
    const double x = columns.left() + device.TextWidth("8") / 2;
    const double right = columns.has(CostQuantity) ? columns.end(CostQuantity) : columns.right();
    run.write(' ' + title, {x, TextBaseY(table.plainRow())}, right - WidthUnit - x);
    table.endRow(table.plainRow(), setOf({Number, Name, Specification, Unit, Quantity, Price, Amount}));
    unitAbove.clear();
}

// The language chooses the texts and the cost mode the figures. English texts are kept on the cost side.
QList<LinePrinter::Row> LinePrinter::rowsOfLine(const PrintedLine &it) const
{
    const Side texts = options.language == Language::English ? Side::Cost : Side::Estimate;
    const Side figures = options.costs == CostMode::CostOnly ? Side::Cost : Side::Estimate;
    QList<Row> rows{{texts, figures}};
    if (options.costs == CostMode::TwoRows)
        rows += {Side::Cost, Side::Cost, true};
    const Row translation{Side::Cost, figures, true};
    if (rows.size() == 1 && options.language == Language::Both && textsOf(it, translation) != Texts())
        rows += translation;
    return rows;
}

void LinePrinter::LinePrint(const PrintedLine &it)
{
    const QList<Row> rows = rowsOfLine(it);
    for (const Row &row : rows) {
        Cells cells = cellsOf(it, row);
        table.makeRoom(table.plainRow());
        carryNameOver(cells);
        const double height = cells[Specification].text.isEmpty() && !row.isSecond ? table.plainRow() : 1;
        table.makeRoom(row.isSecond ? height // The two rows of a line stay together.
                                    : height + double(rows.size() - 1) + it.rowsBehind);
        cells[Unit] = UnitColumn(it, row);
        drawRow(it, cells, height);
    }
}

// A line that nobody has translated keeps its Japanese texts.
LinePrinter::Texts LinePrinter::textsOf(const PrintedLine &it, const Row &row) const
{
    const QString name = shownName(it.sheet, it.line, row.texts);
    const QString specification = it.sheet.Form(it.line, row.texts);
    if (row.texts == Side::Estimate)
        return {name, specification};
    if (options.language == Language::Japanese)
        return {name, CutBrackets(specification)};
    const QString english = englishIn(name);
    if (english.isEmpty() && !row.isSecond)
        return {shownName(it.sheet, it.line, Side::Estimate), it.sheet.Form(it.line, Side::Estimate)};
    return {english, englishIn(specification)};
}

LinePrinter::Cells LinePrinter::cellsOf(const PrintedLine &it, const Row &row) const
{
    const bool isCostRow = row.isSecond && options.costs == CostMode::TwoRows;
    const Side tint = isCostRow ? Side::Cost : Side::Estimate;
    const auto [name, specification] = textsOf(it, row);
    Cells cells;
    cells[Number] = {!row.isSecond ? it.number : options.language == Language::Japanese ? "***" : "", tint};
    cells[Name] = {withoutEnd(QString(it.InlineDepth, u'.') + name), tint};
    cells[Specification] = {withoutEnd(specification), tint};
    cells[Unit] = {it.sheet.Unit(it.line, row.texts)};
    cells[Quantity] = FigureColumn(it, DataColumn::Quantity, row.figures);
    if (row.isSecond && !isCostRow)
        return cells;

    const auto rate = [&] { return RateColumn(amountOf(it, Side::Estimate), amountOf(it, Side::Cost)); };
    cells[Price] = FigureColumn(it, DataColumn::Price, row.figures);
    cells[Amount] = FigureColumn(it, DataColumn::Amount, row.figures);
    cells[isCostRow ? Rate : Note] = isCostRow ? rate() : NoteColumn(it);
    if (options.costs == CostMode::SideBySide) {
        cells[CostQuantity] = FigureColumn(it, DataColumn::Quantity, Side::Cost);
        cells[CostPrice] = FigureColumn(it, DataColumn::Price, Side::Cost);
        cells[CostAmount] = FigureColumn(it, DataColumn::Amount, Side::Cost);
        cells[Rate] = rate();
    }
    return cells;
}

bool LinePrinter::isBlank(const PrintedLine &it, DataColumn::Kind kind, Side side) const
{
    using enum BlankFigures;
    if (kind == DataColumn::Amount)
        return !options.showsAmounts();
    if (!it.sheet.kind(it.line).takesFigures() || options.blank == All)
        return true;
    if (kind == DataColumn::Quantity)
        return options.blank == Quantities;
    return options.blank == Prices ||
           (!run.source.SEE && options.blank != Amounts && repeatsAmount(it.sheet, it.line, side, it.sheet.Bpos()));
}

LinePrinter::Cell LinePrinter::FigureColumn(const PrintedLine &it, DataColumn::Kind kind, Side side) const
{
    if (isBlank(it, kind, side))
        return {};
    const DataColumn cell(kind, it.sheet.Bpos());
    Value value = kind == DataColumn::Amount ? Value(amountOf(it, side)) : it.sheet.Data(it.line, cell, side);
    if (value.isText() && value.text().startsWith(u'='))
        value = it.sheet.eData(it.line, cell, side);
    if (!value.isNumeric())
        return {value.text(), side};
    const int decimals = it.sheet.hFigure(int(kind) - int(DataColumn::Unit), side);
    if (IsBlankZero(value))
        return {};
    return figure(value, decimals, side);
}

LinePrinter::Cell LinePrinter::figure(const Value &value, int decimals, Side side) const
{
    Cell cell{shownFigure(value, decimals, format.MinusAsTriangle), side};
    const qsizetype point = cell.text.indexOf(u'.');
    if (format.WholeNumbersPlain && point >= 0 && value.number() == std::floor(value.number())) {
        cell.hiddenDecimals = cell.text.mid(point);
        cell.text.truncate(point);
    }
    return cell;
}

LinePrinter::Cell LinePrinter::UnitColumn(const PrintedLine &it, const Row &row)
{
    const DocumentFlags &flags = run.source.document.flags;
    const auto isDitto = [&](const QString &unit) { return flags.words().isDitto(unit); };
    const bool isEnglish = options.language != Language::Japanese && row.texts == Side::Cost;
    const Side side = options.language == Language::Japanese ? row.figures : row.texts;
    if (!it.sheet.kind(it.line).takesFigures()) {
        unitAbove.clear();
        return {};
    }

    QString unit = it.sheet.Unit(it.line, side);
    const bool isUntranslated = isEnglish && !row.isSecond && unit.isEmpty();
    const QString meant = it.sheet.fUnit(it.line, isUntranslated ? Side::Estimate : side);
    if (options.costs == CostMode::CostOnly && !isEnglish && isDitto(unit))
        unit = it.sheet.Unit(it.line, Side::Estimate);
    if (!isEnglish && flags.IsSameUnit() && meant == unitAbove) // So it reads once the document is saved.
        unit = flags.SameUnit;
    const bool repeats = isDitto(unit) && !meant.isEmpty() && meant == unitAbove && !table.atFirstRow();
    unitAbove = meant;

    const auto &[lumpSumWord, dittoWord] = format.DetailUnits;
    if (!isEnglish)
        return {repeats && options.language == Language::Japanese ? unit : meant, side};
    if (repeats && !dittoWord.isEmpty() && dittoWord != "!")
        return {dittoWord};
    const bool isLumpSum = meant == "式" || (!meant.isEmpty() && meant == flags.SetUnit);
    return {isLumpSum && !lumpSumWord.isEmpty() ? lumpSumWord : meant};
}

// A formula among the notes is the estimator's own reckoning.
LinePrinter::Cell LinePrinter::NoteColumn(const PrintedLine &it) const
{
    const QString note = it.sheet.Note(it.line, Side::Estimate);
    if (!note.startsWith(u'='))
        return {withoutEnd(note)};
    return {options.showsCosts() ? ::format(it.sheet.eNOTE(it.line, Side::Estimate), "#######,###") : QString()};
}

LinePrinter::Cell LinePrinter::RateColumn(Money estimate, Money cost) const
{
    return {profitShare(estimate, cost), estimate >= cost ? Side::Estimate : Side::Cost};
}

// A long text runs on over the empty cells behind it, whose rules then give way.
double LinePrinter::OverflowWidth(const Cells &cells, Column from, PaperColumns::Set &open) const
{
    const double needed = device.TextWidth(cells[from].text);
    const auto roomUpTo = [&](Column last) { return columns.end(last) - WidthUnit - columns.left(from); };
    Column last = from;
    for (const Column next : columns.shown()) {
        if (columns.left(next) <= columns.left(from))
            continue;
        const bool isBelow = next == Specification && format.SpecificationBelowName;
        const bool isTaken = !cells[next].text.isEmpty() || (next == Note && !cells[Rate].text.isEmpty());
        if (roomUpTo(last) >= needed || (isTaken && !isBelow))
            break;
        open.set(last);
        last = next;
    }
    return roomUpTo(last);
}

// Where the second text line is free, it takes what would be cut off the name.
void LinePrinter::carryNameOver(Cells &cells)
{
    if (!format.SpecificationBelowName || format.CondensesTexts || !cells[Specification].text.isEmpty())
        return;
    useFont(bodyFont);
    PaperColumns::Set open;
    const double room = OverflowWidth(cells, Name, open);
    const QString name = cells[Name].text;
    const QString first = Lettering({device.Font_.name, device.Font_.size}, {room}).lines(name).first();
    cells[Name].text = first;
    cells[Specification].text = name.mid(first.size());
}

void LinePrinter::drawRow(const PrintedLine &it, const Cells &cells, double rows)
{
    PaperColumns::Set open;
    if (!it.sheet.kind(it.line).takesFigures())
        open = setOf({Name, format.QuantityBeforeUnit && !columns.has(Rate) ? Unit : Quantity, Price});

    useFont(bodyFont);
    rowHeight = rows * table.RowPitch();
    double y = TextBaseY(rows);
    if (format.SpecificationBelowName && rows == 1) {
        drawText(cells[Specification], Specification, y, OverflowWidth(cells, Specification, open));
        y = table.top() + table.RowPitch() / 2 - device.TextHeight();
        drawText(cells[Name], Name, y, OverflowWidth(cells, Name, open));
        y += 0.8 * device.TextHeight();
    }
    else {
        drawText(cells[Name], Name, y, OverflowWidth(cells, Name, open));
        drawText(cells[Specification], Specification, y, columns.width(Specification));
    }
    for (const Column column : columns.shown())
        if (column != Name && column != Specification)
            drawCell(cells[column], column, y);
    if (!columns.has(Rate))
        drawCell(cells[Rate], Rate, y);
    if (it.InlineDepth > 0)
        markInline(cells, y);
    table.endRow(rows, open);
}

// Format files hold the standard forms too, set to cut texts, and no window can change that. A unit that is cut is
// another one.
void LinePrinter::drawText(const Cell &cell, Column column, double y, double room)
{
    using enum clsFont::TooWide;
    const bool cuts = options.userFormat && !format.CondensesTexts && column != Unit;
    const bool hasRowToItself = column != Unit && !format.SpecificationBelowName;
    device.ForeColor = run.colour(cell.side);
    device.CurrentX = columns.left(column) + textInset;
    device.CurrentY = y;
    if (!cuts && hasRowToItself)
        return device.PrintInCell(cell.text, {device.CurrentX, table.top(), room, rowHeight});
    device.PrintAdjustText(cell.text, room, cuts ? Cut : Condense,
                           column == Unit ? Alignment::Centre : Alignment::Left);
}

void LinePrinter::drawCell(const Cell &cell, Column column, double y)
{
    if (cell.text.isEmpty())
        return;
    if (column == Unit || column == Note) {
        useFont(bodyFont);
        return drawText(cell, column, y, columns.width(column) - (column == Note ? WidthUnit : 0));
    }
    const Column place = columns.has(column) || column != Rate ? column : Note;
    if (column != Number && column != Rate) {
        drawFigure(cell, column, y, columns.width(column));
        return;
    }
    useFont(numberFont);
    device.ForeColor = run.colour(cell.side);
    run.write(cell.text, {columns.left(place) + figureInset, y}, columns.width(place), Alignment::Right);
}

// The amounts of a sheet within another are not part of that one's sum a second time.
void LinePrinter::markInline(const Cells &cells, double y)
{
    for (const Column column : {Amount, CostAmount}) {
        const Cell &cell = cells[column];
        if (cell.text.isEmpty() || !columns.has(column))
            continue;
        useFigureFont(column);
        const double spare = columns.width(column) - device.TextWidth(cell.text + cell.hiddenDecimals);
        useFont(numberFont);
        device.ForeColor = run.colour(cell.side);
        const double room = std::clamp(spare + figureInset, figureInset, device.TextWidth("("));
        run.write("(", {columns.left(column) + std::clamp(spare + figureInset - room, 0.0, WidthUnit), y}, room);
    }
}

void LinePrinter::useFigureFont(Column column)
{
    const bool askedNarrow = column == Quantity ? format.NarrowQuantities
                             : column == Price  ? format.NarrowPrices
                                                : format.NarrowAmounts;
    useFont(numberFont);
    if (options.costs != CostMode::SideBySide && !(options.userFormat && askedNarrow))
        device.Font_.wide = wideFigures;
}

// It ends at the column's right, and may take more room than that has. Answers where it begins.
double LinePrinter::drawFigure(const Cell &cell, Column column, double y, double room)
{
    useFigureFont(column);
    device.ForeColor = run.colour(cell.side);
    const double wanted = device.TextWidth(cell.text), decimals = device.TextWidth(cell.hiddenDecimals);
    const double behind = wanted + decimals > room ? 0 : decimals;
    const double width = std::min(room, wanted);
    const double left = columns.left(column) + columns.width(column) + figureInset - behind - width;
    run.write(cell.text, {left, y}, width);
    return left;
}

QString LinePrinter::totalLabel(const clsEstData &sheet) const
{
    const bool isBreakdown = sheet.mLebel() == 0;
    QString label = isBreakdown ? format.DetailTotalLabel2 : format.DetailTotalLabel1;
    if (label.isEmpty())
        return isBreakdown ? "合   計" : "小   計";
    if (label == "$")
        return {};
    return label.replace(u'*', isBreakdown ? run.source.Face(Cover::Name) : titleOf(sheet));
}

void LinePrinter::TotalLine(const clsEstData &sheet)
{
    table.makeRoom(totalRows());
    table.heavyRule();
    totalRow(sheet, totalLabel(sheet), options.costs == CostMode::CostOnly ? Side::Cost : Side::Estimate);
    if (options.costs == CostMode::TwoRows)
        totalRow(sheet, "原価金額", Side::Cost);
}

void LinePrinter::totalRow(const clsEstData &sheet, const QString &label, Side side)
{
    table.makeRoom(table.plainRow());
    useFont(bodyFont);
    const double y = TextBaseY(table.plainRow());
    const auto drawTotal = [&](Side of, Column first, Column last) {
        const double room = columns.end(last) - WidthUnit - columns.left(first);
        return drawFigure(figure(sheet.partTotal(of), sheet.hFigure(3, of), of), last, y, room);
    };
    double labelEnd = columns.left(Amount);
    if (options.showsAmounts() && columns.has(Amount))
        labelEnd = drawTotal(side, Quantity, Amount);
    if (options.showsAmounts() && options.costs == CostMode::SideBySide) {
        drawTotal(Side::Cost, CostQuantity, CostAmount);
        drawCell(RateColumn(sheet.partTotal(Side::Estimate), sheet.partTotal(Side::Cost)), Rate, y);
    }

    useFont(bodyFont);
    device.ForeColor = run.colour(side);
    const double x = columns.left(Name) + textInset;
    run.write(label, {x, y}, labelEnd - WidthUnit - x);
    table.endRow(table.plainRow(),
                 setOf({Number, Name, Specification, Unit, Quantity, Price, CostQuantity, CostPrice}));
    unitAbove.clear();
}
