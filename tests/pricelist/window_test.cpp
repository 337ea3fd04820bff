#include "price_window.h"

#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"
#include "shell/core/build.h"
#include "shell/core/web_window.h"

#include "menus.h"
#include "office.h"
#include "user.h"

#include <QTimer>

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(PriceWindow, FromAnEmptyListToAQuote)
{
    for (const QString &name : files().keys())
        File::remove(path + name);
    clsEstData &sheet = estimate->cEst.estm(0);
    for (int line = 1; line <= 3; ++line) {
        sheet.Name(line, Side::Estimate, "扉");
        sheet.Form(line, Side::Estimate, QString("W%1").arg(line));
        sheet.price(line, Side::Estimate, 1000 * line);
    }
    estimate->selected = {0, 1, 3};
    open();
    keys("Ctrl+I");
    keyin().SelText("建具");
    keys("Return Return F2 Shift+F8 Down Return Return Return Return Return Return Down");
    type(window, "1750");
    keys("Return 9 Escape"); // That takes back the slip, and the next one closes the panel.
    EXPECT_EQ(window.editing(), PriceFrame::Editing::Detail);
    keys("Escape");
    EXPECT_TRUE(window.visible());
    keys("Escape");
    EXPECT_FALSE(window.visible());
    EXPECT_EQ(told, QStringList()); // A list that has grown is kept unasked.
    EXPECT_EQ(stored(2).rows[2][PriceRow::person(0)], "山田");

    window.unload();
    open("建具");
    EXPECT_EQ(shown(1), "|1|扉|>>");
    keys("Return Space Down Space Space");
    EXPECT_EQ(shown(2), "-|2|W2|1,750");
    EXPECT_EQ(status(), "引用数 2");
    click(window.btnUse);
    EXPECT_THAT(prices(estimate->quoted), ElementsAre("扉:1000", "扉:1750"));
    EXPECT_EQ(shown(2), "|2|W2|2,000");
}

TEST_F(PriceWindow, WhatIsTypedOrRegisteredIsInItsFileWhileTheListStaysOpen)
{
    clsEstData &sheet = estimate->cEst.estm(0);
    sheet.Name(1, Side::Estimate, "窓");
    sheet.price(1, Side::Estimate, 500);
    open();
    keys("Return");
    for (const char *way : {"Return Return Return Return Return Return 7 Return Escape", "F2", "Shift+F2"}) {
        const auto before = files();
        sheet.Form(1, Side::Estimate, way);
        keys(way);
        EXPECT_TRUE(files() != before && !window.book().isChanged()) << way;
    }
    keys("F7 Ctrl+I");
    keyin().SelText("内部");
    keys("Return");
    EXPECT_EQ(storedIndex().items[1].name.text(), "内部");
}

TEST_F(PriceWindow, ASheetWithoutAnItemLeadsToTheFirstOneAndNeverToTheScratchItem)
{
    open();
    keys("Down");
    open("外構");
    keys("Return");
    EXPECT_EQ(window.book().list().number, 1);
}

TEST_F(PriceWindow, AnOpenListStaysWhereItWasUntilTheEstimateShowsAnotherSheet)
{
    open("内装");
    keys("F7 Down Return End");
    window.open(std::shared_ptr<Form>(estimate));
    EXPECT_EQ(window.book().list().number, 2);
    EXPECT_EQ(window.book().CurRow(), 1);
    open("外構");
    EXPECT_EQ(window.book().level(), Level::Items);
    keys("Home Return Down");
    open("内装");
    EXPECT_EQ(window.book().CurRow(), 2);
    open("外装");
    EXPECT_EQ(window.book().list().number, 2);
}

TEST_F(PriceWindow, LinesBecomeItemsWithoutPricesOnlyAfterAQuestion)
{
    estimate->cEst.estm(0).Name(1, Side::Estimate, "窓");
    estimate->cEst.estm(0).price(1, Side::Estimate, 500);
    open();
    const int items = window.book().RowCount();
    for (const char *key : {"F2", "Shift+F2"}) {
        replies = {Msg::noPressed};
        keys(key);
        EXPECT_TRUE(told.last().contains("単価は入りません"));
        EXPECT_EQ(window.book().RowCount(), items);
    }
    keys("F2");
    EXPECT_EQ(window.book().RowCount(), items + 1);
}

TEST_F(PriceWindow, EachCellOfARowHasARightOfItsOwn)
{
    open("内装");
    for (int digit = 1; const auto &[denied, kept] : cellRights) {
        deny(denied);
        const PriceRow before = window.book().currentRow();
        keys("Return");
        for (int cell = 0; cell < int(std::size(cellRights)); ++cell) {
            type(window, QString::number(digit));
            keys("Return");
        }
        keys("F7");
        for (const auto &[right, column] : cellRights)
            EXPECT_EQ(window.book().currentRow()[column] == before[column], column == kept) << digit << ' ' << column;
        ++digit;
    }

    told.clear();
    deny(Right::OpenPriceDetail);
    keys("F7 F8 Return F8");
    doubleClick(grid, on(1, 2));
    EXPECT_EQ(told, QStringList(3, "使用者制限の為単価詳細は機能しません"));
    EXPECT_EQ(window.editing(), PriceFrame::Editing::Nothing);
}

