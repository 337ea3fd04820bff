#include "document/data/attribute_text.h"
#include "document/data/clsEstimate.h"
#include "document/data/section_numbers.h"
#include "document/pricing/rates.h"
#include "document/pricing/tax.h"
#include "document/pricing/variables.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include "formula_calls.h"
#include "print.h"
#include "tax_texts.h"

#include <gmock/gmock.h>
#include <map>
#include <random>

using testing::ElementsAre;

namespace {

struct Told : Messages {
    void tell(const QString &text, const QString &, Icon) override { texts += text; }
    bool confirm(const QString &text, const QString &, Icon) override
    {
        texts += text;
        return answer;
    }
    QStringList texts;
    bool answer = false;
};

using basEstimate::RateUse;
const RateUse multiply{RateUse::Multiply}, multiplyAll{.operation = RateUse::Multiply, .wholeDocument = true},
    copyAndMultiply{.operation = RateUse::Multiply, .copiesFirst = true},
    copyAndMultiplyAll{.operation = RateUse::Multiply, .wholeDocument = true, .copiesFirst = true};

class Calculation : public testing::Test {
protected:
    Calculation() { document.messages = &told; }

    Told told;
    clsEstimate document;
    clsEstData &sheet = document.estm(0);
};

TEST_F(Calculation, AmountsOfTypedLines)
{
    // clang-format off
    const struct { const char *unit, *quantity, *price, *code, *typed, *checked; } cases[] = {
        {"m",  "3",     "1234.5",  "//0", "3703",   "3703"},
        {"m",  "3",     "1,234.5", "//2", "3703.5", "3703.5"},
        {"m",  "3",     "1234.5",  "///", "3703.5", "3703.5"},
        {"m",  "3",     "1234.5",  "//x", "3703",   "3703"},
        {"m",  "-1",    "1.5",     "//0", "-2",     "-2"},
        {"%",  "8",     "25000",   "//0", "2000",   "2000"},
        {"％", "8",     "25000",   "//0", "2000",   "2000"},
        {"m",  "幅*2",  "100",     "//0", "0",      "0"},
        {"m",  "",      "100",     "//0", "0",      "0"},
        {"式", "3",     "100",     "//0", "300",    "100"},
        {"m",  "=2*(1+0.5)", "100", "//0", "300",   "300"},
        {"m",  "9e12",  "9e12",    "//0", "0",      "0"},
    };
    // clang-format on
    for (const auto &c : cases) {
        SCOPED_TRACE(std::string(c.unit) + c.quantity + c.price + c.code);
        sheet.hPriod(0, Side::Estimate, c.code);
        sheet.raw().ClearLine(1);
        sheet.Unit(1, Side::Estimate, c.unit);
        sheet.peace(1, Side::Estimate, c.quantity);
        sheet.price(1, Side::Estimate, c.price);
        EXPECT_EQ(generalText(sheet.LTotal(1, Side::Estimate)), c.typed);
        document.Account();
        EXPECT_EQ(generalText(sheet.LTotal(1, Side::Estimate)), c.checked);
        EXPECT_EQ(document.Total(Side::Estimate), sheet.LTotal(1, Side::Estimate));
    }
    EXPECT_THAT(told.texts, ElementsAre("オーバーフローしました"));
}

TEST_F(Calculation, ASumThatIsTooLargeIsToldWhereverItGrows)
{
    const Money half = 600'000'000'000'000;
    sheet.peace(1, Side::Estimate, 1);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    for (const int line : {1, 2}) {
        EXPECT_THAT(told.texts, ElementsAre());
        below.peace(line, Side::Estimate, 1);
        below.price(line, Side::Estimate, half);
    }
    EXPECT_THAT(std::exchange(told.texts, {}), ElementsAre("オーバーフローしました"));
    below.price(2, Side::Estimate, 0);
    EXPECT_EQ(document.Total(Side::Estimate), half);
    sheet.peace(1, Side::Estimate, 2);
    EXPECT_THAT(told.texts, ElementsAre("オーバーフローしました"));
}

TEST_F(Calculation, CheckedAmountsStayUntilTheirOwnSideChanges)
{
    sheet.Unit(1, Side::Estimate, "m");
    sheet.peace(1, Side::Estimate, "0.5");
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.price(1, Side::Estimate, -3);
    below.peace(1, Side::Estimate, 1);
    document.Account();
    EXPECT_EQ(document.Total(Side::Estimate), -2);
    below.price(1, Side::Cost, 100);
    below.peace(1, Side::Cost, 1);
    sheet.Unit(1, Side::Estimate, "本");
    EXPECT_EQ(document.Total(Side::Estimate), -2);
}

TEST_F(Calculation, ACostWithoutUnitCountsInThatOfTheEstimate)
{
    sheet.Unit(1, Side::Estimate, "％");
    sheet.peace(1, Side::Cost, 8);
    sheet.price(1, Side::Cost, 20'000);
    EXPECT_EQ(document.Total(Side::Cost), 1600);
    EXPECT_EQ(document.Account(), 1);
    sheet.Unit(2, Side::Estimate, "m");
    sheet.peace(2, Side::Cost, 8);
    sheet.price(2, Side::Cost, 100);
    sheet.Unit(2, Side::Estimate, "式");
    EXPECT_EQ(document.Total(Side::Cost), 1700);
}

TEST_F(Calculation, AnAmountWithoutPriceBecomesThePrice)
{
    sheet.peace(1, Side::Estimate, 1);
    sheet.Data(1, DataColumn::Amount, Side::Estimate, 800);
    EXPECT_EQ(sheet.price(1, Side::Estimate), Value(Money(800)));
    sheet.Data(1, DataColumn::Amount, Side::Estimate, 900);
    EXPECT_EQ(sheet.price(1, Side::Estimate), Value(Money(800)));
}

TEST_F(Calculation, UnitsKeepTheirMeaning)
{
    EXPECT_EQ(sheet.SetSameUnit(1, Side::Estimate), "式");
    for (const char *unit : {"m", "〃", "〃"})
        sheet.Unit(sheet.numEnd() + 1, Side::Estimate, unit);
    EXPECT_EQ(sheet.SetSameUnit(4, Side::Estimate), "〃");
    sheet.Unit(2, Side::Estimate, "本");
    EXPECT_EQ(sheet.Unit(3, Side::Estimate), "m");
    EXPECT_EQ(sheet.fUnit(2, Side::Estimate), "本");
    sheet.Unit(3, Side::Cost, "〃");
    sheet.peace(3, Side::Cost, 5);
    sheet.Unit(3, Side::Estimate, "式");
    EXPECT_EQ(sheet.peace(3, Side::Estimate), Value(Money(1)));
    EXPECT_EQ(sheet.peace(3, Side::Cost), Value(Money(1)));

    document.flags.SameUnit = "同上";                      // any text may be the ditto mark
    EXPECT_EQ(sheet.SetSameUnit(1, Side::Estimate), "式"); // There is nothing above.
    EXPECT_EQ(sheet.SetSameUnit(3, Side::Estimate), "同上");
    sheet.Unit(4, Side::Estimate, "％");
    sheet.Unit(5, Side::Estimate, "同上");
    sheet.peace(5, Side::Estimate, 10);
    sheet.price(5, Side::Estimate, 500);
    EXPECT_EQ(sheet.LTotal(5, Side::Estimate), 50);
    for (const char *stored : {"〃 ", "〃　"}) { // in an old file
        sheet.raw().setData(5, DataColumn::Unit, Side::Estimate, stored);
        sheet.raw().calculate(5);
        EXPECT_EQ(sheet.LTotal(5, Side::Estimate), 50) << stored;
    }
    document.flags.SameUnit = "=";
    EXPECT_EQ(sheet.SetSameUnit(3, Side::Estimate), "本");
    EXPECT_EQ(sheet.SetSameUnit(5, Side::Estimate), "式"); // never a percentage
    EXPECT_EQ(sheet.SetSameUnit(1, Side::Estimate), "式");
}

TEST_F(Calculation, Formulas)
{
    document.cover.Face[5] = "1,500";
    for (int line = 1; line <= 4; ++line) {
        sheet.peace(line, Side::Estimate, line);
        sheet.price(line, Side::Estimate, 1000);
    }
    sheet.price(4, Side::Cost, 70);
    sheet.price(3, Side::Cost, -3);
    // clang-format off
    const struct { const char *text, *value; } cases[] = {
        {"=RL(-1)*2",            "8"},
        {"=rl(4,4)+RL(+0,4,1)",  "1000"},
        {"=RL(4,5)-RL(1,5)",     "3000"},
        {"=12-RL(3,4,1)^2",      "3"},
        {"=RL(9)",               "0"},
        {"=RL(1,5)+RL(9,5)",     "1000"},
        {"=TOTAL(0)",            "10000"},
        {"=TOTAL()+ITEM(1)",     "10000"},
        {"=TOTAL(2)",            "0"},
        {"=FACE(5)*2",           "3000"},
        {"=FACE(99)",            "0"},
        {"=ROUND(1234.5)",       "1235"},
        {"=ROUND(1234,2)",       "1200"},
        {"=ROUND(1250,2)",       "1300"},
        {"=ROUND(-1.5)",         "-1"},
        {"=ROUND(1.2345,-2)",    "1.23"},
        {"=100+ROUND(5.5,1)",    "10"},
        {"=ROUND((1+2)*5,1)",    "20"},
        {"=TOTAL(0",             "0"},
        {"=1/0",                 "0"},
        {"plain",                "plain"},
    };
    // clang-format on
    sheet.raw().numEnd(5);
    for (const auto &c : cases) {
        sheet.raw().setData(5, DataColumn::Quantity, Side::Estimate, c.text);
        EXPECT_EQ(sheet.eData(5, DataColumn::Quantity, Side::Estimate).text(), c.value) << c.text;
    }
    document.cover.Face[1] = "FACE(1)";
    sheet.raw().setData(5, DataColumn::Quantity, Side::Estimate, "=FACE(1)");
    EXPECT_EQ(sheet.eData(5, DataColumn::Quantity, Side::Estimate).text(), "0");
}

TEST_F(Calculation, AFormulaWithUnknownWordsIsTold)
{
    const struct {
        const char *formula, *unreadable;
    } cases[] = {
        {"=SUM(F1:F6)*0.1", "SUM"},
        {"=F1*0.1", "F1"},
        {"=5244350*10%", "10%"},
        {"=SUM(957820,1831670)", "SUM"},
        {"=RL(F1)", "F1"},
        {"=5*", "5*"},
        {"=RL(1,5)*0.1", ""}, // That line may still be empty.
        {"=-RL(-1,5)#1000", ""},
        {"=100/(RL(1,3)-RL(2,3))", ""},
        {"=rl(#7,4)+TOTAL()+FACE(5)", ""},
        {"=ROUND((ITEM(0)+1200)*3,1)", ""},
        {"別途", ""},
    };
    for (const auto &[formula, unreadable] : cases)
        EXPECT_EQ(Formula::unreadable(QString(formula)), unreadable) << formula;
}

// Whatever changes the value of a formula, it must be known to read.
TEST_F(Calculation, NoFormulaReadsMoreThanIsKnown)
{
    sheet.hBui(PartMark::Head);
    document.rack.insert(0, 1, 2);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    const int own = 3;
    const DataColumn quantity(DataColumn::Quantity, 1), ofOtherPart(DataColumn::Quantity, 2),
        price(DataColumn::Price, 1);
    const auto fill = [&](Side side, int figure) {
        for (int line = 1; line <= 5; ++line)
            for (const DataColumn column : {quantity, ofOtherPart, price})
                below.Data(line, column, side, ++figure);
    };
    fill(Side::Estimate, 10);
    fill(Side::Cost, 50);

    const QStringList formulas = formulaCalls({"", "0", "1", "2", "-1", "5", "10"});
    const auto values = [&] {
        document.Account();
        const Value typed = below.Data(own, quantity, Side::Estimate);
        QStringList found;
        for (const QString &formula : formulas) {
            below.raw().setData(own, quantity, Side::Estimate, formula);
            found += below.eData(own, quantity, Side::Estimate).text();
        }
        below.raw().setData(own, quantity, Side::Estimate, typed.text());
        return found;
    };
    const struct {
        std::function<void()> change;
        bool (*isKnown)(const Value &);
        const char *fault;
    } worlds[] = {
        {[&] { below.Data(own - 1, price, Side::Estimate, 91); }, Formula::refers, "It stays old."},
        {[&] { below.Data(own, price, Side::Estimate, 92); }, Formula::readsTotals, "Its own amount is part of it."},
        {[&] { below.Data(own - 1, ofOtherPart, Side::Estimate, 93); }, Formula::countsAllParts,
         "It counts all parts."},
        {[&] { fill(Side::Cost, 70); }, Formula::readsCosts, "It shows costs to who may not see them."},
    };
    for (const auto &[change, isKnown, fault] : worlds) {
        below.hCut(1, isKnown == Formula::countsAllParts); // The whole document's total says what it counts.
        const QStringList before = values();
        change();
        const QStringList after = values();
        for (int i = 0; i < formulas.size(); ++i)
            EXPECT_TRUE(before[i] == after[i] || isKnown(formulas[i])) << formulas[i].toStdString() << ": " << fault;
        EXPECT_NE(before, after) << fault;
    }
}

TEST_F(Calculation, AFunctionReadsFiguresThatAreFormulasThemselves)
{
    const QStringList formulas = formulaCalls({"", "0", "1", "2", "-1", "5", "10"});
    const auto values = [&](const QString &before) {
        for (const Side side : bothSides)
            for (int line = 1; line <= 4; ++line)
                for (const DataColumn column : {DataColumn::Quantity, DataColumn::Price})
                    sheet.raw().setData(line, column, side, before + QString::number(10 * line + int(side)));
        document.Account();
        QStringList found;
        for (const QString &formula : formulas) {
            sheet.raw().setData(5, DataColumn::Quantity, Side::Estimate, formula);
            found += formula + " → " + sheet.eData(5, DataColumn::Quantity, Side::Estimate).text();
        }
        return found.join(u'\n');
    };
    sheet.raw().numEnd(5);
    EXPECT_EQ(difference(values("="), values("")), "") << "It overlooks cells that hold formulas.";
}

TEST_F(Calculation, EachFormulaFollowsTheLinesThatItNames)
{
    for (int line = 1; line <= 4; ++line)
        sheet.price(line, Side::Estimate, 10 * line);
    for (const QString &formula : formulaCalls({"", "1", "2", "4", "-1"})) {
        sheet.Note(4, Side::Estimate, formula);
        const Value before = sheet.eData(4, DataColumn::Note, Side::Estimate);
        document.rack.insert(0, 1, 1);
        EXPECT_EQ(sheet.eData(5, DataColumn::Note, Side::Estimate), before)
            << formula.toStdString() << ": It reads other lines when one is inserted above them.";
        document.rack.remove(0, 1, 1);
    }
}

TEST_F(Calculation, ACircleOfReferencesIsSaidOnceAndCountsNothing)
{
    sheet.raw().numEnd(3);
    sheet.raw().setData(1, DataColumn::Quantity, Side::Estimate, "=RL(2)+1");
    sheet.raw().setData(2, DataColumn::Quantity, Side::Estimate, "=RL(1)+1");
    sheet.raw().setData(3, DataColumn::Quantity, Side::Estimate, "=RL(1)+7");
    EXPECT_TRUE(sheet.eData(3, DataColumn::Quantity, Side::Estimate).isEmpty());
    EXPECT_THAT(told.texts, ElementsAre("式が循環参照しているため計算不能です"));
}

TEST_F(Calculation, LongChainsOfReferencesTakeOneStepEach)
{
    sheet.raw().numEnd(20000);
    sheet.raw().setData(1, DataColumn::Quantity, Side::Estimate, "1");
    for (int line = 2; line <= 20000; ++line)
        sheet.raw().setData(line, DataColumn::Quantity, Side::Estimate, "=RL(-1)+RL(-1)-RL(-1)+1");
    EXPECT_EQ(sheet.eData(20000, DataColumn::Quantity, Side::Estimate).text(), "20000");
    for (int line = 1; line <= 20000; ++line)
        sheet.raw().setData(line, DataColumn::Price, Side::Estimate, "1");
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_EQ(document.Total(Side::Estimate), 200010000);
}

TEST_F(Calculation, AShareOfTheTotalSettles)
{
    sheet.peace(1, Side::Estimate, 1);
    sheet.price(1, Side::Estimate, 100000);
    sheet.peace(2, Side::Estimate, 1);
    sheet.price(2, Side::Estimate, "=TOTAL(0)*0.1");
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_EQ(document.Total(Side::Estimate), 111111);
}

TEST_F(Calculation, AFormulaThatCannotSettleDoesNotGrowWithOtherEdits)
{
    for (const char *formula : {"=TOTAL()", "=TOTAL()*3"}) { // The second would soon be too large for money.
        SCOPED_TRACE(formula);
        document.InitAll();
        clsEstData &items = document.estm(0);
        items.peace(1, Side::Estimate, 1);
        clsEstData &below = document.estm(document.ItemPush(0, 1));
        for (int line = 1; line <= 3; ++line)
            below.peace(line, Side::Estimate, 1);
        below.price(1, Side::Estimate, 100);
        below.price(2, Side::Estimate, formula);
        below.price(3, Side::Estimate, "=RL(1)");
        const int share = formula == QString("=TOTAL()") ? 1 : 3; // of the total without it

        below.price(1, Side::Estimate, 200);
        document.followReferences();
        EXPECT_EQ(document.Total(Side::Estimate), 400 + 400 * share);
        EXPECT_EQ(document.Account(), Recalculation::Consistent);
        EXPECT_EQ(document.Total(Side::Estimate), 400 + 400 * share);
    }
}

TEST_F(Calculation, CountedTwiceADocumentHasTheSameTotal)
{
    struct TaxedCover : CoverView {
        explicit TaxedCover(clsEstimate &of) : document(of) {}
        void taxAdjust() override
        {
            const Money sum = document.Total(Side::Estimate);
            document.cover.Face[Cover::Total] = generalText(basEstimate::coverTotal({}, document.cover, sum).total);
        }
        clsEstimate &document;
    } cover(document);
    document.coverView = &cover;
    document.cover.Face[Cover::Tax] = "外税10%";
    for (const char *formula :
         {"=-(TOTAL(0)#10000)", "=-TOTAL(0)*0.1", "=TOTAL(0)", "=FACE(15)*0.02", "=-TOTAL(0)*0.9"})
        for (int amount = 2'369'987; amount < 2'400'000; amount += 5'003) {
            SCOPED_TRACE(formula);
            for (int line = 1; line <= 2; ++line)
                sheet.peace(line, Side::Estimate, 1);
            sheet.price(1, Side::Estimate, amount);
            sheet.price(2, Side::Estimate, formula);
            document.followReferences();
            const Money total = document.Total(Side::Estimate);
            if (QString(formula).contains('#')) {
                EXPECT_EQ(total, amount / 10'000 * 10'000);
            }
            sheet.dirty = false;
            for (int again = 0; again < 3; ++again)
                EXPECT_EQ(document.Account(), Recalculation::Consistent);
            EXPECT_EQ(document.Total(Side::Estimate), total);
            EXPECT_FALSE(sheet.dirty);
        }
    document.coverView = nullptr;
}

TEST_F(Calculation, ARoundingLineMayBePartOfTheSumThatItRounds)
{
    for (int line = 1; line <= 2; ++line)
        sheet.peace(line, Side::Estimate, 1);
    sheet.Name(3, Side::Estimate, "工事価格");
    sheet.MidleTotal(3, 3);
    sheet.price(1, Side::Estimate, 2'481'329);
    sheet.price(2, Side::Estimate, "=-RL(+1,5)#1000");
    document.followReferences();
    EXPECT_EQ(document.Total(Side::Estimate), 2'481'000);
    for (int again = 0; again < 3; ++again)
        EXPECT_EQ(document.Account(), Recalculation::Consistent);
    EXPECT_EQ(document.Total(Side::Estimate), 2'481'000);
    sheet.price(1, Side::Estimate, 2'482'400);
    EXPECT_EQ(document.Account(), Recalculation::Corrected);
    EXPECT_EQ(document.Total(Side::Estimate), 2'482'000);
}

TEST_F(Calculation, AReferenceFollowsItsLine)
{
    for (const int price : {1000, 500, 0, 0, 0}) {
        const int line = sheet.numEnd() + 1;
        sheet.peace(line, Side::Estimate, 1);
        sheet.price(line, Side::Estimate, price);
    }
    sheet.price(3, Side::Estimate, "=RL(-2,5)+RL(2,5)*0.1"); // one named from here, one by its number
    sheet.price(4, Side::Estimate, "=RL(+1,4)");
    sheet.price(5, Side::Estimate, 7);
    document.followReferences();
    const auto formula = [&](int line) { return sheet.price(line, Side::Estimate).text(); };
    const Money total = document.Total(Side::Estimate);
    EXPECT_EQ(total, 1000 + 500 + 1050 + 7 + 7);

    document.rack.insert(0, 2, 2);
    EXPECT_EQ(formula(5), "=RL(-4,5)+RL(4,5)*0.1");
    document.rack.insert(0, 7, 1);
    EXPECT_EQ(formula(6), "=RL(+2,4)");
    EXPECT_EQ(document.Account(), Recalculation::Consistent);
    for (const int line : {7, 2, 2})
        document.rack.remove(0, line, 1);
    EXPECT_EQ(formula(3), "=RL(-2,5)+RL(2,5)*0.1");
    EXPECT_EQ(document.Total(Side::Estimate), total);

    document.rack.remove(0, 1, 2); // What a formula reads is gone, and comes back.
    document.followReferences();
    EXPECT_EQ(document.Total(Side::Estimate), 14);
    document.rack.append(0); // As the cursor does it, and takes the line away when it leaves.
    document.rack.discard(0, sheet.numEnd(), 1);
    document.rack.restore(0, 1);
    document.followReferences();
    EXPECT_EQ(formula(3), "=RL(-2,5)+RL(2,5)*0.1");
    EXPECT_EQ(document.Total(Side::Estimate), total);

    document.rack.remove(0, 3, 1); // What it reads may move meanwhile, and it comes back elsewhere.
    document.rack.insert(0, 1, 1);
    document.rack.restore(0, 1);
    EXPECT_EQ(formula(1), "=RL(+2,5)+RL(4,5)*0.1");
    document.rack.remove(0, 1, 1);
    document.rack.discard(0, 1, 1);
    document.rack.restore(0, 3);
    EXPECT_EQ(formula(3), "=RL(-2,5)+RL(2,5)*0.1");

    document.rack.remove(0, 1, 1);
    document.rack.remove(0, 1, 1);
    document.rack.restore(0, 1); // It is no longer known what the first name meant.
    EXPECT_TRUE(formula(2).startsWith("=RL(#")) << formula(2).toStdString();

    document.rack.remove(0, sheet.numEnd(), 1);
    document.rack.restore(0, document.rack.formerPlace().value());
    EXPECT_EQ(formula(sheet.numEnd()), "7");
}

// Each line's note names another line, and the table of names tells which one that was.
TEST_F(Calculation, ReferencesFollowTheirLinesThroughAnyChange)
{
    std::mt19937 source(1);
    const auto random = [&](int from, int to) { return std::uniform_int_distribution(from, to)(source); };
    const auto name = [&](int line) { return sheet.Name(line, Side::Estimate); };
    std::map<QString, QString> meant;
    int written = 0;
    const auto write = [&](int first, int count) {
        for (int line = first; line < first + count; ++line)
            sheet.Name(line, Side::Estimate, QString::number(++written));
        for (int line = first; line < first + count; ++line) {
            const int target = random(1, sheet.numEnd());
            const QString fromHere = QString(target < line ? "" : "+") + QString::number(target - line);
            const QString named = random(0, 1) ? QString::number(target) : fromHere;
            sheet.Note(line, Side::Estimate, "=RL(" + named + ",1)");
            meant[name(line)] = name(target);
        }
    };
    write(1, 1);
    for (int step = 0; step < 3000; ++step) {
        const int line = random(1, sheet.numEnd()), count = std::min(random(1, 3), sheet.numEnd() - line);
        const int change = sheet.numEnd() > 20 ? random(1, 2) : random(0, 3);
        if (change == 0 && document.rack.insert(0, line, 2) == LineRack::Done)
            write(line, 2);
        if (change == 1)
            document.rack.remove(0, line, count);
        else if (change == 2)
            document.rack.discard(0, line, count);
        else if (change == 3)
            document.rack.restore(0, line);

        QStringList here;
        for (int each = 1; each <= sheet.numEnd(); ++each)
            here += name(each);
        for (int each = 1; each <= sheet.numEnd(); ++each) {
            const QString named = sheet.Note(each, Side::Estimate).section(u'(', 1).section(u',', 0, 0);
            const QString target = meant[name(each)];
            if (!here.contains(target)) {
                ASSERT_TRUE(named.startsWith(u'#')) << step;
                continue;
            }
            ASSERT_EQ(name(named.toInt() + (named[0].isDigit() ? 0 : each)), target) << step;
        }
    }
}

TEST_F(Calculation, ADiscountOnTheTotalFollowsEvenWhereRoundingKeepsItSwinging)
{
    sheet.peace(1, Side::Estimate, 1);
    sheet.peace(2, Side::Estimate, 1);
    sheet.price(2, Side::Estimate, "=0-TOTAL()*0.25");
    for (int price = 100000; price < 101000; price += 101) {
        sheet.price(1, Side::Estimate, price);
        document.followReferences();
        EXPECT_NEAR(document.Total(Side::Estimate).number(), price * 0.8, 2);
    }
}

TEST_F(Calculation, ATotalThatWasTooLargeIsRightAgainAfterwards)
{
    for (int line = 1; line <= 3; ++line) {
        sheet.peace(line, Side::Estimate, 1);
        sheet.price(line, Side::Estimate, line == 1 ? "7" : "900000000000000");
    }
    sheet.price(2, Side::Estimate, 20);
    sheet.price(3, Side::Estimate, 100);
    EXPECT_EQ(document.Total(Side::Estimate), 127);
}

TEST_F(Calculation, Subtotals)
{
    const int amounts[] = {100, 200, 0, 300, 400, 0};
    for (int line = 1; line <= 6; ++line) {
        sheet.peace(line, Side::Estimate, 1);
        sheet.price(line, Side::Estimate, amounts[line - 1]);
    }
    sheet.MidleTotal(3, 1);
    sheet.UnCalcLine(4, 2);
    sheet.MidleTotal(6, 2);
    EXPECT_EQ(sheet.MidleAmount(6, Side::Estimate), 700);
    sheet.MidleTotal(3, 2);
    EXPECT_EQ(sheet.MidleAmount(6, Side::Estimate), 400);
    sheet.MidleTotal(1, 1);
    EXPECT_EQ(sheet.MidleAmount(1, Side::Estimate), 0);
    sheet.price(4, Side::Estimate, 350); // left out of subtotals, not of the total
    EXPECT_EQ(document.Total(Side::Estimate), 1050);
}

TEST_F(Calculation, OnlyASubtotalEndsAnother)
{
    for (int line = 1; line <= 3; ++line) {
        sheet.peace(line, Side::Estimate, 1);
        sheet.price(line, Side::Estimate, 100);
    }
    sheet.Name(4, Side::Estimate, "計");
    sheet.MidleTotal(4, 1);
    for (int mark = 1; mark <= 9; ++mark) {
        sheet.MidleTotal(2, mark);
        const LineKind &kind = sheet.kind(2);
        EXPECT_EQ(sheet.MidleAmount(4, Side::Estimate), kind.showsSum() ? 100 : 300) << mark;
        EXPECT_EQ(kind.mark, mark < int(LineKind::all.size()) ? mark : 0);
    }
}

TEST_F(Calculation, MarksInTheNote)
{
    sheet.Note(1, Side::Cost, "abc");
    sheet.MidleTotal(1, 2);
    sheet.UnCalcLine(1, 1);
    EXPECT_EQ(sheet.Note(1, Side::Cost), "abc#2_1");
    sheet.MidleTotal(1, 0);
    sheet.LNumbering(1, false);
    EXPECT_EQ(sheet.Note(1, Side::Cost), "abc_1!N");
    EXPECT_FALSE(sheet.LNumbering(1));
    sheet.LNumbering(1, true);
    EXPECT_EQ(sheet.Note(1, Side::Cost), "abc_1!");
    EXPECT_TRUE(sheet.LNumbering(1));
    sheet.raw().setData(2, DataColumn::Note, Side::Cost, "!N3階");
    sheet.LNumbering(2, true);
    EXPECT_EQ(sheet.Note(2, Side::Cost), "!3階");
    EXPECT_EQ(clsEstData::marksIn("!N 3階#2 70%_1"), "#2_1!N");
    EXPECT_EQ(clsEstData::marksIn("!3 #x _0"), "");
}

TEST_F(Calculation, AttributesInBothForms)
{
    sheet.estEX(2);
    sheet.raw().numEnd(1);
    sheet.raw().setData(1, DataColumn::Attributes, Side::Estimate, " A//011b0C1");
    sheet.raw().setData(1, DataColumn::Attributes, Side::Cost, "  /1/");
    const auto expectAll = [&] {
        EXPECT_EQ(sheet.LSec(1), 10);
        EXPECT_EQ(sheet.LPriod(1, Side::Estimate), "//0");
        EXPECT_EQ(sheet.LPriod(1, Side::Cost), "/1/");
        EXPECT_TRUE(sheet.Lcut(1));
        EXPECT_EQ(sheet.LPrint(1), 1);
        EXPECT_EQ(sheet.LBui(1), "b");
        EXPECT_EQ(sheet.LBuiNum(1), 12);
        EXPECT_EQ(sheet.LUpperUnit(1), 1);
        EXPECT_EQ(sheet.LUnit(1, Side::Estimate), "//011b0C1");
    };
    expectAll();
    sheet.estEX(12);
    sheet.LPrint(1, 1);
    EXPECT_EQ(sheet.Style(1, Side::Estimate), "<S=10<P1=//0<P2=/1/<C=1<R=1<b=12<U=1");
    EXPECT_EQ(sheet.Style(1, Side::Cost), "");
    expectAll();
    sheet.LBui(1, "B");
    sheet.raw().LSec(1, 300);
    EXPECT_EQ(sheet.Style(1, Side::Estimate), "<S=300<P1=//0<P2=/1/<C=1<R=1<B=12<U=1");
    sheet.raw().LSec(1, 0);
    EXPECT_EQ(sheet.LSec(1), 0);
    EXPECT_EQ(sheet.hUnit(0, Side::Estimate), "//000 000");
}

TEST_F(Calculation, EachAttributeComesBackFromBothForms)
{
    const auto all = [](const SheetAttributes &it) { // A new one stands here, and has a case below.
        const auto &[block, decimals, cut, print, upperUnit, part, parts, spelling] = it;
        return std::tuple(block, decimals, cut, print, upperUnit, part, parts);
    };
    const BySide<QString> decimals{"//0", "/1/"};
    const SheetAttributes cases[] = {
        {.block = 10, .decimals = decimals},
        {.decimals = decimals, .cut = true},
        {.decimals = decimals, .print = 2},
        {.decimals = decimals, .upperUnit = 1},
        {.decimals = decimals, .part = PartMark::Below, .parts = 12},
    };
    for (const SheetAttributes &it : cases)
        for (const int sizeClass : {2, 12}) {
            SheetAttributes back;
            for (const Side side : bothSides)
                AttributeText::read(AttributeText::write(it, side, sizeClass), side, back);
            EXPECT_TRUE(all(back) == all(it)) << AttributeText::write(it, Side::Estimate, sizeClass).toStdString();
        }
}

TEST_F(Calculation, AttributesThatDidNotChangeKeepTheirSpelling)
{
    for (const QString &text :
         QStringList{"01//0", "01//000 000", " 1/2", "01//000b04", "<P2=/1/<S=7<X=y<P1=//0", "<S=3"}) {
        sheet.estEX(text.startsWith(u'<') ? 12 : 2);
        sheet.raw().setData(1, DataColumn::Attributes, Side::Estimate, text);
        EXPECT_EQ(sheet.Style(1, Side::Estimate), text);
        sheet.LPrint(1, 2);
        EXPECT_NE(sheet.Style(1, Side::Estimate), text);
        EXPECT_EQ(sheet.Style(1, Side::Estimate).contains("<X=y<"), text.contains("<X=y<")) << "Only others know it.";
        sheet.raw().LSec(1, 0);
    }
}

TEST_F(Calculation, ALinkIsNotReplacedWithoutAsking)
{
    sheet.raw().numEnd(1);
    sheet.raw().LSec(1, 3);
    EXPECT_EQ(sheet.Style(1, Side::Estimate), "03");
    sheet.raw().LSec(1, 5);
    EXPECT_EQ(sheet.LSec(1), 3);
    told.answer = true;
    sheet.raw().LSec(1, 5);
    EXPECT_EQ(sheet.LSec(1), 5);
    sheet.raw().LSec(1, 0);
    sheet.raw().LSec(1, 7);
    EXPECT_EQ(told.texts.size(), 2);
}

TEST_F(Calculation, CutSheetsLeaveThePriceAboveAlone)
{
    sheet.peace(1, Side::Estimate, 2);
    sheet.price(1, Side::Estimate, 500);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.peace(1, Side::Estimate, 3);
    below.price(1, Side::Estimate, 100);
    EXPECT_EQ(document.Total(Side::Estimate), 600);
    EXPECT_EQ(below.midle(1, 0, Side::Estimate), 2);
    EXPECT_EQ(below.midle(1, 1, Side::Estimate), 300);
    EXPECT_EQ(below.midle(1, 2, Side::Estimate), 600);
    EXPECT_EQ(below.midle(0, 1, Side::Estimate), 600);
    below.hCut(1, true);
    document.keepHeader(below.id);
    EXPECT_TRUE(sheet.Lcut(1));
    below.price(1, Side::Estimate, 900);
    EXPECT_EQ(document.Total(Side::Estimate), 600);
    document.Account();
    EXPECT_EQ(document.Total(Side::Estimate), 600);
}

// Below a sheet of parts, each line has a quantity for each part.
TEST_F(Calculation, PartsHaveTheirOwnSums)
{
    sheet.hBui(PartMark::Head);
    document.rack.insert(0, 1, 3);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    EXPECT_EQ(below.Bnum, 3);
    below.Unit(1, Side::Estimate, "m");
    below.Bpos(2);
    below.peace(1, Side::Estimate, 4);
    below.price(1, Side::Estimate, 250);
    struct : Panels {
        void sheetChanged(int sheet) override { sheets += sheet; }
        QList<int> sheets;
    } panels;
    document.panels = &panels;
    below.Bpos(3);
    below.peace(1, Side::Estimate, 1);
    EXPECT_EQ(panels.sheets, QList<int>{0}); // not only the line of one part
    document.panels = nullptr;
    EXPECT_EQ(below.price(1, Side::Estimate), Value(Money(250)));
    EXPECT_EQ(below.Data(1, DataColumn::Quantity, Side::Estimate), Value(Money(5)));
    EXPECT_EQ(sheet.price(2, Side::Estimate), Value(Money(1000)));
    EXPECT_EQ(sheet.price(3, Side::Estimate), Value(Money(250)));
    below.Unit(1, Side::Estimate, "％"); // one quantity, prices of their own
    EXPECT_EQ(below.Data(1, {DataColumn::Quantity, 2}, Side::Estimate), Value(Money(1)));
    below.price(1, Side::Estimate, 1000);
    EXPECT_EQ(below.Data(1, {DataColumn::Price, 2}, Side::Estimate), Value(Money(250)));
    EXPECT_EQ(sheet.price(3, Side::Estimate), Value(Money(10)));

    document.rack.remove(0, 1, 1);
    EXPECT_EQ(below.Bnum, 2);
    EXPECT_EQ(sheet.price(2, Side::Estimate), Value(Money(10)));
    document.rack.restore(0, 1);
    EXPECT_EQ(sheet.price(3, Side::Estimate), Value(Money(10)));
}

TEST_F(Calculation, AnOverflowIsToldWhicheverPartIsTheCurrentOne)
{
    sheet.hBui(PartMark::Head);
    document.rack.insert(0, 1, 2);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.Unit(1, Side::Estimate, "m");
    below.price(1, Side::Estimate, "9e12");
    below.Data(1, {DataColumn::Quantity, 2}, Side::Estimate, "9e12");
    EXPECT_THAT(told.texts, ElementsAre("オーバーフローしました"));
}

TEST_F(Calculation, CheckedAmountsOfPartsStayWhileOtherPartsChange)
{
    sheet.hBui(PartMark::Head);
    document.rack.insert(0, 1, 2);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.Unit(1, Side::Estimate, "m");
    below.price(1, Side::Estimate, -1001);
    for (const int part : {1, 2})
        below.Data(1, {DataColumn::Quantity, part}, Side::Estimate, "2.5");
    document.Account();
    EXPECT_EQ(document.Total(Side::Estimate), -5006);
    document.rack.insert(0, 1, 1);
    EXPECT_EQ(document.Total(Side::Estimate), -5006);
    document.rack.remove(0, 3, 1);
    EXPECT_EQ(document.Total(Side::Estimate), -2503);
    document.rack.restore(0, 3);
    EXPECT_EQ(document.Total(Side::Estimate), -5006);
    below.Data(1, {DataColumn::Quantity, 3}, Side::Estimate, "2.5");
    EXPECT_EQ(document.Total(Side::Estimate), -5006);
}

TEST_F(Calculation, FormulasAndVariablesOfParts)
{
    sheet.hBui(PartMark::Head);
    document.rack.insert(0, 1, 2);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    for (int line = 1; line <= 3; ++line)
        below.Unit(line, Side::Estimate, "式");
    below.Data(1, {DataColumn::Price, 1}, Side::Estimate, 100'000);
    below.Data(1, {DataColumn::Price, 2}, Side::Estimate, 50'000);
    below.Data(2, {DataColumn::Price, 1}, Side::Estimate, "=ROUND(RL(1,9)*0.1,3)");
    below.Data(2, {DataColumn::Price, 2}, Side::Estimate, "NET*0.1"); // of the part's own lines
    EXPECT_EQ(basEstimate::applyVariables({}, document, {}), 5);
    EXPECT_EQ(below.Data(2, {DataColumn::Amount, 2}, Side::Estimate), Value(Money(5000)));
    below.Data(3, {DataColumn::Price, 1}, Side::Estimate, "=TOTAL(0)*0.1"); // settles only after a few rounds
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_EQ(document.Total(Side::Estimate), 183'333);
}

TEST_F(Calculation, RoundingOfRates)
{
    Company office;
    // clang-format off
    const struct { const char *rule, *value, *rounded; } cases[] = {
        {"2>X", "12345", "12000"}, {"3.U", "12345", "13000"}, {"3.U", "512.3", "513"}, {"0 D", "123.5", "123"},
        {"0 D", "123.95", "124"},  {"1 X", "1.25", "1.3"},    {" .U", "1.25", "1.25"}, {"0 ?", "1.25", "1.25"},
        {"2>D", "0.123", "0"},     {"9 U", "1.2345", "1.2345"}, {"9>X", "12345.678", "12346"},
        {"2>U", "100001", "101000"}, {"2>U", "100010", "110000"}, {"3>U", "12.3", "13"}, {"3>X", "12.5", "13"},
    };
    // clang-format on
    for (const auto &c : cases) {
        office.RateTable = {80, c.rule};
        EXPECT_EQ(generalText(basEstimate::round(office, *toMoney(QString(c.value)))), c.rounded) << c.rule << c.value;
    }
    office.RateTable = {80, ""};
    EXPECT_EQ(basEstimate::Chex(office, 1000, RateUse::Multiply), 800);
    EXPECT_EQ(basEstimate::Chex(office, 800, RateUse::Divide), 1000);
    EXPECT_EQ(basEstimate::Chex(office, 800, RateUse::Clear), 0);
}

TEST_F(Calculation, ARateOverPrices)
{
    Company office;
    sheet.hPriod(0, Side::Estimate, "///");
    for (const int price : {1000, 0, 5000}) {
        const int line = sheet.numEnd() + 1;
        sheet.Unit(line, Side::Estimate, "m");
        sheet.peace(line, Side::Estimate, 1);
        sheet.price(line, Side::Estimate, price);
    }
    clsEstData &below = document.estm(document.ItemPush(0, 3));
    below.Unit(1, Side::Estimate, "m");
    below.peace(1, Side::Estimate, 1);
    below.price(1, Side::Estimate, 5000);

    basEstimate::AllCherge(office, document, multiply, {});
    EXPECT_THAT(told.texts, ElementsAre("掛け率の設定がされていません"));
    office.RateTable = {110, ""};
    const auto prices = [&] {
        QStringList all;
        for (int line = 1; line <= 3; ++line)
            all += sheet.price(line, Side::Estimate).text();
        return all;
    };
    document.history.endStep();
    basEstimate::AllCherge(office, document, multiply, {});
    EXPECT_THAT(prices(), ElementsAre("1100", "0", "5000"));
    document.history.undo();
    EXPECT_THAT(prices(), ElementsAre("1000", "0", "5000"));
    basEstimate::AllCherge(office, document, {RateUse::Divide}, {});
    EXPECT_THAT(prices(), ElementsAre("909.0909", "0", "5000"));
    basEstimate::AllCherge(office, document, multiplyAll, {});
    EXPECT_THAT(prices(), ElementsAre("1000", "0", "5500"));
    office.RateTable = {};
    basEstimate::AllCherge(office, document, {RateUse::Clear}, {});
    EXPECT_THAT(prices(), ElementsAre("0", "0", "5500"));
    EXPECT_EQ(document.Total(Side::Estimate), 5500);

    office.RateTable = {200, ""}; // The cursor may stand beside the column that was meant.
    QStringList asked;
    for (const auto kind : {DataColumn::Quantity, DataColumn::Price, DataColumn::Amount})
        basEstimate::AllCherge(office, document, multiplyAll, {.column = kind}, [&](const basEstimate::Effect &effect) {
            asked += effect.text(false).section(u'\r', 0, 0);
            return false;
        });
    EXPECT_THAT(asked, ElementsAre("3行の数量が変わります。", "1行の単価が変わります。", "1行の単価が変わります。"));

    office.RateTable = {50, ""};
    sheet.Name(1, Side::Estimate, "100"); // neither a quantity nor a price
    basEstimate::AllCherge(office, document, multiply, {.column = DataColumn::Name});
    EXPECT_EQ(sheet.Name(1, Side::Estimate), "100");
}

TEST_F(Calculation, ARateFillsInWhatOneSideLacks)
{
    const Company office{.RateTable = {50, ""}};
    sheet.Unit(1, Side::Estimate, "m");
    sheet.peace(1, Side::Estimate, 3);
    sheet.price(1, Side::Estimate, 2000);
    basEstimate::AllCherge(office, document, copyAndMultiply, {});
    EXPECT_EQ(sheet.fUnit(1, Side::Cost), "m");
    EXPECT_EQ(sheet.LTotal(1, Side::Estimate), 6000);
    EXPECT_EQ(sheet.LTotal(1, Side::Cost), 3000);

    sheet.Unit(1, Side::Estimate, "％");
    sheet.peace(2, Side::Estimate, 3);
    sheet.price(2, Side::Estimate, 200);
    document.Account();
    EXPECT_EQ(sheet.Unit(2, Side::Cost), "〃");
    basEstimate::AllCherge(office, document, copyAndMultiply, {});
    EXPECT_EQ(sheet.LTotal(2, Side::Cost), 300); // not a percentage because of the mark

    sheet.Unit(1, Side::Estimate, "m"); // Done again, it goes by what the customer's side says by then.
    sheet.Unit(1, Side::Cost, "t");
    sheet.peace(1, Side::Estimate, 2);
    for (const RateUse &each : {copyAndMultiply, copyAndMultiplyAll}) {
        basEstimate::AllCherge(office, document, each, {});
        EXPECT_EQ(sheet.fUnit(1, Side::Cost), "m");
        EXPECT_EQ(sheet.LTotal(1, Side::Cost), 2000);
    }

    sheet.price(3, Side::Cost, 400); // sold without a price
    sheet.price(4, Side::Estimate, "=RL(1,4)");
    for (const RateUse &each : {copyAndMultiply, copyAndMultiplyAll, multiply, multiplyAll})
        basEstimate::AllCherge(office, document, each, {});
    EXPECT_EQ(sheet.price(3, Side::Estimate), Value(Money()));
    EXPECT_EQ(sheet.price(3, Side::Cost), Value(Money(400)));
    EXPECT_EQ(sheet.price(4, Side::Estimate), Value("=RL(1,4)"));
}

TEST_F(Calculation, AMarginReachesTheLinesBelow)
{
    sheet.peace(1, Side::Estimate, 1);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.Unit(1, Side::Cost, "m");
    below.peace(1, Side::Cost, 2);
    below.price(1, Side::Cost, 400);
    below.Unit(2, Side::Estimate, "％");
    below.peace(2, Side::Estimate, 10);
    below.price(2, Side::Estimate, 1000);
    below.raw().numEnd(3);
    basEstimate::accPush({}, document, 0, 1, 20);
    EXPECT_EQ(below.price(1, Side::Estimate), Value(Money(500)));
    EXPECT_EQ(below.price(2, Side::Cost), Value(Money(800)));
    EXPECT_EQ(below.LTotal(2, Side::Cost), 80);

    below.Name(3, Side::Estimate, "x");
    below.price(1, Side::Cost, 5'000'000);
    document.history.endStep();
    document.flags.Esc = true; // left from something that was stopped
    basEstimate::accPush({}, document, 0, 1, Money(12.345));
    EXPECT_EQ(below.LTotal(1, Side::Estimate), 11'408'362);
    const Money total = document.Total(Side::Estimate);
    document.history.undo();
    EXPECT_EQ(document.Total(Side::Estimate), 2 * 500 + 100);
    document.history.redo();
    EXPECT_EQ(document.Total(Side::Estimate), total);
}

TEST_F(Calculation, Variables)
{
    QStringList names;
    basEstimate::getVar("幅*高さ+2*A1", names);
    basEstimate::getVar("NET*0.05+a1", names);
    basEstimate::getVar("=RL(1)", names);
    EXPECT_THAT(names, ElementsAre("幅", "高さ", "A1"));

    sheet.peace(1, Side::Estimate, "幅*高さ");
    sheet.price(1, Side::Estimate, 100);
    sheet.peace(2, Side::Estimate, 1);
    sheet.price(2, Side::Estimate, "NET*CHOOSE(幅,2,0.1,5,0.2)");
    EXPECT_THAT(basEstimate::VarList(document), ElementsAre("幅", "高さ"));
    EXPECT_EQ(basEstimate::applyVariables({}, document, {{"幅", "3"}, {"高さ", "2.5"}}), 5);
    EXPECT_EQ(sheet.LTotal(1, Side::Estimate), 750);
    EXPECT_EQ(sheet.LTotal(2, Side::Estimate), 150);
    EXPECT_EQ(document.Account(), 1);
}

TEST_F(Calculation, TaxTexts)
{
    for (const TaxExample &each : taxExamples) {
        const Company office{.TaxRate = 50, .TaxRound = each.round};
        const basEstimate::Taxed taxed = basEstimate::TaxCalc(office, each.amount, each.text);
        EXPECT_EQ(std::tuple(taxed.total, taxed.net), std::tuple(each.total, each.net)) << each.text;
        EXPECT_EQ(basEstimate::doubtAbout(office, each.text), "");
        if (QString(each.text).contains("税")) {
            const basEstimate::Taxed back = basEstimate::TaxCalc(office, -each.amount, each.text);
            EXPECT_EQ(std::tuple(back.total, back.net), std::tuple(-taxed.total, -taxed.net)) << each.text;
        }
        const Company later{.TaxRate = 100, .TaxRound = Rounding::HalfUp};
        EXPECT_EQ(basEstimate::coverTotal(later, each.amount, each.text, generalText(taxed.total)).total, taxed.total)
            << each.text;
    }
}

TEST_F(Calculation, ATaxTextThatCanBeReadOtherwiseIsDoubted)
{
    // clang-format off
    const std::pair<const char *, const char *> cases[] = {
        {"外税 税率１０％8%", "税率10%"}, {"外税 軽減8%", "税率10%"}, {"外税 税率108%", "税率108%"},
        {"10", "「10」は、10円の消費税として計算します。税率のときは「10%」と書きます。"}, {"25", "25円"},
        {"（外税）10%", "計算しません"},  {"8内税", "計算しません"},   {"別途10%", "計算しません"},
        {"消費税率10%", "計算しません"},            {"消費税(10%)", "計算しません"}, {"税込10%", "計算しません"},
    };
    // clang-format on
    for (const auto &[text, told] : cases)
        EXPECT_TRUE(basEstimate::doubtAbout({.TaxRate = 100}, text).contains(told)) << text;
}

TEST_F(Calculation, AStoredTotalOutlivesItsSettings)
{
    Company office{.TaxRate = 100, .TaxRound = Rounding::Up};
    // clang-format off
    const struct { const char *text, *stored; int total; } cases[] = {
        {"外税", "33772", 33772}, {"外税", "32237", 32237}, {"外税 税率１０％", "33772", 33772}, {"10%", "33772", 33772},
        {"外税 税率１０％", "32238", 33773}, {"外税 税率１０％切り上げ", "33772", 33773}, {"外税", "", 33773},
        {"", "33772", 30702}, {"-702", "30702", 30000}, {"内税", "33772", 30702},
    };
    // clang-format on
    for (const auto &[text, stored, total] : cases)
        EXPECT_EQ(basEstimate::coverTotal(office, Money(30702.5), text, stored).total, total) << text << ' ' << stored;
    office.TaxRound = Rounding::Down;
    for (const auto &[stored, total] : {std::pair("-1501735", -1501735), {"", -1501734}}) // cut downward once
        EXPECT_EQ(basEstimate::coverTotal(office, -1365213, "外税 税率１０％", stored).total, total);
    // Texts that earlier versions read otherwise: stored, and as a copy counts them.
    const std::tuple<const char *, const char *, int, int> former[] = {
        {"消費税10%", "120000", 120000, 132000}, {"外税 第2期", "126000", 126000, 126000},
        {"外税8%", "132000", 132000, 129600},    {"外税（値引5%後）", "132000", 132000, 132000},
        {"1,000", "120001", 120001, 121000},     {"消費税10%", "121200", 132000, 132000},
    };
    for (const auto &[text, stored, total, copied] : former) {
        using enum basEstimate::Reading;
        EXPECT_EQ(basEstimate::coverTotal(office, 120000, text, stored).total, total) << text;
        EXPECT_EQ(basEstimate::coverTotal(office, 120000, text, stored, AsToday).total, copied) << text;
        EXPECT_EQ(basEstimate::includedTax(office, total, text, 120000, total), total - 120000) << text;
    }
    Cover back{.stored = {-2525, "外税", "-2727"}}; // It was made with 8%.
    back.Face[Cover::Tax] = "外税";
    EXPECT_EQ(basEstimate::coverTotal(office, back, Money(-2525.68)).total, -2727);
}

// What the first versions made of sum and text, written down once more.
TEST_F(Calculation, NoTotalOfTheFirstVersionsChangesByBeingOpened)
{
    const QStringList beginnings{"外税", "内税", "消費税", "", "税", "10", "1,000", "-500", "8%"},
        words{"税率",    "8",   "５",     "%",  "％",       " ",    "（", "）", "第2期", "3棟",
              "2回払い", "10%", "軽減8%", "込", "切り捨て", "上げ", "+",  "-",  "="};
    std::mt19937 random(11);
    const auto pick = [&](const QStringList &of) { return of[qsizetype(random() % size_t(of.size()))]; };
    for (int round = 0; round < 3000; ++round) {
        QString text = pick(beginnings);
        for (int count = int(random() % 4); count > 0; --count)
            text += pick(words);
        const int then = std::array{30, 50, 80, 100}[random() % 4], sum = 1 + int(random() % 3'000'000);
        const QString plain = text.trimmed();
        const bool isPercent = plain.endsWith('%') && isNumeric(plain.chopped(1));
        Money total = sum;
        Rounding way = std::array{Rounding::Down, Rounding::HalfUp, Rounding::Up}[random() % 3];
        if (isPercent || (!plain.isEmpty() && !isNumeric(plain) && QString("内税外税").contains(plain.left(2)) &&
                          !plain.startsWith("内税"))) {
            Money rate = then;
            if (const Money named(leadingNumber(basQuillon::Z2A(plain.section("税率", 1)))); !isPercent && named != 0)
                rate = 10 * named;
            for (const auto &[signs, asked] :
                 {std::pair("+上げ＋", Rounding::Up), {"-捨て－", Rounding::Down}, {"=入＝", Rounding::HalfUp}})
                if (!isPercent && QString(signs).contains(plain.back()))
                    way = asked;
            if (isPercent)
                rate = 10 * Money(leadingNumber(plain));
            total = basQuillon::RoundOff(sum + sum * (rate / 1000), way);
        }
        else if (isNumeric(plain)) {
            total = sum + Money(leadingNumber(plain));
        }
        const Company now{.TaxRate = 100, .TaxRound = Rounding::Down};
        total = basEstimate::wholeTotal(total);
        EXPECT_EQ(basEstimate::coverTotal(now, sum, text, generalText(total)).total, total)
            << qPrintable(text) << ' ' << sum << ' ' << then;
    }
}

TEST_F(Calculation, ANewDateBringsTodaysRateAndAnOldOneHasItsOwn)
{
    const Company office{.TaxRate = 100};
    for (const TaxExample &it : taxExamples)
        EXPECT_EQ(basEstimate::atPresentRate(office, it.text), it.renewed);
    const std::pair<QDate, int> days[] = {
        {{1988, 1, 1}, 1000}, {{1997, 3, 31}, 1030}, {{2000, 8, 1}, 1050}, {{}, 1100}};
    for (const auto &[issued, total] : days)
        EXPECT_EQ(basEstimate::totalOf(office, issued, 1000, "外税"), total) << issued.year();
    EXPECT_EQ(basEstimate::totalOf(office, {2000, 8, 1}, 1000, "外税 税率３％"), 1030);
}

// Older versions and other programs leave it out, and each station would read its own.
TEST_F(Calculation, ACoverHasTheRateThatItsTotalWasMadeWith)
{
    const Company office{.TaxRate = 100};
    const struct {
        const char *text;
        Cover::Stored stored;
        const char *named;
        int total; // of 2,000
    } cases[] = {
        {"外税", {1000, "外税", "1080"}, "外税 税率８％", 2160},
        {"外税切り捨て", {1000, "外税切り捨て", "1050"}, "外税 税率５％切り捨て", 2100},
        {"消費税：外税", {1000, "消費税：外税", "1030"}, "消費税：外税 税率３％", 2060},
        {"外税", {1000, "税抜", "1000"}, "外税 税率１０％", 2200},
        {"外税", {}, "外税 税率１０％", 2200},
        {"内税", {1000, "内税", "1000"}, "内税 税率５％", 2000},
        {"外税 税率８％", {}, "外税 税率８％", 2160},
        {"-500", {1000, "-500", "500"}, "-500", 1500},
        {"税抜", {}, "税抜", 2000},
        {"", {}, "", 2000},
    };
    for (const auto &[text, stored, named, total] : cases) {
        Cover cover{.issueDate = {2010, 4, 1}, .stored = stored};
        cover.Face[Cover::Tax] = text;
        EXPECT_EQ(basEstimate::taxWithRate(office, cover), named);
        EXPECT_EQ(basEstimate::coverTotal(office, cover, 2000).total, total) << text;
    }
}

TEST_F(Calculation, SectionNumbers)
{
    using namespace basEstimate;
    EXPECT_EQ(SecNumber(0, 28, true), "AB");
    EXPECT_EQ(SecNumber(1, 28, true), "28");
    EXPECT_EQ(SecNumber(0, 0, true), "");
    EXPECT_EQ(SecNumConv("b-1", Numbering::Digits), "2-1");
    EXPECT_EQ(SecNumConv(" 3 章", Numbering::Letters), " C 章");
    EXPECT_EQ(SecNumConv("2a", Numbering::AsTyped), "2A");
    EXPECT_THAT(Str2Arr("3-5-7"), ElementsAre(0, 3, 5, 7));
    EXPECT_THAT(Str2Arr("0-2"), ElementsAre(0, 2));
    EXPECT_THAT(Str2Arr("40000"), ElementsAre());
    EXPECT_EQ(Str2Arr("1 2 3 4 5 6 7 8 9 10").size(), 10);
}

TEST_F(Calculation, FindsThePanelOfASheet)
{
    sheet.raw().numEnd(3);
    const int below = document.ItemPush(0, 3);
    document.MaxDetail = 2;
    document.Ewn(0) = {.nephew = 0, .Number = 3};
    document.Ewn(2).nephew = below;
    EXPECT_EQ(document.FindDetail({0, 3}), 2);
    EXPECT_EQ(document.FindDetail({0, 2}), -1);
    EXPECT_EQ(document.FindDetail(0), 2);
    document.rack.remove(0, 1, 1);
    EXPECT_EQ(document.FindDetail({0, 2}), 2);
    document.rack.remove(0, 2, 1);
    EXPECT_EQ(document.Ewn(2).nephew, -1);
}

// Files may hold anything.
TEST_F(Calculation, TakesAnyText)
{
    const QStringList pieces{"=",   "RL(",  "TOTAL(", "ROUND(", "FACE(", "ITEM(", ")",  "(",  "-",  "+",  "*",   "/",
                             "#",   "^",    ",",      "1",      "0",     "9e99",  "-7", ".5", " ",  "％", "式",  "〃",
                             "<S=", "<P1=", "<b=",    "<B=",    "<C=",   "<R=",   "<",  "FF", "_9", "!N", "1e14"};
    std::mt19937 random(7);
    for (int round = 0; round < 3000; ++round) {
        QString text;
        for (int count = int(random() % 7); count > 0; --count)
            text += pieces[int(random() % size_t(pieces.size()))];
        sheet.estEX(random() % 2 ? 2 : 12);
        const int line = 1 + int(random() % 4);
        const DataColumn column = DataColumn::ofNumber(int(random() % 8));
        const Side side = Side(random() % 2);
        if (random() % 2)
            sheet.Data(line, column, side, text);
        else
            sheet.raw().setData(line, column, side, text);
        for (int each = 1; each <= sheet.numEnd(); ++each) {
            sheet.LUnit(each, Side::Estimate, sheet.LUnit(each, Side::Estimate));
            sheet.hUnit(0, Side::Estimate, sheet.LUnit(each, Side::Estimate));
            sheet.hBui("");
            sheet.MidleAmount(each, side);
            sheet.eNOTE(each, side);
        }
        basEstimate::TaxCalc({}, 1000, text);
        document.Account();
    }
    EXPECT_EQ(sheet.numEnd(), 4);
}

}
