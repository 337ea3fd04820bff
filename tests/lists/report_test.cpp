#include "stand_ins.h"

#include "lists/runs/list_report.h"
#include "lists/window/list_columns.h"

#include <gmock/gmock.h>
#include <numeric>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <random>

using testing::ElementsAre;
using testing::IsSupersetOf;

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
        printer.known = {"番号",     "名  称",   "金  額",   "顧 客 名", "発行日", "担当者",
                         "工事番号", "請求金額", "原価金額", "粗利益",   "率",     "お客様名"};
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

    QStringList print(ListRequest request, const std::set<int> &extracted = {})
    {
        request.last = request.last ? request.last : 9'000'000;
        request.font = {.size = 3};
        printer.lines.clear();
        printer.texts.clear();
        printer.rows.clear();
        printer.Break = ListPrinter::Stop::None;
        CoverScan scan(book.shelf(), CoverFilter(request.criteria));
        if (request.ofExtract)
            scan.keepOnly(extracted);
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
            "横請求リスト一覧表 成約 期間:最初から～2030/01/01 名称:工: 番号|名  称|金  額|顧 客 名|発行日|担当者|工事番号",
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
    EXPECT_THAT(
        print({.criteria = {.customer = "株式会社佐藤"}, .period = "4/1～4/30", .layout = ListRequest::TotalSheet}),
        IsSupersetOf<QString>({"縦: 番号|名  称|お客様名 (hidden)|請求金額|発行日|担当者", "0 合 計 請 求 書",
                               "10 株式会社佐藤御中", "25 合計金額 \\4,079※", "35 期間 4/1～4/30", "35 山田建設",
                               "42 東京都", "47 電話", "57 table", "1000|工事|㈱佐藤|1,079|2024/04/01|",
                               "1001|工事|㈱佐藤|1,100|2024/04/01|", "9000000|工事|㈱佐藤|1,900|2024/04/01|",
                               "|  合　計||4,079|以上3件|", "fin"}));
    EXPECT_THAT(unreadable, ElementsAre(1002));
    EXPECT_EQ(print({.layout = ListRequest::TotalSheet})[2], "15 合計金額 \\4,079※");
    print({.layout = ListRequest::TotalSheet, .FileName = "a.csv"});
    EXPECT_EQ(std::exchange(printer.Header, {}), "合計請求書");

    print({.criteria = {.customer = "伊藤", .isLetter = true}, .layout = ListRequest::TotalSheet});
    EXPECT_EQ(printer.Break, ListPrinter::Stop::Stopped) << "an empty letter";
}

