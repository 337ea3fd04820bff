#include "clsEstimate.h"
#include "formula.h"

#include <algorithm>
#include <QScopedValueRollback>
#include <QScopeGuard>

// Formulas may look at lines further down and at totals: they settle within a few rounds.
static constexpr int mostRounds = 50;

template<bool (*asks)(const Value &)> static bool anyFigure(const SideCells &cells)
{
    const auto inPart = [](const PartCells &part) { return asks(part.peace) || asks(part.price); };
    return asks(cells.peace) || asks(cells.price) || std::ranges::any_of(cells.parts, inPart);
}

int Recalculation::run()
{
    DocumentFlags &flags = document.flags;
    if (flags.GFLAG == FileState::Damaged)
        return Corrected;
    const auto hold = document.lock.take(EditingLock::Recalculating);
    if (!hold)
        return Stopped;
    if (visitor && !document.allSheets())
        return Damaged;
    flags.Esc = false;
    const QScopedValueRollback quiet(flags.EndlessNomsg, true);
    const auto done = qScopeGuard([&] { document.messages->status({}); });

    walk(document.estm(0), {});
    bool corrected = changed || visitor;
    visitor = {};
    if (corrected || postponed)
        if (const Places referring = referringLines(); settle(referring, Start::AsStored)) {
            repaint(referring);
            corrected = true;
        }
    document.coverView->taxAdjust();
    if (flags.Esc)
        return Stopped;
    return unread ? Damaged : corrected ? Corrected : Consistent;
}

void Recalculation::walk(clsEstData &sheet, const QString &position)
{
    const DocumentFlags &flags = document.flags;
    const QString doing = visitor ? "計算中 " : "検算中 ";
    bool differs = false;
    bool tookUnits = false; // That is no correction, but it has to be shown.
    Formula values(sheet);
    BySide<std::vector<Money>> sums; // The visitor is handed these.
    for (const Side side : bothSides)
        sums[side].resize(size_t(sheet.Bnum) + 1);
    for (int line = 1; line <= sheet.numEnd() && !flags.Esc; ++line) {
        if (line % 100 == 1)
            document.messages->status(doing + position + QString::number(line));
        if (line <= sheet.lastWithSheet() && sheet.hasSheetBelow(line)) {
            const int below = document.below(sheet.id, line);
            unread = unread || below < 1;
            if (below > 0) {
                walk(document.estm(below), position + QString::number(line) + u'-');
                if (!flags.Esc && !document.estm(below).own.cut && sheet.takeSum(document.estm(below)))
                    differs = true;
            }
        }
        if (flags.Esc)
            break;
        tookUnits = fillCostUnit(sheet, line) || tookUnits;
        for (const Side side : bothSides) {
            SideCells &cells = sheet.at(line, side);
            const QString unit = sheet.countedUnit(line, side);
            if (visitor)
                visitor(sheet, line, side, sums[side]);
            if (sheet.Bnum < 1 && sheet.isLump(unit) && cells.peace != Value(Money(1))) {
                cells.peace = Money(1);
                differs = true;
            }
            // What a line reads may be a sum that it is part of. A visitor's sums need a first amount all the same.
            if (visitor ? anyFigure<Formula::readsTotals>(cells) : anyFigure<Formula::refers>(cells))
                postponed = true;
            else if (sheet.calculate(line, side, unit, values))
                differs = true;
            if (!visitor)
                continue;
            const OnError skip{Answer::Next};
            sums[side][0] += cells.amount;
            for (size_t part = 0; part < cells.parts.size(); ++part)
                sums[side][part + 1] += cells.parts[part].amount;
        }
    }
    if (differs)
        changed = sheet.dirty = true;
    if (differs || tookUnits)
        document.panels->sheetChanged(sheet.id);
}

// Formulas that read other cells or totals

void Recalculation::followReferences()
{
    if (document.flags.GFLAG == FileState::Damaged || !document.hasUnwrittenText())
        return; // Whoever only looks at a stored document leaves it as it is.
    const QScopedValueRollback quiet(document.flags.EndlessNomsg, true);
    const Places referring = referringLines();
    settle(referring, Start::Anew);
    repaint(referring); // A quantity or a price may show another value although its amount stays.
}

void Recalculation::repaint(const Places &places)
{
    int shown = -1;
    for (const Place &place : places)
        if (std::exchange(shown, place.sheet) != place.sheet)
            document.panels->sheetChanged(place.sheet);
}

