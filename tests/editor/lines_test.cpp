#include "client_table.h"
#include "estimator.h"

#include "editor/exchange/line_store.h"
#include "shell/dialogs/frmInput.h"
#include "shell/session/sign_in.h"

#include <gmock/gmock.h>
#include <random>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using enum Side;

namespace {

struct Lines : Estimator {
    QString names(int id = 0) const
    {
        QStringList all;
        for (int line = 1; line <= document().estm(id).numEnd(); ++line)
            all += document().estm(id).Name(line, Estimate);
        return all.join(u' ').trimmed();
    }

    // Each line's name tells its amount in hundreds; the second has a sheet.
    void fourLines() const
    {
        paste("1//個/1/100|2//式|3//本/3/100|4//〃/4/100|");
        goTo(rowOf(2), Name);
        keys("Ctrl+D");
        paste("below//個/2/100|");
        menus().mnuItem.click();
        ASSERT_EQ(total(), 1000);
    }

    void expectConsistent() const { EXPECT_EQ(document().Account(), Recalculation::Consistent); }
};

}

TEST_F(Lines, WhatIsPastedIntoAnOldBreakdownBecomesALumpSum)
{
    beginOldStyle();
    paste("梁//本/2/500|");
    goTo(rowOf(1), Name);
    paste("柱//本/2/500|経費//％/10/1000|運搬///3/700|");
    EXPECT_EQ(total(), 4200);
    for (int line = 1; line <= 4; ++line)
        EXPECT_EQ(sheet().Unit(line, Estimate), line == 1 ? "式" : "〃");
    EXPECT_EQ(sheet().peace(1, Side::Estimate), Value(Money(1)));
    reopen();
    expectConsistent();
    EXPECT_EQ(total(), 4200);
}

TEST_F(Lines, AreDeletedStoredRevivedAndPutIntoAnotherWindow)
{
    fourLines();
    goTo(rowOf(3), Name);
    keys("Shift+Up Shift+Up Ctrl+Y");
    EXPECT_EQ(names(), "1 4");
    EXPECT_EQ(sheet().Unit(2, Estimate), "本");
    EXPECT_FALSE(window->mdiDetail[1].visible());

    goTo(rowOf(1), Name);
    menus().mnuStore.click();
    keys("Ctrl+R");
    EXPECT_EQ(names(), "2 3 4");
    EXPECT_EQ(names(sheet().son(1)), "below");
    EXPECT_EQ(document().tree.count(), 2);
    EXPECT_EQ(total(), 900);
    expectConsistent();

    create(2).menus.mnuItem.click();
    menus().mnuDump.click();
    EXPECT_EQ(total(), 100);
    EXPECT_EQ(place(), (GridPlace{1, Name}));
    EXPECT_EQ(told, QStringList());
}

TEST_F(Lines, AreInsertedAboveTheSelectionAndComeBackOnlyWhereTheyWere)
{
    fourLines();
    goTo(rowOf(4), Price);
    keys("Shift+Up Shift+Up Ctrl+I");
    EXPECT_EQ(names(), "1 2   3 4");
    EXPECT_EQ(place(), (GridPlace{rowOf(3), Name}));

    keys("Ctrl+Y Up Ctrl+D Ctrl+R");
    EXPECT_THAT(told, ElementsAre("行削除した明細書と違うため行復活はできません"));
}

TEST_F(Lines, ComeBackAboveTheCursorAndWhoeverMovedItIsTold)
{
    paste("a//個/2/50|b//個/2/100|小計|c//個/2/200|");
    goTo(rowOf(3), Name);
    menus().mnuMidleSet[1].click();
    for (const int deleted : {1, 2, 3, 4}) {
        goTo(rowOf(deleted), Name);
        keys("Ctrl+Y Ctrl+R");
        EXPECT_EQ(names(), "a b 小計 c");
        EXPECT_EQ(sheet().MidleAmount(3, Side::Estimate), 300);
        EXPECT_THAT(window->lblStatus.caption().toStdString(), Not(HasSubstr("元は")));
    }

    goTo(rowOf(1), Name);
    keys("Ctrl+Y");
    goTo(rowOf(3), Name);
    keys("Ctrl+R");
    EXPECT_EQ(names(), "b 小計 a c");
    EXPECT_EQ(window->lblStatus.caption(), "カーソルの行に戻しました。元は1行目です");
}

TEST_F(Lines, ComeBackToASheetThatTheyHaveLeftEmpty)
{
    paste("a//式/1/|");
    keys("Ctrl+D");
    paste("x//㎡/2/1000|");
    goTo(rowOf(1), Name);
    keys("Ctrl+Y");
    menus().mnuClose.click();
    keys("Ctrl+S");
    goTo(rowOf(1), Name);
    keys("Ctrl+D Ctrl+R");
    EXPECT_EQ(total(), 2000);
}

TEST_F(Lines, StayWhenTheStoreCannotBeWrittenOrRead)
{
    fourLines();
    Folder::make(LineStore::path());
    {
        const QScopedValueRollback<decltype(reportError)> ignoring(
            reportError, [](const Error &, const Where &, int) { return Answer::Next; });
        menus().mnuStore.click();
    }
    menus().mnuDump.click();
    EXPECT_EQ(told, QStringList());
    Folder::remove(LineStore::path());

    menus().mnuLineCopy.click();
    File::replace(LineStore::path(), File::content(LineStore::path()).chopped(4));
    menus().mnuDump.click();
    EXPECT_THAT(told, ElementsAre("データに異常があります。 読み取りを中止しました"));
    EXPECT_EQ(names(), "1 2 3 4");
}

TEST_F(Lines, OfAPartHeadTakeTheirFiguresWithThem)
{
    keys("Ctrl+D");
    setFormat([](FormatSettings &settings) { settings.parts = true; });
    paste("A//個/9/9|B/|C/|");
    EXPECT_EQ(sheet().numEnd(), 3);
    const int head = sheet().id;
    for (int part = 1; part <= 3; ++part) {
        goTo(rowOf(part), Name);
        keys("Ctrl+D");
        if (part == 1)
            paste("壁//㎡//100|");
        goTo(1, Quantity);
        keys(QString("'%1' Ctrl+U").arg(part));
    }
    goTo(rowOf(2), Name);
    keys("Ctrl+I 'x' Down Ctrl+Y");
    EXPECT_EQ(total(), 400);
    goTo(rowOf(1), Name);
    keys("Ctrl+R");
    EXPECT_EQ(names(head).left(4), "B A ");

    reopen();
    const clsEstData &parts = document().estm(document().LinePush(0, 1));
    const clsEstData &below = document().estm(document().LinePush(parts.id, 1));
    for (int part = 1; const int quantity : {2, 1, 0, 3})
        EXPECT_EQ(below.Data(1, {DataColumn::Quantity, part++}, Estimate), Value(quantity));
    expectConsistent();
}

TEST_F(Lines, TravelThroughTheClipboardWhateverTheColumnsWidths)
{
    paste("値引/3\"管/本/1200.5/-8000//備考|'=1+2//〃/1/70|");
    sheet().colW(Amount, 3);
    keys("Shift+Down Shift+Down Ctrl+C");
    EXPECT_EQ(Clipboard::text().replace(u'\t', u'/'),
              "値引/3\"管/本/1,200.5 /-8,000/-9,604,000 /備考\r\n'=1+2//本/1 /70/70 /\r\n");
    const Money before = total();
    keys("Ctrl+X");
    EXPECT_EQ(total(), 0);
    keys("Ctrl+V Ctrl+V");
    EXPECT_EQ(total(), before * 2);
}

TEST_F(Lines, ReachASpreadsheetWithoutAFormulaAndComeBackWithIt)
{
    paste("a/b/個/2/100//c|");
    for (const char *formula : {"=1+1", "@SUM(A1)", "-2+A1", "+A1"}) {
        sheet().Name(1, Estimate, formula);
        sheet().Form(1, Estimate, formula);
        sheet().Unit(1, Estimate, formula);
        sheet().Note(1, Estimate, formula);
        goTo(rowOf(1), Name);
        keys("Shift+Down Ctrl+C");
        const QString copied = Clipboard::text();
        EXPECT_GE(copied.count(formula), 3); // A note may be one that is meant.
        EXPECT_EQ(copied.count(QString("'") + formula), copied.count(formula)) << copied.toStdString();
        Clipboard::setText(copied); // as the spreadsheet gives it back
        keys("Ctrl+V");
        EXPECT_EQ(sheet().Form(1, Estimate), formula);
    }
}

TEST_F(Lines, TakePastedTextOnlyInCellsThatCanBeTypedInto)
{
    fourLines();
    Clipboard::setText("55");
    for (const int line : {2, 3}) {
        goTo(rowOf(line), Amount - (line == 3));
        window->cells.box().select(0, 9);
        keys("Ctrl+V Enter");
    }
    EXPECT_EQ(total(), 100 + 200 + 165 + 400);
}

TEST_F(Lines, BecomeSubtotalsThatNoBulkCommandFills)
{
    paste("a//個/2/100|b//個//50|c//個/3|");
    goTo(rowOf(2), Name);
    menus().mnuMidleSet[2].click();
    EXPECT_EQ(names(), "a 中計 b c");
    EXPECT_EQ(shown(rowOf(2), Amount), "200");

    goTo(rowOf(1), Price);
    menus().mnuChCopy.click();
    EXPECT_EQ(sheet().price(2, Estimate), Value(0));
    EXPECT_EQ(total(), 200 + 150);
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 200);

    goTo(rowOf(2), Name);
    menus().mnuMidleSet[0].click();
    EXPECT_EQ(shown(rowOf(2), Amount), "");
}

