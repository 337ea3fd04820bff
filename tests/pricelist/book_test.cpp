// What the commands do to the open lists, and what is shown and quoted of them.
#include "price_lists.h"

#include "document/data/clsEstimate.h"
#include "pricelist/prices/cost_data.h"
#include "pricelist/prices/detail_texts.h"
#include "pricelist/prices/item_levels.h"
#include "pricelist/prices/registering.h"
#include "pricelist/prices/row_texts.h"

#include "print.h"

#include <gmock/gmock.h>
#include <QRandomGenerator>

using testing::ElementsAre;
using testing::IsEmpty;
using enum PriceRow::Column;

namespace {

struct PriceBooks : testing::Test, PriceLists {
    std::optional<PriceStation> station;

    PriceBook &opened(const QList<int> &rows = {})
    {
        if (!exists("Price.dt"))
            writeUsual();
        station.emplace();
        for (const int row : rows)
            EXPECT_EQ(station->down(row), Outcome::Done);
        return station->book;
    }
    PriceBook &openedWith(const QList<PriceRow> &rows)
    {
        writeUsual();
        write(1, rows);
        return opened({1});
    }
};

QStringList summary(const QList<QuoteLine> &lines)
{
    QStringList texts;
    for (const QuoteLine &line : lines)
        texts += line.name + ':' + line.specification + ':' + line.price;
    return texts;
}

}

TEST_F(PriceBooks, GroupingTakesTheRunOfOneNameAndDissolvingBringsItBack)
{
    PriceBook &book = openedWith({rowOf("A", "1"), rowOf("B", "2"), rowOf("A", "3"), rowOf("", "4"), rowOf("A", "5"),
                                  rowOf("A", ">3"), rowOf("C", "6")});
    book.SetCurRow(3);
    ASSERT_EQ(book.group(), Outcome::Done);
    EXPECT_EQ(listed(stored(1)), "A:1 B:2 A:>5 A:>3 C:6");
    EXPECT_EQ(listed(stored(5)), "A:3 :4 A:5");

    book.store(4, rowOf("", ">50"));
    ASSERT_EQ(book.dissolve(), Outcome::Done);
    EXPECT_EQ(listed(stored(1)), "A:1 B:2 A:3 A:4 A:5 A: >50 A:>3 C:6");
    EXPECT_EQ(book.CurRow(), 3);
    EXPECT_FALSE(exists("pr5.dt"));
    EXPECT_EQ(book.index().counter, 4);
}

// A row without a name belongs to the name above it.
TEST_F(PriceBooks, ARowKeepsItsNameWhateverComesAndGoesAboveIt)
{
    PriceBook &book = openedWith({rowOf("A", "1"), rowOf("", "2"), rowOf("B", "3"), rowOf("", "4"), rowOf("", "5")});
    book.store(1, rowOf("C", "1"));
    EXPECT_EQ(listed(book.list()), "C:1 :2 B:3 :4 :5") << "Those below go with a name that is changed.";

    ASSERT_EQ(book.LineIns({2, 2}), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "C:1 : : :2 B:3 :4 :5");
    book.store(2, rowOf("D", "6"));
    EXPECT_EQ(listed(book.list()), "C:1 D:6 : C:2 B:3 :4 :5");
    ASSERT_EQ(book.LineDel({5, 2}), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "C:1 D:6 : C:2 B:5");
    book.SetCurRow(2);
    ASSERT_EQ(book.revive(), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "C:1 B:3 :4 D:6 : C:2 B:5");

    ASSERT_EQ(book.LineDel({3, 1}), Outcome::Done);
    book.SetCurRow(2);
    ASSERT_EQ(book.revive(), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "C:1 B:4 B:3 D:6 : C:2 B:5");
    book.store(3, rowOf("", "3"));
    book.SetCurRow(3);
    ASSERT_EQ(book.group(), Outcome::Done);
    EXPECT_EQ(book.linkRow()[Name], "B");
}

