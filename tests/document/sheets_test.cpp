#include "document/data/clsEstimate.h"
#include "shell/core/membership.h"

#include "print.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

using testing::ElementsAre;

namespace {

// Sheets by their block: each line is a name, a price, and the block of the sheet below it.
struct Stored : SheetStore {
    struct Row {
        const char *name;
        int price, block;
    };
    std::map<int, std::vector<Row>> sheets;
    bool reachable = true;
    std::vector<int> reads;

    bool read(clsEstData &sheet) override
    {
        const int block = sheet.hSec(sheet.mLebel());
        reads.push_back(block);
        if (!reachable)
            return false;
        for (const Row &row : sheets[block]) {
            const int line = sheet.numEnd() + 1;
            sheet.raw().setData(line, DataColumn::Name, Side::Estimate, row.name);
            sheet.raw().setData(line, DataColumn::Quantity, Side::Estimate, "1");
            sheet.raw().setData(line, DataColumn::Price, Side::Estimate, QString::number(row.price));
            sheet.raw().setData(line, DataColumn::Amount, Side::Estimate, QString::number(row.price));
            if (row.block)
                sheet.raw().setData(line, DataColumn::Attributes, Side::Estimate,
                                    QString("%1//0").arg(row.block, 2, 16, QChar(u'0')));
            for (int part = 1; part <= sheet.Bnum; ++part) {
                sheet.raw().setData(line, {DataColumn::Quantity, part}, Side::Estimate, "1");
                sheet.raw().setData(line, {DataColumn::Price, part}, Side::Estimate, QString::number(row.price));
            }
        }
        return true;
    }
};

class Sheets : public testing::Test {
protected:
    void open()
    {
        document.store = &stored;
        document.estm(0).unCalc = true;
        stored.read(document.estm(0));
        document.estm(0).unCalc = false;
        stored.reads.clear();
    }
    QStringList captions() const
    {
        QStringList all;
        for (int item = 0; item < document.tree.count(); ++item)
            all += QString(document.tree[item].indent, u' ') + document.tree.caption(item);
        return all;
    }

    Stored stored;
    clsEstimate document;
    clsEstData &items = document.estm(0);
};

TEST_F(Sheets, AreReadWhenNeededAndOnlyOnce)
{
    stored.sheets = {{0, {{"A", 300, 5}, {"B", 50, 0}}}, {5, {{"C", 100, 6}, {"D", 200, 0}}}, {6, {{"E", 100, 0}}}};
    open();
    EXPECT_EQ(document.LinePush(0, 2), -1);
    EXPECT_EQ(document.LinePush(0, 3), -1);
    const int below = document.LinePush(0, 1);
    EXPECT_EQ(document.LinePush(0, 1), below);
    EXPECT_THAT(stored.reads, ElementsAre(5));
    EXPECT_FALSE(document.estm(below).dirty);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_THAT(stored.reads, ElementsAre(5, 6));
    EXPECT_EQ(document.estm(document.LinePush(below, 1)).Position(), "0,1,1");
    EXPECT_EQ(document.Total(Side::Estimate), 350);
}

TEST_F(Sheets, ThatCannotBeReadCountAsTheyDid)
{
    stored.sheets = {{0, {{"A", 300, 5}, {"B", 50, 0}}}, {5, {{"C", 100, 0}}}};
    open();
    stored.reachable = false;
    EXPECT_EQ(document.LinePush(0, 1), -1);
    EXPECT_EQ(document.ItemPush(0, 1), -1);
    EXPECT_EQ(document.Account(), 0);
    EXPECT_EQ(document.Total(Side::Estimate), 350);
    const int below = items.son(1);
    document.estm(below).price(1, Side::Estimate, 7);
    EXPECT_EQ(document.estm(below).numEnd(), 0);
    EXPECT_EQ(document.rack.insert(below, 1, 1), LineRack::Empty);

    stored.reachable = true;
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Total(Side::Estimate), 150);
}

TEST_F(Sheets, ThatLeadBackToThemselvesAreLeftAlone)
{
    stored.sheets = {{0, {{"A", 300, 5}}}, {5, {{"C", 100, 6}, {"D", 200, 0}}}, {6, {{"E", 100, 5}}}};
    open();
    EXPECT_EQ(document.Account(), 0);
    EXPECT_EQ(document.Total(Side::Estimate), 300);
    EXPECT_EQ(document.UboundEstm(), 2);
}

