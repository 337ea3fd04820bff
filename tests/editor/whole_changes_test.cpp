// What changes many lines at once, or takes them elsewhere, comes to the same as an account that is kept beside it by
// other rules than the program's.
#include "estimator.h"

#include "document/data/part_table.h"
#include "document/documents.h"

#include <QRandomGenerator>

namespace {

// A line as its estimator thinks of it: so much in each room, and what it is made of.
struct Entry {
    enum Kind { Counted, LumpSum, Rate } kind = Counted;
    BySide<std::vector<Money>> quantity, price; // by room
    std::vector<Entry> below;

    Money worth(Side, size_t room) const;
    Money amount(Side side, size_t room) const
    {
        const Money all = quantity[side][room] * worth(side, room);
        return floor(kind == Rate ? all / 100 : all);
    }
    template<class Change> void eachPriced(const Change &change)
    {
        if (below.empty())
            change(*this);
        for (Entry &entry : below)
            entry.eachPriced(change);
    }
};

Money sum(const std::vector<Entry> &entries, Side side, size_t room)
{
    Money all;
    for (const Entry &entry : entries)
        all += entry.amount(side, room);
    return all;
}

Money Entry::worth(Side side, size_t room) const
{
    return below.empty() ? price[side][room] : sum(below, side, room);
}

class WholeChanges : public Estimator, public testing::WithParamInterface<int> {
public:
    using Entries = std::vector<Entry>;

    int below(int limit) { return random.bounded(limit); }
    Entry entry(int deepest, bool isAlike, bool goesDown);
    Entries entries(int deepest, bool isAlike);
    void write(const Entries &, int sheet);
    void begin();
    void expectSame(const Entries &, int sheet, const QString &path);
    void expectSame(const char *after);
    void expectOrTakeBack(const char *after, const QString &cells, const Entries &before);

    void applyRate(const char *percent, const char *rounding, DataColumn::Kind);
    void enlarge(Entries &, Money percent) const;
    void rateColumn(DataColumn::Kind);
    void budget();
    static void copyToCosts(Entries &, Money percent);
    void askForMargin();
    void setMargin(Entry &, size_t room, bool isAlike);
    void carryLine(const char *command);
    void removeLine();
    void reopenIt();
    Entry seenIn(const Entry &, size_t from, size_t to, bool isAlike) const;
    void moveRoom(const char *command);
    void removeRoom();
    void showRoom(int room);

