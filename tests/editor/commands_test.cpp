// What holds for every command of the document window, and so for the next one: the tests walk its menus.
#include "estimator.h"

#include "document/documents.h"

namespace {

struct Commands : Estimator {
    const YesMan clerk{[this](const Form &form) { return &form == window.get() || &form == list.get(); }};

    // Each command finds something to do in the third line's price.
    void begin(int number)
    {
        window->closeUnsaved();
        create(number).menus.mnuItem.click();
        window->cover.Face(Cover::IssueDate, "2024/04/01");
        company.RateTable = {Money(50), "   "};
        paste("1//個/1/100|2//式|3//本/3/|4//〃/4/100|5//個/5/100|6|");
        goTo(rowOf(2), Name);
        keys("Ctrl+D");
        paste("below//個/2/100|");
        menus().mnuItem.click();
        goTo(rowOf(6), Name);
        keys("Ctrl+Y");
        goTo(rowOf(4), Name);
        menus().mnuLineCopy.click();
        goTo(rowOf(1), Specification);
        keys("'s' Enter");
        goTo(rowOf(1), Note);
        keys("'x' Enter");
        Clipboard::setText("a\tb\r\n");
        EXPECT_EQ(document().Account(), Recalculation::Consistent);
        window->panels.DetailAllDisp();
        goTo(rowOf(3), Price);
    }

    // Whoever has changed something may take that back.
    bool isWayBack(const MenuItem &item) const
    {
        const EstimateMenus &all = menus();
        return &item == &all.edit.mnuUndo || &item == &all.edit.mnuRedo || &item == &all.mnuRev ||
               &item == &all.mnuPoprev;
    }

    void forEachCommand(const std::function<void(MenuItem &)> &act)
    {
        for (const bool isForLines : {false, true})
            for (size_t at = 0; at < commandsOf(*window).size(); ++at) {
                MenuItem &item = *commandsOf(*window)[at]; // The window may be another one by now.
                SCOPED_TRACE(
                    qPrintable(item.name() + ' ' + item.caption() + (isForLines ? " with lines selected" : "")));
                menus().mnuItem.click();
                areSelected = isForLines;
                act(item);
            }
    }
    void give(MenuItem &item)
    {
        if (areSelected) {
            goTo(rowOf(1), Specification);
            window->panels.select(1, 5);
        }
        else {
            goTo(rowOf(3), Price);
        }
        choose(item);
    }

    template<class Read> auto whileClosed(const Read &read) const // the cell that is open
    {
        EXPECT_TRUE(window->editors.commit());
        const auto found = read();
        window->editors.resume();
        return found;
    }
    QString content() const
    {
        return whileClosed([this] {
            const QString withoutDate = listed(document()).section(u'\n', 1); // Its text is the window's.
            return document().cover.issueDate.toString(Qt::ISODate) + withoutDate;
        });
    }
    enum class Drawn { Before, Anew };
    QStringList screen(Drawn drawn = Drawn::Before) const
    {
        return whileClosed([&] {
            if (drawn == Drawn::Anew)
                window->panels.DetailAllDisp();
            QStringList texts;
            for (int row = 1; row < grid().rows(); ++row)
                for (int col = 0; col < grid().cols(); ++col)
                    texts += grid().text(row, col);
            return texts;
        });
    }

    void expectNoChange(MenuItem &item)
    {
        const QString before = content();
        give(item);
        EXPECT_EQ(difference(content(), before), "");
    }

    bool areSelected = false; // some lines, from a cell that holds text
};

}

TEST_F(Commands, HaveAnEffectAndAKeyOfTheirOwn)
{
    expectSoundMenus(*window);
}

TEST_F(Commands, AreSeenStoredAndTakenBack)
{
    begin(2);
    forEachCommand([this, number = 2](MenuItem &item) mutable {
        const QString before = content();
        give(item);
        const QString after = content();
        if (after == before)
            return;
        if (window->panels.isOnSheet()) {
            const QStringList seen = screen();
            EXPECT_EQ(seen, screen(Drawn::Anew)) << "The window shows something else.";
        }
        if (document().history.canUndo() && !isWayBack(item)) {
            keys("Ctrl+Z");
            EXPECT_EQ(difference(content(), before), "") << "Ctrl+Z takes something else back.";
            keys("Ctrl+Q");
        }
        reopen();
        EXPECT_EQ(difference(content(), after), "") << "It is not stored.";
        begin(++number);
    });
}

TEST_F(Commands, ChangeNothingThatWasApproved)
{
    begin(2);
    members.NetWork = true;
    enter("B", 0xFF);
    document().cover.permits[0].number = 1;
    forEachCommand([this](MenuItem &item) { expectNoChange(item); });
}

TEST_F(Commands, ChangeNothingForWhoMayNot)
{
    begin(2);
    members.NetWork = true;
    enter("E", 1);
    forEachCommand([this](MenuItem &item) {
        if (!isWayBack(item))
            expectNoChange(item);
    });
}
