#include "sheet_text.h"

#include "block_file.h"
#include "document/data/attribute_text.h"
#include "document/data/clsEstimate.h"
#include "platform/values/sjis.h"
#include "shell/text/old_data.h"

#include <algorithm>

namespace {

// Cells end at TAB, the last one of a line at CR; a line that begins with CR ends the sheet. Zeros are what is left of
// the last block, of texts that some programs filled up, or of bytes that got lost.
class Cells {
public:
    explicit Cells(QByteArrayView sheet) : text(sheet)
    {
        while (text.endsWith('\0'))
            text.chop(1);
    }

    bool atEnd() const { return text.isEmpty() || text.front() == '\r'; }
    bool isDamaged() const { return isBroken || text.isEmpty(); }
    bool lineEnded = false;

    QByteArrayView next()
    {
        qsizetype length = 0;
        while (length < text.size() && text[length] != '\t' && text[length] != '\r') {
            isBroken = isBroken || isStray(text[length]);
            length++;
        }
        auto cell = text.first(length);
        if (const qsizetype gap = cell.indexOf('\0'); gap >= 0) {
            isBroken = isBroken || !isFilledUp(cell, gap);
            cell.truncate(gap);
        }
        lineEnded = length >= text.size() || text[length] == '\r';
        text = text.sliced(qMin(length + 1, text.size()));
        count++;
        if (lineEnded)
            isBroken = isBroken || std::exchange(count, 0) % cellsOfPart != 0;
        return cell;
    }

private:
    static bool isStray(char byte) // No text that was typed or pasted has these.
    {
        return (byte > 0 && byte < '\t') || (byte > '\r' && byte < ' ');
    }

    static bool isFilledUp(QByteArrayView cell, qsizetype gap)
    {
        constexpr qsizetype longestField = 60;
        const bool isNumber = gap > 0 && cell[gap - 1] >= '-' && cell[gap - 1] <= '9';
        return !isNumber && cell.size() <= longestField &&
               std::ranges::all_of(cell.sliced(gap), [](char byte) { return byte == 0; });
    }

    // Both sides have eight cells, and some more for each part.
    static constexpr int cellsOfPart = DataColumn::count(1) - DataColumn::count(0);

    QByteArrayView text;
    int count = 0;
    bool isBroken = false;
};

void append(QByteArray &text, const QString &cell)
{
    if (!cell.isEmpty())
        text += SheetText::clean(cell);
    text += '\t';
}

// A cell is a text when no amount of money can hold it, even if it reads as a number.
void append(QByteArray &text, const Value &number)
{
    append(text, number.isText() || number.isEmpty() ? number.text() : generalText(number.money()));
}

void append(QByteArray &text, const SideCells &cells, const QString &unit, const QString &attributes, size_t parts)
{
    append(text, cells.name);
    append(text, cells.form);
    append(text, unit);
    append(text, cells.peace);
    append(text, cells.price);
    append(text, generalText(cells.amount));
    append(text, cells.note);
    append(text, attributes);
    for (size_t i = 0; i < parts; i++) {
        const PartCells part = i < cells.parts.size() ? cells.parts[i] : PartCells();
        append(text, part.peace);
        append(text, part.price);
        append(text, generalText(part.amount));
        append(text, part.note);
    }
}

}

QByteArray SheetText::clean(const QString &cell)
{
    QByteArray bytes = Sjis::encode(cell);
    for (char &byte : bytes)
        if (byte == '\t' || byte == '\r' || byte == '\n' || byte == 0)
            byte = ' ';
    return bytes;
}

int SheetText::filledLines(const clsEstData &sheet)
{
    int line = sheet.numEnd();
    if (sheet.isPartHead())
        return line;
    while (line > 0 && !sheet.hasSheetBelow(line) && sheet.isBlank(line))
        line--;
    return line;
}

QByteArray SheetText::write(const clsEstData &sheet, int lines)
{
    const size_t parts = size_t(sheet.Bnum);
    QByteArray text;
    for (int line = 1; line <= lines; line++) {
        const SheetLine &it = sheet.line(line);
        const SheetAttributes &below = sheet.line(sheet.isPartHead() ? 1 : line).below;
        const auto attributes = [&](Side side) {
            return below.block > 0 ? AttributeText::write(below, side, sheet.estEX()) : QString();
        };
        const auto unit = [&](Side side) { // Whatever mark the document has by then, this one is always understood.
            const QString meant = sheet.fUnit(line, side);
            return sheet.Unit(line, side) == meant ? meant : UnitWords().ditto;
        };
        append(text, it.side.estimate, unit(Side::Estimate), attributes(Side::Estimate), parts);
        const qsizetype estimate = text.size();
        append(text, it.side.cost, unit(Side::Cost), attributes(Side::Cost), parts);
        if (text.size() - estimate == DataColumn::count(sheet.Bnum)) // nothing but delimiters
            text.truncate(estimate);
        text.back() = '\r';
    }
    return text + "\r\r";
}

