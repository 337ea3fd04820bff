#include "undo_history.h"

#include "clsEstimate.h"

#include <algorithm>
#include <ranges>
#include <utility>

static constexpr int mostSteps = 100;
static constexpr size_t mostBytes = 200'000'000;

namespace {

template<class T> struct Swap { // A value and the other one that it can be exchanged for.
    T now, other;
};

// What has been changed since by somebody else stays.
template<class T> bool swapIn(T &value, std::optional<Swap<T>> &with)
{
    if (!with)
        return true;
    const bool isKnown = value == with->now;
    if (isKnown)
        value = with->other;
    std::swap(with->now, with->other);
    return isKnown;
}

template<class T> std::optional<Swap<T>> changed(const T &before, const T &now)
{
    return before == now ? std::nullopt : std::optional(Swap<T>{now, before});
}

struct Settings { // What lines are said to be beside their texts
    UnitWords words;
    QString entry;
    bool topAbc, numberSkip;

    explicit Settings(const clsEstimate &of)
        : words(of.flags.words()), entry(of.cover.entry.codes()), topAbc(of.flags.TopAbc),
          numberSkip(of.flags.NumberSkip)
    {}
    void putInto(clsEstimate &document) const
    {
        document.flags.SetUnit = words.lumpSum;
        document.flags.SameUnit = words.ditto;
        document.flags.TopAbc = topAbc;
        document.flags.NumberSkip = numberSkip;
        document.cover.entry = EntryFormat::of(entry);
    }
    bool operator==(const Settings &) const = default;
};

bool isUnread(const SheetLine &line)
{
    return line.son <= 0 && line.below.block > 0;
}

bool leadsAlike(const SheetLine &one, const SheetLine &other)
{
    return one.son > 0 || other.son > 0 ? one.son == other.son : one.below.block == other.below.block;
}

bool isSame(const SheetLine &one, const SheetLine &other)
{
    return leadsAlike(one, other) && one.side == other.side;
}

size_t bytesOf(const std::vector<SheetLine> &lines)
{
    size_t parts = 0;
    for (const SheetLine &line : lines)
        parts += line.side.estimate.parts.size() + line.side.cost.parts.size();
    return lines.size() * sizeof(SheetLine) + parts * sizeof(PartCells);
}

}

struct UndoHistory::Head { // what there is of a sheet beside its lines
    Head() = default;
    explicit Head(const clsEstData &of)
        : unused(of.unused), Mother(of.Mother), Bnum(of.Bnum), Btop(of.Btop), own(of.own),
          countedBefore(of.countedBefore), dirty(of.dirty)
    {}
    // The line by which the sheet is reached is known to the sheet above.
    bool saysSameAs(const clsEstData &now) const
    {
        const auto said = [](const auto &of) {
            return std::tie(of.unused, of.Mother, of.Bnum, of.Btop, of.own.level, of.own.cut, of.own.print,
                            of.own.upperUnit, of.own.part, of.own.decimals.estimate, of.own.decimals.cost,
                            of.countedBefore);
        };
        return said(*this) == said(now);
    }

    int unused = -1, Mother = -1, Bnum = 0, Btop = 0;
    clsEstData::Level own;
    decltype(clsEstData::countedBefore) countedBefore;
    bool dirty = false;
};

struct UndoHistory::Sheet : Head {
    using Head::Head;
    std::vector<SheetLine> lines;
};

// A change holds what the document does not have now. Undoing and redoing exchange the two.
struct UndoHistory::SheetChange {
    struct Line {
        int number; // counted without those that came or went
        SheetLine other;
        bool keepsSheet;
    };

    int id;
    Head head;
    int at = 1, come = 0; // So many lines stand there, in the place of those that went.
    std::vector<SheetLine> gone;
    std::vector<Line> changed;

    int numberNow(const Line &line) const { return line.number < at ? line.number : line.number + come; }
};

struct UndoHistory::CoverState {
    explicit CoverState(const clsEstimate &of)
        : texts(of.cover.Face), issueDate(of.cover.issueDate), typedTax(of.cover.typedTax), stored(of.cover.stored),
          settings(of), dirty(of.flags.FaceDirty)
    {
        const Payments now = of.cover.payments();
        payments = now == of.cover.followed ? of.cover.agreed : now;
        texts[Cover::IssueDate].clear();
        for (const int follows : Cover::amounts)
            texts[follows].clear();
    }

