#include "clsEstimate.h"

#include "section_numbers.h"
#include "shell/members/member_file.h"

#include <QScopedValueRollback>
#include <QScopeGuard>

// A damaged file may ask for any number.
static constexpr qint64 mostPartCells = 4'000'000;
static constexpr int levelsOfOldFiles = 2;

EditingLock::Hold clsEstimate::WaitForSaving(EditingLock::Use use)
{
    auto hold = lock.take(use);
    if (hold && delayed.DelayOn())
        delayed.DelayTimer();
    return hold;
}

void clsEstimate::InitAll()
{
    partCells = 0;
    sheets.clear();
    sheets.push_back(std::make_unique<clsEstData>(this));
    estm(0).estEX(ex);
    views.fill({});
    cover = {};
    rack.clear();
    history.clear();
    delayed.clear();
    tree.reset();
}

void clsEstimate::clearSheets(int sizeClass)
{
    clsEstData &breakdown = estm(0);
    rack.RackErase();
    history.clear();
    delayed.clear();
    tree.TreeDel(0, 1, clsEstData::lastLine);
    for (int line = 1; line <= breakdown.numEnd(); ++line)
        if (breakdown.son(line) > 0)
            release(breakdown.son(line));
    partCells = 0;
    ex = sizeClass;
    breakdown.estEX(ex);
    breakdown.numEnd(0);
    breakdown.at(0).identity = newIdentity(); // No line that comes now stands for one that was deleted.
    breakdown.hUnitCls(0);
    breakdown.dirty = true;
    panels->sheetChanged(0);
}

void clsEstimate::giveOut()
{
    if (flags.Locked || std::ranges::any_of(cover.permits, [](const Permit &stamp) { return stamp.number != 0; }))
        return;
    const Payments now = cover.payments();
    const Money paidBefore = cover.givenOut.value_or(now.paid); // What came since then is still a payment.
    const Money paid = abs(paidBefore) < abs(now.paid) ? paidBefore : now.paid;
    if (cover.givenOut == paid && cover.agreed == now)
        return;
    cover.agree(now);
    cover.agreed = now; // What was agreed of lines that are missing ends with the paper that does not ask for them.
    cover.givenOut = paid;
    flags.FaceDirty = true;
    history.settleCover();
}

MemberRank clsEstimate::PermissionRank() const
{
    MemberRank highest;
    for (const Permit &permit : cover.permits) {
        const MemberRank rank = basBrisk::rankOn(permit.number, permit.regdate);
        if (permit.number != 0 && rank.isKnown() && (!highest.isKnown() || rank.outranks(highest)))
            highest = rank;
    }
    return highest;
}

bool clsEstimate::hasUnwrittenText() const
{
    const auto isUnwritten = [](const auto &sheet) {
        return sheet->dirty && !sheet->NonUse();
    }; // The rack is not stored.
    return flags.FaceDirty || std::ranges::any_of(sheets, isUnwritten);
}

int clsEstimate::GetNewId()
{
    int id = 1;
    while (id <= UboundEstm() && (estm(id).NonUse() >= 0 || history.needs(id)))
        ++id;
    if (id > UboundEstm())
        sheets.emplace_back();
    sheets[size_t(id)] = std::make_unique<clsEstData>(this, id);
    estm(id).estEX(ex);
    return id;
}

// The new sheet below the line takes its attributes from there.
int clsEstimate::createBelow(int above, int line)
{
    if (estm(above).mLebel() + 1 >= flags.EstDepth)
        return -1;
    const auto isFree = [this](int id) { return estm(id).NonUse() < 0 && !history.needs(id); };
    const auto isFull = [&] {
        return UboundEstm() >= clsEstData::lastLine &&
               std::ranges::none_of(std::views::iota(1, UboundEstm() + 1), isFree);
    };
    if (isFull())
        history.clear(); // It may hold many that are gone.
    if (isFull())
        return -1;
    const bool isHead = estm(above).isPartHead();
    if (isHead && estm(above).numEnd() > estm(above).mostParts())
        return -1;
    const int id = GetNewId();
    clsEstData &mother = estm(above), &sheet = estm(id);
    sheet.Mother = above;
    sheet.own.level = mother.mLebel() + 1;
    sheet.own.line = line;
    sheet.takeAttributes(mother.attributesBelow(line));
    sheet.widths = mother.widths;
    if (isHead || mother.Bnum > 0) {
        sheet.own.part = PartMark::Below;
        sheet.Btop = isHead ? mother.mLebel() : mother.Btop;
        sheet.Bpos(isHead ? line : mother.Bpos());
        sheet.BuiIns(1, isHead ? mother.numEnd() : mother.Bnum);
    }
    else {
        sheet.isStray = sheet.isBelowPartHead();
    }
    mother.son(line, id);
    return id;
}