TEST_F(Sheets, OfPartsGrowWithTheirHead)
{
    stored.sheets = {{0, {{"1F", 100, 0}, {"2F", 100, 0}}}, {5, {{"C", 100, 0}}}};
    open();
    items.Unit(1, Side::Estimate, "式");
    items.Unit(2, Side::Estimate, "式");
    items.hBui(PartMark::Head);
    items.raw().LSec(1, 5);
    items.LBuiNum(1, 2);
    document.rack.insert(0, 3, 1); // the sheet below is read for it
    const clsEstData &below = document.estm(items.son(3));
    EXPECT_EQ(below.Bnum, 3);
    EXPECT_EQ(below.Data(1, {DataColumn::Price, 1}, Side::Estimate), Value(Money(100)));
    EXPECT_EQ(below.Data(1, {DataColumn::Quantity, 3}, Side::Estimate), Value(Money(0)));
    EXPECT_EQ(items.LBuiNum(2), 3);
    EXPECT_EQ(below.bttl(2), "2F");
    document.Account();
    EXPECT_EQ(document.Total(Side::Estimate), 200);

    stored.reachable = false; // nothing is changed in part
    items.raw().son(1, -1);
    EXPECT_EQ(document.rack.insert(0, 1, 1), LineRack::Unreadable);
    EXPECT_EQ(items.numEnd(), 3);
}

TEST_F(Sheets, GoTenLevelsDeep)
{
    items.raw().numEnd(1);
    int sheet = 0;
    for (int level = 1; level < 10; ++level) {
        sheet = document.ItemPush(sheet, 1);
        ASSERT_GT(sheet, 0);
        document.estm(sheet).raw().numEnd(1);
    }
    EXPECT_EQ(document.ItemPush(sheet, 1), -1);
    document.estm(sheet).peace(1, Side::Estimate, 2);
    document.estm(sheet).price(1, Side::Estimate, 21);
    for (int id = 0; id < sheet; ++id)
        document.estm(id).peace(1, Side::Estimate, 1);
    EXPECT_EQ(document.Total(Side::Estimate), 42);
    document.rack.remove(0, 1, 1);
    EXPECT_EQ(document.Total(Side::Estimate), 0);
    EXPECT_EQ(document.estm(sheet).NonUse(), 1);
    document.rack.RackErase();
    EXPECT_EQ(document.GetNewId(), 1);
}

TEST_F(Sheets, AppearInTheTreeAsTheyAreOpened)
{
    stored.sheets = {
        {0, {{"A", 1, 5}, {"B", 1, 0}, {"C", 1, 7}}}, {5, {{"D", 1, 0}, {"E", 1, 6}}}, {6, {{"F", 1, 0}}}, {7, {}}};
    open();
    document.tree.expand(0);
    EXPECT_THAT(captions(), ElementsAre("内訳書", " 1.A", " 3.C"));
    const int deep = document.LinePush(document.LinePush(0, 1), 2);
    EXPECT_EQ(document.tree.TreeLookup(deep), 2);
    EXPECT_THAT(captions(), ElementsAre("内訳書", " 1.A", "  2.E", " 3.C"));
    document.tree.select(3);

    document.rack.insert(0, 1, 2);
    document.flags.TopAbc = true;
    EXPECT_THAT(captions(), ElementsAre("内訳書", " C.A", "  2.E", " E.C"));
    document.rack.remove(0, 3, 1);
    EXPECT_THAT(captions(), ElementsAre("内訳書", " D.C"));
    EXPECT_EQ(document.tree.ListIndex, 1);
    document.rack.restore(0, 1);
    EXPECT_THAT(captions(), ElementsAre("内訳書", " A.A", " E.C"));
    document.flags.NumberSkip = true; // lines without sub-items do not count
    EXPECT_THAT(captions(), ElementsAre("内訳書", " A.A", " B.C"));
    document.tree.TreeLookup(document.ItemPush(0, 2));
    EXPECT_THAT(captions(), ElementsAre("内訳書", " A.A", " B.", " C.C"));
    document.rack.remove(0, 1, 1);
    EXPECT_THAT(captions(), ElementsAre("内訳書", " A.", " B.C"));
    document.rack.restore(0, 1);
    EXPECT_EQ(document.tree.TreeLookup(deep), 2);
}

TEST_F(Sheets, LinesComeBackOnlyWhereTheyWere)
{
    items.raw().numEnd(4);
    for (int line = 1; line <= 4; ++line)
        items.Name(line, Side::Estimate, QString::number(line));
    const int below = document.ItemPush(0, 4);
    document.estm(below).raw().numEnd(2);
    EXPECT_EQ(document.rack.restore(0, 1), LineRack::Empty);
    EXPECT_EQ(document.rack.remove(0, 2, 9), LineRack::Done);
    EXPECT_EQ(items.numEnd(), 1);
    EXPECT_EQ(document.rack.restore(below, 1), LineRack::OtherSheet);
    EXPECT_EQ(document.rack.restore(0, document.rack.formerPlace().value()), LineRack::Done);
    EXPECT_EQ(items.Name(1, Side::Estimate), "1");
    EXPECT_EQ(items.Name(4, Side::Estimate), "4");
    EXPECT_EQ(document.estm(below).hNum(1), 4);

    struct : Guard {
        bool allows(Change) override { return false; }
    } guard;
    document.guard = &guard;
    EXPECT_EQ(document.rack.remove(0, 1, 1), LineRack::Refused);
    document.guard = nullptr;
    document.ex = 0; // old files hold few lines
    EXPECT_EQ(document.rack.insert(0, 1, 47), LineRack::Full);
    items.Name(51, Side::Estimate, "x");
    EXPECT_EQ(items.numEnd(), 4);
}