TEST_F(Lines, BecomeSubtotalsOnlyWhenTheyAreFreeForIt)
{
    const struct {
        const char *line, *before, *after;
    } cases[] = {
        {"内部", "a 内部 b", "a 小計 内部 b"},
        {"/外壁", "a  b", "a 小計  b"},
        {"直接工事費", "a 直接工事費 b", "a 小計 直接工事費 b"},
        {"内装工事 計", "a 内装工事 計 b", "a 内装工事 計 b"},
        {"", "a  b", "a 小計 b"},
    };
    for (const auto &[line, before, after] : cases) {
        menus().mnuAllSelect.click();
        keys("Ctrl+Y");
        paste(QString("a//個/2/100|x|b//個/1/50|"));
        sheet().Name(2, Estimate, QString(line).section(u'/', 0, 0));
        sheet().Form(2, Estimate, QString(line).section(u'/', 1));
        ASSERT_EQ(names(), before);
        goTo(rowOf(2), Name);
        menus().mnuMidleSet[1].click();
        EXPECT_EQ(names(), after);
        EXPECT_EQ(sheet().MidleAmount(2, Estimate), 200) << line;
        EXPECT_EQ(total(), 250) << line;
    }
    keys("Ctrl+End Enter"); // Nothing follows this one.
    sheet().Name(sheet().numEnd(), Estimate, "直接工事費");
    goTo(rowOf(sheet().numEnd()), Name);
    menus().mnuMidleSet[1].click();
    EXPECT_TRUE(names().endsWith("b 直接工事費")) << names().toStdString();
}

TEST_F(Lines, BecomeSubtotalsWhenTheirSumsAreTyped)
{
    paste("解体//式/1/48000|キッチン//式/1/685000|x//式/1|洗面台//式/1/98000|取付//式/1/22000|x//式/1|x//式/1|");
    const auto typeSum = [this](int line, const QString &name, const QString &sum) {
        sheet().Name(line, Estimate, name);
        goTo(rowOf(line), Amount);
        keys("'" + sum + "'");
        window->saveNow(); // It may come at any time.
        keys("Enter");
    };
    typeSum(3, "小　計", "733000");
    typeSum(6, "【計】", "120000");
    typeSum(7, "総合計", "853000");
    EXPECT_EQ(total(), 853000);
    EXPECT_EQ(sheet().MidleAmount(6, Estimate), 120000);
    EXPECT_THAT(window->pctStatus.lasting.toStdString(), HasSubstr("「総合計」を、上の行を合計する小計行にしました"));
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 853000 * 2);
    typeSum(7, "総合計", "853100");
    EXPECT_EQ(total(), 853000 + 853100);
    EXPECT_EQ(window->pctStatus.lasting, "「総合計」は 853,100円ですが、上の行の合計は 853,000円です");
    typeSum(7, "温度計", "853000");
    EXPECT_EQ(total(), 853000 * 2);
    expectConsistent();
}

TEST_F(Lines, ThatHaveNoAmountOnPurposeCostNothingWhenAColumnIsFilled)
{
    paste("a//個/2/100|値引き//式//-5000|別途//〃|b//個/3/|c//個//70|");
    ASSERT_EQ(total(), 200 - 5000);
    goTo(rowOf(4), Price);
    keys("Ctrl+A");
    EXPECT_EQ(window->lblStatus.caption(),
              "1行の空欄に、上の行の値を入れました。合計 -4,800 → -4,500　Ctrl+Z で元に戻ります");
    EXPECT_EQ(total(), 200 - 5000 + 300);
    menus().mnuChCopy.click();
    EXPECT_EQ(window->lblStatus.caption(), "上の行の値を入れる空欄はありません");
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 200 - 5000);

    goTo(rowOf(2), Amount);
    keys("Shift+Down Shift+Down Ctrl+A"); // They are meant.
    EXPECT_EQ(total(), 200 - 5000 - 5000);
}

TEST_F(Lines, InPercentNeitherGiveNorTakeAFigureWhenAColumnIsFilled)
{
    paste("a//個/2/900|諸経費//％/10/|b//個/3/|");
    for (const int col : {Price, Quantity}) {
        sheet().peace(3, Estimate, col == Price ? 3 : 0);
        goTo(rowOf(1), col);
        keys("Shift+Down Shift+Down Shift+Down Ctrl+A");
        EXPECT_EQ(total(), col == Price ? 1800 + 2700 : 1800 + 1800) << col;
    }
}

TEST_F(Lines, AreByUndoWhatTheyWereWhateverTheyHaveBecome)
{
    paste("a//個/2/100|b//個/3/100|");
    goTo(rowOf(1), Price);
    keys("'0' Enter Up Ctrl+D"); // An empty sheet is no step.
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 500);
    EXPECT_FALSE(sheet().hasSheetBelow(1));

    for (const int col : {Price, Quantity}) {
        goTo(rowOf(2), col);
        keys("'0'");
    }
    menus().mnuMidleSet[1].click();
    keys("Ctrl+Z");
    EXPECT_EQ(sheet().MidleTotal(2), 0);
    keys("Ctrl+Z Ctrl+Z");
    EXPECT_EQ(total(), 500);
}

TEST_F(Lines, ThatAreBlankComeAndGoInStepsOfTheirOwn)
{
    paste("a//個/2/100|");
    goTo(rowOf(1), Price);
    keys("'200' Down");
    for (const char *key : {"Ctrl+I", "Ctrl+Y"}) {
        keys(key);
        keys("Ctrl+Z");
        EXPECT_EQ(total(), 400) << key;
    }
}

TEST_F(Lines, StaySelectedInTheirColumnThroughAnAutoSave)
{
    company.RateTable = {Value(Money(50)), Value(QString("0 X"))};
    paste("a//個/2/100|b//個/3/100|");
    goTo(rowOf(1), Price);
    keys("Shift+Down");
    ASSERT_EQ(document().file.autoSave(), Result::Done);
    keys("Ctrl+M");
    EXPECT_EQ(total(), 400);
}

TEST_F(Lines, ThatCameInBulkLeaveTheLastColumnInViewAndTakeRoomInTheFile)
{
    fourLines();
    paste(QString("name/specification/m/2/100|").repeated(100));
    EXPECT_EQ(window->mdiDetail[0].scrollBars(), Bars::Vertical);
    const QString before = window->mdiAmount.caption();
    keys("Ctrl+S");
    EXPECT_NE(window->mdiAmount.caption(), before);
}

TEST_F(Lines, AreRepricedByTheRate)
{
    fourLines();
    goTo(rowOf(3), Price);
    keys("Ctrl+M");
    EXPECT_THAT(told, ElementsAre("掛け率の設定がされていません"));
    setRate([](frmRate &dialog) {
        dialog.txtCherge.setText("80.5");
        dialog.chkRound.setValue(true);
        dialog.txtDegit.setText("1");
        dialog.optDecimalUp.setValue(true);
        dialog.optRoundDown.setValue(true);
        dialog.optPlay[frmRate::Multiply].setValue(true);
        dialog.optAll.setValue(true);
    });
    EXPECT_EQ(total(), 800);
    basQuillon::LoadRates();
    EXPECT_EQ(company.RateTable[0].text() + company.RateTable[1].text(), "80.5   ") << "The rounding served once.";

    keys("Shift+Down Shift+Down");
    menus().mnuChDel.click();
    EXPECT_EQ(total(), 240);
    EXPECT_TRUE(window->panels.hasSelection());
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 800);
    EXPECT_EQ(place(), (GridPlace{rowOf(3), Price}));
}

// Every kind of line meets every command on every column. What comes in pairs takes itself back.
TEST_F(Lines, ChangeNoTotalThatTheCommandDoesNotName)
{
    const auto cells = [this] {
        QStringList all;
        for (int line = 1; line <= sheet().numEnd(); ++line)
            for (const Side side : bothSides)
                for (const auto kind : {DataColumn::Name, DataColumn::Unit, DataColumn::Quantity, DataColumn::Price})
                    if (const QString text = sheet().Data(line, kind, side).text(); text != "0" && text != "〃")
                        all += QString::number(line) + text;
        return all.join(u' ');
    };
    paste("＜北面＞|柱//本/3/1000||＜南面＞|梁//本/2/500||諸経費//％/10/=RL(-1,4)|値引//式/1/-300|項目//式|");
    ASSERT_EQ(sheet().numEnd(), 10); // The last line is empty.
    sheet().MidleTotal(6, 1);
    goTo(rowOf(9), Name);
    keys("Ctrl+D");
    paste("below//個/2/100|");
    menus().mnuItem.click();
    document().Account();
    const Money full = 3000 + 1000 + 400 - 300 + 200;
    ASSERT_EQ(total(), full);
    company.RateTable = {Money(50), "   "};
    const QString before = cells();

    enum Effect { Nothing, KeepsTotal, Changes };
    // clang-format off
    const struct { const char *command, *back; Effect effect; } pairs[] = {
        {"Ctrl+A", "", Nothing},        {"Ctrl+I", "Ctrl+Y", KeepsTotal}, {"Ctrl+Y", "Ctrl+R", Changes},
        {"Ctrl+M", "Ctrl+E", Changes},  {"Ctrl+M", "Ctrl+Z", Changes},
    };
    // clang-format on
    for (const auto &[command, back, effect] : pairs)
        for (int line = 1; line <= sheet().numEnd(); ++line)
            for (const int column : {int(Name), int(Unit), int(Quantity), int(Price)}) {
                if (QString(back) == "Ctrl+Z" && column < Quantity) // Nothing was done there that could be undone.
                    continue;
                SCOPED_TRACE(QString("%1 %2 %3").arg(command).arg(line).arg(column).toStdString());
                const bool isText = sheet().Unit(line, Estimate).isEmpty() && sheet().MidleTotal(line) == 0;
                goTo(rowOf(line), column);
                keys(command);
                if (effect != Changes || (QString(command) == "Ctrl+Y" && isText)) {
                    ASSERT_EQ(total(), full);
                }
                keys(back);
                ASSERT_EQ(total(), full);
                ASSERT_EQ(cells(), before);
            }
}

