// What holds for every command of the document window, and so for the next one: the tests walk its menus.
#include "estimator.h"
#include "options.h"
#include "pdf.h"

#include "document/documents.h"
#include "editor/exchange/line_store.h"
#include "printing/frmEstPrint.h"
#include "settings/exchange/frmData.h"
#include "shell/config/printers.h"

namespace {

using enum DocumentKind;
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

// All that is read in a window, in the rows of its tables that are not hidden.
QString readIn(const Form &form)
{
    const auto isSeen = [](const Control *control) {
        while (control && control->visible())
            control = control->container();
        return !control;
    };
    QStringList texts{form.caption()};
    for (const Control *control : form.controls()) {
        if (!isSeen(control))
            continue;
        texts << control->caption() << ::told(*control);
        if (const auto *grid = dynamic_cast<const Grid *>(control))
            for (int row = 0; row < grid->rows(); ++row)
                for (int col = 0; grid->rowHeight(row) > 0 && col < grid->cols(); ++col)
                    texts += grid->text(row, col);
    }
    return texts.join(u'\n');
}

struct Commands : Estimator {
    // Where somebody is when he gives a command.
    struct Place {
        const char *name;
        int panel, row, col; // on the cover: its field
        bool selects;        // the first five lines
    };
    static inline const Place places[] = {{"", 0, rowOf(3), Price, false},
                                          {" with lines selected", 0, rowOf(1), Specification, true},
                                          {" with costs selected", 0, rowOf(1, Side::Cost), Price, true},
                                          {" on the cover", coverPanel, 0, Cover::Site, false}};

    static constexpr int columns = 6; // which have rights of their own

    // What the rights guard.
    struct Content {
        QList<QStringList> lines; // the cells of each, first those of the estimate's side
        QStringList cover, stamps;
        Money total;
        QMap<QString, QByteArray> files;
    };

    QString read; // in the windows that a command has opened
    const YesMan clerk{[this](const Form &form) {
        const bool isOurs = &form == window.get() || &form == list.get();
        if (!isOurs)
            read += readIn(form);
        return isOurs || dynamic_cast<const frmData *>(&form);
    }};
    std::optional<User<frmData>> sender;
    const QScopedValueRollback<basBrisk::Factory> print{basBrisk::NewPrintDialog,
                                                        [] { return the<frmEstPrint>().shared_from_this(); }};
    const QScopedValueRollback<basBrisk::Factory> transfer{basBrisk::NewTransferDialog, [this] {
                                                               sender.emplace([](frmData &dialog) {
                                                                   dialog.cmbFileName[0].setText("C:\\sent");
                                                                   dialog.cmdSend.press();
                                                                   dialog.cmdEsc.press();
                                                               });
                                                               return std::make_shared<frmData>();
                                                           }};
    const QScopedValueRollback<basBrisk::Factory> format{
        basBrisk::NewFormatDialog, [] {
            return std::make_shared<AnsweredFormat>(
                [](FormatSettings &settings) { settings.sheetDecimals.estimate = "002"; });
        }};
    const QScopedValueRollback<decltype(basBrisk::ReadOtherData)> records{basBrisk::ReadOtherData, importSettings};
    const QScopedValueRollback<decltype(basBrisk::NewPickForm)> picker{basBrisk::NewPickForm,
                                                                       [this](basBrisk::List) { return list; }};

    Commands()
    {
        services.PrinterName = "PDF";
        basQuillon::SetPdfFileName("C:\\EST\\out.pdf");
        File::replace(importPath, "1,in,100\r\n");
        paste("merged//個/1/100|");
        reopen();
    }

    static constexpr const char *cost = "98765";

    // Each command finds something to do in the third line's price.
    void begin()
    {
        window->closeUnsaved();
        create(++number, kind).menus.mnuItem.click();
        window->cover.Face(Cover::IssueDate, "2024/04/01");
        window->cover.Face(Cover::Site, "100");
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
        sheet().peace(1, Side::Cost, 1);
        sheet().price(1, Side::Cost, Money(QString(cost).toInt()));
        Clipboard::setText("a\tb\r\n");
        EXPECT_EQ(document().Account(), Recalculation::Consistent);
        window->panels.DetailAllDisp();
        goTo(rowOf(3), Price);
        menus().mnuView.click(); // lists what the menus offer
    }