TEST_F(Sheets, GetAnItemInABranchThatIsOpen)
{
    stored.sheets = {{0, {{"A", 1, 0}, {"B", 1, 5}}}};
    open();
    document.tree.expand(0);
    document.ItemPush(0, 1);
    EXPECT_THAT(captions(), ElementsAre("内訳書", " 1.A", " 2.B"));
}

TEST_F(Sheets, AreNotChangedByALineAtTheEnd)
{
    struct : Guard {
        bool allows(Change change) override { return change == allowed; }
        Change allowed = Insert;
    } guard;
    document.guard = &guard;
    document.Ewn(0).nephew = 0;
    document.history.endStep();
    items.Name(1, Side::Estimate, "typed");
    document.history.endStep();
    items.dirty = false;
    EXPECT_EQ(document.rack.append(0), LineRack::Refused);
    guard.allowed = Guard::Append;
    EXPECT_EQ(document.rack.append(0), LineRack::Done);
    EXPECT_EQ(items.numEnd(), 2);
    EXPECT_FALSE(items.dirty);
    document.history.endStep();
    EXPECT_TRUE(document.history.undo());
    EXPECT_EQ(items.Name(1, Side::Estimate), "");

    items.raw().numEnd(2);
    items.hBui(PartMark::Head);
    const int below = document.ItemPush(0, 1);
    document.history.endStep();
    EXPECT_EQ(document.rack.append(0), LineRack::Done);
    EXPECT_EQ(document.estm(below).Bnum, 3);
    document.history.undo(); // It had become a list of parts.
    EXPECT_FALSE(items.isPartHead());
}

TEST_F(Sheets, OfDiscardedLinesLeaveTheRackAlone)
{
    struct : Panels {
        void left(int sheet) override { sheets += sheet; }
        QList<int> sheets;
    } panels;
    document.panels = &panels;
    items.raw().numEnd(2);
    const int deleted = document.ItemPush(0, 1), discarded = document.ItemPush(0, 2);
    const int deeper = document.ItemPush(discarded, 1);
    document.rack.remove(0, 1, 1);
    EXPECT_EQ(document.rack.discard(0, 1, 1), LineRack::Done);
    EXPECT_THAT(panels.sheets, ElementsAre(deleted, deeper, discarded));
    EXPECT_EQ(document.rack.restore(0, 1), LineRack::Done);
    EXPECT_EQ(items.son(1), deleted);

    document.estm(deleted).Name(1, Side::Estimate, "x");
    document.rack.remove(deleted, 1, 1);
    document.rack.discard(0, 1, 1);
    EXPECT_TRUE(document.rack.content().empty()) << "its sheet is gone";
}

TEST(Approvals, CountWithTheirHighestRank)
{
    const QScopedValueRollback kept(members, {});
    members.ChergeTable += {{.Number = 4, .Rank = "C"}, {.Number = 5, .Rank = ""}, {.Number = 6, .Rank = "B"}};
    clsEstimate document;
    document.cover.permits.resize(3);
    EXPECT_EQ(document.PermissionRank(), "");
    document.cover.permits += {{4, {}}, {6, {}}, {5, {}}};
    EXPECT_EQ(document.PermissionRank(), "B");
}

TEST_F(Sheets, LinesThatComeBackCountAtOnce)
{
    items.peace(1, Side::Estimate, 1);
    items.raw().numEnd(2);
    const int below = document.ItemPush(0, 1);
    for (const int line : {1, 2}) {
        document.estm(below).peace(line, Side::Estimate, 1);
        document.estm(below).price(line, Side::Estimate, 100 * line);
    }
    document.rack.remove(below, 2, 1);
    EXPECT_EQ(document.Total(Side::Estimate), 100);
    document.rack.restore(below, 1);
    EXPECT_EQ(document.Total(Side::Estimate), 300);

    document.rack.remove(below, 1, 2);
    document.unlink(below);
    EXPECT_EQ(document.ItemPush(0, 2), below); // another sheet in its place
    EXPECT_EQ(document.rack.restore(below, 1), LineRack::Empty);
}

