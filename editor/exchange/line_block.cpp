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

class Placing {
public:
    Placing(clsEstimate &into, const LineBlock &whole, PutWatcher watching = {})
        : document(into), all(whole), watcher(std::move(watching))
    {}

    bool fitsBelow(const LineBlock &, int level) const;
    void store(const LineBlock &, clsEstData &, int first, bool isBack = false); // with the line above the sheet

    bool takesTexts = false;   // and nothing else
    std::vector<int> partsNow; // Parts have come, gone or moved since: where each one is by now.

private:
    std::vector<PartCells> inPlace(std::vector<PartCells>, int count) const;
    BySide<SideCells> cellsFor(const clsEstData &, int line, const LineBlock &, BySide<SideCells>) const;
    void spreadCommonFigures(clsEstData &, int line) const;
    void keepAmounts(clsEstData &, int line) const;
    void dropFormulas(clsEstData &, int line, const LineBlock::Line &) const;
    void storeBelow(const LineBlock &, clsEstData &mother, int line, bool isBack);
    void takeAttributes(clsEstData &, SheetAttributes) const;

    clsEstimate &document;
    const LineBlock &all; // It tells what those below it mean.
    const PutWatcher watcher;
};

bool Placing::fitsBelow(const LineBlock &block, int level) const
{
    if (level + 1 >= document.flags.EstDepth || (document.ex == 0 && level > 0)) // They lose their sheets.
        return true;
    return std::ranges::all_of(block.lines, [&](const LineBlock::Line &line) {
        const LineBlock *const below = line.below.get();
        return !below || (below->count() <= document.rack.capacity(level + 1, below->attributes.isPartHead()) &&
                          fitsBelow(*below, level + 1));
    });
}

std::vector<PartCells> Placing::inPlace(std::vector<PartCells> parts, int count) const
{
    std::vector<PartCells> now;
    now.resize(size_t(count));
    for (size_t part = 1; part <= std::min(parts.size(), partsNow.size() - 1); ++part)
        if (partsNow[part] > 0)
            now[size_t(partsNow[part]) - 1] = std::move(parts[part - 1]);
    return now;
}

BySide<SideCells> Placing::cellsFor(const clsEstData &sheet, int line, const LineBlock &block,
                                    BySide<SideCells> sides) const
{
    const bool hasUnit = !sides.estimate.unit.isEmpty();
    for (const Side side : bothSides) {
        SideCells &cells = sides[side];
        if (sheet.Bnum > 0 && block.parts == 0) // All that the line has becomes that of one part.
            cells = {.name = cells.name,
                     .form = cells.form,
                     .unit = cells.unit,
                     .note = side == Side::Cost ? clsEstData::marksIn(cells.note) : QString(),
                     .peace = cells.peace, // A rate counts for all parts.
                     .parts = {{.peace = cells.peace, .price = cells.price, .note = cells.note}}};
        if (!partsNow.empty())
            cells.parts = inPlace(std::move(cells.parts), sheet.Bnum);
        cells.parts.resize(std::min(cells.parts.size(), size_t(sheet.Bnum)));
        // The new lines of a part head, and of an old file's breakdown, are lump sums already.
        if (!hasUnit && sheet.isLumpSum(line, Side::Estimate))
            cells.unit = sheet.Unit(line, side);
    }
    return sides;
}

// What all parts have in common must stand in those too that the source did not have.
void Placing::spreadCommonFigures(clsEstData &sheet, int line) const
{
    const auto old = std::ranges::find_if(partsNow, [](int part) { return part > 0; });
    for (const Side side : bothSides)
        for (const auto kind : {DataColumn::Quantity, DataColumn::Price}) {
            const auto columns = sheet.valueColumns(line, side, kind);
            const Value figure = sheet.Data(line, {kind, old == partsNow.end() ? 1 : *old}, side);
            if (columns.size() == 1)
                sheet.Data(line, columns.front(), side, figure);
        }
}

// Old files keep numbers only. The line stays worth what it was, whatever its formula would find here.
void Placing::dropFormulas(clsEstData &sheet, int line, const LineBlock::Line &source) const
{
    for (const Side side : bothSides) {
        for (const auto kind : {DataColumn::Quantity, DataColumn::Price})
            if (sheet.Data(line, kind, side).isText())
                sheet.Data(line, kind, side, basQuillon::ToCurrency(sheet.eData(line, kind, side)));
        if (const SideCells &cells = source.side[side]; cells.price.isText() && cells.amount) {
            SideCells counted{.peace = sheet.peace(line, side)};
            priceByAmount(counted, cells.amount, sheet.fUnit(line, side), document.flags.words());
            sheet.price(line, side, counted.price);
        }
    }
}

