// What somebody's hands do by themselves, who knows a spreadsheet.
#include "typist.h"
#include "user.h"

#include "platform/system/system.h"
#include "shell/text/number_format.h"

#include <gmock/gmock.h>
#include <QMap>
#include <QRandomGenerator>

namespace {

struct Hands : Typist {
    void fillSheet()
    {
        ASSERT_TRUE(window->editors.commit());
        fill(sheet(), 1, "電磁弁", 4, 12500);
        fill(sheet(), 2, "制御盤", 2, 70000);
        window->panels.DetailAllDisp();
        window->editors.resume();
    }
    QString status() const { return window->lblStatus.caption(); }
};

}

TEST_F(Hands, AnEntrySurvivesWhatDoesNotConcernIt)
{
    fillSheet();
    const std::pair<const char *, std::function<void()>> looks[] = {
        {"the wheel", [this] { wheel(grid(), -120); }},
        {"the totals", [this] { click(window->amount); }},
        {"the frame of the totals", [this] { window->mdiAmount.setFocus(); }},
        {"a heading", [this] { click(grid(), over(0, Name)); }},
        {"a dialog",
         [this] { window->runner.showDialog({.name = "look", .changes = false, .right = std::nullopt}, [] {}); }},
        {"Ctrl+S", [this] { keys("Ctrl+S"); }},
    };
    for (const auto &[what, look] : looks)
        for (const auto &[col, typing] :
             {std::pair(Price, "'13500' Left Left Backspace"), {Name, "'kabe' Enter Left"}}) {
            goTo(1, col);
            const QString held = typed();
            keys(typing);
            const TextBox &box = window->txtDetail[window->panels.current()];
            const bool isStored = col == Price && (&look == &looks[4].second || &look == &looks[5].second);
            const auto before = isStored ? std::tuple(box.text(), 0, int(box.text().size()))
                                         : std::tuple(box.text(), box.selStart(), box.selLength());
            look();
            EXPECT_EQ(std::tuple(box.text(), box.selStart(), box.selLength()), before) << what << ' ' << typing;
            EXPECT_TRUE(box.hasFocus()) << what;
            keys("Backspace Tab Ctrl+Z");
            EXPECT_EQ(place(), (GridPlace{1, col}));
            EXPECT_EQ(typed(), isStored ? std::get<0>(before) : held)
                << "The entry is one step, in spite of " << what << ", unless the figure has been stored";
        }

    window->menus.mnuFace.click();
    TextBox &name = window->cover.txtFace[Cover::Name];
    name.setFocus();
    keys("'kabe' Enter");
    for (const char *typing : {"Left", "Down Up End Left"}) {
        keys(typing);
        const auto caret = std::pair(name.selStart(), name.selLength());
        looks[4].second();
        EXPECT_EQ(std::pair(name.selStart(), name.selLength()), caret) << typing;
    }
    const QString held = name.text();
    name.setFocus();
    keys("End Backspace");
    looks[4].second();
    keys("Backspace Tab Ctrl+Z");
    EXPECT_EQ(name.text(), held);
}

TEST_F(Hands, ATextThatWasSavedAndTakenBackLeavesNoStep)
{
    keys("'kabe' Enter Enter Enter 'ko' '12' Enter '340' Enter Enter");
    keys("'yuka' Enter Enter Enter 'ko' '3' Enter '50' Enter Enter"); // Saving makes this unit 〃.
    for (const int col : {Name, Specification, Note}) {
        goTo(1, col);
        keys("End 'x' Ctrl+S Ctrl+Z Enter Ctrl+Z");
        EXPECT_EQ(status(), "元に戻しました：単価の入力") << col;
        EXPECT_FALSE(window->panels.view().gk) << col;
        keys("Ctrl+Q");
    }
}