TEST_F(Lines, StaySelectedForTheNextCommandAndHeadingsStayBlank)
{
    paste("＜北面＞|柱//本/3/1000|梁//本/2||＜南面＞|窓//箇所/1|");
    goTo(rowOf(2), Price);
    keys("Shift+Down Shift+Down Shift+Down Shift+Down Shift+Down Ctrl+A");
    EXPECT_EQ(total(), 6000);
    company.RateTable = {Money(80), "   "};
    goTo(rowOf(2), Price);
    keys("Shift+Down Shift+Down Ctrl+M Ctrl+E");
    EXPECT_EQ(total(), 6000);
    keys("'7' Return");
    EXPECT_EQ(names(), "＜北面＞ 柱 梁  ＜南面＞ 窓");
    EXPECT_EQ(total(), 3021);
}

TEST_F(Lines, OfAnotherEstimateAreMergedWithTheirSheets)
{
    fourLines();
    ASSERT_TRUE(window->unload());
    DocumentToOpen larger = entry(2);
    larger.Append = true;
    larger.ex = 12;
    open(larger).menus.mnuItem.click();
    paste("own//個/5/1|");
    merge();
    merge();
    reopen();
    EXPECT_EQ(names(), "1 2 3 4 1 2 3 4 own");
    EXPECT_EQ(names(document().LinePush(0, 6)), "below");
    EXPECT_EQ(total(), 2005);
    expectConsistent();
}

TEST_F(Lines, KeepTheirFiguresButNoSheetsOnceEscapeHasStoppedAMerge)
{
    fourLines();
    ASSERT_TRUE(window->unload());
    create(2).menus.mnuItem.click();
    struct Impatient : Panels {
        void sheetChanged(int) override { flags->Esc = true; }
        DocumentFlags *flags;
    } impatient;
    impatient.flags = &document().flags;
    document().panels = &impatient;
    merge();
    document().panels = &window->panels;
    EXPECT_EQ(names(), "1 2 3 4");
    EXPECT_FALSE(sheet().hasSheetBelow(2));
    EXPECT_EQ(total(), 1000);
    expectConsistent();

    merge();
    EXPECT_EQ(document().tree.count(), 2);
}

TEST_F(Lines, WithFormulasFollowWhatTheyReferTo)
{
    paste("a//個/2/100|b//個/3/300|fee//％/10/=RL(-1,5)|");
    EXPECT_EQ(total(), 1100 + 90);
    goTo(rowOf(2), Name);
    keys("Ctrl+Y");
    EXPECT_EQ(total(), 200);
    EXPECT_EQ(window->lblStatus.caption(), "「b」の行を削除しました。Ctrl+R で戻ります。"
                                           "なくなった行を参照する計算式があります。その行は0として計算します");
    keys("Ctrl+R");
    EXPECT_EQ(total(), 1100 + 90);
    goTo(rowOf(1), Name);
    keys("Ctrl+Y Ctrl+I Ctrl+Y");
    goTo(rowOf(1), Price);
    keys("'500' Enter");
    EXPECT_EQ(shown(rowOf(2), Amount), "150");
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 900 + 90);
    keys("Ctrl+Q");
    EXPECT_EQ(total(), 1500 + 150);
    goTo(rowOf(2), Name);
    paste("c//個/3//1,000|");
    EXPECT_EQ(total(), 2500 + 150);
    expectConsistent();

    goTo(rowOf(3), Name);
    keys("Shift+Down Ctrl+C");
    create(2).menus.mnuItem.click();
    keys("Ctrl+V");
    EXPECT_EQ(window->lblStatus.caption(),
              "元の明細書の他の行を参照していた計算式は、ここでは同じ位置の行を参照します");
}

TEST_F(Lines, InPlaceOfADeletedOneAreWhatItsFeeCountsButNotOfOneThatWasCut)
{
    paste("照明器具//台/1/100,000|諸経費//％/10/=RL(-1,5)|");
    const auto enter = [&](const QString &price) {
        keys("Ctrl+I");
        goTo(rowOf(1), Quantity);
        keys("'2' Enter");
        goTo(rowOf(1), Price);
        keys(price + " Enter");
    };
    goTo(rowOf(1), Name);
    keys("Ctrl+Y");
    enter("'100000'");
    EXPECT_EQ(total(), 220000);

    goTo(rowOf(1), Name);
    keys("Shift+Down Ctrl+X");
    enter("'7000'");
    EXPECT_EQ(total(), 14000);
    goTo(rowOf(1), Name);
    keys("Ctrl+V");
    EXPECT_EQ(total(), 14000 + 220000);
}

TEST_F(Lines, ThatFormulasLackAreToldByCheckAndPrinting)
{
    paste("a//個/2/100|b//個/3/300|fee//％/10/=RL(1,5)+RL(2,5)|");
    goTo(rowOf(2), Name);
    keys("Ctrl+Y Ctrl+S");
    EXPECT_EQ(total(), 220);
    menus().mnuRecalc.click();
    ASSERT_EQ(told.size(), 2); // It asks first.
    EXPECT_TRUE(told[1].contains("内訳書 2行目　fee")) << told[1].toStdString();
    keys("Ctrl+R"); // Saving has not ended that.
    EXPECT_EQ(names(), "a b fee");
    EXPECT_EQ(total(), 1100 + 110);
}

TEST_F(Lines, WithASubtotalTellWhatElseItSumsUpElsewhere)
{
    paste("a//個/3/1000|b//個/2/500|小計|fee//％/10/=RL(-1,4)|");
    goTo(rowOf(3), Name);
    menus().mnuMidleSet[1].click();
    ASSERT_EQ(total(), 4400);
    menus().mnuAllSelect.click();
    keys("Ctrl+C");
    ASSERT_TRUE(window->unload());

    create(2).menus.mnuItem.click();
    merge();
    EXPECT_EQ(told, QStringList());
    paste("x//個/1/10000|");
    EXPECT_EQ(told, QStringList());
    goTo(rowOf(2), Name);
    merge();
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].contains("小計　4,000 → 14,000")) << told[0].toStdString();
    EXPECT_TRUE(told[0].contains("fee　400 → 1,400")) << told[0].toStdString();

    goTo(rowOf(2), Name);
    keys("Shift+Down Shift+Down Shift+Down Ctrl+C");
    ASSERT_TRUE(window->unload());

    told.clear();
    create(2).menus.mnuItem.click();
    keys("Ctrl+V"); // In a sheet of their own nothing else is summed up.
    EXPECT_EQ(sheet().MidleAmount(3, Estimate), 4000);
    EXPECT_EQ(told, QStringList());
}

TEST_F(Lines, TellOfAPartHeadThatCannotLieBelowAnother)
{
    makeParts();
    const int panel = window->panels.current();
    menus().mnuItem.click();
    menus().mnuLineCopy.click();
    window->panels.makeCurrent(panel);
    menus().mnuDump.click();
    doEvents();
    EXPECT_EQ(window->lblStatus.caption(), "部位別見積書の中に部位別見積書を組み込むことはできません");
}

TEST_F(Lines, ArriveInThePartThatThePanelShows)
{
    makeParts();
    keys("Ctrl+N");
    menus().mnuPrePos.click();
    paste("柱//本/2/300|");
    EXPECT_EQ(shown(1, Amount), "600");
    EXPECT_EQ(told, QStringList());
}

TEST_F(Lines, OfAPartStayInItWhenItsFormatIsTakenBack)
{
    makeParts();
    paste("柱//本/2/300|");
    keys("Ctrl+N");
    menus().mnuBuiNum.click();
    setFormat([](FormatSettings &settings) { settings.printing = FormatSettings::Printing::CostsOnly; });
    keys("Ctrl+Z");
    EXPECT_EQ(window->panels.view().Bpos, 2);
    EXPECT_EQ(window->panels.view().Bdsp, PartDisplay::Quantities);
    EXPECT_EQ(told.size(), 1) << "The format was asked about, and nothing behind it.";
    EXPECT_EQ(total(), 600);

    keys("Ctrl+U");
    setFormat([](FormatSettings &settings) { settings.sheetDecimals.estimate = "100"; });
    keys("Ctrl+Z");
    EXPECT_TRUE(sheet().isPartHead()) << "The recalculation has changed other sheets.";
}