TEST_F(PriceWindow, ARegisteredLineBringsItsCostOnlyFromWhoMaySeeIt)
{
    open("内装");
    clsEstData &sheet = estimate->cEst.estm(estimate->selected->sheet);
    sheet.price(1, Side::Cost, 700);
    estimate->selected = {sheet.id, 1, 1};
    for (const auto &[name, cost] : {std::pair<QString, QString>("窓", "700"), {"戸", ""}}) {
        sheet.Name(1, Side::Estimate, name);
        click(window.btnReg);
        EXPECT_EQ(window.book().currentRow()[PriceRow::Name], name);
        EXPECT_EQ(window.book().currentRow()[PriceRow::Cost], cost);
        deny(Right::ShowCosts(DocumentKind::Estimate));
    }
}

TEST_F(PriceWindow, CostsAreShownOnlyToWhoMaySeeThemInEstimates)
{
    write(1, {rowOf({{PriceRow::Name, "床"}, {PriceRow::Cost, "700"}, {PriceRow::price(0), "1200"}})});
    open("内装");
    window.mnuUnit.click();
    EXPECT_EQ(shown(1), "|1|床:||1,200|700");
    deny(Right::ShowCosts(DocumentKind::Estimate));
    open("内装");
    EXPECT_EQ(shown(1), "|1|床:||1,200");

    keys("Return Return Return Return"); // past the box that he does not see
    keyin().SelText("注");
    keys("Up Return Return F7");
    EXPECT_EQ(window.book().currentRow()[PriceRow::Note], "注");
    EXPECT_EQ(window.book().currentRow()[PriceRow::Cost], "700");
}

TEST_F(PriceWindow, LookingAtRowsChangesNoFile)
{
    const auto before = files();
    open();
    EXPECT_EQ(window.caption(), "単価ﾘｽﾄ >" + path);
    keys("Return Return Return Return Return Return Return Down Up Up Escape End");
    EXPECT_EQ(window.mnuDown.caption(), "製品ﾘｽﾄ(&D)");
    keys("F8");
    EXPECT_EQ(window.itemName[1].caption(), "ｽﾎﾟﾝｻｰ:建材店");
    keys("Down F8 F7 F7");
    EXPECT_EQ(window.book().CurRow(), 4);
    keys("F7 Escape");
    EXPECT_FALSE(window.visible());
    EXPECT_EQ(files(), before);
}

TEST_F(PriceWindow, WhatIsStillBeingTypedIsSavedByEveryWayOut)
{
    const std::function<void()> ways[] = {
        [&] { keys("F7 F7"); },           [&] { open("外装"); },
        [&] { click(window.btnReturn); }, [&] { window.unload(CloseBy::ControlMenu); },
        [&] { window.unload(); },         [&] { click(window.btnUse); },
    };
    int price = 5000;
    for (const auto &way : ways) {
        window.Form_Close();
        open("内装");
        keys("Return Return Return Return Return Return");
        type(window, QString::number(++price));
        way();
        EXPECT_EQ(stored(1).rows[1][PriceRow::FirstPrice], QString::number(price));
    }
    EXPECT_THAT(prices(estimate->quoted), ElementsAre("床:5006"));
    EXPECT_EQ(listed(stored(2)), "屋根:瓦");
}

TEST_F(PriceWindow, AHeldEscapeClosesOnlyThePanel)
{
    open("内装");
    keys("Return");
    keyDown(window, "Escape");
    keyDown(window, "Escape", true);
    keyUp(window, "Escape");
    window.mnuLineName.click();
    keyin().SelText("標準");
    keys("Escape");
    EXPECT_TRUE(window.visible());
    EXPECT_EQ(window.editing(), PriceFrame::Editing::Nothing);

    window.mnuLineName.click();
    keys("Down");
    keyin().SelText("A&B");
    keys("Return Escape");
    EXPECT_EQ(window.mnuPriceLine[0].caption(), "1行目");
    EXPECT_EQ(storedIndex().lineNames[1].text(), "A&B");
}

TEST_F(PriceWindow, UndoGoesBackThroughNamesBoxesAndPrices)
{
    open();
    keys("Ctrl+I");
    keyin().SelText("改名");
    keys("Down Ctrl+Z");
    EXPECT_EQ(window.book().index().items.all(), storedIndex().items.all());
    keys("Ctrl+Q Return");
    EXPECT_EQ(window.book().index().items[1].name.text(), "改名");

    keys("Return Return");
    Clipboard::setText("天\t井㎥\r\n");
    window.text.mnuPaste.click();
    keys("Return");
    EXPECT_EQ(window.txtRegUnit[0].text(), "天井ｍ\uE565");
    keys("Ctrl+Z Return Return Return Return Return 9 Return Ctrl+Z Escape");
    EXPECT_EQ(shown(1), "|1|床:合板|1,200");
}