    // Whoever has changed something may take that back.
    bool isWayBack() const
    {
        const EstimateMenus &all = menus();
        const MenuItem *const item = &command();
        return item == &all.edit.mnuUndo || item == &all.edit.mnuRedo || item == &all.mnuRev || item == &all.mnuPoprev;
    }

    MenuItem &command() const { return *commandsOf(*window)[at]; } // The window may be another one by now.

    void forEachCommand(const std::function<void()> &act)
    {
        for (const Place &each : places)
            for (at = 0; at < commandsOf(*window).size(); ++at) {
                SCOPED_TRACE(qPrintable(command().name() + ' ' + command().caption() + each.name +
                                        (kind == Bill ? " in a bill" : "")));
                place = &each;
                act();
            }
    }
    void give()
    {
        if (place->panel == coverPanel) {
            menus().mnuFace.click();
            window->cover.txtFace[place->col].setFocus();
        }
        else {
            menus().mnuItem.click();
            if (const bool isOnCost = sideOf(place->row) == Side::Cost; isOnCost != window->panels.view().gk)
                window->panels.showCosts(window->panels.current(), isOnCost);
            goTo(place->row, place->col);
            if (place->selects)
                window->panels.select(1, 5);
        }
        choose(command());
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

    void expectNoChange()
    {
        const QString before = content();
        give();
        EXPECT_EQ(difference(content(), before), "");
    }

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

    // What stands beside the documents, their backups and the settings.
    using Files = QMap<QString, QByteArray>;
    Files left() const
    {
        Files files;
        for (QDirIterator each(home.path(), QDir::Files, QDirIterator::Subdirectories); each.hasNext();)
            if (const QString path = each.next();
                !path.endsWith(".mit") && (!path.endsWith(".dt") || path.endsWith("Store.dt")))
                if (QFile file(path); file.open(QFile::ReadOnly))
                    files[path] = file.readAll();
        return files;
    }
    static QStringList changed(const Files &before, const Files &after)
    {
        QStringList paths;
        for (const auto &[path, bytes] : after.asKeyValueRange())
            if (before.value(path) != bytes)
                paths += path;
        return paths;
    }

    void enterWithout(const Rights &lacking)
    {
        enter("C", 0xFF);
        basQuillon::SetMemberCode(members.ChergeIndex, ""); // for his stamp
        for (const QList<int> &right : lacking)
            members.PermitTable[right] = 1;
    }

    // Gives the command as a member who lacks these rights, and answers which ones it has taken. He may not see costs,
    // or where he sees them, not take them along.
    QList<Rights> done(const Rights &lacking)
    {
        const QScopedValueRollback<Membership> nobody(members);
        const bool seesCosts = place->row > 0 && sideOf(place->row) == Side::Cost;
        enterWithout(Rights(lacking) << (seesCosts ? Right::PrintCosts(kind) : Right::ShowCosts(kind)));
        told.clear();
        read.clear();
        window->notices.lastWord("");
        const Content before = guarded();
        give();
        const Content after = guarded();

        QString given = Clipboard::text();
        for (const QString &path : changed(before.files, after.files))
            if (!path.endsWith("Store.dt")) // Its lines go back into a document, with all that they have.
                given += path.endsWith(".pdf") ? outputOf("pdftotext", {path, "-"}) : after.files[path];
        if (!seesCosts)
            given += told.join(u'\n') + read + readIn(*window);
        given.remove(u',');
        QStringList secrets{cost};
        if (const Money costs = document().Total(Side::Cost))
            secrets << generalText(costs) << generalText(document().Total(Side::Estimate) - costs).remove(u'-');
        for (const QString &secret : secrets)
            EXPECT_FALSE(given.contains(secret)) << "It gives away costs or the gain: " << secret.toStdString();
        return rightsTo(before, after);
    }

    DocumentKind kind = Estimate;
    int number = 1;
    size_t at = 0;
    const Place *place = places;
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

TEST_F(Commands, NeedTheRightToWhatTheyDoAndGiveNoCostsAway)
{
    for (const DocumentKind each : {Estimate, Bill}) {
        kind = each;
        begin();
        forEachCommand([this] {
            const QList<Rights> needed = done({});
            if (!needed.isEmpty())
                begin();
            for (const Rights &rights : needed) {
                const QList<Rights> others = isWayBack() ? QList<Rights>() : done(rights);
                EXPECT_FALSE(others.contains(rights)) << "It does not ask for the right " << called(rights) << '.';
                if (!others.isEmpty())
                    begin();
            }
        });
    }
}