// An old file keeps no quantity of an item: it would count once as soon as the document is opened again.
void Placing::keepAmounts(clsEstData &sheet, int line) const
{
    const BySide<Money> amounts{sheet.LTotal(line, Side::Estimate), sheet.LTotal(line, Side::Cost)};
    for (const Side side : bothSides) {
        sheet.Unit(line, side, oldItemUnit(line, side));
        sheet.peace(line, side, Money(1));
        sheet.price(line, side, amounts[side]);
    }
}

void Placing::store(const LineBlock &block, clsEstData &sheet, int first, bool isBack)
{
    std::vector<BySide<SideCells>> cells;
    cells.reserve(block.lines.size());
    UnitTranslation units(all.words, document.flags.words());
    std::vector<bool> areBack = LineReferences::areBack(sheet, block.origin, block.count());
    if (isBack)
        areBack.assign(areBack.size(), true);
    for (int line = first; const LineBlock::Line &source : block.lines) {
        BySide<SideCells> sides = source.side;
        if (source.atHome && areBack[size_t(line - first)])
            sides.estimate = *source.atHome;
        for (SideCells *const each : {&sides.estimate, &sides.cost})
            if (takesTexts)
                *each = {.name = each->name, .form = each->form, .note = each->note};
        units.translate(sides);
        if (watcher.leavesCosts)
            sides.cost = withoutFigures(sides.cost, all.isEnglish);
        if (document.flags.mEnglish && !all.isEnglish) // The customer would read a remark as a name.
            sides.cost.name = asRemark(sides.cost.name);
        cells.push_back(cellsFor(sheet, line++, block, std::move(sides)));
    }
    sheet.fill(first, std::move(cells), [&] { LineReferences::arrived(sheet, block.origin, first, block.count()); });

    for (int line = first; const LineBlock::Line &source : block.lines) {
        if (sheet.Bnum > block.parts || !partsNow.empty())
            spreadCommonFigures(sheet, line);
        else if (document.ex == 0)
            dropFormulas(sheet, line, source);
        if (sheet.isOldBreakdown())
            keepAmounts(sheet, line);
        if (source.below && source.below->count() > 0 && !takesTexts && (line == first || !sheet.isPartHead()))
            storeBelow(*source.below, sheet, line, areBack[size_t(line - first)]);
        ++line;
    }
    for (int line = first; line < first + block.count() && document.ex == 0; ++line)
        if (!sheet.kind(line).takesFigures()) // Old files have no subtotals. What read this one has its figure by now.
            sheet.MidleTotal(line, 0);
}

void Placing::storeBelow(const LineBlock &block, clsEstData &mother, int line, bool isBack)
{
    if (block.attributes.isPartHead() && (mother.Bnum > 0 || mother.isPartHead())) {
        watcher.lostPartHead();
        return;
    }
    if (watcher.mayGoBelow && !watcher.mayGoBelow(mother, line))
        return;
    const int id = document.ItemPush(mother.id, line);
    if (id < 0) {
        watcher.leaves(mother.Name(line, Side::Estimate), "階層が足りないため、明細書は入らず、金額だけが残りました");
        return;
    }
    clsEstData &sheet = document.estm(id);
    if (document.ex > 0) {
        takeAttributes(sheet, block.attributes);
        document.keepHeader(id);
    }
    // Below a line that counts in units of its own all parts are alike, and each of them makes up its whole price.
    const bool wereAlike = !document.flags.SetUnit.isEmpty() && !mother.isLumpSum(line, Side::Estimate);
    if (block.parts > 0 && sheet.Bnum == 0 && wereAlike)
        store(block.ofPart(1), sheet, 1, isBack);
    else
        store(block, sheet, 1, isBack);
}

