#include "typist.h"
#include "user.h"

#include "platform/system/system.h"
#include "shell/dialogs/frmInput.h"
#include "shell/dialogs/input_box.h"
#include "shell/text/number_format.h"

namespace {

struct Cells : Typist {
    // 1: three pieces, 2: a lump sum, 3: one piece, 4: a subtotal, 5: one per cent.
    void fillSheet()
    {
        ASSERT_TRUE(window->editors.commit());
        fill(sheet(), 1, "足場", 3, 1000);
        fill(sheet(), 2, "養生", 1, 500);
        sheet().Unit(2, Side::Estimate, "式");
        fill(sheet(), 3, "看板", 1, 200);
        sheet().Name(4, Side::Estimate, "小計");
        sheet().MidleTotal(4, 1);
        fill(sheet(), 5, "経費", 1, 3700);
        sheet().Unit(5, Side::Estimate, "％");
        window->panels.DetailAllDisp();
        window->editors.resume();
    }

    void showCosts() const { window->menus.mnuGenka.click(); }

    QList<int> selected() const
    {
        const SelectedLines lines = window->panels.selection();
        return window->panels.hasSelection() ? QList<int>{lines.first, lines.last} : QList<int>();
    }
};

}

TEST_F(Cells, LinesAreTypedWithEnterAloneAndTheOpenCellIsSaved)
{
    Money sum;
    for (int line = 1; line <= 30; ++line) {
        keys(QString("'asiba' Enter Enter Enter 'ko' '%1' Enter '%2'").arg(line + 1).arg(100 + line));
        sum += (line + 1) * (100 + line);
        if (line < 30)
            keys("Enter Enter");
        EXPECT_TRUE(grid().isVisible(place().row, place().col));
    }
    EXPECT_EQ(window->mdiDetail[window->panels.current()].scrollBars(), Bars::Vertical);
    showCosts();
    EXPECT_TRUE(grid().isVisible(place().row, place().col));
    reopen();
    EXPECT_EQ(total(), sum);
    EXPECT_EQ(list->row->rawSums[Side::Estimate], sum);
    EXPECT_EQ(sheet().numEnd(), 30);
    EXPECT_EQ(sheet().Name(30, Side::Estimate), "ｱｼﾊﾞ");
    EXPECT_EQ(sheet().fUnit(30, Side::Estimate), "個");
    EXPECT_EQ(told, QStringList());
}

TEST_F(Cells, SavingTakesTheOpenCellAlongAndTheNextFigureReplacesIt)
{
    keys("'asiba' Enter Enter Enter 'ko' '12' Ctrl+S");
    StoredEstimate saved;
    saved.file.locate(entry().EstFile);
    saved.file.FaceGet();
    saved.file.ItemGet();
    EXPECT_EQ(saved.estm(0).peace(1, Side::Estimate), Value(Money(12)));
    keys("'3' Ctrl+Z Enter");
    EXPECT_EQ(sheet().peace(1, Side::Estimate), Value(Money(12))) << "What was saved is what a slip goes back to.";
    goTo(1, Quantity);
    keys("Ctrl+S '3' Enter");
    EXPECT_EQ(sheet().peace(1, Side::Estimate), Value(Money(3)));
}

TEST_F(Cells, TheCursorPassesOverWhatCannotBeTyped)
{
    fillSheet();
    // clang-format off
    const struct { GridPlace from; const char *keys; GridPlace to; } moves[] = {
        {{1, Name},          "Shift+Tab",      {1, Name}},
        {{1, Quantity},      "Tab",            {1, Price}},
        {{1, Price},         "Tab",            {1, Note}},
        {{1, Note},          "Enter",          {3, Name}},
        {{3, Name},          "Shift+Enter",    {1, Note}},
        {{3, Unit},          "Right",          {3, Amount}},
        {{3, Amount},        "Shift+Tab",      {3, Unit}},
        {{5, Quantity},      "Tab",            {5, Amount}},
        {{5, Amount},        "Shift+Tab",      {5, Quantity}},
        {{7, Specification}, "Tab",            {7, Note}},
        {{7, Note},          "Shift+Tab",      {7, Specification}},
        {{9, Quantity},      "Tab",            {9, Price}},
        {{1, Quantity},      "Down",           {3, Unit}},
        {{1, Quantity},      "Down Down",      {5, Quantity}},
        {{1, Price},         "Down",           {3, Amount}},
        {{5, Amount},        "Down",           {9, Price}},
        {{9, Price},         "Up",             {5, Amount}},
        {{9, Name},          "PgUp",           {1, Name}},
        {{2, Name},          "",               {1, Name}},
        {{1, Quantity},      "'1' Enter",      {1, Amount}},
        {{1, Name},          "PgDown",         {11, Name}},
    };
    // clang-format on
    for (const auto &move : moves) {
        goTo(move.from.row, move.from.col);
        keys(move.keys);
        EXPECT_EQ(place(), move.to) << move.keys << " from " << testing::PrintToString(move.from);
    }
    EXPECT_EQ(sheet().numEnd(), 6);
}