    QStringList texts;
    QDate issueDate;
    Payments payments; // as they were typed; they follow the lines
    Cover::TypedTax typedTax;
    Cover::Stored stored;
    Settings settings;
    bool dirty;
};

struct UndoHistory::CoverChange {
    CoverChange(const CoverState &before, const CoverState &now)
        : issueDate(changed(before.issueDate, now.issueDate)), payments(changed(before.payments, now.payments)),
          typedTax(changed(before.typedTax, now.typedTax)), stored(changed(before.stored, now.stored)),
          settings(changed(before.settings, now.settings))
    {
        for (int field = 0; field < std::max(before.texts.size(), now.texts.size()); ++field)
            if (auto text = changed(before.texts.value(field), now.texts.value(field)))
                texts.emplace_back(field, std::move(text));
    }
    bool isReal() const { return !texts.empty() || issueDate || payments || settings; }
    int field() const // -1: It is none that is typed.
    {
        const bool isLater = payments && payments->now.received() == payments->other.received();
        return issueDate        ? Cover::IssueDate
               : !texts.empty() ? texts.front().first
               : isLater        ? Cover::Later
               : payments       ? Cover::Received
                                : -1;
    }

    std::vector<std::pair<int, std::optional<Swap<QString>>>> texts;
    std::optional<Swap<QDate>> issueDate;
    std::optional<Swap<Payments>> payments;
    std::optional<Swap<Cover::TypedTax>> typedTax;
    std::optional<Swap<Cover::Stored>> stored;
    std::optional<Swap<Settings>> settings;
};

struct UndoHistory::Step {
    UndoPlace place;
    bool goesOn = false; // It belongs to the step before.
    std::vector<SheetChange> sheets;
    std::optional<CoverChange> cover;
    std::shared_ptr<const RackContent> rack; // Nothing: it stays.
    size_t bytes = 0;
};

UndoHistory::UndoHistory(clsEstimate &owner) : document(owner) {}
UndoHistory::~UndoHistory() = default;

void UndoHistory::clear()
{
    steps.clear();
    aside.clear();
    named.clear();
    copies.clear();
    cover.reset();
    done = 0;
    isOpen = false;
}

// The copy

void UndoHistory::begin()
{
    cover = std::make_unique<CoverState>(document);
    rack = rackNow();
    document.rack.isTouched = false;
    for (int id = 0; id <= document.UboundEstm(); ++id)
        copyAnew(id);
}

std::shared_ptr<const RackContent> UndoHistory::rackNow() const
{
    return std::make_shared<const RackContent>(static_cast<const RackContent &>(document.rack));
}

UndoHistory::Sheet &UndoHistory::copy(int id)
{
    if (size_t(id) >= copies.size())
        copies.resize(size_t(id) + 1);
    return copies[size_t(id)];
}

void UndoHistory::copyAnew(int id)
{
    clsEstData &sheet = document.estm(id);
    Sheet &of = copy(id) = Sheet(sheet);
    if (sheet.unused >= 0)
        of.lines = sheet.lines;
    sheet.isTouched = false;
}

void UndoHistory::loaded(const clsEstData &sheet)
{
    if (!cover)
        return;
    copyAnew(sheet.id);
    for (SheetLine &above : copy(sheet.Mother).lines)
        if (isUnread(above) && above.below.block == sheet.own.block) {
            above.son = sheet.id;
            if (!document.estm(sheet.Mother).isPartHead())
                return;
        }
}

bool UndoHistory::needs(int sheet) const
{
    const auto of = size_t(sheet);
    return (of < named.size() && named[of] > 0) || (of < copies.size() && copies[of].unused >= 0);
}

void UndoHistory::settleCover()
{
    if (cover)
        *cover = CoverState(document);
}

// What differs