// What the rest of the program relies on, whatever older versions stored.
static void settle(clsEstData &sheet, int line, Side side)
{
    if (!sheet.father->flags.words().isLumpSum(sheet.fUnit(line, side)))
        return;
    for (int part = 0; part <= sheet.Bnum; part++)
        sheet.raw().setData(line, {DataColumn::Quantity, part}, side, "1");
}

bool SheetText::read(clsEstData &sheet, QByteArrayView text)
{
    const int columns = DataColumn::count(sheet.Bnum);
    SheetAttributes shared;
    Cells cells(text);
    for (int line = 1; !cells.atEnd(); line++) {
        sheet.raw().numEnd(line);
        if (sheet.numEnd() < line)
            return false; // A sheet cannot have so many lines.
        cells.lineEnded = false;
        for (const Side side : bothSides) {
            if (cells.lineEnded)
                break;
            for (int column = 0; column < columns && !cells.lineEnded; column++) {
                if (const auto cell = cells.next(); !cell.isEmpty()) // In a new line all cells are empty.
                    sheet.raw().setData(line, DataColumn::ofNumber(column), side, basQuillon::nvCnv(cell));
            }
            settle(sheet, line, side);
        }
        while (!cells.lineEnded)
            cells.next();
        if (sheet.isPartHead())
            shared = shared.block > 0 ? shared : sheet.line(line).below;
        else if (sheet.LSec(line) == 0)
            sheet.raw().forgetBelow(line);
        else if (sheet.Bnum > 0 && sheet.LBui(line) == PartMark::Head)
            sheet.LBui(line, PartMark::Below);
    }
    if (sheet.isPartHead() && sheet.numEnd() > 0) // All its lines lead to one sheet, whichever of them still says so.
        sheet.raw().tellBelow(1, shared.block > 0 ? shared : SheetAttributes());
    return !cells.isDamaged();
}

bool SheetText::isWhole(QByteArrayView text)
{
    Cells cells(text);
    while (!cells.atEnd()) {
        do
            cells.next();
        while (!cells.lineEnded);
    }
    return !cells.isDamaged();
}

bool SheetText::areWhole(const BlockFile &file, QList<int> waiting)
{
    std::vector<bool> followed(size_t(file.entries()));
    while (!waiting.isEmpty()) {
        const int first = waiting.takeLast();
        if (!file.isUsed(first))
            return false;
        if (followed[size_t(first)])
            continue;
        followed[size_t(first)] = true;
        const QByteArray text = file.read(first);
        if (!isWhole(text))
            return false;
        waiting += links(text);
    }
    return true;
}

QList<int> SheetText::links(QByteArrayView text)
{
    QList<int> links;
    for (Cells cells(text); !cells.atEnd();) {
        cells.lineEnded = false;
        for (int column = 0; !cells.lineEnded; column++) {
            const auto cell = cells.next();
            if (DataColumn::ofNumber(column) != DataColumn::Attributes || cell.isEmpty())
                continue;
            SheetAttributes below;
            AttributeText::read(QString::fromLatin1(cell), Side::Estimate, below);
            if (below.block > 0)
                links += below.block;
        }
    }
    return links;
}

QList<int> SheetText::sheets(const BlockFile &file, QList<int> waiting)
{
    QList<int> firsts;
    std::vector<bool> followed(size_t(file.entries()));
    while (!waiting.isEmpty()) {
        const int first = waiting.takeLast();
        if (first <= 0 || first >= file.entries() || followed[size_t(first)])
            continue;
        followed[size_t(first)] = true;
        firsts += first;
        waiting += links(file.read(first));
    }
    return firsts;
}

QList<int> SheetText::sheets(const BlockFile &file)
{
    return sheets(file, links(file.read(0)));
}

bool SheetText::claim(BlockFile &file)
{
    const QList<int> all = sheets(file);
    const bool isSound = !file.isCrossLinked(all);
    if (isSound)
        file.claim(all);
    return isSound;
}

BlockFile SheetText::withoutRemains(BlockFile file)
{
    file.keepOnly(sheets(file));
    return file;
}
