#include "block_text.h"

#include "document/data/attribute_text.h"
#include "document/data/clsEstData.h"
#include "document/file/sheet_text.h"
#include "shell/files/byte_lines.h"
#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"

#include <algorithm>

bool TextLines::hasMore() const
{
    return std::ranges::any_of(rest(), [](char byte) { return quint8(byte) > ' '; });
}

bool TextLines::isAtLineStart() const
{
    const QByteArrayView read = text.first(std::min(place, text.size()));
    return read.isEmpty() || read.endsWith('\n') || read.endsWith('\r');
}

QByteArrayView TextLines::nextBytes()
{
    cutOff = cutOff || atEnd();
    QByteArrayView line;
    if (!failed())
        basQuillon::bLineInput(text, line, place);
    return line;
}

QString TextLines::decoded(QByteArrayView item)
{
    if (item.isEmpty())
        return {};
    const QString it = basQuillon::nvCnv(item);
    terminated = terminated || (!terminator.isEmpty() && it == terminator);
    return it;
}

namespace BlockText {

namespace {

constexpr int mostParts = 255;
constexpr qsizetype longestFigure = 1000; // Nobody types such a formula, and it would be calculated for minutes.
constexpr int escaping = 0;
constexpr int unescaping = 1;

bool isFigure(DataColumn column)
{
    return column.kind >= DataColumn::Quantity && column.kind <= DataColumn::Amount;
}

void addCell(QByteArray &text, const Value &cell, Cells form)
{
    const bool isNumber = !cell.isText();
    const bool isBlank = isNumber ? !cell.money() : cell.text().isEmpty();
    if (form != Cells::Quoted) {
        addLine(text, isBlank ? QString() : isNumber ? printed(cell.money()) : cell.text());
        return;
    }
    text += '"';
    if (!isBlank)
        text += isNumber ? cell.text().toLatin1() : SheetText::clean(basQuillon::EscText(cell.text(), escaping));
    text += "\",";
}

// A part head's lines all lead to the sheet that the first of them holds.
const LineBlock::Line &holder(const LineBlock &block, const LineBlock::Line &line)
{
    return block.attributes.isPartHead() ? block.lines.front() : line;
}

// Takes one cell from the front of the line. There is none when the line has ended.
std::optional<QByteArrayView> takeCell(QByteArrayView &line)
{
    if (line.isNull())
        return {};
    const bool isQuoted = line.startsWith('"');
    const qsizetype close = isQuoted ? line.indexOf('"', 1) : 0;
    if (close < 0)
        return {};
    const qsizetype comma = line.indexOf(',', close);
    const QByteArrayView cell = isQuoted ? line.sliced(1, close - 1) : comma < 0 ? line : line.first(comma);
    line = comma < 0 ? QByteArrayView() : line.sliced(comma + 1);
    return cell;
}

// In the place of attributes an old-style document tells how many lines lie below.
bool isLineCount(const QString &text)
{
    return text.size() <= 3 && isNumeric(text);
}

bool readSide(TextLines &text, Cells form, int parts, LineBlock::Line &line, Side side)
{
    QByteArrayView quoted = form == Cells::Quoted ? text.nextBytes() : QByteArrayView();
    for (int number = 0; number < DataColumn::count(parts) && !text.failed(); ++number) {
        const auto bytes = form == Cells::Quoted ? takeCell(quoted) : text.nextBytes();
        if (!bytes)
            return false;
        if (bytes->isEmpty())
            continue;
        QString cell = text.decoded(*bytes);
        if (form != Cells::Lines && cell.contains(u'\\'))
            cell = basQuillon::EscText(cell, unescaping);
        const DataColumn column = DataColumn::ofNumber(number);
        if (isFigure(column) && cell.size() > longestFigure)
            return false;
        if (column != DataColumn::Attributes) {
            line.setCell(column, side, isFigure(column) ? figure(cell) : cell);
        }
        else if (side == Side::Estimate || line.below) {
            if (!line.below)
                line.below = std::make_unique<LineBlock>();
            if (!isLineCount(cell))
                AttributeText::read(cell, side, line.below->attributes);
        }
    }
    return quoted.isEmpty() && !text.failed();
}

std::optional<LineBlock> readBlock(TextLines &text, Cells form, int level)
{
    const QString header = text.next();
    const bool mayLackWidth = form == Cells::Lines && level == 0 && !header.contains(u',');
    const auto lines = count(header.section(u',', 0, 0));
    const auto lastColumn = mayLackWidth ? DataColumn::count(0) - 1 : count(header.section(u',', 1));
    if (!lines || !lastColumn || level > LineBlock::mostLevels)
        return {};
    LineBlock block;
    if (lines == 0 && lastColumn == 0)
        return block;
    block.parts = (*lastColumn + 1 - DataColumn::count(0)) / 4;
    if (block.parts < 0 || block.parts > mostParts || *lastColumn != DataColumn::count(block.parts) - 1)
        return {};

    while (block.count() < *lines) {
        LineBlock::Line &line = block.lines.emplace_back();
        for (const Side side : bothSides)
            if (!readSide(text, form, block.parts, line, side))
                return {};
    }
    for (LineBlock::Line &line : block.lines) {
        if (!line.below)
            continue;
        auto below = readBlock(text, form, level + 1);
        if (!below)
            return {};
        below->attributes = line.below->attributes;
        *line.below = std::move(*below);
    }
    return block;
}

}

void write(QByteArray &text, const LineBlock &block, Cells form, const AttributesOf &attributesOf)
{
    const int columns = DataColumn::count(block.parts);
    addLine(text, QString("%1,%2").arg(block.count()).arg(columns - 1));
    for (const LineBlock::Line &line : block.lines)
        for (const Side side : bothSides) {
            const LineBlock::Line &above = holder(block, line);
            const QString attributes = above.below ? attributesOf(*above.below, side) : QString();
            for (int number = 0; number < columns; ++number) {
                const DataColumn column = DataColumn::ofNumber(number);
                addCell(text, column == DataColumn::Attributes ? attributes : line.side[side].cell(column), form);
            }
            if (form == Cells::Quoted) {
                text.back() = '\r';
                text += '\n';
            }
        }
    for (const LineBlock::Line &line : block.lines)
        if (const auto &below = holder(block, line).below)
            write(text, *below, form, attributesOf);
}

std::optional<LineBlock> read(TextLines &text, Cells form)
{
    return readBlock(text, form, 0);
}

void addLine(QByteArray &text, const QString &line)
{
    if (!line.isEmpty())
        text += SheetText::clean(line);
    text += "\r\n";
}

QString printed(Money number)
{
    return (number < 0 ? "" : " ") + generalText(number) + u' ';
}

Value figure(const QString &text)
{
    if (const auto number = toMoney(text))
        return *number;
    return text.trimmed().isEmpty() ? Value(Money()) : Value(text);
}

std::optional<int> count(const QString &text)
{
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    return isNumber && number >= 0 && number <= clsEstData::lastLine ? std::optional(number) : std::nullopt;
}

}
