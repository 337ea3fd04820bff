#include "desk.h"

#include "document/view/rows.h"
#include "editor/rules/sub_items.h"

namespace {

struct Moving : Desk {
    // Three items, of which the first two have sheets; the first line of the first has a sheet again.
    Moving()
    {
        create();
        clsEstData &items = document().estm(0);
        for (int line = 1; line <= 3; ++line) {
            items.Name(line, Side::Estimate, QStringList{"仮設", "基礎", "諸経費"}[line - 1]);
            items.Unit(line, Side::Estimate, "式");
        }
        items.price(3, Side::Estimate, 5000);
        clsEstData &first = document().estm(document().ItemPush(0, 1));
        first.Name(1, Side::Estimate, "足場");
        first.Unit(1, Side::Estimate, "式");
        fill(document().estm(document().ItemPush(first.id, 1)), 1, "単管", 10, 100);
        fill(document().estm(document().ItemPush(0, 2)), 1, "砕石", 2, 300);
        reopen();
    }

    QString caption() const { return window->mdiDetail[window->panels.current()].caption(); }
    QString treeItem() const { return window->EstTree.item(window->EstTree.listIndex()); }
    void keys(std::initializer_list<const char *> names)
    {
        for (const char *name : names)
            press(*window, name);
    }
};

}

TEST_F(Moving, CaptionsAndTreeFollowDownAcrossAndUp)
{
    // clang-format off
    const struct { const char *key, *caption, *item; } steps[] = {
        {"Ctrl+D", "1>仮設",   "1.仮設"},
        {"Ctrl+D", "1.1>足場", "1.足場"},
        {"Ctrl+U", "1>仮設",   "1.仮設"},
        {"Ctrl+N", "2>基礎",   "2.基礎"},
        {"Ctrl+B", "1>仮設",   "1.仮設"},
        {"Ctrl+L", "2>基礎",   "2.基礎"},
        {"Ctrl+U", "内訳書",   "内訳書"},
    };
    // clang-format on
    for (const auto &step : steps) {
        press(*window, step.key);
        EXPECT_EQ(caption(), step.caption) << step.key;
        EXPECT_EQ(treeItem(), step.item) << step.key;
    }
    EXPECT_EQ(told, QStringList());
    EXPECT_EQ(document().Total(Side::Estimate), 6600);
}

TEST_F(Moving, GoingDownShowsInTheTreeWhatLiesFurtherBelow)
{
    keys({"Ctrl+D"});
    EXPECT_TRUE(document().tree[1].expanded);
    EXPECT_EQ(window->EstTree.item(2), "1.足場");
}

TEST_F(Moving, AStepToALineWithAPriceEndsThereAndAsksNothing)
{
    ASSERT_TRUE(window->panels.appendLine(0)); // The cursor has only been there.
    for (const char *step : {"Ctrl+F", "Ctrl+N"}) {
        keys({"Up", "Ctrl+D", step});
        EXPECT_EQ(caption(), "内訳書");
        EXPECT_EQ(window->panels.line(), 3);
        EXPECT_EQ(window->lblStatus.caption(),
                  "3行目には下位項がありません。単価に数字が入っているときは下位項を作ることはできません");
    }
    EXPECT_EQ(told, QStringList());
}

TEST_F(Moving, AnUntouchedSheetGoesWithItsPanel)
{
    ASSERT_TRUE(window->panels.appendLine(0));
    window->DB[0].setRow(rowOf(4));
    window->descent.goDown(Descent::Into::SamePanel);
    ASSERT_TRUE(document().estm(0).hasSheetBelow(4));
    window->menus.mnuClose.click();
    EXPECT_FALSE(document().estm(0).hasSheetBelow(4));
    EXPECT_EQ(caption(), "内訳書");

    press(*window, "Ctrl+L");
    EXPECT_EQ(caption(), "内訳書");
}

TEST_F(Moving, TheJumpPanelLeadsByKeysAndByPosition)
{
    keys({"Escape", "Return"});
    EXPECT_EQ(caption(), "1>仮設");
    keys({"Escape", "7", "Escape", "3"});
    type(*window, "1-1");
    keys({"Return"});
    EXPECT_EQ(caption(), "1.1>足場");
    EXPECT_FALSE(window->mdiMove.visible());

    keys({"Escape", "Escape"});
    EXPECT_TRUE(window->unUse());
    EXPECT_FALSE(list->isLocked);
}

TEST_F(Moving, APositionEndsWhereThereIsNoWayOn)
{
    // clang-format off
    const struct { const char *typed, *caption; int line; } cases[] = {
        {"b",     "2>基礎",   1},
        {"3-1",   "内訳書",   3},
        {"9-1-1", "1.1>足場", 1},
        {"2-7",   "2>基礎",   1},
        {"9",     "内訳書",   3},
    };
    // clang-format on
    for (const auto &[typed, reached, line] : cases) {
        keys({"Escape", "3"});
        EXPECT_EQ(typing.InputControl, &window->jump.txtMoveTo);
        type(*window, typed);
        keys({"Return"});
        EXPECT_EQ(caption(), reached) << typed;
        EXPECT_EQ(window->panels.line(), line) << typed;
        EXPECT_EQ(typing.InputControl, &window->txtDetail[window->panels.current()]);
    }
}

TEST_F(Moving, ReturningToASheetByTheTreeLeavesItsLineAlone)
{
    keys({"Ctrl+D", "Ctrl+U"});
    ASSERT_TRUE(window->editors.commit());
    sheet().Unit(1, Side::Estimate, "");
    sheet().peace(1, Side::Estimate, 3);
    window->EstTree.setListIndex(1);
    window->EstTree.on.click.raise(window->EstTree);
    EXPECT_EQ(caption(), "1>仮設");
    EXPECT_EQ(document().Total(Side::Estimate), 8600);
}

TEST_F(Moving, TheSumOfASheetIsNoCubicMetre)
{
    document().estm(0).Unit(3, Side::Estimate, "m3");
    document().estm(0).Name(4, Side::Estimate, "木工事");
    clsEstData &below = document().estm(document().ItemPush(0, 4));
    fill(below, 1, "柱", 10, 100);
    SubItems::completeAbove(below);
    EXPECT_EQ(document().estm(0).fUnit(4, Side::Estimate), "式");
}

TEST_F(Moving, LookingIntoAnApprovedDocumentChangesNothing)
{
    add("山田", "B");
    signIn(1);
    members.NetWork = true;
    document().cover.permits[0].number = 1;
    ASSERT_EQ(document().file.autoSave(), Result::Done);
    keys({"Ctrl+D", "Ctrl+D", "Ctrl+U", "Ctrl+N", "Ctrl+N"});
    EXPECT_EQ(told, QStringList());
    keys({"Ctrl+D"});
    EXPECT_EQ(told, QStringList{"この見積書は山田によって承認済みです"});
    EXPECT_FALSE(document().file.isChanged());
}