TEST_F(Cells, HiddenColumnsArePassedAndCostRowsVisited)
{
    fillSheet();
    showCosts();
    typing.ComInput = false;
    goTo(1, Note);
    keys("Enter");
    EXPECT_EQ(place(), (GridPlace{2, Name}));
    keys("Ctrl+End");
    EXPECT_EQ(place(), (GridPlace{10, Name}));
    keys("Down Ctrl+Home");
    EXPECT_EQ(place(), (GridPlace{1, Name}));
    EXPECT_EQ(sheet().numEnd(), 5);

    sheet().colW(Price, 0);
    goTo(5, Amount);
    keys("Up");
    EXPECT_EQ(place(), (GridPlace{4, Amount}));
}

TEST_F(Cells, UnitsComeByLetterByEnterAndFromTheMenu)
{
    goTo(1, Unit);
    keys("'a'");
    EXPECT_EQ(typed(), "");
    keys("Enter");
    EXPECT_EQ(place(), (GridPlace{1, Unit})) << "The refused letter is not replaced by another unit.";
    keys("Enter");
    EXPECT_EQ(place(), (GridPlace{1, Amount}));
    goTo(3, Unit);
    keys("Enter");
    EXPECT_EQ(shown(1, Unit) + shown(3, Unit) + shown(3, Quantity), "式〃1");

    goTo(1, Unit);
    window->menus.mnuView.click();
    EXPECT_TRUE(window->menus.mnuUnit.enabled());
    window->menus.mnuUnitName[3].click();
    keys("Tab");
    EXPECT_EQ(shown(1, Unit) + shown(3, Unit), "本式");
    window->menus.mnuView.click();
    EXPECT_FALSE(window->menus.mnuUnit.enabled());
}

TEST_F(Cells, AUnitIsTakenAsItIsWrittenWhateverStandsAbove)
{
    fill(sheet(), 1, "足場", 3, 1000);
    for (const char *above : {"個", "式"}) {
        sheet().Unit(1, Side::Estimate, above);
        for (const auto &[written, unit] :
             {std::pair{"m2", "m2"}, {"m", "m"}, {"kg", "kg"}, {"L", "L"}, {"ko", "個"}, {"hon", "本"}}) {
            goTo(3, Unit);
            keys(QString("'%1' Enter '12' Enter '500' Enter").arg(written));
            EXPECT_EQ(shown(3, Unit) + ' ' + shown(3, Amount), QString(unit) + " 6,000") << written << ", " << above;
            keys("Ctrl+Y");
        }
    }
    EXPECT_EQ(told, QStringList());
    goTo(3, Unit);
    keys("'hako'");
    EXPECT_EQ(told, QStringList("単位は％になりました。ほかの単位は「表示」→「単位」で選べます"));
}

TEST_F(Cells, TheSystemsInputMethodFindsUnitsByLetterToo)
{
    typing.ComInput = false;
    // clang-format off
    const struct { const char *committed, *unit; int col; } cases[] = {
        {"ほ", "本", Quantity}, {"はこ", "ﾊｺ", Unit}, {"本", "本", Unit}, {"㎥", "ｍ\uE565", Unit}, {"ｍ²", "㎡", Unit},
    };
    // clang-format on
    for (const auto &[committed, unit, col] : cases) {
        goTo(1, Name); // Coming straight back would go on behind the last unit.
        goTo(1, Unit);
        commit(*window, committed);
        EXPECT_EQ(place().col, col) << committed;
        ASSERT_TRUE(window->editors.commit());
        EXPECT_EQ(sheet().Unit(1, Side::Estimate), unit) << committed;
    }
}