TEST_F(PriceWindow, AFullDiskKeepsTheUserOnHisRows)
{
    members.NetWork = true;
    open("内装");
    window.mnuDel.click();
    {
        const FullDisk full;
        keys("F7 Escape");
        EXPECT_THAT(told, IsEmpty());
        replies = {Msg::noPressed};
        EXPECT_FALSE(window.unload());
    }
    EXPECT_EQ(errors.size(), 3);
    EXPECT_TRUE(window.visible());
    EXPECT_EQ(shown(1), "|1|壁:塗装|800");
    EXPECT_EQ(header(), "LOCK7");
    keys("Escape");
    EXPECT_EQ(stored(1).rows.count(), 3);
    EXPECT_EQ(header(), "PRICE ITEM");
}

TEST_F(PriceWindow, AnIndexThatStaysHeldIsGivenUpAndNotWrittenOver)
{
    members.NetWork = true;
    const auto before = files();
    {
        const File other = File::binary(path + "Price.dt", File::WriteAlone);
        double seconds = 0;
        const QScopedValueRollback<decltype(monotonic)> fast(monotonic, [&] { return seconds += 2; });
        replies = {Msg::noPressed};
        open();
    }
    EXPECT_EQ(told, QStringList(2, "単価リストが開きません。\r 中止しますか"));
    EXPECT_TRUE(window.book().Locked());
    keys("F2 Shift+Escape");
    EXPECT_EQ(files(), before);
}

TEST_F(PriceWindow, WhoComesBackToAListThatHeCouldOnlyReadHasTodaysPricesAndMayWrite)
{
    members.NetWork = true;
    PriceStation writer;
    writer.down(1);
    open("内装");
    writer.book.store(2, rowOf("壁", "塗装", "950"));
    EXPECT_EQ(writer.book.DataPut(), Outcome::Done);
    window.follow(std::shared_ptr<Form>(estimate));
    EXPECT_EQ(shown(2), "|2|壁:塗装|950");
    EXPECT_FALSE(window.mnuIns.enabled());
    EXPECT_EQ(writer.book.close(), Outcome::Done);
    window.follow(std::shared_ptr<Form>(estimate));
    EXPECT_TRUE(window.mnuIns.enabled());
}

TEST_F(PriceWindow, QuotingKeepsTheDayLockUnlessItHidesTheWindow)
{
    members.NetWork = true;
    open("内装");
    keys("F7 Down Return");
    click(window.btnUse);
    EXPECT_EQ(estimate->title, "外装");
    EXPECT_EQ(header(), "LOCK7");
    window.mnuQuoteClose.click();
    click(window.btnUse);
    EXPECT_EQ(header(), "PRICE ITEM");

    window.unload();
    open("内装");
    EXPECT_TRUE(window.mnuQuoteClose.checked());
    keys("Shift+F1");
    EXPECT_EQ(estimate->quoted.size(), 6);
    EXPECT_FALSE(window.visible());
    EXPECT_EQ(header(), "PRICE ITEM");
}

TEST_F(PriceWindow, SelectedRowsAreQuotedUnlessOthersAreMarked)
{
    QList<PriceRow> rows{rowOf("床", "", "10"), rowOf("", "小", "20"), rowOf("扉", ">3")};
    write(1, rows + QList<PriceRow>(40, rowOf("壁", "", "5")));
    open("内装");
    keys("Down Shift+Down");
    click(window.btnUse);
    EXPECT_THAT(prices(estimate->quoted), ElementsAre("床:20", "扉:30000", "扉:55000"));
    window.mnuAllSel.click();
    click(window.btnUse);
    EXPECT_EQ(estimate->quoted.size(), 3 + 44);
    keys("Home Space Down Shift+Down");
    click(window.btnUse);
    EXPECT_EQ(estimate->quoted.size(), 3 + 44 + 1);
}

TEST_F(PriceWindow, OnADayWithoutTheServerTheListSaysOfWhichDayItIsAndTakesNoNewPrices)
{
    folders.DataPath = path;
    folders.NetPath = "N:\\EST\\DATA\\";
    basQuillon::exSave(basQuillon::NameFileName(), "[サーバのない日]", {path, "2026-05-07T09:00:00"});
    const QString day = File::date(path + "pr1.dt").toString("yyyy年M月d日の単価です");
    open("内装");
    window.unload();
    open("内装");
    keys("F2 Shift+F2");
    EXPECT_EQ(told, (QStringList{"データサーバにつながっていないので、" + day} +
                     QStringList(2, "事務所の単価リストはデータサーバにあります。\rつながってから登録してください。")));
}

TEST_F(PriceWindow, TheEstimateIsAskedAtTheMomentOfUse)
{
    estimate->cEst.clearSheets(0);
    open();
    keys("Return");
    estimate->cEst.flags.Locked = true;
    keys("Space");
    estimate->cEst.flags.Locked = false;
    estimate->selected.reset();
    keys("Space");
    click(window.btnUse);
    EXPECT_THAT(told, ElementsAre("見積書が従来型の内訳書の時は名称には移動できません", "見積書が書き込み禁止です",
                                  "内訳明細書より単価ﾘｽﾄを呼び出してください"));
    estimate->selected.emplace();
    click(window.btnUse);
    EXPECT_EQ(estimate->quoted, (QList<QuoteLine>{{.name = "内装", .unit = "式"}}));
}

