// Each command of the document window asks for the right to what it does.
#include "menu_walk.h"

namespace {

using Rights = QList<QList<int>>; // Any one of them is enough.

std::string called(const Rights &rights)
{
    QStringList names;
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            if (rights.contains(feature.path))
                names += group.name + "の「" + feature.name + "」";
    return names.join(" / ").toStdString();
}

struct CommandRights : MenuWalk {
    static constexpr int columns = 6; // which have rights of their own

    // What the rights guard.
    struct Content {
        QList<QStringList> lines; // the cells of each, first those of the estimate's side
        QStringList cover, stamps;
        Money total;
        Files files;
    };

    void addLines(int id, QList<QStringList> &lines) const
    {
        using enum DataColumn::Kind;
        for (int line = 1; line <= document().estm(id).numEnd() && !document().estm(id).isBlank(); ++line) {
            const clsEstData &in = document().estm(id);
            QStringList cells;
            for (const Side side : bothSides)
                cells << in.Name(line, side) << in.Form(line, side) << in.fUnit(line, side)
                      << in.peace(line, side).text()
                      << (in.isPricedBelow(line) ? QString() : in.price(line, side).text())
                      << clsEstData::withoutMarks(in.Note(line, side));
            cells.replaceInStrings(QRegularExpression("^0$"), "");
            cells.replaceInStrings(QRegularExpression("^=.*RL.*"), "=RL"); // It follows its line.
            cells[0] += in.LNumbering(line) ? "" : " without a number";
            cells[4] += QString::number(in.MidleTotal(line));
            lines += cells;
            if (const int below = document().LinePush(id, line); below > 0)
                addLines(below, lines);
        }
    }
    Content guarded() const
    {
        return whileClosed([this] {
            Content found{.cover = document().cover.Face, .total = document().Total(Side::Estimate), .files = left()};
            for (const Cover::Field sum : Cover::amounts)
                found.cover[sum].clear();
            for (const Permit &stamp : document().cover.permits)
                found.stamps += QString::number(stamp.number);
            addLines(0, found.lines);
            return found;
        });
    }
    QList<Rights> rightsTo(const Content &before, const Content &after) const
    {
        QList<Rights> found;
        const auto need = [&](const Rights &rights) {
            if (!found.contains(rights))
                found.append(rights);
        };
        const auto more = after.lines.size() - before.lines.size();
        if (more > 0)
            need({Right::InsertLines(kind), Right::AppendLine(kind)});
        if (more < 0)
            need({Right::CopyOrDeleteLines(kind)});
        for (int line = 0; line < before.lines.size(); ++line) {
            const QStringList &was = before.lines[line];
            const QStringList is = more == 0                   ? after.lines[line]
                                   : after.lines.contains(was) ? was
                                                               : namesake(was, after.lines);
            for (int cell = 0; cell < is.size(); ++cell)
                if (is[cell] != was[cell])
                    need({Right::EditCell(kind, Right::Column(int(Right::Column::Name) + cell % columns),
                                          cell < columns ? Right::Row::Estimate : Right::Row::Cost)});
        }
        if (found.isEmpty() && after.total != before.total)
            need({Right::EditCell(kind, Right::Column::Price, Right::Row::Estimate)});
        if (after.cover != before.cover)
            need({Right::EditCover(kind)});
        if (after.stamps != before.stamps)
            need({Right::Approve(kind)});
        const std::pair<const char *, Right::Path> writers[] = {{"out.pdf", Right::Print(kind)},
                                                                {"sent.txt", Right::TransferData(kind)},
                                                                {"Store.dt", Right::CopyOrDeleteLines(kind)}};
        for (const QString &path : changed(before.files, after.files)) {
            const auto writer =
                std::ranges::find_if(writers, [&](const auto &each) { return path.endsWith(each.first); });
            if (writer != std::end(writers))
                need({writer->second});
            else
                ADD_FAILURE() << "It writes " << path.toStdString() << ", whose right is to be entered here.";
        }
        return found;
    }
    static QStringList namesake(const QStringList &line, const QList<QStringList> &among)
    {
        const auto found = std::ranges::find(among, line.first(), [](const QStringList &each) { return each.first(); });
        return found == among.end() ? QStringList() : *found;
    }

    void enterWithout(const Rights &lacking)
    {
        enter("C", 0xFF);
        basQuillon::SetMemberCode(members.ChergeIndex, ""); // for his stamp
        for (const QList<int> &right : lacking)
            members.PermitTable[right] = 1;
    }

    // Gives the command as a member who lacks these rights, and answers which ones it has taken.
    QList<Rights> done(const Rights &lacking)
    {
        const QScopedValueRollback<Membership> nobody(members);
        enterWithout(lacking);
        const Content before = guarded();
        give();
        return rightsTo(before, guarded());
    }
};

}

TEST_F(CommandRights, AreThoseToTheDeed)
{
    for (const DocumentKind each : {Estimate, Bill}) {
        kind = each;
        begin();
        forEachCommand([this] {
            const QList<Rights> needed = done({});
            if (!needed.isEmpty())
                beginAgain();
            for (const Rights &rights : needed) {
                const QList<Rights> others = isWayBack() ? QList<Rights>() : done(rights);
                EXPECT_FALSE(others.contains(rights)) << "It does not ask for the right " << called(rights) << '.';
                if (!others.isEmpty())
                    beginAgain();
            }
        });
    }
}