TEST_F(Lines, ArriveWithTheirCoverEvenInAnOldStyleDocument)
{
    keys("Ctrl+D Ctrl+D");
    paste("deep//個/2/100|");
    document().cover.issueDate = {2012, 3, 7};
    window->Face(Cover::Name, "倉庫");
    File file = File::output("C:\\EST\\out.txt");
    ASSERT_TRUE(window->DataPrint(file, {}));
    file.close();

    beginOldStyle();
    file = File::binary(file.path(), File::Read);
    ASSERT_TRUE(window->DataInput(file));
    EXPECT_EQ(window->cover.txtFace[Cover::Name].text(), "倉庫");
    reopen();
    EXPECT_EQ(document().cover.issueDate, QDate(2012, 3, 7));
    EXPECT_EQ(names(document().LinePush(document().LinePush(0, 1), 1)), "deep");
}

TEST_F(Lines, LoseTheirSubtotalInAnOldStyleDocumentButNotWhatReadsIt)
{
    paste("a//個/2/100|小計|fee//％/10/=RL(-1,4)|");
    goTo(rowOf(2), Name);
    menus().mnuMidleSet[1].click();
    EXPECT_EQ(total(), 220);
    menus().mnuAllSelect.click();
    keys("Ctrl+C");
    beginOldStyle();
    keys("'x' Ctrl+D Ctrl+V");
    EXPECT_EQ(sheet().MidleTotal(2), 0);
    EXPECT_EQ(total(), 220);
    menus().mnuItem.click();
    keys("Ctrl+V");
    EXPECT_EQ(sheet().MidleTotal(2), 0);
    EXPECT_EQ(total(), 440);
    reopen();
    expectConsistent();
    EXPECT_EQ(total(), 440);
}

TEST_F(Lines, OfEachKindAreChosenInTheMenuAndTakeNoFigures)
{
    paste("a//個/2/100|");
    EXPECT_EQ(menus().mnuMidleSet.count(), std::ssize(LineKind::all)) << "Two kinds have one mark.";
    for (const LineKind &kind : LineKind::all) {
        SCOPED_TRACE(kind.mark);
        EXPECT_EQ(*kind.title == '\0', kind.mark == 0) << "Nobody would see that the line is another one.";
        EXPECT_EQ(kind.sumLevel, kind.mark <= 3 ? kind.mark : 0) << "Pasted tables know these three subtotals.";
        goTo(rowOf(2), Name);
        sheet().Name(2, Estimate, "");
        menus().mnuMidleSet[kind.mark].click();
        ASSERT_EQ(sheet().kind(2).mark, kind.mark);
        EXPECT_EQ(grid().text(rowOf(2), Name), kind.title);
        for (const int column : {Quantity, Price})
            if (!kind.takesFigures()) {
                goTo(rowOf(2), column);
                keys("'7' Enter");
            }
        EXPECT_EQ(total(), 200);
        EXPECT_EQ(sheet().MidleAmount(2, Estimate), kind.showsSum() ? 200 : 0);
    }
}

TEST_F(Lines, AreImportedUnderTheirGroups)
{
    paste("old/kept|");
    import();
    EXPECT_THAT(told, ElementsAre("ﾌｧｲﾙがありません"));
    File::replace(importPath, "1,earth\r\n1-1,dig,300\r\n1-2,fill,40\r\n");
    import();
    EXPECT_EQ(names(), "earth old");
    EXPECT_EQ(sheet().Unit(1, Cost), "〃");
    EXPECT_EQ(total(), 340);
}

TEST_F(Lines, KeepTheBreakdownsDecimalsAndFollowASheetThatIsLinkedAgain)
{
    paste("a//個/3/1234.5|");
    setFormat([](FormatSettings &settings) { settings.ColFix = true; });
    setFormat([](FormatSettings &settings) {
        settings.ColFix = false;
        settings.sheetDecimals.estimate = "//1";
    });
    reopen();
    expectConsistent();
    EXPECT_EQ(total(), Money(3703.5));

    menus().mnuItem.click();
    keys("Ctrl+I Ctrl+D");
    setFormat([](FormatSettings &settings) { settings.interLock = false; });
    paste("b//個/2/50|");
    EXPECT_EQ(total(), Money(3703.5));
    setFormat([](FormatSettings &settings) { settings.interLock = true; });
    EXPECT_EQ(total(), Money(3803.5));
}

TEST_F(Lines, GetTheirAmountsBackWithTheirDecimals)
{
    paste("a//個/3/1234.5|");
    setFormat([](FormatSettings &settings) { settings.sheetDecimals.estimate = "//1"; });
    EXPECT_EQ(total(), Money(3703.5));
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 3703);
}

TEST_F(Lines, OfAnApprovedDocumentAreChangedByNoCommand)
{
    fourLines();
    company.RateTable = {Money(50), "   "};
    goTo(rowOf(4), Name);
    menus().mnuLineCopy.click();
    keys("Ctrl+Y");
    add("部長", "A");
    signIn(1);
    members.NetWork = true;
    document().cover.permits[0].number = 1;
    ASSERT_EQ(document().file.autoSave(), Result::Done);
    Clipboard::setText("a\tb\r\n");

    EstimateMenus &all = menus();
    const std::initializer_list<MenuItem *> items{
        &all.mnuIns,         &all.mnuDel,       &all.mnuRev,      &all.mnuStore,     &all.mnuDump,   &all.mnuMerge,
        &all.mnuChCopy,      &all.mnuChDel,     &all.mnuChMulti,  &all.mnuChDevide,  &all.mnuFormat, &all.mnuDataRead,
        &all.mnuMidleSet[1], &all.mnuNumbering, &all.edit.mnuCut, &all.edit.mnuPaste};
    for (MenuItem *item : items) {
        goTo(rowOf(3), Price);
        item->click();
    }
    setRate([](frmRate &dialog) { dialog.optPlay[frmRate::Clear].setValue(true); });
    EXPECT_EQ(told, QStringList(std::ssize(items) + 1, "この見積書は部長によって承認済みです"));
    EXPECT_FALSE(document().file.isChanged());
}

TEST_F(Lines, AskForTheMembersRights)
{
    fourLines();
    goTo(rowOf(4), Name);
    menus().mnuLineCopy.click();
    keys("Ctrl+Y");
    add("新人", "E");
    signIn(1);
    goTo(rowOf(3), Price);
    for (MenuItem *item : {&menus().mnuIns, &menus().mnuDel, &menus().mnuStore, &menus().mnuDump, &menus().mnuChDel})
        item->click();
    paste("a/b|");
    merge();
    const QString inserting = "使用者制限の為行の挿入は機能しません";
    told.removeIf([](const QString &text) { return text.contains("再設定"); }); // The rights were never set up.
    EXPECT_THAT(told,
                ElementsAre(inserting, "使用者制限の為行収納は機能しません", inserting,
                            "使用者制限の為数字の変更は機能しません", inserting, "使用者制限で行の挿入はできません"));
    EXPECT_EQ(total(), 600);
    keys("Ctrl+R");
    EXPECT_EQ(total(), 1000);
}

TEST_F(Lines, BringNobodyTheCostsThatHeMayNotSee)
{
    fourLines();
    sheet().price(1, Cost, 70);
    sheet().price(3, Estimate, "=RL(1,4,1)");
    ASSERT_EQ(total(), 910);
    goTo(rowOf(3), Name);
    menus().mnuLineCopy.click();
    keys("Shift+Down Ctrl+C");
    deny(Right::ShowCosts(DocumentKind::Estimate));

    keys("Ctrl+V");
    menus().mnuDump.click();
    paste("x//個/1/=TOTAL(1)|");
    const QString refusal = "使用者制限の為原価を使う計算式は入力できません";
    EXPECT_EQ(told, QStringList(3, refusal));
    EXPECT_EQ(names(), "1 2 3 4");
    goTo(rowOf(1), Note);
    Clipboard::setText("=TOTAL(1)\r\n=TOTAL(1)");
    keys("Ctrl+V");
    EXPECT_EQ(told.last(), refusal);
    EXPECT_EQ(sheet().Note(1, Estimate), "");
    EXPECT_EQ(total(), 910);

    goTo(rowOf(3), Name);
    keys("Shift+Down Ctrl+X Ctrl+V");
    EXPECT_EQ(sheet().price(3, Estimate).text(), "=RL(1,4,1)");
    EXPECT_EQ(total(), 910);
    keys("Shift+Down Ctrl+C Ctrl+V");
    EXPECT_EQ(sheet().price(3, Estimate), Value(Money(70)));
    sheet().price(1, Cost, 0);
    goTo(rowOf(5), Price);
    sheet().price(5, Estimate, 0);
    menus().mnuChCopy.click();
    EXPECT_EQ(sheet().price(5, Estimate), Value(Money(0)));
}

TEST_F(Lines, ShowOtherProgramsNoCostsThatMayNotBePrinted)
{
    fourLines();
    sheet().price(1, Cost, 7777);
    menus().mnuGenka.click();
    menus().mnuAllSelect.click();
    keys("Ctrl+C");
    EXPECT_TRUE(Clipboard::text().contains("7,777"));
    deny(Right::PrintCosts(DocumentKind::Estimate));
    keys("Ctrl+C");
    EXPECT_FALSE(Clipboard::text().contains("7,777"));
    keys("Ctrl+V");
    int withCosts = 0;
    for (int line = 1; line <= sheet().numEnd(); ++line)
        withCosts += sheet().price(line, Cost) == Value(Money(7777));
    EXPECT_EQ(withCosts, 2) << "in this program they stay whole";
}