TEST_F(PriceBooks, AnEmptyListGoesOnlyWhenItIsLeft)
{
    PriceBook &book = opened({1});
    book.SetCurRow(5);
    ASSERT_EQ(book.makeSupplierRow(), Outcome::Done);
    EXPECT_EQ(stored(1).rows[5][Content], "}5");
    EXPECT_EQ(book.DataPut(), Outcome::Done);
    EXPECT_TRUE(exists("pr5.dt"));
    EXPECT_EQ(book.close(), Outcome::Done);
    EXPECT_EQ(listed(stored(1)), "床:合板 壁:塗装 扉:>3 建材店:}4 :");
    EXPECT_EQ(storedIndex().items[1].list, 1);
    EXPECT_FALSE(exists("pr5.dt"));

    station->down(3);
    EXPECT_EQ(book.DataPut(), Outcome::Done);
    book.store(1, rowOf("新"));
    EXPECT_EQ(book.close(), Outcome::Done);
    EXPECT_EQ(listed(stored(storedIndex().items[3].list)), "新:");
}

TEST_F(PriceBooks, ARowKeepsItsContentUntilItsSupplierHasAProduct)
{
    PriceBook &book = opened({1});
    book.SetCurRow(1);
    ASSERT_EQ(book.makeSupplierRow(), Outcome::Done);
    EXPECT_EQ(book.DataPut(), Outcome::Done);
    ASSERT_EQ(book.goUp(), Outcome::Done);
    EXPECT_EQ(listed(stored(1)), "床:合板 壁:塗装 扉:>3 建材店:}4");

    ASSERT_EQ(book.makeSupplierRow(), Outcome::Done);
    book.store(1, rowOf("巾木"));
    ASSERT_EQ(book.close(), Outcome::Done);
    EXPECT_EQ(listed(stored(1)), "床:}5 壁:塗装 扉:>3 建材店:}4");
    ASSERT_EQ(station->down(1), Outcome::Done);
    ASSERT_EQ(station->down(1), Outcome::Done);
    ASSERT_EQ(book.LineDel({1, 1}), Outcome::Done);
    ASSERT_EQ(book.close(), Outcome::Done);
    EXPECT_EQ(listed(stored(1)), "床: 壁:塗装 扉:>3 建材店:}4");
}

TEST_F(PriceBooks, ADeletedListKeepsItsNumberAndIsTakenBack)
{
    writeUsual();
    write(storedIndex().items.all(), 1);
    PriceBook &book = opened({1});
    ASSERT_EQ(book.LineDel({3, 1}), Outcome::Done);
    EXPECT_TRUE(exists("Pr3.del") && !exists("pr3.dt"));
    EXPECT_EQ(book.revive(), Outcome::SponsorRow);
    book.SetCurRow(1);
    EXPECT_EQ(book.revive(), Outcome::Done);
    EXPECT_TRUE(!exists("Pr3.del") && exists("pr3.dt"));
    EXPECT_EQ(book.revive(), Outcome::Nothing);

    ASSERT_EQ(book.LineDel({1, 1}), Outcome::Done);
    EXPECT_EQ(opened({3}).list().number, 5); // after a kill
    EXPECT_EQ(listed(opened({1, 3}).list()), "扉:片開き :両開き");
}

TEST_F(PriceBooks, DeletedRowsWaitForTheirOwnList)
{
    writeUsual();
    PriceBook &book = opened({1});
    ASSERT_EQ(book.LineDel({1, 1}), Outcome::Done);
    book.SetCurRow(2);
    ASSERT_EQ(book.followLink(), Outcome::Done);
    EXPECT_EQ(book.revive(), Outcome::Nothing);
    ASSERT_EQ(book.goUp(), Outcome::Done);
    EXPECT_EQ(book.deletedCount(), 1);
    EXPECT_EQ(book.revive(), Outcome::Done);
    ASSERT_EQ(book.LineDel({1, 1}), Outcome::Done);
    ASSERT_EQ(book.goUp(), Outcome::Done);
    EXPECT_EQ(book.deletedCount(), 0);
}

