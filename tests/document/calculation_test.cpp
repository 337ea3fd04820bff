#include "document/data/clsEstimate.h"
#include "document/data/section_numbers.h"
#include "document/pricing/rates.h"
#include "document/pricing/tax.h"
#include "document/pricing/variables.h"
#include "shell/core/state.h"

#include "print.h"

#include <gmock/gmock.h>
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

class Calculation : public testing::Test {
protected:
    Calculation()
    {
        document.messages = &told;
        company = {};
    }
    ~Calculation() override { company = {}; }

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
        {"m",  "-1",    "1.5",     "//0", "-1",     "-2"},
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
        sheet.hPriod(0, 0, c.code);
        sheet.ClearLine(1);
        sheet.Unit(1, 0, c.unit);
        sheet.peace(1, 0, c.quantity);
        sheet.price(1, 0, c.price);
        EXPECT_EQ(generalText(sheet.LTotal(1, 0)), c.typed);
        document.Account();
        EXPECT_EQ(generalText(sheet.LTotal(1, 0)), c.checked);
        EXPECT_EQ(document.Total(0), sheet.LTotal(1, 0));
    }
    EXPECT_THAT(told.texts, ElementsAre("オーバーフローしました"));
}

TEST_F(Calculation, CheckedAmountsStayUntilTheirOwnSideChanges)
{
    sheet.Unit(1, 0, "m");
    sheet.peace(1, 0, "0.5");
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.price(1, 0, -3);
    below.peace(1, 0, 1);
    document.Account();
    EXPECT_EQ(document.Total(0), -2);
    below.price(1, 1, 100);
    below.peace(1, 1, 1);
    sheet.Unit(1, 0, "本");
    EXPECT_EQ(document.Total(0), -2);
}

