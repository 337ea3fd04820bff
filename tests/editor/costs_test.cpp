// Whoever may not see costs sees and gets the same from two documents that differ in nothing else.
#include "menu_walk.h"
#include "pdf.h"

namespace {

struct World : MenuWalk {
    struct Step {
        std::string command;
        bool seesCosts;
        QString outcome;
    };
    std::vector<Step> steps;
    const QRegularExpression lostLine{R"(#\+\d+)"}; // Its number is another one each time.

    explicit World(Money costs) { cost = costs; }
    void TestBody() override {}

    void walk()
    {
        kind = Bill;
        begin();
        forEachCommand([this] {
            const bool seesCosts = place->row > 0 && sideOf(place->row) == Side::Cost;
            steps.push_back({here(), seesCosts, outcome(seesCosts)});
            beginAgain();
        });
    }

    // He may not see costs, or where he sees them, not take them along.
    QString outcome(bool seesCosts)
    {
        const QScopedValueRollback<Membership> nobody(members);
        enter("C", 0xFF);
        basQuillon::SetMemberCode(members.ChergeIndex, ""); // for his stamp
        members.PermitTable[seesCosts ? Right::PrintCosts(kind) : Right::ShowCosts(kind)] = 1;
        told.clear();
        read.clear();
        window->notices.lastWord("");
        const Files before = left();
        give();

        QStringList all{Clipboard::text()};
        const Files after = left();
        for (const QString &path : changed(before, after))
            if (!path.endsWith("Store.dt")) // Its lines go back into a document, with all that they have.
                all += path.endsWith(".pdf") ? outputOf("pdftotext", {path, "-"}) : QString::fromUtf8(after[path]);
        if (!seesCosts)
            all << told << read << readIn(*window) << estimateSide();
        return all.join(u'\n').replace(lostLine, "#");
    }
    QString estimateSide() const
    {
        return whileClosed([this] {
            static const QRegularExpression notOfCosts(R"(^(?!\S+/1/\d))");
            return listed(document()).split(u'\n').filter(notOfCosts).join(u'\n');
        });
    }
};

}

TEST(Costs, AreNeitherSeenNorTakenAlongByWhoMayNot)
{
    std::vector<World::Step> one;
    {
        World first(98765);
        first.walk();
        one = std::move(first.steps);
    }
    World other(43210);
    other.walk();
    ASSERT_EQ(other.steps.size(), one.size());
    for (size_t at = 0; at < one.size(); ++at) {
        SCOPED_TRACE(one[at].command);
        EXPECT_EQ(difference(other.steps[at].outcome, one[at].outcome), "")
            << (one[at].seesCosts ? "It hands costs to who may not take them along."
                                  : "It shows costs to who may not see them.");
    }
}
