// What follows when a cell is changed: units that stand for others, quantities of lump-sum lines, amounts and totals.
#include "clsEstimate.h"
#include "formula.h"

#include <algorithm>
#include <cmath>
#include <QScopedValueRollback>

static constexpr double mostMoney = 0x1p63 / Money::scale;

const DocumentFlags &clsEstData::flags() const
{
    static const DocumentFlags usual;
    return father ? father->flags : usual;
}

bool clsEstData::isLump(const QString &unit) const
{
    return flags().words().isLumpSum(unit);
}

QString clsEstData::unitAbove(int line, Side side) const
{
    return side == Side::Cost ? fUnit(line, Side::Estimate) : fUnit(line - 1, Side::Estimate);
}

QString clsEstData::Unit(int line, Side side) const
{
    if (!has(line))
        return {};
    const SideCells &cells = at(line, side);
    const bool isMark = cells.repeats && cells.unit == unitAbove(line, side) && flags().IsSameUnit();
    return isMark ? flags().SameUnit : cells.unit;
}

// Old files have blanks beside their units.
QString clsEstData::unitMeantBy(const QString &text, int line, Side side) const
{
    if (!flags().words().isDitto(text.trimmed()))
        return text.trimmed().remove(u' ');
    return isOldBreakdown() ? oldItemUnit : unitAbove(line, side);
}

// A cost unit that is like the estimate's repeats it, however it was typed, and follows it.
void clsEstData::takeUnit(int line, Side side, const QString &text)
{
    auto &[estimate, cost] = at(line).side;
    at(line, side).unit = unitMeantBy(text, line, side);
    at(line, side).repeats = isOldBreakdown() || flags().words().isDitto(text.trimmed());
    if (side == Side::Estimate && cost.repeats)
        cost.unit = estimate.unit;
    cost.repeats = cost.unit == estimate.unit && (cost.repeats || !cost.unit.isEmpty());
}

// An empty unit of the cost side means that of the estimate side, as the recalculation will write it.
QString clsEstData::countedUnit(int line, Side side) const
{
    const QString own = fUnit(line, side);
    return own.isEmpty() ? fUnit(line, Side::Estimate) : own;
}

// On sheets with parts a lump-sum line has a price for each part, a percentage a price for each part and one quantity,
// any other line a quantity for each part and one price. Below a line that counts in units of its own all are alike.
bool clsEstData::allAlike() const
{
    return Bnum > 0 && !flags().SetUnit.isEmpty() && !isLump(hTanni(own.level));
}

bool clsEstData::isCommon(int line, Side side, DataColumn::Kind kind) const
{
    const bool percent = isPercentage(line, side);
    return allAlike() || (kind == DataColumn::Price ? !percent && !isLumpSum(line, side) : percent);
}

std::vector<DataColumn> clsEstData::valueColumns(int line, Side side, DataColumn::Kind kind) const
{
    if (Bnum < 1)
        return {kind};
    std::vector<DataColumn> columns;
    for (int part = 1; part <= (isCommon(line, side, kind) ? 1 : Bnum); ++part)
        columns.emplace_back(kind, part);
    return columns;
}

QString clsEstData::SetSameUnit(int line, Side side) const
{
    const DocumentFlags &f = flags();
    const QString own = fUnit(line, Side::Estimate), above = fUnit(line - 1, Side::Estimate);
    if (side == Side::Estimate && isPercentage(line - 1, side)) // The new line would count a hundredth.
        return f.SetUnit;
    if (f.IsSameUnit()) {
        const bool something = (side == Side::Cost && !own.isEmpty()) || !above.isEmpty();
        return (line != 1 || side == Side::Cost) && something ? f.SameUnit : f.SetUnit;
    }
    if (side == Side::Cost)
        return own;
    return line == 1 || above.isEmpty() ? f.SetUnit : above;
}