Recalculation::Places Recalculation::referringLines() const
{
    Places found;
    for (const clsEstData &sheet : document.sheetsInMemory())
        for (int line = 1; line <= sheet.numEnd() && !sheet.missing; ++line)
            for (const Side side : bothSides)
                if (anyFigure<Formula::refers>(sheet.at(line, side)))
                    found.insert({sheet.id, line, side});
    return found;
}

// Counted twice, a document has the same sums as counted once, whatever its formulas read.
bool Recalculation::settle(const Places &referring, Start start)
{
    if (referring.empty())
        return false;
    const Amounts stored = amountsOf(referring);
    std::vector<std::pair<clsEstData *, bool>> dirty;
    for (clsEstData &sheet : document.sheetsInMemory())
        dirty.emplace_back(&sheet, sheet.dirty);
    if (start == Start::AsStored) {
        changed = false;
        follow(referring);
        if (!changed)
            return false;
    }
    reckon(referring);
    if (amountsOf(referring) != stored)
        return true;
    for (const auto &[sheet, wasDirty] : dirty)
        sheet->dirty = wasDirty;
    return false;
}

// An amount that is part of the total it is made from begins at 0, so that nothing depends on what stood there.
void Recalculation::reckon(Places referring)
{
    constexpr int fewYen = 10;
    Places restless;
    std::ranges::copy_if(referring, std::inserter(restless, restless.end()),
                         [this](const Place &at) { return anyFigure<Formula::readsTotals>(cells(at)); });
    clearAmounts(restless);
    if (comesToRest(referring))
        return;

    const Amounts before = amountsOf(referring);
    const Money total = document.Total(Side::Estimate);
    follow(referring);
    restless.clear();
    for (size_t i = 0; const Place &at : referring)
        if (std::abs(cells(at).amount.number() - before[i++].number()) > fewYen)
            restless.insert(at);
    if (restless.empty()) { // Rounding lets it swing between two neighbours for ever: the lower total counts.
        if (document.Total(Side::Estimate) > total)
            follow(referring);
        return;
    }
    // The others can never agree with the total that they are part of. They are made from it as it is without them.
    std::erase_if(referring, [&](const Place &at) { return restless.contains(at); });
    clearAmounts(restless);
    comesToRest(referring);
    follow(restless);
    comesToRest(referring);
}

bool Recalculation::comesToRest(const Places &referring)
{
    for (int round = 0; round < mostRounds; ++round) {
        changed = false;
        follow(referring);
        if (!changed)
            return true;
    }
    return false;
}

void Recalculation::follow(const Places &referring)
{
    for (auto next = referring.begin(); next != referring.end();) {
        clsEstData &sheet = document.estm(next->sheet);
        Formula values(sheet);
        bool differs = false;
        for (; next != referring.end() && next->sheet == sheet.id; ++next)
            if (sheet.calculate(next->line, next->side, sheet.countedUnit(next->line, next->side), values))
                differs = true;
        if (differs) {
            changed = sheet.dirty = true;
            document.carry(sheet);
        }
    }
    if (changed)
        document.coverView->taxAdjust(); // Formulas read the cover, too.
}

void Recalculation::clearAmounts(const Places &places)
{
    for (const Place &at : places) {
        clsEstData &sheet = document.estm(at.sheet);
        SideCells &cleared = sheet.at(at.line, at.side);
        sheet.setAmount(cleared.amount, at.side, 0, Money());
        for (int part = 1; PartCells & each : cleared.parts)
            sheet.setAmount(each.amount, at.side, part++, Money());
    }
    for (const Place &at : places)
        document.carry(document.estm(at.sheet));
    if (!places.empty())
        document.coverView->taxAdjust();
}

Recalculation::Amounts Recalculation::amountsOf(const Places &places) const
{
    Amounts amounts;
    for (const Place &at : places)
        amounts.push_back(cells(at).amount);
    return amounts;
}

const SideCells &Recalculation::cells(const Place &at) const
{
    return std::as_const(document.estm(at.sheet)).at(at.line, at.side);
}

static bool isFilled(const Value &figure)
{
    return figure != Value(Money());
}

// An empty unit of the cost side means that of the estimate side. A heading needs none.
bool Recalculation::fillCostUnit(clsEstData &sheet, int line)
{
    const SideCells &estimate = sheet.at(line, Side::Estimate);
    SideCells &cost = sheet.at(line, Side::Cost);
    const bool isHeading = estimate.unit.isEmpty() && !anyFigure<isFilled>(estimate) && !anyFigure<isFilled>(cost);
    if (isHeading || cost.repeats || !cost.unit.isEmpty())
        return false;
    cost.unit = estimate.unit;
    return cost.repeats = true;
}