TEST_F(Reports, OnlyTheLetterOfAMonthRepeatsWhatIsPaid)
{
    ListedCover paid = coverOf("済", 500);
    paid.agree({.total = 500, .paid = 500});
    put(book, 9'000'001, paid);
    for (const auto &[from, to, rows] : {std::tuple(QDate(2024, 4, 1), QDate(2024, 4, 30), 5),
                                         {QDate(), QDate(2024, 4, 30), 3},
                                         {QDate(), QDate(), 3}}) {
        print({.last = 9'000'001, .criteria = {.from = from, .to = to}, .layout = ListRequest::TotalSheet});
        EXPECT_TRUE(printer.lines.contains(QString("|  合　計||4,079|以上%1件|").arg(rows)));
    }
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
            const auto [part, alone] = AlikeBills::agreed();
            EXPECT_EQ(difference(printed(part), printed(alone)), "")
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

namespace {

// What a bookkeeper with a calculator knows of a bill. All is made of quarters of the job, so no tax is rounded.
struct Debt {
    QString customer;
    int rate; // of the tax, in percent
    Money job, before, asked, paid, cost;

    Money open() const { return asked - paid; }
    Money net(Money amount) const { return amount * 100 / (100 + rate); }
};

Money sumOf(const QList<Debt> &debts, const std::function<Money(const Debt &)> &figure)
{
    return std::accumulate(debts.begin(), debts.end(), Money(),
                           [&](Money sum, const Debt &debt) { return sum + figure(debt); });
}

bool isSaid(const QString &words, const char *pattern)
{
    return words.contains(QRegularExpression(pattern));
}

struct Meaning {
    const char *words; // as a firm would call it; the first row that fits counts
    const char *what;
    std::vector<Money (*)(const Debt &)> figures;
};

// What a figure may be that stands by such words. A letter speaks of what is open, and a list of what was agreed.
const Meaning &meaningOf(ListRequest::Layout layout, const QString &words)
{
    static const auto asked = [](const Debt &it) { return it.asked; };
    static const auto open = [](const Debt &it) { return it.open(); };
    static const auto net = [](const Debt &it) { return it.net(it.asked); };
    static const auto openNet = [](const Debt &it) { return it.net(it.open()); };
    static const Meaning usual[] = {
        {"原価", "the costs", {[](const Debt &it) { return it.cost; }}},
        {"利益", "the profit", {[](const Debt &it) { return it.net(it.asked) - it.cost; }}},
        {"既入金", "all that came for the job", {[](const Debt &it) { return it.before + it.paid; }}},
        {"(?<!未)入金", "what was paid", {[](const Debt &it) { return it.paid; }}},
        {"契約|総額", "the whole job", {[](const Debt &it) { return it.job; }}},
    };
    static const Meaning ofLetter[] = {
        {"税抜|税別", "what is asked for, without its tax", {openNet}},
        {"税(?!込)", "the tax in what is asked for", {[](const Debt &it) { return it.open() - it.net(it.open()); }}},
        {"", "what was agreed or is open", {asked, open}},
    };
    static const Meaning ofList[] = {
        {"税抜|税別", "what was agreed, without its tax", {net}},
        {"税(?!込)", "the tax in what was agreed", {[](const Debt &it) { return it.asked - it.net(it.asked); }}},
        {"", "what was agreed or is open", {asked, open, net}},
    };
    const auto fits = [&](const Meaning &it) { return isSaid(words, it.words); };
    if (const auto found = std::ranges::find_if(usual, fits); found != std::end(usual))
        return *found;
    return layout == ListRequest::TotalSheet ? *std::ranges::find_if(ofLetter, fits)
                                             : *std::ranges::find_if(ofList, fits);
}

// The compiler asks what a further letter or table is to add up to.
Money due(ListRequest::Layout layout, const QList<Debt> &debts)
{
    switch (layout) {
    case ListRequest::List: return sumOf(debts, [](const Debt &it) { return it.asked; });
    case ListRequest::Costs: return sumOf(debts, [](const Debt &it) { return it.net(it.asked); });
    case ListRequest::TotalSheet: break;
    }
    return sumOf(debts, [](const Debt &it) { return it.open(); });
}

const QRegularExpression figurePattern(R"(-?\d{1,3}(,\d{3})+)");

// Each figure with what stands before it.
QList<std::pair<QString, Money>> figuresIn(const QString &text)
{
    QList<std::pair<QString, Money>> found;
    qsizetype from = 0;
    for (const QRegularExpressionMatch &match : figurePattern.globalMatch(text)) {
        found.append({text.mid(from, match.capturedStart() - from), *toMoney(match.captured())});
        from = match.capturedEnd();
    }
    return found;
}

}

TEST_F(Reports, SayOfRandomBillsWhatTheirCustomersOwe)
{
    std::mt19937 random(5);
    const auto upTo = [&](int most) { return int(random() % unsigned(most + 1)); };
    const auto isOurs = [](const QString &customer) { return customer.contains("佐藤") && !customer.contains("工業"); };
    using enum ListRequest::Layout;
    for (int round = 0; round < 40 && !HasFailure(); ++round) {
        QMap<int, Debt> debts;
        for (int number = 1; number <= 6; ++number) {
            const int rate = std::array{0, 8, 10}[size_t(upTo(2))];
            const Money net = 100'000 * (1 + upTo(80)) * (upTo(3) ? 1 : -1), job = net * (100 + rate) / 100;
            const int before = upTo(2), asked = 1 + upTo(3 - before);
            const Debt debt{.customer = std::array{"株式会社佐藤", "㈱佐藤　御中", "佐藤工業", "伊藤"}[size_t(upTo(3))],
                            .rate = rate,
                            .job = job,
                            .before = job * before / 4,
                            .asked = job * asked / 4,
                            .paid = upTo(1) ? job * upTo(4) / 4 : Money(),
                            .cost = net * 3 / 5 * asked / 4};
            const QString tax = rate ? (upTo(1) ? "外税 税率%1%" : "内税 税率%1%") : "税抜";
            ListedCover cover = coverOf("工事", tax.startsWith("内") ? job : net,
                                        {{Cover::Customer, debt.customer}, {Cover::Tax, rate ? tax.arg(rate) : tax}});
            cover.rawSums.cost = net * 3 / 5;
            cover.agree(
                {.total = job, .before = debt.before, .later = job - debt.before - debt.asked, .paid = debt.paid});
            put(book, number, cover);
            debts[number] = debt;
        }
        for (const ListRequest::Layout layout : {List, Costs, TotalSheet})
            for (const bool isFile : {false, true})
                for (const bool isForOne : {false, true}) {
                    std::set<int> extracted;
                    QList<Debt> wanted;
                    for (const auto &[number, debt] : debts.asKeyValueRange())
                        if (upTo(4)) {
                            extracted.insert(number);
                            if (!isForOne || isOurs(debt.customer))
                                wanted.append(debt);
                        }
                    mostSteps = printer.stopAfter = 1000;
                    print({.last = 6,
                           .criteria = {.customer = isForOne ? "株式会社佐藤" : "", .isLetter = isForOne},
                           .ofExtract = true,
                           .layout = layout,
                           .FileName = isFile ? "a.csv" : ""},
                          extracted);
                    if (wanted.isEmpty())
                        continue;
                    SCOPED_TRACE(printer.lines.join(u'\n').toStdString());

                    const auto expectTrue = [&](const QString &words, const QString &all, Money figure,
                                                QList<Debt> of) {
                        static const QRegularExpression percent("(\\d+)[%％]");
                        if (const auto rate = percent.match(all); rate.hasMatch() && isSaid(all, "税|対象"))
                            of.removeIf([&](const Debt &it) { return it.rate != rate.captured(1).toInt(); });
                        const Meaning &meaning = meaningOf(layout, words);
                        EXPECT_TRUE(std::ranges::any_of(meaning.figures,
                                                        [&](const auto &each) { return sumOf(of, each) == figure; }))
                            << '"' << words.toStdString() << "\" is not " << meaning.what << ": "
                            << generalText(figure).toStdString();
                    };
                    QList<Debt> shown;
                    std::vector<Money> sums(size_t(printer.titles.size()));
                    std::set<Money> asked;
                    for (const QStringList &row : printer.rows) {
                        const auto bill = debts.find(row[0].toInt());
                        const QString words = row.join(u' ').remove(figurePattern);
                        const bool isTotal = bill == debts.end() && words.simplified().remove(u' ').contains("合計");
                        if (bill != debts.end())
                            shown.append(*bill);
                        for (qsizetype column = 0; column < row.size(); ++column)
                            for (const auto &[before, figure] : figuresIn(row[column])) {
                                const QString title = printer.titles[column] + ' ' + before;
                                if (bill != debts.end()) {
                                    sums[size_t(column)] += figure;
                                    expectTrue(title, title, figure, {*bill});
                                    continue;
                                }
                                expectTrue(title + words, title + words, figure, shown);
                                if (isTotal) {
                                    asked.insert(figure);
                                    EXPECT_EQ(figure, sums[size_t(column)]) << "The total is not the sum of its rows.";
                                }
                            }
                        const auto count = QRegularExpression("以上(\\d+)件").match(words);
                        EXPECT_TRUE(!count.hasMatch() || count.captured(1).toInt() == shown.size())
                            << "It counts other rows than it has.";
                    }
                    const Money owed = due(layout, wanted);
                    EXPECT_TRUE(!owed || asked.contains(owed))
                        << "It adds up to something else than " << generalText(owed).toStdString();
                    asked.clear();
                    for (const QString &text : printer.texts)
                        for (const auto &[words, figure] : figuresIn(text)) {
                            expectTrue(words, text, figure, shown);
                            asked.insert(figure);
                        }
                    EXPECT_TRUE(!owed || printer.texts.isEmpty() || asked.contains(owed))
                        << "The letter asks for something else than " << generalText(owed).toStdString();
                }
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
