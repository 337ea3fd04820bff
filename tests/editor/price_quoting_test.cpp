// Lines that come from the price list, quoted or dropped.
#include "desk.h"

#include "document/peers/price_list_window.h"
#include "document/view/rows.h"
#include "editor/exchange/clipboard_lines.h"
#include "platform/system/system.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct StandInPrices : Form, PriceListWindow {
    StandInPrices() : Form("frmPriceList", "", 1000, 1000) {}

    Image imgPriceDrag{this, "imgPriceDrag"};
    Image other{this, "other"};
    bool isCalled = false;
    QList<QuoteLine> dragged;

    void open(const Ref<Form> &) override { isCalled = true; }
    void follow(const Ref<Form> &) override {}
    bool serves(const Form &) const override { return false; }
    QList<QuoteLine> DragBuffer() const override { return dragged; }
    QString DragItem() const override { return "塗装"; }
    bool Form_Close() override { return true; }
};

struct Quoting : Desk {
    const std::shared_ptr<StandInPrices> prices = std::make_shared<StandInPrices>();
    const QScopedValueRollback<std::shared_ptr<Form>> priceForm{basBrisk::PriceForm, prices};
    const QList<QuoteLine> entries{
        {"管 ", "VP50 ", " m ", "700", "注", "=600*2", "12000", "[型]"},
        {.name = "運搬", .unit = "式", .price = "5000", .listPrice = "0"},
    };

    Quoting()
    {
        create();
        window->menus.mnuItem.click();
        window->editors.drop();
        fill(sheet(), 1, "床", 2, 100);
        fill(sheet(), 2, "壁", 3, 100);
        sheet().Unit(2, Side::Estimate, "〃");
        window->panels.sheetChanged(0);
    }
    ~Quoting() override { prices->unload(); }

    QString lines() const
    {
        QStringList texts;
        for (int line = 1; line <= sheet().numEnd(); ++line)
            texts += sheet().Name(line, Side::Estimate) + ':' + sheet().fUnit(line, Side::Estimate);
        return texts.join(' ');
    }
    void drop(Control &source, int line) const { drop({&source}, line); }
    void drop(const Drop &dropped, int line) const
    {
        Grid &grid = window->panels.grid();
        grid.setRow(rowOf(line));
        mouseMove(grid, {grid.cellLeft() + 30, grid.cellTop() + 30, 0});
        grid.setRow(1);
        grid.on.drop.raise(grid, dropped);
    }
};

}

TEST_F(Quoting, LinesComeInAtTheCursorWithAllTheirCells)
{
    window->panels.select(2, 2);
    window->PriceQuote(entries, "配管");
    EXPECT_EQ(lines(), "床:個 管:m 運搬:式 壁:個");
    EXPECT_EQ(window->selection()->first, 4);
    EXPECT_EQ(document().Total(Side::Estimate), Money(5500));

    const SheetLine &pipe = sheet().line(2);
    EXPECT_EQ((QStringList{pipe.side.estimate.form, pipe.side.estimate.price.text(), pipe.side.estimate.note}),
              (QStringList{"VP50", "=600*2", "\\12,000"}));
    EXPECT_EQ((QStringList{pipe.side.cost.name, pipe.side.cost.form, sheet().Unit(2, Side::Cost),
                           pipe.side.cost.price.text()}),
              (QStringList{"注", "[型]", "〃", "700"}));
    EXPECT_EQ(sheet().Note(3, Side::Estimate), "");
    EXPECT_EQ(sheet().peace(3, Side::Cost), Value(1));
    EXPECT_EQ(window->pctStatus.lasting, "");
    window->PriceQuote({entries[1], {.name = "戸当り", .unit = "個", .price = "0"}}, "");
    EXPECT_EQ(window->pctStatus.lasting, "引用した行のうち、1行には単価がありません");
    EXPECT_EQ(reopen().cEst.Total(Side::Estimate), Money(10500));
}

TEST_F(Quoting, ANameFromTheRowAboveIsNotRepeatedBehindIt)
{
    window->panels.select(2, 2);
    const auto variant = [](const char *unit) { return QuoteLine{.name = "扉", .unit = unit, .isNamedAbove = true}; };
    window->PriceQuote({variant("a"), {.name = "扉", .unit = "b"}, variant("c"), entries[0], variant("d")}, "");
    EXPECT_EQ(lines(), "床:個 扉:a 扉:b :c 管:m 扉:d 壁:個");
}