TEST_F(Lines, AreNotReadFromATableFarBeyondTheSheet)
{
    paste(QString("a//個/1/1|").repeated(70'000));
    EXPECT_EQ(told, QStringList("この内訳書では32767行までしか入力できません"));
    EXPECT_EQ(names(), "");
}

TEST_F(Lines, LeaveTheirHiddenCostsBehindWhenTheyGoIntoABill)
{
    fourLines();
    sheet().price(1, Cost, 70);
    sheet().Note(1, Cost, "下請");
    goTo(rowOf(1), Name);
    menus().mnuLineCopy.click(); // by somebody who may see them
    deny(Right::ShowCosts(DocumentKind::Estimate));
    keys("Ctrl+C Ctrl+V"); // The line is still selected.
    EXPECT_EQ(sheet().price(1, Cost), Value(Money(70)));

    const auto own = window;
    create(50, DocumentKind::Bill).menus.mnuItem.click();
    keys("Ctrl+V");
    menus().mnuDump.click();
    EXPECT_EQ(names(), "1 1");
    EXPECT_EQ(total(), 200);
    EXPECT_EQ(document().Total(Cost), 0);
    EXPECT_EQ(sheet().Note(1, Cost) + sheet().Note(2, Cost), "");
    window->closeUnsaved();
    window = own;
}

TEST_F(Lines, ComeFromATableOnlyWithWhatTheMemberMayType)
{
    deny(Right::EditCell(DocumentKind::Estimate, Right::Column::Price, Right::Row::Estimate));
    paste("柱//本/1/1000|");
    EXPECT_EQ(total(), 0);
    EXPECT_THAT(told, ElementsAre("使用者制限の為単価の記入は機能しません"));
    paste("柱//本/2|");
    EXPECT_EQ(names(), "柱");
}

TEST_F(Lines, GetARateWhoseAccountStandsAlsoOverALockedFigure)
{
    paste("柱//本/1/500|足場//式/1/|");
    goTo(rowOf(2), Name);
    keys("Ctrl+D");
    paste("単管//本/2/100|");
    ASSERT_TRUE(window->editors.commit());
    window->panels.show(0, 0, 0);
    goTo(rowOf(2), Price);
    setRate([](frmRate &dialog) {
        dialog.txtCherge.setText("200");
        dialog.optPlay[frmRate::Multiply].setValue(true);
        dialog.optAll.setValue(true);
    });
    EXPECT_EQ(total(), 1400);
    EXPECT_THAT(window->pctStatus.lasting.toStdString(), HasSubstr("合計 700 → 1,400"));
    goTo(rowOf(1), Name);
    told.clear();
    keys("Ctrl+M");
    EXPECT_THAT(told, ElementsAre("数量または単価欄にカーソルを移動してもう一度指定してください"));
}

TEST_F(Lines, GetCostsByTheRateOnlyFromWhoMayTypeThem)
{
    fourLines();
    deny(Right::EditCell(DocumentKind::Estimate, Right::Column::Price, Right::Row::Cost));
    goTo(rowOf(3), Price);
    setRate([](frmRate &dialog) {
        dialog.txtCherge.setText("80");
        dialog.optPlay[frmRate::Multiply].setValue(true);
        dialog.chkCopy.setValue(true);
    });
    EXPECT_THAT(told, ElementsAre("使用者制限の為数字の変更は機能しません"));
    EXPECT_EQ(document().Total(Cost), 0);
}

TEST_F(Lines, AreStillWhatFormulasNameOnceTheyHaveMoved)
{
    paste("柱//本/1/1000|梁//本/1/500|経費//％/10/=RL(1,5)|");
    goTo(rowOf(1), Name);
    keys("Shift+Down Ctrl+X Down Ctrl+V");
    EXPECT_EQ(names(), "梁 柱 経費");
    EXPECT_EQ(total(), 1600);
    goTo(rowOf(3), Name);
    keys("Shift+Down Ctrl+X Up Up Ctrl+V");
    EXPECT_EQ(names(), "経費 梁 柱");
    EXPECT_EQ(total(), 1600);

    goTo(rowOf(2), Name); // The document is closed before they are back, and they have been in another one.
    keys("Shift+Down Shift+Down Ctrl+X");
    EXPECT_EQ(total(), 0);
    EXPECT_TRUE(window->unload());
    create(2).menus.mnuItem.click();
    keys("Ctrl+V");
    menus().mnuAllSelect.click();
    keys("Ctrl+X");
    EXPECT_TRUE(window->unload());
    open(entry(1)).menus.mnuItem.click();
    goTo(rowOf(2), Name);
    keys("Ctrl+V");
    EXPECT_EQ(names(), "経費 梁 柱");
    EXPECT_EQ(total(), 1600);

    menus().mnuAllSelect.click(); // Who copies one fee later still means the same line.
    keys("Ctrl+X Ctrl+V");
    EXPECT_EQ(sheet().price(1, Estimate).text(), "=RL(3,5)");

    menus().mnuAllSelect.click(); // What is copied together names the copies.
    keys("Ctrl+C Ctrl+V");
    sheet().price(3, Estimate, 2000);
    document().Account();
    EXPECT_EQ(total(), 1600 + 500 + 2000 + 200);
}

TEST_F(Lines, ComeBackWholeThroughTheClipboardWhateverIsShown)
{
    fourLines();
    sheet().peace(1, Cost, 3);
    sheet().price(1, Cost, 70);
    goTo(rowOf(3), Name);
    menus().mnuMidleSet[1].click();
    const auto sums = [&] {
        return QStringList{generalText(total()), generalText(document().Total(Cost)),
                           generalText(sheet().MidleAmount(3, Estimate))}
            .join(u'/');
    };
    const QString before = sums();
    menus().mnuGenka.click();
    menus().mnuAllSelect.click();
    keys("Ctrl+X");
    EXPECT_EQ(total(), 0);
    EXPECT_FALSE(Clipboard::text().contains("below"));
    keys("Ctrl+V");
    EXPECT_EQ(sums(), before);
    EXPECT_TRUE(sheet().hasSheetBelow(2));
    EXPECT_GT(sheet().MidleTotal(3), 0);
    EXPECT_EQ(told, QStringList());
}

TEST_F(Lines, AreNotChangedByALook)
{
    paste("item/spec|＜北面＞/x|");
    sheet().peace(1, Estimate, 7);
    goTo(rowOf(1), Name);
    const QString path = document().file.EstFile + ".mit";
    for (const char *entry : {"", "below//個/1/1000|"}) {
        keys("Ctrl+D");
        if (*entry)
            paste(entry);
        menus().mnuItem.click();
        goTo(rowOf(2), Name);
        keys("Ctrl+D Ctrl+U");
        const Money before = total();
        reopen();
        const QByteArray stored = File::content(path);
        keys("Ctrl+D Ctrl+U Down Ctrl+D");
        reopen();
        EXPECT_EQ(File::content(path), stored);
        EXPECT_EQ(total(), before);
        EXPECT_EQ(sheet().Unit(2, Estimate), "");
        EXPECT_FALSE(sheet().hasSheetBelow(2));
    }
    EXPECT_EQ(total(), 7000);
}

TEST_F(Lines, OfSubtotalsAreNamedOnceAndShownByTheirLevelWithoutAName)
{
    paste("a//個/1/100|b//個/1/100|");
    goTo(rowOf(2), Name);
    menus().mnuMidleSet[2].click();
    EXPECT_EQ(sheet().Name(2, Estimate), "中計");

    window->cells.replaceText("");
    keys("Down");
    EXPECT_EQ(shown(rowOf(2), Name), "中計");
    EXPECT_EQ(sheet().Name(2, Estimate), "");
    reopen();
    const QString path = document().file.EstFile + ".mit";
    const QByteArray stored = File::content(path);
    goTo(rowOf(2), Name);
    EXPECT_EQ(typed(), "中計");
    keys("Down");
    EXPECT_FALSE(sheet().dirty);
    reopen();
    EXPECT_EQ(File::content(path), stored);
}

TEST_F(Lines, CountAsBeforeWhenTheUnitAboveThemIsUndone)
{
    paste("a//個/2/1000|b//〃/5/1000|");
    goTo(rowOf(1), Unit);
    keys("'%' Enter");
    EXPECT_EQ(total(), 20 + 5000);
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 7000);
    expectConsistent();
}

TEST_F(Lines, TakeTheNewWordsOfTheirDocument)
{
    paste("a//式/1/100|b//％/10/1000|c//％/5/1000|");
    sheet().Unit(3, Estimate, "〃");
    for (const auto &[lumpSum, ditto] : {std::pair("一式", "同上"), {"", "="}, {"一式", "〃"}}) {
        setFormat([&](FormatSettings &settings) {
            settings.SetUnit = lumpSum;
            settings.SameUnit = ditto;
        });
        EXPECT_EQ(total(), 100 + 100 + 50);
        EXPECT_EQ(sheet().Unit(1, Estimate), "一式"); // Without a lump-sum unit it is one like any other.
        expectConsistent();
        EXPECT_EQ(total(), 250);
    }
}

TEST_F(Lines, KeepAUnitThatTheDocumentCannotTakeForItself)
{
    paste("a//個/3/100|b//人/2/100|");
    for (const QString lumpSum : {"式", ""}) {
        setFormat([&](FormatSettings &settings) { settings.SetUnit = lumpSum; });
        for (const auto word : {&FormatSettings::SetUnit, &FormatSettings::SameUnit}) {
            told.clear();
            setFormat([&](FormatSettings &settings) { settings.*word = "個"; });
            EXPECT_THAT(told,
                        ElementsAre("「個」は明細書の単位に使われているため、「式」や「〃」の代わりにはできません"));
            EXPECT_EQ(sheet().Unit(1, Estimate), "個");
            EXPECT_EQ(document().flags.words(), (UnitWords{lumpSum, "〃"}));
        }
    }
    EXPECT_EQ(total(), 500);
}

TEST_F(Lines, OfPartsAreWorthTheSameWithoutALumpSumUnit)
{
    keys("'a'");
    makeParts();
    paste("alike//式/1/2.5|item//式|"); // Each part has been cut to 2.
    const auto dropUnit = [this] { setFormat([](FormatSettings &settings) { settings.SetUnit = ""; }); };
    for (int part = 1; part <= 2; ++part)
        sheet().Data(1, {DataColumn::Price, part}, Estimate, Value(QString("2.5")));
    document().Account();
    const Money before = total();
    goTo(rowOf(2), Name);
    keys("Ctrl+D");
    paste("below//個/2/100|");
    EXPECT_EQ(total(), before + 200);
    dropUnit();
    EXPECT_THAT(told, ElementsAre("部位ごとに金額の違う下位項があるため、単位「式」の指定はなくせません"));
    EXPECT_EQ(total(), before + 200);
    expectConsistent();

    keys("Ctrl+U Shift+Down Ctrl+Y");
    dropUnit();
    EXPECT_EQ(document().flags.SetUnit, "");
    EXPECT_EQ(total(), before);
    expectConsistent();
}

TEST_F(Lines, CountByTheirOwnWordsUnderAFixedFormat)
{
    setFormat([](FormatSettings &settings) {
        settings.SetUnit = "";
        settings.SameUnit = "同上";
    });
    paste("a//式/3/1000|b//％/10/1000|c//同上/5/1000|");
    const Money before = total();
    ASSERT_TRUE(window->unload());
    const QByteArray stored = File::content(entry().EstFile + ".mit");
    QStringList record{"0", "16777215", "255", "16777215", "1", "", "", "1"};
    record.resize(35);
    record[31] = "式";
    record[32] = "〃";
    for (int width = 9; width <= 16; ++width)
        record[width] = "7";
    basQuillon::WorkSave("[見積明細]", record);
    open(entry());
    EXPECT_EQ(sheet().colW(Name), 7);
    ASSERT_TRUE(window->unload());
    EXPECT_EQ(File::content(entry().EstFile + ".mit"), stored);
    open(entry());
    EXPECT_TRUE(document().flags.ColFix);
    expectConsistent();
    EXPECT_EQ(total(), before);
    reopen();
    expectConsistent();
    EXPECT_EQ(total(), before);
    EXPECT_EQ(document().flags.SameUnit, "同上");
}

TEST_F(Lines, OfAPastedTableComeInWithoutAQuestionOnlyIfItsOwnSumDoes)
{
    const auto status = [this] { return window->pctStatus.lasting; };
    paste("足場//個/3/1000/3000|塗装//個/2/500/1000|諸経費/////50000|値引/////5000|計/////49000|");
    EXPECT_EQ(total(), 49000);
    EXPECT_EQ(told, QStringList());
    EXPECT_EQ(status(), "5行 49,000円が入りました（表の「計」と同じ）");
    paste("柱|梁|床|");
    EXPECT_EQ(names().left(5), "柱 梁 床");
    EXPECT_EQ(told, QStringList());

    const QString before = names();
    answer = Msg::noPressed;
    paste("名称/金額|a/500|b/100|合計/700|");
    EXPECT_THAT(told, ElementsAre("2行 600円を入れます。\r表の「合計」は 700円です。\r入れない行：合計 700\r\r"
                                  "このまま入れますか"));
    EXPECT_EQ(names(), before);

    answer = Msg::yesPressed;
    for (const auto &[typed, sum] : {std::pair("", 0), {"2", 20}}) { // Enter alone chooses nothing.
        const Money others = total();
        const User<frmInput> user([&](frmInput &box) {
            EXPECT_EQ(box.lblInput.caption(),
                      "金額の列が2つあります。どちらを入れますか。\r1 今回 金額 30\r2 前回 金額 20");
            type(box, typed);
            press(box, "Return");
        });
        paste("/今回/前回|名称/金額/金額|a/30/20|合計/30/20|");
        EXPECT_EQ(total(), others + sum);
    }
}

TEST_F(Lines, GiveWayToATableThatIsPastedOverThem)
{
    paste("a//個/2/100/200|b//個/3/100/300|小計/////500|c//個/1/1000/1000|計/////1500|");
    sheet().Unit(4, Estimate, "％");
    sheet().peace(4, Estimate, 10);
    sheet().price(4, Estimate, Value(QString("=RL(-1,5)+RL(2,5)")));
    document().Account();
    ASSERT_EQ(total(), 500 + 80);
    goTo(rowOf(1), Name);
    keys("Shift+Down Shift+Down Shift+Down");
    paste("名称/数量/単価/金額|x/1/70/70|y/2/200/400|z/1/30/30|計///500|");
    EXPECT_EQ(names(), "x y z 計 c 計");
    EXPECT_EQ(total(), 500 + 50); // It reads the new sum, and no more the item that has gone.
    EXPECT_THAT(window->pctStatus.lasting.toStdString(), HasSubstr("なくなった行を参照する計算式があります"));
    keys("Ctrl+Z");
    EXPECT_EQ(names(), "a b 小計 c 計");
    EXPECT_EQ(total(), 580);
    goTo(rowOf(1), Name);
    keys("Shift+Down Shift+Down");
    paste("x//個/1/100/100|y//個/1/200/200|"); // as many items
    EXPECT_EQ(names(), "x y 小計 c 計");
    EXPECT_EQ(total(), 300 + 50);

    sheet().price(2, Cost, 7);
    sheet().peace(2, Cost, 1);
    goTo(rowOf(1), Name);
    keys("Shift+Down Shift+Down");
    answer = Msg::noPressed;
    const QString before = names();
    told.clear();
    paste("v//個/1/100/100|");
    EXPECT_THAT(
        told,
        ElementsAre("選んだ行と入れ替えると、次の1行の原価や明細書もなくなります。\r　y　原価\r\rこのまま入れますか"));
    EXPECT_EQ(names(), before);
    EXPECT_EQ(total(), 350);
    sheet().raw().LSec(2, 7777); // No sheet is there.
    paste("v//個/1/100/100|");
    EXPECT_EQ(names(), before);
    sheet().raw().forgetBelow(2);
    keys("Ctrl+C");
    goTo(rowOf(1), Name);
    keys("Shift+Down Ctrl+V"); // What was copied here is put in.
    EXPECT_EQ(names(), "x y " + before);
    expectConsistent();

    goTo(rowOf(1), Name); // The table has room only in place of others.
    paste("s//式|");
    keys("Ctrl+D");
    paste("below//個/2/100|");
    menus().mnuItem.click();
    ASSERT_EQ(document().rack.insert(0, sheet().numEnd(), document().rack.room(0)), LineRack::Done);
    goTo(rowOf(1), Name);
    keys("Shift+Down Shift+Down");
    told.clear();
    paste("名称/金額|a/500|b/100|合計/700|");
    EXPECT_THAT(told.join(u'|').toStdString(), HasSubstr("表の「合計」は 700円です"));
    EXPECT_EQ(names(), "s x y " + before);
    EXPECT_EQ(document().estm(sheet().son(1)).Name(1, Estimate), "below");
    expectConsistent();
}

TEST_F(Lines, OfAPastedTableTakeNothingFromTheSubtotalsAroundThem)
{
    const QString table = "a//個/3/1000/3000|小計/////3000|";
    paste("x//個/1/100|");
    goTo(rowOf(2), Name);
    menus().mnuMidleSet[1].click();
    paste(table); // above the subtotal, which goes on summing up x
    EXPECT_EQ(names(), "x a 小計");
    EXPECT_EQ(sheet().MidleAmount(3, Estimate), 3100);
    EXPECT_EQ(window->pctStatus.lasting, "1行 3,000円が入りました（表の「小計」と同じ）　入れていない行：小計 3000");
    goTo(rowOf(4), Name);
    paste(table);
    EXPECT_EQ(names(), "x a 小計 a 小計");
    EXPECT_EQ(sheet().MidleAmount(5, Estimate), 3000);
    EXPECT_EQ(told, QStringList());
}

TEST_F(Lines, TakeOneFigureEachWhereThereAreAsManyAsLines)
{
    const auto column = [this](DataColumn::Kind kind) {
        QStringList all;
        for (int line = 1; line <= 4; ++line)
            all += sheet().Data(line, kind, Estimate).text();
        return all.join(u' ');
    };
    paste("a//個/2/100|b//個/3/200|c//個/1/300|d//個/4/400|");
    sheet().price(2, Estimate, Value(QString("=RL(-1,4)")));
    sheet().price(3, Estimate, Value(QString("=100*3")));
    goTo(rowOf(1), Price);
    paste("110|110|330|440|");
    EXPECT_EQ(column(DataColumn::Price), "110 =RL(-1,4) =100*3 440");
    goTo(rowOf(1), Quantity);
    paste("1|2|3|"); // of those that follow no other line
    EXPECT_EQ(column(DataColumn::Quantity), "1 3 2 3");
}

// Blank cells among these tell that each row has a line, so none may be missing there.
TEST_F(Lines, TakeThePricesOfTheTableThatTheyCameFrom)
{
    // clang-format off
    const struct { const char *table, *prices; int worth; } cases[] = {
        {"名称/数量/単位/単価/金額|電気/1/式|衛生/1/式|工事価格|消費税|合計||電気|照明/10/台|配線/20/m|盤/2/面|小計||衛生|便器/3/台|配管/40/m|小計|",
         "8000||90000||||70000|1500|", 530000},
        {"名称/数量/単位/単価/金額|照明/10/台|配線/20/m|盤/2/面|小計||名称/数量/単位/単価/金額|衛生|便器/3/台|配管/40/m|小計|",
         "8000||90000|||単価||70000|1500|", 530000},
        {"名称/数量/単位/単価/金額|照明/10/台|（うち労務費）/1/式|配線/20/m|||盤/2/面|参考：取付費/1/式|便器/3/台|配管/40/m|小計|",
         "8000|||||90000||70000|1500|", 530000},
    };
    // clang-format on
    for (const auto &[table, prices, worth] : cases) {
        const Money before = total();
        goTo(rowOf(sheet().numEnd() + 1), Name);
        paste(table);
        int first = sheet().numEnd();
        while (sheet().Name(first, Estimate) != "照明")
            --first;
        goTo(rowOf(first), Price);
        paste(prices);
        EXPECT_EQ(total() - before, worth) << table;
    }
}

TEST_F(Lines, TakeTheColumnOfPricesOfTheirList)
{
    for (int seed = 1; seed <= 60 && !HasFailure(); ++seed) {
        const UnpricedList list{unsigned(seed)};
        menus().mnuAllSelect.click();
        keys("Ctrl+Y");
        told.clear();
        Clipboard::setText(list.text);
        keys("Ctrl+V");
        const bool isHeaded = seed % 3 > 0 || !list.worth;
        int line = 1; // It may be a title.
        for (int items = isHeaded ? 0 : list.itemsBefore;
             (seed % 2 == 0 || !isHeaded) && (sheet().holdsTextOnly(line, 0) || items-- > 0);)
            ++line;
        goTo(rowOf(line), Price);
        Clipboard::setText(isHeaded ? list.prices : list.prices.sliced(list.firstPrice));
        keys("Ctrl+V");
        EXPECT_TRUE(window->editors.commit()); // A lone figure is typed.
        EXPECT_EQ(total(), list.worth) << "seed " << seed << "\n"
                                       << (list.text + list.prices + told.join(u'|')).toStdString();
    }
    menus().mnuAllSelect.click();
    keys("Ctrl+Y");
    told.clear();
    paste("名称/数量/単位/単価|仮設|足場/2/㎡|養生/3/㎡|小計|塗装/4/㎡|");
    const auto pasteAt = [this](const QString &prices) {
        goTo(rowOf(1), Price);
        paste(prices);
    };
    pasteAt("単価|100|10|");
    pasteAt("単価||100|10|20|");
    pasteAt("単価||100|10||20|30|");
    EXPECT_EQ(total(), 0);
    const QString other = "貼り付けていません。コピーした列の行が、ここの行と違います。\r%1が当たります";
    EXPECT_THAT(told, ElementsAre(other.arg("1行目「仮設」に「100」"), other.arg("4行目「小計」に「20」"),
                                  other.arg("6行目「」に「30」")));
    pasteAt("令和8年|単価||100|10|230|20|"); // with its sum
    EXPECT_EQ(total(), 200 + 30 + 80);
    pasteAt("\"三宅|建設\"|単価||\"別途|見積\"|11||21|"); // Some cells have two lines.
    pasteAt("金額||500|600||700|");                       // These are no prices.
    EXPECT_EQ(total(), 200 + 33 + 84);
    pasteAt("単価|12|13|14|"); // of a table that has only the items
    EXPECT_EQ(total(), 24 + 39 + 56);
    pasteAt("数量||3|4||5|"); // The heading knows its column.
    EXPECT_EQ(total(), 36 + 52 + 70);
    keys("Ctrl+Z");
    menus().mnuGenka.click();
    goTo(rowOf(1, Cost), Price);
    paste("単価||100|10|230|20|");
    EXPECT_EQ(sheet().price(5, Cost), Value(Money(20)));
}

// A blank cell below a heading may be a part of it, or an item without a price.
TEST_F(Lines, TakeAColumnBelowTwoRowsOfHeadingsRightOrNotAtAll)
{
    int right = 0;
    constexpr int lists = 120;
    for (int seed = 1; seed <= lists && !HasFailure(); ++seed) {
        const UnpricedList list(unsigned(seed), seed % 2 ? UnpricedList::MergedOverTwo : UnpricedList::InSecondRow);
        if (!list.worth)
            continue;
        menus().mnuAllSelect.click();
        keys("Ctrl+Y");
        told.clear();
        Clipboard::setText(list.text);
        keys("Ctrl+V");
        if (seed % 5 == 0) { // On another day nothing is known of the list.
            ASSERT_TRUE(window->editors.commit());
            reopen();
            menus().mnuItem.click();
        }
        const bool isHeaded = seed % 3 > 0;
        int line = 1;
        for (int items = isHeaded ? 0 : list.itemsBefore; sheet().holdsTextOnly(line, 0) || items-- > 0;)
            ++line;
        goTo(rowOf(line), Price);
        Clipboard::setText(isHeaded ? list.prices : list.prices.sliced(list.firstPrice));
        keys("Ctrl+V");
        EXPECT_TRUE(window->editors.commit()); // A lone figure is typed.
        EXPECT_TRUE(total() == list.worth || (total() == 0 && told.last().startsWith("貼り付けていません")))
            << "seed " << seed << "\n"
            << (list.text + list.prices + told.join(u'|')).toStdString();
        right += total() == list.worth;
    }
    EXPECT_GT(right, lists * 3 / 4);
}

TEST_F(Lines, TakeAColumnOfASpreadsheetFromTheCursorDown)
{
    const auto prices = [this] {
        QStringList all;
        for (int line = 1; line <= sheet().numEnd(); ++line)
            all += sheet().price(line, Estimate).text();
        return all.join(u' ');
    };
    const auto pasteAt = [this](int line, int col, const QString &column) {
        goTo(rowOf(line), col);
        paste(column);
    };
    paste("a//個/2/100|b//個/3/200|c//式/1/300|＜北面＞|d//個/4/400|");
    pasteAt(1, Price, "¥1,850-|420||");
    EXPECT_EQ(prices(), "1850 420 300 0 400 0");
    pasteAt(2, Price, "１|2||3||4|"); // A blank cell leaves its line alone, and the last makes a new one.
    EXPECT_EQ(prices(), "1850 1 2 0 3 0 4");
    keys("Ctrl+Z");
    EXPECT_EQ(prices(), "1850 420 300 0 400 0");
    pasteAt(1, Quantity, "12.5|820|");
    EXPECT_EQ(total(), 23125 + 344400 + 300 + 1600);
    EXPECT_EQ(names(), "a b c ＜北面＞ d");
    for (const char *rows : {"単価/金額|5/62|6/4920|", "単価|5|6|", "12.5/5|820/6|"}) {
        pasteAt(1, Price, rows);
        EXPECT_EQ(prices(), "5 6 300 0 400 0") << rows;
        keys("Ctrl+Z");
    }
    pasteAt(1, Price, "12.5/156|820|"); // These are prices, too.
    EXPECT_EQ(prices(), "12.5 820 300 0 400 0");
    keys("Ctrl+Z");
    pasteAt(1, Quantity, "11/110/1,210|12/120/1,440|"); // two columns, and what they come to
    EXPECT_EQ(total(), 1210 + 1440 + 300 + 1600);
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 23125 + 344400 + 300 + 1600);
    EXPECT_EQ(names(), "a b c ＜北面＞ d");
    EXPECT_EQ(told, QStringList());

    pasteAt(1, Quantity, "11/㎡/110|12/㎡/120|"); // The lines have their units.
    EXPECT_EQ(total(), 1210 + 1440 + 300 + 1600);
    keys("Ctrl+Z");
    EXPECT_EQ(told, QStringList());

    pasteAt(1, Price, "単価/金額|110/1,375|120/98,400|計/99,775|"); // The lines are there already.
    EXPECT_EQ(total(), 1375 + 98400 + 300 + 1600);
    keys("Ctrl+Z");
    pasteAt(1, Price, "計/99,775|"); // Alone it is a line.
    EXPECT_EQ(names(), "計 a b c ＜北面＞ d");
    keys("Ctrl+Z");
    pasteAt(1, Quantity, "11㎡|12㎡|");
    EXPECT_EQ(total(), 11 * 1850 + 12 * 420 + 300 + 1600);
    keys("Ctrl+Z");
    pasteAt(1, Quantity, "数量/単価|11㎡/110|12㎡/120|");
    EXPECT_EQ(total(), 1210 + 1440 + 300 + 1600);
    keys("Ctrl+Z");
    EXPECT_EQ(told, QStringList());

    // Headings and formulas are passed over, unless the rows are those of the sheet.
    for (const char *rows : {"5|別途|6|7|", "5/|別途/|6/|7/|"}) {
        pasteAt(1, Price, rows);
        EXPECT_EQ(prices(), "5 420 6 0 7 0") << rows;
    }
    sheet().price(3, Estimate, Value(QString("=RL(-1,5)")));
    pasteAt(1, Price, "1|2|3|");
    EXPECT_EQ(prices(), "1 2 =RL(-1,5) 0 3 0");
    pasteAt(1, Price, "4|5|6||7|");
    EXPECT_EQ(prices(), "4 5 =RL(-1,5) 0 7 0");
    pasteAt(1, Price, "1|2||||3|"); // One for each item, though the sheet lacks some rows of that table.
    EXPECT_EQ(prices(), "1 2 =RL(-1,5) 0 3 0");
    pasteAt(1, Price, "4|5|6|　|7|"); // A wide blank is none either.
    EXPECT_EQ(prices(), "4 5 =RL(-1,5) 0 7 0");
    sheet().price(3, Estimate, 300);
    pasteAt(2, Quantity, "5|2|");
    EXPECT_THAT(told, ElementsAre("次の1か所は、元のままです。\r　2行目「b」　別途",
                                  "次の1か所は、元のままです。\r　2行目「b」　別途",
                                  "次の1か所は、元のままです。\r　3行目「c」　6",
                                  "次の1か所は、元のままです。\r　3行目「c」　6",
                                  "次の1か所は、元のままです。\r　3行目「c」　2"));
    pasteAt(1, Quantity, "12.5|820|一式||4|"); // The third line counts once already.
    EXPECT_EQ(told.size(), 5);
    EXPECT_EQ(total(), 50 + 4100 + 300 + 28);
    answer = Msg::noPressed;

    pasteAt(1, Specification, "VP|100|"); // It may be one text that was wrapped elsewhere.
    EXPECT_TRUE(window->editors.commit());
    EXPECT_EQ(sheet().Form(1, Estimate) + u'/' + sheet().Form(2, Estimate), "VP 100/");
    answer = Msg::yesPressed;
    pasteAt(1, Specification, "VP|VE|");
    EXPECT_EQ(sheet().Form(1, Estimate) + u'/' + sheet().Form(2, Estimate), "VP/VE");
    answer = Msg::cancelPressed;
    pasteAt(1, Specification, "1|2|");
    EXPECT_TRUE(window->editors.commit());
    EXPECT_EQ(sheet().Form(1, Estimate) + u'/' + sheet().Form(2, Estimate), "VP/VE");

    pasteAt(1, Price, "11/110|"); // Quantity and price, one column too far to the right
    EXPECT_EQ(told.last().section(u'　', 1), "1行目「a」　110");
    keys("Ctrl+Z");
    pasteAt(3, Amount, "3000|4000|"); // Only a lump sum has an amount of its own.
    EXPECT_EQ(prices(), "4 5 3000 0 7 0");
    EXPECT_EQ(told.last(), "次の1か所は、元のままです。\r　5行目「d」　4000");
    pasteAt(3, Amount, "2000/2000|8/32|"); // prices, and what they come to
    EXPECT_EQ(prices(), "4 5 2000 0 8 0");

    sheet().Name(3, Estimate, "出精値引");
    sheet().price(3, Estimate, -300);
    pasteAt(2, Price, "6|400|"); // A discount stays one, however it is written.
    EXPECT_EQ(sheet().price(3, Estimate).text(), "-400");
}