TEST_F(PriceWindow, TheMouseMarksOpensAndDrags)
{
    open();
    click(grid, on(1, 3));
    EXPECT_TRUE(window.txtPrice.hasFocus());
    doubleClick(window.txtPrice);
    click(grid, on(2, 0));
    EXPECT_EQ(shown(2), ">|2|壁:塗装|800");
    doubleClick(grid, on(3, 0)); // Its first click follows the link.
    EXPECT_EQ(window.editing(), PriceFrame::Editing::Nothing);
    EXPECT_EQ(window.book().marks().count(), 1);

    const auto drag = [&](int row) {
        mouseDown(grid, on(row, 2));
        mouseMove(grid, on(row + 3, 3));
        EXPECT_EQ(window.imgPriceDrag.visible(), !window.DragBuffer().isEmpty());
        mouseUp(grid, on(row + 3, 3));
        EXPECT_FALSE(window.imgPriceDrag.visible());
        return prices(window.DragBuffer());
    };
    keys("F7 Up Shift+Down Shift+Down");
    EXPECT_THAT(drag(3), ElementsAre("壁:800", "扉:", "建材店:"));
    EXPECT_EQ(window.imgPriceDrag.tag(), "3");
    EXPECT_THAT(drag(1), ElementsAre("床:1200"));
    EXPECT_THAT(drag(3), IsEmpty());

    add("社員", "C");
    signIn(1);
    members.PermitTable[Right::QuotePrices] = 1;
    EXPECT_THAT(drag(1), IsEmpty());
    EXPECT_THAT(told, ElementsAre("使用者制限の為単価引用は機能しません"));
}

TEST_F(PriceWindow, WhatItShowsIsQuotedDraggedAndRegisteredAndEachEstimateHasItsOwnChoice)
{
    write(1, {rowOf({{PriceRow::Name, "床"}, {PriceRow::price(0), "1200"}, {PriceRow::price(1), "900"}})});
    const auto other = std::make_shared<StandInEstimate>();
    other->details.EstFile = "MI7";
    other->cEst.cover.entry.priceLine = 3;
    open("内装");
    window.mnuPriceLine[1].click();
    const auto quotes = [&](const char *price) {
        EXPECT_EQ(shown(1), QString("|1|床:|") + price);
        keys("Space");
        click(window.btnUse);
        EXPECT_EQ(estimate->quoted.takeLast().price, QString(price));
    };
    quotes("900");
    EXPECT_EQ(grid.text(0, 3), "2行目");
    mouseDown(grid, on(1, 2));
    mouseMove(grid, on(4, 3));
    mouseUp(grid, on(4, 3));
    EXPECT_THAT(prices(window.DragBuffer()), ElementsAre("床:900"));

    window.follow(std::shared_ptr<Form>(other));
    EXPECT_EQ(shown(1), "|1|床:|");
    window.follow(std::shared_ptr<Form>(estimate));
    open();
    quotes("900");
    estimate->cEst.estm(0).Name(1, Side::Estimate, "窓");
    estimate->cEst.estm(0).price(1, Side::Estimate, 70);
    estimate->selected = {0, 1, 1};
    keys("F2");
    EXPECT_EQ(window.book().list().rows[1][PriceRow::price(1)], "70");

    estimate->cEst.cover.entry.priceLine = 3; // What he sets there later counts again.
    open();
    EXPECT_EQ(window.book().udPos, 2);
    other->unload();
}

TEST_F(PriceWindow, APercentageStaysOne)
{
    write(1, {rowOf({{PriceRow::Name, "足場"}, {PriceRow::price(0), "80%"}, {PriceRow::ListPrice, "80770"}})});
    const std::pair<const char *, const char *> cases[] = {
        {"85%", "85%"}, {"85", "85%"}, {"888", "888"}, {"abc", "80%"}, {"", ""}};
    for (const auto &[typed, stored_] : cases) {
        open("内装");
        keys("Return Return Return Return Return Return"); // to the first price
        ASSERT_EQ(window.txtUnitPrice.text(), "80%");
        window.txtUnitPrice.setText("");
        type(window, typed);
        keys("Return Escape");
        EXPECT_EQ(window.book().list().rows[1][PriceRow::price(0)], stored_) << typed;
        write(1, {rowOf({{PriceRow::Name, "足場"}, {PriceRow::price(0), "80%"}, {PriceRow::ListPrice, "80770"}})});
        window.unload();
        write(1, {rowOf({{PriceRow::Name, "足場"}, {PriceRow::price(0), "80%"}, {PriceRow::ListPrice, "80770"}})});
    }
}

TEST_F(PriceWindow, OneCopiedCellIsAPriceAndTwoAreNone)
{
    const std::pair<const char *, const char *> cases[] = {
        {"100\r\n", "100"}, {"100\r\n200\r\n", "1200"}, {"100\t200", "1200"}, {"1\t200", "1200"}};
    for (const auto &[copied, kept] : cases) {
        write(1, {rowOf({{PriceRow::Name, "足場"}, {PriceRow::price(0), "1200"}})});
        open("内装");
        keys("Return Return Return Return Return Return"); // to the first price
        ASSERT_EQ(window.txtUnitPrice.text(), "1,200");
        Clipboard::setText(copied);
        window.text.mnuPaste.click();
        keys("Return Escape");
        EXPECT_EQ(window.book().list().rows[1][PriceRow::price(0)], kept) << copied;
        window.unload();
    }
}

