// Sessions at random in two documents, beside lists of rows that know which of them each fee is meant for. Whatever
// happened to the lines, and on whichever road they have come, their formulas have to say the same.
#include "document/documents.h"
#include "editor/exchange/line_store.h"
#include "editor/exchange/transfer_file.h"

#include <algorithm>
#include <gtest/gtest.h>

using enum Side;

namespace {

struct Row {
    int id = 0; // It is the same one wherever it has been meanwhile.
    QString name{};
    BySide<QString> unit{};
    bool hasMark = false; // on the cost side
    BySide<int> quantity{}, price{};
    int level = 0; // of a subtotal
    int base = 0;  // A fee is 10 % of that row's amount,
    bool isNamedFromHere = false;

    QString counted(Side side) const { return side == Cost && unit.cost.isEmpty() ? unit.estimate : unit[side]; }
    int worth(Side side) const { return quantity[side] * price[side] / (counted(side) == "％" ? 100 : 1); }
    bool hasFigures() const { return quantity.estimate || price.estimate || quantity.cost || price.cost; }
    bool isBlank() const { return name.isEmpty() && !hasFigures(); }
};
using Rows = std::vector<Row>;

int placeOf(const Rows &rows, int id) // counts from 1; 0: it is not there
{
    const auto found = std::ranges::find(rows, id, &Row::id);
    return found == rows.end() ? 0 : int(found - rows.begin()) + 1;
}

struct Taken {
    Rows all;
    int first = 0, count = 0;
    int home = 0; // the sheet that they come from; 0: a file
    bool areMoved = false;
};

struct State {
    Rows rows;
    Taken rack;
    std::vector<std::pair<int, Rows>> gone; // each row that others may stand for, and all that there were then
};

struct Work {
    std::unique_ptr<StoredEstimate> document;
    int home = 0;
    State now;
    std::vector<State> states;
    size_t at = 0;
};

class Session : private Work {
public:
    explicit Session(unsigned seed) : source(seed)
    {
        for (const char *file : {"C:\\EST\\DATA\\est\\MI2", "C:\\EST\\DATA\\est\\MI1"}) {
            std::swap<Work>(*this, other);
            document = documents.created(12);
            document->file.EstFile = file;
            begin();
        }
    }

    void run(int steps)
    {
        for (int step = 0; step < steps && !testing::Test::HasFailure(); ++step)
            doSomething();
    }
    QStringList done;

private:
    int random(int from, int to) { return std::uniform_int_distribution(from, to)(source); }
    int anyLine() { return random(1, int(now.rows.size())); }
    clsEstData &sheet() const { return document->estm(0); }
    Row &row(int line) { return now.rows[size_t(line) - 1]; }

    void renew(Rows &);
    void begin();
    void reopen();
    void travelAsText();
    void merge();
    void doSomething();
    void type();
    void typeFee(int line);
    void typeUnit(int line, Side, const QString &);
    void insert(int line, int count);
    void makeSubtotal();
    bool takesPlace(int line, int gone, const Rows &then);
    void fillPlaces();
    Taken taken(int first, int count) const { return {now.rows, first, count, home}; }
    void leave(int first, int count, bool isDeletion);
    void arrive(const Taken &, int line);
    void travel(bool isUndo);
    void check() const;