TEST_F(Lines, GoBackWhereTheyWereMovedFromInOneStep)
{
    const auto moveFirstToEnd = [this](const QString &between) {
        goTo(rowOf(1), Name);
        keys("Shift+Down Ctrl+X");
        goTo(rowOf(sheet().numEnd()), Name);
        keys(between + " Ctrl+V");
    };
    paste("a//個/2/100|b//個/3/200|c//個/1/300|d//個/4/400|");
    moveFirstToEnd("");
    EXPECT_EQ(total(), 2700);
    keys("Ctrl+Z");
    EXPECT_EQ(names(), "a b c d");
    keys("Ctrl+Q");
    EXPECT_EQ(total(), 2700);
    EXPECT_NE(names(), "a b c d");
    keys("Ctrl+Z");
    moveFirstToEnd("Tab Tab Tab '9' Enter");
    const QString moved = names();
    keys("Ctrl+Z");
    EXPECT_NE(names(), moved);
    EXPECT_NE(names(), "a b c d") << "Something else was done in between.";
}

TEST_F(Lines, TakeTheirNamesFromAColumnEvenIfTheseAreNumbers)
{
    paste("101|102|201号|");
    EXPECT_EQ(names(), "101 102 201号");
}

TEST_F(Lines, OfAPartHeadNeedAName)
{
    keys("'a'");
    makeParts();
    menus().mnuItem.click();
    keys("Ctrl+D Down Down Up");
    const int head = document().estm(0).son(1);
    EXPECT_EQ(document().estm(head).numEnd(), 2);
    keys("Down");
    clsEstData &below = document().estm(document().estm(head).son(1));
    below.Data(1, {DataColumn::Quantity, 3}, Estimate, 98);
    keys("Up");
    EXPECT_EQ(document().estm(head).numEnd(), 3); // It waits for its name and its price.
}