TEST_F(PriceWindow, AFormulaIsTakenWholeOrTheOldPriceStays)
{
    const PriceRow row = rowOf({{PriceRow::Name, "足場"}, {PriceRow::price(0), "1200"}});
    const std::pair<const char *, const char *> cases[] = {
        {"=1284*0.85", "=1284*0.85"},
        {"1284*0.85", "=1284*0.85"},
        {"=1284*", "1200"},
        {"=SUM(1,2)", "1200"},
        {"-500", "-500"},
    };
    for (const auto &[typed, kept] : cases) {
        write(1, {row});
        open("内装");
        keys("Return Return Return Return Return Return"); // to the first price
        type(window, typed);
        keys("Return Escape");
        EXPECT_EQ(window.book().list().rows[1][PriceRow::price(0)], kept) << typed;
        window.unload();
    }
}

TEST_F(PriceWindow, ARetypedPriceKeepsThePersonAndTheDayThatStandBesideIt)
{
    const PriceRow before = rowOf({{PriceRow::Name, "床"},
                                   {PriceRow::price(0), "1200"},
                                   {PriceRow::person(0), "佐藤"},
                                   {PriceRow::date(0), "2020/01/02"},
                                   {PriceRow::price(1), "900"},
                                   {PriceRow::person(1), "佐藤"},
                                   {PriceRow::date(1), "2020/01/02"}});
    write(1, {before});
    open("内装");
    keys("Return Return Return Return Return Return 7 Return Escape");
    PriceRow expected = before;
    expected.set(PriceRow::price(0), "7");
    EXPECT_EQ(stored(1).rows[1], expected);
}

TEST_F(PriceWindow, ADoubleClickOnAButtonQuotesAndRegistersOnce)
{
    open("内装");
    estimate->selected = {0, 1, 1};
    estimate->cEst.estm(0).Name(1, Side::Estimate, "窓");
    keys("Space Down");
    doubleClick(window.btnUse);
    EXPECT_THAT(prices(estimate->quoted), ElementsAre("床:1200"));
    doubleClick(window.btnReg);
    EXPECT_EQ(listed(window.book().list()), "床:合板 窓: 壁:塗装 扉:>3 建材店:}4");
}

TEST_F(PriceWindow, ATypedContentOpensNoOtherList)
{
    open("内装");
    keys("Return Return");
    keyin().SelText(">2");
    keys("Return Escape");
    EXPECT_EQ(shown(1), "|1|床: >2|1,200");
}

TEST_F(PriceWindow, ItemsThatALockKeptFromBeingSavedAreNotDroppedUnasked)
{
    open();
    window.mnuIns.click();
    ASSERT_EQ(PriceStation().book.lock(), Outcome::Done);
    keys("Escape");
    replies = {Msg::okPressed, Msg::noPressed};
    keys("Escape");
    EXPECT_TRUE(window.visible());
    keys("Escape");
    EXPECT_EQ(told.last(), "単価リストを保存できません。\r変更を破棄して閉じますか");
    EXPECT_FALSE(window.visible());
    EXPECT_EQ(header(), "LOCKED");
}

TEST_F(PriceWindow, WhoDoesNotWriteOverAColleaguesRowsMayLeaveWithoutHisOwn)
{
    open("内装");
    window.mnuDel.click();
    write(1, {rowOf("壁", "塗装", "950")});
    const QByteArray theirs = File::content(path + "pr1.dt");
    for (MenuItem *quoting : {&window.mnuUse, &window.mnuAllUse}) {
        replies = {Msg::noPressed};
        quoting->click();
        EXPECT_TRUE(told.last().contains("引用できません"));
        EXPECT_TRUE(estimate->quoted.isEmpty()) << "The colleague has another price.";
    }
    replies = {Msg::noPressed};
    keys("Escape");
    EXPECT_EQ(told.last(), "他の端末の変更を残します。\r自分の変更を破棄して単価リストを閉じますか");
    EXPECT_FALSE(window.visible());
    EXPECT_EQ(File::content(path + "pr1.dt"), theirs);
}

