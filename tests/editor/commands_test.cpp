// What holds for every command of the document window, and so for the next one.
#include "menu_walk.h"

#include "document/data/formula.h"
#include "shell/text/number_format.h"

namespace {

struct Commands : MenuWalk {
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

    // The fifth line's price follows the fourth line.
    bool keepsFormula() const
    {
        const clsEstData &top = document().estm(0);
        return std::ranges::all_of(std::views::iota(1, top.numEnd() + 1), [&](int line) {
            const Value price = top.price(line, Side::Estimate);
            return top.Name(line, Side::Estimate) != "5" || basQuillon::IsBlankZero(price) || Formula::refers(price);
        });
    }

    void expectNoChange()
    {
        const QString before = content();
        give();
        EXPECT_EQ(difference(content(), before), "");
    }
};

}

TEST_F(Commands, HaveAnEffectAndAKeyOfTheirOwn)
{
    expectSoundMenus(*window);
}

TEST_F(Commands, AreSeenStoredAndTakenBack)
{
    begin();
    forEachCommand([this] {
        const QString before = content();
        give();
        const QString after = content();
        if (after == before) {
            if (!document().history.canUndo()) // The next ones would not be asked for their way back.
                begin();
            return;
        }
        EXPECT_TRUE(keepsFormula()) << "It turns a formula into a figure.";
        if (window->panels.isOnSheet()) {
            const QStringList seen = screen();
            EXPECT_EQ(seen, screen(Drawn::Anew)) << "The window shows something else.";
        }
        if (document().history.canUndo() && !isWayBack()) {
            keys("Ctrl+Z");
            EXPECT_EQ(difference(content(), before), "") << "Ctrl+Z takes something else back.";
            keys("Ctrl+Q");
        }
        reopen();
        EXPECT_EQ(difference(content(), after), "") << "It is not stored.";
        begin();
    });
}

TEST_F(Commands, ChangeNothingThatWasApproved)
{
    begin();
    members.NetWork = true;
    enter("B", 0xFF);
    document().cover.permits[0].number = 1;
    forEachCommand([this] { expectNoChange(); });
}

TEST_F(Commands, ChangeNothingForWhoMayNot)
{
    begin();
    members.NetWork = true;
    enter("E", 1);
    forEachCommand([this] {
        if (!isWayBack())
            expectNoChange();
    });
}