    Documents documents;
    std::mt19937 source;
    Work other; // the document of the second window
    std::optional<LineBlock> clipboard;
    Taken copied;
    int lastId = 0;
};

// What is read from a file says the same, but these are other rows.
void Session::renew(Rows &rows)
{
    std::map<int, int> ids;
    for (Row &each : rows)
        each.id = ids[each.id] = ++lastId;
    for (Row &each : rows)
        if (const auto now = ids.find(each.base); now != ids.end())
            each.base = now->second;
}

void Session::begin()
{
    home = ++lastId;
    now.rack = {};
    now.gone.clear();
    renew(now.rows);
    while (int(now.rows.size()) < sheet().numEnd())
        now.rows.push_back({.id = ++lastId});
    while (sheet().numEnd() < 3)
        insert(1, 1);
    document->history.clear();
    document->history.endStep();
    states = {now};
    at = 0;
}

void Session::doSomething()
{
    const int first = anyLine(), most = int(now.rows.size()) - first + 1;
    const int count = random(0, 9) ? std::min(random(1, 3), most) : most;
    const bool leavesSome = count < int(now.rows.size());
    const int what = random(0, 34);
    done += QString("%1:%2+%3").arg(what).arg(first).arg(count);
    if (what < 8) {
        type();
    }
    else if (what < 12) {
        typeFee(first);
    }
    else if (what < 14) {
        insert(random(1, int(now.rows.size()) + 1), random(1, 2));
    }
    else if (what < 15) {
        makeSubtotal();
    }
    else if (what < 17 && leavesSome) {
        now.rack = taken(first, count);
        EXPECT_EQ(document->rack.remove(0, first, count), LineRack::Done);
        leave(first, count, true);
    }
    else if (what < 19 && now.rack.count > 0) {
        EXPECT_EQ(document->rack.restore(0, first), LineRack::Done);
        arrive(std::exchange(now.rack, {}), first);
    }
    else if (what < 22) {
        clipboard = LineBlock::take(*document, 0, first, count);
        copied = taken(first, count);
        if (random(0, 3) == 0) { // Another program has written them, or this one yesterday.
            File::replace(LineStore::path(), LineStore::write(*std::exchange(clipboard, {}), document->ex));
            clipboard = LineStore::read(File::input(LineStore::path()));
            copied.home = 0;
        }
        else if (random(0, 1) && leavesSome) { // It is cut.
            clipboard->origin.areMoved = copied.areMoved = true;
            now.rack = copied;
            EXPECT_EQ(document->rack.cut(0, first, count), LineRack::Done);
            leave(first, count, false);
        }
    }
    else if (what < 24 && clipboard) {
        EXPECT_EQ(clipboard->put(*document, 0, first), LineRack::Done);
        arrive(copied, first);
    }
    else if (what < 28) {
        return travel(random(0, 2) > 0);
    }
    else if (what < 30) {
        reopen();
    }
    else if (what < 33) {
        std::swap<Work>(*this, other);
    }
    else if (what < 34) {
        merge();
    }
    else {
        travelAsText();
    }
    document->followReferences();
    fillPlaces();
    if (document->history.endStep()) {
        states.resize(++at);
        states.push_back(now);
    }
    else {
        states[at] = now;
    }
    check();
}

void Session::reopen()
{
    if (now.rows.back().isBlank()) // It would not be kept.
        return;
    EXPECT_EQ(random(0, 1) ? document->file.DataPut() : document->file.autoSave(), Result::Done);
    document->history.settle();
    if (random(0, 1))
        return;
    const QString path = document->file.EstFile;
    document = documents.opened(nullptr, path);
    begin();
}

// All lines go through a file for another office, and take the place of what is here.
void Session::travelAsText()
{
    if (now.rows.back().isBlank())
        return;
    const QString path = "C:\\sent";
    const bool isReference = false;
    File sent = File::output(path);
    TransferOptions options;
    options.cost = true;
    EXPECT_TRUE(DocumentTransfer(*document, isReference).DataPrint(sent, options));
    sent.close();
    const File received = File::input(path);
    TextItems text{received};
    TransferFile::read(text).replace(*document);
    for (Row &each : now.rows) // The recalculation gives the costs the units that they lack.
        if (each.unit.cost.isEmpty() && (!each.unit.estimate.isEmpty() || each.hasFigures()))
            each.unit.cost = each.unit.estimate, each.hasMark = true;
    begin();
}

// The other document comes in from its file, as it was stored.
void Session::merge()
{
    if (other.now.rows.back().isBlank())
        return;
    EXPECT_EQ(other.document->file.DataPut(), Result::Done);
    other.document->history.settle();
    const auto stored = documents.opened(nullptr, other.document->file.EstFile);
    const int line = anyLine();
    EXPECT_EQ(LineBlock::take(*stored, 0, 1, clsEstData::lastLine)->put(*document, 0, line), LineRack::Done);
    arrive({other.now.rows, 1, int(other.now.rows.size())}, line);
}

void Session::type()
{
    const int line = anyLine(), what = random(0, 5);
    Row &it = row(line);
    if (it.level > 0)
        return;
    const Side side = Side(random(0, 3) == 0);
    if (what == 0) {
        sheet().Name(line, Estimate, it.name = QString("n%1").arg(++lastId));
    }
    else if (what < 3 && (side == Cost || it.base == 0)) {
        const QStringList units{"〃", "m", "本", "式", "％", ""};
        typeUnit(line, side, units[random(line == 1 && side == Estimate, 5)]);
    }
    else if (what < 4 && it.counted(side) != "式" && (side == Cost || it.base == 0)) {
        sheet().peace(line, side, it.quantity[side] = random(1, 9));
    }
    else if (side == Cost || it.base == 0) {
        sheet().price(line, side, it.price[side] = random(1, 999));
    }
}

void Session::typeUnit(int line, Side side, const QString &text)
{
    Row &it = row(line);
    const BySide<QString> before{it.counted(Estimate), it.counted(Cost)};
    it.hasMark = side == Cost ? text == "〃" : it.hasMark;
    sheet().Unit(line, side, text);
    it.unit[side] = text != "〃" ? text : side == Cost ? it.unit.estimate : row(line - 1).unit.estimate;
    if (side == Estimate && it.hasMark)
        it.unit.cost = it.unit.estimate;
    it.hasMark = it.unit.cost == it.unit.estimate && (it.hasMark || !it.unit.cost.isEmpty());
    for (const Side each : bothSides)
        if (it.counted(each) != before[each] && it.counted(each) == "式")
            it.quantity[each] = 1;
}

void Session::typeFee(int line)
{
    Row &it = row(line);
    const int base = anyLine();
    if (it.level > 0 || base == line)
        return;
    it.isNamedFromHere = random(0, 1);
    it.base = row(base).id;
    typeUnit(line, Estimate, "％");
    it.quantity.estimate = 10;
    it.price.estimate = 0;
    sheet().peace(line, Estimate, 10);
    sheet().price(line, Estimate,
                  it.isNamedFromHere ? QString::asprintf("=RL(%+d,5)", base - line) : QString("=RL(%1,5)").arg(base));
}

void Session::insert(int line, int count)
{
    ASSERT_EQ(document->rack.insert(0, line, count), LineRack::Done);
    for (; count > 0; --count)
        now.rows.insert(now.rows.begin() + line - 1, {.id = ++lastId});
}

// In the place of one that went it is meant by the same fees.
void Session::makeSubtotal()
{
    const int line = anyLine(), level = random(1, 2);
    insert(line, 1);
    document->rack.setKind(0, line, level);
    sheet().Name(line, Estimate, "sum");
    row(line).name = "sum";
    row(line).level = level;
    for (size_t each = now.gone.size(); each-- > 0;) {
        const auto &[gone, then] = now.gone[each];
        if (then[size_t(placeOf(then, gone)) - 1].level == level && takesPlace(line, gone, then))
            return;
    }
}

bool Session::takesPlace(int line, int gone, const Rows &then)
{
    int next = 0;
    for (size_t behind = size_t(placeOf(then, gone)); behind < then.size() && next == 0; ++behind)
        next = placeOf(now.rows, then[behind].id);
    next = next ? next : int(now.rows.size()) + 1;
    const auto isOther = [&](const Row &it) { return !it.isBlank() && placeOf(then, it.id) > 0; };
    const auto from = now.rows.begin() - 1;
    const int id = row(line).id;
    if (placeOf(now.rows, gone) > 0 || std::ranges::count(now.rows, id, &Row::base) > 0 ||
        std::any_of(from + std::min(line + 1, next), from + std::max(line, next), isOther))
        return false;
    row(line).id = gone;
    return true;
}

// What was entered in place of a deleted row counts for it.
void Session::fillPlaces()
{
    for (const auto &[gone, then] : now.gone) {
        const int place = placeOf(then, gone);
        if (then[size_t(place) - 1].level > 0 || placeOf(now.rows, gone) > 0)
            continue;
        int above = 0, below = 0;
        for (int line = place - 1; line > 0 && above == 0; --line)
            above = placeOf(now.rows, then[size_t(line) - 1].id);
        for (size_t line = size_t(place); line < then.size() && below == 0; ++line)
            below = placeOf(now.rows, then[line].id);
        if (above > 0 ? below > 0 && below < above : below == 0 && place > 1)
            continue; // The rows around it are in another order.
        const auto isNew = [&](int line) {
            return line > 0 && line <= int(now.rows.size()) && !placeOf(then, row(line).id);
        };
        int line = above > 0 ? above + 1 : std::max(below, 1);
        while (isNew(line - 1))
            --line;
        const auto isWorthless = [&](int each) {
            return row(each).level > 0 || row(each).base > 0 || !sheet().LTotal(each, Estimate);
        };
        while (isNew(line) && isWorthless(line))
            ++line;
        if (isNew(line))
            takesPlace(line, gone, then);
    }
}

void Session::leave(int first, int count, bool isDeletion)
{
    const auto isNamed = [&](int line) {
        for (int reader = 1; reader <= int(now.rows.size()); ++reader)
            if ((reader < first || reader >= first + count) && row(reader).base == row(line).id)
                return true;
        return false;
    };
    std::erase_if(now.gone, [&](const auto &each) {
        const auto &[gone, then] = each;
        const int line = placeOf(now.rows, gone);
        return then[size_t(placeOf(then, gone)) - 1].level == 0 && line >= first && line < first + count;
    });
    for (int line = first; line < first + count; ++line)
        if (row(line).level > 0 || (isDeletion && isNamed(line)))
            now.gone.emplace_back(row(line).id, now.rows);
    now.rows.erase(now.rows.begin() + first - 1, now.rows.begin() + first - 1 + count);
}

// What is already there again comes as a copy, and so does what was copied elsewhere. Its fees mean the copies beside
// them, or the same distance from there, and in another sheet the same place.
void Session::arrive(const Taken &from, int line)
{
    const auto begin = from.all.begin() + from.first - 1;
    Rows came(begin, begin + from.count);
    const bool isHome = from.home == home, isFile = from.home == 0;
    std::vector<bool> areCopies;
    for (Row &each : came) {
        const bool isThere = placeOf(now.rows, each.id) > 0;
        areCopies.push_back(isThere || !(isHome || from.areMoved));
        if (isThere || isFile)
            each.id = ++lastId;
    }
    now.rows.insert(now.rows.begin() + line - 1, came.begin(), came.end());
    for (int each = 0; each < from.count; ++each) {
        Row &it = row(line + each);
        const int then = placeOf(from.all, it.base);
        if (!areCopies[size_t(each)] || then == 0)
            continue;
        const bool isBeside = then >= from.first && then < from.first + from.count;
        if (!it.isNamedFromHere && !isBeside && isHome)
            continue;
        const int base = it.isNamedFromHere || isBeside ? then - from.first + line : then;
        const bool isOther = !it.isNamedFromHere && !isBeside && !isFile && base >= line && base < line + from.count;
        it.isNamedFromHere = it.isNamedFromHere || isBeside;
        if (base < 1 || base > int(now.rows.size()) || isOther)
            it.base = 0, it.isNamedFromHere = false, sheet().price(line + each, Estimate, it.price.estimate = 7);
        else
            it.base = row(base).id;
    }
}

void Session::travel(bool isUndo)
{
    const bool isPossible = isUndo ? at > 0 : at + 1 < states.size();
    ASSERT_EQ(isUndo ? document->history.undo() : document->history.redo(), isPossible);
    if (!isPossible)
        return;
    now = states[at += isUndo ? -1 : 1];
    document->followReferences();
    document->history.settle();
    check();
}

void Session::check() const
{
    const clsEstData &is = sheet();
    ASSERT_EQ(is.numEnd(), int(now.rows.size()));
    std::set<int> identities{is.line(0).identity};
    for (int line = 1; line <= is.numEnd(); ++line) {
        SCOPED_TRACE(line);
        ASSERT_TRUE(identities.insert(is.line(line).identity).second);
        const Row &it = now.rows[size_t(line) - 1];
        ASSERT_EQ(is.Name(line, Estimate), it.name);
        ASSERT_EQ(is.kind(line).sumLevel, it.level);
        if (it.level > 0)
            continue;
        for (const Side side : bothSides) {
            ASSERT_EQ(is.fUnit(line, side), it.unit[side]);
            if (side == Cost || it.base == 0) {
                ASSERT_EQ(is.price(line, side), Value(Money(it.price[side])));
                ASSERT_EQ(is.LTotal(line, side), it.worth(side));
            }
        }
        const int base = placeOf(now.rows, it.base);
        const QString said = is.price(line, Estimate).text();
        if (it.base > 0 && base == 0) {
            ASSERT_TRUE(said.startsWith("=RL(#")) << said.toStdString();
        }
        else if (it.base > 0) {
            ASSERT_EQ(said, it.isNamedFromHere ? QString::asprintf("=RL(%+d,5)", base - line)
                                               : QString("=RL(%1,5)").arg(base));
        }
    }
}

class Sessions : public testing::TestWithParam<int> {};

TEST_P(Sessions, LeaveEachFeeWithItsLine)
{
    Session session{unsigned(GetParam())};
    session.run(60);
    ASSERT_FALSE(HasFailure()) << session.done.join(' ').toStdString();
}

INSTANTIATE_TEST_SUITE_P(Seeds, Sessions, testing::Range(1, 101));

}