TEST_F(PriceBooks, LongListsAreNeitherGrownNorShortened)
{
    PriceBook &book = openedWith(QList<PriceRow>(300, rowOf("A")));
    EXPECT_EQ(book.LineIns({1, 1}), Outcome::Full);
    EXPECT_EQ(book.store(301, rowOf("B")), Outcome::Full);
    EXPECT_EQ(book.store(300, rowOf("B")), Outcome::Done);
    EXPECT_EQ(book.close(), Outcome::Done);
    EXPECT_EQ(stored(1).rows.count(), 300);
}

TEST_F(PriceBooks, RebuildingMakesAnItemOfEveryList)
{
    write(3, {rowOf("三")});
    write(1007, {rowOf("七")});
    write({itemOf("旧", 3)});
    PriceBook &book = opened();
    book.udTake();
    ASSERT_EQ(book.rebuild([](int) {}), Outcome::Done);
    EXPECT_EQ(book.index().items.all(), (QList{itemOf("? 三", 3), itemOf("? 七", 1007)}));
    EXPECT_EQ(book.index().counter, 1007);
    EXPECT_TRUE(book.marks().isEmpty() && book.isChanged());
}

TEST_F(PriceBooks, WhatIsShownAsThePriceIsWhatIsQuoted)
{
    // clang-format off
    const struct { Cells cells; const char *shown, *quoted; } cases[] = {
        {{{FirstPrice, "1200"}},                         "1,200",  "1200"},
        {{{FirstPrice, "118.4"}},                        "118",    "118.4"},
        {{{FirstPrice, "80%"}, {ListPrice, "1500"}},     "1,200",  "1200"},
        {{{ListPrice, "1500"}},                          "<1500>", ""},
        {{{ListPrice, "1500"}, {Rate, "10"}},            "150",    "150"},
        {{{FirstPrice, "0"}, {ListPrice, "1500"}, {Rate, "10"}}, "", "0"},
        {{{FirstPrice, "=3*40"}},                        "=3*40",  "=3*40"},
        {{{FirstPrice, "7"}, {Content, ">= 50"}},        "7",      "7"},
        {{{FirstPrice, "7"}, {Content, ">3"}},           "",       ""},
    };
    // clang-format on
    for (const auto &[cells, shown, quoted] : cases) {
        const PriceBook &book = openedWith({rowOf(cells)});
        EXPECT_EQ(udDump(book, 1).price, shown);
        EXPECT_EQ(book.record(1, 0).price, quoted) << shown;
    }
}

TEST_F(PriceBooks, ARowShowsAndQuotesItsFurtherColumns)
{
    const PriceBook &book = openedWith({rowOf({{Name, "管"},
                                               {Content, "VP50"},
                                               {Unit, "m"},
                                               {Cost, "55%"},
                                               {Note, "注"},
                                               {ListPrice, "2000"},
                                               {Model, "型"},
                                               {PriceRow::Supplier, "KZ"},
                                               {Reference, "HTTP://x"},
                                               {Colours, "FF:FFFFFF"}})});
    EXPECT_EQ(book.record(1, 0), (QuoteLine{"管", "VP50", "m", "1100", "注", "", "2000", "[型]<KZ::>"}));
    const RowTexts texts = udDump(book, 1);
    EXPECT_EQ(texts.number + ' ' + texts.name + ' ' + texts.cost, ":1 管:VP50 1,100");
    EXPECT_EQ(std::pair(texts.back, texts.fore), std::pair(rgb(255, 0, 0), White));
}

TEST_F(PriceBooks, AMarkWalksThePriceLinesAndFollowsItsRow)
{
    PriceBook &book = openedWith(
        QList<PriceRow>(31, rowOf({{PriceRow::price(0), "1200"}, {PriceRow::price(1), "80%"}, {ListPrice, "15000"}})));
    book.udPos = 1;
    QStringList seen;
    for (int turn = 0; turn < 4; ++turn) {
        book.udTake();
        seen += udDump(book, 1).mark + book.marks().records().value(0).price;
    }
    EXPECT_THAT(seen, ElementsAre("-12000", "=", ">1200", ""));

    for (int row = 31; row >= 1; --row) {
        book.SetCurRow(row);
        EXPECT_EQ(book.udTake(), row > 1 ? Outcome::Done : Outcome::Full);
    }
    book.store(30, rowOf(Cells{{PriceRow::price(1), "5"}}));
    EXPECT_EQ(book.marks().records()[1].price, "5");
    EXPECT_EQ(book.LineDel({1, 1}), Outcome::Marked);
}