TEST_F(Cells, NoCharacterVanishesFromWhatOtherProgramsGive)
{
    typing.ComInput = false;
    const QString foreign = "㎥ m² 0–3m 50µm Ø50 ≤5 Café 𠮷野 充塡 ⼯事 カ\u3099ラス ﾛｯｸ 👷",
                  own = "ｍ\uE565 ㎡ 0－3m 50μm φ50 ≦5 Cafe 吉野 充填 工事 ガラス ﾛｯｸ 〓";
    QString text;
    const User<frmInput> user([&](frmInput &box) {
        box.txtInput.setText("");
        commit(box, foreign);
        Clipboard::setText(foreign);
        press(box, "Ctrl+V");
        press(box, "Return");
    });
    EXPECT_EQ(basQuillon::AskInput("", "", text), own + own);

    const std::function<void()> takes[] = {[&] { commit(*window, foreign); }, [&] { keys("Ctrl+V"); }};
    for (const auto &take : takes) {
        goTo(1, Name);
        goTo(1, Specification);
        take();
        doEvents();
        EXPECT_EQ(window->lblStatus.caption(), "使えない文字を〓にしました");
        ASSERT_TRUE(window->editors.commit());
        EXPECT_EQ(sheet().Form(1, Side::Estimate), own);

        window->menus.mnuFace.click();
        window->cover.txtFace[Cover::Site].setFocus();
        doEvents();
        take();
        ASSERT_TRUE(window->editors.commit());
        EXPECT_EQ(window->Face(Cover::Site), own);
        window->menus.mnuItem.click();
    }
}

TEST_F(Cells, ADittoMarkIsRedrawnWhenTheLineAboveGetsAUnitByGoingDown)
{
    sheet().Unit(2, Side::Estimate, "〃");
    window->panels.DetailAllDisp();
    keys("Ctrl+D");
    EXPECT_EQ(window->DB[0].text(rowOf(2), Unit), document().estm(0).Unit(2, Side::Estimate));
}

TEST_F(Cells, OperatorsRepeatAndApplyTheRateButNotInAFormula)
{
    fillSheet();
    company.RateTable = {Value(Money(80)), Value(QString("0 X"))};
    goTo(3, Amount);
    keys("Del '=' '*'");
    EXPECT_EQ(typed(), "800");
    keys("'=' '/' Enter");
    EXPECT_EQ(shown(7, Amount), "4,200");
    sheet().Unit(5, Side::Estimate, "");
    sheet().peace(5, Side::Estimate, "");
    goTo(rowOf(5), Quantity);
    keys("'=' Enter Ctrl+Z");
    EXPECT_EQ(sheet().Unit(5, Side::Estimate), "");
    EXPECT_TRUE(basQuillon::IsBlankZero(sheet().peace(5, Side::Estimate)));
    sheet().Unit(4, Side::Estimate, ""); // Now "=" alone makes a lump sum.
    goTo(rowOf(5), Quantity);
    keys("'=4*5' Enter");
    EXPECT_EQ(sheet().ePEACE(5, Side::Estimate), Value(Money(20)));

    goTo(1, Price);
    window->menus.conversion.mnuXferSW[3].click();
    keys("'=2*300' Enter");
    EXPECT_EQ(shown(1, Amount), "1,800");
    reopen();
    goTo(1, Price);
    EXPECT_EQ(keyin().Flag, FieldMode::Alphanumeric);
    keys("Enter");
    EXPECT_FALSE(document().file.isChanged());
    EXPECT_FALSE(document().history.canUndo());
}

