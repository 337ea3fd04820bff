// What somebody's hands do by themselves, who knows a spreadsheet.
#include "typist.h"
#include "user.h"

#include <gmock/gmock.h>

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
            const bool isCommand = &look == &looks[4].second;
            const bool isStored = col == Price && (isCommand || &look == &looks[5].second);
            const auto before = isStored ? std::tuple(box.text(), 0, int(box.text().size()))
                                         : std::tuple(box.text(), box.selStart(), box.selLength());
            look();
            EXPECT_EQ(std::tuple(box.text(), box.selStart(), box.selLength()), before) << what << ' ' << typing;
            EXPECT_TRUE(box.hasFocus()) << what;
            keys("Backspace Tab Ctrl+Z");
            EXPECT_EQ(place(), (GridPlace{1, col}));
            EXPECT_EQ(typed(), isStored && isCommand ? std::get<0>(before) : held)
                << "The entry is one step, in spite of " << what << ", unless a command has stored the figure";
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

TEST_F(Hands, AClickFarBelowTheLastLineReplacesNothing)
{
    fillSheet();
    const Money before = total();
    for (const int row : {rowOf(4), rowOf(5, Side::Cost)})
        for (const int col : {Name, Quantity, Price}) {
            click(grid(), over(row, col));
            EXPECT_EQ(sheet().numEnd(), 2);
            EXPECT_EQ(window->cells.cell()->line, 2);
            EXPECT_EQ(window->txtDetail[window->panels.current()].selLength(), 0);
            keys("'9'");
            EXPECT_EQ(total(), before);
        }
    EXPECT_EQ(sheet().Name(2, Side::Estimate), "制御盤");
    click(grid(), over(rowOf(3), Price));
    ASSERT_EQ(sheet().numEnd(), 3);
    click(grid(), over(rowOf(6), Price)); // There is an empty line already.
    EXPECT_EQ(place(), (GridPlace{rowOf(3), Name}));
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

    window->menus.mnuFace.click();
    TextBox &name = window->cover.txtFace[Cover::Name];
    name.setFocus();
    const QString held = name.text();
    keys("'kabe' Escape");
    EXPECT_EQ(name.text(), held);
    EXPECT_FALSE(window->mdiMove.visible());
    keys("Escape");
    EXPECT_TRUE(window->mdiMove.visible());
    EXPECT_EQ(document().cover.Face[Cover::Name], held);
}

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