TEST_F(PriceWindow, WhatCouldNotBeSavedAtALogOutGoesHomeWhenTheListIsNextOpened)
{
    const QDir drive(home.path() + "/drives/c");
    ASSERT_TRUE(drive.mkdir("Office"));
    for (const QString &file : Folder::list(path + "pr*"))
        File::copy(path + file, "C:\\Office\\" + file);
    folders.PricePath = "C:\\Office\\";
    const auto priceOf = [](int row) {
        return PriceList::ofBytes(1, File::content("C:\\Office\\pr1.dt")).rows[row][PriceRow::price(0)];
    };
    const auto typeWithoutTheServer = [&](const QString &price) {
        open("内装");
        ASSERT_TRUE(QDir().rename(drive.filePath("Office"), drive.filePath("Away")));
        keys("Return Return Return Return Return Return");
        type(window, price);
        keys("Return Escape");
        const Unattended loggedOut;
        EXPECT_TRUE(window.unload());
        ASSERT_TRUE(QDir().rename(drive.filePath("Away"), drive.filePath("Office")));
    };
    typeWithoutTheServer("7");
    EXPECT_EQ(priceOf(1), "1200");
    const auto lendTo = [](const PriceHeader &user) {
        File::binary("C:\\Office\\Price.dt", File::Change).put(1, user.bytes());
    };
    lendTo(PriceHeader::dayLock(1, "xy"));
    open("内装");
    window.keepHere();
    window.unload();
    lendTo(PriceHeader::free());
    ASSERT_TRUE(drive.mkpath("Off/ice"));
    folders.PricePath = "C:\\Off\\ice\\";
    open("内装");
    window.unload();
    EXPECT_FALSE(File::exists("C:\\Off\\ice\\pr1.dt"));
    folders.PricePath = "C:\\Office\\";
    told.clear();
    open("内装");
    EXPECT_EQ(shown(1), "|1|床:合板|7");
    EXPECT_EQ(priceOf(1), "7");
    EXPECT_THAT(told, IsEmpty());
    window.unload();

    typeWithoutTheServer("8");
    PriceList theirs = PriceList::ofBytes(1, File::content("C:\\Office\\pr1.dt"));
    theirs.rows.change(2, [](PriceRow &row) { row.set(PriceRow::price(0), "900"); });
    File::replace("C:\\Office\\pr1.dt", theirs.bytes());
    for (const auto &[overwrites, price] : {std::pair(Msg::noPressed, "7"), {Msg::yesPressed, "8"}}) {
        replies = {overwrites, Msg::noPressed};
        open("内装");
        EXPECT_EQ(priceOf(1), price);
        window.unload();
    }
}

TEST_F(PriceWindow, SaysWhoHasTheListOpenAndRegistersWhenHeHasLeft)
{
    members.NetWork = true;
    members.ChergeTable += {{.Number = 27, .Name = "佐藤", .Rank = "A"}, {.Number = 2, .Name = "山田", .Rank = "A"}};
    members.ChergeMax = 2;
    members.ChergeRank = "A";
    members.ChergeNum = 27;
    PriceStation colleague;
    members.ChergeNum = 2;
    open("内装");
    EXPECT_EQ(status(), "現在単価ﾘｽﾄは書込み禁止です　佐藤が開いています");
    estimate->selected = {0, 1, 1};
    estimate->cEst.estm(0).Name(1, Side::Estimate, "窓");
    for (const char *key : {"F2", "Shift+F2"}) {
        keys(key);
        EXPECT_EQ(told.last(), "単価表は書込みできません\r佐藤が開いています");
    }
    ASSERT_EQ(colleague.book.close(), Outcome::Done);
    keys("F2");
    EXPECT_EQ(listed(window.book().list()), "窓: 床:合板 壁:塗装 扉:>3 建材店:}4");

    keys("Escape");
    colleague.book.open(path);
    open("内装");
    ASSERT_EQ(colleague.book.close(), Outcome::Done);
    keys("Return");
    keyin().SelText("門");
    keys("Return Escape");
    EXPECT_EQ(listed(window.book().list()), "門: 床:合板 壁:塗装 扉:>3 建材店:}4");
}

TEST_F(PriceWindow, AHeadingThatIsNamedLikeTheSheetShowsItsItemsAndAllSelectedRowsGoDown)
{
    write({itemOf("防水", 0, 1), itemOf("塗膜", 2), itemOf("内装", 1)});
    write(1, {rowOf("塗装", "A", "1"), rowOf("塗装", "B", "2"), rowOf("塗装", "C", "3")});
    open("防水");
    EXPECT_EQ(window.book().level(), Level::Items);
    keys("End Return Home Shift+Down Shift+Down Shift+F8");
    EXPECT_EQ(window.book().level(), Level::SubList);
    EXPECT_EQ(window.book().RowCount(), 3);
}

TEST_F(PriceWindow, RowsAreInsertedDeletedAndRevivedAsSelected)
{
    open("内装");
    keys("Down Shift+Up");
    window.mnuDel.click();
    window.mnuIns.click();
    EXPECT_EQ(listed(window.book().list()), ": : 床:合板 壁:塗装 扉:>3 建材店:}4");
    window.mnuAllSel.click();
    window.mnuDel.click();
    EXPECT_EQ(shown(1), "|||");
    window.mnuRev.click();
    EXPECT_FALSE(window.mnuRev.enabled());
    keys("End Up Return");
    EXPECT_EQ(shown(2), "|2|両開き|55,000");
}

TEST_F(PriceWindow, AnItemTakesItsPricesWithItAndBringsThemBack)
{
    open();
    const int items = window.book().RowCount();
    replies = {Msg::noPressed};
    window.mnuDel.click();
    EXPECT_EQ(told.last(), "中にある単価4行も一緒に消えます。削除しますか");
    EXPECT_EQ(window.book().RowCount(), items);
    replies = {Msg::yesPressed};
    window.mnuDel.click();
    EXPECT_EQ(status(), "1行を削除しました。行復活で戻ります");
    keys("F8 F7 Home");
    window.mnuRev.click();
    keys("F8");
    EXPECT_EQ(window.book().RowCount(), 4);
}