void clsEstData::completeUnit(int line, Side side)
{
    if (Unit(line, side).isEmpty())
        Unit(line, side, SetSameUnit(line, side));
}

// Cells

Value clsEstData::eData(int line, DataColumn column, Side side) const
{
    return Formula(*this).value(line, column, side);
}

void clsEstData::Data(int line, DataColumn column, Side side, const Value &value)
{
    if (missing || line < 1 || line > lastLine || column.part < 0)
        return;
    if (line > numEnd() && father) {
        if (line > numEnd() + father->rack.room(id))
            return;
        if (isPartHead() && father->rack.insert(id, numEnd() + 1, line - numEnd()) != LineRack::Done)
            return; // It would be one more part in all sheets below, and there is no room for it.
    }
    numEnd(std::max(numEnd(), line));
    dirty = true;
    switch (column.kind) {
    case DataColumn::Name:
        at(line, side).name = value.text();
        if (father && (hasSheetBelow(line) || isPartHead() || isOldBreakdown()))
            father->tree.TreeCap(id, line);
        return;
    case DataColumn::Specification: at(line, side).form = value.text(); return;
    case DataColumn::Unit: storeUnit(line, side, value.text()); return;
    case DataColumn::Quantity:
    case DataColumn::Price: storeNumber(line, column, side, value); return;
    case DataColumn::Amount: // An amount without a price becomes the price.
        if (column.part == 0 && at(line, side).price == Value(Money()))
            storeNumber(line, DataColumn::Price, side, value);
        return;
    case DataColumn::Note:
        (column.part ? part(line, side, column.part).note : at(line, side).note) = value.text();
        return;
    case DataColumn::Attributes: storeAttributes(line, side, value.text(), Store::Editing); return;
    }
}

void clsEstData::storeUnit(int line, Side side, const QString &text)
{
    const BySide<QString> before{countedUnit(line, Side::Estimate), countedUnit(line, Side::Cost)};
    const QString old = fUnit(line, side), meant = unitMeantBy(text, line, side);
    if (father && isBelowPartHead() && hasSheetBelow(line) && meant != old && !old.isEmpty() &&
        (isLump(old) || isLump(meant))) {
        father->messages->tell("部位別下位項で自身が下位項を持つ行の単位は「式」とそれ以外の単位で変更はできません",
                               "単位", Messages::Critical);
        return;
    }
    takeUnit(line, side, text);
    if (father && side == Side::Estimate && line < numEnd() && lines[size_t(line) + 1].side.estimate.repeats)
        father->panels->lineChanged(id, line + 1); // It goes on meaning the same unit.
    for (const Side each : bothSides)
        if (countedUnit(line, each) != before[each])
            unitChanged(line, each, before[each]);
}

clsEstData::Counting clsEstData::countingBy(const QString &unit) const
{
    return isLump(unit) ? Counting::Once : UnitWords::isPercent(unit) ? Counting::InPercent : Counting::EachPiece;
}

void clsEstData::unitChanged(int line, Side side, const QString &before)
{
    SideCells &cells = at(line, side);
    const Counting from = countingBy(before), to = countingBy(countedUnit(line, side));
    if (Bnum < 1 && to == Counting::EachPiece && from != Counting::InPercent)
        return; // Only the unit's name has changed, and no amount.
    if (Bnum > 0 && from != to && !allAlike())
        changeCounting(line, side, from, to);
    if (to == Counting::Once) {
        cells.peace = Money(1);
    }
    else if (Bnum > 0) { // All parts take what the current one has.
        const PartCells shown = part(line, side, std::max(Bpos(), 1));
        if (to == Counting::InPercent)
            cells.peace = shown.peace;
        else
            for (int each = 1; each <= Bnum; ++each)
                part(line, side, each).price = shown.price;
    }
    recalculate(line, side);
}