std::optional<UndoHistory::SheetChange> UndoHistory::difference(int id) const
{
    static const Sheet none;
    const Sheet &was = size_t(id) < copies.size() ? copies[size_t(id)] : none;
    const clsEstData &sheet = document.estm(id);
    const bool hasSameHead = was.saysSameAs(sheet);
    if ((was.unused < 0 && sheet.unused < 0) || (hasSameHead && !sheet.isTouched))
        return {};
    SheetChange change{.id = id, .head = was};
    if (was.unused < 0 || !sheet.isTouched) // A sheet that leaves again keeps its lines.
        return change;

    const std::vector<SheetLine> &before = was.lines, &now = sheet.lines;
    const size_t shorter = std::min(before.size(), now.size());
    size_t first = 1, last = 0; // So many are the same at both ends.
    while (first < shorter && isSame(before[first], now[first]))
        ++first;
    while (last < shorter - first && isSame(before[before.size() - 1 - last], now[now.size() - 1 - last]))
        ++last;

    // Some lines between them have changed, and others came or went at one place: there the fewest differ.
    const size_t went = before.size() - shorter, came = now.size() - shorter, end = shorter - last;
    const auto differs = [&](size_t line, bool isBehind) {
        return !isSame(before[line + (isBehind ? went : 0)], now[line + (isBehind ? came : 0)]);
    };
    size_t at = end;
    if (went + came > 0) {
        ptrdiff_t fewest = 0, more = 0;
        for (size_t line = end; line-- > first;) {
            more += ptrdiff_t(differs(line, true)) - ptrdiff_t(differs(line, false));
            if (more < fewest) {
                fewest = more;
                at = line;
            }
        }
    }
    change.at = int(at);
    change.come = int(came);
    change.gone.assign(before.begin() + ptrdiff_t(at), before.begin() + ptrdiff_t(at + went));
    for (size_t line = first; line < end; ++line)
        if (const bool isBehind = line >= at; differs(line, isBehind)) {
            const SheetLine &other = before[line + (isBehind ? went : 0)];
            change.changed.push_back({int(line), other, leadsAlike(other, now[line + (isBehind ? came : 0)])});
        }
    const bool isNone = hasSameHead && went + came == 0 && change.changed.empty();
    return isNone ? std::nullopt : std::optional(std::move(change));
}

std::shared_ptr<UndoHistory::Step> UndoHistory::difference() const
{
    auto step = std::make_shared<Step>();
    for (int id = 0; id <= document.UboundEstm(); ++id)
        if (auto change = difference(id))
            step->sheets.push_back(std::move(*change));
    step->cover.emplace(*cover, CoverState(document));
    if (document.rack.isTouched)
        step->rack = rack;
    return step;
}

// A sheet that is only in the file may be another one there when a step would give its line back.
bool UndoHistory::isSound(const Step &step) const
{
    return std::ranges::none_of(step.sheets, [this](const SheetChange &change) {
        const clsEstData &sheet = document.estm(change.id);
        const auto isLost = [](const SheetChange::Line &line) { return !line.keepsSheet && isUnread(line.other); };
        const auto cameUnread = [&](int line) { return isUnread(sheet.line(line)); };
        const bool hasLeft = change.head.unused == 0 && sheet.unused != 0;
        return std::ranges::any_of(change.gone, isUnread) || std::ranges::any_of(change.changed, isLost) ||
               std::ranges::any_of(std::views::iota(change.at, change.at + change.come), cameUnread) ||
               (hasLeft && std::ranges::any_of(sheet.lines, isUnread));
    });
}

// A unit alone is not worth storing, but somebody may just have typed it.
static bool isBlank(const SheetLine &line)
{
    const auto &[estimate, cost] = line.side;
    return clsEstData::isBlank(estimate) && clsEstData::isBlank(cost) && estimate.unit.isEmpty();
}

bool UndoHistory::isEmpty(int id) const
{
    if (id <= 0)
        return true;
    const clsEstData &sheet = document.estm(id);
    return !sheet.missing && !sheet.isPartHead() && std::ranges::all_of(sheet.lines, [this](const SheetLine &line) {
        return isBlank(line) && !isUnread(line) && isEmpty(line.son);
    });
}

// The cost side takes over the unit by itself.
static bool saysSame(BySide<SideCells> one, BySide<SideCells> other, const UnitWords &words)
{
    for (auto *of : {&one, &other})
        if (of->cost.unit == of->estimate.unit || words.isDitto(of->cost.unit))
            of->cost.unit.clear();
    return one == other;
}

