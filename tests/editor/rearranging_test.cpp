// An estimate with fees on sums of sums is rearranged at random. Each fee says in its specification what it is made
// from, so that its amount can be worked out here from names alone.
#include "estimator.h"

#include "document/data/attribute_text.h"
#include "editor/rules/formula_doubts.h"

#include <random>

namespace {

class Rearranging : public Estimator, public testing::WithParamInterface<int> {
public:
    void makeEstimate();
    void makeOther();
    void step();
    void check();

    QStringList done;

private:
    int random(int from, int to) { return std::uniform_int_distribution(from, to)(source); }
    int anyLine() { return random(1, std::max(sheet().numEnd(), 1)); }
    void select(int first, int last) const;
    void moveAway();
    void cutAndPaste();
    void groupUnderHeading();
    void renewSubtotal();
    void mergeOther();
    void editAndUndo();
    Money checkSheet(const clsEstData &, QStringList &lacking) const;

    std::mt19937 source{unsigned(GetParam())};
    int written = 0; // So many headings and merged estimates have got a name of their own.
};

void Rearranging::makeEstimate()
{
    paste("A//個/3/1000|B//個/2/500|S|t1|C//個/4/250|R|t2|m1|"
          "f1/t1+t2/％/5/=RL(4,4)+RL(-2,4)|f2/S+R/％/3/=RL(3,5)+RL(6,5)|"
          "f3/m1+f1/％/10/=RL(-3,4)+RL(9,5)|f4/f1+f2+f3/％/2/=RL(9,5)+RL(10,5)+RL(-1,5)|");
    for (const int section : {3, 6}) {
        goTo(rowOf(section), Name);
        keys("Ctrl+D");
        paste(QString("x%1//個/%1/100|y%1//㎡/1.5/333|").arg(section));
        menus().mnuItem.click();
    }
    for (const auto &[line, level] : {std::pair(4, 1), std::pair(7, 1), std::pair(8, 2)}) {
        const QString name = sheet().Name(line, Side::Estimate);
        sheet().Name(line, Side::Estimate, ""); // A subtotal above it would be wanted otherwise.
        goTo(rowOf(line), Name);
        menus().mnuMidleSet[level].click();
        sheet().Name(line, Side::Estimate, name);
    }
}

void Rearranging::makeOther()
{
    paste("P//個/3/700|Q//個/2/110|小計|f/t/％/10/=RL(-1,4)|");
    goTo(rowOf(3), Name);
    menus().mnuMidleSet[1].click();
    sheet().Name(3, Side::Estimate, "t");
}

void Rearranging::select(int first, int last) const
{
    goTo(rowOf(first), Name);
    keys(QString("Shift+Down ").repeated(last - first + 1));
}

void Rearranging::moveAway()
{
    const int first = anyLine();
    select(first, std::min(first + random(0, 2), sheet().numEnd()));
    keys("Ctrl+Y");
    if (random(0, 3) == 0)
        return;
    if (random(0, 1))
        keys("Ctrl+S");
    if (random(0, 1))
        goTo(rowOf(anyLine()), Name);
    keys("Ctrl+R");
}

void Rearranging::cutAndPaste()
{
    const int first = anyLine();
    select(first, std::min(first + random(0, 3), sheet().numEnd()));
    keys("Ctrl+X");
    goTo(rowOf(anyLine()), Name);
    keys("Ctrl+V");
}

void Rearranging::groupUnderHeading()
{
    const int first = anyLine();
    select(first, std::min(first + random(0, 3), sheet().numEnd()));
    keys("Ctrl+X");
    goTo(rowOf(anyLine()), Name);
    keys("Ctrl+I");
    sheet().Name(window->panels.line(), Side::Estimate, QString("H%1").arg(++written));
    keys("Ctrl+D Ctrl+V");
    menus().mnuItem.click();
}

void Rearranging::renewSubtotal()
{
    for (int line = 1; line <= sheet().numEnd(); ++line)
        if (const int mark = sheet().kind(line).mark; mark > 0 && random(0, 1)) {
            const QString name = sheet().Name(line, Side::Estimate);
            goTo(rowOf(line), Name);
            if (random(0, 1)) {
                keys("Ctrl+Y");
                goTo(rowOf(line), Name);
                if (!sheet().kind(window->panels.line()).takesFigures()) // It would become another subtotal.
                    keys("Ctrl+I");
            }
            else {
                menus().mnuMidleSet[0].click();
                sheet().Name(line, Side::Estimate, "");
            }
            menus().mnuMidleSet[mark].click();
            sheet().Name(line, Side::Estimate, name);
            return;
        }
}

// Its lines get names that nobody has yet.
void Rearranging::mergeOther()
{
    const int first = anyLine(), before = sheet().numEnd();
    goTo(rowOf(first), Name);
    merge();
    const QString mark = QString("'%1").arg(++written);
    for (int line = first; line < first + sheet().numEnd() - before; ++line) {
        sheet().Name(line, Side::Estimate, sheet().Name(line, Side::Estimate) + mark);
        if (!sheet().Form(line, Side::Estimate).isEmpty())
            sheet().Form(line, Side::Estimate, sheet().Form(line, Side::Estimate) + mark);
    }
}

void Rearranging::editAndUndo()
{
    const int line = anyLine();
    if (!sheet().kind(line).takesFigures() || sheet().hasSheetBelow(line) ||
        !sheet().Form(line, Side::Estimate).isEmpty())
        return;
    goTo(rowOf(line), Price);
    keys(QString("'%1' Enter").arg(random(1, 5000)));
    if (random(0, 1))
        keys("Ctrl+Z");
}

void Rearranging::step()
{
    const std::pair<const char *, void (Rearranging::*)()> ways[] = {
        {"move away", &Rearranging::moveAway},      {"cut", &Rearranging::cutAndPaste},
        {"group", &Rearranging::groupUnderHeading}, {"subtotal", &Rearranging::renewSubtotal},
        {"edit", &Rearranging::editAndUndo},        {"cut", &Rearranging::cutAndPaste},
        {"subtotal", &Rearranging::renewSubtotal},  {"merge", &Rearranging::mergeOther},
    };
    const auto &[name, way] = ways[random(0, sheet().numEnd() > 30 ? 6 : 7)];
    done += name;
    (this->*way)();
}

// Each amount follows from the others as the names say, and the sheet's sum from all.
Money Rearranging::checkSheet(const clsEstData &of, QStringList &lacking) const
{
    const auto amountOf = [&](int line) -> Money {
        return of.kind(line).showsSum() ? of.MidleAmount(line, Side::Estimate) : of.LTotal(line, Side::Estimate);
    };
    Money total;
    for (int line = 1; line <= of.numEnd(); ++line) {
        const QString name = of.Name(line, Side::Estimate);
        const QStringList named = of.Form(line, Side::Estimate).split(u'+', Qt::SkipEmptyParts);
        Money price = named.isEmpty() ? of.price(line, Side::Estimate).money() : Money();
        if (of.son(line) > 0)
            price = checkSheet(document().estm(of.son(line)), lacking);
        if (!named.isEmpty()) {
            int found = 0;
            for (int other = 1; other <= of.numEnd(); ++other)
                if (named.contains(of.Name(other, Side::Estimate)) && ++found)
                    price += amountOf(other);
            if (found < named.size())
                lacking += name;
        }
        if (of.kind(line).takesFigures()) {
            const Money worth = of.peace(line, Side::Estimate).money() * price;
            const Money amount = trunc(named.isEmpty() ? worth : worth / 100);
            EXPECT_EQ(of.LTotal(line, Side::Estimate), amount) << name.toStdString();
            total += amount;
        }
    }
    return total;
}

void Rearranging::check()
{
    ASSERT_TRUE(window->editors.commit());
    document().Account();
    QStringList lacking;
    EXPECT_EQ(total(), checkSheet(document().estm(0), lacking));
    EXPECT_FALSE(told.contains("式が循環参照しているため計算不能です"));
    const QString readers = FormulaDoubts::in(*document().allSheets());
    EXPECT_EQ(readers.isEmpty(), lacking.isEmpty()) << readers.toStdString();
    for (const QString &name : lacking.mid(0, 10))
        EXPECT_TRUE(lacking.size() > 10 || readers.contains(name)) << name.toStdString() << readers.toStdString();
    window->editors.resume();
}

}