TEST_F(Sheets, HaveNoMorePartsThanTheFileCanTell)
{
    items.hBui(PartMark::Head);
    EXPECT_EQ(document.rack.insert(0, 1, 256), LineRack::Full);
    EXPECT_EQ(document.rack.insert(0, 1, 255), LineRack::Done);
    const int below = document.ItemPush(0, 1);
    EXPECT_EQ(items.LBuiNum(1), 255);
    document.tree.expand(0);
    document.unlink(below);
    EXPECT_EQ(document.tree.count(), 256);
}

TEST_F(Sheets, EditsAreTakenBackInOrder)
{
    document.dtIndex = 0;
    document.Ewn(0) = {.nephew = 0, .DBcol = 4, .Number = 1};
    struct : Panels {
        void show(const UndoPlace &place) override { places.emplace_back(place.field, place.sheet, place.line); }
        std::vector<std::tuple<int, int, int>> places;
    } panels;
    document.panels = &panels;
    document.history.endStep();
    for (int price = 1; price <= 101; ++price) {
        items.price(1, Side::Estimate, price);
        document.history.endStep();
    }
    for (int price = 100; price >= 1; --price) {
        EXPECT_TRUE(document.history.undo());
        EXPECT_EQ(items.price(1, Side::Estimate), Value(Money(price)));
    }
    EXPECT_FALSE(document.history.undo());
    EXPECT_TRUE(document.history.redo());
    items.price(1, Side::Estimate, 99);
    document.history.endStep();
    EXPECT_FALSE(document.history.redo()); // what came after is gone

    const int below = document.ItemPush(0, 3);
    document.estm(below).peace(1, Side::Estimate, 1);
    document.estm(below).price(1, Side::Estimate, 5);
    document.history.endStep();
    document.rack.discard(0, 3, 1);
    document.history.endStep();
    EXPECT_NE(document.ItemPush(0, 1), below) << "That one may come back.";
    document.history.undo();
    EXPECT_EQ(document.estm(items.son(3)).price(1, Side::Estimate), Value(Money(5)));
    EXPECT_EQ(items.price(3, Side::Estimate), Value(Money(5)));
    panels.places.clear();
    document.history.undo();
    EXPECT_FALSE(items.hasSheetBelow(3));
    document.cover.Face[Cover::Name] = "new";
    document.history.endStep();
    document.history.undo();
    EXPECT_EQ(document.cover.Face[Cover::Name], "");
    document.history.redo();
    EXPECT_EQ(document.cover.Face[Cover::Name], "new");
    EXPECT_THAT(panels.places,
                ElementsAre(std::tuple(-1, 0, 1), std::tuple(Cover::Name, 0, 1), std::tuple(Cover::Name, 0, 1)));
}

TEST_F(Sheets, TellWhatACommandHasChangedSoFar)
{
    items.raw().numEnd(3);
    for (int line = 1; line <= 3; ++line) {
        items.peace(line, Side::Estimate, 1);
        items.price(line, Side::Estimate, 100 * line);
    }
    items.dirty = false;
    document.history.endStep();
    document.rack.discard(0, 1, 1);
    items.price(2, Side::Estimate, 500);
    const auto expectTold = [](const UndoHistory::Changes &changes) {
        ASSERT_EQ(changes.lines.size(), 2u);
        EXPECT_FALSE(changes.lines[0].after);
        EXPECT_EQ(changes.lines[1].line, 2);
        EXPECT_EQ(changes.lines[1].before->side.estimate.price, Value(Money(300)));
        EXPECT_EQ(changes.lines[1].after->side.estimate.price, Value(Money(500)));
        EXPECT_EQ(changes.before.estimate, 600);
        EXPECT_EQ(changes.after.estimate, 700);
    };
    expectTold(document.history.changes());
    const UndoHistory::TakenBack taken = document.history.takeBack();
    EXPECT_EQ(document.Total(Side::Estimate), 600);
    EXPECT_FALSE(items.dirty);
    document.history.endStep();
    EXPECT_FALSE(document.history.canUndo());
    document.history.repeat(taken);
    document.history.endStep();
    items.Unit(1, Side::Estimate, "m");
    document.history.settle(); // as a save does
    items.price(1, Side::Estimate, 7);
    document.history.endStep();
    EXPECT_TRUE(document.history.undo());
    EXPECT_TRUE(document.history.undo());
    expectTold(document.history.undoneChanges());
    EXPECT_EQ(document.Total(Side::Estimate), 600);

    items.price(1, Side::Estimate, 8);
    document.history.keepSoFar();
    items.price(2, Side::Estimate, 9);
    EXPECT_EQ(document.history.changes().lines.size(), 2u) << "A command goes on behind what it has kept.";
}

}