// Empty sheets and empty last lines come and go while somebody looks around.
bool UndoHistory::isReal(const SheetChange &change) const
{
    const clsEstData &sheet = document.estm(change.id);
    if (change.head.unused != 0 || sheet.unused != 0)
        return change.head.unused != sheet.unused && (change.head.unused == 0 || sheet.unused == 0) &&
               !isEmpty(change.id);
    const auto leadsNowhere = [this](const SheetLine &line) { return !isUnread(line) && isEmpty(line.son); };
    const auto isNothing = [&](const SheetLine &line) { return leadsNowhere(line) && isBlank(line); };
    const auto isNoChange = [&](const SheetChange::Line &line) {
        const SheetLine &now = sheet.line(change.numberNow(line));
        return (line.keepsSheet || (leadsNowhere(line.other) && leadsNowhere(now))) &&
               saysSame(line.other.side, now.side, document.flags.words());
    };
    const bool isLast = change.at + change.come > sheet.numEnd() && !sheet.isPartHead();
    const auto came = std::span(sheet.lines).subspan(size_t(change.at), size_t(change.come));
    Head head = change.head;
    head.countedBefore = sheet.countedBefore;
    return !head.saysSameAs(sheet) || !std::ranges::all_of(change.changed, isNoChange) ||
           !(change.gone.empty() || (isLast && std::ranges::all_of(change.gone, isNothing))) ||
           !(came.empty() || (isLast && std::ranges::all_of(came, isNothing)));
}

bool UndoHistory::isReal(const Step &step) const
{
    return step.cover->isReal() ||
           std::ranges::any_of(step.sheets, [this](const SheetChange &it) { return isReal(it); });
}

// The cursor goes to the line where somebody has worked, else to the first that has changed.
UndoPlace UndoHistory::placeOf(const Step &step) const
{
    const bool isOnCover = document.dtIndex < 0;
    if (const int field = step.cover->field(); field >= 0 && (isOnCover || step.sheets.empty()))
        return {.field = field};
    const clsEstMdi &view = document.Ewn(document.dtIndex);
    const SheetChange *best = nullptr;
    for (const SheetChange &change : step.sheets) {
        const bool hasLines = change.come > 0 || !change.gone.empty() || !change.changed.empty();
        if (!hasLines || document.estm(change.id).NonUse())
            continue;
        const auto rank = [&](const SheetChange &of) {
            return std::pair(!isOnCover && of.id == view.nephew, document.estm(of.id).mLebel());
        };
        if (!best || rank(change) > rank(*best))
            best = &change;
    }
    if (!best)
        return isOnCover ? UndoPlace{.field = Cover::Name}
                         : UndoPlace{.sheet = std::max(view.nephew, 0), .line = std::max(view.Number, 1)};

    UndoPlace place{.sheet = best->id, .part = document.estm(best->id).Bpos()};
    const bool isHere = !isOnCover && best->id == view.nephew;
    const SheetChange::Line *line = best->changed.empty() ? nullptr : &best->changed.front();
    for (const SheetChange::Line &each : best->changed)
        if (isHere && best->numberNow(each) == view.Number)
            line = &each;
    const bool isBlock = best->come > 0 || !best->gone.empty();
    place.line = isBlock ? best->at : line ? best->numberNow(*line) : 1;
    if (!isBlock && line) {
        const BySide<SideCells> &now = document.estm(best->id).line(place.line).side, &before = line->other.side;
        place.side = now.estimate == before.estimate ? Side::Cost : Side::Estimate;
    }
    if (isHere) {
        place.col = view.DBcol;
        place.part = view.Bpos;
        place.display = view.Bdsp;
    }
    return place;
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
    if (cover)
        keep(Kind::Edit);
}

void UndoHistory::settle()
{
    if (cover)
        keep(Kind::ByItself);
}

void UndoHistory::keep(Kind kind)
{
    if (!cover)
        return begin();
    std::shared_ptr<Step> step = difference();
    if (!isSound(*step)) {
        for (const SheetChange &change : step->sheets)
            for (int line = 1; line <= document.estm(change.id).numEnd() && !document.estm(change.id).unused; ++line)
                if (isUnread(document.estm(change.id).line(line)))
                    (void)document.below(change.id, line);
        step = difference();
        if (!isSound(*step)) {
            clear();
            return begin();
        }
    }
    const bool isStep = kind == Kind::Edit && isReal(*step);
    if (isStep)
        step->place = placeOf(*step);
    else
        step->cover.reset();
    takeCopies(*step);
    if (isStep)
        push(std::move(step));
    else if (!step->sheets.empty() || step->rack) {
        count(*step, 1);
        aside.push_back(std::move(step));
    }
}