TEST_F(PriceWindow, TheTreeFoldsAndTheCursorPassesOverWhatIsFolded)
{
    write({itemOf("a", 0, 1), itemOf("b", 0, 2), itemOf("c", 0, 3), itemOf("d"), itemOf("e", 0, 1), itemOf("f")});
    open();
    window.mnuItemTree.click();
    keys("Down Down");
    grid.setCollapsed(1, true);
    EXPECT_EQ(window.book().CurRow(), 1);
    keys("Down");
    EXPECT_EQ(window.book().CurRow(), 5);
    grid.setCollapsed(1, false);
    keys("Up");
    EXPECT_EQ(window.book().CurRow(), 2);
    grid.setCollapsed(1, true);
    keys("Shift+Down");
    replies = {Msg::noPressed};
    window.mnuDel.click();
    EXPECT_EQ(told.last(), "閉じた見出しの中の3件も選択されています。5件すべてを削除しますか");
    EXPECT_EQ(window.book().RowCount(), 6);
    keys("End Ctrl+D Ctrl+D");
    EXPECT_EQ(shown(6), "||-1|f");

    const int rows = window.book().RowCount();
    keys("Home");
    grid.setCollapsed(1, true);
    keys("Shift+Down");
    window.mnuIns.click();
    EXPECT_EQ(window.book().RowCount(), rows + 2);
    window.mnuDel.click(); // The new ones are selected.
    EXPECT_EQ(window.book().RowCount(), rows);
}

TEST_F(PriceWindow, AHeadingIsRaisedWithAllBelowItAndWhatStaysAsItIsIsTold)
{
    write({itemOf("土工", 0, 1), itemOf("外装", 2), itemOf("仮設", 0, 2), itemOf("内装", 1), itemOf("建具", 0, 1)});
    open();
    window.mnuItemTree.click();
    grid.setCollapsed(1, true);
    const auto raise = [&] {
        const YesMan typist([&](const Form &form) { return &form == &window || &form == estimate.get(); }, "110");
        window.mnuRaise.click();
    };
    raise();
    EXPECT_TRUE(told.value(0).startsWith("4項目の中のすべての単価を110％")) << told.value(0).toStdString();
    EXPECT_EQ(stored(2).rows[1][PriceRow::FirstPrice], "9900");
    EXPECT_EQ(stored(3).rows[1][PriceRow::FirstPrice], "33000");
    keys("End");
    raise();
    EXPECT_EQ(told.last(), "1項目の中のすべての単価には、率で変わる単価がありません");
}

TEST_F(PriceWindow, MovesOnlyToAWholeCopy)
{
    members.NetWork = true;
    QString chosen = "c:/est/../EST";
    const QScopedValueRollback<decltype(basBrisk::PickFolder)> picker(basBrisk::PickFolder,
                                                                      [&](auto &&...) { return chosen; });
    open();
    window.mnuPriceCopy.click();
    EXPECT_THAT(told, IsEmpty());

    chosen = "C:\\NEW";
    Folder::makeAll(chosen + "\\pr3.dt");
    replies = {Msg::yesPressed, Msg::noPressed};
    window.mnuPath.click();
    EXPECT_EQ(folders.PricePath, path);
    EXPECT_EQ(header(), "LOCK7");

    Folder::remove(chosen + "\\pr3.dt");
    File::rename(path + "pr3.dt", path + "Pr3.del"); // as a kill may leave it
    keys("End Down Ctrl+I");
    keyin().SelText("設備");
    keys("Return Space");
    window.mnuPath.click();
    EXPECT_EQ(folders.PricePath, "C:\\NEW\\");
    EXPECT_EQ(header(), "PRICE ITEM");
    EXPECT_TRUE(File::content("C:\\NEW\\Price.dt").startsWith("LOCK7"));
    EXPECT_EQ(shown(4), "||(4)|設備");
    EXPECT_TRUE(File::exists("C:\\NEW\\pr3.dt"));

    deny(Right::PrintCosts(DocumentKind::Estimate));
    for (MenuItem *item : {&window.mnuPriceCopy, &window.mnuPath}) {
        chosen = "C:\\OWN";
        Folder::makeAll(chosen);
        item->click();
        EXPECT_EQ(told.last(), "使用者制限の為単価表の複写はできません") << "It has all costs.";
        EXPECT_FALSE(File::exists("C:\\OWN\\Price.dt"));
    }
}

TEST_F(PriceWindow, WhoAnswersSecondOpensTheListThatWasSharedFirst)
{
    const QString shared = "C:\\NEW\\";
    Folder::make(shared);
    const QScopedValueRollback<decltype(basBrisk::PickFolder)> picker(basBrisk::PickFolder,
                                                                      [&](auto &&...) { return shared; });
    const QByteArray index = storedIndex().bytes(PriceHeader::free());
    PriceIndex theirs = storedIndex();
    theirs.items = PriceTable(theirs.items.all().first(1));
    int defaults = 0;
    const QScopedValueRollback<decltype(msgBoxReply)> colleague(
        msgBoxReply, [&](const QString &text, int style, const QString &) {
            told += text;
            defaults += style & Msg::SecondDefault;
            if (told.size() == 1)
                File::replace(shared + "Price.dt", theirs.bytes(PriceHeader::free()));
            return Msg::yesPressed;
        });
    open();
    window.mnuPriceCopy.click();
    EXPECT_TRUE(told.value(1).contains(QString("いまの1項目が、%1項目").arg(storedIndex().items.count())));
    EXPECT_TRUE(told.value(2).contains("前の単価表は"));
    EXPECT_EQ(defaults, Msg::SecondDefault);
    EXPECT_EQ(File::content(shared + "Price.dt"), index);

    File::remove(shared + "Price.dt");
    told.clear();
    window.mnuPath.click();
    EXPECT_EQ(folders.PricePath, shared);
    EXPECT_TRUE(told.value(1).contains("先に単価表を作りました"));
    EXPECT_EQ(window.book().RowCount(), 1);
}

