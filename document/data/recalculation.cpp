#include "clsEstimate.h"
#include "formula.h"

#include <algorithm>
#include <QScopedValueRollback>
#include <QScopeGuard>

// Formulas may look at lines further down and at totals: they settle within a few rounds.
static constexpr int mostRounds = 50;

int Recalculation::run()
{
    DocumentFlags &flags = document.flags;
    if (flags.GFLAG == FileState::Damaged)
        return Corrected;
    const auto hold = document.lock.take(EditingLock::Recalculating);
    if (!hold)
        return Stopped;
    flags.Esc = false;
    const QScopedValueRollback quiet(flags.EndlessNomsg, true);
    const auto done = qScopeGuard([&] { document.messages->status({}); });

    walk(document.estm(0), {});
    const bool corrected = changed || visitor;
    visitor = {};
    if (corrected) {
        if (const Cells referring = referringCells(); !referring.empty()) {
            settle(referring, [&] {
                unread = false;
                walk(document.estm(0), {});
            });
        }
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
    const bool isHead = sheet.isPartHead();
    bool differs = false;
    bool tookUnits = false; // That is no correction, but it has to be shown.
    Formula values(sheet);
    QString shown;                   // the unit that ditto marks mean
    BySide<std::vector<Money>> sums; // The visitor is handed these.
    for (const Side side : bothSides)
        sums[side].resize(size_t(sheet.Bnum) + 1);
    for (int line = 1; line <= sheet.numEnd() && !flags.Esc; ++line) {
        if (line % 100 == 1)
            document.messages->status(doing + position + QString::number(line));
        if ((!isHead || line == 1) && sheet.hasSheetBelow(line)) {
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
        const bool lacksUnit = sheet.at(line, Side::Cost).unit.isEmpty();
        fillCostUnit(sheet, line);
        tookUnits = tookUnits || (lacksUnit && !sheet.at(line, Side::Cost).unit.isEmpty());
        if (line == 1 || !sheet.isDitto(sheet.at(line, Side::Estimate).unit))
            shown = sheet.at(line, Side::Estimate).unit;
        for (const Side side : bothSides) {
            SideCells &cells = sheet.at(line, side);
            const QString unit = side == Side::Estimate || sheet.isDitto(cells.unit) ? shown : cells.unit;
            if (visitor)
                visitor(sheet, line, side, sums[side]);
            if (sheet.Bnum < 1 && sheet.isLump(unit) && cells.peace != Value(Money(1))) {
                cells.peace = Money(1);
                differs = true;
            }
            if (calculate({sheet.id, line, side}, unit, values))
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

// Formulas that read other cells

void Recalculation::followReferences()
{
    if (document.flags.GFLAG == FileState::Damaged)
        return;
    const QScopedValueRollback quiet(document.flags.EndlessNomsg, true);
    const Cells referring = referringCells();
    bool corrected = false;
    settle(referring, [&] {
        follow(referring);
        corrected = corrected || changed;
    });
    int shown = -1;
    // A quantity or a price may show another value although its amount stays.
    for (const auto &[place, cells] : referring)
        if (std::exchange(shown, place.sheet) != place.sheet)
            document.panels->sheetChanged(place.sheet);
    if (!corrected)
        return;
    document.coverView->taxAdjust();
}

void Recalculation::follow(const Cells &referring)
{
    for (auto next = referring.begin(); next != referring.end();) {
        clsEstData &sheet = document.estm(next->first.sheet);
        Formula values(sheet);
        bool differs = false;
        for (; next != referring.end() && next->first.sheet == sheet.id; ++next)
            if (const Place &at = next->first; calculate(at, sheet.countedUnit(at.line, at.side), values))
                differs = true;
        if (differs) {
            changed = sheet.dirty = true;
            document.carry(sheet);
        }
    }
}

bool Recalculation::calculate(const Place &at, const QString &unit, Formula &values)
{
    return !runaways.contains(at) &&
           document.estm(at.sheet).calculate(at.line, at.side, unit, values, clsEstData::Cutting::Down);
}

template<class Figures> static bool refers(const Figures &figures)
{
    return Formula::refers(figures.peace) || Formula::refers(figures.price);
}

Recalculation::Cells Recalculation::referringCells() const
{
    Cells found;
    for (int id = 0; id <= document.UboundEstm(); ++id) {
        const clsEstData &sheet = document.estm(id);
        for (int line = 1; line <= sheet.numEnd() && !sheet.NonUse() && !sheet.missing; ++line)
            for (const Side side : bothSides) {
                const SideCells &cells = sheet.at(line, side);
                if (refers(cells) || std::ranges::any_of(cells.parts, refers<PartCells>))
                    found.emplace(Place{id, line, side}, cells);
            }
    }
    return found;
}

// A line that can never come to rest, such as one that holds the total it is part of, stays as it was before.
void Recalculation::settle(const Cells &before, const Round &round)
{
    if (comesToRest(round, mostRounds))
        return;
    // Rounding can make an amount swing between two neighbours for ever, and either will do.
    const Cells late = referringCells();
    comesToRest(round, 2);
    for (const auto &[at, cells] : late)
        if (before.contains(at) && document.estm(at.sheet).at(at.line, at.side).amount != cells.amount)
            runaways.insert(at);
    if (runaways.empty())
        return;
    putBackRunaways(before);
    comesToRest(round, mostRounds);
}

bool Recalculation::comesToRest(const Round &round, int rounds)
{
    for (; rounds > 0; --rounds) {
        changed = false;
        round();
        if (!changed)
            return true;
    }
    return false;
}

void Recalculation::putBackRunaways(const Cells &before)
{
    for (const Place &at : runaways) {
        clsEstData &sheet = document.estm(at.sheet);
        SheetLine line = sheet.line(at.line);
        line.side[at.side] = before.at(at);
        sheet.exchange(at.line, line);
    }
    for (const Place &at : runaways)
        document.carry(document.estm(at.sheet));
}

// An empty unit of the cost side means that of the estimate side.
void Recalculation::fillCostUnit(clsEstData &sheet, int line)
{
    const SideCells &estimate = sheet.at(line, Side::Estimate);
    if (QString &unit = sheet.at(line, Side::Cost).unit; unit.isEmpty())
        unit = document.flags.IsSameUnit() ? document.flags.SameUnit : estimate.unit;
}
