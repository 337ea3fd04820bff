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

    bool corrected = false;
    for (int round = 0; round < mostRounds; ++round) {
        changed = bool(visitor);
        formulas = unread = false;
        walk(document.estm(0), {});
        corrected = corrected || changed;
        visitor = {};
        if (!changed || !formulas || flags.Esc)
            break;
    }
    if (corrected)
        document.history.recalculated();
    document.coverView->taxAdjust();
    if (flags.Esc)
        return Stopped;
    return unread ? Damaged : corrected ? Corrected : Consistent;
}

template<class Cells> static bool hasText(const Cells &cells)
{
    return cells.peace.isText() || cells.price.isText();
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
    BySide<std::vector<Money>> sums; // for the visitor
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
            formulas =
                formulas || hasText(cells) || std::any_of(cells.parts.begin(), cells.parts.end(), hasText<PartCells>);
            if (sheet.calculate(line, side, unit, values, clsEstData::Cutting::Down))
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

template<class Cells> static bool refers(const Cells &cells)
{
    return Formula::refers(cells.peace) || Formula::refers(cells.price);
}

void Recalculation::followReferences()
{
    if (document.flags.GFLAG == FileState::Damaged)
        return;
    const QScopedValueRollback quiet(document.flags.EndlessNomsg, true);
    std::vector<int> referring;
    bool corrected = false;
    for (int round = 0; round < mostRounds; ++round) {
        changed = false;
        referring.clear();
        for (int id = 0; id <= document.UboundEstm(); ++id)
            if (clsEstData &sheet = document.estm(id); !sheet.NonUse() && !sheet.missing && followReferences(sheet))
                referring.push_back(id);
        if (!changed)
            break;
        corrected = true;
    }
    for (const int id : referring) // A quantity or a price may show another value although its amount stays.
        document.panels->sheetChanged(id);
    if (!corrected)
        return;
    document.history.recalculated();
    document.coverView->taxAdjust();
}

bool Recalculation::followReferences(clsEstData &sheet)
{
    Formula values(sheet);
    bool found = false;
    bool differs = false;
    for (int line = 1; line <= sheet.numEnd(); ++line)
        for (const Side side : bothSides) {
            const SideCells &cells = sheet.at(line, side);
            if (!refers(cells) && std::ranges::none_of(cells.parts, refers<PartCells>))
                continue;
            found = true;
            if (sheet.calculate(line, side, sheet.countedUnit(line, side), values, clsEstData::Cutting::Down))
                differs = true;
        }
    if (differs) {
        changed = sheet.dirty = true;
        document.carry(sheet);
    }
    return found;
}

// An empty unit of the cost side means that of the estimate side.
void Recalculation::fillCostUnit(clsEstData &sheet, int line)
{
    const SideCells &estimate = sheet.at(line, Side::Estimate);
    if (QString &unit = sheet.at(line, Side::Cost).unit; unit.isEmpty())
        unit = document.flags.IsSameUnit() ? document.flags.SameUnit : estimate.unit;
}