TEST_F(PriceBooks, AllRowsAreQuotedWithVariantsButWithoutProducts)
{
    EXPECT_THAT(summary(*opened({1}).records({1, 2, 3, 4})),
                ElementsAre("床:合板:1200", "壁:塗装:800", "扉:片開き:30000", "扉:両開き:55000"));
    EXPECT_THAT(summary(*opened({1, 4}).records({1})), ElementsAre("巾木:H60:400"));
    PriceBook &book = opened({1});
    ASSERT_EQ(book.LineIns({5, 1}), Outcome::Done);
    EXPECT_THAT(summary(*book.records({5})), ElementsAre("::")) << "It is no article of the supplier above.";
}

TEST_F(PriceBooks, LinesOfAnEstimateAreRegistered)
{
    clsEstimate document;
    clsEstData &sheet = document.estm(0);
    const QStringList names{"床", "扉", "", "扉", "窓"};
    for (int line = 1; line <= names.size(); ++line) {
        sheet.Name(line, Side::Estimate, names[line - 1]);
        sheet.Form(line, Side::Estimate, QString(">%1").arg(line));
        sheet.Unit(line, Side::Estimate, line == 1 ? "枚" : "〃");
        sheet.price(line, Side::Estimate, 100 * line);
        sheet.price(line, Side::Cost, 60 * line);
    }

    PriceBook &book = opened({2});
    ASSERT_EQ(registerSelected(book, {sheet, 9, 4, "山田"}), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "扉: >4 窓: >5 屋根:瓦");
    EXPECT_EQ(book.list().rows[2], rowOf({{Name, "窓"},
                                          {Content, " >5"},
                                          {Unit, "枚"},
                                          {Cost, "300"},
                                          {FirstPrice, "500"},
                                          {PriceRow::person(0), "山田"},
                                          {PriceRow::date(0), "2026/05/07"}}));

    book.SetCurRow(4);
    ASSERT_EQ(book.group(), Outcome::Done);
    ASSERT_EQ(registerAll(book, {sheet, 2, 2, ""}), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "扉:>2 :>3 扉:>4 :");
    ASSERT_EQ(book.close(), Outcome::Done);
    EXPECT_EQ(stored(2).rows[4][Name], "扉");

    PriceBook &full = openedWith(QList<PriceRow>(249, rowOf("A")));
    EXPECT_EQ(registerSelected(full, {sheet, 1, 2, ""}), Outcome::Full);
    EXPECT_EQ(registerAll(full, {sheet, 1, 1, ""}), Outcome::Full);
    EXPECT_EQ(registerAll(full, {.sheet = sheet, .first = 1, .last = 1, .upToLimit = true}), Outcome::Done);
    EXPECT_EQ(full.RowCount(), 250);
    EXPECT_EQ(registerAll(full, {sheet, 1, 1, ""}), Outcome::Full);
}

