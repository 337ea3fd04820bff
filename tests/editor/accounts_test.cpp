// A command over many lines says what it did and what it left. That is compared with what the document has in it before
// and after, on a sheet with every kind of line, also in one flat of two.
#include "estimator.h"

#include "shell/text/plain_number.h"

namespace {

struct Accounts : Estimator, testing::WithParamInterface<bool> {
    struct Line {
        QString name;
        BySide<SideCells> cells;
        bool isPricedBelow;
    };
    using Lines = std::map<std::pair<int, int>, Line>; // by sheet and number

    Accounts()
    {
        company.RateTable = {Value(Money(110)), Value(QString("   "))};
        if (GetParam()) {
            keys("'house'");
            makeParts();
        }
        top = sheet().id;
        paste("paint//㎡/2/100|move//式/1/700|door//個/3/=120*2|like paint//㎡/4/=RL(1,4)|by count//個/2/=RL(1,3)*50|"
              "room//個/2/|fee//％/10/5000|title|sum|last//㎡/1/10|");
        goTo(rowOf(9), Name);
        menus().mnuMidleSet[1].click();
        goTo(rowOf(6), Name);
        keys("Ctrl+D");
        paste("part of it//個/3/20|");
        for (int line = 1; line <= document().estm(top).numEnd() && GetParam(); ++line)
            for (const DataColumn::Kind kind : {DataColumn::Quantity, DataColumn::Price})
                if (const Value first = document().estm(top).Data(line, {kind, 1}, Side::Estimate);
                    first != Value(Money()) && !document().estm(top).isPricedBelow(line))
                    document().estm(top).Data(line, {kind, 2}, Side::Estimate, first);
        document().Account();
        goToPrice(1);
    }

    void goToPrice(int line) const
    {
        ASSERT_TRUE(window->editors.commit());
        window->panels.show(0, top, GetParam() ? 1 : 0);
        window->panels.makeCurrent(0);
        window->panels.aim(rowOf(line), Price);
        window->editors.resume();
    }

    Lines lines() const
    {
        Lines found;
        for (int id = 0; id <= document().UboundEstm(); ++id)
            for (int line = 1; line <= document().estm(id).numEnd() && !document().estm(id).NonUse(); ++line) {
                const clsEstData &sheet = document().estm(id);
                found[{id, line}] = {sheet.Name(line, Side::Estimate), sheet.line(line).side,
                                     sheet.isPricedBelow(line) || sheet.isPartHead()};
            }
        return found;
    }

    static bool isOther(const Line &before, const Line &after)
    {
        const auto figures = [](const Line &line) {
            QStringList texts;
            for (const Side side : bothSides) {
                texts += line.cells[side].parts.empty() ? line.cells[side].price.text() : QString();
                for (const PartCells &part : line.cells[side].parts)
                    texts += part.peace.text() + ' ' + part.price.text();
            }
            return texts;
        };
        return !after.isPricedBelow && figures(before) != figures(after);
    }

    // Each line that was meant has another amount or price afterwards, or it is named.
    void check(const char *command, bool isWhole, const std::function<void()> &give)
    {
        SCOPED_TRACE(command);
        const Lines before = lines();
        const Money was = total();
        told.clear();
        give();
        const Lines after = lines();
        const QString left = told.filter("そのままです").join(u' '), done = window->pctStatus.lasting;
        int changed = 0;
        bool reachesOther = false;
        for (const auto &[place, line] : after) {
            const Line &former = before.at(place);
            const SideCells &now = line.cells.estimate, &then = former.cells.estimate;
            changed += isOther(former, line);
            reachesOther = reachesOther || (now.parts.size() > 1 && now.parts[1].amount != then.parts[1].amount);
            const bool isMeant = (isWhole || place.first == top) && then.amount;
            const bool stays = now.amount == then.amount && !isOther(former, line);
            EXPECT_EQ(left.contains("　" + line.name + "　"), isMeant && stays)
                << line.name.toStdString() << ": " << then.amount.number() << " → " << now.amount.number() << "\n"
                << left.toStdString();
        }
        const QString sums = QString("合計 %1 → %2").arg(basQuillon::toldAmount(was), basQuillon::toldAmount(total()));
        EXPECT_TRUE(done.startsWith(QString::number(changed) + "行の")) << changed << done.toStdString();
        EXPECT_EQ(done.contains(sums), was != total()) << sums.toStdString() << " " << done.toStdString();
        EXPECT_EQ(done.contains("ほかの部位"), reachesOther) << done.toStdString();
        goToPrice(1);
        keys("Ctrl+Z");
        EXPECT_EQ(total(), was);
        window->notices.endLastWord();
    }

    int top;
};

}

TEST_P(Accounts, AgreeWithWhatHasChanged)
{
    check("Ctrl+M", false, [this] { keys("Ctrl+M"); });
    check("divide", false, [this] { menus().mnuChDevide.click(); });
    check("clear", false, [this] { menus().mnuChDel.click(); });
    for (const bool isWhole : {false, true})
        for (const auto operation : {frmRate::Multiply, frmRate::Clear})
            check(isWhole ? "all" : "this sheet", isWhole, [&] {
                setRate([&](frmRate &dialog) {
                    dialog.txtCherge.setText("105");
                    dialog.chkRound.setValue(false);
                    dialog.optPlay[operation].setValue(true);
                    dialog.optAll.setValue(isWhole);
                });
            });
}

INSTANTIATE_TEST_SUITE_P(OrdinaryAndInOneFlat, Accounts, testing::Bool());
