#include "clsEstimate.h"
#include "shell/core/company.h"

#include <algorithm>
#include <QScopedValueRollback>
#include <ranges>

int LineRack::room(int sheet) const
{
    const clsEstData &it = document.estm(sheet);
    return std::max(capacity(it.mLebel(), it.isPartHead()) - it.numEnd(), 0);
}

int LineRack::capacity(int level, bool isPartHead) const
{
    if (document.ex < 1)
        return level == 0 ? 50 : company.DosCompat ? 48 : 250;
    return isPartHead ? document.estm(0).mostParts() : clsEstData::lastLine;
}

// The line only waits for what is typed there, and is no step.
LineRack::Result LineRack::append(int id)
{
    document.history.keepSoFar();
    const Result result = add(id, document.estm(id).numEnd() + 1, 1, Guard::Append);
    document.history.settle();
    return result;
}

LineRack::Result LineRack::add(int id, int line, int count, Guard::Change change)
{
    clsEstData &sheet = document.estm(id);
    if (sheet.missing || count < 1 || line < 1 || line > sheet.numEnd() + 1)
        return Empty;
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold)
        return Busy;
    if (!document.guard->allows(change))
        return Refused;
    if (count > room(id))
        return Full;
    if (change == Guard::Append && !sheet.isPartHead()) {
        const QScopedValueRollback unchanged(sheet.dirty);
        sheet.numEnd(line);
        prepareLines(sheet, line, 1);
        if (sheet.isOldBreakdown())
            document.tree.addItem(id, line);
        document.panels->appended(id);
        return Done;
    }
    const auto below = partSheets(sheet);
    if (!below)
        return Unreadable;
    sheet.MoveLine(line, count);
    LineReferences::inserted(sheet, line, count);
    prepareLines(sheet, line, count);
    changeParts(sheet, *below, line, count);
    document.tree.TreeIns(id, line, count);
    done(sheet);
    return Done;
}

LineRack::Result LineRack::takeOut(int id, int first, int count, Fate fate)
{
    clsEstData &sheet = document.estm(id);
    count = std::min(count, sheet.numEnd() - first + 1);
    if (sheet.missing || first < 1 || count < 1)
        return Empty;
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold)
        return Busy;
    if (!document.guard->allows(Guard::Delete))
        return Refused;
    const auto below = partSheets(sheet);
    if (!below)
        return Unreadable;
    // Of a whole part head nothing is left that its parts could come back to.
    const bool wholeHead = sheet.isPartHead() && count == sheet.numEnd();
    if (fate != Fate::Gone || (wholeHead && id == origin))
        RackErase();
    const LineReferences::Origin was = LineReferences::origin(sheet, first);
    const QList<int> leaving = was.lines.sliced(first, count);
    std::erase_if(gone, [&](const Gone &each) { // It had come back, and may now be cut.
        return each.level == 0 && leaving.contains(each.place.lines[each.place.first]);
    });
    const std::vector<bool> areNamed = LineReferences::areNamed(sheet, first, count);
    for (int line = first; line < first + count; ++line)
        if (sheet.kind(line).showsSum() || (fate == Fate::Rack && areNamed[size_t(line - first)]))
            gone.push_back({sheet.kind(line).sumLevel, {line, was.lines}});
    isTouched = true;
    if (fate != Fate::Gone && !wholeHead) {
        isWhole = loadBelow(sheet, first, count);
        keep(sheet, first, count, *below);
        before = was;
    }
    else if (wholeHead || !sheet.isPartHead()) {
        for (int line = first; line < first + count; ++line)
            if (sheet.son(line) > 0)
                document.release(sheet.son(line));
    }
    if (wholeHead) {
        sheet.hBui({});
        document.keepHeader(id);
    }
    sheet.MoveLine(first, -count);
    LineReferences::removed(sheet, was, count);
    changeParts(sheet, *below, first, -count);
    document.tree.TreeDel(id, first, first + count - 1);
    done(sheet);
    if (fate != Fate::Gone && !isWhole) // What could not be read cannot come back from anywhere but the file.
        document.history.clear();
    return Done;
}

bool LineRack::loadBelow(const clsEstData &sheet, int first, int count)
{
    for (int line = first; line < first + count && !sheet.isPartHead(); ++line)
        if (sheet.hasSheetBelow(line))
            if (const int below = document.below(sheet.id, line); below < 1 || !document.allSheets(below))
                return false;
    return true;
}

