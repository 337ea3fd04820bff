// What holds for every command of the document window, and so for the next one: the tests walk its menus.
#include "estimator.h"

#include "document/documents.h"

namespace {

// Says yes in whatever window a command opens, and closes it.
struct Clerk : Form {
    explicit Clerk(const Desk &place) : Form("Clerk", "", 1, 1), desk(place)
    {
        tick.on.tick = [this] {
            for (const auto &form : Form::all())
                if (form->visible() && form.get() != desk.window.get() && form != desk.list) {
                    press(*form, "Return");
                    form->unload();
                }
        };
        load();
    }
    ~Clerk() override { unload(); }

    const Desk &desk;
    Timer tick{this, "tick", 5};
};

struct Commands : Estimator {
    const Clerk clerk{*this};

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
        goTo(rowOf(1), Note);
        keys("'x' Enter");
        Clipboard::setText("a\tb\r\n");
        EXPECT_EQ(document().Account(), Recalculation::Consistent);
        window->panels.DetailAllDisp();
        goTo(rowOf(3), Price);
    }

    // Without the one that leaves the window.
    std::vector<MenuItem *> items() const
    {
        std::vector<MenuItem *> found;
        for (Control *control : window->controls())
            if (auto *item = dynamic_cast<MenuItem *>(control);
                item && item->contained().empty() && item->on.click && item != &menus().mnuReturn)
                found.push_back(item);
        return found;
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
        for (size_t at = 0; at < items().size(); ++at) {
            MenuItem &item = *items()[at];
            SCOPED_TRACE(qPrintable(item.name() + ' ' + item.caption()));
            menus().mnuItem.click();
            goTo(rowOf(3), Price);
            act(item);
        }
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

    void expectNoChange(MenuItem &item) const
    {
        const QString before = content();
        choose(item);
        EXPECT_EQ(difference(content(), before), "");
    }

    // Signs in somebody whose rank has these rights.
    static void enter(const char *rank, int ranks)
    {
        add("所長", "A");
        add("担当", rank);
        signIn(2);
        members.NetWork = true;
        for (const FeatureGroup &group : featureGroups())
            for (const Feature &feature : group.features)
                members.PermitTable[feature.path] = ranks;
    }
};

}

TEST_F(Commands, AreSeenStoredAndTakenBack)
{
    begin(2);
    forEachCommand([this, number = 2](MenuItem &item) mutable {
        const QString before = content();
        choose(item);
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
    enter("B", 0xFF);
    document().cover.permits[0].number = 1;
    forEachCommand([this](MenuItem &item) { expectNoChange(item); });
}

TEST_F(Commands, ChangeNothingForWhoMayNot)
{
    begin(2);
    enter("E", 1);
    forEachCommand([this](MenuItem &item) {
        if (!isWayBack(item))
            expectNoChange(item);
    });
}
