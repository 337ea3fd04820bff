#include "line_block.h"

#include "document/data/clsEstimate.h"
#include "document/data/english.h"
#include "document/data/formula.h"
#include "editor/rules/sub_items.h"
#include "shell/text/number_format.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr std::array typedColumns{DataColumn::Quantity, DataColumn::Price, DataColumn::Note}; // They take formulas.

// Where the figures of a line come from, and behind them those of each of its parts: from the line itself, which is 0,
// or from a part there. Without sources all are as they were.
using Sources = std::vector<int>;
constexpr int nowhere = -1;

// What the line itself gives to a part takes its note along, but for its marks.
SideCells taken(const SideCells &cells, Side side, const Sources &from)
{
    std::vector<PartCells> figures;
    for (const int part : from)
        figures.push_back(part == 0 ? PartCells{cells.peace, cells.price, cells.amount, cells.note}
                          : part > 0 && part <= int(cells.parts.size()) ? cells.parts[size_t(part) - 1]
                                                                        : PartCells());
    const PartCells &own = figures.front();
    const QString marks = side == Side::Cost ? clsEstData::marksIn(cells.note) : QString();
    const bool keepsNote = from.front() == 0 && std::ranges::count(from, 0) == 1;
    return {.name = cells.name,
            .form = cells.form,
            .unit = cells.unit,
            .note = keepsNote            ? cells.note
                    : figures.size() > 1 ? marks
                                         : marks + own.note,
            .peace = own.peace,
            .price = own.price,
            .amount = own.amount,
            .parts = {figures.begin() + 1, figures.end()}};
}

Sources ofPart(int part, Sources from)
{
    if (from.empty())
        return {part};
    std::ranges::replace(from, 0, part);
    return from;
}

// What all parts have in common must stand in those too that have no source.
void spreadCommonFigures(clsEstData &sheet, int line, const Sources &from)
{
    const auto known = std::ranges::find_if(from.begin() + 1, from.end(), [](int part) { return part != nowhere; });
    const int source = int(known - from.begin());
    for (const Side side : bothSides)
        for (const auto kind : {DataColumn::Quantity, DataColumn::Price})
            if (const auto columns = sheet.valueColumns(line, side, kind); columns.size() == 1)
                sheet.Data(line, columns.front(), side, sheet.Data(line, {kind, source}, side));
}

// Old files keep numbers only, and of an item no quantity: it would count once as soon as the document is opened again.
// The line stays worth what it was, whatever its formula would find here.
void fitOldFile(clsEstData &sheet, int line, const LineBlock::Line &source)
{
    const BySide<SideCells> cells = sheet.line(line).side;
    const bool isItem = sheet.isOldBreakdown();
    for (const Side side : bothSides) {
        if (!isItem && !cells[side].peace.isText() && !cells[side].price.isText())
            continue;
        const bool isFormula = cells[side].price.isText() && source.side[side].amount;
        SideCells now{.peace = isItem ? Money(1) : basQuillon::ToCurrency(sheet.ePEACE(line, side)),
                      .price = basQuillon::ToCurrency(sheet.ePRICE(line, side))};
        if (isItem)
            sheet.Unit(line, side, oldItemUnit);
        if (isItem || isFormula)
            priceByAmount(now, isFormula ? source.side[side].amount : cells[side].amount, sheet.fUnit(line, side),
                          sheet.father->flags.words());
        sheet.peace(line, side, now.peace);
        sheet.price(line, side, now.price);
    }
}

void takeAttributes(clsEstData &sheet, SheetAttributes attributes)
{
    const SheetAttributes own = sheet.attributes();
    for (const Side side : bothSides)
        if (attributes.decimals[side].isEmpty())
            attributes.decimals[side] = own.decimals[side];
    if (!attributes.isPartHead())
        attributes.part = own.part;
    sheet.takeAttributes(attributes);
}

// A name that stands once on both sides tells for sure which part is meant. Others keep their place, unless it belongs
// to such a name.
Sources sourcesByName(const LineBlock &block, const QStringList &here)
{
    const QStringList &there = block.partNames;
    const auto isSure = [&](const QString &name) {
        return !name.isEmpty() && there.count(name) == 1 && here.count(name) == 1;
    };
    Sources from{0};
    for (int part = 1; const QString &name : here) {
        const bool keepsPlace = part <= block.parts && !isSure(there.value(part - 1));
        from.push_back(isSure(name) ? int(there.indexOf(name)) + 1 : keepsPlace ? part : nowhere);
        ++part;
    }
    return from;
}