TEST_F(PriceBooks, ARowThatIsRegisteredAgainKeepsItsOtherPrices)
{
    clsEstimate document;
    clsEstData &sheet = document.estm(0);
    const QStringList names{"窓", "", "床", "扉"};
    for (int line = 1; line <= names.size(); ++line) {
        sheet.Name(line, Side::Estimate, names[line - 1]);
        if (!names[line - 1].isEmpty())
            sheet.price(line, Side::Estimate, 100 * line);
    }
    const PriceRow floor = rowOf({{Name, "床"}, {Cost, "50"}, {FirstPrice, "90"}, {PriceRow::price(1), "80"}});
    PriceBook &book = openedWith({rowOf("床", "合板", "70"), floor, floor});
    book.udPos = 1;
    book.SetCurRow(2);
    ASSERT_EQ(registerAll(book, {sheet, 1, 1, "山田"}), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "床:合板 窓: 扉: 床: 床:");
    const PriceRow known = book.list().rows[4];
    EXPECT_EQ((QStringList{known[Cost], known[FirstPrice], known[PriceRow::price(1)]}),
              (QStringList{"50", "90", "300"}));
    EXPECT_EQ(book.list().rows[5], floor);

    sheet.price(3, Side::Estimate, 1250);
    sheet.price(4, Side::Estimate, 0);
    QStringList lost;
    ASSERT_EQ(registerAll(book, {.sheet = sheet,
                                 .first = 1,
                                 .last = 1,
                                 .known =
                                     [&](const QStringList &losses) {
                                         lost = losses;
                                         return Registration::Keep;
                                     }}),
              Outcome::Done);
    EXPECT_THAT(lost, ElementsAre("床 　300 → 1,250"));
    EXPECT_EQ(book.list().rows[4], known);

    book.udPos = 2;
    sheet.price(3, Side::Estimate, 90);
    sheet.price(3, Side::Cost, 60);
    ASSERT_EQ(registerSelected(book, {.sheet = sheet,
                                      .first = 3,
                                      .last = 4,
                                      .person = "佐藤",
                                      .known = [](const QStringList &) { return Registration::Keep; }}),
              Outcome::Done);
    EXPECT_EQ(book.list().rows[4][Cost] + ' ' + book.list().rows[4][PriceRow::price(2)], "50 90")
        << "The cost stays. An empty price line takes any price, also that of another one.";

    sheet.Unit(3, Side::Estimate, "㎡");
    PriceBook &sold = openedWith({rowOf({{Name, "床"}, {Unit, "枚"}, {PriceRow::price(1), "80"}})});
    ASSERT_EQ(registerSelected(sold, {sheet, 3, 3, ""}), Outcome::Done);
    EXPECT_EQ(listed(sold.list()), "床: 床:") << "The other prices are for another unit.";
}

TEST_F(PriceBooks, ARowOfASubListIsRegisteredNoSecondTime)
{
    writeUsual();
    clsEstimate document;
    clsEstData &sheet = document.estm(0);
    for (int line = 1; const auto &[name, content] : {std::pair("扉", "両開き"), {"扉", "引戸"}, {"巾木", "H60"}}) {
        sheet.Name(line, Side::Estimate, name);
        sheet.Form(line, Side::Estimate, content);
        sheet.price(line++, Side::Estimate, 60000);
    }
    PriceStation station;
    ASSERT_EQ(station.down(1), Outcome::Done);
    QStringList told;
    ASSERT_EQ(registerSelected(station.book, {.sheet = sheet,
                                              .first = 1,
                                              .last = 3,
                                              .isBelow = [&](const QString &name,
                                                             const QString &where) { told += name + "　" + where; }}),
              Outcome::Done);
    EXPECT_THAT(told,
                ElementsAre("扉 両開き　「扉」の中に 55,000 であります", "巾木 H60　「建材店」の中に 400 であります"));
    EXPECT_EQ(listed(station.book.list()), "扉:引戸 床:合板 壁:塗装 扉:>3 建材店:}4");
    EXPECT_EQ(stored(3).rows[2][FirstPrice], "55000");
}

