#include "attribute_text.h"
#include "clsEstimate.h"

#include "shell/text/number_format.h"

#include <algorithm>
#include <cmath>

static const QString nothing;

Value clsEstData::asStored(const QString &text)
{
    if (text.isEmpty())
        return Money();
    const auto money = toMoney(text);
    return money ? Value(*money) : Value(text);
}

Value clsEstData::asKept(DataColumn column, const Value &value) const
{
    constexpr double largest = 0x1p62 / Money::scale; // A larger one would be taken for damage.
    const bool isFigure = column.kind == DataColumn::Quantity || column.kind == DataColumn::Price;
    if (!isOldDetail() || !isFigure || value.isText() || value.isEmpty())
        return value;
    const double single = float(value.money().number());
    return std::abs(single) < largest ? Money(single) : Money();
}

const clsEstData *clsEstData::above(int level) const
{
    const clsEstData *sheet = this;
    while (sheet && sheet->own.level > level) {
        const clsEstData *mother = father && sheet->Mother >= 0 ? &father->estm(sheet->Mother) : nullptr;
        sheet = mother && mother->own.level < sheet->own.level ? mother : nullptr;
    }
    return sheet && sheet->own.level == level ? sheet : nullptr;
}

// Cells

Value clsEstData::Data(int line, DataColumn column, Side side) const
{
    if (!has(line) || column.part < 0)
        return {};
    if (column.kind == DataColumn::Attributes)
        return Style(line, side);
    if (column.kind == DataColumn::Unit)
        return Unit(line, side);
    const SideCells &cells = at(line, side);
    if (column.part > int(cells.parts.size())) { // Nothing was entered there.
        if (column.part > Bnum)
            return {};
        return column.kind == DataColumn::Note ? Value(nothing) : Value(Money());
    }
    return cells.cell(column);
}

void clsEstData::setData(int line, DataColumn column, Side side, const QString &text)
{
    if (line < 1 || column.part < 0)
        return;
    numEnd(std::max(numEnd(), line));
    SideCells &cells = at(line, side);
    PartCells *const ofPart = column.part ? &part(line, side, column.part) : nullptr;
    switch (column.kind) {
    case DataColumn::Name: cells.name = text; return;
    case DataColumn::Specification: cells.form = text; return;
    case DataColumn::Unit: unCalc ? takeUnit(line, side, text) : storeUnit(line, side, text); return;
    case DataColumn::Quantity: (ofPart ? ofPart->peace : cells.peace) = asStored(text); return;
    case DataColumn::Price: (ofPart ? ofPart->price : cells.price) = asStored(text); return;
    case DataColumn::Amount:
        setAmount(ofPart ? ofPart->amount : cells.amount, side, column.part, toMoney(text).value_or(Money()));
        return;
    case DataColumn::Note: (ofPart ? ofPart->note : cells.note) = text; return;
    case DataColumn::Attributes:
        if (unCalc)
            AttributeText::read(text, side, at(line).below);
        else
            storeAttributes(line, side, text, Store::Raw);
        return;
    }
}

PartCells &clsEstData::part(int line, Side side, int number)
{
    auto &parts = at(line, side).parts;
    if (int(parts.size()) < number)
        parts.resize(size_t(number));
    return parts[size_t(number) - 1];
}

void clsEstData::setAmount(Money &amount, Side side, int part, Money value)
{
    runningSum(part, side).replace(std::exchange(amount, value), value);
}

RunningSum &clsEstData::runningSum(int part, Side side)
{
    if (int(sums[side].size()) <= part)
        sums[side].resize(size_t(part) + 1);
    return sums[side][size_t(part)];
}

Money clsEstData::sumOf(int part, Side side) const
{
    return size_t(part) < sums[side].size() ? sums[side][size_t(part)].value() : Money();
}

void clsEstData::Note(int line, Side side, const QString &text)
{
    const DataColumn column = ofCurrentPart(DataColumn::Note);
    // On the cost side it also has the line's marks, which no new text takes away.
    Data(line, column, side, side == Side::Cost ? withoutMarks(text) + marksIn(Note(line, side)) : text);
}

// Lines

static bool isZero(const Value &value)
{
    return value == Value(Money()) || value.isEmpty() || (value.isText() && value.text().isEmpty());
}

static bool isBlank(const PartCells &part)
{
    return isZero(part.peace) && isZero(part.price) && !part.amount && part.note.isEmpty();
}

static bool hasNoText(const SideCells &cells)
{
    return cells.name.isEmpty() && cells.form.isEmpty() && cells.note.isEmpty();
}

bool clsEstData::isBlank(const SideCells &cells)
{
    return hasNoText(cells) && isZero(cells.peace) && isZero(cells.price) && !cells.amount &&
           std::all_of(cells.parts.begin(), cells.parts.end(), [](const PartCells &part) { return ::isBlank(part); });
}