void UndoHistory::takeCopies(const Step &step)
{
    for (const SheetChange &change : step.sheets) {
        const clsEstData &sheet = document.estm(change.id);
        Sheet &of = copy(change.id);
        const bool hasSameLines = of.unused == 0 && sheet.unused == 0 && change.come == 0 && change.gone.empty();
        if (!hasSameLines) {
            copyAnew(change.id);
            continue;
        }
        static_cast<Head &>(of) = Head(sheet);
        for (const SheetChange::Line &line : change.changed)
            of.lines[size_t(line.number)] = sheet.lines[size_t(line.number)];
    }
    for (int id = 0; id <= document.UboundEstm(); ++id) {
        clsEstData &sheet = document.estm(id);
        copy(id).dirty = sheet.dirty;
        if (std::exchange(sheet.isTouched, false) && sheet.unused >= 0)
            for (size_t line = 0; line < sheet.lines.size(); ++line) // Some of them have got a name by now.
                copy(id).lines[line].identity = sheet.lines[line].identity;
    }
    if (std::exchange(document.rack.isTouched, false))
        rack = rackNow();
    *cover = CoverState(document);
}

void UndoHistory::push(std::shared_ptr<Step> step)
{
    while (steps.size() > done) {
        count(*steps.back(), -1);
        steps.pop_back();
    }
    for (std::shared_ptr<Step> &each : aside) {
        each->goesOn = true;
        if (steps.empty())
            count(*each, -1);
        else
            steps.push_back(std::move(each));
    }
    aside.clear();
    count(*step, 1);
    step->goesOn = std::exchange(isOpen, true) && !steps.empty();
    for (const SheetChange &change : step->sheets) {
        step->bytes += bytesOf(change.gone) + change.changed.size() * sizeof(SheetChange::Line);
        if (document.estm(change.id).unused != change.head.unused)
            step->bytes += bytesOf(document.estm(change.id).lines);
    }
    steps.push_back(std::move(step));
    done = steps.size();
    forgetOldest();
}

void UndoHistory::forgetOldest()
{
    const auto begins = [](const std::shared_ptr<Step> &step) { return !step->goesOn; };
    auto number = std::ranges::count_if(steps, begins);
    size_t bytes = 0;
    for (const std::shared_ptr<Step> &step : steps)
        bytes += step->bytes;
    while (number > 1 && (number > mostSteps || bytes > mostBytes)) {
        do {
            bytes -= steps.front()->bytes;
            count(*steps.front(), -1);
            steps.pop_front();
        } while (steps.front()->goesOn);
        --number;
    }
    done = steps.size();
}

void UndoHistory::count(const Step &step, int times)
{
    for (const SheetChange &change : step.sheets) {
        named.resize(std::max(named.size(), size_t(change.id) + 1));
        named[size_t(change.id)] += times;
    }
}

// There and back

void UndoHistory::undoAside()
{
    for (; !aside.empty(); aside.pop_back()) {
        exchange(*aside.back());
        count(*aside.back(), -1);
    }
}

bool UndoHistory::undo()
{
    endStep();
    if (!canUndo())
        return false;
    undoAside();
    hasLeftPayment = false;
    do
        exchange(*steps[--done]);
    while (steps[done]->goesOn);
    show(steps[done]->place);
    return true;
}

bool UndoHistory::redo()
{
    endStep();
    if (!canRedo())
        return false;
    undoAside();
    hasLeftPayment = false;
    const UndoPlace place = steps[done]->place;
    do
        exchange(*steps[done++]);
    while (canRedo() && steps[done]->goesOn);
    show(place);
    return true;
}

UndoHistory::TakenBack UndoHistory::takeBack()
{
    if (!cover)
        return {};
    TakenBack step = difference();
    exchangeAll(*step);
    for (int id = 0; id <= document.UboundEstm(); ++id)
        document.estm(id).dirty = copy(id).dirty;
    document.flags.FaceDirty = cover->dirty;
    showAll();
    return step;
}

void UndoHistory::repeat(const TakenBack &step)
{
    if (!step)
        return;
    exchangeAll(*step);
    showAll();
}

void UndoHistory::exchange(Step &step)
{
    exchangeAll(step);
    takeCopies(step);
}