    QRandomGenerator random{quint32(GetParam())};
    size_t rooms = 1;
    int head = 0, first = 0; // the list of rooms, and the sheet that they share
    Entries account;
};

Entry WholeChanges::entry(int deepest, bool isAlike, bool goesDown)
{
    Entry made;
    made.kind = std::array{Entry::Counted, Entry::Counted, Entry::LumpSum, Entry::Rate}[size_t(below(4))];
    if (goesDown || (deepest > 0 && below(3) == 0))
        made.below = entries(deepest - 1, made.kind != Entry::LumpSum);
    const int most = made.below.empty() ? 90'000 : 300; // It multiplies at each level.
    for (const Side side : bothSides)
        for (size_t room = 0; room < rooms; ++room) {
            const bool sharesCount = room > 0 && (isAlike || made.kind == Entry::Rate);
            const bool sharesPrice = room > 0 && (isAlike || made.kind == Entry::Counted);
            const Money count = made.kind == Entry::LumpSum ? Money(1)
                                : made.kind == Entry::Rate  ? Money(below(20) + 1)
                                                            : Money::ofRaw(below(most) * 100);
            const Money worth = side == Side::Cost ? Money(below(3000) + 10) : Money(below(9000) + 10);
            made.quantity[side].push_back(sharesCount          ? made.quantity[side].front()
                                          : side == Side::Cost ? made.quantity.estimate[room]
                                                               : count);
            made.price[side].push_back(!made.below.empty() ? Money() : sharesPrice ? made.price[side].front() : worth);
        }
    return made;
}

WholeChanges::Entries WholeChanges::entries(int deepest, bool isAlike)
{
    Entries made;
    for (int count = below(3) + 1; count > 0; --count)
        made.push_back(entry(deepest, isAlike, deepest > 3 && made.empty()));
    return made;
}

void WholeChanges::write(const Entries &written, int id)
{
    for (int line = 1; const Entry &entry : written) {
        clsEstData &sheet = document().estm(id);
        sheet.Name(line, Side::Estimate, QString("%1-%2").arg(id).arg(line));
        sheet.Unit(line, Side::Estimate, QStringList{"㎡", "式", "％"}[entry.kind]);
        sheet.Unit(line, Side::Cost, "〃");
        for (size_t room = 0; room < rooms; ++room)
            for (const Side side : bothSides) {
                const int part = rooms > 1 ? int(room) + 1 : 0;
                sheet.Data(line, {DataColumn::Quantity, part}, side, entry.quantity[side][room]);
                if (entry.below.empty())
                    sheet.Data(line, {DataColumn::Price, part}, side, entry.price[side][room]);
            }
        if (!entry.below.empty())
            write(entry.below, document().ItemPush(id, line));
        ++line;
    }
}

void WholeChanges::begin()
{
    if (GetParam() % 2 == 0) {
        keys("'a'");
        makeParts();
        rooms = 2;
        first = sheet().id;
        head = sheet().Mother;
    }
    const int levelsLeft = document().flags.EstDepth - 1 - document().estm(first).mLebel();
    account = entries(GetParam() % 5 == 0 ? levelsLeft : 3, false);
    write(account, first);
    document().Account();
    window->panels.DetailAllDisp();
}

void WholeChanges::expectSame(const Entries &entries, int id, const QString &path)
{
    const clsEstData &sheet = document().estm(id);
    for (int line = 1; const Entry &entry : entries) {
        if (!entry.below.empty())
            expectSame(entry.below, sheet.son(line), path + QString::number(line) + u'-');
        for (size_t room = 0; room < rooms; ++room)
            for (const Side side : bothSides) {
                const int part = rooms > 1 ? int(room) + 1 : 0;
                ASSERT_EQ(sheet.Data(line, {DataColumn::Amount, part}, side).money(), entry.amount(side, room))
                    << path.toStdString() << line << ", room " << part << ", side " << int(side);
            }
        ++line;
    }
}

void WholeChanges::expectSame(const char *after)
{
    SCOPED_TRACE(after);
    ASSERT_TRUE(window->editors.commit());
    for (const Side side : bothSides) {
        Money all;
        for (size_t room = 0; room < rooms; ++room)
            all += sum(account, side, room);
        EXPECT_EQ(document().Total(side), all);
    }
    expectSame(account, first, "");
    window->editors.resume();
}

// A house that is so much larger has more of everything that is counted. What makes up one unit stays, and so do rates.
void WholeChanges::enlarge(Entries &entries, Money percent) const
{
    for (Entry &entry : entries)
        if (entry.kind != Entry::Counted)
            enlarge(entry.below, percent);
        else
            for (Money &count : entry.quantity.estimate)
                count = count * percent / 100;
}

void WholeChanges::applyRate(const char *percent, const char *rounding, DataColumn::Kind kind)
{
    const Entries before = account;
    const Money rate = *toMoney(QString(percent));
    if (kind == DataColumn::Quantity)
        enlarge(account, rate);
    else
        for (Entry &each : account)
            each.eachPriced([&](Entry &priced) {
                for (Money &price : priced.price.estimate) {
                    price = price * rate / 100;
                    for (Money step = 1; *rounding && price; step = step * 10)
                        if (price < step * 1000 || price < 1000) { // to three digits
                            const Money unit = price < 1000 ? Money(1) : step;
                            price = floor(price / unit + Money(0.5)) * unit;
                            break;
                        }
                }
            });
    answer = below(4) == 0 ? Msg::noPressed : Msg::yesPressed;
    const QString cells = listed(document());
    showRoom(1);
    goTo(1, kind == DataColumn::Quantity ? Quantity : Price);
    told.clear();
    setRate([&](frmRate &dialog) {
        dialog.txtCherge.setText(percent);
        dialog.chkRound.setValue(*rounding);
        dialog.txtDegit.setText("3");
        dialog.optUpperFig.setValue(true);
        dialog.optRoundOff.setValue(true);
        dialog.optPlay[frmRate::Multiply].setValue(true);
        dialog.optAll.setValue(true);
    });
    EXPECT_EQ(told.size(), 1 + told.filter("数字は、そのままです").size());
    EXPECT_EQ(company.RateTable[1].text().trimmed(), "") << "The rounding has done its work.";
    if (answer == Msg::noPressed) {
        EXPECT_EQ(difference(cells, listed(document())), "");
        account = before;
    }
    expectOrTakeBack("a rate", cells, before);
}

// Only in the room that is shown, but for what all have in common.
void WholeChanges::rateColumn(DataColumn::Kind kind)
{
    const Entries before = account;
    const QString cells = listed(document());
    const int room = below(int(rooms));
    const Money rate = 110;
    for (Entry &each : account)
        for (size_t of = 0; of < rooms; ++of)
            if (kind == DataColumn::Quantity && each.kind == Entry::Counted && int(of) == room)
                each.quantity.estimate[of] = each.quantity.estimate[of] * rate / 100;
            else if (kind == DataColumn::Price && each.below.empty() &&
                     (each.kind == Entry::Counted || int(of) == room))
                each.price.estimate[of] = each.price.estimate[of] * rate / 100;
    showRoom(room + 1);
    goTo(1, kind == DataColumn::Quantity ? Quantity : Price);
    const bool isByKey = below(2) == 0;
    setRate([&](frmRate &dialog) {
        dialog.txtCherge.setText(generalText(rate));
        dialog.chkRound.setValue(false); // It waits there from a rate that was declined.
        dialog.optPlay[isByKey ? frmRate::None : frmRate::Multiply].setValue(true);
    });
    if (isByKey)
        keys("Ctrl+M");
    expectOrTakeBack("a rate for one column", cells, before);
}

void WholeChanges::copyToCosts(Entries &entries, Money percent)
{
    for (Entry &entry : entries) {
        for (size_t room = 0; room < entry.quantity.cost.size(); ++room) {
            if (const Money count = entry.quantity.estimate[room])
                entry.quantity.cost[room] = count;
            if (const Money price = entry.price.estimate[room])
                entry.price.cost[room] = price * percent / 100;
        }
        copyToCosts(entry.below, percent);
    }
}

void WholeChanges::budget()
{
    const Entries before = account;
    const QString cells = listed(document());
    answer = Msg::yesPressed;
    copyToCosts(account, 80);
    showRoom(1);
    goTo(1, Price);
    setRate([](frmRate &dialog) {
        dialog.txtCherge.setText("80");
        dialog.optPlay[frmRate::Multiply].setValue(true);
        dialog.optAll.setValue(true);
        dialog.chkCopy.setValue(true);
    });
    expectOrTakeBack("a budget", cells, before);
}

void WholeChanges::expectOrTakeBack(const char *after, const QString &cells, const Entries &before)
{
    expectSame(after);
    if (difference(cells, listed(document())).empty() || below(2) == 0)
        return;
    keys("Ctrl+Z");
    EXPECT_EQ(difference(cells, listed(document())), "");
    account = before;
    expectSame("its undo");
}

void WholeChanges::showRoom(int room)
{
    ASSERT_TRUE(window->editors.commit());
    window->panels.show(0, first, rooms > 1 ? room : 0);
    window->panels.makeCurrent(0);
    window->editors.resume();
}

// What only other rooms have stays as it is.
void WholeChanges::setMargin(Entry &entry, size_t room, bool isAlike)
{
    const Money count = entry.quantity.estimate[room];
    for (Entry &each : entry.below)
        if (each.below.empty() || each.quantity.estimate[room] || rooms == 1)
            setMargin(each, room, entry.kind != Entry::LumpSum);
    if (!entry.below.empty() || !count)
        return;
    const Money cost = entry.amount(Side::Cost, room);
    const Money price = (entry.kind == Entry::Rate ? cost * 100 / 75 * 100 : cost * 100 / 75) / count;
    for (size_t each = 0; each < rooms; ++each)
        if (isAlike || entry.kind == Entry::Counted || each == room)
            entry.price.estimate[each] = price;
}

void WholeChanges::askForMargin()
{
    const int line = below(int(account.size())), room = below(int(rooms));
    const Entries before = account;
    setMargin(account[size_t(line)], size_t(room), false);
    if (account[size_t(line)].below.empty()) { // That is a step like any other, which other tests know.
        account = before;
        return;
    }
    answer = Msg::yesPressed;
    const QString cells = listed(document());
    showRoom(room + 1);
    window->panels.showCosts(0, true);
    goTo(rowOf(line + 1, Side::Cost), Note);
    keys("'25' Enter");
    ASSERT_TRUE(window->editors.commit());
    window->panels.showCosts(0, false);
    window->editors.resume();
    expectSame("a margin");
    keys("Ctrl+Z");
    account = before;
    expectSame("its undo");
    EXPECT_EQ(difference(cells, listed(document())), "");
    window->panels.showCosts(0, false);
}

// In a room one sees what it has itself, and of what all have in common everything.
Entry WholeChanges::seenIn(const Entry &entry, size_t from, size_t to, bool isAlike) const
{
    Entry seen = entry;
    for (const Side side : bothSides)
        for (size_t room = 0; room < rooms; ++room) {
            const bool isHere = isAlike || room == to;
            const bool hasCount = isHere || entry.kind != Entry::Counted,
                       hasPrice = isHere || entry.kind == Entry::Counted;
            seen.quantity[side][room] = hasCount ? entry.quantity[side][from] : Money();
            seen.price[side][room] = hasPrice ? entry.price[side][from] : Money();
        }
    for (Entry &each : seen.below)
        each = seenIn(each, from, to, entry.kind != Entry::LumpSum);
    return seen;
}

void WholeChanges::carryLine(const char *command)
{
    const size_t from = size_t(below(int(rooms))), to = size_t(below(int(rooms)));
    const int line = below(int(account.size()));
    const bool isCut = QString(command) == "Ctrl+X";
    const Entry carried = account[size_t(line)];
    answer = Msg::yesPressed;
    showRoom(int(from) + 1);
    goTo(rowOf(line + 1), Name);
    keys("Shift+Down");
    keys(command);
    if (isCut)
        account.erase(account.begin() + line);
    const int place = below(int(account.size()) + 1);
    showRoom(int(to) + 1);
    goTo(rowOf(place + 1), Name);
    keys("Ctrl+V");
    account.insert(account.begin() + place, isCut ? carried : seenIn(carried, from, to, false));
    expectSame(command);
}

void WholeChanges::removeLine()
{
    answer = Msg::yesPressed;
    showRoom(below(int(rooms)) + 1);
    const int line = below(int(account.size()));
    const Entry removed = account[size_t(line)];
    goTo(rowOf(line + 1), Name);
    keys("Ctrl+Y");
    account.erase(account.begin() + line);
    expectSame("a removed line");
    goTo(rowOf(line + 1), Name);
    keys("Ctrl+R");
    account.insert(account.begin() + line, removed);
    expectSame("a line that came back");
}

void WholeChanges::reopenIt()
{
    ASSERT_TRUE(window->editors.commit());
    reopen();
    ASSERT_TRUE(document().allSheets());
    menus().mnuItem.click();
    if (rooms > 1) {
        head = document().estm(0).son(1);
        first = document().estm(head).son(1);
    }
    expectSame("another day");
}

void WholeChanges::moveRoom(const char *command)
{
    answer = Msg::yesPressed;
    ASSERT_TRUE(window->editors.commit());
    window->panels.show(0, head);
    window->panels.makeCurrent(0);
    const size_t from = size_t(below(int(rooms)));
    goTo(rowOf(int(from) + 1), Name);
    keys("Shift+Down");
    keys(command);
    const bool isCut = QString(command) == "Ctrl+X";
    const size_t place = size_t(below(int(isCut ? rooms - 1 : rooms) + 1));
    goTo(rowOf(int(place) + 1), Name);
    keys("Ctrl+V");
    const auto follow = [&](auto &self, Entries &entries) -> void {
        for (Entry &entry : entries) {
            for (const Side side : bothSides)
                for (auto *figures : {&entry.quantity[side], &entry.price[side]}) {
                    const Money moved = (*figures)[from];
                    if (isCut)
                        figures->erase(figures->begin() + qsizetype(from));
                    figures->insert(figures->begin() + qsizetype(place), moved);
                }
            self(self, entry.below);
        }
    };
    follow(follow, account);
    rooms += !isCut;
    ASSERT_EQ(document().estm(head).numEnd(), int(rooms));
    expectSame(command);
}

void WholeChanges::removeRoom()
{
    answer = Msg::yesPressed;
    ASSERT_TRUE(window->editors.commit());
    window->panels.show(0, head);
    window->panels.makeCurrent(0);
    const int room = below(int(rooms));
    goTo(rowOf(room + 1), Name);
    keys("Ctrl+Y");
    const Entry added{Entry::Counted,
                      {std::vector<Money>(rooms, 0), std::vector<Money>(rooms, 0)},
                      {std::vector<Money>(rooms, 0), std::vector<Money>(rooms, 0)},
                      {}};
    showRoom(1);
    const int place = below(int(account.size()) + 1);
    goTo(rowOf(place + 1), Name);
    keys("Ctrl+I 'k' Enter");
    account.insert(account.begin() + place, added);
    ASSERT_TRUE(window->editors.commit());
    window->panels.show(0, head);
    window->panels.makeCurrent(0);
    goTo(rowOf(room + 1), Name);
    keys("Ctrl+R");
    ASSERT_EQ(document().estm(head).numEnd(), int(rooms));
    expectSame("a room that came back");
}

}

