#include "undo_history.h"

#include "clsEstimate.h"
#include "part_table.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <set>
#include <utility>

static constexpr size_t mostSteps = 100;
static constexpr size_t mostBytes = 200'000'000;

// States

struct UndoHistory::CoverState {
    explicit CoverState(const clsEstimate &of) : cover(of.cover), flags(of.flags) {}

    Payments payments() const // as they were typed; they follow the lines
    {
        const Payments now = cover.payments();
        return now == cover.followed ? cover.agreed : now;
    }
    QStringList texts() const
    {
        QStringList typed = cover.Face;
        typed[Cover::IssueDate].clear();
        for (const int follows : Cover::amounts)
            typed[follows].clear();
        return typed;
    }
    auto settings() const { return std::tuple(cover.entry, flags.words(), flags.TopAbc, flags.NumberSkip); }
    auto others() const { return std::tuple(texts(), cover.issueDate, settings()); }
    bool isSameAs(const CoverState &other) const
    {
        return payments() == other.payments() && others() == other.others();
    }
    int fieldIn(const CoverState &other) const // that was typed; -1: none
    {
        const QStringList before = texts(), after = other.texts();
        const auto typed = std::ranges::mismatch(before, after).in1;
        return cover.issueDate != other.cover.issueDate               ? Cover::IssueDate
               : typed != before.end()                                ? int(typed - before.begin())
               : payments() == other.payments()                       ? -1
               : payments().received() == other.payments().received() ? Cover::Later
                                                                      : Cover::Received;
    }

    Cover cover;
    DocumentFlags flags;
};

struct UndoHistory::Sheet {
    explicit Sheet(const clsEstData &of)
        : unused(of.unused), Mother(of.Mother), Bnum(of.Bnum), Btop(of.Btop), own(of.own),
          countedBefore(of.countedBefore)
    {}
    // The line by which the sheet is reached is known to the sheet above.
    template<class Of> bool saysSameAs(const Of &other) const
    {
        const auto said = [](const auto &of) {
            return std::tie(of.unused, of.Mother, of.Bnum, of.Btop, of.own.level, of.own.cut, of.own.print,
                            of.own.upperUnit, of.own.part, of.own.decimals.estimate, of.own.decimals.cost);
        };
        return said(*this) == said(other);
    }

    int unused, Mother, Bnum, Btop;
    clsEstData::Level own;
    decltype(clsEstData::countedBefore) countedBefore;
    std::vector<std::shared_ptr<SheetLine>> lines; // Those that did not change are the same in the next state.
};

struct UndoHistory::State {
    std::vector<std::shared_ptr<const Sheet>> sheets; // by index
    std::vector<bool> dirty;
    std::shared_ptr<const CoverState> cover;
    std::shared_ptr<const RackContent> rack;
    BySide<Money> totals;

    struct {
        Changes changes;
        // Each time that it was kept it had changed the cover from the one to the other.
        std::vector<std::pair<std::shared_ptr<const CoverState>, std::shared_ptr<const CoverState>>> covers;
        size_t bytes = 0;
    } step; // that has led here

    const Sheet *sheet(int id) const { return size_t(id) < sheets.size() ? sheets[size_t(id)].get() : nullptr; }
    const Sheet *usedSheet(int id) const { return sheet(id) && sheet(id)->unused == 0 ? sheet(id) : nullptr; }
};

UndoHistory::UndoHistory(clsEstimate &owner) : document(owner) {}
UndoHistory::~UndoHistory() = default;

void UndoHistory::clear()
{
    states.clear();
    read.clear();
    done = 0;
    isOpen = false;
}

namespace {

// The lines of a sheet are the same at both ends. What is left came, went or changed places.
struct Cut {
    size_t at, went, came;

    std::optional<size_t> former(size_t line) const
    {
        return line < at ? std::optional(line) : line < at + came ? std::nullopt : std::optional(line + went - came);
    }
};

template<class Same> Cut cutBetween(size_t before, size_t now, const Same &isSame)
{
    const size_t both = std::min(before, now);
    size_t first = std::min(both, size_t(1)), last = 0;
    while (first < both && isSame(first, first))
        ++first;
    while (first + last < both && isSame(before - 1 - last, now - 1 - last))
        ++last;
    return {first, before - last - first, now - last - first};
}

size_t bytesOf(const SheetLine &line)
{
    return sizeof line + (line.side.estimate.parts.size() + line.side.cost.parts.size()) * sizeof(PartCells);
}

}