void LineRack::keep(const clsEstData &sheet, int first, int count, const std::vector<int> &withParts)
{
    origin = sheet.id;
    width = sheet.Bnum;
    for (int line = first; line < first + count; ++line) {
        lines.push_back(sheet.line(line));
        if (sheet.son(line) > 0 && !sheet.isPartHead())
            setUse(sheet.son(line), sheet.id + 1);
    }
    parts = columnsIn(withParts, first, count);
}

LineRack::Result LineRack::restore(int id, int line)
{
    clsEstData &sheet = document.estm(id);
    if (lines.empty())
        return Empty;
    const auto hold = document.lock.take(EditingLock::Typing);
    if (!hold)
        return Busy;
    if (!document.guard->allows(Guard::Revive))
        return Refused;
    if (id != origin || sheet.missing)
        return OtherSheet;
    const int count = int(lines.size());
    if (count > room(id))
        return Full;
    if (sheet.Bnum != width)
        return OtherParts;
    const auto below = partSheets(sheet);
    if (!below)
        return Unreadable;

    line = std::clamp(line, 1, sheet.numEnd() + 1);
    sheet.MoveLine(line, count);
    LineReferences::inserted(sheet, line, count);
    for (int each = 0; each < count; ++each)
        sheet.restore(line + each, lines[size_t(each)]);
    LineReferences::arrived(sheet, before, line, count);
    changeParts(sheet, *below, line, count);
    fillColumns(*below, line, parts);
    for (const SheetLine &each : lines)
        if (each.son > 0)
            setUse(each.son, 0);
    sheet.relink();
    document.carry(sheet);
    document.tree.TreeIns(id, line, count);
    clear();
    done(sheet);
    return Done;
}

std::optional<int> LineRack::formerPlace() const
{
    return origin < 0 ? std::nullopt : LineReferences::place(document.estm(origin), before, int(lines.size()));
}

void LineRack::fillPlaces()
{
    for (const auto &[level, place] : gone)
        for (clsEstData &sheet : document.sheetsInMemory())
            if (const auto line = level == 0 ? LineReferences::successor(sheet, place) : std::nullopt)
                LineReferences::replaces(sheet, *line, place);
}

void LineRack::setKind(int id, int line, int mark)
{
    clsEstData &sheet = document.estm(id);
    const bool wasSubtotal = sheet.kind(line).showsSum();
    const LineReferences::Origin now = LineReferences::origin(sheet, line);
    isTouched = true;
    if (wasSubtotal && !LineKind::of(mark).showsSum())
        gone.push_back({sheet.kind(line).sumLevel, now});
    sheet.MidleTotal(line, mark);
    const auto identity = [](const Gone &each) { return each.place.lines[each.place.first]; };
    if (wasSubtotal || std::ranges::count(gone, now.lines[line], identity) > 0) // It is that one again.
        return;
    for (const Gone &removed : gone | std::views::reverse)
        if (removed.level == sheet.kind(line).sumLevel && LineReferences::replaces(sheet, line, removed.place))
            return;
}

void LineRack::setUse(int id, int use)
{
    clsEstData &sheet = document.estm(id);
    sheet.NonUse(use);
    if (use) {
        document.closePanels(id);
        document.panels->left(id);
    }
    else {
        sheet.dirty = true;
    }
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (const int son = sheet.son(line); son > 0 && document.estm(son).NonUse() != use)
            setUse(son, use);
}

void LineRack::RackErase()
{
    for (const auto &sheet : document.sheets)
        if (sheet->NonUse() > 0)
            sheet->NonUse(-1);
    clear();
}

void LineRack::leaveFile()
{
    if (document.ex == 0) // Such a document keeps all its sheets in memory.
        return;
    if (!isWhole) {
        RackErase();
        return document.history.clear();
    }
    for (const auto &sheet : document.sheets)
        if (sheet->NonUse() > 0)
            sheet->own.block = 0;
}

void LineRack::takeWords(const UnitWords &before, const UnitWords &now)
{
    if (!isWhole)
        return RackErase();
    isTouched = true;
    UnitTranslation units(before, now);
    for (SheetLine &line : lines)
        units.translate(line.side);
}

void LineRack::forgetSheet(int id)
{
    if (id == origin)
        RackErase();
}

void LineRack::clear()
{
    isTouched = true;
    lines.clear();
    parts = {};
    origin = -1;
    isWhole = true;
}

void LineRack::done(clsEstData &sheet)
{
    sheet.dirty = true;
    document.renumber(sheet);
    document.panels->sheetChanged(sheet.id);
    document.coverView->taxAdjust();
}