TEST_P(WholeChanges, ComeToWhatTheirEstimatorExpects)
{
    begin();
    expectSame("writing");
    for (int step = 0; step < 14 && !HasFailure(); ++step)
        switch (below(rooms > 1 ? 14 : 11)) {
        case 0: applyRate("115", "", DataColumn::Quantity); break;
        case 1: applyRate("104.5", "", DataColumn::Price); break;
        case 2: applyRate("100", "3>X", DataColumn::Price); break;
        case 3: askForMargin(); break;
        case 4: carryLine("Ctrl+C"); break;
        case 5: carryLine("Ctrl+X"); break;
        case 6: rateColumn(DataColumn::Quantity); break;
        case 7: rateColumn(DataColumn::Price); break;
        case 8: budget(); break;
        case 9: removeLine(); break;
        case 10: reopenIt(); break;
        case 11: moveRoom("Ctrl+X"); break;
        case 12: moveRoom("Ctrl+C"); break;
        default: removeRoom();
        }
    EXPECT_EQ(document().Account(), Recalculation::Consistent);
}

INSTANTIATE_TEST_SUITE_P(Seeds, WholeChanges, testing::Range(1, 21));

struct Parts : Estimator { // two rooms with one line
    Parts()
    {
        keys("'a'");
        makeParts();
        paste("cloth//㎡/10/1000|");
        first = sheet().id;
        head = sheet().Mother;
        sheet().Data(1, {DataColumn::Quantity, 2}, Side::Estimate, 30);
    }
    void go(int id, int room = 0) const
    {
        ASSERT_TRUE(window->editors.commit());
        window->panels.show(0, id, room);
        window->panels.makeCurrent(0);
        window->editors.resume();
    }
    int first, head;
};

