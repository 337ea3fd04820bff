#include "typist.h"

#include "shell/files/section_files.h"

#include <random>

namespace {

struct Walking : Typist {
    QString caption() const { return window->mdiDetail[window->panels.current()].caption(); }

    void reopenWithPanels(int panels)
    {
        books.DetailMax = {panels - 1, panels - 1};
        reopen();
    }

    void clickInTree(int item) const
    {
        window->EstTree.setListIndex(item);
        window->EstTree.on.click.raise(window->EstTree);
    }

    // Whatever way the user takes, the panel shows a living sheet and the totals stay as they are.
    void wander(unsigned seed)
    {
        const QStringList ways{"Ctrl+D", "Ctrl+D", "Ctrl+U", "Ctrl+N",   "Ctrl+B",
                               "Ctrl+J", "Ctrl+F", "Ctrl+L", "Escape 7", "Escape 3 '1-2' Return"};
        EstimateMenus &menus = window->menus;
        MenuItem *const items[] = {&menus.mnuClose,    &menus.mnuBuiNorm, &menus.mnuBuiNum,
                                   &menus.mnuBuiTotal, &menus.mnuGenka,   &menus.mnuItem};
        const Money before = total();
        std::mt19937 random(seed);
        for (int step = 0; step < 60; ++step) {
            SCOPED_TRACE(step);
            switch (random() % 4) {
            case 0: items[random() % std::size(items)]->click(); break;
            case 1: clickInTree(int(random() % unsigned(document().tree.count()))); break;
            default: keys(ways[qsizetype(random() % size_t(ways.size()))]);
            }
            ASSERT_TRUE(window->editors.isTyping());
            ASSERT_EQ(total(), before);
            if (!window->panels.isOnSheet())
                continue;
            ASSERT_FALSE(sheet().NonUse());
            ASSERT_EQ(sheet().isBelowPartHead(), window->panels.view().Bpos > 0);
        }
        reopen();
        EXPECT_EQ(total(), before);
        EXPECT_EQ(Recalculation::Result(document().Account()), Recalculation::Consistent);
    }
};

}

TEST_F(Walking, TheOldBreakdownShowsNeitherSpecificationNorPriceNorNote)
{
    beginOldStyle();
    for (const int col : {Specification, Price, Note})
        EXPECT_EQ(grid().colWidth(col), 0) << col;
    keys("Ctrl+D");
    for (const int col : {Specification, Price})
        EXPECT_GT(grid().colWidth(col), 0) << col;
}

TEST_F(Walking, AnOldStyleDocumentIsReadAgainAndWalked)
{
    beginOldStyle();
    keys("Ctrl+D");
    fill(sheet(), 1, "砕石", 2, 300);
    reopen();
    keys("Ctrl+D");
    fill(sheet(), 1, "砂", 3, 300);
    window->menus.mnuReload.click();
    EXPECT_EQ(shown(1, Name), "砕石");
    EXPECT_EQ(total(), 600);
    EXPECT_EQ(window->DB[0].text(1, Amount).trimmed(), "600");

    keys("Ctrl+U");
    window->menus.mnuReload.click();
    EXPECT_EQ(total(), 600);
    wander(1);
}

TEST_F(Walking, AStrayPartMarkIsClearedForGoodIfTheUserAgrees)
{
    keys("'kiso' Enter Enter Enter 'ko' '1' Ctrl+D");
    ASSERT_TRUE(window->editors.commit());
    fill(sheet(), 1, "砕石", 2, 300);
    reopen();
    sheet().LBui(1, PartMark::Below);
    sheet().dirty = true;
    const auto isAsked = [this] {
        reopen();
        told.clear();
        keys("Ctrl+D");
        EXPECT_EQ(total(), 600);
        return told.contains("データ不良!\r\n部位別記号が入っていますが解除しますか？");
    };
    EXPECT_TRUE(isAsked());
    keys("Ctrl+Z");
    EXPECT_TRUE(sheet().isBelowPartHead());
    keys("Ctrl+Q Ctrl+U Ctrl+D");
    EXPECT_EQ(told.size(), 1) << "Once is enough.";
    EXPECT_FALSE(isAsked());
}

