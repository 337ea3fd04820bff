#include "stand_ins.h"

#include "lists/runs/list_report.h"
#include "lists/window/list_columns.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>
#include <random>

using testing::ElementsAre;

namespace {

struct Reports : testing::Test, DataFolder {
    Book book{BookPlace::own(Bill, 0)};
    PrinterStandIn printer;
    QList<int> unreadable;
    int mostSteps = 1000;

    void SetUp() override
    {
        company.TaxRate = 100;
        company.CompanyData = {"山田建設", "東京都", "", "電話"};
        bill(1000, 999, 500, "外税 税率8%切り上げ");
        bill(1001, 1100, 1200, "内税");
        bill(1002, 0, 0, "");
        bill(9'000'000, 2000, 0, "-100");
    }

    void bill(int number, Money total, Money cost, const QString &tax)
    {
        ListedCover cover =
            coverOf("工事", total, {{Cover::Customer, "株式会社佐藤"}, {Cover::Tax, tax}, {Cover::SiteNumber, "M3"}});
        cover.rawSums[Side::Cost] = cost;
        put(book, number, cover);
    }

    QStringList print(ListRequest request)
    {
        request.last = request.last ? request.last : 9'000'000;
        request.font = {.size = 3};
        printer.lines.clear();
        CoverScan scan(book.shelf(), CoverFilter(request.criteria));
        scan.compareWith(book.read().image(), request.first, request.last);
        ListReport report(request, Bill, printer);
        if (report.arrange() == 0)
            report.print(
                scan, [this](int, int) { return --mostSteps > 0; }, [] { return true; });
        unreadable = scan.unreadable();
        return printer.lines;
    }
};

}

TEST_F(Reports, TheListStarsWhatItAddsTaxTo)
{
    EXPECT_THAT(
        print({.criteria = {.name = "工", .contracted = true}, .period = "最初から～2030/01/01"}),
        ElementsAre(
            "横請求リスト一覧表 成約 期間:最初から～2030/01/01 名称:工: 番号-10|名  称70|金  額-30|顧 客 名60|発行日-24|担当者24|工事番号-18",
            "1000|工事|1,079*|㈱佐藤|2024/04/01||M3", "1001|工事|1,100 |㈱佐藤|2024/04/01||M3",
            "1002|工事|0 |㈱佐藤|2024/04/01||M3", "9000000|工事|1,900 |㈱佐藤|2024/04/01||M3",
            "|  合　計|4,079 |以上4件|||", "fin"));
    EXPECT_EQ(print({.FileName = "a.csv"})[1], "1000|工事|1,079 |㈱佐藤|2024/04/01||M3");
}

TEST_F(Reports, AListSaysHowManyItLeavesOut)
{
    for (const int number : {1000, 1001})
        File::remove(book.shelf().takeFileName(number) + ".mit");
    File::replace(book.shelf().takeFileName(1002) + ".mit", "\xFF cut short");
    const auto last = [&](const ListRequest &request) { return print(request).value(printer.lines.size() - 2); };
    EXPECT_EQ(last({}), "|  文書が読めず除いたもの|3件");
    EXPECT_EQ(last({.first = 1001, .last = 1001, .layout = ListRequest::Costs}), "|  文書が読めず除いたもの|1件");
    for (const ListCriteria &others : {ListCriteria{.customer = "伊藤"}, {.to = {2024, 3, 31}}})
        EXPECT_EQ(last({.last = 1001, .criteria = others}), "|  合　計|0 |以上0件|||");
    EXPECT_EQ(last({.layout = ListRequest::TotalSheet}), "|  合　計||1,900|以上1件|");
    EXPECT_EQ(last({.FileName = "a.csv"}), "|  合　計|1,900 |以上1件|||");
}

TEST_F(Reports, AnExportHoldsNoFormula)
{
    put(book, 9'000'001,
        coverOf("=1+1", -500,
                {{Cover::Customer, "@SUM(A1)"}, {Cover::PersonInCharge, "-2+A1"}, {Cover::SiteNumber, "-3"}}));
    ListRequest request{.first = 9'000'001, .last = 9'000'001};
    EXPECT_EQ(print(request)[1], "9000001|=1+1|-500 |@SUM(A1)|2024/04/01|-2+A1|-3");
    request.FileName = "a.csv";
    EXPECT_EQ(print(request)[1], "9000001|'=1+1|-500 |'@SUM(A1)|2024/04/01|'-2+A1|-3");
}

TEST_F(Reports, TheCostListLeavesTaxOut)
{
    EXPECT_THAT(print({.last = 1002, .layout = ListRequest::Costs}).mid(1),
                ElementsAre("1000|工事|㈱佐藤|999|500|499|50%|2024/04/01|",
                            "1001|工事|㈱佐藤|1,000|1,200|-200|-20%|2024/04/01|", "1002|工事|㈱佐藤|0|0|0||2024/04/01|",
                            "|  合　計||1,999|1,700|299|15%|以上3件|", "fin"));
}

