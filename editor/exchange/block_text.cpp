#include "block_text.h"

#include "document/data/attribute_text.h"
#include "document/file/sheet_text.h"
#include "shell/text/number_format.h"
#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"

namespace {

constexpr qsizetype longestFigure = 1000; // Nobody types such a formula, and it would be calculated for minutes.
constexpr qsizetype longestCount = 3;
constexpr int escaping = 0;
constexpr int unescaping = 1;

QString cellText(const Value &cell, BlockText::Cells form)
{
    const bool isQuoted = form == BlockText::Cells::Quoted;
    if (cell.isText())
        return isQuoted ? basQuillon::EscText(cell.text(), escaping) : cell.text();
    const Money number = cell.money();
    return !number ? QString() : isQuoted ? generalText(number) : BlockText::printed(number);
}

Value figure(const QString &text, bool dropsTexts)
{
    if (text.size() > longestFigure)
        fail(Err::BadRecord);
    if (const auto number = toMoney(text))
        return *number;
    const bool isKept = dropsTexts ? text.startsWith(u'=') : !text.trimmed().isEmpty();
    return isKept ? Value(text) : Value(Money());
}

void readSide(TextItems &text, BlockText::Cells form, int columns, LineBlock::Line &line, Side side)
{
    for (int number = 0; number < columns; ++number) {
        QString cell = form == BlockText::Cells::Quoted ? text.item() : text.line();
        if (cell.isEmpty())
            continue;
        if (form != BlockText::Cells::Lines)
            cell = basQuillon::EscText(cell, unescaping);
        const DataColumn column = DataColumn::ofNumber(number);
        const bool isFigure = column.kind >= DataColumn::Quantity && column.kind <= DataColumn::Amount;
        line.setCell(column, side, isFigure ? figure(cell, text.dropsTexts) : cell);
        if (column != DataColumn::Attributes)
            continue;
        if (side == Side::Estimate)
            line.below = std::make_unique<LineBlock>();
        if (line.below && cell.size() > longestCount) // An old-style document tells only how many lines lie below.
            AttributeText::read(cell, side, line.below->attributes);
    }
    text.expectLineStart();
}

}

QString TextItems::converted(const QByteArray &bytes)
{
    hasZeros = hasZeros || bytes.contains('\0');
    const QString item = basQuillon::nvCnv(bytes);
    if (!terminator.isEmpty() && item == terminator)
        fail(Err::Cancelled);
    return item;
}

int TextItems::countIn(const QString &text, int most)
{
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (!isNumber || number < 0 || number > most)
        fail(Err::BadRecord);
    return number;
}

void TextItems::expectLineStart()
{
    if (file.get(file.position() - 1, 1) != "\n")
        fail(Err::BadRecord);
}

void TextItems::expectEnd()
{
    const qint64 place = file.position();
    const QByteArray rest = file.get(place, int(file.size() - place + 1)).trimmed();
    file.seek(place);
    if (!rest.isEmpty() && !rest.startsWith('['))
        fail(Err::BadRecord);
}

namespace BlockText {

void write(QByteArray &text, const LineBlock &block, Cells form, AttributesOf attributesOf, int sizeClass)
{
    std::vector<const LineBlock *> sheets;
    addLine(text, QString("%1,%2").arg(block.count()).arg(DataColumn::count(block.parts) - 1));
    for (const LineBlock::Line &line : block.lines) {
        // A part head's lines all lead to the sheet that the first of them holds.
        const LineBlock *const below = (block.attributes.isPartHead() ? block.lines.front() : line).below.get();
        if (below)
            sheets.push_back(below);
        for (const Side side : bothSides) {
            const QString attributes = below ? attributesOf(*below, side, sizeClass) : QString();
            QStringList cells;
            for (int number = 0; number < DataColumn::count(block.parts); ++number) {
                const DataColumn column = DataColumn::ofNumber(number);
                cells += cellText(column == DataColumn::Attributes ? attributes : line.side[side].cell(column), form);
            }
            if (form == Cells::Quoted)
                cells = {u'"' + cells.join("\",\"") + u'"'};
            for (const QString &cell : cells)
                addLine(text, cell);
        }
    }
    for (const LineBlock *const sheet : sheets)
        write(text, *sheet, form, attributesOf, sizeClass);
}

void read(TextItems &text, Cells form, LineBlock &block, int level)
{
    const QString header = text.line();
    const int lines = TextItems::countIn(header.section(u',', 0, 0));
    if (lines == 0)
        return;
    const bool lacksWidth = form == Cells::Lines && !header.contains(u',');
    const int columns = lacksWidth ? DataColumn::count(0) : TextItems::countIn(header.section(u',', 1)) + 1;
    block.parts = (columns - DataColumn::count(0)) / 4;
    if (block.parts < 0 || columns != DataColumn::count(block.parts) || level > LineBlock::mostLevels)
        fail(Err::BadRecord);

    while (block.count() < lines) {
        LineBlock::Line &line = block.lines.emplace_back();
        for (const Side side : bothSides)
            readSide(text, form, columns, line, side);
    }
    for (LineBlock::Line &line : block.lines)
        if (line.below)
            read(text, form, *line.below, level + 1);
}

LineBlock readOldLines(TextItems &text, int count)
{
    LineBlock block;
    const auto figure = [&] { return basQuillon::ToCurrency(text.item()); };
    while (block.count() < count) {
        auto &[estimate, cost] = block.lines.emplace_back().side;
        for (QString *const cell : {&estimate.name, &estimate.form, &estimate.unit})
            *cell = text.line();
        estimate.peace = figure();
        estimate.price = figure();
        if (!text.file.atEnd()) { // The last line may lack its costs.
            cost.peace = figure();
            cost.price = figure();
        }
        text.expectLineStart();
    }
    return block;
}

void addLine(QByteArray &text, const QString &line)
{
    text += SheetText::clean(line) + "\r\n";
}

QString printed(Money number)
{
    return (number < 0 ? "" : " ") + generalText(number) + u' ';
}

}