TEST_F(Hands, AClickBelowTheLastLineMakesTheLineInWhichOneTypes)
{
    fillSheet();
    const Money before = total();
    click(grid(), over(rowOf(5, Side::Cost), Name));
    EXPECT_EQ(place(), (GridPlace{rowOf(3), Name}));
    click(grid(), over(rowOf(6), Name)); // An empty line waits there already.
    EXPECT_EQ(sheet().numEnd(), 3);
    keys("'kabe' Enter Enter Enter 'ko' '2' Enter '800' Enter");
    EXPECT_EQ(total(), before + 1600);
    click(grid(), over(rowOf(6), Price));
    EXPECT_EQ(place(), (GridPlace{rowOf(4), Price}));
    click(grid(), over(rowOf(5), Name)); // Who wants two has them.
    EXPECT_EQ(sheet().numEnd(), 5);

    ASSERT_TRUE(window->unload());
    create(2).menus.mnuItem.click();
    makeParts();
    keys("Ctrl+U");
    ASSERT_TRUE(sheet().isPartHead());
    const QString name = sheet().Name(2, Side::Estimate);
    click(grid(), over(rowOf(5), Name));
    EXPECT_EQ(sheet().numEnd(), 2) << "Each line of it is a column elsewhere.";
    EXPECT_EQ(window->txtDetail[window->panels.current()].selLength(), 0);
    EXPECT_EQ(sheet().Name(2, Side::Estimate), name);
}

TEST_F(Hands, AnEmptySheetDoesNotBindThePriceAbove)
{
    fillSheet();
    fill(sheet(), 3, "弁箱", 3, 0);
    for (const char *stay : {"", "Down Down", "'kabe' Enter Ctrl+Y"}) {
        goTo(rowOf(3), Name);
        keys(QString("Ctrl+D %1 Ctrl+U").arg(stay));
        ASSERT_TRUE(sheet().hasSheetBelow(3));
        document().Account();
        goTo(rowOf(3), Price);
        keys("'580' Enter");
        EXPECT_EQ(sheet().LTotal(3, Side::Estimate), 3 * 580) << stay;
        EXPECT_FALSE(sheet().hasSheetBelow(3)) << stay;
        document().Account();
        EXPECT_EQ(sheet().LTotal(3, Side::Estimate), 3 * 580) << stay;
        sheet().price(3, Side::Estimate, 0);
    }
    EXPECT_EQ(told, QStringList());
}