TEST_F(Walking, StepsBelowAPartHeadChangeThePart)
{
    makeParts();
    const int shared = sheet().id;
    keys("Ctrl+N");
    EXPECT_EQ(sheet().id, shared);
    EXPECT_EQ(window->panels.view().Bpos, 2);
    keys("Ctrl+U");
    EXPECT_TRUE(sheet().isPartHead());
    EXPECT_EQ(place().row, rowOf(2));
    keys("Escape 3 '1-2' Return");
    EXPECT_EQ(window->panels.view().Bpos, 2);
}

TEST_F(Walking, PartsAreWalkedWithFourPanelsAndWithOne)
{
    makeParts();
    ASSERT_TRUE(window->editors.commit());
    fill(sheet(), 1, "壁", 2, 300);
    wander(2);
    reopenWithPanels(1);
    ASSERT_EQ(document().MaxDetail, 0);
    wander(3);
}

TEST_F(Walking, AWorkingCopyWithFixedWidthsComesHome)
{
    folders.RemoteUse = true;
    reopen();
    document().flags.ColFix = true;
    keys("Ctrl+D");
    EXPECT_EQ(grid().colWidth(Name), window->DB[0].colWidth(Name));
    fill(sheet(), 1, "砕石", 2, 300);
    folders.RemoteUse = false;
    reopen();
    EXPECT_EQ(total(), 600);
}

TEST_F(Walking, TheCommonZoomHoldsForTheBreakdownOfAStoredDocument)
{
    QStringList record{"0", "16777215", "255", "16777215", "1.5", "", "", "1"};
    record.resize(23);
    record += "0";
    basQuillon::WorkSave("[見積明細]", record);
    window->closeUnsaved();
    create(2);
    reopen();
    ASSERT_TRUE(document().flags.ColFix);
    EXPECT_EQ(document().Ewn(0).mds, 1.5F);
}

TEST_F(Walking, WhicheverPanelIsClosedOrMinimisedAnotherTakesTheKeys)
{
    reopenWithPanels(1);
    keys("Ctrl+D");
    window->menus.mnuFace.click();
    for (const bool closes : {true, false, true, false, false}) {
        const int panel = window->panels.current();
        MDIchild &left = window->frameOf(panel);
        if (closes)
            left.finish();
        else
            left.setWindowState(WindowState::Minimised);
        doEvents();
        EXPECT_NE(left.visible(), closes);
        EXPECT_EQ(window->panels.current(), panel == 0 ? coverPanel : 0);
        EXPECT_TRUE(window->editors.isTyping());
    }
}

TEST_F(Walking, AWindowThatWasClosedMinimisedOpensAtItsSize)
{
    window->setWindowState(WindowState::Minimised);
    EXPECT_EQ(reopen().windowState(), WindowState::Normal);
}

TEST_F(Walking, TheCoverOfAnOldStyleDocumentFitsANarrowWindow)
{
    beginOldStyle();
    window->setWidth(9000);
    reopen();
    EXPECT_LE(window->mdiFace.left() + window->mdiFace.width(), window->pctClient.innerSize().width());
}

TEST_F(Walking, TheKeysComeBackFromASecondMenu)
{
    keys("Alt+F Escape Alt+E Escape '1'");
    EXPECT_EQ(typed(), "1");
}

TEST_F(Walking, NoCommandRunsOnceTheWindowHasGone)
{
    ASSERT_TRUE(window->unload());
    window->menus.mnuTaxOut.click();
    EXPECT_EQ(document().cover.Face[Cover::Tax], "");
    EXPECT_FALSE(window->isLoaded());
}