TEST_F(Cells, AFormulaIsTypedAsOneWritesItWhateverWayTheColumnHas)
{
    fillSheet();
    company.RateTable = {Value(Money(80)), Value(QString("0 X"))};
    // clang-format off
    const struct { const char *typed, *stored; } cases[] = {
        {"=RL(-2,5)",    "=RL(-2,5)"},
        {"=RL(3,5)",     "=RL(3,5)"},
        {"=RL(-1,+1)",   "=RL(-1,+1)"},
        {"=4*5",         "=4*5"},
        {"=(1+2)*3",     "=(1+2)*3"},
        {"=100-20.5",    "=100-20.5"},
        {"=3.6×2.7",     "=3.6*2.7"},
        {"＝３．６÷２",  "=3.6/2"},
        {"=3x4",         "=3*4"},
        {"=-RL(1,5)/2",  "=-RL(1,5)/2"},
        {"=980",         "980"},
        {"=-5",          "-5"},
        {"=",            "200"},
        {"=*",           "160"},
        {"==RL(1,5)",    "=RL(1,5)"},
    };
    // clang-format on
    clsEstData &items = sheet();
    items.MidleTotal(4, 0);
    items.Unit(4, Side::Estimate, "個");
    items.peace(4, Side::Estimate, 2);
    for (const int way : {0, 1, 2, 3, 4})
        for (const QString before : {"", "1234"})
            for (const auto &[typed, stored] : cases) {
                SCOPED_TRACE(std::string(typed) + " in way " + std::to_string(way) + " over " + before.toStdString());
                items.price(4, Side::Estimate, before);
                goTo(rowOf(4), Price);
                window->menus.conversion.mnuXferSW[way].click();
                keys(QString("'%1' Enter").arg(typed));
                const bool repeats = !before.isEmpty() && QStringList{"=", "=*"}.contains(typed);
                if (!repeats) {
                    EXPECT_EQ(items.price(4, Side::Estimate).text(), stored);
                }
            }

    window->menus.conversion.mnuXferSW[3].click(); // Letters were for that cell.
    goTo(rowOf(1), Price);
    keys("'18e50' Enter");
    EXPECT_EQ(items.price(1, Side::Estimate), Value(Money(1850)));

    items.price(4, Side::Estimate, "");
    goTo(rowOf(4), Price);
    window->menus.conversion.mnuXferSW[1].click();
    commit(*window, "＝ＲＬ（−１、５）"); // by the system's input method
    keys("Enter");
    EXPECT_EQ(items.price(4, Side::Estimate).text(), "=RL(-1,5)");
    EXPECT_EQ(told, QStringList());
}

TEST_F(Cells, ASumWithoutAnEqualsSignMakesNoOtherNumber)
{
    fillSheet();
    for (const bool hasRate : {false, true})
        for (const QString sign : {"*", "/", "×", "÷", "＊", "x", "-", "+"}) {
            company.RateTable = {Value(Money(hasRate ? 50 : 0)), Value(QString("   "))};
            goTo(1, Quantity);
            keys("'3.6" + sign + "2.7'");
            EXPECT_EQ(basQuillon::ToCurrency(typed()), Money(sign == "-" ? -3.6 : 3.6)) << sign.toStdString();
            const QString hint =
                "入ったのは「" + typed() + "」だけです。計算するときは「=」から打ってください（=3.6*2.7）";
            keys("Enter Enter");
            EXPECT_EQ(window->lblStatus.caption(), hint);
        }
    goTo(1, Quantity);
    keys("'3.6*2.7=3.6*2.7' Enter");
    EXPECT_EQ(shown(1, Quantity), "9.72");
    goTo(1, Quantity);
    keys("'12*' Backspace '5' Enter");
    EXPECT_EQ(shown(1, Quantity), "5") << "The rate had made it 6.";
    for (const char *typed : {"'5*1' Enter", "'*' Enter"}) {
        goTo(1, Quantity);
        keys(typed);
    }
    EXPECT_FALSE(window->lblStatus.caption().contains("だけです")) << "That was about the rate before.";
    EXPECT_EQ(told, QStringList());
}

TEST_F(Cells, AFigureTellsWhatItDoesNotTake)
{
    goTo(1, Price);
    keys("'80%' Enter");
    EXPECT_EQ(window->lblStatus.caption(), "「%」は数字の欄には入りません");
    goTo(1, Price);
    keys("'1,200' Enter Enter '1' Down 'a'"); // The line that he turns to next ends it, not this one.
    EXPECT_EQ(window->lblStatus.caption(), "名称の入力");
}