// The item tree finds a sheet by the lines that lead there. So items go from the deepest sheet upward while the old
// lines still stand, and come from the highest one downward.
void UndoHistory::exchangeAll(Step &step)
{
    const auto changesPart = [this](const SheetChange &change) {
        return change.head.own.part != document.estm(change.id).own.part;
    };
    const auto level = [this](const SheetChange &change) { return document.estm(change.id).mLebel(); };
    std::ranges::stable_sort(step.sheets, {}, level);
    std::vector<bool> changesItems;
    for (SheetChange &change : step.sheets)
        changesItems.push_back(changesPart(change));
    for (size_t each = step.sheets.size(); each-- > 0;) {
        const SheetChange &change = step.sheets[each];
        const clsEstData &sheet = document.estm(change.id);
        if (sheet.NonUse())
            continue;
        if (changesItems[each])
            document.tree.TreeDel(change.id, 1, sheet.numEnd(), false);
        for (const SheetChange::Line &line : change.changed)
            if (const int number = change.numberNow(line); !line.keepsSheet)
                document.tree.TreeDel(change.id, number, number, false);
        if (change.come > 0)
            document.tree.TreeDel(change.id, change.at, change.at + change.come - 1);
    }
    for (SheetChange &change : step.sheets)
        exchange(change);
    for (const SheetChange &change : step.sheets)
        if (clsEstData &sheet = document.estm(change.id); !sheet.NonUse())
            sheet.relink();
        else if (change.head.unused == 0)
            document.panels->left(change.id);
    if (step.cover)
        exchangeCover(*step.cover);
    if (step.rack) {
        auto other = rackNow();
        static_cast<RackContent &>(document.rack) = *step.rack;
        document.rack.isTouched = true;
        step.rack = std::move(other);
    }
    std::ranges::stable_sort(step.sheets, {}, level);
    for (const SheetChange &change : step.sheets) {
        const clsEstData &sheet = document.estm(change.id);
        if (sheet.NonUse())
            continue;
        if (change.come > 0)
            document.tree.TreeIns(change.id, change.at, change.come);
        for (const SheetChange::Line &line : change.changed)
            if (line.keepsSheet)
                document.tree.TreeCap(change.id, change.numberNow(line));
            else
                document.tree.addItem(change.id, change.numberNow(line));
        if (changesPart(change))
            for (int line = 1; line <= sheet.numEnd(); ++line)
                document.tree.addItem(change.id, line);
        document.renumber(document.estm(change.id));
        document.keepHeader(change.id);
    }
}

void UndoHistory::exchange(SheetChange &change)
{
    clsEstData &sheet = document.estm(change.id);
    std::vector<SheetLine> &lines = sheet.lines;
    const auto at = lines.begin() + change.at;
    std::vector<SheetLine> taken(at, at + change.come);
    lines.erase(at, at + change.come);
    for (SheetChange::Line &line : change.changed) {
        SheetLine &now = lines[size_t(line.number)], &other = line.other;
        std::swap(now, other);
        if (line.keepsSheet) {
            std::swap(now.son, other.son);
            std::swap(now.below, other.below);
            std::swap(now.eon, other.eon);
        }
        else if (now.son > 0) { // It speaks for itself, and the line has to be written.
            now.below = {};
        }
        now.identity = now.identity ? now.identity : other.identity;
    }
    for (SheetLine &line : change.gone)
        line.below = line.son > 0 ? SheetAttributes() : line.below;
    lines.insert(lines.begin() + change.at, change.gone.begin(), change.gone.end());
    change.come = int(change.gone.size());
    change.gone = std::move(taken);

    Head &head = change.head;
    const bool stays = sheet.unused == 0 && head.unused == 0;
    const int block = stays ? sheet.own.block : 0; // Its place in the file may be another's.
    const int above = stays ? sheet.own.line : head.own.line;
    std::swap(sheet.unused, head.unused);
    std::swap(sheet.Mother, head.Mother);
    std::swap(sheet.Bnum, head.Bnum);
    std::swap(sheet.Btop, head.Btop);
    std::swap(sheet.own, head.own);
    std::swap(sheet.countedBefore, head.countedBefore);
    sheet.own.block = block;
    sheet.format = document.ex; // The file may have grown since.
    sheet.own.line = above;
    sheet.current = std::clamp(sheet.current, std::min(sheet.Bnum, 1), sheet.Bnum);
    sheet.dirty = sheet.unused == 0;
    sheet.isTouched = true;

    sheet.sums = {};
    for (const SheetLine &line : lines)
        for (const Side side : bothSides) {
            sheet.runningSum(0, side).replace(Money(), line.side[side].amount);
            for (int part = 1; const PartCells &cells : line.side[side].parts)
                sheet.runningSum(part++, side).replace(Money(), cells.amount);
        }
}

