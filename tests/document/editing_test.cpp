// Random sequences of edits, inserts, deletions, revivals, undo and redo on documents several levels deep, checked
// against sums and links worked out here from the cells alone.
#include "documents.h"

#include <gmock/gmock.h>
#include <random>

namespace {

__extension__ typedef __int128 Wide;

class Check {
public:
    explicit Check(const StoredEstimate &of) : document(of) {}

    // The sum of a sheet for one part, from quantities and prices; the sheets below give their lines' prices.
    Money sum(int id, Side side, int part = 0) const
    {
        const clsEstData &sheet = document.estm(id);
        qint64 total = 0;
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            const int below = sheet.son(line), own = sheet.isPartHead() ? line : part;
            const auto cell = [&](DataColumn column) { return sheet.Data(line, column, side).money().raw(); };
            qint64 quantity = cell({DataColumn::Quantity, part}), price = cell({DataColumn::Price, part});
            if (below > 0 && !document.estm(below).hCut(document.estm(below).mLebel()))
                price = sum(below, side, document.estm(below).Bnum > 0 ? own : 0).raw();
            const QString unit = shown(sheet, line, side);
            if (unit == "式")
                quantity = 10000;
            Wide amount = even(Wide(quantity) * price, 10000); // four places
            if (unit == "％")
                amount = even(amount, 100);
            total += qint64((amount - ((amount % 10000) + 10000) % 10000));
        }
        return Money::ofRaw(total);
    }

    void links() const
    {
        std::vector<int> reached;
        const auto walk = [&](auto &self, int id) -> void {
            reached.push_back(id);
            const clsEstData &sheet = document.estm(id);
            EXPECT_EQ(sheet.NonUse(), 0);
            const bool isHead = sheet.isPartHead();
            BySide<Money> sums;
            for (int line = 1; line <= sheet.numEnd(); ++line) {
                for (const Side side : bothSides)
                    sums[side] += sheet.Data(line, DataColumn::Amount, side).money();
                const int below = sheet.son(line);
                if (below < 1 || (isHead && line > 1))
                    continue;
                const clsEstData &under = document.estm(below);
                EXPECT_EQ(under.Mother, id);
                EXPECT_EQ(under.mLebel(), sheet.mLebel() + 1);
                EXPECT_FALSE(sheet.Style(line, Side::Estimate).isEmpty());
                if (isHead)
                    EXPECT_EQ(under.Bnum, sheet.numEnd());
                else
                    EXPECT_EQ(under.hNum(under.mLebel()), line);
                self(self, below);
            }
            EXPECT_EQ(sheet.Total(Side::Estimate), sums[Side::Estimate]);
            EXPECT_EQ(sheet.Total(Side::Cost), sums[Side::Cost]);
        };
        walk(walk, 0);
        for (int id = 0; id <= document.UboundEstm(); ++id)
            EXPECT_EQ(document.estm(id).NonUse() == 0, std::count(reached.begin(), reached.end(), id) == 1) << id;
    }

    void tree() const
    {
        const ItemTree &items = document.tree;
        for (int item = 1; item < items.count(); ++item) {
            const clsEstData &sheet = document.estm(items.sheet(items.parent(item)));
            EXPECT_EQ(items[item].indent, sheet.mLebel() + 1);
            EXPECT_LE(items[item].num, sheet.numEnd());
            EXPECT_TRUE(sheet.isPartHead() || sheet.son(items[item].num) > 0) << item;
        }
    }

    // What the document says, whoever has looked around in it: empty sheets and empty last lines say nothing.
    std::string said() const { return said(0).toStdString(); }
    QString said(int id) const
    {
        const clsEstData &sheet = document.estm(id);
        QString all, waiting;
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            const bool leads = sheet.son(line) > 0 && (!sheet.isPartHead() || line == 1);
            const QString below = leads ? said(sheet.son(line)) : QString();
            waiting += u'\n';
            if (sheet.isBlank(line) && below.isEmpty() && !sheet.isPartHead())
                continue;
            all += std::exchange(waiting, {}) + below;
            for (const Side side : bothSides)
                for (int number = 0; number <= sheet.flEnd(sheet.mLebel()); ++number) {
                    const DataColumn column = DataColumn::ofNumber(number);
                    if (column == DataColumn::Attributes) // It tells a place in the file.
                        continue;
                    const bool takesUnit = side == Side::Cost && sheet.Unit(line, side).isEmpty();
                    all += u'|' + (column == DataColumn::Unit ? sheet.fUnit(line, takesUnit ? Side::Estimate : side)
                                                              : sheet.Data(line, column, side).text());
                }
        }
        return all.isEmpty() ? QString() : QString("[%1%2 ").arg(sheet.hBui()).arg(sheet.Bnum) + all + u']';
    }

    std::string text(bool shown = false) const { return text(0, shown).toStdString(); }
    QString text(int id, bool shown) const // everything there is
    {
        const clsEstData &sheet = document.estm(id);
        QString all = QString("[%1 %2 %3").arg(id).arg(sheet.numEnd()).arg(sheet.Bnum);
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            for (const Side side : bothSides)
                for (int number = 0; number <= sheet.flEnd(sheet.mLebel()); ++number) {
                    const DataColumn column = DataColumn::ofNumber(number);
                    const bool isUnit = column == DataColumn::Unit && shown;
                    all += u'|' + (isUnit ? sheet.fUnit(line, side) : sheet.Data(line, column, side).text());
                }
            if (sheet.son(line) > 0 && (!sheet.isPartHead() || line == 1))
                all += text(sheet.son(line), shown);
            all += u'\n';
        }
        return all + u']';
    }