// The sheet below the line, or 0. One that is only in the file is told by its block there, below 0.
int UndoHistory::below(const SheetLine &line) const
{
    if (line.son > 0 || line.below.block <= 0)
        return std::max(line.son, 0);
    const auto sheet = read.find(line.below.block);
    return sheet == read.end() ? -line.below.block : sheet->second;
}

std::shared_ptr<const UndoHistory::Sheet> UndoHistory::sheetNow(int id) const
{
    const clsEstData &sheet = document.estm(id);
    if (sheet.unused < 0)
        return {};
    const Sheet *const was = states.empty() ? nullptr : states[done]->sheet(id);
    const bool hasSameHead = was && was->saysSameAs(sheet) && was->countedBefore == sheet.countedBefore;
    if (hasSameHead && sheet.touched.first > sheet.touched.last)
        return states[done]->sheets[size_t(id)];

    const auto isUntouched = [&](size_t before, size_t number) {
        return before == number && !sheet.isTouched(int(number));
    };
    const Cut cut = cutBetween(was ? was->lines.size() : 0, sheet.lines.size(), [&](size_t before, size_t number) {
        return isUntouched(before, number) || was->lines[before]->identity == sheet.lines[number].identity;
    });
    auto now = std::make_shared<Sheet>(sheet);
    now->lines.reserve(sheet.lines.size());
    for (size_t number = 0; number < sheet.lines.size(); ++number) {
        const SheetLine &line = sheet.lines[number];
        const auto former = cut.former(number);
        const auto kept = former ? was->lines[*former] : nullptr;
        if (kept && isUntouched(*former, number)) {
            now->lines.push_back(kept);
        }
        else if (kept && below(*kept) == below(line) && kept->side == line.side) {
            kept->son = line.son; // This is no step, so all states have it.
            kept->below = line.below;
            now->lines.push_back(kept);
        }
        else {
            now->lines.push_back(std::make_shared<SheetLine>(line));
        }
    }
    return hasSameHead && now->lines == was->lines ? states[done]->sheets[size_t(id)] : now;
}

UndoHistory::State UndoHistory::now() const
{
    const bool hasSameRack = !states.empty() && !document.rack.isTouched;
    const RackContent &rack = document.rack;
    State now{.cover = std::make_shared<CoverState>(document),
              .rack = hasSameRack ? states[done]->rack : std::make_shared<RackContent>(rack),
              .totals = {document.Total(Side::Estimate), document.Total(Side::Cost)}};
    for (int id = 0; id <= document.UboundEstm(); ++id) {
        now.sheets.push_back(sheetNow(id));
        now.dirty.push_back(document.estm(id).dirty);
    }
    return now;
}

void UndoHistory::loaded(const clsEstData &sheet)
{
    if (states.empty())
        return;
    read[sheet.own.block] = sheet.id;
    const Sheet *const was = states[done]->sheet(sheet.id);
    const auto now = sheetNow(sheet.id);
    for (const auto &state : states) {
        state->sheets.resize(std::max(state->sheets.size(), size_t(sheet.id) + 1));
        if (auto &known = state->sheets[size_t(sheet.id)]; known.get() == was)
            known = now;
    }
}

bool UndoHistory::needs(int sheet) const
{
    return std::ranges::any_of(states, [sheet](const auto &state) { return state->sheet(sheet) != nullptr; });
}

void UndoHistory::settleCover()
{
    if (!states.empty())
        states[done]->cover = std::make_shared<CoverState>(document);
}

// What differs between two states