TEST_F(Hands, EscapeTellsWhatItKeepsAndCtrlZTakesItBack)
{
    fillSheet();
    const Money before = total();
    goTo(rowOf(2), Price);
    keys("'9' Escape");
    EXPECT_EQ(status(), "欄は「9」になりました。元に戻すには Ctrl+Z を押します");
    keys("Ctrl+Z");
    EXPECT_FALSE(window->mdiMove.visible());
    EXPECT_EQ(place(), (GridPlace{rowOf(2), Price}));
    EXPECT_EQ(total(), before);
    answer = Msg::noPressed;
    keys("'9' Escape Escape"); // He may not have read it.
    EXPECT_EQ(told.size(), 1);
    keys("Ctrl+Z");
    EXPECT_EQ(total(), before);

    fill(sheet(), 3, "諸経費", 5, 150'000);
    sheet().Unit(3, Side::Estimate, "％");
    const Money withFee = total();
    goTo(rowOf(3), Unit);
    keys("'ho' Escape Escape"); // One letter has led on to the next cell.
    EXPECT_EQ(told.size(), 2);
    keys("Ctrl+Z");
    EXPECT_EQ(total(), withFee);
    sheet().price(3, Side::Estimate, 0);

    for (const auto &[figure, price] : {std::pair("'640'", 640), {"'5.8'", 5}, {"'1150'", 1150}, {"'0250'", 250}}) {
        goTo(rowOf(2), Price);
        keys(QString("'9' Escape %1 Enter").arg(figure));
        EXPECT_EQ(trunc(basQuillon::ToCurrency(sheet().price(2, Side::Estimate))), price) << "He means the figure.";
        keys("Ctrl+Z Ctrl+Z");
        EXPECT_EQ(total(), before);
    }
    goTo(rowOf(2), Price);
    keys("'9' Escape '1' Enter");
    EXPECT_EQ(window->panels.current(), coverPanel) << "One digit is still a button.";
    window->menus.mnuItem.click();
    goTo(rowOf(1), Price);
    keys("Delete Enter");
    goTo(rowOf(1), Price);
    keys("'12500' Escape '1'");
    EXPECT_EQ(window->panels.current(), coverPanel) << "Where no figure stood before, it acts at once.";
    window->menus.mnuItem.click();
    goTo(rowOf(1), Price);
    keys("Delete Enter");
    goTo(rowOf(1), Price);
    keys("'8' Escape '580' Enter");
    EXPECT_EQ(sheet().price(1, Side::Estimate), Value(Money(580))) << "Nothing costs 8 yen.";

    TextBox &name = window->cover.txtFace[Cover::Name];
    name.setFocus();
    const QString held = name.text();
    keys("'kabe' Escape");
    EXPECT_TRUE(window->mdiMove.visible());
    EXPECT_EQ(document().cover.Face[Cover::Name], "kabe");
    keys("Ctrl+Z");
    EXPECT_EQ(name.text(), held);
}

TEST_F(Hands, AUnitThatIsLeftForLaterMakesNoLumpSum)
{
    const struct {
        const char *figures;
        Money total;
        int col; // There the cursor stands.
    } cases[] = {
        {"'24' Enter '6800' Enter", 24 * 6800, Note},
        {"'24' Enter '6800' Enter Ctrl+Z '6800' Enter Enter", 24, Name}, // He means it.
        {"'52000' Enter '60000' Enter Enter", 52000, Name},
        {"'980' Enter '12' Enter Enter", 980, Name},
    };
    for (const auto &[figures, sum, col] : cases) {
        goTo(1, Name);
        keys("'kabe' Enter Enter Enter Enter " + QString(figures));
        EXPECT_EQ(std::pair(total(), place().col), std::pair(sum, col)) << figures;
        EXPECT_EQ(sheet().Note(1, Side::Estimate).isEmpty(), col == Note);
        EXPECT_EQ(sheet().Unit(1, Side::Estimate).isEmpty(), col == Note);
        ASSERT_TRUE(window->unload());
        create().menus.mnuItem.click();
    }
}

// Somebody whose finger slips at times. He takes that for undone behind two Escapes, or types on behind the first one.
struct Slips : Hands, testing::WithParamInterface<int> {
    Slips()
    {
        typing.ComInput = GetParam() % 2;
        company.TaxRate = 100;
        answer = Msg::noPressed; // as it is preset
    }
    struct Word {
        QString typed, stored;
    };
    Word word()
    {
        static const Word words[] = {{"kabe", "ｶﾍﾞ"}, {"yukasita", "ﾕｶｼﾀ"}, {"asiba", "ｱｼﾊﾞ"}, {"W900", "W900"}};
        const Word &chosen = words[random.bounded(int(std::size(words)))];
        return typing.ComInput ? chosen : Word{chosen.typed, chosen.typed};
    }
    Word figure()
    {
        const QString typed = QString::number(random.bounded(10, 5000));
        return {typed, typed};
    }
    void enter(const Word &meant, const std::function<void()> &go, const char *wrongKey, bool mayTypeOn)
    {
        go();
        switch (random.bounded(5)) {
        case 0: {
            const auto *const box = static_cast<TextBox *>(window->activeControl());
            const QString held = box->text();
            keys(QString("'%1' Escape Escape").arg(wrongKey));
            if (!window->isLoaded()) {
                open(entry()).menus.mnuItem.click();
                go();
                const QString left = static_cast<TextBox *>(window->activeControl())->text();
                EXPECT_TRUE(held.size() < 2 || left.startsWith(held))
                    << held.toStdString() << " became " << left.toStdString();
                break;
            }
            EXPECT_EQ(told.size(), 1);
            told.clear();
            keys("Ctrl+Z");
            EXPECT_EQ(box->text(), held);
            break;
        }
        case 1:
            if (mayTypeOn)
                keys(QString("'%1' Escape").arg(wrongKey));
        }
        keys("'" + meant.typed + "' Enter");
    }

    QRandomGenerator random{quint32(GetParam())};
};

TEST_P(Slips, CostNothing)
{
    constexpr int lines = 6, entries = 60;
    QString meant[lines + 1][Note + 1];
    QMap<int, QString> cover;
    for (int line = 1; line <= lines; ++line)
        fill(sheet(), line, "-", 1, 0);
    for (int each = 0; each < entries; ++each) {
        const int line = random.bounded(1, lines + 1);
        const int col = std::array<int, 5>{Name, Specification, Quantity, Price, Note}[size_t(random.bounded(5))];
        const bool isFigure = col == Quantity || col == Price;
        const Word typed = isFigure ? figure() : word();
        const QString held = meant[line][col];
        enter(
            typed, [&] { goTo(rowOf(line), col); }, isFigure ? "7" : "x", col != Quantity || !held.isEmpty());
        meant[line][col] = typed.stored;
        if (each % 5)
            continue;
        const int field = std::array<int, 4>{Cover::Name, Cover::ObjectNumber, Cover::Customer,
                                             Cover::Remarks}[size_t(random.bounded(4))];
        const Word text = word();
        enter(
            text,
            [&] {
                window->menus.mnuFace.click();
                window->cover.txtFace[field].setFocus();
            },
            "x", true);
        cover[field] = text.typed;
        window->menus.mnuItem.click();
    }
    reopen();
    for (int line = 1; line <= lines; ++line)
        for (const int col : {Name, Specification, Quantity, Price, Note}) {
            const DataColumn column = Cell(sheet(), window->panels.view(), rowOf(line), col).column;
            const QString text = sheet().Data(line, column, Side::Estimate).text();
            EXPECT_TRUE(meant[line][col].isEmpty() || text == meant[line][col]) << line << ' ' << col;
        }
    for (auto text = cover.cbegin(); text != cover.cend(); ++text)
        EXPECT_EQ(document().cover.Face[text.key()], text.value());
}

INSTANTIATE_TEST_SUITE_P(Seeds, Slips, testing::Range(1, 7));

TEST_F(Hands, CtrlYAsksBehindCtrlZAndSaysWhatItDeletes)
{
    fillSheet();
    goTo(rowOf(1), Name);
    keys("'x' Ctrl+Z"); // in the text
    answer = Msg::noPressed;
    keys("Ctrl+Y");
    goTo(rowOf(1), Price);
    keys("'7' Enter Ctrl+Z Ctrl+Y"); // in the document
    EXPECT_EQ(told.size(), 2);
    EXPECT_EQ(sheet().numEnd(), 2);
    keys("Ctrl+Q Ctrl+Y"); // Nothing is left that could be done again.
    EXPECT_EQ(told.size(), 2);
    EXPECT_EQ(status(), "「電磁弁」の行を削除しました。Ctrl+R で戻ります");
    keys("Enter 'a' Ctrl+Z");
    EXPECT_EQ(status(), "「電磁弁」の行を削除しました。Ctrl+R で戻ります") << "He is still in the line that came up.";
    keys("Ctrl+R");
    EXPECT_EQ(sheet().numEnd(), 2);
}

TEST_F(Hands, AnEqualsSignBeginsAFigureAnew)
{
    fillSheet();
    for (const char *way : {"'=2*3'", "Left '=2*3'", "'12=2*3'", "'12*3=2*3'", "'=5=2*3'"}) {
        sheet().peace(1, Side::Estimate, 145);
        goTo(rowOf(1), Quantity);
        keys(way + QString(" Enter"));
        EXPECT_EQ(shown(rowOf(1), Quantity), "6") << way;
    }
    goTo(rowOf(1), Quantity);
    TextBox &box = window->txtDetail[window->panels.current()];
    click(box);
    EXPECT_EQ(box.selLength(), box.text().size()) << "The first click takes the figure, as it does elsewhere.";
    click(box);
    EXPECT_EQ(box.selLength(), 0);
}

TEST_F(Hands, CtrlASelectsATextAndFillsOnlyFromAnEmptyCell)
{
    fillSheet();
    fill(sheet(), 3, "弁箱", 3, 0);
    sheet().price(3, Side::Estimate, "");
    window->panels.DetailAllDisp();
    const Money before = total();
    goTo(rowOf(1), Price);
    keys("Right Ctrl+A '95' Enter");
    EXPECT_EQ(total(), before - 4 * (12500 - 95));
    goTo(rowOf(3), Price);
    keys("Ctrl+A");
    EXPECT_EQ(sheet().price(3, Side::Estimate), Value(Money(70000)));
}

TEST_F(Hands, ACommandOfAnotherProgramTypesNothing)
{
    fillSheet();
    const Money before = total();
    goTo(rowOf(1), Price);
    keys("Ctrl+- Enter");
    EXPECT_EQ(total(), before);
}

TEST_F(Hands, F2GoesToTheEndOfTheText)
{
    fillSheet();
    goTo(rowOf(1), Name);
    keys("F2 '2' Enter Enter"); // The first one ends the reading.
    EXPECT_EQ(sheet().Name(1, Side::Estimate), "電磁弁2");
}

TEST_F(Hands, AFormulaOfASpreadsheetIsToldAtOnceAndBeforePrinting)
{
    fillSheet();
    fill(sheet(), 3, "諸経費", 1, 0);
    goTo(rowOf(3), Price);
    keys("'=SUM(F1:F2)*0.1' Enter");
    EXPECT_THAT(status().toStdString(), testing::HasSubstr("=RL(1,5)"));
    EXPECT_THAT(window->formulaDoubts().toStdString(), testing::HasSubstr("3行目　諸経費"));
    goTo(rowOf(3), Price);
    keys("'=RL(1,5)*0.1' Enter");
    EXPECT_EQ(window->formulaDoubts(), "");
    EXPECT_EQ(sheet().LTotal(3, Side::Estimate), 5000);
}

TEST_F(Hands, AKeyLeavesTheMarkedLineAtOnce)
{
    fillSheet();
    fill(sheet(), 3, "弁箱", 3, 100);
    window->panels.DetailAllDisp();
    const struct {
        const char *keys;
        GridPlace place;
    } ways[] = {
        {"Up", {rowOf(1), Quantity}},       {"Down", {rowOf(3), Quantity}},  {"Ctrl+Home", {rowOf(1), Quantity}},
        {"Ctrl+End", {rowOf(3), Quantity}}, {"Right", {rowOf(2), Quantity}},
    };
    for (const auto &[way, reached] : ways) {
        goTo(rowOf(2), Quantity);
        keys("Shift+Down Ctrl+C");
        ASSERT_TRUE(window->panels.hasSelection());
        keys(way);
        EXPECT_EQ(place(), reached) << way;
    }
    goTo(rowOf(2), Name);
    keys("Shift+Down Ctrl+C Down Down Ctrl+V");
    EXPECT_EQ(sheet().numEnd(), 5) << "A copy lands in the line to which the keys led.";
    EXPECT_EQ(sheet().Name(4, Side::Estimate), "制御盤");
}

TEST_F(Hands, AnotherFigureThanTheOneClickedIsNotReplaced)
{
    fillSheet();
    fill(sheet(), 3, "仮設費", 1, 52000);
    sheet().Unit(3, Side::Estimate, "式");
    window->panels.DetailAllDisp();
    const Money before = total();
    const struct {
        int line, clicked, opened;
        const char *why;
    } cases[] = {{1, Amount, Price, "金額は数量×単価です"}, {3, Quantity, Amount, "数量は 1 です"}};
    for (const auto &[line, clicked, opened, why] : cases) {
        click(grid(), over(rowOf(line), clicked));
        EXPECT_EQ(place(), (GridPlace{rowOf(line), opened}));
        keys("'19000'");
        EXPECT_THAT(status().toStdString(), testing::HasSubstr(why));
        keys("Enter");
        EXPECT_EQ(total(), before) << why;
        click(grid(), over(rowOf(line), clicked));
        click(window->txtDetail[window->panels.current()]);
        keys("'19000' Enter");
        EXPECT_NE(total(), before) << "He means it.";
        keys("Ctrl+Z");
        EXPECT_EQ(total(), before);
    }

    sheet().price(1, Side::Estimate, 0);
    window->panels.DetailAllDisp();
    click(grid(), over(rowOf(1), Amount));
    Clipboard::setText("19000\r\n28000\r\n");
    keys("Ctrl+V");
    EXPECT_EQ(sheet().price(1, Side::Estimate), Value(Money())) << "These are amounts.";
    keys("'500' Enter");
    EXPECT_EQ(sheet().price(1, Side::Estimate), Value(Money(500))) << "An empty price takes what is typed.";
}

TEST_F(Hands, ALumpSumMayBeTypedWithItsQuantity)
{
    for (const char *figures : {"'1' Enter '28000' Enter", "'28000' Enter", "'1' Tab '1' Enter"}) {
        goTo(rowOf(1), Name);
        keys("Delete 'kasetu' Enter Enter Enter Delete 'si'");
        ASSERT_EQ(place(), (GridPlace{rowOf(1), Amount}));
        keys(figures);
        EXPECT_EQ(sheet().LTotal(1, Side::Estimate), QString(figures).contains("28000") ? 28000 : 1) << figures;
        EXPECT_EQ(sheet().Note(1, Side::Estimate), "");
        sheet().price(1, Side::Estimate, 0);
    }
}

TEST_F(Hands, TheStatusLineSaysWhatOneWouldNotExpect)
{
    fillSheet();
    const struct {
        int col;
        const char *keys, *told;
    } cases[] = {
        {Name, "'580' Enter Enter", "「電磁弁」は「580」に替わりました"},
        {Unit, "Delete Enter", "単位は「式」になりました"},
        {Quantity, "Right", "次の欄へは Enter"},
    };
    for (const auto &[col, typing, word] : cases) {
        goTo(rowOf(1), col);
        keys(typing);
        EXPECT_THAT(status().toStdString(), testing::HasSubstr(word));
        goTo(rowOf(2), Name);
        keys("End 'a'");
        EXPECT_THAT(status().toStdString(), testing::Not(testing::HasSubstr(word))) << "Another line has begun.";
        keys("Ctrl+Z");
    }
}

TEST_F(Hands, FindTheWayBackToWhereTheyWentWrong)
{
    fillSheet();
    document().history.clear();
    const auto texts = [this] {
        QStringList all;
        for (int line = 1; line <= sheet().numEnd(); ++line)
            for (int column = 0; column < DataColumn::count(0); ++column)
                all += sheet().Data(line, DataColumn::ofNumber(column), Side::Estimate).text();
        while (!all.isEmpty() && (all.last().isEmpty() || all.last() == "0"))
            all.removeLast();
        return all.join(u'|');
    };
    const QString before = texts();
    goTo(1, Price);
    for (int price = 1; price <= 20; ++price) // A spreadsheet's Enter would go down.
        keys(QString("'%1' Enter").arg(17'000 + price));
    keys("Ctrl+I");
    goTo(1, Name);
    keys("Shift+Down Ctrl+Y");
    keys("Ctrl+Z");
    EXPECT_EQ(status(), "元に戻しました：行の削除");
    for (int steps = 0; steps < 30; ++steps)
        keys("Ctrl+Z");
    EXPECT_EQ(texts(), before);
    EXPECT_EQ(place(), (GridPlace{1, Price}));
}

TEST_F(Hands, AreToldOfAFigureThatReplacedAText)
{
    fillSheet();
    goTo(3, Name);
    keys("'17500' Enter Enter");
    EXPECT_EQ(status(), "「制御盤」は「17500」に替わりました。下の行へは ↓");
}

TEST_F(Hands, AreToldWhatDeletesSelectedLines)
{
    fillSheet();
    goTo(1, Price);
    keys("Shift+Down Shift+Down");
    const Money before = total();
    keys("Delete Delete Backspace");
    EXPECT_EQ(total(), before);
    EXPECT_TRUE(window->panels.hasSelection());
    EXPECT_EQ(status(), "行の削除は Ctrl+Y");
    keys("Ctrl+Y");
    EXPECT_EQ(total(), 0);
}