struct Placing {
    Sources sourcesFor(const clsEstData &) const;
    std::vector<BySide<SideCells>> cellsFor(const clsEstData &, int first, const LineBlock &, const Sources &,
                                            const std::vector<bool> &areBack) const;
    void store(const LineBlock &, clsEstData &, int first, const Sources &, bool isBack = false) const;
    void storeBelow(const LineBlock &, clsEstData &mother, int line, const Sources &, bool isBack) const;

    clsEstimate &document;
    const LineBlock &all; // It tells what those below it mean.
    const PutWatcher &watcher;
    bool takesTexts = false;  // and nothing else
    bool heedsLimits = false; // A document that arrives whole may have longer sheets than anybody could enter here.
};

Sources Placing::sourcesFor(const clsEstData &sheet) const
{
    if (all.parts == 0 && sheet.Bnum == 0)
        return {};
    if (all.parts == 0 || all.onlyPart > 0 || sheet.Bnum == 0) { // All that a line has becomes that of one part.
        Sources from(size_t(sheet.Bnum) + 1, nowhere);
        from.front() = from[size_t(std::min(std::max(sheet.Bpos(), 1), sheet.Bnum))] = all.onlyPart;
        return from;
    }
    const QStringList here = sheet.partNames();
    const Sources from = sourcesByName(all, here);
    for (int part = 1; const QString &name : all.partNames) {
        const auto place = std::ranges::find(from, part++) - from.begin();
        if (place > here.size())
            watcher.leaves(name, "入れる部位がないので、数量は入っていません");
        else if (here[place - 1] != name)
            watcher.leaves(name, "数量は「" + here[place - 1] + "」に入りました");
    }
    return from;
}

std::vector<BySide<SideCells>> Placing::cellsFor(const clsEstData &sheet, int first, const LineBlock &block,
                                                 const Sources &from, const std::vector<bool> &areBack) const
{
    std::vector<BySide<SideCells>> cells;
    cells.reserve(block.lines.size());
    UnitTranslation units(all.words, document.flags.words());
    for (int line = first; const LineBlock::Line &source : block.lines) {
        BySide<SideCells> &sides = cells.emplace_back(source.side);
        if (source.atHome && areBack[size_t(line - first)])
            sides.estimate = *source.atHome;
        units.translate(sides);
        if (watcher.leavesCosts)
            sides.cost = withoutFigures(sides.cost, all.isEnglish);
        if (document.flags.mEnglish && !all.isEnglish) // The customer would read a remark as a name.
            sides.cost.name = asRemark(sides.cost.name);
        for (const Side side : bothSides)
            if (SideCells &each = sides[side]; takesTexts)
                each = {.name = each.name, .form = each.form, .unit = sheet.Unit(line, side), .note = each.note};
            else if (!from.empty())
                each = taken(each, side, from);
        ++line;
    }
    return cells;
}

void Placing::store(const LineBlock &block, clsEstData &sheet, int first, const Sources &from, bool isBack) const
{
    const std::vector<bool> areBack = isBack ? std::vector<bool>(block.lines.size(), true)
                                             : LineReferences::areBack(sheet, block.origin, block.count());
    sheet.fill(first, cellsFor(sheet, first, block, from, areBack),
               [&] { LineReferences::arrived(sheet, block.origin, first, block.count()); });
    if (takesTexts)
        return;
    const bool hasNewParts = std::ranges::count(from, nowhere) > 0;
    // The lines of a part head share a sheet. Elsewhere each gets what is its own of it.
    const bool areParts = block.attributes.isPartHead() && !sheet.isPartHead();
    for (int line = first; const LineBlock::Line &source : block.lines) {
        if (hasNewParts)
            spreadCommonFigures(sheet, line, from);
        if (document.ex == 0)
            fitOldFile(sheet, line, source);
        const auto &below = areParts ? block.lines.front().below : source.below;
        if (below && below->count() > 0 && (line == first || !sheet.isPartHead()))
            storeBelow(*below, sheet, line, areParts ? ofPart(block.origin.first + line - first, from) : from,
                       areBack[size_t(line - first)]);
        ++line;
    }
    for (int line = first; line < first + block.count() && document.ex == 0; ++line)
        sheet.MidleTotal(line, 0); // Old files have no subtotals. What read this one has its figure by now.
}