int clsEstimate::ItemPush(int above, int line)
{
    clsEstData &mother = estm(above);
    if (mother.missing || line < 1 || mother.hasSheetBelow(line))
        return -1;
    if (mother.mLebel() + 1 >= (ex == 0 ? std::min(flags.EstDepth, levelsOfOldFiles) : flags.EstDepth))
        return -1;
    const int id = createBelow(above, line);
    if (id < 0)
        return id;
    estm(id).own.decimals = cover.entry.decimals;
    renumber(mother);
    tree.addItem(above, line);
    return id;
}

void clsEstimate::renumber(clsEstData &sheet)
{
    sheet.ReNumber();
    if (flags.NumberSkip)
        tree.TreeNumbering();
}

int clsEstimate::below(int above, int line)
{
    clsEstData &mother = estm(above);
    int id = mother.son(line);
    if (id > 0)
        return estm(id).missing && !load(estm(id)) ? -1 : id;
    const int block = mother.LSec(line);
    if (block < 1)
        return -1;
    for (int level = 1; level <= mother.mLebel(); ++level)
        if (mother.hSec(level) == block) // leads back to where it comes from
            return -1;
    id = createBelow(above, line);
    if (id < 0)
        return id;
    clsEstData &sheet = estm(id);
    sheet.own.block = block;
    sheet.missing = true;
    return load(sheet) ? id : -1;
}

// A sheet with parts is read with as many as it was stored with, and then takes those that came since.
bool clsEstimate::load(clsEstData &sheet)
{
    const auto done = qScopeGuard([&] { history.loaded(sheet); });
    const int parts = sheet.Bnum;
    sheet.numEnd(0);
    sheet.Bnum = sheet.isBelowPartHead() ? std::clamp(sheet.own.parts, 0, sheet.mostParts()) : 0;
    {
        const QScopedValueRollback reading(sheet.unCalc, true);
        sheet.missing = !store->read(sheet);
    }
    const qint64 cells = qint64(sheet.numEnd()) * std::max(sheet.Bnum, parts);
    if (sheet.missing || partCells + cells > mostPartCells) {
        sheet.numEnd(0); // What is left of it must not pass for the whole.
        sheet.missing = true;
        sheet.Bnum = parts;
        return false;
    }
    partCells += cells;
    sheet.dirty = false;
    if (sheet.Bnum != parts) {
        sheet.BuiIns(std::min(sheet.Bnum, parts) + 1, parts - sheet.Bnum);
        estm(sheet.Mother).dirty = true; // The next reader must count as this sheet will be written.
    }
    return true;
}

std::optional<std::vector<clsEstData *>> clsEstimate::allSheets(int top)
{
    std::vector<clsEstData *> found{&estm(top)};
    for (int line = 1; line <= estm(top).lastWithSheet(); ++line)
        if (estm(top).hasSheetBelow(line)) {
            const int id = below(top, line);
            const auto own = id < 1 ? std::nullopt : allSheets(id);
            if (!own)
                return {};
            found.insert(found.end(), own->begin(), own->end());
        }
    return found;
}

bool clsEstimate::takeWords(const UnitWords &words)
{
    const UnitWords before = flags.words();
    if (words == before)
        return true;
    if (!allSheets())
        return false;
    for (const auto &sheet : sheets) { // also those of deleted lines, which may come back
        UnitTranslation units(before, words);
        sheet->dirty = sheet->dirty || !sheet->NonUse(); // The file may have the former ditto mark.
        for (int line = 1; line <= sheet->numEnd() && sheet->NonUse() >= 0; ++line) {
            SheetLine next = sheet->line(line);
            units.translate(next.side);
            if (next.side != sheet->line(line).side)
                sheet->exchange(line, next);
        }
    }
    flags.SetUnit = words.lumpSum;
    flags.SameUnit = words.ditto;
    rack.takeWords(before, words);
    return true;
}