TEST_F(Lines, KeepTheFiguresOfMoreThan255Parts)
{
    window->closeUnsaved();
    DocumentToOpen entered = entry(2);
    entered.Append = true;
    entered.ex = 12;
    open(entered).menus.mnuItem.click();
    setFormat([](FormatSettings &settings) { settings.parts = true; });
    paste(QString("room/|").repeated(260));
    keys("Ctrl+D");
    paste("cloth//㎡/10/1000|");
    for (int part = 1; part <= 260; ++part)
        sheet().Data(1, {DataColumn::Quantity, part}, Estimate, 10);
    EXPECT_EQ(total(), 2600000);
    setFormat([](FormatSettings &) {});
    reopen();
    expectConsistent();
    EXPECT_EQ(total(), 2600000);
}

TEST_F(Lines, KeepReadingTheSameLinesFromAPlaceAboveThem)
{
    for (const QString &way : QStringList{"Ctrl+X", "Ctrl+C", "Ctrl+X Ctrl+S"}) {
        reopen();
        menus().mnuAllSelect.click();
        keys("Ctrl+Y");
        paste("柱//本/1/1000|梁//本/1/500|経費//個/1/=RL(2,4)|");
        goTo(rowOf(3), Name);
        keys("Shift+Down " + way);
        goTo(rowOf(1), Name);
        keys("Ctrl+V");
        EXPECT_EQ(sheet().price(1, Estimate).text(), "=RL(3,4)") << way.toStdString();
        EXPECT_EQ(sheet().LTotal(1, Estimate), 500);
        EXPECT_EQ(told, QStringList());
    }
}