// The unit is typed in one part. The others get back what they had with such a unit, and no amount if they had none.
void clsEstData::changeCounting(int line, Side side, Counting from, Counting to)
{
    std::vector<PartCells> &parts = at(line, side).parts;
    parts.resize(size_t(Bnum));
    countedBefore[{line, side, from}] = parts;
    const auto before = countedBefore.extract({line, side, to});
    const bool isPriced = isPricedBelow(line);
    for (size_t each = 0; each < parts.size(); ++each) {
        PartCells &part = parts[each];
        if (before) {
            part.peace = before.mapped()[each].peace;
            part.price = isPriced ? part.price : before.mapped()[each].price;
        }
        else if (!part.amount && int(each) + 1 != std::max(Bpos(), 1)) {
            if (to == Counting::EachPiece)
                part.peace = Money();
            else if (from == Counting::EachPiece && !isPriced)
                part.price = Money();
        }
    }
}

// A number keeps four decimals; what is typed beyond them is cut, not rounded.
static QString cutOff(const QString &number)
{
    const qsizetype point = number.indexOf(u'.');
    const bool isPlain = isNumeric(number) && !number.contains(u'e', Qt::CaseInsensitive);
    return point >= 0 && isPlain ? number.left(point + 5) : number;
}

void clsEstData::storeNumber(int line, DataColumn column, Side side, const Value &value)
{
    const Value number = asKept(column, asStored(cutOff(value.text())));
    SideCells &cells = at(line, side);
    const bool isPrice = column.kind == DataColumn::Price;
    if (Bnum < 1) {
        (isPrice ? cells.price : cells.peace) = number;
        recalculate(line, side);
        return;
    }
    const bool common = isCommon(line, side, column.kind);
    if (!isPrice && isPercentage(line, side))
        cells.peace = number;
    if (column.part == 0 && !common)
        return; // the sum of the parts
    const auto figure = isPrice ? &PartCells::price : &PartCells::peace;
    const bool isGiven = !isPrice && isLumpSum(line, side);
    for (auto &[counted, parts] : countedBefore) // Here it is meant with any unit.
        for (int each = 1; each <= Bnum && !isGiven && counted.line == line && counted.side == side; ++each)
            if (column.part == 0 || each == column.part)
                parts[size_t(each) - 1].*figure = number;
    for (int each = 1; each <= Bnum; ++each)
        if (common || each == column.part) {
            PartCells &typed = part(line, side, each);
            typed.*figure = number;
            setAmount(typed.amount, side, each, Money()); // Nothing of the old amount is to be kept.
        }
    recalculate(line, side);
}

// Amounts

bool clsEstData::calculate(int line, Side side, const QString &unit, Formula &values)
{
    bool overflow = false, changed = false;
    const OnError skip{[&](int) {
        overflow = true;
        return Answer::Next;
    }};
    const bool lump = isLump(unit), percent = UnitWords::isPercent(unit), yen = countsWholeYen(side);
    const auto whole = [&](Money money) { return yen ? floor(money) : money; };
    const auto product = [&](Money quantity, Money price) {
        overflow = false;
        const Money result = quantity * price;
        return overflow ? Money() : percent ? result / 100 : result;
    };
    const auto set = [&](Value &cell, Money value) {
        if (cell == Value(value))
            return;
        cell = value;
        changed = true;
    };
    const auto setSum = [&](Money &amount, int part, Money value) {
        changed = changed || amount != value;
        setAmount(amount, side, part, value);
    };
    SideCells &cells = at(line, side);
    if (Bnum < 1) {
        setSum(cells.amount, 0,
               whole(product(values.figure(line, DataColumn::Quantity, side),
                             values.figure(line, DataColumn::Price, side))));
        return changed;
    }

    if (cells.parts.empty() && !lump && cells.peace == Value(Money()) && cells.price == Value(Money()))
        return false; // A blank line takes no room for its parts.
    Money quantity, prices, amount;
    cells.parts.resize(size_t(Bnum));
    for (int each = 1; each <= Bnum; ++each) {
        PartCells &part = cells.parts[size_t(each) - 1];
        if (lump)
            set(part.peace, 1);
        else if (percent && part.peace != cells.peace) {
            part.peace = cells.peace;
            changed = true;
        }
        const Money count = values.figure(line, {DataColumn::Quantity, each}, side);
        const Money price = values.figure(line, {DataColumn::Price, each}, side);
        const Money worth = product(count, price);
        setSum(part.amount, each, whole(worth));
        quantity += count;
        prices += price;
        amount += percent ? worth : part.amount;
    }
    if (!lump && !percent) {
        set(cells.peace, quantity);
        prices = values.figure(line, {DataColumn::Price, 1}, side);
        amount = product(quantity, prices);
    }
    set(cells.price, lump ? amount : prices);
    setSum(cells.amount, 0, whole(amount));
    if (lump)
        set(cells.peace, 1);
    return changed;
}