int clsEstimate::LinePush(int above, int line)
{
    const int id = below(above, line);
    if (id > 0) {
        const clsEstData &mother = estm(above);
        if (mother.isPartHead())
            estm(id).Bpos(line);
        else
            estm(id).Bpos(mother.Bpos());
    }
    return id;
}

void clsEstimate::unlink(int id)
{
    clsEstData &sheet = estm(id);
    tree.TreeDel(id, 1, clsEstData::lastLine, false); // The lines of a part head keep their own items.
    if (sheet.Mother >= 0) {
        clsEstData &mother = estm(sheet.Mother);
        mother.forgetBelow(sheet.own.line);
        if (!mother.isPartHead() && !mother.isOldBreakdown()) // each of its lines keeps an item
            tree.TreeDel(mother.id, sheet.own.line, sheet.own.line, false);
        renumber(mother);
    }
    release(id);
}

void clsEstimate::release(int id)
{
    clsEstData &sheet = estm(id);
    if (sheet.NonUse() < 0)
        return;
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (sheet.son(line) > 0)
            release(sheet.son(line));
    closePanels(id);
    rack.forgetSheet(id);
    sheet.NonUse(-1);
    panels->left(id);
}

bool clsEstimate::isShown(int id) const
{
    return std::any_of(views.begin() + 1, views.end(), [&](const clsEstMdi &view) { return view.nephew == id; });
}

QString clsEstimate::sNumber(int id, int number, int level) const
{
    const clsEstData &sheet = estm(id);
    if (level < 0)
        level = sheet.mLebel();
    if (flags.NumberSkip) {
        const clsEstData *const owner = sheet.above(level);
        number = (owner ? *owner : sheet).sNum(number);
    }
    return basEstimate::SecNumber(level, number, flags.TopAbc);
}

void clsEstimate::keepHeader(int id)
{
    const clsEstData &sheet = estm(id);
    if (sheet.Mother < 0)
        return;
    clsEstData &mother = estm(sheet.Mother);
    const int line = mother.isPartHead() ? 1 : sheet.own.line;
    mother.dirty = mother.dirty || !mother.line(line).below.saysSameAs(sheet.attributes());
}

void clsEstimate::closePanels(int id, int part)
{
    for (int panel = 0; panel <= MaxDetail; ++panel)
        if (clsEstMdi &view = Ewn(panel); view.nephew == id && (!part || view.Bpos == part)) {
            view.nephew = -1;
            panels->closed(panel);
        }
}

void clsEstimate::carry(const clsEstData &below)
{
    if (below.NonUse() || below.missing || below.own.cut || below.Mother < 0)
        return;
    clsEstData &mother = estm(below.Mother);
    const bool isHead = mother.isPartHead();
    const int line = isHead ? 1 : below.own.line;
    if (mother.son(line) != below.id || !mother.takeSum(below))
        return;
    if (isHead)
        panels->sheetChanged(mother.id);
    else
        panels->lineChanged(mother.id, line);
    carry(mother);
}

int clsEstimate::FindDetail(const QList<int> &position) const
{
    const int level = int(position.size()) - 1;
    for (int panel = 0; panel <= MaxDetail; ++panel) {
        const int id = Ewn(panel).nephew;
        if (id < 0 || id > UboundEstm() || estm(id).mLebel() != level)
            continue;
        int same = 0;
        while (same <= level && position[same] == estm(id).hNumOf(same, Ewn(panel).Bpos))
            ++same;
        if (same > level)
            return panel;
    }
    return -1;
}

int clsEstimate::FindDetail(int panel) const
{
    const int above = Ewn(panel).nephew;
    const int id = above < 0 ? -1 : estm(above).son(Ewn(panel).Number);
    const bool isHead = id > 0 && estm(above).isPartHead();
    for (int other = 0; other <= MaxDetail && id > 0; ++other)
        if (other != panel && Ewn(other).nephew == id && (!isHead || Ewn(other).Bpos == Ewn(panel).Number))
            return other;
    return -1;
}