TEST_F(PriceBooks, WhatWasQuotedAndIsRegisteredAgainChangesNothing)
{
    QList<PriceRow> rows;
    for (const Cells &prices :
         {Cells{{FirstPrice, "1200"}, {Cost, "900"}, {PriceRow::price(1), "75%"}},
          Cells{{FirstPrice, "80%"}, {Cost, "55%"}}, Cells{{Rate, "70"}}, Cells{{FirstPrice, "=3*40"}}, Cells{}}) {
        PriceRow row(PriceRow::usualColumns);
        for (int column = Name; column <= PriceRow::usualColumns; ++column)
            if (column != PriceRow::Supplier && column != PriceRow::SupplierDetail && column != Cost && column != Rate)
                row.set(PriceRow::Column(column), QString("%1の%2").arg(rows.size()).arg(column));
        row.set(ListPrice, "1500");
        for (int line = 0; line < priceLines; ++line)
            row.set(PriceRow::price(line), "");
        for (const auto &[column, text] : prices)
            row.set(column, text);
        rows += row;
    }
    PriceBook &book = openedWith(rows);
    clsEstimate document;
    clsEstData &sheet = document.estm(0);
    for (int line = 1; line <= rows.size(); ++line) {
        const QuoteLine quoted = book.record(line, line == 1); // The first row has a second price.
        sheet.Name(line, Side::Estimate, quoted.name);
        sheet.Form(line, Side::Estimate, quoted.specification);
        sheet.Unit(line, Side::Estimate, quoted.unit);
        sheet.Name(line, Side::Cost, quoted.costName);
        sheet.price(line, Side::Estimate, quoted.price);
        sheet.price(line, Side::Cost, quoted.costPrice);
    }
    QStringList lost;
    const auto note = [&](const QStringList &losses) { return lost = losses, Registration::Replace; };
    ASSERT_EQ(registerAll(book, {.sheet = sheet, .first = 1, .last = 1, .known = note}), Outcome::Done);
    EXPECT_THAT(lost, IsEmpty());
    ASSERT_EQ(book.RowCount(), rows.size()) << "A quoted line isn't recognised any more.";
    for (int line = 1; line <= rows.size(); ++line)
        EXPECT_EQ(book.list().rows[line].bytes(), rows[line - 1].bytes());
}

TEST_F(PriceBooks, AnArticleThatStandsInTheEstimateAgainAtTheSamePriceIsOneRow)
{
    clsEstimate document;
    clsEstData &sheet = document.estm(0);
    const std::pair<const char *, int> lines[] = {{"床", 10}, {"壁", 10}, {"床", 10}, {"床", 12}, {"扉", 30},
                                                  {"", 40},   {"壁", 10}, {"扉", 30}, {"", 50}};
    for (int line = 1; const auto &[name, price] : lines) {
        sheet.Name(line, Side::Estimate, name);
        sheet.Form(line, Side::Estimate, QString(*name ? "" : "小%1").arg(price));
        sheet.price(line++, Side::Estimate, price);
    }
    PriceBook &book = opened({3});
    ASSERT_EQ(registerAll(book, {sheet, 1, 1, ""}), Outcome::Done);
    EXPECT_EQ(listed(book.list()), "床: 壁: 床: 扉: :小40 :小50");
}