TEST_P(Rearranging, KeepsEachFeeOrSaysWhichOneLacksALine)
{
    makeOther();
    ASSERT_TRUE(window->unload());
    create(2).menus.mnuItem.click();
    makeEstimate();
    check();
    for (int count = 0; count < 25 && !HasFailure(); ++count) {
        step();
        check();
    }
    ASSERT_FALSE(HasFailure()) << done.join(", ").toStdString();
}

INSTANTIATE_TEST_SUITE_P(Seeds, Rearranging, testing::Range(1, 9));

struct Attributes : Estimator {
    void selectAll() const { window->panels.select(1, sheet().numEnd()); }
    QStringList marks() const
    {
        QStringList found;
        for (int line = 1; line <= sheet().numEnd(); ++line)
            found += clsEstData::marksIn(sheet().Note(line, Side::Cost));
        return found;
    }
};

TEST_F(Attributes, GoWhereverTheirLineGoes)
{
    const QStringList all = AttributeText::lineMarks();
    paste(QString("a|").repeated(all.size()));
    for (int line = 1; line <= all.size(); ++line)
        sheet().Data(line, DataColumn::Note, Side::Cost, all[line - 1]);
    const auto transfer = [this] {
        File written = File::output("sent.txt");
        EXPECT_TRUE(window->DataPrint(written, {}));
        written.close();
        create(2).menus.mnuItem.click();
        File read = File::binary("sent.txt", File::Read);
        EXPECT_TRUE(window->DataInput(read));
    };
    const std::pair<const char *, std::function<void()>> roads[] = {
        {"deleted and revived", [this] { keys("Ctrl+Y Ctrl+R"); }},
        {"cut and pasted", [this] { keys("Ctrl+X Ctrl+V"); }},
        {"put away and fetched", [this] { menus().mnuStore.click(), menus().mnuDump.click(); }},
        {"changed and undone", [this] { menus().mnuNumbering.click(), keys("Ctrl+Z"); }},
        {"saved", [this] { reopen().menus.mnuItem.click(); }},
        {"sent without costs", transfer},
        {"copied", [this] { keys("Ctrl+C Ctrl+Home Ctrl+V"); }},
    };
    for (const auto &[road, go] : roads) {
        selectAll();
        go();
        EXPECT_EQ(marks().mid(0, all.size()), all) << "when the lines are " << road;
    }
    EXPECT_EQ(marks(), all + all);
}