UndoHistory::Changes UndoHistory::changes(const State &from, const State &to)
{
    using Lines = std::vector<std::shared_ptr<SheetLine>>;
    static const Lines none(1);
    const auto linesOf = [](const Sheet *sheet) -> const Lines & { return sheet ? sheet->lines : none; };
    Changes found{.before = from.totals, .after = to.totals};
    for (int id = 0; id < int(std::max(from.sheets.size(), to.sheets.size())); ++id) {
        const Lines &was = linesOf(from.usedSheet(id)), &is = linesOf(to.usedSheet(id));
        if (&was == &is)
            continue;
        const Cut cut = cutBetween(was.size(), is.size(), [&](size_t before, size_t now) {
            return was[before] == is[now] || was[before]->identity == is[now]->identity;
        });
        for (size_t line = cut.at; line < cut.at + cut.went; ++line)
            found.lines.push_back({id, int(line), was[line], {}});
        for (size_t line = 1; line < is.size(); ++line)
            if (const auto former = cut.former(line); !former || was[*former] != is[line])
                found.lines.push_back({id, int(line), former ? was[*former] : nullptr, is[line]});
    }
    return found;
}

// A sheet that is only in the file may be another one there when a step would give its line back.
bool UndoHistory::losesSheet(const Changes &changes) const
{
    std::set<int> before, after;
    for (const Line &line : changes.lines) {
        before.insert(line.before ? std::min(below(*line.before), 0) : 0);
        after.insert(line.after ? std::min(below(*line.after), 0) : 0);
    }
    return !std::ranges::includes(after, before);
}

// A unit alone is not worth storing, but somebody may just have typed it.
static bool isBlank(const SheetLine &line)
{
    const auto &[estimate, cost] = line.side;
    return clsEstData::isBlank(estimate) && clsEstData::isBlank(cost) && estimate.unit.isEmpty();
}

bool UndoHistory::leadsNowhere(const SheetLine &line) const
{
    const int id = below(line);
    if (id <= 0)
        return id == 0;
    const clsEstData &sheet = document.estm(id);
    return !sheet.missing && !sheet.isPartHead() && std::ranges::all_of(sheet.lines, [this](const SheetLine &each) {
        return isBlank(each) && leadsNowhere(each);
    });
}

// The cost side takes over the unit by itself.
static bool saysSame(BySide<SideCells> one, BySide<SideCells> other)
{
    for (auto *of : {&one, &other})
        if (std::exchange(of->cost.repeats, false) || of->cost.unit == of->estimate.unit)
            of->cost.unit.clear();
    return one == other;
}

// Empty sheets come and go while somebody looks around.
bool UndoHistory::isReal(const State &from, const State &to) const
{
    const auto isNothing = [&](const Line &line) {
        const SheetLine &before = line.before ? *line.before : *line.after, &after = line.after ? *line.after : before;
        const bool leadsAlike = below(before) == below(after) || (leadsNowhere(before) && leadsNowhere(after));
        if (line.before && line.after)
            return leadsAlike && saysSame(before.side, after.side);
        const bool hasSheetStayed = (line.before ? to : from).usedSheet(line.sheet);
        return !hasSheetStayed && !document.estm(line.sheet).isPartHead() && isBlank(before) && leadsNowhere(before);
    };
    const auto hasOtherHead = [&](int id) {
        const Sheet *const was = from.usedSheet(id), *const is = to.usedSheet(id);
        return was && is && !was->saysSameAs(*is);
    };
    return !from.cover->isSameAs(*to.cover) || !std::ranges::all_of(to.step.changes.lines, isNothing) ||
           std::ranges::any_of(std::views::iota(0, int(to.sheets.size())), hasOtherHead);
}

// Saving puts 〃 for a unit that stands above, too.
bool UndoHistory::isTakenBack(const State &now) const
{
    const auto isSame = [&](const Line &line) {
        if (!line.before || !line.after)
            return false;
        BySide<SideCells> before = line.before->side;
        before.estimate.repeats = line.after->side.estimate.repeats;
        return saysSame(before, line.after->side);
    };
    const std::vector<Line> &lines = now.step.changes.lines;
    return !lines.empty() && std::ranges::all_of(lines, isSame) && states[done]->cover->isSameAs(*now.cover);
}