// Beside the list stands what each row is called and costs.
TEST_F(PriceBooks, RegisteringChangesNoOtherArticle)
{
    QRandomGenerator random(5);
    const auto pick = [&](const QStringList &of) { return of[random.bounded(of.size())]; };
    const QStringList names{"", "扉", "門扉", "窓"}, contents{"", "片開き", "W900"}, units{"", "枚", "ヶ所"};
    const auto known = [](const PriceList &list, int row) {
        return QStringList{list.nameOf(row), list.rows[row][Content], list.rows[row][Unit], list.rows[row][FirstPrice]};
    };
    writeUsual();
    const QByteArray index = File::content(path + "Price.dt"), links = File::content(path + "pr1.dt");
    for (int turn = 0; turn < 150; ++turn) {
        File::replace(path + "Price.dt", index);
        File::replace(path + "pr1.dt", links);
        const QList<QList<int>> places{{2}, {1, 3}, {1, 4}};
        const QList<int> place = places[random.bounded(places.size())];
        QList<PriceRow> rows;
        for (int row = 0; row < 1 + random.bounded(7); ++row)
            rows += rowOf({{Name, pick(row ? names : names.mid(1))},
                           {Content, pick(contents)},
                           {Unit, pick(units)},
                           {FirstPrice, QString::number(100 + row)}});
        write(place == places[0] ? 2 : place.last(), rows);
        PriceBook &book = opened(place);
        const PriceList before = book.list();

        clsEstimate document;
        clsEstData &sheet = document.estm(0);
        const int last = 1 + random.bounded(4);
        QList<QStringList> lines;
        for (int line = 1; line <= last; ++line) {
            const QString name = pick(line > 1 ? names : names.mid(1));
            lines +=
                {name.isEmpty() ? lines.last()[0] : name, pick(contents), pick(units), QString::number(200 + line)};
            sheet.Name(line, Side::Estimate, name);
            sheet.Form(line, Side::Estimate, lines.last()[1]);
            sheet.Unit(line, Side::Estimate, lines.last()[2]);
            sheet.price(line, Side::Estimate, lines.last()[3]);
        }
        const int at = 1 + random.bounded(book.RowCount() + 1);
        book.SetCurRow(at);
        ASSERT_EQ(registerSelected(book, {sheet, 1, last, "山田"}), Outcome::Done);
        const int added = book.RowCount() - before.rows.count();
        for (int row = 1; row <= before.rows.count(); ++row) {
            const QStringList was = known(before, row), is = known(book.list(), row < at ? row : row + added);
            const bool isMeant = std::ranges::any_of(lines, [&](const QStringList &line) {
                return line[0] == was[0] && line[1] == was[1] && line[3] == is[3] &&
                       (line[2] == was[2] || line[2].isEmpty() || was[2].isEmpty());
            });
            EXPECT_TRUE(is == was || (isMeant && is[0] == was[0] && is[1] == was[1]))
                << turn << ": " << qPrintable(was.join(' ') + " became " + is.join(' '));
        }
        for (int row = at; row < at + added && place != places[1]; ++row) // All variants are called like their link.
            EXPECT_TRUE(
                std::ranges::any_of(lines, [&](const QStringList &line) { return line == known(book.list(), row); }))
                << turn << ": " << qPrintable(known(book.list(), row).join(' '));
    }
}

TEST_F(PriceBooks, ARaiseTakesAllPricesOfAllListsOrNone)
{
    writeUsual();
    write(2, {rowOf({{Name, "瓦"},
                     {Cost, "1000"},
                     {FirstPrice, "93698"},
                     {PriceRow::price(1), "12.5"},
                     {PriceRow::price(2), "4"}}),
              rowOf({{Name, "樋"},
                     {FirstPrice, "80%"},
                     {PriceRow::price(1), "0.35"},
                     {PriceRow::price(2), "=1200*0.85"},
                     {ListPrice, "1500"}}),
              rowOf({{Name, "諸経費"}, {Unit, "%"}, {FirstPrice, "10"}}),
              rowOf({{Name, "役物"}, {Content, "角"}, {FirstPrice, "=RL(-1,4)*2"}, {PriceRow::price(1), "500"}})});
    PriceStation station;
    PriceBook &book = station.book;
    ChangeAccount account;
    const auto raise = [&](RowRange rows, const PriceBook::Raise &change) {
        return book.raise(*book.listsOf(rows), rows, change, account);
    };
    EXPECT_EQ(raise({3, 1}, {104, false}), Outcome::Nothing);
    ASSERT_EQ(raise({1, 3}, {104, false}), Outcome::Done);
    const PriceList roof = stored(2);
    EXPECT_EQ((QStringList{roof.rows[1][Cost], roof.rows[1][FirstPrice], roof.rows[1][PriceRow::price(1)],
                           roof.rows[1][PriceRow::price(2)], roof.rows[1][PriceRow::date(2)]}),
              (QStringList{"1000", "97446", "13", "4.16", "2026/05/07"}));
    EXPECT_EQ((QStringList{roof.rows[2][FirstPrice], roof.rows[2][PriceRow::price(1)], roof.rows[2][PriceRow::price(2)],
                           roof.rows[2][ListPrice]}),
              (QStringList{"80%", "0.364", "1061", "1560"}));
    EXPECT_EQ(roof.rows[3][FirstPrice] + roof.rows[4][FirstPrice], "10=RL(-1,4)*2");
    EXPECT_EQ(account.lines, 7);
    EXPECT_EQ(account.left(),
              "次の2行には、そのままの数字があります。\r　諸経費　10（％の率）\r　役物 角　=RL(-1,4)*2");
    EXPECT_EQ(stored(1).rows[1][FirstPrice], "1248");
    EXPECT_EQ(stored(3).rows[1][FirstPrice], "31200") << "variants, too";

    // Another station writes while the user thinks, and he lets that stand.
    for (const RowRange rows : {RowRange{1, 2}, {1, 1}}) {
        const QList<PriceList> seen = *book.listsOf(rows);
        const auto before = files();
        write(2, {rowOf("瓦", "", QString::number(rows.count))});
        EXPECT_EQ(book.raise(seen, rows, {200, true}, account), Outcome::Failed);
        EXPECT_EQ(stored(2).rows[1][FirstPrice], QString::number(rows.count));
        EXPECT_EQ(files().value("pr1.dt"), before.value("pr1.dt"));
        station.down(2);
    }
}