TEST_F(Calculation, ACostWithoutUnitCountsInThatOfTheEstimate)
{
    sheet.Unit(1, 0, "％");
    sheet.peace(1, 1, 8);
    sheet.price(1, 1, 20'000);
    EXPECT_EQ(document.Total(1), 1600);
    EXPECT_EQ(document.Account(), 1);
    sheet.Unit(2, 0, "m");
    sheet.peace(2, 1, 8);
    sheet.price(2, 1, 100);
    sheet.Unit(2, 0, "式");
    EXPECT_EQ(document.Total(1), 1700);
}

TEST_F(Calculation, AnAmountWithoutPriceBecomesThePrice)
{
    sheet.peace(1, 0, 1);
    sheet.Data(1, 5, 0, 800);
    EXPECT_EQ(sheet.price(1, 0), Value(Money(800)));
    sheet.Data(1, 5, 0, 900);
    EXPECT_EQ(sheet.price(1, 0), Value(Money(800)));
}

TEST_F(Calculation, UnitsKeepTheirMeaning)
{
    EXPECT_EQ(sheet.SetSameUnit(1, 0), "式");
    for (const char *unit : {"m", "〃", "〃"})
        sheet.Unit(sheet.numEnd() + 1, 0, unit);
    EXPECT_EQ(sheet.SetSameUnit(4, 0), "〃");
    sheet.Unit(2, 0, "本");
    EXPECT_EQ(sheet.Unit(3, 0), "m");
    EXPECT_EQ(sheet.fUnit(2, 0), "本");
    sheet.Unit(3, 1, "〃");
    sheet.peace(3, 1, 5);
    sheet.Unit(3, 0, "式");
    EXPECT_EQ(sheet.peace(3, 0), Value(Money(1)));
    EXPECT_EQ(sheet.peace(3, 1), Value(Money(1)));

    document.flags.SameUnit = "同上"; // any text may be the ditto mark
    sheet.Unit(4, 0, "％");
    sheet.Unit(5, 0, "同上");
    sheet.peace(5, 0, 10);
    sheet.price(5, 0, 500);
    EXPECT_EQ(sheet.LTotal(5, 0), 50);
    document.flags.SameUnit = "=";
    EXPECT_EQ(sheet.SetSameUnit(5, 0), "％");
    EXPECT_EQ(sheet.SetSameUnit(1, 0), "式");
}

TEST_F(Calculation, Formulas)
{
    document.cover.Face[5] = "1,500";
    for (int line = 1; line <= 4; ++line) {
        sheet.peace(line, 0, line);
        sheet.price(line, 0, 1000);
    }
    sheet.price(4, 1, 70);
    // clang-format off
    const struct { const char *text, *value; } cases[] = {
        {"=RL(-1)*2",            "8"},
        {"=rl(4,4)+RL(+0,4,1)",  "1000"},
        {"=RL(4,5)-RL(1,5)",     "3000"},
        {"=RL(9)",               "0"},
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
    sheet.numEnd(5);
    for (const auto &c : cases) {
        sheet.setData(5, 3, 0, c.text);
        EXPECT_EQ(sheet.eData(5, 3, 0).text(), c.value) << c.text;
    }
    document.cover.Face[1] = "FACE(1)";
    sheet.setData(5, 3, 0, "=FACE(1)");
    EXPECT_EQ(sheet.eData(5, 3, 0).text(), "0");
}

TEST_F(Calculation, ACircleOfReferencesIsSaidOnceAndCountsNothing)
{
    sheet.numEnd(3);
    sheet.setData(1, 3, 0, "=RL(2)+1");
    sheet.setData(2, 3, 0, "=RL(1)+1");
    sheet.setData(3, 3, 0, "=RL(1)+7");
    EXPECT_TRUE(sheet.eData(3, 3, 0).isEmpty());
    EXPECT_THAT(told.texts, ElementsAre("式が循環参照しているため計算不能です"));
}

TEST_F(Calculation, LongChainsOfReferencesTakeOneStepEach)
{
    sheet.numEnd(20000);
    sheet.setData(1, 3, 0, "1");
    for (int line = 2; line <= 20000; ++line)
        sheet.setData(line, 3, 0, "=RL(-1)+RL(-1)-RL(-1)+1");
    EXPECT_EQ(sheet.eData(20000, 3, 0).text(), "20000");
    for (int line = 1; line <= 20000; ++line)
        sheet.setData(line, 4, 0, "1");
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_EQ(document.Total(0), 200010000);
}

TEST_F(Calculation, AShareOfTheTotalSettles)
{
    sheet.peace(1, 0, 1);
    sheet.price(1, 0, 100000);
    sheet.peace(2, 0, 1);
    sheet.price(2, 0, "=TOTAL(0)*0.1");
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_EQ(document.Total(0), 111111);
}

TEST_F(Calculation, Subtotals)
{
    const int amounts[] = {100, 200, 0, 300, 400, 0};
    for (int line = 1; line <= 6; ++line) {
        sheet.peace(line, 0, 1);
        sheet.price(line, 0, amounts[line - 1]);
    }
    sheet.MidleTotal(3, 1);
    sheet.UnCalcLine(4, 2);
    sheet.MidleTotal(6, 2);
    EXPECT_EQ(sheet.MidleAmount(6, 0), 700);
    sheet.MidleTotal(3, 2);
    EXPECT_EQ(sheet.MidleAmount(6, 0), 400);
    sheet.MidleTotal(1, 1);
    EXPECT_EQ(sheet.MidleAmount(1, 0), 0);
    sheet.price(4, 0, 350); // left out of subtotals, not of the total
    EXPECT_EQ(document.Total(0), 1050);
}

TEST_F(Calculation, MarksInTheNote)
{
    sheet.Note(1, 1, "abc");
    sheet.MidleTotal(1, 2);
    sheet.UnCalcLine(1, 1);
    EXPECT_EQ(sheet.Note(1, 1), "abc#2_1");
    sheet.MidleTotal(1, 0);
    sheet.LNumbering(1, false);
    EXPECT_EQ(sheet.Note(1, 1), "abc_1!N");
    EXPECT_FALSE(sheet.LNumbering(1));
    sheet.LNumbering(1, true);
    EXPECT_EQ(sheet.Note(1, 1), "abc_1!");
    EXPECT_TRUE(sheet.LNumbering(1));
    sheet.Note(2, 1, "!N3階");
    sheet.LNumbering(2, true);
    EXPECT_EQ(sheet.Note(2, 1), "!3階");

    document.Ewn(0).nephew = 0;
    document.history.UndoPush(0, 1, 0, 0);
    sheet.Name(1, 0, "小計");
    sheet.MidleTotal(1, 1);
    document.history.undo(); // only the name
    EXPECT_EQ(sheet.MidleTotal(1), 1);
}

TEST_F(Calculation, AttributesInBothForms)
{
    sheet.estEX(2);
    sheet.numEnd(1);
    sheet.setData(1, 7, 0, " A//011b0C1");
    sheet.setData(1, 7, 1, "  /1/");
    const auto expectAll = [&] {
        EXPECT_EQ(sheet.LSec(1), 10);
        EXPECT_EQ(sheet.LPriod(1, 0), "//0");
        EXPECT_EQ(sheet.LPriod(1, 1), "/1/");
        EXPECT_TRUE(sheet.Lcut(1));
        EXPECT_EQ(sheet.LPrint(1), 1);
        EXPECT_EQ(sheet.LBui(1), "b");
        EXPECT_EQ(sheet.LBuiNum(1), 12);
        EXPECT_EQ(sheet.LUpperUnit(1), 1);
        EXPECT_EQ(sheet.LUnit(1, 0), "//011b0C1");
    };
    expectAll();
    sheet.estEX(12);
    sheet.LPrint(1, 1);
    EXPECT_EQ(sheet.Style(1, 0), "<S=10<P1=//0<P2=/1/<C=1<R=1<b=12<U=1");
    EXPECT_EQ(sheet.Style(1, 1), "");
    expectAll();
    sheet.LBui(1, "B");
    sheet.LSec(1, 300);
    EXPECT_EQ(sheet.Style(1, 0), "<S=300<P1=//0<P2=/1/<C=1<R=1<B=B<U=1");
    sheet.LSec(1, 0);
    EXPECT_EQ(sheet.LSec(1), 0);
    EXPECT_EQ(sheet.hUnit(0, 0), "//000 000");
}

TEST_F(Calculation, ALinkIsNotReplacedWithoutAsking)
{
    sheet.numEnd(1);
    sheet.LSec(1, 3);
    EXPECT_EQ(sheet.Style(1, 0), "03");
    sheet.LSec(1, 5);
    EXPECT_EQ(sheet.LSec(1), 3);
    told.answer = true;
    sheet.LSec(1, 5);
    EXPECT_EQ(sheet.LSec(1), 5);
    sheet.LSec(1, 0);
    sheet.LSec(1, 7);
    EXPECT_EQ(told.texts.size(), 2);
}

TEST_F(Calculation, CutSheetsLeaveThePriceAboveAlone)
{
    sheet.peace(1, 0, 2);
    sheet.price(1, 0, 500);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.peace(1, 0, 3);
    below.price(1, 0, 100);
    EXPECT_EQ(document.Total(0), 600);
    EXPECT_EQ(below.midle(1, 0, 0), 2);
    EXPECT_EQ(below.midle(1, 1, 0), 300);
    EXPECT_EQ(below.midle(1, 2, 0), 600);
    EXPECT_EQ(below.midle(0, 1, 0), 600);
    below.hCut(1, true);
    document.keepHeader(below.id);
    EXPECT_TRUE(sheet.Lcut(1));
    below.price(1, 0, 900);
    EXPECT_EQ(document.Total(0), 600);
    document.Account();
    EXPECT_EQ(document.Total(0), 600);
}

// Below a sheet of parts, each line has a quantity for each part.
TEST_F(Calculation, PartsHaveTheirOwnSums)
{
    sheet.hBui("B");
    document.rack.insert(0, 1, 3);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    EXPECT_EQ(below.Bnum, 3);
    below.Unit(1, 0, "m");
    below.Bpos(2);
    below.peace(1, 0, 4);
    below.price(1, 0, 250);
    struct : Panels {
        void sheetChanged(int sheet) override { sheets += sheet; }
        QList<int> sheets;
    } panels;
    document.panels = &panels;
    below.Bpos(3);
    below.peace(1, 0, 1);
    EXPECT_EQ(panels.sheets, QList<int>{0}); // not only the line of one part
    document.panels = nullptr;
    EXPECT_EQ(below.price(1, 0), Value(Money(250)));
    EXPECT_EQ(below.Data(1, 3, 0), Value(Money(5)));
    EXPECT_EQ(sheet.price(2, 0), Value(Money(1000)));
    EXPECT_EQ(sheet.price(3, 0), Value(Money(250)));
    below.Unit(1, 0, "％"); // one quantity, prices of their own
    EXPECT_EQ(below.Data(1, 12, 0), Value(Money(1)));
    below.price(1, 0, 1000);
    EXPECT_EQ(below.Data(1, 13, 0), Value(Money(250)));
    EXPECT_EQ(sheet.price(3, 0), Value(Money(10)));

    document.rack.remove(0, 1, 1);
    EXPECT_EQ(below.Bnum, 2);
    EXPECT_EQ(sheet.price(2, 0), Value(Money(10)));
    document.rack.restore(0, 1);
    EXPECT_EQ(sheet.price(3, 0), Value(Money(10)));
}

TEST_F(Calculation, FormulasAndVariablesOfParts)
{
    sheet.hBui("B");
    document.rack.insert(0, 1, 2);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    for (int line = 1; line <= 3; ++line)
        below.Unit(line, 0, "式");
    below.Data(1, 9, 0, 100'000);
    below.Data(1, 13, 0, 50'000);
    below.Data(2, 9, 0, "=ROUND(RL(1,9)*0.1,3)");
    below.Data(2, 13, 0, "NET*0.1"); // of the part's own lines
    EXPECT_EQ(basEstimate::applyVariables(document, {}), 5);
    EXPECT_EQ(below.Data(2, 14, 0), Value(Money(5000)));
    below.Data(3, 9, 0, "=TOTAL(0)*0.1"); // settles only after a few rounds
    EXPECT_EQ(document.Account(), 5);
    EXPECT_EQ(document.Account(), 1);
    EXPECT_EQ(document.Total(0), 183'333);
}

TEST_F(Calculation, RoundingOfRates)
{
    // clang-format off
    const struct { const char *rule, *value, *rounded; } cases[] = {
        {"2>X", "12345", "12000"}, {"3.U", "12345", "13000"}, {"3.U", "512.3", "513"}, {"0 D", "123.5", "123"},
        {"0 D", "123.95", "124"},  {"1 X", "1.25", "1.3"},    {" .U", "1.25", "1.25"}, {"0 ?", "1.25", "1.25"},
        {"2>D", "0.123", "0"},     {"9 U", "1.2345", "1.2345"},
    };
    // clang-format on
    for (const auto &c : cases) {
        company.RateTable = {80, c.rule};
        EXPECT_EQ(generalText(basEstimate::round(*toMoney(QString(c.value)))), c.rounded) << c.rule << c.value;
    }
    company.RateTable = {80, ""};
    EXPECT_EQ(basEstimate::Chex(1000, u'*'), 800);
    EXPECT_EQ(basEstimate::Chex(800, u'/'), 1000);
    EXPECT_EQ(basEstimate::Chex(800, u'\\'), 0);
}

TEST_F(Calculation, ARateOverPrices)
{
    sheet.hPriod(0, 0, "///");
    for (const int price : {1000, 0, 5000}) {
        const int line = sheet.numEnd() + 1;
        sheet.Unit(line, 0, "m");
        sheet.peace(line, 0, 1);
        sheet.price(line, 0, price);
    }
    clsEstData &below = document.estm(document.ItemPush(0, 3));
    below.Unit(1, 0, "m");
    below.peace(1, 0, 1);
    below.price(1, 0, 5000);

    basEstimate::AllCherge(document, "*", {});
    EXPECT_THAT(told.texts, ElementsAre("掛け率の設定がされていません"));
    company.RateTable = {110, ""};
    const auto prices = [&] {
        QStringList all;
        for (int line = 1; line <= 3; ++line)
            all += sheet.price(line, 0).text();
        return all;
    };
    basEstimate::AllCherge(document, "*", {});
    EXPECT_THAT(prices(), ElementsAre("1100", "0", "5000"));
    document.history.undo();
    EXPECT_THAT(prices(), ElementsAre("1000", "0", "5000"));
    basEstimate::AllCherge(document, "/", {});
    EXPECT_THAT(prices(), ElementsAre("909.0909", "0", "5000"));
    basEstimate::AllCherge(document, "*A", {});
    EXPECT_THAT(prices(), ElementsAre("1000", "0", "5500"));
    company.RateTable = {};
    basEstimate::AllCherge(document, "\\", {});
    EXPECT_THAT(prices(), ElementsAre("0", "0", "5500"));
    EXPECT_EQ(document.Total(0), 5500);

    company.RateTable = {50, ""};
    sheet.Name(1, 0, "100"); // neither a quantity nor a price
    basEstimate::AllCherge(document, "*", {.column = 0});
    EXPECT_EQ(sheet.Name(1, 0), "100");
}

TEST_F(Calculation, ARateFillsInWhatOneSideLacks)
{
    company.RateTable = {50, ""};
    sheet.Unit(1, 0, "m");
    sheet.peace(1, 0, 3);
    sheet.price(1, 0, 2000);
    basEstimate::AllCherge(document, "*TC", {});
    EXPECT_EQ(sheet.fUnit(1, 1), "m");
    EXPECT_EQ(sheet.LTotal(1, 0), 3000);
    EXPECT_EQ(sheet.LTotal(1, 1), 6000);

    sheet.Unit(1, 0, "％");
    sheet.peace(2, 0, 3);
    sheet.price(2, 0, 200);
    document.Account();
    EXPECT_EQ(sheet.Unit(2, 1), "〃");
    basEstimate::AllCherge(document, "*TC", {});
    EXPECT_EQ(sheet.LTotal(2, 0), 300); // not a percentage because of the mark
}

TEST_F(Calculation, AMarginReachesTheLinesBelow)
{
    sheet.peace(1, 0, 1);
    clsEstData &below = document.estm(document.ItemPush(0, 1));
    below.Unit(1, 1, "m");
    below.peace(1, 1, 2);
    below.price(1, 1, 400);
    below.Unit(2, 0, "％");
    below.peace(2, 0, 10);
    below.price(2, 0, 1000);
    below.numEnd(3);
    basEstimate::accPush(document, 0, 1, 20);
    EXPECT_EQ(below.price(1, 0), Value(Money(500)));
    EXPECT_EQ(below.price(2, 1), Value(Money(800)));
    EXPECT_EQ(below.LTotal(2, 1), 80);

    document.Ewn(0).nephew = below.id;
    document.history.UndoPush(0, 3, 0, 0);
    below.Name(3, 0, "x");
    below.price(1, 1, 5'000'000);
    document.flags.Esc = true; // left from something that was stopped
    basEstimate::accPush(document, 0, 1, 12.345);
    EXPECT_EQ(below.LTotal(1, 0), 11'408'362);
    const Money total = document.Total(0);
    document.history.undo();
    EXPECT_EQ(document.Total(0), total);
}

TEST_F(Calculation, Variables)
{
    QStringList names;
    basEstimate::getVar("幅*高さ+2*A1", names);
    basEstimate::getVar("NET*0.05+a1", names);
    basEstimate::getVar("=RL(1)", names);
    EXPECT_THAT(names, ElementsAre("幅", "高さ", "A1"));

    sheet.peace(1, 0, "幅*高さ");
    sheet.price(1, 0, 100);
    sheet.peace(2, 0, 1);
    sheet.price(2, 0, "NET*CHOOSE(幅,2,0.1,5,0.2)");
    EXPECT_THAT(basEstimate::VarList(document), ElementsAre("幅", "高さ"));
    EXPECT_EQ(basEstimate::applyVariables(document, {{"幅", "3"}, {"高さ", "2.5"}}), 5);
    EXPECT_EQ(sheet.LTotal(1, 0), 750);
    EXPECT_EQ(sheet.LTotal(2, 0), 150);
    EXPECT_EQ(document.Account(), 1);
}

TEST_F(Calculation, TaxTexts)
{
    // clang-format off
    const struct { int amount; const char *text; int round; const char *shown, *left; } cases[] = {
        {10000, "500",                   0, "10500", "10000"}, {10000, "-1000",       0, "9000",  "10000"},
        {10000, "1,000",                 0, "10001", "10000"}, {12345, "8%",          0, "13332", "12345"},
        {12345, "8%",                    1, "13333", "12345"}, {12345, "8%",          2, "13333", "12345"},
        {12345, "外税税率8切り捨て",     0, "13332", "12345"}, {12345, "外税税率8切り上げ", 0, "13333", "12345"},
        {12345, "外税税率8四捨五入",     0, "13333", "12345"}, {10000, " 外税 ",      0, "10500", "10000"},
        {12345, "内税税率8切り捨て",     0, "12345", "11431"}, {10500, "内税",        0, "10500", "10000"},
        {10000, "外税税率５",            0, "10500", "10000"}, {10000, "値引",        0, "10000", "10000"},
        {10000, "",                      0, "10000", "10000"}, {10000, "税外",        0, "10500", "10000"},
    };
    // clang-format on
    for (const auto &c : cases) {
        company.TaxRound = c.round;
        Money amount = c.amount;
        QString text = c.text;
        EXPECT_EQ(generalText(basEstimate::TaxCalc(amount, text)), c.shown) << c.text;
        EXPECT_EQ(generalText(amount), c.left) << c.text;
    }
}

TEST_F(Calculation, SectionNumbers)
{
    using namespace basEstimate;
    EXPECT_EQ(SecNumber(0, 28, true), "AB");
    EXPECT_EQ(SecNumber(1, 28, true), "28");
    EXPECT_EQ(SecNumber(0, 0, true), "");
    EXPECT_EQ(SecNumConv("b-1", false, true), "2-1");
    EXPECT_EQ(SecNumConv(" 3 章", true), " C 章");
    EXPECT_EQ(SecNumConv("2a", false), "2A");
    EXPECT_THAT(Str2Arr("3-5-7"), ElementsAre(0, 3, 5, 7));
    EXPECT_THAT(Str2Arr("0-2"), ElementsAre(0, 2));
    EXPECT_THAT(Str2Arr("40000"), ElementsAre());
    EXPECT_EQ(Str2Arr("1 2 3 4 5 6 7 8 9 10").size(), 10);
}

TEST_F(Calculation, FindsThePanelOfASheet)
{
    sheet.numEnd(3);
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
    Money amount = 1000;
    for (int round = 0; round < 3000; ++round) {
        QString text;
        for (int count = int(random() % 7); count > 0; --count)
            text += pieces[int(random() % size_t(pieces.size()))];
        sheet.estEX(random() % 2 ? 2 : 12);
        const int line = 1 + int(random() % 4), column = int(random() % 8), side = int(random() % 2);
        if (random() % 2)
            sheet.Data(line, column, side, text);
        else
            sheet.setData(line, column, side, text);
        for (int each = 1; each <= sheet.numEnd(); ++each) {
            sheet.LUnit(each, 0, sheet.LUnit(each, 0));
            sheet.hUnit(0, 0, sheet.LUnit(each, 0));
            sheet.hBui("");
            sheet.MidleAmount(each, side);
            sheet.eNOTE(each, side);
        }
        basEstimate::TaxCalc(amount, text);
        document.Account();
    }
    EXPECT_EQ(sheet.numEnd(), 4);
}

}
