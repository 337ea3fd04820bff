// What holds for every command of the document window, and so for the next one.
#include "menu_walk.h"

#include "document/data/cover_field.h"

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

    // What no command over many lines may turn into another figure: rates, lump sums, formulas and sums from below.
    // They go by the names of their lines.
    QMap<QString, QString> fixed() const
    {
        QMap<QString, QString> found;
        const clsEstData &top = document().estm(0);
        for (int line = 1; line <= top.numEnd(); ++line)
            for (const Side side : bothSides) {
                const QString name = top.Name(line, Side::Estimate), unit = top.fUnit(line, side);
                const QString of = name + (side == Side::Estimate ? "" : ", costs");
                const QString quantity = top.peace(line, side).text(), price = top.price(line, side).text();
                if (unit == "％" || unit == "式" || quantity.startsWith(u'='))
                    found["the quantity of " + of + " in " + unit] = quantity.startsWith(u'=') ? "a formula" : quantity;
                if (top.hasSheetBelow(line) || price.startsWith(u'='))
                    found["the price of " + of] = price.startsWith(u'=') ? "a formula" : price;
            }
        return found;
    }
    void expectFixed(const QMap<QString, QString> &before) const
    {
        const QMap<QString, QString> after = fixed();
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
        const auto withoutCover = [](const QString &text) { return text.mid(text.indexOf("\n.")); };
        EXPECT_EQ(found, Recalculation::Consistent)
            << "A line was not reckoned anew: " << difference(withoutCover(before), withoutCover(after));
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
}

TEST_F(Commands, AreSeenStoredAndTakenBack)
{
    kind = Bill;
    members.NetWork = true;
    enter("A", 0xFF);
    add("課長", "B");
    const auto beginApproved = [this] {
        begin();
        Cover &cover = document().cover;
        cover.agree(cover.payments().withLater(100));
        cover.permits[0].number = members.ChergeTable.last().Number;
        menus().mnuSave.click();
    };
    beginApproved();
    QSet<QString> idle;
    forEachCommand([&] {
        const QString before = content();
        const QMap<QString, QString> figures = fixed();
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
        expectFixed(figures);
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