// Part heads

PartColumns LineRack::columnsIn(const std::vector<int> &sheets, int first, int count)
{
    PartColumns found;
    for (const int id : sheets) {
        clsEstData &sheet = document.estm(id);
        auto &[was, lines] = found.sheets.emplace_back(LineReferences::origin(sheet, 1));
        for (int line = 1; line <= sheet.numEnd(); ++line)
            for (const Side side : bothSides) {
                std::vector<PartCells> all = sheet.line(line).side[side].parts;
                all.resize(size_t(sheet.Bnum));
                lines.resize(size_t(line));
                lines.back()[side].assign(all.begin() + first - 1, all.begin() + first - 1 + count);
            }
    }
    return found;
}

void LineRack::fillColumns(const std::vector<int> &sheets, int first, const PartColumns &columns)
{
    for (const int id : sheets) {
        clsEstData &sheet = document.estm(id);
        const auto kept = std::ranges::find_if(
            columns.sheets, [&](const PartColumns::Sheet &of) { return LineReferences::isHome(sheet, of.was); });
        if (kept == columns.sheets.end())
            continue;
        const std::vector<int> places = LineReferences::placesNow(sheet, kept->was);
        for (int line = 1; line < int(places.size()); ++line)
            for (const Side side : bothSides) {
                SideCells cells{.parts = kept->lines[size_t(line) - 1][side]};
                LineReferences::follow(cells, line, kept->was, places);
                if (places[size_t(line)] > 0)
                    sheet.restoreParts(places[size_t(line)], side, first, cells.parts);
            }
        sheet.calculateAll();
    }
    for (const int id : sheets)
        document.carry(document.estm(id));
}

std::optional<PartColumns> LineRack::columns(int head, int first, int count)
{
    const auto below = partSheets(document.estm(head));
    return below ? std::optional(columnsIn(*below, first, count)) : std::nullopt;
}

LineRack::Result LineRack::fillParts(int head, int first, const PartColumns &columns)
{
    const auto below = partSheets(document.estm(head));
    if (!below)
        return Unreadable;
    fillColumns(*below, first, columns);
    done(document.estm(head));
    return Done;
}

std::optional<std::vector<int>> LineRack::partSheets(const clsEstData &head)
{
    std::vector<int> below;
    if (!head.isPartHead())
        return below;
    const auto sheets = document.allSheets(head.id);
    if (!sheets)
        return {};
    for (const clsEstData *sheet : *sheets | std::views::drop(1) | std::views::reverse)
        below.push_back(sheet->id);
    return below;
}

// The lines of a part head, and those of an old file's breakdown, are lump sums from the start.
void LineRack::prepareLines(clsEstData &sheet, int first, int count)
{
    if (!sheet.isPartHead() && !sheet.isOldBreakdown())
        return;
    const int like = first == 1 ? count + 1 : 1;
    for (int line = first; line < first + count; ++line) {
        if (sheet.isPartHead()) { // All lines lead to the same sheet.
            sheet.at(line).son = sheet.son(like);
            sheet.at(line).below = sheet.has(like) ? sheet.line(like).below : SheetAttributes();
        }
        sheet.Unit(line, Side::Estimate, sheet.isPartHead() ? document.flags.SetUnit : oldItemUnit);
        sheet.Unit(line, Side::Cost, sheet.SetSameUnit(line, Side::Cost));
        for (const Side side : bothSides)
            sheet.peace(line, side, 1);
    }
}

void LineRack::changeParts(clsEstData &head, const std::vector<int> &sheets, int first, int count)
{
    if (!head.isPartHead())
        return;
    for (const int id : sheets) {
        clsEstData &sheet = document.estm(id);
        for (int gone = first; gone < first - count; ++gone)
            document.closePanels(id, gone);
        sheet.BuiIns(first, count);
        const auto moved = [&](int part) { // From a removed part it leads to one that is left.
            return part < first ? part : std::clamp(part + count, std::min(first, sheet.Bnum), sheet.Bnum);
        };
        sheet.Bpos(moved(sheet.Bpos()));
        for (int panel = 0; panel <= document.MaxDetail; ++panel)
            if (clsEstMdi &view = document.Ewn(panel); view.nephew == id)
                view.Bpos = moved(view.Bpos);
        document.keepHeader(id);
    }
    for (const int id : sheets) {
        document.carry(document.estm(id));
        document.panels->sheetChanged(id);
    }
}