TEST_F(PriceWindow, EscapeStopsACopyAndLeavesTheWindowOpen)
{
    Folder::make("C:\\NEW");
    const QScopedValueRollback<decltype(basBrisk::PickFolder)> picker(basBrisk::PickFolder, [&](auto &&...) {
        QTimer::singleShot(0, [&] { keys("Escape"); });
        return "C:\\NEW";
    });
    open();
    window.mnuPriceCopy.click();
    EXPECT_EQ(told.sliced(1), (QStringList{"中止しますか？", "中止しました"}));
    EXPECT_FALSE(File::exists("C:\\NEW\\Price.dt"));
    EXPECT_TRUE(window.visible());
}

TEST_F(PriceWindow, ExchangesRowsAndSuppliersWithADetailWindow)
{
    PriceIndex index = storedIndex();
    index.setSuppliers({{"電材", "DZ", ""}, {"建材店", "KZ", ""}});
    File::replace(path + "Price.dt", index.bytes(PriceHeader::free()));
    const auto details = std::make_shared<StandInDetails>();
    const QScopedValueRollback<basBrisk::Factory> factory(basBrisk::NewSponserForm, [&] { return details; });
    open("内装");
    keys("End Return Return");
    EXPECT_EQ(details->caption(), "単価詳細 (建材店)");
    EXPECT_FALSE(details->shown.nameEnabled || details->shown.supplierEnabled);

    details->shown.texts[PriceRow::ListPrice] = "1,500";
    details->shown.texts[PriceRow::date(0)] = "no date";
    details->dirty = true;
    window.mnuUP.click();
    EXPECT_FALSE(details->visible());
    PriceRow expected = rowOf("巾木", "H60", "400");
    expected.set(PriceRow::ListPrice, "1500");
    expected.set(PriceRow::Supplier, "KZ");
    EXPECT_EQ(stored(4).rows[1], expected);

    const User<StandInDetails> remover([](StandInDetails &shown) {
        shown.shown.USP.removeFirst();
        shown.dirty = true;
        shown.hide();
    });
    window.mnuSponserDel.click();
    EXPECT_TRUE(window.Form_Close());
    EXPECT_EQ(storedIndex().suppliers(), (QList<Supplier>{{"建材店", "KZ", ""}}));
    EXPECT_EQ(listed(stored(1)), "床:合板 壁:塗装 扉:>3 建材店:}4");
}

TEST_F(PriceWindow, TakesRowsFromCostDataBelowTheSuppliers)
{
    const auto costs = std::make_shared<StandInCostData>();
    costs->data = {.stp = QList<CostRecord>(300, {{PriceRow::Name, "砂"}, {PriceRow::FirstPrice, "90"}})};
    const QScopedValueRollback<basBrisk::Factory> factory(basBrisk::NewCostForm, [&] { return costs; });
    open("内装");
    keys("End");
    const User<StandInCostData> chooser([](StandInCostData &shown) { shown.hide(); });
    window.mnuCost.click();
    EXPECT_THAT(told, ElementsAre("行数制限を越えます。制限一杯まで取り込みますか"));
    EXPECT_EQ(shown(5), "|5|砂:|90");
    EXPECT_EQ(window.book().RowCount(), 250);
}

TEST_F(PriceWindow, AReferenceIsLookedForInTheProgramAndDataFolders)
{
    struct Web : Form, basBrisk::WebWindow {
        Web() : Form("frmWeb", "", 1000, 1000) {}
        void setURL(const QString &address) override { addresses += address; }
        QStringList addresses;
    };
    const auto web = std::make_shared<Web>();
    const QScopedValueRollback<basBrisk::Factory> factory(basBrisk::NewWeb, [&] { return web; });
    folders.DataPath = "C:\\DATA\\";
    Folder::make(folders.DataPath);
    File::replace(folders.DataPath + "door.jpg", "");
    QList<PriceRow> rows;
    for (const char *reference : {"door.jpg", "c:\\data\\door.jpg", "http://localhost/a.pdf"})
        rows += rowOf(Cells{{PriceRow::Reference, reference}});
    write(1, rows);
    open("内装");
    for (int row = 1; row <= 4; ++row) {
        window.mnuDataShow.click();
        keys("Down");
    }
    EXPECT_THAT(web->addresses, ElementsAre("C:\\DATA\\door.jpg", "c:\\data\\door.jpg", "http://localhost/a.pdf"));
    EXPECT_THAT(told, ElementsAre("参考用のファイルの登録がありません"));
}