private:
    static QString shown(const clsEstData &sheet, int line, Side side)
    {
        QString unit = sheet.Unit(line, side);
        if (side == Side::Cost && unit != "〃" && !unit.isEmpty())
            return unit;
        while (line > 1 && sheet.Unit(line, Side::Estimate) == "〃")
            --line;
        return sheet.Unit(line, Side::Estimate);
    }
    static Wide even(Wide number, Wide by) // the nearest; halves to even
    {
        const Wide rest = ((number % by) + by) % by, below = (number - rest) / by;
        return rest * 2 > by || (rest * 2 == by && below % 2) ? below + 1 : below;
    }

    const StoredEstimate &document;
};

// Where two texts part, short enough to read.
std::string difference(const std::string &is, const std::string &was)
{
    if (is == was)
        return {};
    const auto at = size_t(std::mismatch(is.begin(), is.end(), was.begin(), was.end()).first - is.begin());
    const size_t from = at < 80 ? 0 : at - 80;
    return is.substr(from, 130) + "\n--- was ---\n" + was.substr(from, 130);
}

struct Random {
    std::mt19937 source;
    int operator()(int from, int to) { return std::uniform_int_distribution(from, to)(source); }
    template<class T> T of(std::initializer_list<T> list) { return list.begin()[(*this)(0, int(list.size()) - 1)]; }
};

class Editing : public testing::TestWithParam<int> {
protected:
    Editing()
    {
        random.source.seed(unsigned(GetParam()));
        document.ex = random.of({1, 2, 8, 12, 18});
        document.estm(0).estEX(document.ex);
        document.file.EstFile = documents.path;
        document.file.FatClear();
    }

    int anySheet()
    {
        std::vector<int> used;
        for (int id = 0; id <= document.UboundEstm(); ++id)
            if (document.estm(id).NonUse() == 0)
                used.push_back(id);
        return used[size_t(random(0, int(used.size()) - 1))];
    }

    void edit()
    {
        clsEstData &sheet = document.estm(anySheet());
        const bool isHead = sheet.isPartHead();
        const int line = random(1, sheet.numEnd() + (isHead ? 0 : 1));
        const Side side = Side(random(0, 1));
        if (line < 1 || line > sheet.numEnd() + 1)
            return;
        DataColumn column = DataColumn::ofNumber(random(0, 6));
        if (sheet.Bnum > 0 && column.kind > DataColumn::Unit) {
            column.part = random(1, sheet.Bnum);
            column.kind = random.of({DataColumn::Quantity, DataColumn::Price});
        }
        const bool isPrice = column.kind == DataColumn::Price || column.kind == DataColumn::Amount;
        if (isPrice && sheet.hasSheetBelow(line)) // The window takes none there.
            column.kind = DataColumn::Quantity;
        if (isHead)
            column = DataColumn::Name;
        Value value = random.of({"柱", "梁", "床"});
        if (column == DataColumn::Unit)
            value = random.of({"式", "m", "％", "〃", "", "本"});
        else if (column.kind > DataColumn::Unit && column != DataColumn::Note)
            value = Money::ofRaw(random(-30, 100) * random.of({10000LL, 5000LL, 1250000LL, 1LL}));
        document.Ewn(0).nephew = sheet.id;
        if (sheet.mLebel() && random(0, 5) == 0)
            sheet.Data(line, DataColumn::Quantity, side, random(1, 9)); // one entry may change further cells
        sheet.Data(line, column, side, value);
    }