// What somebody enters in one room by mistake and puts right there is right in all of them.
TEST_F(Parts, AreWhatTheyWereWhenAWrongEntryIsPutRight)
{
    goTo(rowOf(2), Name);
    paste("discount//式/1/700|fee//％/5/1000|");
    for (const Side side : bothSides)
        for (const auto &[line, own] :
             {std::pair(1, DataColumn::Quantity), {2, DataColumn::Price}, {3, DataColumn::Price}})
            for (const int room : {1, 2})
                sheet().Data(line, {own, room}, side, line * 100 + room * 50);
    document().coverView->taxAdjust();
    const QString begun = listed(document());
    const auto enter = [this](int line, int col, const QString &text) {
        goTo(rowOf(line), col);
        const QString before = typed();
        window->cells.replaceText(text);
        keys("Enter");
        return before;
    };
    const QStringList mistakes[] = {{"式"}, {"個"}, {"％", "個", "式", "％"}};
    for (int room = 1; const bool isWrongLine : {false, true})
        for (int line = 1; line <= 3; ++line)
            for (const QStringList &units : mistakes) {
                go(first, room = 3 - room);
                const QString right = sheet().fUnit(line, Side::Estimate);
                SCOPED_TRACE((right + " → " + units.join(u' ')).toStdString() + (isWrongLine ? " and figures" : ""));
                QMap<int, QString> figures;
                for (const int col : {Quantity, Price})
                    figures[col] = isWrongLine ? enter(line, col, "8") : QString();
                for (const QString &unit : units) {
                    enter(line, Unit, unit);
                    for (const int col : {Quantity, Price})
                        if (isWrongLine)
                            enter(line, col, "7");
                }
                enter(line, Unit, right);
                for (const auto &[col, figure] : figures.asKeyValueRange())
                    if (isWrongLine)
                        enter(line, col, figure);
                EXPECT_EQ(difference(begun, listed(document())), "");
            }
}