void UndoHistory::exchangeCover(CoverChange &change)
{
    Cover &now = document.cover;
    for (auto &[field, text] : change.texts) {
        now.extendTo(field);
        swapIn(now.Face[field], text);
    }
    swapIn(now.issueDate, change.issueDate);
    swapIn(now.typedTax, change.typedTax);
    swapIn(now.stored, change.stored);
    Settings settings(document);
    swapIn(settings, change.settings);
    if (change.settings) {
        settings.putInto(document);
        document.tree.TreeNumbering();
    }
    if (change.payments) {
        const Payments shown = now.payments();
        Payments typed = shown == now.followed ? now.agreed : shown;
        hasLeftPayment = !swapIn(typed, change.payments) || hasLeftPayment;
        now.agreed = typed;
        now.followed = typed.withTotal(shown.total);
        now.followed.putInto(now.Face);
    }
    document.flags.FaceDirty = document.flags.FaceDirty || change.isReal();
}

void UndoHistory::showAll()
{
    for (int panel = 0; panel <= document.MaxDetail; ++panel) {
        const int id = document.Ewn(panel).nephew;
        if (id < 0)
            continue;
        if (document.estm(id).NonUse()) {
            document.closePanels(id);
            continue;
        }
        int &part = document.Ewn(panel).Bpos;
        part = std::clamp(part, std::min(document.estm(id).Bnum, 1), document.estm(id).Bnum);
        document.panels->sheetChanged(id);
    }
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

bool UndoHistory::isPayment(size_t index) const
{
    const Step &step = *steps[index];
    if (!step.sheets.empty() || !step.cover || !step.cover->payments || !step.cover->texts.empty() ||
        step.cover->issueDate || step.cover->settings)
        return false;
    const auto &[now, other] = *step.cover->payments;
    return other.withTotal(now.total).withReceived(now.received()) == now;
}

bool UndoHistory::undoesPayment() const
{
    return canUndo() && isPayment(done - 1);
}

bool UndoHistory::redoesPayment() const
{
    return canRedo() && isPayment(done);
}

// Reading

UndoHistory::Changes UndoHistory::told(const Step &step) const
{
    Changes found{.after = {document.Total(Side::Estimate), document.Total(Side::Cost)}, .place = step.place};
    for (const SheetChange &change : step.sheets) {
        const clsEstData &sheet = document.estm(change.id);
        const bool wasUsed = change.head.unused == 0, isUsed = sheet.unused == 0;
        if (wasUsed != isUsed) {
            for (int line = 1; line <= sheet.numEnd(); ++line) {
                Line &told = found.lines.emplace_back(change.id, line);
                (isUsed ? told.after : told.before) = sheet.line(line).side;
            }
            continue;
        }
        for (int line = change.at; line < change.at + change.come && isUsed; ++line)
            found.lines.push_back({change.id, line, {}, sheet.line(line).side});
        for (int line = change.at; const SheetLine &gone : change.gone)
            found.lines.push_back({change.id, line++, gone.side, {}});
        for (const SheetChange::Line &line : change.changed)
            if (const int number = change.numberNow(line); isUsed)
                found.lines.push_back({change.id, number, line.other.side, sheet.line(number).side});
    }
    found.before = found.after;
    for (const Line &line : found.lines)
        for (const Side side : bothSides)
            if (line.sheet == 0)
                found.before[side] += (line.before ? (*line.before)[side].amount : Money()) -
                                      (line.after ? (*line.after)[side].amount : Money());
    return found;
}

UndoHistory::Changes UndoHistory::changes() const
{
    return cover ? told(*difference()) : Changes();
}

// What a save has settled behind a step is undone with it, but does not say what the step was.
UndoHistory::Changes UndoHistory::undoneChanges() const
{
    if (!canRedo())
        return {};
    Changes found = told(*steps[done]);
    for (Line &line : found.lines)
        std::swap(line.before, line.after);
    std::swap(found.before, found.after);
    return found;
}