void clsEstData::recalculate(int line, Side side)
{
    Formula values(*this);
    calculate(line, side, countedUnit(line, side), values);
    carry();
    tellIfTooLarge(line, line, side);
}

bool clsEstData::isTooLarge(int line, Side side) const
{
    Formula values(*this);
    for (int part = 0; part <= Bnum; ++part) {
        const double amount = values.figure(line, {DataColumn::Quantity, part}, side).number() *
                              values.figure(line, {DataColumn::Price, part}, side).number();
        if (std::abs(amount) > mostMoney)
            return true;
    }
    return false;
}

bool clsEstData::hasTooLargeSum(Side side) const
{
    if (std::ranges::any_of(sums[side], &RunningSum::isTooLarge))
        return true;
    if (!father || own.cut)
        return false;
    constexpr double withTax = 1.25; // The cover shows the document's own sum with its tax.
    if (Mother < 0)
        return std::abs(sumOf(0, side).number()) * withTax > mostMoney;
    const clsEstData &mother = father->estm(Mother);
    return mother.isTooLarge(mother.isPartHead() ? 1 : own.line, side) || mother.hasTooLargeSum(side);
}

// What is too large for money counts as 0.
void clsEstData::tellIfTooLarge(int first, int last, Side side) const
{
    if (!father || unCalc)
        return;
    const QScopedValueRollback quiet(father->flags.EndlessNomsg, true); // A circle was told when it was calculated.
    bool isFound = hasTooLargeSum(side);
    for (int line = first; line <= last && !isFound; ++line)
        isFound = isTooLarge(line, side);
    if (isFound)
        father->messages->tell("オーバーフローしました", "Quillon", Messages::Critical);
}

void clsEstData::carry()
{
    if (father && !unCalc)
        father->carry(*this);
}

bool clsEstData::takeSum(const clsEstData &below)
{
    const bool isHead = isPartHead();
    const int first = isHead ? 1 : below.own.line, last = isHead ? std::min(numEnd(), below.Bnum) : first;
    if (!has(first))
        return false;
    std::vector<std::pair<int, Side>> changed; // the other side keeps its amount as it was checked
    for (int line = first; line <= last; ++line)
        for (const Side side : bothSides) {
            bool differs = false;
            const auto take = [&](Value &price, int part) {
                const Money total = below.sumOf(part, side);
                differs = differs || price != Value(total);
                price = total;
            };
            if (isHead)
                take(at(line, side).price, line);
            else if (Bnum < 1)
                take(at(line, side).price, 0);
            else
                for (int each = 1; each <= Bnum; ++each)
                    take(part(line, side, each).price, each);
            if (differs)
                changed.emplace_back(line, side);
        }
    if (changed.empty())
        return false;
    dirty = true;
    Formula values(*this);
    for (const auto &[line, side] : changed)
        calculate(line, side, countedUnit(line, side), values);
    return true;
}