// The cursor goes to the line where somebody has worked, else to the first that has changed. Whoever has changed
// settings stays where he did so.
UndoPlace UndoHistory::placeOf(const State &state) const
{
    const auto &[changes, covers, bytes] = state.step;
    const auto &[before, after] = covers.back();
    const bool isOnCover = document.dtIndex < 0;
    if (const int field = before->fieldIn(*after); field >= 0 && (isOnCover || changes.lines.empty()))
        return {.field = field};
    const clsEstMdi &view = document.Ewn(document.dtIndex);
    const auto rank = [&](const Line &line) {
        const clsEstData &sheet = document.estm(line.sheet);
        const bool isHere = !isOnCover && line.sheet == view.nephew, isMoved = !line.before || !line.after;
        return std::tuple(!sheet.NonUse(), isHere, sheet.mLebel(), isMoved, isHere && line.line == view.Number);
    };
    const auto best = std::ranges::max_element(changes.lines, {}, rank);
    const Sheet *const was = states[done]->sheet(view.nephew), *const is = state.sheet(view.nephew);
    const bool areSettings = before->settings() != after->settings() || (was && is && !was->saysSameAs(*is));
    if (areSettings || best == changes.lines.end() || document.estm(best->sheet).NonUse())
        return isOnCover ? UndoPlace{.field = Cover::Name}
                         : UndoPlace{.sheet = std::max(view.nephew, 0),
                                     .line = std::max(view.Number, 1),
                                     .part = view.Bpos,
                                     .display = view.Bdsp};

    UndoPlace place{.sheet = best->sheet, .line = best->line, .part = document.estm(best->sheet).Bpos()};
    if (view.gk && best->before && best->after && best->before->side.estimate == best->after->side.estimate)
        place.side = Side::Cost;
    if (!isOnCover && best->sheet == view.nephew) {
        place.col = view.DBcol;
        place.part = view.Bpos;
        place.display = view.Bdsp;
    }
    return place;
}

UndoHistory::Changes UndoHistory::changes() const
{
    return states.empty() ? Changes() : changes(*states[isOpen ? done - 1 : done], now());
}

UndoHistory::Changes UndoHistory::undoneChanges() const
{
    return canRedo() ? states[done + 1]->step.changes : Changes();
}

// Steps

bool UndoHistory::endStep()
{
    keep(Kind::Edit);
    return std::exchange(isOpen, false);
}

void UndoHistory::goOn()
{
    isOpen = canUndo() && !canRedo();
}

void UndoHistory::keepSoFar()
{
    if (!states.empty())
        keep(Kind::Edit);
}

void UndoHistory::settle()
{
    if (!states.empty())
        keep(Kind::ByItself);
}

void UndoHistory::keep(Kind kind)
{
    auto next = std::make_shared<State>(now());
    if (!states.empty())
        next->step.changes = changes(*states[done], *next);
    if (losesSheet(next->step.changes))
        clear();
    if (states.empty()) {
        states.push_back(next);
    }
    else if (kind == Kind::Edit && isReal(*states[done], *next)) {
        push(next);
    }
    else {
        next->step = std::move(states[done]->step);
        states[done] = next;
    }
    for (int id = 0; id <= document.UboundEstm(); ++id)
        document.estm(id).touched = {clsEstData::lastLine, 0};
    document.rack.isTouched = false;
}

void UndoHistory::push(const std::shared_ptr<State> &next)
{
    const auto cover = std::pair(states[done]->cover, next->cover);
    auto &[changed, covers, added] = next->step;
    if (std::exchange(isOpen, true)) { // It goes on.
        covers = std::move(states[done--]->step.covers);
        changed = changes(*states[done], *next);
        if (isTakenBack(*next)) { // by its own text box
            states.resize(done + 1);
            next->step = std::move(states[done]->step);
            states[done] = next;
            isOpen = false;
            return;
        }
    }
    ++stepsSoFar;
    states.resize(done + 1);
    covers.push_back(cover);
    changed.place = placeOf(*next);
    for (const Line &line : changed.lines)
        added += line.after ? bytesOf(*line.after) : 0;
    states.push_back(next);

    size_t bytes = 0;
    for (const auto &state : states | std::views::drop(1))
        bytes += state->step.bytes;
    for (; states.size() > 2 && (states.size() > mostSteps + 1 || bytes > mostBytes); states.pop_front())
        bytes -= states[1]->step.bytes;
    done = states.size() - 1;
}

// There and back

bool UndoHistory::undo()
{
    endStep();
    if (!canUndo())
        return false;
    const UndoPlace place = states[done]->step.changes.place;
    --done;
    goBack(*states[done + 1], *states[done]);
    settle();
    show(place);
    return true;
}