// Each fee is a tenth of another line's price, and its specification names that line.
TEST_F(Lines, AreFoundByFormulasWhicheverWayTheyMoved)
{
    std::mt19937 source(1);
    const auto random = [&](int from, int to) { return std::uniform_int_distribution(from, to)(source); };
    constexpr int count = 8;
    QString table;
    for (int line = 1; line <= count; ++line) {
        const int other = random(1, count / 2) * 2 - 1; // Each second line is a fee.
        const QString named = random(0, 1) ? QString::number(other) : QString::asprintf("%+d", other - line);
        table += line % 2 ? QString("%1//本/1/%2|").arg(line).arg(line * 1000)
                          : QString("%1/%2/％/10/=RL(%3,5)|").arg(line).arg(other).arg(named);
    }
    paste(table);
    const Money before = total();
    const auto expectSameMeaning = [&](const QString &done) {
        SCOPED_TRACE(done.toStdString());
        for (int line = 1; line <= sheet().numEnd(); ++line)
            if (const int other = sheet().Form(line, Estimate).toInt(); other > 0) {
                ASSERT_EQ(sheet().LTotal(line, Estimate), other * 100) << names().toStdString();
            }
        ASSERT_EQ(total(), before);
        ASSERT_EQ(names().split(u' ').size(), count);
    };
    const auto select = [&](int first, int last) {
        goTo(rowOf(first), Name);
        keys(QString("Shift+Down ").repeated(last - first + 1));
    };

    QString done;
    for (int step = 0; step < 80 && !HasFatalFailure(); ++step) {
        const int first = random(1, count), last = std::min(first + random(0, 2), count);
        const int way = random(0, 2), meanwhile = random(0, 4);
        const bool isPutBack = random(0, 2) == 0;
        const QString order = names();
        select(first, last);
        if (way == 0)
            keys("Ctrl+X");
        else if (way == 1)
            menus().mnuStore.click();
        else
            keys("Ctrl+Y");
        if (!isPutBack) {
            goTo(rowOf(random(1, std::max(sheet().numEnd(), 1))), Name);
            if (meanwhile == 0 && way != 2)
                keys("Ctrl+S");
            if (meanwhile == 1)
                keys("Ctrl+I");
            if (meanwhile == 2 && way != 2)
                keys("Ctrl+Y Ctrl+R");
        }
        if (way == 0)
            keys("Ctrl+V");
        else if (way == 1)
            menus().mnuDump.click();
        else
            keys("Ctrl+R");
        done += QString(" %1:%2-%3/%4").arg(way).arg(first).arg(last).arg(isPutBack ? -1 : meanwhile);
        if (isPutBack) {
            ASSERT_EQ(names(), order) << done.toStdString();
        }
        for (int line = sheet().numEnd(); line > 0; --line)
            if (sheet().isBlank(line)) {
                select(line, line);
                keys("Ctrl+Y");
            }
        expectSameMeaning(done);
    }
}
