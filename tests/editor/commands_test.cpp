// What holds for every command of the document window, and so for the next one.
#include "menu_walk.h"

#include "document/data/cover_field.h"

#include <QRandomGenerator>

namespace {

struct Commands : MenuWalk {
    static QString withoutPayment(const QString &content)
    {
        QStringList lines = content.split(u'\n');
        for (const CoverField &each : CoverField::all | std::views::reverse)
            if (each.meaning == CoverField::WhatCame || each.field == Cover::ThisTime)
                lines.removeAt(each.field);
        return lines.join(u'\n');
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

    struct Figures { // by the names of their lines
        QStringList order;
        QMap<QString, QString> typed, amounts;
        // What no command over many lines may turn into another figure: rates, lump sums, formulas and sums from below.
        QMap<QString, QString> fixed;
    };
    Figures figures() const
    {
        Figures found;
        const auto written = [](const Value &figure) {
            return figure.text().startsWith(u'=') ? QString("a formula") : figure.text();
        };
        const clsEstData &top = document().estm(0);
        for (int line = 1; line <= top.numEnd(); ++line)
            for (const Side side : bothSides) {
                const QString name = top.Name(line, Side::Estimate), unit = top.fUnit(line, side);
                const QString of = name + (side == Side::Estimate ? "" : ", costs");
                const QString quantity = written(top.peace(line, side)), price = written(top.price(line, side));
                if (unit == "％" || unit == "式" || quantity == "a formula")
                    found.fixed["the quantity of " + of + " in " + unit] = quantity;
                if (top.hasSheetBelow(line) || price == "a formula")
                    found.fixed["the price of " + of] = price;
                if (top.line(line).side[side].unit == "〃")
                    found.fixed["what 〃 means for " + of] = unit;
                found.order += of;
                found.typed[of] = QStringList{quantity, unit, price}.join(u' ');
                found.amounts["the amount of " + of] = generalText(top.LTotal(line, side));
            }
        return found;
    }
    void expectFixed(const Figures &before) const
    {
        const Figures after = figures();
        expectSame(before.fixed, after.fixed);
        const bool hasMoved = after.order != before.order && std::ranges::is_permutation(after.order, before.order);
        if (hasMoved && after.typed == before.typed)
            expectSame(before.amounts, after.amounts);
    }
    static void expectSame(const QMap<QString, QString> &before, const QMap<QString, QString> &after)
    {
        for (const auto &[figure, value] : before.asKeyValueRange())
            if (const QString now = after.value(figure, "0"); now != "0" && now != value)
                ADD_FAILURE() << "It changes " << figure.toStdString() << ", " << value.toStdString() << ", to "
                              << now.toStdString() << '.';
    }

    QString recalculated() const
    {
        const QString before = content();
        const int found = whileClosed([this] { return document().Account(); });
        const QString after = content();
        const auto cover = [](const QString &text) { return text.section("\n.", 0, 0); };
        const auto lines = [](const QString &text) { return text.section("\n.", 1); };
        EXPECT_EQ(found, Recalculation::Consistent)
            << "A line was not reckoned anew: " << difference(lines(before), lines(after));
        EXPECT_EQ(difference(cover(before), cover(after)), "") << "The cover shows an old total.";
        return after;
    }

    // It shows something, works on something else than a document's text, or is for other editions.
    bool changesNothing() const
    {
        static const QStringList known{"mnuAllSelect", "mnuCopy",    "mnuCustomCall", "mnuCustomMake", "mnuDataWrite",
                                       "mnuDateNengo", "mnuDicDel",  "mnuDicReg",     "mnuLineCopy",   "mnuOrderList",
                                       "mnuPopUp",     "mnuPopdown", "mnuPrint",      "mnuPrintForm",  "mnuRecalc",
                                       "mnuRedo",      "mnuSave",    "mnuSiteCall",   "mnuSiteMake",   "mnuTake",
                                       "mnuTaxOff",    "mnuUnitReg", "mnuXferSW",     "mnuZip"};
        const EstimateMenus &all = menus();
        const std::vector<MenuItem *> way = wayTo(command());
        const auto isIn = [&](const MenuItem &menu) { return std::ranges::count(way, &menu) > 0; };
        return known.contains(command().name()) || !isShown(command()) || isIn(all.mnuView) || isIn(all.help.mnuHelp) ||
               isIn(all.mnuPermission);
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
    for (const FuncKey &key : typing.FuncKeys) { // "^F6", "+F6", " F6"
        const QString name = QString(key.label).replace(u'+', "Shift+").replace(u'^', "Ctrl+").trimmed();
        for (const MenuItem *item : commandsOf(*window))
            EXPECT_NE(item->shortcut(), name)
                << qPrintable(item->name()) << " takes the key from whoever converts a reading: see Typing::FuncKeys.";
    }
}

TEST_F(Commands, AreSeenStoredAndTakenBack)
{
    kind = Bill;
    members.NetWork = true;
    enter("A", 0xFF);
    add("課長", "B");
    QByteArray stored;
    const auto file = [this] { return list->takeFileName(entry(number, kind).id) + ".mit"; };
    const auto beginApproved = [&] {
        begin();
        Cover &cover = document().cover;
        cover.agree(cover.payments().withLater(100));
        cover.permits[0].number = members.ChergeTable.last().Number;
        menus().mnuSave.click();
        stored = File::content(file());
    };
    enum class Sheets { Unread, Read };
    const auto givenInStored = [&](Sheets sheets) {
        window->closeUnsaved();
        File::replace(file(), stored);
        open(entry(number, kind));
        if (sheets == Sheets::Read)
            content();
        give();
        static const QRegularExpression identity(R"(#\+\d+)"); // of a deleted line, another one each time
        return content().remove(identity);
    };
    beginApproved();
    QSet<QString> idle;
    forEachCommand([&] {
        const QString before = content();
        const Figures written = figures();
        give();
        if (content() == before) {
            if (place == places && !changesNothing())
                idle += command().name();
            if (!document().history.canUndo() || !isApproved(document().cover.permits)) // The next ones need both.
                beginApproved();
            return;
        }
        idle -= command().name();
        const QString after = recalculated();
        const bool isPayment = withoutPayment(after) == withoutPayment(before);
        EXPECT_EQ(isApproved(document().cover.permits), isPayment)
            << (isPayment ? "It takes the approval off for a payment." : "It leaves the approval.");
        EXPECT_GE(document().cover.payments().open(), 0)
            << "More has come than the bill asks for: the rest is due later.";
        for (const CoverField &each : CoverField::all)
            if (!*each.title(kind)) {
                EXPECT_EQ(window->cover.Face(each.field), "") << "It fills a field that only estimates have.";
            }
        expectFixed(written);
        if (window->panels.isOnSheet()) {
            const QStringList seen = screen();
            EXPECT_EQ(seen, screen(Drawn::Anew)) << "The window shows something else.";
        }
        if (document().history.canUndo() && !isWayBack()) {
            keys("Ctrl+Z");
            EXPECT_EQ(difference(content(), before), "") << "Ctrl+Z takes something else back.";
            keys("Ctrl+Q");
            EXPECT_EQ(difference(recalculated(), after), "") << "Ctrl+Q does something else.";
        }
        reopen();
        EXPECT_EQ(difference(content(), after), "") << "It is not stored.";
        if (const QString found = isWayBack() ? after : givenInStored(Sheets::Unread); found != after) {
            EXPECT_EQ(difference(found, givenInStored(Sheets::Read)), "")
                << "It overlooks sheets that nobody has opened yet: see clsEstimate::allSheets.";
        }
        beginApproved();
    });
    EXPECT_EQ(QStringList(idle.values()).join(' '), "")
        << "They change nothing anywhere: begin() is to give them something to do, or changesNothing() to know them.";
}

TEST_F(Commands, ChangeNothingThatWasApproved)
{
    begin();
    members.NetWork = true;
    enter("B", 0xFF);
    document().cover.permits[0].number = 1;
    forEachCommand([this] {
        expectNoChange();
        EXPECT_EQ(document().cover.permits[0].number, 1) << "It takes off the stamp of somebody who stands above.";
    });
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

TEST_F(Commands, LeaveTheLinesAloneThatAreNotSelected)
{
    begin();
    answer = Msg::noPressed; // Some ask whether the others are meant as well.
    const auto others = [this] {
        QMap<QString, QString> found = figures().typed;
        found.removeIf([](const auto &line) { return line.key().startsWith(u'3') || line.key().startsWith(u'4'); });
        return found;
    };
    const auto act = [&] {
        const QMap<QString, QString> before = others();
        read.clear();
        give();
        const bool hasDialog = !read.isEmpty(); // It says which lines are meant.
        if (place->selected && !hasDialog && !isWayBack())
            expectSame(before, others());
        recalculated();
        beginAgain();
    };
    forEachCommand(act, lines);
}

TEST_F(Commands, FillAFieldOfTheCoverAsTypingDoes)
{
    kind = Bill;
    company.TaxRate = 100;
    const auto beginAtAnotherRate = [this] {
        begin();
        window->cover.Face(Cover::Tax, "外税 税率５％");
        document().cover.agree(document().cover.payments().withLater(100));
        document().giveOut();
        begun = content();
        told.clear();
    };
    const auto fields = [this] {
        QStringList texts;
        for (const CoverField &each : CoverField::all)
            texts += CoverFields::stored(document().cover, each.field);
        for (const int followingOthers : {Cover::Total, Cover::ThisTime, Cover::Later})
            texts[followingOthers].clear();
        return texts;
    };
    beginAtAnotherRate();
    const auto act = [&] {
        const QStringList before = fields();
        give();
        const QStringList now = fields(), said = told;
        const int field = int(std::ranges::mismatch(before, now).in1 - before.begin());
        const QString after = content();
        if (after != begun)
            beginAtAnotherRate();
        if (now == before || isWayBack())
            return;
        menus().mnuFace.click();
        window->cover.txtFace[field].setFocus();
        doEvents();
        keys("Ctrl+A Delete");
        type(*window, QString(now[field]).remove(u'/'));
        keys("Enter");
        EXPECT_EQ(difference(content(), after), "") << "Who types " << now[field].toStdString() << " into "
                                                    << CoverField::of(field).title(kind) << " gets something else.";
        EXPECT_EQ(told, said) << "Who types it is told something else.";
        beginAtAnotherRate();
    };
    forEachCommand(act, std::span(places).last(1));
}

// Whatever is chosen wherever, and however often the document is saved in between: the way back leads through each
// state, and so does the way forth.
TEST_F(Commands, AreTakenBackOneByOne)
{
    const auto said = [this] {
        QString attributes;
        const std::function<void(int)> add = [&](int id) {
            const clsEstData &of = document().estm(id);
            for (const Side side : bothSides)
                attributes += of.hUnit(of.mLebel(), side);
            for (int line = 1; line <= (of.isPartHead() ? 1 : of.numEnd()); ++line)
                if (const int below = of.son(line); below > 0 && !document().estm(below).isBlank())
                    add(below);
        };
        static const QRegularExpression costUnit(
            R"(\n\S*/1/2( [^\n]*)?(?=\n))"); // A check completes it, and that is no step.
        const QString cells = content().remove(costUnit);
        add(0);
        return cells + document().flags.SetUnit + document().flags.SameUnit + attributes;
    };
    static const QStringList leaving{"mnuReturn", "mnuDataRead", "mnuTake"}; // They read the document anew.
    for (unsigned seed = 1; seed <= 8; ++seed) {
        QRandomGenerator random(seed);
        const auto any = [&](const auto &list) { return &list[random.bounded(quint32(std::size(list)))]; };
        begin();
        whileClosed([&] {
            RandomEdits(seed).edit(document(), 40);
            document().Account();
            document().history.clear();
            return 0;
        });
        window->panels.DetailAllDisp();
        QStringList states{said()}, done;
        for (int count = 0; count < 100; ++count) {
            place = random.bounded(2) ? any(places) : any(lines);
            at = random.bounded(quint32(commandsOf(*window).size()));
            if (isWayBack() || leaving.contains(command().name()) || (changesNothing() && random.bounded(8) > 0))
                continue;
            done += QString::fromStdString(here());
            give();
            if (const QString now = said(); now != states.last())
                states += now;
            if (random.bounded(4) == 0) {
                done += "saved";
                menus().mnuSave.click();
                ASSERT_EQ(difference(said(), states.last()), "") << done.join("\n").toStdString();
            }
        }
        SCOPED_TRACE(done.join("\n").toStdString());
        const auto retrace = [&](const char *key, const auto &states_) {
            QString now = said();
            for (const QString &next : states_)
                for (int presses = 0; now != next; ++presses) {
                    const QString before = now;
                    keys(key);
                    now = said();
                    ASSERT_TRUE(now == next || (now == before && presses < 30)) << key << difference(now, next);
                }
        };
        retrace("Ctrl+Z", states | std::views::reverse);
        if (!HasFatalFailure())
            retrace("Ctrl+Q", states);
        if (HasFatalFailure())
            return;
    }
}