void Placing::storeBelow(const LineBlock &block, clsEstData &mother, int line, const Sources &from, bool isBack) const
{
    const bool isHead = block.attributes.isPartHead();
    if (isHead && (mother.Bnum > 0 || mother.isPartHead()))
        return watcher.lostPartHead();
    if (watcher.mayGoBelow && !watcher.mayGoBelow(mother, line))
        return;
    const bool hasRoom = !heedsLimits || block.count() <= document.rack.capacity(mother.mLebel() + 1, isHead);
    const int id = hasRoom ? document.ItemPush(mother.id, line) : -1;
    if (id < 0)
        return watcher.leaves(mother.Name(line, Side::Estimate),
                              QString(hasRoom ? "階層" : "行数") +
                                  "が足りないため、明細書は入らず、金額だけが残りました");
    clsEstData &sheet = document.estm(id);
    if (document.ex > 0) {
        takeAttributes(sheet, block.attributes);
        document.keepHeader(id);
    }
    // Below a line that counts in units of its own all parts are alike, and each of them makes up its whole price.
    const bool wereAlike =
        from == Sources{0} && !document.flags.SetUnit.isEmpty() && !mother.isLumpSum(line, Side::Estimate);
    store(block, sheet, 1, wereAlike ? Sources{1} : from, isBack);
}

std::optional<LineBlock> copied(clsEstimate &document, int id, int first, int count)
{
    const clsEstData &sheet = document.estm(id);
    if (sheet.missing)
        return {};
    const int last = std::min(first + count - 1, sheet.numEnd());
    LineBlock block{.attributes = sheet.attributes(),
                    .parts = sheet.Bnum,
                    .words = document.flags.words(),
                    .isEnglish = document.flags.mEnglish};
    block.lines.reserve(size_t(std::max(last - first + 1, 0)));
    for (int line = first; line <= last; ++line) {
        LineBlock::Line &taken = block.lines.emplace_back(LineBlock::Line{.side = sheet.line(line).side});
        for (const Side side : bothSides)
            taken.side[side].unit =
                line == first && side == Side::Estimate ? sheet.fUnit(line, side) : sheet.Unit(line, side);
        if (!sheet.hasSheetBelow(line) || (sheet.isPartHead() && line > first))
            continue;
        const int below = document.LinePush(id, line);
        auto lines = below < 1 ? std::nullopt : copied(document, below, 1, clsEstData::lastLine);
        if (!lines)
            return {};
        taken.below = std::make_unique<LineBlock>(std::move(*lines));
    }
    return block;
}

}

void LineBlock::Line::setCell(DataColumn column, Side of, const Value &value)
{
    SideCells &cells = side[of];
    cells.parts.resize(std::max(cells.parts.size(), size_t(column.part)));
    PartCells *const part = column.part ? &cells.parts[size_t(column.part) - 1] : nullptr;
    switch (column.kind) {
    case DataColumn::Name: cells.name = value.text(); return;
    case DataColumn::Specification: cells.form = value.text(); return;
    case DataColumn::Unit: cells.unit = value.text(); return;
    case DataColumn::Quantity: (part ? part->peace : cells.peace) = value; return;
    case DataColumn::Price: (part ? part->price : cells.price) = value; return;
    case DataColumn::Amount: (part ? part->amount : cells.amount) = basQuillon::ToCurrency(value); return;
    case DataColumn::Note: (part ? part->note : cells.note) = value.text(); return;
    case DataColumn::Attributes: return; // The block below tells them.
    }
}

std::optional<LineBlock> LineBlock::take(clsEstimate &document, int id, int first, int count)
{
    auto block = copied(document, id, first, count);
    if (!block)
        return {};
    clsEstData &sheet = document.estm(id);
    block->origin = LineReferences::origin(sheet, first);
    block->partNames = sheet.partNames();
    for (int line = first + 1; line < first + block->count(); ++line)
        if (sheet.kind(line).sumLevel > sheet.kind(line - 1).sumLevel)
            block->lines[size_t(line - first)].sum = sheet.MidleAmount(line, Side::Estimate);
    return block;
}