TEST_F(Parts, ShareARateAndASheetThatNobodyChangesInOneWithoutAWord)
{
    goTo(rowOf(2), Name);
    paste("fee//％/5/=RL(-1,+1)|");
    sheet().Data(2, {DataColumn::Price, 2}, Side::Estimate, "=RL(-1,+1)");
    EXPECT_EQ(total(), 42000);
    goTo(rowOf(1), Quantity);
    menus().mnuChDel.click();
    EXPECT_EQ(total(), 31500) << "The other room keeps its fee.";
    keys("Ctrl+Z");
    goTo(rowOf(2), Quantity);
    keys("'3' Enter");
    EXPECT_EQ(total(), 41200);
    EXPECT_EQ(window->pctStatus.lasting, "ほかの部位の金額も変わりました。合計 42,000 → 41,200　Ctrl+Z で元に戻ります");
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 42000);

    for (const int reply : {Msg::noPressed, Msg::yesPressed}) {
        answer = reply;
        told.clear();
        setFormat([](FormatSettings &settings) {
            settings.interLock = false;
            settings.printing = FormatSettings::Printing::CostsOnly;
        });
        EXPECT_EQ(told.size(), 1);
        EXPECT_EQ(sheet().hCut(sheet().mLebel()), reply == Msg::yesPressed);
        EXPECT_EQ(sheet().hPrint(sheet().mLebel()) > 0, reply == Msg::yesPressed);
    }
}

TEST_F(Parts, AreNamedWhenTheyLackAFeeThatAnotherHas)
{
    goTo(rowOf(2), Name);
    paste("fee//％/5/|");
    sheet().Data(2, {DataColumn::Price, 1}, Side::Estimate, "=RL(-1,+1)");
    const auto check = [this] {
        told.clear();
        menus().mnuRecalc.click();
        return told.last().section(u'\r', -1);
    };
    EXPECT_EQ(check(), "2行目　fee：2f");
    sheet().Data(1, {DataColumn::Quantity, 2}, Side::Estimate, 0);
    EXPECT_EQ(check(), "検算をしますか?") << "Nothing is counted there.";
}

TEST_F(Parts, AreMadeByNobodyWhoOnlyGoesOn)
{
    go(first, 2);
    keys("Ctrl+N");
    EXPECT_EQ(sheet().id, head);
    EXPECT_EQ(place(), (GridPlace{rowOf(3), Name}));
    EXPECT_EQ(window->lblStatus.caption(), "先に、部位の名称を入れます");
    keys("Ctrl+D");
    EXPECT_EQ(sheet().id, head);
    menus().mnuItem.click();
    EXPECT_EQ(document().estm(head).numEnd(), 2);
    go(first, 2);
    keys("Ctrl+N '3f' Enter");
    EXPECT_EQ(document().estm(first).Bnum, 3);
    EXPECT_EQ(told, QStringList());
}

TEST_F(Parts, TakeTheirLinesAlongToAnOrdinarySheetAndSayWhatElseTheyLeave)
{
    go(head);
    goTo(rowOf(2), Name);
    keys("Shift+Down Ctrl+C");
    menus().mnuItem.click();
    goTo(rowOf(2), Name);
    keys("Ctrl+V");
    EXPECT_EQ(total(), 40000 + 30000);
    EXPECT_EQ(document().estm(document().estm(0).son(2)).Name(1, Side::Estimate), "cloth");

    go(first, 1);
    goTo(rowOf(2), Name);
    keys("Ctrl+V");
    EXPECT_EQ(total(), 70000 + 30000);
    EXPECT_EQ(document().estm(head).price(1, Side::Estimate), Value(Money(10000 + 30000)));
    keys("Ctrl+Y");
    menus().mnuItem.click();
    goTo(rowOf(2), Name);

    keys("Shift+Down Ctrl+C"); // A line with figures becomes a room without any.
    go(head);
    told.clear();
    keys("Ctrl+V");
    EXPECT_EQ(total(), 70000);
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains("30,000 → 0")) << told[0].toStdString();
    paste("外構//式/1//1200|諸経費//式/1//300|値引//式/1//▲50|合計/////1450|");
    ASSERT_EQ(told.size(), 2);
    EXPECT_TRUE(told[1].contains("外構　1,200 → 0")) << told[1].toStdString();
    EXPECT_TRUE(told[1].startsWith("3行の")) << "The total is no room.";
}