TEST_F(Cells, APastedFormulaIsReadAsPeopleWriteIt)
{
    fillSheet();
    // clang-format off
    const struct { const char *pasted, *stored, *word; } cases[] = {
        {"=3.6×2.7",        "=3.6*2.7", "単価の入力"},
        {" ＝３．６＊２．７", "=3.6*2.7", "単価の入力"},
        {"3.6×2.7",         "3",        "「3.6×2.7」は数字として読めません"},
        {"12*3",            "3",        "「12*3」は数字として読めません"},
    };
    // clang-format on
    for (const auto &[pasted, stored, word] : cases) {
        sheet().peace(1, Side::Estimate, 3);
        goTo(1, Quantity);
        Clipboard::setText(pasted);
        keys("Ctrl+V Enter");
        EXPECT_EQ(sheet().peace(1, Side::Estimate).text(), stored) << pasted;
        EXPECT_EQ(window->lblStatus.caption(), word);
    }
    goTo(1, Note);
    keys("'=3×4' Tab");
    EXPECT_EQ(sheet().eNOTE(1, Side::Estimate).text(), "12");
}

TEST_F(Cells, TheProfitRateSetsTheMissingSide)
{
    fillSheet();
    showCosts();
    goTo(2, Note);
    keys("'25' Enter");
    EXPECT_EQ(sheet().LTotal(1, Side::Cost), 2250);
    goTo(2, Note);
    keys("'50%' Enter");
    EXPECT_EQ(sheet().LTotal(1, Side::Estimate), 4500);
    for (const char *meaningless : {"Del Enter", "'100' Enter"}) {
        goTo(2, Note);
        keys(meaningless);
        EXPECT_EQ(shown(2, Note), "50.0%");
    }
    EXPECT_EQ(told, QStringList{"掛け率に100%は入力できません"});

    goTo(10, Note);
    keys("'25' Enter");
    EXPECT_EQ(sheet().price(5, Side::Cost), Value(2775)) << "a hundredth of it counts";

    const Value fee("=RL(-1,5)");
    sheet().price(5, Side::Estimate, fee);
    goTo(10, Note);
    keys("'30' Enter");
    EXPECT_EQ(sheet().price(5, Side::Estimate), fee);
    EXPECT_EQ(told.size(), 2);

    goTo(1, Price);
    keys("'1000'");
    EXPECT_EQ(shown(2, Note), "25.0%");
}

TEST_F(Cells, TheProfitRateOfAnItemGoesDownToItsLines)
{
    keys("Ctrl+D Tab Tab 'ko' '2' Enter '500' Ctrl+U");
    showCosts();
    goTo(1, Amount);
    keys("'7' Del");
    EXPECT_EQ(told, QStringList(2, "下位項があるため入力できません"));
    goTo(2, Note);
    keys("'40' Enter");
    EXPECT_TRUE(told.last().startsWith("下位項を全て変更しますか") && told.last().contains("0 → 600"));
    EXPECT_EQ(shown(2, Amount), "600");
    EXPECT_EQ(total(), 1000);
}

TEST_F(Cells, TheCostQuantityFollowsWhenTheFormatSaysSo)
{
    document().cover.entry.autoCostQuantity = true;
    keys("Tab Tab 'ko' '4' Enter Shift+Tab '5' Enter");
    EXPECT_EQ(shown(2, Unit) + shown(2, Quantity), "〃5");
    sheet().peace(1, Side::Cost, 7); // It is another quantity by now.
    keys("Shift+Tab '6' Enter");
    EXPECT_EQ(shown(2, Quantity), "7");
}

TEST_F(Cells, ALineThatTakesSomethingBackTakesItsHiddenCostsBackToo)
{
    fillSheet();
    sheet().price(1, Side::Cost, 750);
    sheet().peace(1, Side::Cost, 3);
    const auto costs = [&](const char *price) {
        goTo(1, Price);
        keys(QString("'%1' Enter").arg(price));
        return sheet().LTotal(1, Side::Cost);
    };
    EXPECT_EQ(costs("-1000"), -2250);
    EXPECT_EQ(costs("-1200"), -2250);
    EXPECT_EQ(costs("1000"), 2250);
    showCosts();
    EXPECT_EQ(costs("-1000"), 2250) << "who sees them decides";
}

