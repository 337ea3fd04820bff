// Each command of the document window makes the same of the same lines, wherever they stand.
#include "menu_walk.h"

namespace {

struct Places : MenuWalk {
    static constexpr Money sheetSum = 49'390, othersSum = 500'000;

    struct Document { // Its lines stand below the first one of the breakdown.
        Money quantity = 1;
        Money others = othersSum; // what the rest of the breakdown comes to
        bool isOutlined = false;
        bool isOfParts = false;

        bool operator==(const Document &) const = default;
    };
    std::optional<Document> shown;

    Places() { create(++number); }

    void begin(const Document &of)
    {
        ASSERT_TRUE(window->editors.commit());
        document().clearSheets(document().ex);
        document().cover = {};
        fill(document().estm(0), 1, "house", of.quantity, 0);
        fill(document().estm(0), 2, "others", 1, of.others);
        sheetInFront = document().ItemPush(0, 1);
        partInFront = of.isOfParts;
        if (of.isOfParts) {
            document().estm(sheetInFront).hBui(PartMark::Head);
            document().keepHeader(sheetInFront);
            (void)document().rack.insert(sheetInFront, 1, 2);
            sheetInFront = document().ItemPush(sheetInFront, 1);
        }
        show(sheetInFront, partInFront);
        const QString outline = of.isOutlined ? "sum|heading|" : "";
        paste("a//個/20/100|b//〃/1.5/30452|c//本/13/104|" + outline + "d//㎡/4/90|e//m/2/|");
        if (of.isOutlined)
            document().rack.setKind(sheetInFront, 4, 1);
        document().Account();
        document().history.clear();
        shown = of;
        begun = content();
    }

    // What the command adds to the total. There is nothing to compare where it says why it does nothing.
    std::optional<Money> addedIn(const Document &of)
    {
        if (of != shown || content() != begun)
            begin(of);
        Clipboard::setText("x\t\t個\t3\t700\t\t\r\n");
        company.RateTable = {Money(50), "   "};
        told.clear();
        if (of.isOfParts)
            document().estm(sheetInFront).Bpos(2); // Another panel shows it.
        const Money before = total();
        const bool isOffered = give();
        const Money added = total() - before;
        return added || (isOffered && told.isEmpty()) ? std::optional(added) : std::nullopt;
    }
    void expectIn(const Document &of, Money wanted, const char *mistake)
    {
        if (const Money added = addedIn(of).value_or(wanted); added != wanted)
            ADD_FAILURE() << mistake << ": it adds " << testing::PrintToString(added) << " to the total, and not "
                          << testing::PrintToString(wanted) << '.';
    }
};

}

TEST_F(Places, MakeNoDifferenceToTheTotal)
{
    const auto act = [this] {
        const Money added = isWayBack() ? Money() : addedIn({}).value_or(0);
        if (!added)
            return;
        const bool readsOthers = addedIn({.others = othersSum + 12'347}) != added;
        expectIn({.quantity = 3, .others = othersSum - 2 * sheetSum}, readsOthers ? added : 3 * added,
                 readsOthers ? "What it makes from the whole document counts three times below a line with quantity 3"
                             : "What it makes from one sheet counts once, though the line above has quantity 3");
        expectIn({.isOutlined = true}, added, "It takes a heading or a subtotal for a line with figures");
        expectIn({.isOfParts = true}, added, "It does something else in an estimate by parts");
        window->closeUnsaved();
        create(++number);
        shown.reset();
    };
    forEachCommand(act, std::span(places).first(2));
}

// The second part has as much of each line, and nobody sees it.
TEST_F(Places, ChangeNoOtherPartWithoutAWord)
{
    const auto fillOther = [this] {
        begin({.isOfParts = true});
        goTo(rowOf(1), Name);
        paste("fee//％/5/1000|lump//式/1/300|");
        clsEstData &lines = sheet();
        for (int line = 1; line <= lines.numEnd(); ++line)
            for (const auto kind : {DataColumn::Quantity, DataColumn::Price})
                lines.Data(line, {kind, 2}, Side::Estimate, lines.Data(line, {kind, 1}, Side::Estimate));
        begun = content();
    };
    const auto ofOther = [this] {
        return document().estm(document().estm(sheetInFront).Mother).price(2, Side::Estimate);
    };
    const auto act = [&] {
        if (isWayBack())
            return;
        if (content() != begun)
            fillOther();
        const Value before = ofOther();
        Clipboard::setText("x\t\t個\t3\t700\t\t\r\n");
        company.RateTable = {Money(50), "   "};
        told.clear();
        window->notices.endLastWord();
        give();
        EXPECT_TRUE(ofOther() == before || !told.isEmpty() || !window->pctStatus.lasting.isEmpty());
    };
    fillOther();
    forEachCommand(act, std::span(places).first(2));
}