TEST_F(PriceBooks, APowerCutLeavesTheItemsThatWereLeft)
{
    PriceStation station;
    for (const char *name : {"給水", "排水"}) {
        ASSERT_EQ(station.down(station.book.RowCount() + 1), Outcome::Done);
        station.book.store(1, rowOf(name, "", "100"));
        station.book.nameParent(name);
        ASSERT_EQ(station.book.goUp(), Outcome::Done);
    }
    const PriceIndex index = storedIndex();
    ASSERT_EQ(index.items.count(), 2);
    EXPECT_EQ(stored(index.items[2].list).rows[1][Name], "排水");
}

TEST_F(PriceBooks, CostDataGoesOnlyToRowsWithItsCode)
{
    PriceBook &book = openedWith({rowOf("無"), rowOf({{CostCode, "K1"}, {FirstPrice, "5"}})});
    updateByCode(book, {.prices = {{"K1", "70"}, {"", "9"}}, .line = 2});
    updateByCode(book, {.stp = {{{CostCode, "K1"}, {Unit, "m"}, {FirstPrice, ""}, {PriceRow::price(1), "60"}}}});
    EXPECT_EQ(
        book.list().rows.all(),
        (QList{rowOf("無"),
               rowOf({{CostCode, "K1"}, {FirstPrice, "5"}, {PriceRow::price(1), "60"}, {PriceRow::price(2), "70"}})}));
}

TEST(DetailTexts, OnlyWhatWasChangedIsStored)
{
    const PriceRow row = rowOf(
        {{Cost, "12.5"}, {PriceRow::price(1), "80%"}, {PriceRow::date(0), "0:00:00 "}, {PriceRow::date(1), "98/5/3"}});
    DetailTexts texts;
    for (int column = Name; column < CostCode; ++column)
        texts[PriceRow::Column(column)] = shownText(row, PriceRow::Column(column));
    EXPECT_EQ(texts.values().join('|'), "|||12.5|||||80%||1998/05/03|||");
    EXPECT_EQ(withChanges(row, texts), row);

    texts[FirstPrice] = " \\1,200";
    texts[Cost] = "";
    EXPECT_EQ(withChanges(row, texts)[FirstPrice] + ' ' + withChanges(row, texts)[Cost], "1200 ");
}

TEST(ItemTree, NumbersAndLevels)
{
    QList<PriceItem> items;
    for (const int level : {-1, 2, 1, 1, 2, -1, -1, 2, 1, 2, -1, 9})
        items += itemOf("", 0, level);
    EXPECT_EQ(ItemNumberTexts(items).join(' '), "(1) -1 1 2 -1 (1) (2) -2 3 -1 (1) --------1");

    const PriceTable table(items);
    const std::tuple<int, LevelStep, int> cases[] = {
        {1, LevelStep::Down, 1},  {6, LevelStep::Down, 1}, {8, LevelStep::Down, 3}, {5, LevelStep::Down, 2},
        {12, LevelStep::Down, 9}, {6, LevelStep::Up, 1},   {5, LevelStep::Up, 1},   {5, LevelStep::Clear, -1},
    };
    for (const auto &[row, step, level] : cases)
        EXPECT_EQ(steppedLevel(table, row, step), level) << row;
}