TEST_F(Parts, ComeBackBehindAnotherDeletion)
{
    go(head);
    goTo(rowOf(2), Name);
    keys("Ctrl+Y");
    EXPECT_EQ(total(), 10000);
    EXPECT_TRUE(window->lblStatus.caption().contains("閉じると戻せません"));
    go(first, 1);
    answer = Msg::yesPressed;
    keys("Ctrl+Y Ctrl+Z Ctrl+Z");
    EXPECT_EQ(total(), 40000);
}

TEST_F(Parts, GoAllTogetherOnlyWithAYesAndComeBackByUndo)
{
    for (const int reply : {Msg::noPressed, Msg::yesPressed}) {
        answer = reply;
        told.clear();
        go(head);
        goTo(1, Name);
        menus().mnuAllSelect.click();
        keys("Ctrl+Y");
        EXPECT_EQ(told.join(u'|'),
                  "すべての部位と数量を削除します。Ctrl+Z で戻りますが、閉じると戻せません\r実行しますか");
        EXPECT_EQ(total(), reply == Msg::yesPressed ? 0 : 40000);
    }
    EXPECT_EQ(window->lblStatus.caption(), "2行を削除しました。Ctrl+Z で戻りますが、見積書を閉じると戻せません");
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 40000);
}

TEST_F(Parts, AreFoundByTheWayBackUnlessTheyHaveGone)
{
    go(first, 1);
    go(first, 2);
    keys("Ctrl+U");
    goTo(1, Name);
    keys("Ctrl+Y Ctrl+L");
    EXPECT_EQ(sheet().id, first);
    EXPECT_EQ(window->mdiDetail[window->panels.current()].caption(), "1.1>2f (部位別)");
    keys("Ctrl+L");
    EXPECT_NE(sheet().id, first) << "There is no other.";
}

TEST_F(Parts, AreNamedWhenTheyLoseAQuantityOfTheirOwn)
{
    create(2).menus.mnuItem.click();
    paste("A//戸/3/|B//〃/2/|C//式/1/|");
    setFormat([](FormatSettings &settings) { settings.parts = true; });
    EXPECT_EQ(told.join(u'|'), "部位は一つずつ数えます。次の2行の数量は 1 になりました。\r　A　3戸\r　B　2戸");
}

TEST_F(Parts, GetTheirOwnQuantitiesBackWhateverPartsHaveComeOrGone)
{
    const auto quantities = [this] {
        QString all;
        for (int room = 1; room <= document().estm(first).Bnum; ++room)
            all += document().estm(first).Data(1, {DataColumn::Quantity, room}, Side::Estimate).text() + ' ';
        return all.trimmed();
    };
    const std::pair<const char *, const char *> changes[] = {{"Ctrl+I 'k' Enter", "0 10 30"}, {"Ctrl+Y", "10 30"}};
    for (const auto &[change, expected] : changes) {
        go(first, 1);
        goTo(1, Name);
        keys("Shift+Down Ctrl+X");
        go(head);
        goTo(1, Name);
        keys(change);
        go(first, 1);
        keys("Ctrl+V");
        EXPECT_EQ(total(), 40000);
        EXPECT_EQ(quantities(), expected);
        EXPECT_EQ(sheet().Data(1, {DataColumn::Price, 1}, Side::Estimate), Value(Money(1000)));
    }
}

TEST_F(Parts, GetTheQuantitiesOfTheirNamesakesAndSayWhatElseHappened)
{
    const auto begin = [this](int number, const QString &names) {
        create(number).menus.mnuItem.click();
        paste(names.split(u' ').join("/|") + "/|");
        setFormat([](FormatSettings &settings) { settings.parts = true; });
        goTo(1, Name);
        keys("Ctrl+D");
    };
    const auto quantities = [this] {
        QStringList all;
        for (int part = 1; part <= sheet().Bnum; ++part)
            all += sheet().Data(1, {DataColumn::Quantity, part}, Side::Estimate).text();
        return all.join(u' ');
    };
    begin(2, "a b c d");
    paste("cloth//㎡/1/1000|");
    for (int part = 1; part <= 4; ++part)
        sheet().Data(1, {DataColumn::Quantity, part}, Side::Estimate, part);
    menus().mnuLineCopy.click();
    keys("Ctrl+X");
    const QString cut = Clipboard::text();
    const QByteArray mark = Clipboard::mark();

    const struct {
        const char *names, *quantities;
        QStringList told;
    } cases[] = {{"a b c d", "1 2 3 4", {}},
                 {"d new c a b", "4 0 3 1 2", {}},
                 {"b c d", "2 3 4", {"a　入れる部位", "cloth　10,000 → 9,000"}},
                 {"b new c d", "2 0 3 4", {"a　入れる部位", "cloth　10,000 → 9,000"}},
                 {"b b c d", "1 2 3 4", {"a　数量は「b」"}},
                 {"e f",
                  "1 2",
                  {"a　数量は「e」", "b　数量は「f」", "c　入れる部位", "d　入れる部位", "cloth　10,000 → 3,000"}}};
    for (int number = 3; const auto &[names, expected, rows] : cases) {
        SCOPED_TRACE(names);
        begin(number++, names);
        Clipboard::setText(cut, mark);
        for (const bool isStored : {true, false}) {
            told.clear();
            isStored ? menus().mnuDump.click() : keys("Ctrl+V");
            EXPECT_EQ(quantities(), expected);
            EXPECT_EQ(sheet().Data(1, {DataColumn::Price, 1}, Side::Estimate), Value(Money(1000)));
            const QStringList last = told.join(u'\r').split(u'\r').filter("　");
            ASSERT_EQ(last.size(), rows.size());
            for (qsizetype row = 0; row < rows.size(); ++row)
                EXPECT_TRUE(last[row].startsWith(u'　' + rows[row])) << last[row].toStdString();
        }
    }
}