TEST_F(Cells, WhoTakesAPartBackTakesThatPartOfTheHiddenCosts)
{
    fillSheet();
    const auto costs = [&](int column, const char *typed) {
        goTo(1, column);
        keys(QString("'%1' Enter").arg(typed));
        return sheet().LTotal(1, Side::Cost);
    };
    sheet().price(1, Side::Cost, 750);
    sheet().peace(1, Side::Cost, 3);
    EXPECT_EQ(costs(Quantity, "-1"), -750);
    EXPECT_EQ(costs(Quantity, "3"), 2250);

    for (const Side side : bothSides) {
        sheet().Unit(1, side, "式");
        sheet().peace(1, side, 1);
        sheet().price(1, side, side == Side::Cost ? 2'000'000 : 2'909'091);
    }
    EXPECT_EQ(costs(Price, "-872727"), -600'000);
}

TEST_F(Cells, PartsAreTypedSideBySide)
{
    makeParts();
    window->menus.mnuBuiNum.click();
    keys("Tab Tab '100' Enter 'ko' '2' Enter '3' Enter");
    EXPECT_EQ(place(), (GridPlace{3, Name}));
    EXPECT_EQ(total(), 500);

    keys("Tab Tab Tab 'si' Shift+Tab Shift+Tab '9' Enter");
    EXPECT_EQ(told, QStringList{"部位別数量表示の場合、単位が｢式｣または｢％｣では単価の変更はできません"});
    window->menus.mnuBuiTotal.click();
    keys("Tab Tab '10' Enter '20' Enter");
    EXPECT_EQ(total(), 530);
    keys("Ctrl+Z");
    EXPECT_EQ(total(), 510);
    EXPECT_EQ(place(), (GridPlace{3, 4}));
}

TEST_F(Cells, OldDocumentsKeepTheirLimits)
{
    beginOldStyle();
    keys("'a' Enter Enter");
    EXPECT_EQ(place(), (GridPlace{3, Name}));
    EXPECT_EQ(shown(1, Unit) + shown(1, Quantity), "式1");

    keys("Up Ctrl+D");
    keys(QString("'%1' Tab").arg(QString(31, u'a')));
    EXPECT_EQ(std::exchange(told, {}), QStringList{"文字制限一杯です"});
    goTo(1, Note);
    keys("'i' Tab");
    EXPECT_EQ(told, QStringList{"文字列が長すぎます。(名称欄+内容欄+備考欄 <=30文字以内）"});
    EXPECT_EQ(typed(), "ｲ");
    EXPECT_FALSE(window->unload());

    keys("Del");
    showCosts();
    keys("Tab");
    EXPECT_EQ(place(), (GridPlace{2, Quantity}));
    keys("Shift+Tab");
    EXPECT_EQ(place(), (GridPlace{1, Note}));
}

TEST_F(Cells, UndoTakesTheTextFirstAndThenGoesBackCellByCell)
{
    fillSheet();
    document().history.clear();
    goTo(1, Price);
    keys("'2000' Enter");
    goTo(5, Amount);
    window->menus.conversion.mnuXferSW[3].click();
    keys("'=100*3' Enter");
    goTo(9, Note);
    keys("Enter 'a' Ctrl+Z");
    EXPECT_EQ(typed(), "");
    EXPECT_EQ(total(), 6837);

    const std::pair<const char *, int> steps[] = {{"Ctrl+Z", 6737}, {"Ctrl+Z", 3737}, {"Ctrl+Z", 3737},
                                                  {"Ctrl+Q", 6737}, {"Ctrl+Q", 6837}, {"Ctrl+Q", 6837}};
    for (const auto &[key, expected] : steps) {
        keys(key);
        EXPECT_EQ(total(), expected);
        EXPECT_EQ(basQuillon::ToCurrency(shown(7, Amount)), expected - 37);
    }
    EXPECT_EQ(place(), (GridPlace{5, Amount}));
}

TEST_F(Cells, TheAutoSaveLeavesAHalfTypedCellAlone)
{
    keys("'a' Enter Ctrl+D 'kabe'");
    ASSERT_EQ(document().file.autoSave(), Result::Done);
    EXPECT_EQ(window->panels.current(), 1);
    keys("'gami' Tab");
    reopen();
    EXPECT_EQ(document().estm(document().LinePush(0, 1)).Name(1, Side::Estimate), "ｶﾍﾞｶﾞﾐ");
}

TEST_F(Cells, ABusyDocumentKeepsTheTypedText)
{
    keys("Tab Tab 'ko' '12'");
    {
        const auto hold = document().WaitForSaving(EditingLock::Saving);
        keys("Enter");
        click(grid(), over(1, Name));
        EXPECT_EQ(place(), (GridPlace{1, Quantity}));
    }
    keys("Enter");
    EXPECT_EQ(shown(1, Quantity), "12");
}

TEST_F(Cells, AnotherWindowCommitsTheCellAndGivesItBack)
{
    keys("Tab Tab 'ko' '12'");
    list->show();
    doEvents();
    EXPECT_EQ(shown(1, Quantity), "12");
    list->unload();
    doEvents();
    EXPECT_EQ(place(), (GridPlace{1, Quantity}));
}

TEST_F(Cells, NothingChangesAReadOnlyDocument)
{
    fillSheet();
    ASSERT_TRUE(window->unload());
    DocumentToOpen locked = entry();
    locked.Locked = true;
    open(locked);
    told.clear();
    Clipboard::setText("7");
    goTo(9, Unit);
    window->menus.mnuUnitName[0].click();
    keys("Enter 'k' Del Backspace '=' Shift+Ins Enter Enter Enter Down");
    click(grid(), over(11, Name));
    EXPECT_EQ(told.count("この見積書は書込み禁止です"), 4);
    EXPECT_EQ(sheet().numEnd(), 5);
    EXPECT_FALSE(document().file.isChanged());
    EXPECT_TRUE(window->lblStatus.caption().endsWith(" >>入力できません<<"));
}

TEST_F(Cells, AMemberNeedsTheRightToTheColumnAndToNewLines)
{
    fillSheet();
    deny(Right::EditCell(DocumentKind::Estimate, Right::Column::Price, Right::Row::Estimate));
    members.PermitTable[Right::AppendLine(DocumentKind::Estimate)] = 1;
    goTo(9, Price);
    keys("'5' Down");
    EXPECT_EQ(told, QStringList({"書込み禁止です", "使用者制限の為行の追加はできません"}));
    EXPECT_EQ(place(), (GridPlace{9, Price}));
    EXPECT_EQ(total(), 3737);
}

TEST_F(Cells, EachSideHasARightOfItsOwn)
{
    using Right::Row;
    for (const Row denied : {Row::Estimate, Row::Cost}) {
        ASSERT_TRUE(window->editors.commit());
        deny(Right::EditCell(DocumentKind::Estimate, Right::Column::Price, denied));
        window->panels.showCosts(0, true);
        for (const Side side : bothSides) {
            fill(sheet(), 1, "足場", 3, 1000);
            sheet().price(1, side, 1000);
            goTo(rowOf(1, side), Price);
            keys("'5' Enter");
            const bool isDenied = (side == Side::Estimate) == (denied == Row::Estimate);
            EXPECT_EQ(sheet().price(1, side), Value(Money(isDenied ? 1000 : 5)));
        }
    }
}

TEST_F(Cells, CostsAreSeenOnlyWithTheRightToThem)
{
    fillSheet();
    showCosts();
    EXPECT_TRUE(window->panels.view().gk);
    deny(Right::ShowCosts(DocumentKind::Estimate));
    keys("Down");
    EXPECT_FALSE(window->panels.view().gk);
    window->menus.mnuFace.click();
    window->menus.mnuItem.click();
    EXPECT_FALSE(window->panels.view().gk);
    showCosts();
    goTo(3, Price);
    keys("Shift+Up Shift+Up");
    window->menus.mnuFace.click();
    window->menus.mnuPrePos.click();
    EXPECT_FALSE(window->panels.view().gk);
    for (const char *formula : {"=RL(1,4,1)", "=RL(1,4,01)", "=rl(1,4, +1)*2", "=RL(FACE(2),4)", "=TOTAL(1)",
                                "=ITEM(\t1)", "=ITTOTAL(9)EM(1)", "=FACE(2)(1,4,1)"}) {
        told.clear();
        goTo(1, Price);
        window->txtDetail[0].setText(formula);
        EXPECT_TRUE(window->editors.commit());
        EXPECT_EQ(told, QStringList("使用者制限の為原価を使う計算式は入力できません")) << formula;
    }
    told.clear();
    goTo(1, Price);
    window->txtDetail[0].setText("=RL(3,4,0)*2");
    EXPECT_TRUE(window->editors.commit());
    EXPECT_EQ(told, QStringList());
}

TEST_F(Cells, WhateverChangesTheTotalNeedsTheRightToPrices)
{
    fillSheet();
    deny(Right::EditCell(DocumentKind::Estimate, Right::Column::Price, Right::Row::Estimate));
    goTo(7, Name);
    window->menus.mnuMidleSet[0].click();
    window->menus.mnuFormat.click();
    window->menus.mnuRecalc.click();
    EXPECT_EQ(told.size(), 3);
    EXPECT_EQ(sheet().MidleTotal(4), 1);

    showCosts();
    for (const char *rate : {"'25' Enter", "'50' Enter"}) { // The first one makes the cost.
        goTo(2, Note);
        keys(rate);
        EXPECT_EQ(sheet().LTotal(1, Side::Estimate), 3000);
        EXPECT_EQ(sheet().LTotal(1, Side::Cost), 2250);
    }
}

TEST_F(Cells, ClicksOpenCellsAndAddOneLineBelow)
{
    fillSheet();
    // clang-format off
    const struct { GridPlace clicked, opened; } clicks[] = {
        {{3, Quantity}, {3, Amount}},
        {{1, Amount},   {1, Price}},
        {{7, Unit},     {7, Specification}},
        {{7, Price},    {7, Note}},
        {{0, Name},     {7, Note}},
        {{15, Name},    {11, Name}},
        {{11, Unit},    {11, Unit}},
    };
    // clang-format on
    for (const auto &[clicked, opened] : clicks) {
        click(grid(), over(clicked.row, clicked.col));
        EXPECT_EQ(place(), opened);
    }
    EXPECT_EQ(sheet().numEnd(), 6);

    doubleClick(grid(), over(7, Name));
    EXPECT_EQ(told, QStringList{"小計行では下位項を作ることはできません"});
    click(grid(), over(11, Name));
    doubleClick(window->cells.box());
    EXPECT_EQ(sheet().mLebel(), 1);
    EXPECT_EQ(place(), (GridPlace{1, Name}));
}

TEST_F(Cells, LinesAreSelectedByKeysAndMouseAndTypingGoesOn)
{
    fillSheet();
    goTo(5, Name);
    keys("Shift+Down");
    EXPECT_EQ(selected(), QList<int>({3, 3}));
    keys("Shift+Up Shift+Up Shift+Up");
    EXPECT_EQ(selected(), QList<int>({1, 3}));

    mouseDown(grid(), over(3, Number));
    mouseMove(grid(), over(7, Number));
    mouseUp(grid(), over(7, Number));
    EXPECT_EQ(selected(), QList<int>({2, 4}));
    click(grid(), over(1, Number, MouseButton::Left, Keys::Shift));
    EXPECT_EQ(selected(), QList<int>({1, 2}));
    click(grid(), over(0, Number));
    EXPECT_EQ(selected(), QList<int>({1, 5}));

    keys("'kabe' Tab");
    EXPECT_EQ(selected(), QList<int>());
    EXPECT_EQ(shown(1, Name), "ｶﾍﾞ");
}

TEST_F(Cells, AKeyFindsItsCellAfterTheWheelHasScrolledItAway)
{
    fill(sheet(), 80, "末尾", 2, 1);
    window->panels.DetailAllDisp();
    goTo(1, Quantity);
    wheel(grid(), -1200);
    EXPECT_EQ(grid().topRow(), 21);
    keys("'42' Enter");
    EXPECT_EQ(grid().topRow(), 1);
    EXPECT_EQ(shown(1, Quantity), "42");
}

TEST_F(Cells, ADraggedBorderIsStoredInCharacters)
{
    Hand hand = over(0, Name);
    hand.x = grid().colWidth(0) + grid().colWidth(Name);
    const int before = sheet().colW(Name);
    mouseDown(grid(), hand);
    hand.x += 4 * grid().font().width("感");
    mouseMove(grid(), hand);
    mouseUp(grid(), hand);
    EXPECT_EQ(place(), (GridPlace{1, Name}));
    keys("'a'");
    reopen();
    EXPECT_EQ(sheet().colW(Name), before + 4);
}