bool clsEstData::isBlank(int line) const
{
    if (isPartHead()) // Its units and quantities are there from the start.
        return hasNoText(at(line, Side::Estimate)) && hasNoText(at(line, Side::Cost));
    return isBlank(at(line, Side::Estimate)) && isBlank(at(line, Side::Cost));
}

bool clsEstData::holdsTextOnly(int line, int part) const
{
    const auto holdsFigure = [&](Side side) {
        return !basQuillon::IsBlankZero(Data(line, {DataColumn::Quantity, part}, side)) ||
               !basQuillon::IsBlankZero(Data(line, {DataColumn::Price, part}, side));
    };
    return Unit(line, Side::Estimate).isEmpty() && std::ranges::none_of(bothSides, holdsFigure);
}

bool clsEstData::isBlank() const
{
    int line = numEnd();
    while (line > 0 && isBlank(line))
        --line;
    return line == 0;
}

void clsEstData::dropBlank(int last)
{
    while (numEnd() > last && !hasSheetBelow(numEnd()) && isBlank(numEnd()))
        numEnd(numEnd() - 1);
}

void clsEstData::numEnd(int last)
{
    last = std::clamp(last, 0, lastLine);
    if (last != numEnd())
        touch(std::min(last, numEnd()), lastLine);
    if (last > numEnd())
        lines.resize(size_t(last) + 1);
    while (last < numEnd()) {
        ClearLine(numEnd());
        lines.pop_back();
    }
}

void clsEstData::MoveLine(int line, int count)
{
    if (line < 1 || line > numEnd() + (count > 0))
        return;
    if (count > 0)
        insLine(line, count);
    else
        DelLine(line, -count);
    moveCounted(line, count);
    dirty = true;
    relink();
    carry();
}

// Formulas stay behind: they would name other lines by now.
void clsEstData::moveCounted(int line, int count)
{
    const auto isFormula = [](const PartCells &part) { return part.peace.isText() || part.price.isText(); };
    for (auto &[of, parts] : std::exchange(countedBefore, {}))
        if (std::ranges::none_of(parts, isFormula))
            countedBefore[{of.line < line ? of.line : of.line + count, of.side, of.way}] = parts;
}

void clsEstData::insLine(int line, int count)
{
    touch(line, lastLine);
    const std::vector<SheetLine> fresh(size_t(std::min(count, lastLine - numEnd()))); // each with its own identity
    lines.insert(lines.begin() + line, fresh.begin(), fresh.end());
}

void clsEstData::DelLine(int line, int count)
{
    const int end = std::min(line + count, numEnd() + 1);
    for (int gone = line; gone < end; ++gone)
        ClearLine(gone);
    touch(line, lastLine);
    lines.erase(lines.begin() + line, lines.begin() + end);
}

void clsEstData::relink()
{
    if (!father || isPartHead())
        return;
    for (int line = 1; line <= numEnd(); ++line)
        if (const int sheet = lines[size_t(line)].son; sheet > 0)
            father->estm(sheet).own.line = line;
}

void clsEstData::ClearLine(int line)
{
    numEnd(std::max(numEnd(), line));
    for (const Side side : bothSides) {
        SideCells &cells = at(line, side);
        setAmount(cells.amount, side, 0, Money());
        for (size_t part = 0; part < cells.parts.size(); ++part)
            setAmount(cells.parts[part].amount, side, int(part) + 1, Money());
    }
    at(line) = SheetLine();
    std::erase_if(countedBefore, [=](const auto &each) { return each.first.line == line; });
}

void clsEstData::ClearEstData()
{
    touch(0, lastLine);
    lines = std::vector<SheetLine>(2);
    sums = {};
    dirty = false;
}

void clsEstData::ReNumber()
{
    int number = 0;
    for (SheetLine &line : lines)
        line.sNum = line.son > 0 || line.below.block > 0 ? ++number : 0;
}

void clsEstData::exchange(int line, SheetLine &kept)
{
    numEnd(std::max(numEnd(), line));
    for (const Side side : bothSides) {
        SideCells &cells = at(line, side), &others = kept.side[side];
        std::swap(cells, others);
        runningSum(0, side).replace(others.amount, cells.amount);
        for (int part = 1; const PartCells &come : cells.parts)
            runningSum(part++, side).replace(Money(), come.amount);
        for (int part = 1; const PartCells &gone : others.parts)
            runningSum(part++, side).replace(gone.amount, Money());
    }
    dirty = true;
}

void clsEstData::restore(int line, const SheetLine &cells)
{
    SheetLine copy = cells;
    exchange(line, copy);
    at(line).son = cells.son;
    at(line).eon = cells.eon;
    at(line).below = cells.below;
}