bool UndoHistory::redo()
{
    endStep();
    if (!canRedo())
        return false;
    ++done;
    goOnTo(*states[done - 1], *states[done]);
    settle();
    show(states[done]->step.changes.place);
    return true;
}

UndoHistory::TakenBack UndoHistory::takeBack()
{
    if (states.empty())
        return {};
    const State &before = *states[done];
    const auto taken = std::make_shared<State>(now());
    taken->step.covers = {{before.cover, taken->cover}};
    goBack(*taken, before);
    for (size_t id = 0; id < taken->dirty.size(); ++id)
        document.estm(int(id)).dirty = id < before.dirty.size() && before.dirty[id];
    document.flags.FaceDirty = before.cover->flags.FaceDirty;
    showAll();
    return taken;
}

void UndoHistory::repeat(const TakenBack &taken)
{
    if (!taken)
        return;
    goOnTo(*states[done], *taken);
    showAll();
}

void UndoHistory::goBack(const State &from, const State &to)
{
    hasLeftPayment = false;
    for (const auto &[before, after] : from.step.covers | std::views::reverse)
        changeCover(*after, *before);
    exchange(from, to);
}

void UndoHistory::goOnTo(const State &from, const State &to)
{
    hasLeftPayment = false;
    for (const auto &[before, after] : to.step.covers)
        changeCover(*before, *after);
    exchange(from, to);
}

// The item tree finds a sheet by the lines that lead there. So items go from the deepest sheet upward while the old
// lines still stand, and come from the highest one downward.
void UndoHistory::exchange(const State &from, const State &to)
{
    std::vector<int> changed;
    for (int id = 0; id <= document.UboundEstm(); ++id)
        if (from.sheet(id) != to.sheet(id))
            changed.push_back(id);
    const auto level = [this](int id) { return document.estm(id).mLebel(); };
    const auto items = [&](int id) { // The lines between these lead elsewhere.
        const Sheet *const was = from.usedSheet(id), *const is = to.usedSheet(id);
        if (!was || !is)
            return Cut{};
        return cutBetween(was->lines.size(), is->lines.size(), [&](size_t before, size_t now) {
            return was->own.part == is->own.part && below(*was->lines[before]) == below(*is->lines[now]);
        });
    };
    std::ranges::stable_sort(changed, std::greater(), level);
    for (const int id : changed)
        if (const auto [at, went, came] = items(id); went > 0)
            document.tree.TreeDel(id, int(at), int(at + went) - 1);
    std::map<clsEstMdi *, int> shown; // Each panel goes on with its part, whatever number that has then.
    for (int panel = 0; panel <= document.MaxDetail; ++panel)
        if (clsEstMdi &view = document.Ewn(panel); view.nephew >= 0)
            shown[&view] = partLine(document, view.nephew, view.Bpos);
    for (const int id : changed)
        put(to.sheet(id), document.estm(id));
    for (const auto &[view, line] : shown)
        if (!document.estm(view->nephew).NonUse())
            view->Bpos = partNow(document, view->nephew, line);
    for (const int id : changed)
        if (to.usedSheet(id))
            document.estm(id).relink();
        else if (from.usedSheet(id))
            document.panels->left(id);
    if (from.rack != to.rack) {
        static_cast<RackContent &>(document.rack) = *to.rack;
        document.rack.isTouched = true;
    }
    std::ranges::stable_sort(changed, {}, level);
    for (const int id : changed) {
        if (!to.usedSheet(id))
            continue;
        if (const auto [at, went, came] = items(id); came > 0)
            document.tree.TreeIns(id, int(at), int(came));
        document.estm(id).ReNumber();
        document.keepHeader(id);
    }
    document.tree.TreeNumbering();
}