TEST_F(Quoting, TheNoteOfThePriceListIsNoEnglishName)
{
    document().flags.mEnglish = true;
    window->panels.select(2, 2);
    window->PriceQuote(entries, "配管");
    EXPECT_EQ(sheet().Name(2, Side::Cost), "[注]");
}

TEST_F(Quoting, ALumpSumCountsAlsoWhereItHasAnotherName)
{
    ASSERT_TRUE(document().takeWords({"一式", "同上"}));
    window->panels.select(2, 2);
    window->PriceQuote(entries, "配管");
    EXPECT_EQ(lines(), "床:個 管:m 運搬:一式 壁:個");
    EXPECT_EQ(document().Total(Side::Estimate), Money(5500));
}

TEST_F(Quoting, TheSheetFollowsWhatIsQuotedWhileTheListStandsInFront)
{
    prices->show();
    for (int round = 0; round < 20; ++round) {
        window->panels.select(2, 2);
        window->PriceQuote(QList<QuoteLine>(3, entries[0]), "配管");
        const Grid &grid = window->panels.grid();
        ASSERT_TRUE(grid.isVisible(rowOf(2), 1) && grid.isVisible(grid.row(), 1)) << round;
    }
    window->panels.select(sheet().numEnd(), sheet().numEnd());
    window->PriceQuote(entries, "配管");
    EXPECT_TRUE(window->panels.grid().isVisible(rowOf(sheet().numEnd()), 1));
}

TEST_F(Quoting, AnUntitledSheetIsNamedAfterTheItem)
{
    fill(sheet(), 3, "", 1, 0);
    const int below = document().ItemPush(0, 3);
    window->panels.show(1, below);
    window->panels.makeCurrent(1);
    document().cover.entry.priceLine = 3;
    window->menus.mnuPrice.click();
    EXPECT_TRUE(prices->isCalled);

    window->PriceQuote(entries, "配管");
    window->PriceQuote(entries, "other");
    EXPECT_EQ(document().estm(0).Name(3, Side::Estimate), "配管");

    document().estm(0).Name(2, Side::Estimate, "");
    window->panels.show(1, document().ItemPush(0, 2));
    prices->dragged = entries;
    drop(prices->imgPriceDrag, 1);
    EXPECT_EQ(document().estm(0).Name(2, Side::Estimate), "塗装");
    EXPECT_EQ(document().estm(0).LTotal(3, Side::Estimate), Money(10000));
}

TEST_F(Quoting, AFullSheetTakesWhatFits)
{
    window->closeUnsaved();
    DocumentToOpen old = entry(2);
    old.Append = true;
    old.ex = 0;
    open(old).menus.mnuItem.click();
    window->PriceQuote(QList<QuoteLine>(60, entries[1]), "");
    EXPECT_THAT(told, ElementsAre("従来型の内訳書では50行までしか入力できません"));
    EXPECT_EQ(sheet().numEnd(), 50);
}

TEST_F(Quoting, DroppedLinesComeInAboveTheLineUnderThePointer)
{
    prices->dragged = entries;
    drop(prices->other, 2);
    drop(prices->imgPriceDrag, 2);
    drop(prices->imgPriceDrag, 8);
    EXPECT_EQ(lines(), "床:個 管:m 運搬:式 壁:個 管:m 運搬:式");
    EXPECT_THAT(told, IsEmpty());
}

TEST_F(Quoting, RowsOfAnotherProgramArriveAsIfPasted)
{
    Clipboard::setText("x\t", ClipboardLines::keep(*LineBlock::take(document(), 0, 1, 1))); // That is another matter.
    drop({nullptr, 0, 0, "足場\t\tm\t2\t300\t600\r\n養生\t\tm\t1\t50\t50\r\n", {}}, 2);
    drop({nullptr, 0, 0, "a word", {}}, 2);
    EXPECT_EQ(lines(), "床:個 足場:m 養生:m 壁:個");
}

TEST_F(Quoting, NothingComesIntoAPartHeadOrAProtectedDocument)
{
    prices->dragged = entries;
    document().flags.Locked = true;
    window->PriceQuote(entries, "");
    drop(prices->imgPriceDrag, 1);
    EXPECT_EQ(std::exchange(told, {}), QStringList(2, "この見積書は書込み禁止です"));

    document().flags.Locked = false;
    sheet().hBui(PartMark::Head);
    window->menus.mnuPrice.click();
    window->PriceQuote(entries, "");
    drop(prices->imgPriceDrag, 1);
    EXPECT_EQ(told, QStringList(3, "部位別筆頭では単価リストは呼び出せません"));
    EXPECT_EQ(sheet().numEnd(), 2);
}