    void endStep()
    {
        const bool isStep = document.history.endStep();
        const std::string now = check.said();
        if (!isStep) {
            ASSERT_EQ(difference(now, states[done]), "");
            return;
        }
        states.resize(++done);
        states.push_back(now);
        if (done > 100) { // as many as are kept
            states.erase(states.begin());
            --done;
        }
    }

    void structure()
    {
        const int id = anySheet();
        clsEstData &sheet = document.estm(id);
        const int line = random(1, std::max(sheet.numEnd(), 1));
        switch (random(0, 7)) {
        case 0: document.rack.insert(id, random(1, sheet.numEnd() + 1), random(1, 3)); break;
        case 1: {
            document.Account();
            const std::string whole = check.text(true);
            const bool gone = document.rack.remove(id, line, random(1, 2)) == LineRack::Done;
            if (gone && !document.rack.content().empty() && random(0, 1)) {
                ASSERT_EQ(document.rack.restore(id, line), LineRack::Done);
                document.Account();
                ASSERT_EQ(difference(check.text(true), whole), "");
            }
            break;
        }
        case 2: document.rack.restore(id, line); break;
        case 3: // The window lets no line with a price have a sheet.
            for (const Side side : bothSides)
                for (const DataColumn column : sheet.valueColumns(line, side, DataColumn::Price))
                    if (sheet.numEnd() >= line && !sheet.isPartHead() && !sheet.hasSheetBelow(line))
                        sheet.Data(line, column, side, 0);
            if (const int below = sheet.numEnd() >= line ? document.ItemPush(id, line) : -1; below > 0) {
                document.estm(below).raw().numEnd(random(1, 4));
                document.tree.TreeLookup(below);
            }
            break;
        case 4: document.tree.TreeLookup(id); break;
        case 5: document.tree.expand(random(0, document.tree.count() - 1)); break;
        case 6:
            if (!sheet.isPartHead())
                document.rack.append(id);
            break;
        case 7: document.rack.discard(id, line, 1); break;
        }
    }

    void undoOrRedo()
    {
        const bool undo = random(0, 2) > 0;
        ASSERT_EQ(undo ? document.history.undo() : document.history.redo(), undo ? done > 0 : done + 1 < states.size());
        if (undo ? done > 0 : done + 1 < states.size())
            done += undo ? -1 : 1;
        ASSERT_EQ(difference(check.said(), states[done]), "");
        check.links();
        check.tree();
    }

    void verify()
    {
        const int first = document.Account();
        ASSERT_THAT(first, testing::AnyOf(1, 5));
        ASSERT_EQ(document.Account(), 1);
        check.links();
        check.tree();
        for (const Side side : bothSides)
            ASSERT_EQ(document.Total(side), check.sum(0, side));
        endStep();
        if (random(0, 2) == 0)
            saveAndRead();
    }

    void saveAndRead()
    {
        ASSERT_EQ(document.file.DataPut(), Result::Done);
        const auto copy = documents.opened();
        const QString cells = listed(*copy);
        ASSERT_EQ(difference(cells, listed(document)), "");
        ASSERT_THAT(copy->Account(), testing::AnyOf(1, 5));
        ASSERT_EQ(difference(listed(*copy), cells), "");
        for (const Side side : bothSides)
            ASSERT_EQ(copy->Total(side), document.Total(side));
    }

    Documents documents;
    Random random;
    StoredEstimate document;
    Check check{document};
    std::vector<std::string> states{{}}; // the document after each step that can be undone or redone
    size_t done = 0;
};

TEST_P(Editing, StaysConsistentWhateverIsDone)
{
    document.estm(0).raw().numEnd(5);
    if (GetParam() % 2) { // the third line leads to a sheet whose lines are parts
        document.estm(0).Unit(3, Side::Estimate, "式");
        const int head = document.ItemPush(0, 3);
        document.estm(head).hBui(PartMark::Head);
        document.keepHeader(head);
        document.rack.insert(head, 1, 3);
        const int below = document.ItemPush(head, 1);
        document.estm(below).raw().numEnd(4);
    }
    document.history.endStep();
    states = {check.said()};
    for (int step = 0; step < 400 && !HasFatalFailure(); ++step) {
        SCOPED_TRACE(step);
        const int what = random(0, 19);
        if (what < 11)
            edit(), endStep();
        else if (what < 14)
            structure(), endStep();
        else if (what < 18)
            undoOrRedo();
        else
            verify();
        if (HasNonfatalFailure())
            break;
    }
    verify();
}

INSTANTIATE_TEST_SUITE_P(Seeds, Editing, testing::Range(1, 101));

}