void clsEstData::forgetBelow(int line)
{
    if (!has(line))
        return;
    const bool isHead = isPartHead(); // The lines of a part head share one sheet.
    for (int each = isHead ? 1 : line; each <= (isHead ? numEnd() : line); ++each) {
        dirty = dirty || at(each).below.block > 0; // An empty sheet that was never stored is no change.
        at(each).son = -1;
        at(each).below = {};
    }
}

void clsEstData::son(int line, int sheet)
{
    if (line < 1)
        return;
    numEnd(std::max(numEnd(), line));
    const bool isHead = isPartHead(); // Its lines share one sheet.
    for (int each = isHead ? 1 : line; each <= (isHead ? numEnd() : line); ++each)
        at(each).son = sheet;
}

// The path

void clsEstData::mLebel(int level)
{
    own.level = level;
    if (Bnum > 0 && Btop >= level) {
        BuiIns(1, -Bnum);
        Bnum = Btop = current = 0;
    }
}

int clsEstData::hNumOf(int level, int part) const
{
    if (isBelowPartHead() && level == Btop + 1)
        return part;
    const clsEstData *sheet = above(level);
    return sheet ? sheet->own.line : 0;
}

void clsEstData::hNum(int level, int line)
{
    if (isBelowPartHead() && level == Btop + 1)
        current = line;
    else if (level == own.level)
        own.line = line;
}

QString clsEstData::Position() const
{
    QStringList numbers;
    for (int level = 0; level <= own.level; ++level)
        numbers += QString::number(hNum(level));
    return numbers.join(u',');
}

QString clsEstData::hTitle(int level, Side side, int part) const
{
    if (level == 0)
        return "内訳書";
    const clsEstData *sheet = above(level - 1);
    return sheet ? sheet->Name(hNumOf(level, part), side) : nothing;
}

QString clsEstData::hTanni(int level) const
{
    const clsEstData *sheet = level > 0 ? above(level - 1) : nullptr;
    return sheet ? sheet->fUnit(hNum(level), Side::Estimate) : nothing;
}

Money clsEstData::midle(int level, int index, Side side) const
{
    const clsEstData *sheet = above(level);
    if (!sheet || index < 0)
        return {};
    const int part = sheet->Bnum > 0 ? index / 3 + 1 : 0;
    const Money price = part || index < 3 ? sheet->sumOf(part, side) : Money();
    if (index % 3 == 1)
        return price;
    Money quantity = 1;
    if (const clsEstData *mother = level > 0 ? above(level - 1) : nullptr; mother && !mother->isPartHead()) {
        const OnError skip{Answer::Next};
        quantity = mother->eData(hNum(level), {DataColumn::Quantity, mother->Bnum > 0 ? part : 0}, side).money();
    }
    const OnError skip{Answer::Next};
    return index % 3 == 0 ? quantity : quantity * price;
}

const SheetAttributes &clsEstData::saidOf(int level) const
{
    static const SheetAttributes nothingSaid;
    const clsEstData *sheet = above(level);
    return sheet ? sheet->own : nothingSaid;
}

void clsEstData::hPriod(int level, Side side, const QString &code)
{
    if (auto *sheet = above(level))
        sheet->own.decimals[side] = code;
}

void clsEstData::hUnitCls(int level)
{
    if (auto *sheet = above(level))
        sheet->takeAttributes({});
}

static int decimalPlaces(const QString &code, int place)
{
    if (place < 1 || place > code.size() || code[place - 1] == u'/')
        return -1;
    return std::max(code[place - 1].digitValue(), 0);
}

bool clsEstData::ColFix() const
{
    return father && father->flags.ColFix;
}

int clsEstData::hFigure(int position, Side side) const
{
    return decimalPlaces(ColFix() ? father->layout.fixed.decimals[side] : own.decimals[side],
                         position < 4 ? position : position - 3);
}

bool clsEstData::countsWholeYen(Side side) const
{
    return decimalPlaces(own.decimals[side], 3) == 0;
}

void clsEstData::hFigure(int position, Side side, int places)
{
    const int place = position < 4 ? position : position - 3;
    if (place < 1 || place > 3)
        return;
    QString &code = own.decimals[side];
    if (code.isEmpty())
        code = "//0";
    code = code.leftJustified(3, u'/');
    code[place - 1] = places < 0 ? u'/' : QString::number(places)[0];
}

QString clsEstData::bttl(int part) const
{
    const clsEstData *head = Bnum > 0 ? above(Btop) : nullptr;
    return head ? head->Name(part, Side::Estimate) : nothing;
}

QStringList clsEstData::partNames() const
{
    QStringList names;
    for (int part = 1; part <= Bnum; ++part)
        names += bttl(part);
    return names;
}

void clsEstData::colW(int column, int width)
{
    if (column < 0)
        return;
    widths.resize(std::max(widths.size(), size_t(column) + 1));
    widths[size_t(column)] = width;
}

void clsEstData::NonUse(int value)
{
    unused = value;
    if (value < 0) {
        Mother = -1;
        dirty = false;
    }
}