TEST_F(Parts, GiveTheirLinesToFewerPartsOnlyWithAWord)
{
    menus().mnuItem.click();
    goTo(rowOf(2), Name);
    keys("'b' Up");
    ASSERT_TRUE(window->editors.commit());
    sheet().LBui(2, PartMark::Head);
    goTo(rowOf(2), Name);
    keys("Ctrl+D 'hut' Down Up Ctrl+D");
    const int hut = sheet().id;
    ASSERT_EQ(sheet().Bnum, 1);
    go(first, 1);
    keys("Shift+Down Ctrl+X");
    EXPECT_EQ(total(), 0);
    go(hut, 1);
    told.clear();
    keys("Ctrl+V");
    EXPECT_EQ(total(), 10000);
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains("40,000 → 10,000")) << told[0].toStdString();
    EXPECT_TRUE(told[0].contains("1f　数量は「")) << told[0].toStdString();
}

TEST_F(Parts, LeaveThePricesOfWhatOnlyOthersHave)
{
    clsEstData &lines = document().estm(first);
    lines.Name(2, Side::Estimate, "shelf");
    lines.Unit(2, Side::Estimate, "台");
    clsEstData &boards = document().estm(document().ItemPush(first, 2));
    fill(boards, 1, "board", 4, 250);
    for (const Side side : bothSides)
        for (const int room : {1, 2})
            lines.Data(2, {DataColumn::Quantity, room}, side, room == 2 ? 2 : 0);
    for (clsEstData *sheet : {&lines, &boards})
        for (int room = 1; room <= 2; ++room) {
            sheet->Data(1, {DataColumn::Quantity, room}, Side::Cost, 4);
            sheet->Data(1, {DataColumn::Price, room}, Side::Cost, 140);
        }
    document().Account();
    go(head);
    window->panels.showCosts(0, true);
    answer = Msg::yesPressed;
    for (const auto &[room, price] : {std::pair(1, 250), {2, 200}}) {
        goTo(rowOf(room, Side::Cost), Note);
        keys("'30' Enter");
        EXPECT_EQ(boards.Data(1, {DataColumn::Price, 2}, Side::Estimate), Value(Money(price))) << room;
    }
}

// The columns of that view are others than those of a table.
TEST_F(Parts, TakeNoTableSideBySideButItsFigures)
{
    menus().mnuBuiNum.click();
    goTo(rowOf(2), Name);
    paste("paint//2000/㎡/1/2/3|");
    EXPECT_EQ(told.size(), 1);
    EXPECT_EQ(total(), 40000);
    goTo(rowOf(1), 5);
    paste("1/2|");
    EXPECT_EQ(total(), 3000);
    const QString headings =
        "名称/内容/単価/単位/" + document().estm(first).bttl(1) + '/' + document().estm(first).bttl(2) + "/計|";
    paste(headings + "paint//2000/㎡/1/2/3|運搬//5000/式/1/1/1|");
    EXPECT_EQ(total(), 3000 + 3 * 2000 + 5000);
    EXPECT_EQ(sheet().Data(1, {DataColumn::Quantity, 2}, Side::Estimate), Value(Money(2)));
    EXPECT_EQ(told.size(), 1);
    EXPECT_EQ(window->pctStatus.lasting, "2行 11,000円が入りました");

    sheet().price(3, Side::Estimate, 0);
    menus().mnuBuiTotal.click();
    for (const auto &[amounts, part, amount] : {std::tuple("7|5|", 1, 7), {"8/9|", 2, 9}}) {
        goTo(rowOf(2), 3);
        paste(amounts);
        EXPECT_EQ(sheet().Data(2, {DataColumn::Amount, part}, Side::Estimate), Value(Money(amount)));
    }
    EXPECT_EQ(total(), 6000 + 8 + 9);
    EXPECT_EQ(told.size(), 2);
    EXPECT_TRUE(told.last().contains("元のまま"));
}

TEST_F(Parts, TellWhatTheirFormulasCount)
{
    go(first, 1);
    goTo(rowOf(2), Name);
    keys("'fee' Enter");
    sheet().Unit(2, Side::Estimate, "％");
    for (const auto &[formula, count] :
         {std::pair("=RL(-1,+1)", 0), {"=RL(-1,5)", 1}, {"=ITEM()/10", 1}, {"=20*5", 0}}) {
        told.clear();
        goTo(rowOf(2), Price);
        window->cells.replaceText(formula);
        keys("Enter");
        EXPECT_EQ(told.size(), count) << formula;
    }
}

