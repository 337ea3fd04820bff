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
    // For all that has a price of its own. What makes up one unit of something is alike in each room.
    template<class Change> void eachPriced(const Change &change, bool isAlike = false)
    {
        if (below.empty())
            change(*this, isAlike);
        for (Entry &entry : below)
            entry.eachPriced(change, kind != LumpSum);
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
    Entry entry(int deepest, bool isAlike);
    Entries entries(int deepest, bool isAlike);
    void write(const Entries &, int sheet);
    void begin();
    void expectSame(const Entries &, int sheet, const QString &path);
    void expectSame(const char *after);

    void applyRate(const char *percent, const char *rounding, DataColumn::Kind);
    void enlarge(Entries &, Money percent) const;
    void askForMargin();
    void carryLine(const char *command);
    Entry seenIn(const Entry &, size_t from, size_t to, bool isAlike) const;
    void moveRoom(const char *command);
    void removeRoom();
    void showRoom(int room);

    QRandomGenerator random{quint32(GetParam())};
    size_t rooms = 1;
    int head = 0, first = 0; // the list of rooms, and the sheet that they share
    Entries account;
};

Entry WholeChanges::entry(int deepest, bool isAlike)
{
    Entry made;
    made.kind = std::array{Entry::Counted, Entry::Counted, Entry::LumpSum, Entry::Rate}[size_t(below(4))];
    if (deepest > 0 && below(3) == 0)
        made.below = entries(deepest - 1, made.kind != Entry::LumpSum);
    for (const Side side : bothSides)
        for (size_t room = 0; room < rooms; ++room) {
            const bool sharesCount = room > 0 && (isAlike || made.kind == Entry::Rate);
            const bool sharesPrice = room > 0 && (isAlike || made.kind == Entry::Counted);
            const Money count = made.kind == Entry::LumpSum ? Money(1)
                                : made.kind == Entry::Rate  ? Money(below(20) + 1)
                                                            : Money::ofRaw(below(90'000) * 100);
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
        made.push_back(entry(deepest, isAlike));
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
    account = entries(GetParam() % 5 == 0 ? 7 : 3, false);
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
            each.eachPriced([&](Entry &priced, bool) {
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
    EXPECT_EQ(told.size(), 1);
    EXPECT_EQ(company.RateTable[1].text().trimmed(), "") << "The rounding has done its work.";
    if (answer == Msg::noPressed) {
        EXPECT_EQ(difference(cells, listed(document())), "");
        account = before;
    }
    expectSame("a rate");
    if (answer == Msg::yesPressed && below(2) == 0) {
        keys("Ctrl+Z");
        EXPECT_EQ(difference(cells, listed(document())), "");
        account = before;
        expectSame("its undo");
    }
}

void WholeChanges::showRoom(int room)
{
    ASSERT_TRUE(window->editors.commit());
    window->panels.show(0, first, rooms > 1 ? room : 0);
    window->panels.makeCurrent(0);
    window->editors.resume();
}

void WholeChanges::askForMargin()
{
    const int line = below(int(account.size())), room = below(int(rooms));
    const Entries before = account;
    account[size_t(line)].eachPriced([&](Entry &priced, bool isAlike) {
        const Money cost = priced.amount(Side::Cost, size_t(room)), count = priced.quantity.estimate[size_t(room)];
        if (!count || !priced.quantity.cost[size_t(room)])
            return;
        const Money price = (priced.kind == Entry::Rate ? cost * 100 / 75 * 100 : cost * 100 / 75) / count;
        for (size_t each = 0; each < rooms; ++each)
            if (isAlike || priced.kind == Entry::Counted || each == size_t(room))
                priced.price.estimate[each] = price;
    });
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
        switch (below(rooms > 1 ? 9 : 6)) {
        case 0: applyRate("115", "", DataColumn::Quantity); break;
        case 1: applyRate("104.5", "", DataColumn::Price); break;
        case 2: applyRate("100", "3>X", DataColumn::Price); break;
        case 3: askForMargin(); break;
        case 4: carryLine("Ctrl+C"); break;
        case 5: carryLine("Ctrl+X"); break;
        case 6: moveRoom("Ctrl+X"); break;
        case 7: moveRoom("Ctrl+C"); break;
        default: removeRoom();
        }
    EXPECT_EQ(document().Account(), Recalculation::Consistent);
}

INSTANTIATE_TEST_SUITE_P(Seeds, WholeChanges, testing::Range(1, 41));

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

    keys("Shift+Down Ctrl+C"); // A line with figures becomes a room without any.
    go(head);
    told.clear();
    keys("Ctrl+V");
    EXPECT_EQ(total(), 70000);
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains("30,000 → 0")) << told[0].toStdString();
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
    EXPECT_EQ(window->lblStatus.caption(), "原価の数量は、前のままです");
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
