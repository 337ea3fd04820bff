// What holds for every option of the dialogs of the lists, and so for the next one.
#include "desk.h"
#include "names.h"
#include "office.h"
#include "options.h"

#include "document/file/cover_titles.h"
#include "lists/dialogs/frmListSetting.h"
#include "lists/dialogs/frmSearch.h"
#include "shell/core/services.h"

namespace {

struct ListDialogs : Desk, testing::WithParamInterface<OfferingDialog (*)(ListDialogs &)> {
    const QScopedValueRollback<decltype(now)> clock{now, [] { return QDateTime({2024, 5, 1}, {9, 5, 7}); }};
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> engine{basBrisk::NewPrint, [this] {
                                                                        printer = std::make_shared<PrinterStandIn>();
                                                                        return printer;
                                                                    }};
    std::shared_ptr<PrinterStandIn> printer;
    static constexpr const char *cost = "98765";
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
        services.PrinterName = "PDF";
        for (int number = 0; const QString &name : {awkwardName, QString("工事3"), QString("増築*3")}) {
            ListedCover cover = coverOf(name, 1000, {{Cover::Customer, "客*3"}, {Cover::PersonInCharge, "係*3"}});
            cover.Total[Side::Cost] = QString(cost).toInt();
            put(book, ++number, cover);
            File::replace(book.shelf().chart(number), "chart");
        }
        printer = nullptr;
        said.clear();
        list();
    }
    QString left()
    {
        return rows() + '\n' + said.join(u'\n') + '\n' +
               (printer ? QString::number(int(printer->output)) + printer->lines.join(u'\n') : QString()) + '\n' +
               contentsOf(filesIn(home));
    }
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
    OfferingDialog dialog = GetParam()(*this);
    deny(Right::ShowCosts(Estimate));
    members.PermitTable[Right::ShowCosts(Bill)] = 1;
    dialog.tryEach([this] {
        QString seen = said.join(u' ') + (printer ? printer->lines.join(u' ') : QString());
        EXPECT_FALSE(seen.remove(u',').contains(cost)) << "It gives costs away.";
        EXPECT_EQ(contents(Book(elsewhere)), "") << "A document has left with its costs.";
    });
    signIn(1); // He has all rights.
    dialog.tryEach();
}

INSTANTIATE_TEST_SUITE_P(All, ListDialogs,
                         testing::Values(printDialog, extractDialog, copyDialog, settingsDialog, searchDialog));
