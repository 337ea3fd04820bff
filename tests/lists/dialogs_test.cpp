// What holds for every option of the dialogs of the lists, and so for the next one.
#include "desk.h"
#include "names.h"
#include "office.h"
#include "options.h"
#include "outlets.h"

#include "document/file/cover_titles.h"
#include "lists/dialogs/frmListSetting.h"
#include "lists/dialogs/frmSearch.h"

namespace {

struct ListDialogs : Desk, testing::WithParamInterface<OfferingDialog (*)(ListDialogs &)> {
    const QScopedValueRollback<decltype(now)> clock{now, [] { return QDateTime({2024, 5, 1}, {9, 5, 7}); }};
    const QScopedValueRollback<decltype(fileReply)> name{fileReply,
                                                         [](const FileQuestion &) { return "C:\\EST\\list.csv"; }};
    Outlets outlets;
    Money cost = 98765;
    const BookPlace elsewhere = BookPlace::below("D:\\EST\\DATA\\", Estimate, 0);

    void begin()
    {
        for (auto &form : basBrisk::PickForms)
            if (form)
                std::exchange(form, nullptr)->unload();
        for (const QString &path : filesIn(home))
            QFile::remove(path);
        for (const QString &settings : {basQuillon::NameFileName(), basQuillon::MemberFileName()})
            basQuillon::beginSettings(settings);
        QStringList titles = basEstimate::GetEstFaceTitle(Bill, 0);
        titles[Cover::PlannedPeriod - 1] = "見積番号";
        basQuillon::exSave(basQuillon::NameFileName(), "請求書表紙", {titles.begin(), titles.end()});
        books = {};
        books.BookMax = 1;
        books.BookTable[1].label = "支店";
        QDir(home.path()).mkpath("drives/d/EST/DATA/est");
        for (const BookPlace &place : {BookPlace::own(Estimate, 0), BookPlace::own(Bill, 0), elsewhere})
            File::replace(place.listPath(), "");
        for (int number = 0; const QString &name : {awkwardName, QString("工事3"), QString("増築*3")}) {
            ListedCover cover = coverOf(name, 1000, {{Cover::Customer, "客*3"}, {Cover::PersonInCharge, "係*3"}});
            cover.rawSums[Side::Cost] = cost;
            put(book, ++number, cover);
            File::replace(book.shelf().chart(number), "chart");
        }
        list();
        outlets.forget();
        said.clear();
    }
    QString seen() const { return (QStringList(readIn(list())) + said + outlets.taken()).join(u'\n'); }
    QString left() const { return rows() + '\n' + seen() + '\n' + contentsOf(filesIn(home)); }
};

OfferingDialog printDialog(ListDialogs &desk)
{
    return {.type = typeid(frmEstListPrint),
            .begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuListPrint.click(); },
            .left = [&] { return desk.left(); },
            .idle = {"chkUnIncome"}, // for other editions
            .prepare = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).txtEstName.setText("*3"); },
            .accept = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).cmdPrint.press(); },
            .remembers = true};
}

OfferingDialog exportDialog(ListDialogs &desk)
{
    OfferingDialog dialog = printDialog(desk);
    dialog.idle.append("chkPreview");
    dialog.accept = [](Form &form) { dynamic_cast<frmEstListPrint &>(form).cmdFile.press(); };
    return dialog;
}

OfferingDialog extractDialog(ListDialogs &desk)
{
    return {.type = typeid(frmEstListPrint),
            .begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuQueryList.click(); },
            .left = [&] { return desk.left(); },
            .idle = {"chkUnIncome", "chkCost", "chkTotal", "chkPreview"}, // They are for printing.
            .prepare = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).txtEstName.setText("*3"); },
            .accept = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).cmdPrint.press(); }};
}

OfferingDialog copyDialog(ListDialogs &desk)
{
    return {.type = typeid(frmEstCopy),
            .begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuCopy.click(); },
            .left = [&] { return desk.left(); }};
}

OfferingDialog settingsDialog(ListDialogs &desk)
{
    return {.type = typeid(frmListSetting),
            .begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuSetting.click(); },
            .left = [&] { return desk.left(); }};
}

OfferingDialog searchDialog(ListDialogs &desk)
{
    return {.type = typeid(frmSearch),
            .begin = [&] { desk.begin(); },
            .open = [] { ListDialogs::list().mnuSearch.click(); },
            .left = [&] { return desk.left(); },
            .prepare = [](Form &dialog) { dynamic_cast<frmSearch &>(dialog).txtWord.setText("*3"); },
            .accept = [](Form &dialog) { dynamic_cast<frmSearch &>(dialog).cmdDownner.press(); },
            .remembers = true};
}

}

TEST_P(ListDialogs, HaveNoOptionThatIsIdleOrStaysAfterCancelOrGivesCostsAway)
{
    OfferingDialog dialog = GetParam()(*this), again = dialog;
    deny(Right::ShowCosts(Estimate));
    members.PermitTable[Right::ShowCosts(Bill)] = 1;
    QStringList first;
    dialog.tryEach([&] {
        first.append(seen());
        EXPECT_EQ(contents(Book(elsewhere)), "") << "A document has left with its costs.";
    });
    {
        const QScopedValueRollback<Money> others(cost, 555);
        again.tryEach([&] { EXPECT_EQ(difference(seen(), first.takeFirst()), "") << "It gives costs away."; });
        again.canBeChosen.clear();
    }
    signIn(1); // He has all rights.
    dialog.tryEach();
}

INSTANTIATE_TEST_SUITE_P(All, ListDialogs,
                         testing::Values(printDialog, exportDialog, extractDialog, copyDialog, settingsDialog,
                                         searchDialog));