// A shelf of four boards: its rooms need as many boards as they have shelves.
TEST_F(Parts, NeedWhatMakesUpTheirUnits)
{
    clsEstData &lines = document().estm(first);
    lines.price(1, Side::Estimate, 0);
    clsEstData &boards = document().estm(document().ItemPush(first, 1));
    boards.Name(1, Side::Estimate, "board");
    boards.Unit(1, Side::Estimate, "枚");
    boards.Data(1, {DataColumn::Quantity, 1}, Side::Estimate, 4);
    boards.Data(1, {DataColumn::Price, 1}, Side::Estimate, 250);
    document().Account();
    const auto lastRow = [&](PartFigures figures, int behind) {
        const auto rows = getBuibetuData(document(), head, 9, figures, Side::Estimate);
        QStringList cells;
        for (const Value &cell : rows->at(rows->size() - behind).last(3))
            cells += cell.text();
        return cells.join(u' ');
    };
    EXPECT_EQ(lastRow(PartFigures::Quantities, 1), "40 120 160");
    EXPECT_EQ(lastRow(PartFigures::Amounts, 2), "10000 30000 40000");
}

struct RateRounding : Estimator, testing::WithParamInterface<std::tuple<basEstimate::RateUse::Operation, bool>> {};

TEST_P(RateRounding, ServesTheCommandThatItCameWith)
{
    const auto [operation, isForAll] = GetParam();
    paste("a//個/1/1234|");
    goTo(1, Price);
    setRate([&](frmRate &dialog) {
        dialog.txtCherge.setText("100");
        dialog.chkRound.setValue(true);
        dialog.txtDegit.setText("1");
        dialog.optDecimalUp.setValue(true);
        dialog.optPlay[operation].setValue(true);
        dialog.optAll.setValue(isForAll);
    });
    EXPECT_EQ(total(), operation == frmRate::None ? 1234 : 1230);
    goTo(1, Price);
    keys("'5678' Enter");
    goTo(1, Price);
    keys("Ctrl+M");
    EXPECT_EQ(total(), operation == frmRate::None ? 5680 : 5678) << "Set for later, it waits for the key.";
}

INSTANTIATE_TEST_SUITE_P(Scopes, RateRounding,
                         testing::Values(std::tuple(frmRate::None, false), std::tuple(frmRate::Multiply, false),
                                         std::tuple(frmRate::Multiply, true)));

struct Margins : Estimator {
    void type(const QString &rate) const
    {
        window->panels.showCosts(0, true);
        goTo(rowOf(1, Side::Cost), Note);
        keys("End");
        window->cells.box().setText(rate);
        keys("Enter");
    }
};

TEST_F(Margins, AreNeverLessThanWhatWasTypedAndOverwriteNoCost)
{
    fill(sheet(), 1, "a", 350, 0);
    sheet().price(1, Side::Cost, 100);
    type("**.*%30");
    EXPECT_EQ(sheet().price(1, Side::Estimate), Value(Money(142.8571)));
    EXPECT_EQ(sheet().price(1, Side::Cost), Value(Money(100)));
    EXPECT_EQ(sheet().LTotal(1, Side::Cost), 35000);
    company.RateTable = {Value(Money(100)), Value(QString("1.X"))};
    type("20");
    EXPECT_EQ(sheet().price(1, Side::Estimate), Value(Money(130)));

    sheet().peace(1, Side::Cost, 0); // Nobody knows how many days a piece takes.
    sheet().Unit(1, Side::Cost, "日");
    type("30");
    EXPECT_THAT(told, testing::ElementsAre("数量がないため、粗利益率は入力できません"));
    EXPECT_EQ(sheet().price(1, Side::Cost), Value(Money(100)));
}

TEST_F(Margins, KeepTheCostsQuantityWithThatOfTheEstimate)
{
    fill(sheet(), 1, "a", 100, 10);
    sheet().peace(1, Side::Cost, 100);
    sheet().price(1, Side::Cost, 8);
    goTo(1, Quantity);
    keys("'160' Enter");
    EXPECT_EQ(window->lblStatus.caption(), "原価の数量は、前のままです。合計 1,000 → 1,600　Ctrl+Z で元に戻ります");
    EXPECT_EQ(sheet().LTotal(1, Side::Cost), 800);
    goTo(1, Quantity);
    keys("'100' Enter");
    document().cover.entry.autoCostQuantity = true;
    goTo(1, Quantity);
    keys("'200' Enter");
    EXPECT_EQ(sheet().LTotal(1, Side::Cost), 1600);
    goTo(1, Quantity);
    keys("Ctrl+Z Ctrl+Z");
    EXPECT_EQ(sheet().LTotal(1, Side::Cost), 800);
}

TEST_F(Margins, AndRatesNameTheLinesThatTheyPass)
{
    company.RateTable = {Value(Money(110)), Value(QString("   "))};
    paste("walls//式|fee//％/10/=RL(-1,5)|paint//㎡/2/100|");
    goTo(rowOf(1), Name);
    keys("Ctrl+D");
    paste("a//個/2/100|");
    menus().mnuItem.click();
    goTo(rowOf(1), Price);
    keys("Shift+Down Shift+Down Shift+Down Ctrl+M");
    EXPECT_EQ(total(), 200 + 20 + 220);
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains("walls") && told[0].contains("fee") && !told[0].contains("paint"));
}