LineRack::Result LineBlock::put(clsEstimate &document, int id, int line, const PutWatcher &watcher) const
{
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold)
        return LineRack::Busy;
    clsEstData &sheet = document.estm(id);
    const bool isFirst = sheet.isBlank(), hadParts = sheet.isPartHead();
    const bool areAllParts = isFirst && !hadParts && areWholeHead() && LineReferences::isHome(sheet, origin);
    line = areAllParts ? 1 : std::clamp(line, 1, sheet.numEnd() + 1);
    if (const auto result = document.rack.insert(id, line, count()); result != LineRack::Done)
        return result;
    if (areAllParts) { // They had left an ordinary sheet behind.
        sheet.dropBlank(count());
        sheet.hBui(PartMark::Head);
        document.keepHeader(id);
    }
    const Placing placing{
        .document = document, .all = *this, .watcher = watcher, .takesTexts = hadParts, .heedsLimits = true};
    placing.store(*this, sheet, line, placing.sourcesFor(sheet));
    if (isFirst)
        SubItems::completeAbove(sheet);
    if (hasSheets())
        document.Account();
    document.tree.TreeNumbering();
    document.panels->sheetChanged(id);
    document.coverView->taxAdjust();
    return LineRack::Done;
}

void LineBlock::fill(clsEstimate &document, int id) const
{
    Placing{document, *this, {}}.store(*this, document.estm(id), 1, {});
    document.panels->sheetChanged(id);
}

void LineBlock::say(const UnitWords &to)
{
    UnitTranslation units(words, to);
    for (Line &line : lines) {
        units.translate(line.side);
        if (line.below)
            line.below->say(to);
    }
    words = to;
}

bool LineBlock::hasSheets() const
{
    return std::ranges::any_of(lines, [](const Line &line) { return bool(line.below); });
}

bool LineBlock::areWholeHead() const
{
    const LineBlock *const below = attributes.isPartHead() && count() > 0 ? lines.front().below.get() : nullptr;
    return below && below->parts == count();
}

bool LineBlock::readsOthers() const
{
    const int last = origin.first + count() - 1;
    for (int line = origin.first; const Line &taken : lines) {
        for (const Side side : bothSides)
            if (LineReferences::namesOthers(taken.side[side], line, origin.first, last))
                return true;
        ++line;
    }
    return false;
}

bool LineBlock::readsCosts() const
{
    return std::ranges::any_of(lines, [this](const Line &line) {
        for (int part = 0; part <= parts; ++part)
            for (const auto kind : typedColumns)
                if (Formula::readsCosts(line.side.estimate.cell({kind, part})))
                    return true;
        return line.below && line.below->readsCosts();
    });
}

void LineBlock::calculate(const clsEstData &sheet, int first, const IsMeant &isMeant)
{
    Formula values(sheet);
    for (int number = first; Line & line : lines) {
        for (int part = 0; part <= parts; ++part)
            for (const auto kind : typedColumns)
                if (const DataColumn column(kind, part); isMeant(kind, line.side.estimate.cell(column))) {
                    if (!line.atHome)
                        line.atHome = line.side.estimate;
                    line.setCell(column, Side::Estimate, values.value(number, column, Side::Estimate));
                }
        if (line.below)
            line.below->calculate(sheet.father->estm(sheet.son(number)), 1, isMeant);
        ++number;
    }
}

SideCells withoutFigures(const SideCells &cost, bool isEnglish)
{
    SideCells rest{.note = clsEstData::marksIn(cost.note)};
    if (isEnglish) {
        rest.name = englishIn(cost.name);
        rest.form = englishIn(cost.form);
        rest.unit = cost.unit;
    }
    return rest;
}

void priceByAmount(SideCells &cells, Money amount, const QString &unit, const UnitWords &words)
{
    const OnError skip{Answer::Next};
    const bool isLumpSum = words.isLumpSum(unit);
    const Money quantity = isLumpSum || cells.peace.isText() ? Money() : cells.peace.money();
    const Money hundredfold = UnitWords::isPercent(unit) ? amount * 100 : amount;
    Money price = quantity ? hundredfold / quantity : amount;
    // Amounts are cut to whole yen, so three at 333.3333 would lose one of their thousand. The next price may miss by
    // more.
    const Money above = price + Money::ofRaw(1), hundred = hundredfold == amount ? 1 : 100;
    const auto missed = [&](Money by) { return abs(floor(by * quantity / hundred) - amount); };
    if (quantity > 0 && amount > 0 && missed(above) < missed(price))
        price = above;
    cells.price = price;
}