void UndoHistory::put(const Sheet *state, clsEstData &sheet) const
{
    if (!state)
        return sheet.NonUse(-1);
    const bool stays = sheet.unused == 0 && state->unused == 0;
    const int block = stays ? sheet.own.block : 0; // Its place in the file may be another's.
    const int above = stays ? sheet.own.line : state->own.line;
    sheet.unused = state->unused;
    sheet.Mother = state->Mother;
    sheet.Bnum = state->Bnum;
    sheet.Btop = state->Btop;
    sheet.own = state->own;
    sheet.own.block = block;
    sheet.own.line = above;
    sheet.countedBefore = state->countedBefore;
    sheet.format = document.ex; // The file may have grown since.
    sheet.current = std::clamp(sheet.current, std::min(sheet.Bnum, 1), sheet.Bnum);
    sheet.sums = {};
    sheet.lines.resize(1);
    for (int number = 1; number < int(state->lines.size()); ++number) {
        const SheetLine &kept = *state->lines[size_t(number)];
        sheet.restore(number, kept);
        SheetLine &line = sheet.at(number);
        line.identity = kept.identity;
        if (const int id = below(kept); id > 0) { // It speaks for itself, and the line has to be written.
            line.son = id;
            line.below = {};
        }
    }
    sheet.touch(0, clsEstData::lastLine);
    sheet.dirty = sheet.unused == 0;
}

// What somebody else has changed since stays.
template<class T> static bool replace(T &value, const T &from, const T &to)
{
    const bool isKnown = from == to || value == from;
    if (from != to && isKnown)
        value = to;
    return isKnown;
}

void UndoHistory::changeCover(const CoverState &from, const CoverState &to)
{
    Cover &now = document.cover;
    DocumentFlags &flags = document.flags;
    const Payments shown = now.payments(), was = from.payments(), is = to.payments();
    if (was != is) {
        Payments typed = CoverState(document).payments();
        hasLeftPayment = !replace(typed, was, is) || hasLeftPayment;
        now.agreed = typed;
        now.followed = typed.withTotal(shown.total);
        now.followed.putInto(now.Face);
    }
    const QStringList before = from.texts(), after = to.texts();
    for (int field = 0; field < now.Face.size(); ++field)
        replace(now.Face[field], before.value(field), after.value(field));
    replace(now.issueDate, from.cover.issueDate, to.cover.issueDate);
    replace(now.typedTax, from.cover.typedTax, to.cover.typedTax);
    replace(now.stored, from.cover.stored, to.cover.stored);
    replace(now.entry, from.cover.entry, to.cover.entry);
    replace(flags.SetUnit, from.flags.SetUnit, to.flags.SetUnit);
    replace(flags.SameUnit, from.flags.SameUnit, to.flags.SameUnit);
    replace(flags.TopAbc, from.flags.TopAbc, to.flags.TopAbc);
    replace(flags.NumberSkip, from.flags.NumberSkip, to.flags.NumberSkip);
    flags.FaceDirty = flags.FaceDirty || !from.isSameAs(to);
}

void UndoHistory::showAll()
{
    std::vector<int> gone;
    for (int panel = 0; panel <= document.MaxDetail; ++panel)
        if (clsEstMdi &view = document.Ewn(panel);
            view.nephew >= 0 && (view.Bpos < 0 || document.estm(view.nephew).NonUse())) {
            view.nephew = -1;
            gone.push_back(panel);
        }
    for (const int panel : gone)
        document.panels->closed(panel);
    for (int panel = 0; panel <= document.MaxDetail; ++panel)
        if (const int id = document.Ewn(panel).nephew; id >= 0)
            document.panels->sheetChanged(id);
    document.coverView->taxAdjust();
}

void UndoHistory::show(UndoPlace place)
{
    showAll();
    if (place.field < 0 && document.estm(place.sheet).NonUse())
        place = {};
    if (place.field >= 0)
        document.coverView->fieldChanged(place.field);
    else
        place.line = std::clamp(place.line, 1, std::max(document.estm(place.sheet).numEnd(), 1));
    document.panels->show(place);
}

bool UndoHistory::isPayment(const State &state)
{
    return state.step.changes.lines.empty() && std::ranges::all_of(state.step.covers, [](const auto &change) {
               const auto &[before, after] = change;
               const Payments was = before->payments(), is = after->payments();
               return was != is &&
                      was.withoutAsked(is.elsewhere - was.elsewhere).withTotal(is.total).withReceived(is.received()) ==
                          is &&
                      before->others() == after->others();
           });
}

bool UndoHistory::undoesPayment() const
{
    return canUndo() && isPayment(*states[done]);
}

bool UndoHistory::redoesPayment() const
{
    return canRedo() && isPayment(*states[done + 1]);
}