TEST_F(Reports, TheTotalSheetClaimsWhatTheBillsClaim)
{
    File::replace(book.shelf().takeFileName(1002) + ".mit", "\xFF cut short");
    EXPECT_THAT(print({.criteria = {.customer = "株式会社佐藤"}, .layout = ListRequest::TotalSheet}),
                ElementsAre("縦: 番号-10|名  称90|お客様名0|請求金額-30|発行日-24|担当者20", "0 合 計 請 求 書",
                            "10 株式会社佐藤御中", "25 合計金額 \\4,079※", "35 山田建設", "42 東京都", "47 電話",
                            "57 table", "1000|工事|㈱佐藤|1,079|2024/04/01|", "1001|工事|㈱佐藤|1,100|2024/04/01|",
                            "9000000|工事|㈱佐藤|1,900|2024/04/01|", "|  合　計||4,079|以上3件|", "fin"));
    EXPECT_THAT(unreadable, ElementsAre(1002));
    EXPECT_EQ(print({.layout = ListRequest::TotalSheet})[2], "15 合計金額 \\4,079※");
    print({.layout = ListRequest::TotalSheet, .FileName = "a.csv"});
    EXPECT_EQ(std::exchange(printer.Header, {}), "合計請求書");

    print({.criteria = {.customer = "伊藤", .isLetter = true}, .layout = ListRequest::TotalSheet});
    EXPECT_EQ(printer.Break, ListPrinter::Stop::Stopped) << "an empty letter";
}

TEST_F(Reports, EachRoadCountsAJobOnceThatIsBilledInParts)
{
    const QMap<Cover::Field, QString> parts[] = {
        {{Cover::Received, "30000"}, {Cover::ThisTime, "30000"}, {Cover::Later, "80000"}}, // and paid
        {{Cover::Received, "30000"}, {Cover::ThisTime, "0"}, {Cover::Later, "80000"}},
        {{Cover::Received, "30000"}, {Cover::ThisTime, "80000"}}};
    for (int number = 1; auto part : parts) {
        part[Cover::Total] = "110000";
        part[Cover::Tax] = "外税";
        ListedCover cover = coverOf("工事", 100'000, part);
        cover.rawSums[Side::Cost] = 75'000;
        put(book, number++, cover);
    }
    EXPECT_EQ(print({.last = 3, .layout = ListRequest::TotalSheet})[2], "15 合計金額 \\80,000※");
    EXPECT_TRUE(print({.last = 3})[4].startsWith("|  合　計|110,000 "));
    EXPECT_TRUE(print({.last = 3, .FileName = "a.csv"})[4].startsWith("|  合　計|110,000 "));
    EXPECT_EQ(print({.last = 3, .layout = ListRequest::Costs})[4], "|  合　計||100,001|75,000|25,001|25%|以上3件|");
    EXPECT_EQ(ListColumns::texts(*book.find({3}))[2], "80,000*");
}

TEST_F(Reports, SayOfAPartWhatTheyWouldOfABillOverThatAlone)
{
    using enum ListRequest::Layout;
    for (const ListRequest::Layout layout : {List, Costs, TotalSheet})
        for (const char *file : {"", "a.csv"}) {
            const auto printed = [&](const ListedCover &cover) {
                put(book, 1, cover);
                return print({.last = 1, .layout = layout, .FileName = file}).join(u'\n');
            };
            const AlikeBills bills = layout == TotalSheet ? AlikeBills::open() : AlikeBills::agreed();
            EXPECT_EQ(difference(printed(bills.part), printed(bills.alone)), "")
                << "Some sum, or its tax, is not that of the amount that is asked for: see Claim.";
        }
}

TEST_F(Reports, AskForWhatIsOpenOnBalanceWithCreditsAndWhatWasPaidTooMuch)
{
    std::mt19937 random(7);
    const auto upTo = [&](int most) { return Money(1000 * int(random() % unsigned(most + 1))); };
    for (int round = 0; round < 20; ++round) {
        mostSteps = 1000;
        Money open;
        for (int number = 1; number <= 4; ++number) {
            const Money sum = upTo(900) - (random() % 3 ? 0 : 500'000);
            const Payments bill{.total = sum * 11 / 10, .paid = random() % 2 ? upTo(900) : 0};
            put(book, number, AlikeBills::bill(sum, bill));
            open += bill.total - bill.paid;
        }
        const QStringList letter =
            print({.last = 4, .criteria = {.customer = "佐藤", .isLetter = true}, .layout = ListRequest::TotalSheet});
        const QString sum = "合計金額 \\" + format(open, "#,##0");
        EXPECT_TRUE(letter.join(u'\n').contains(sum)) << "round " << round << ": " << sum.toStdString() << " is open.\n"
                                                      << letter.join(u'\n').toStdString();
    }
}

TEST_F(Reports, AStopEndsTheRowsAndFinishesOnce)
{
    printer.stopAfter = 1;
    EXPECT_THAT(print({}).mid(2), ElementsAre("|  合　計|1,079 |以上1件|||", "fin"));
}

TEST_F(Reports, AnExportStopsWhenTheUserWishesAndSeparatesAsItsNameSays)
{
    EXPECT_TRUE(print({.FileName = "a.csv"})[0].contains("番号|"));
    mostSteps = 2;
    EXPECT_EQ(print({.FileName = "a.TXT"}).size(), 4);
    EXPECT_TRUE(printer.lines[0].contains("番号\t"));
}

TEST_F(Reports, OnlySitesThatArePaidDropOutOfTheUncollected)
{
    basBrisk::LedgerFields site(28);
    const QScopedValueRollback<decltype(basBrisk::SiteRead)> ledger(basBrisk::SiteRead, [&](int) { return site; });
    for (const auto &[claimed, outstanding, rows] : {std::tuple(0, 0, 4), {500, 100, 4}, {500, 0, 0}}) {
        site[26] = claimed;
        site[27] = outstanding;
        EXPECT_EQ(print({.criteria = {.uncollected = true}}).size(), rows + 3);
    }
}