Money clsEstData::sumAbove(int line, int level, Side side, int part) const
{
    const OnError skip{Answer::Next};
    Money sum;
    for (int above = line - 1; above > 0 && kind(above).sumLevel < level; --above)
        if (UnCalcLine(above) < level)
            sum += Data(above, {DataColumn::Amount, part}, side).money();
    return sum;
}

void clsEstData::fill(int first, std::vector<BySide<SideCells>> cells, const std::function<void()> &nameLines)
{
    int line = first;
    for (BySide<SideCells> &sides : cells) {
        for (const Side side : bothSides) {
            sides[side].peace = asKept(DataColumn::Quantity, sides[side].peace);
            sides[side].price = asKept(DataColumn::Price, sides[side].price);
        }
        // An old file has one unit for both sides.
        const BySide<QString> units{sides.estimate.unit, isOldDetail() ? "〃" : sides.cost.unit};
        SheetLine filled{.side = std::move(sides)};
        exchange(line, filled);
        for (const Side side : bothSides) {
            takeUnit(line, side, units[side]);
            if (isLumpSum(line, side))
                at(line, side).peace = Money(1);
        }
        ++line;
    }
    if (nameLines)
        nameLines();
    calculateLines(first, line - 1);
    carry();
    for (const Side side : bothSides)
        tellIfTooLarge(first, line - 1, side);
}

void clsEstData::calculateLines(int first, int last)
{
    Formula values(*this);
    for (int line = first; line <= last; ++line)
        for (const Side side : bothSides)
            calculate(line, side, countedUnit(line, side), values);
}

// Parts

template<class List> static auto place(List &list, int index)
{
    return list.begin() + std::min(index, int(list.size()));
}

void clsEstData::BuiIns(int position, int count)
{
    const bool alike = allAlike();
    for (int line = 1; line <= numEnd(); ++line)
        for (const Side side : bothSides) {
            auto &parts = at(line, side).parts;
            const bool isZero = at(line, side).peace == Value(Money()) && at(line, side).price == Value(Money());
            if (parts.empty() && (Bnum > 0 || isZero))
                continue; // A blank line has taken no room for its parts.
            parts.resize(size_t(Bnum));
            if (count < 0) {
                for (int gone = position; gone < std::min(position - count, Bnum + 1); ++gone)
                    setAmount(parts[size_t(gone) - 1].amount, side, gone, Money());
                parts.erase(place(parts, position - 1), place(parts, position - 1 - count));
                continue;
            }
            PartCells fresh; // A new part begins with what all parts have in common.
            const bool hasOnePrice = Bnum > 0 && isCommon(line, side, DataColumn::Price); // It may be a formula.
            fresh.price = hasOnePrice ? parts[0].price : at(line, side).price;
            if (alike)
                fresh.peace = parts[0].peace;
            else if (const QString unit = countedUnit(line, side); isLump(unit) || UnitWords::isPercent(unit))
                fresh.price = Money();
            parts.insert(place(parts, position - 1), size_t(count), fresh);
        }
    for (const Side side : bothSides) {
        auto &sum = sums[side];
        sum.resize(size_t(Bnum) + 1);
        if (count < 0)
            sum.erase(place(sum, position), place(sum, position - count));
        else
            sum.insert(place(sum, position), size_t(count), RunningSum());
    }
    Bnum = std::max(Bnum + count, 0);
    countedBefore.clear();
    dirty = true;
    calculateAll();
}

// What all parts have in common by now stays so.
void clsEstData::restoreParts(int line, Side side, int position, const std::vector<PartCells> &kept)
{
    const bool ownQuantity = !isCommon(line, side, DataColumn::Quantity);
    const bool ownPrice = !isCommon(line, side, DataColumn::Price);
    for (int number = position; const PartCells &was : kept) {
        PartCells &cells = part(line, side, number++);
        cells.peace = ownQuantity ? was.peace : cells.peace;
        cells.price = ownPrice ? was.price : cells.price;
        cells.note = was.note;
    }
}