void Placing::takeAttributes(clsEstData &sheet, SheetAttributes attributes) const
{
    const SheetAttributes own = sheet.attributes();
    for (const Side side : bothSides)
        if (attributes.decimals[side].isEmpty())
            attributes.decimals[side] = own.decimals[side];
    if (!attributes.isPartHead())
        attributes.part = own.part;
    sheet.takeAttributes(attributes);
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
        if (line == first)
            taken.side.estimate.unit = sheet.fUnit(line, Side::Estimate);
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

// The line's own note keeps only its marks: each part has a note of its own.
SideCells cellsOfPart(const SideCells &cells, Side side, int number)
{
    const PartCells part = number <= int(cells.parts.size()) ? cells.parts[size_t(number) - 1] : PartCells();
    return {.name = cells.name,
            .form = cells.form,
            .unit = cells.unit,
            .note = (side == Side::Cost ? clsEstData::marksIn(cells.note) : QString()) + part.note,
            .peace = part.peace,
            .price = part.price,
            .amount = part.amount};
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

static clsEstData *partHeadOf(clsEstData &sheet)
{
    clsEstData *above = sheet.Bnum > 0 ? &sheet : nullptr;
    while (above && !above->isPartHead())
        above = above->Mother < 0 ? nullptr : &above->father->estm(above->Mother);
    return above;
}

// Where each part's figures go; 0: nowhere. A name that stands once on both sides tells it for sure. Others keep their
// place, unless it belongs to such a name.
static std::vector<int> placesByName(const QStringList &parts, const QStringList &here)
{
    std::vector<int> places(size_t(parts.size()) + 1);
    for (size_t part = 1; part < places.size(); ++part)
        if (const QString &name = parts[qsizetype(part) - 1];
            !name.isEmpty() && parts.count(name) == 1 && here.count(name) == 1)
            places[part] = int(here.indexOf(name)) + 1;
    const std::vector<int> named = places;
    for (int part = 1; part <= std::min(parts.size(), here.size()); ++part)
        if (places[size_t(part)] == 0 && std::ranges::find(named, part) == named.end())
            places[size_t(part)] = part;
    return places;
}

std::optional<LineBlock> LineBlock::take(clsEstimate &document, int id, int first, int count)
{
    auto block = copied(document, id, first, count);
    if (!block)
        return {};
    clsEstData &sheet = document.estm(id);
    block->origin = LineReferences::origin(sheet, first);
    if (clsEstData *head = partHeadOf(sheet)) {
        block->partsOrigin = LineReferences::origin(*head, 1);
        for (int part = 1; part <= head->numEnd(); ++part)
            block->partNames += head->Name(part, Side::Estimate);
    }
    for (int line = first + 1; line < first + block->count(); ++line)
        if (sheet.kind(line).sumLevel > sheet.kind(line - 1).sumLevel)
            block->lines[size_t(line - first)].sum = sheet.MidleAmount(line, Side::Estimate);
    return block;
}

LineBlock LineBlock::ofPart(int part) const
{
    LineBlock one{
        .attributes = attributes, .words = words, .isEnglish = isEnglish, .costsOf = costsOf, .origin = origin};
    one.attributes.part.clear();
    one.attributes.parts = 0;
    for (const Line &line : lines) {
        Line &taken = one.lines.emplace_back();
        for (const Side side : bothSides)
            taken.side[side] = cellsOfPart(line.side[side], side, part);
        if (line.atHome)
            taken.atHome = cellsOfPart(*line.atHome, Side::Estimate, part);
        if (line.below)
            taken.below = std::make_unique<LineBlock>(line.below->ofPart(part));
    }
    return one;
}

void LineBlock::separateParts(int first)
{
    const std::unique_ptr<LineBlock> shared = lines.empty() ? nullptr : std::move(lines.front().below);
    for (int part = first; Line & line : lines) {
        if (shared)
            line.below = std::make_unique<LineBlock>(shared->ofPart(part));
        ++part;
    }
}

LineRack::Result LineBlock::put(clsEstimate &document, int id, int line, const PutWatcher &watcher) const
{
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold)
        return LineRack::Busy;
    clsEstData &sheet = document.estm(id);
    Placing placing(document, *this, watcher);
    placing.takesTexts = sheet.isPartHead();
    clsEstData *const head = partHeadOf(sheet);
    const bool knowsParts = head && LineReferences::isHome(*head, partsOrigin);
    QStringList partsHere;
    for (int part = 1; part <= sheet.Bnum; ++part)
        partsHere += sheet.bttl(part);
    const std::vector<int> places =
        knowsParts ? LineReferences::placesNow(*head, partsOrigin) : placesByName(partNames, partsHere);
    if (head && !std::ranges::equal(places, std::views::iota(0, int(places.size()))))
        placing.partsNow = places;
    if (parts == 0 && sheet.Bnum > 0)
        placing.partsNow = {0, std::max(sheet.Bpos(), 1)};
    if (!placing.takesTexts && !placing.fitsBelow(*this, sheet.mLebel()))
        return LineRack::Full;
    line = std::clamp(line, 1, sheet.numEnd() + 1);
    const bool isFirst = sheet.isBlank();
    if (const auto result = document.rack.insert(id, line, count()); result != LineRack::Done)
        return result;
    placing.store(*this, sheet, line);
    for (size_t part = 1; head && part < places.size() && part <= size_t(partNames.size()); ++part) {
        const QString &name = partNames[qsizetype(part) - 1];
        if (places[part] == 0)
            watcher.leaves(name, "入れる部位がないので、数量は入っていません");
        else if (!knowsParts && partsHere[places[part] - 1] != name)
            watcher.leaves(name, "数量は「" + partsHere[places[part] - 1] + "」に入りました");
    }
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
    Placing(document, *this).store(*this, document.estm(id), 1);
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
