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
    DocumentKind kind = Estimate;
    Money cost = 98765, owed;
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
        book = Book(BookPlace::own(kind, 0));
        owed = 0;
        // Bills are paid in part, paid too much, settled, and credits.
        const std::tuple<QString, int, int> jobs[] = {
            {awkwardName, 1000, 300}, {"工事3", 1000, 1200}, {"増築*3", 1000, 1000}, {"返金", -50, 0}};
        for (int number = 0; const auto &[name, sum, paid] : jobs) {
            ListedCover cover = coverOf(name, sum,
                                        {{Cover::Customer, "客*3"},
                                         {Cover::PersonInCharge, "係*3"},
                                         {Cover::Tax, "税抜"},
                                         {Cover::SiteNumber, number == 0 ? "5" : ""}});
            cover.rawSums[Side::Cost] = cost;
            if (kind == Bill)
                cover.agree({.total = sum, .paid = paid});
            owed += sum - paid;
            put(book, ++number, cover);
            File::replace(book.shelf().chart(number), "chart");
        }
        list(kind);
        outlets.forget();
        said.clear();
    }
    QString seen() const { return (QStringList(readIn(list(kind))) + said + outlets.taken()).join(u'\n'); }
    QString left() const { return rows(list(kind)) + '\n' + seen() + '\n' + contentsOf(filesIn(home)); }

    // In a letter to the customer, if there is one.
    void expectToAskForAll() const
    {
        static const QRegularExpression sum(R"(合計金額 \\(-?[\d,]+))"), leftOut(R"((-?[\d,]+)円 \()");
        const QString paper = outlets.taken().join(u'\n');
        if (!paper.contains("合 計 請 求 書"))
            return;
        Money known = toMoney(sum.match(paper).captured(1)).value_or(0);
        for (const auto &each : leftOut.globalMatch(said.join(u'\n')))
            known += *toMoney(each.captured(1));
        EXPECT_EQ(known, owed) << "The letter asks for another sum than the customer owes, and nobody is told what it "
                                  "leaves out: credits and what was paid too much count, too.";
    }
};

OfferingDialog printDialog(ListDialogs &desk)
{
    return {.type = typeid(frmEstListPrint),
            .begin = [&] { desk.begin(); },
            .open = [&] { ListDialogs::list(desk.kind).mnuListPrint.click(); },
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
            .open = [&] { ListDialogs::list(desk.kind).mnuQueryList.click(); },
            .left = [&] { return desk.left(); },
            .idle = {"chkUnIncome", "chkCost", "chkTotal", "chkPreview"}, // They are for printing.
            .prepare = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).txtEstName.setText("*3"); },
            .accept = [](Form &dialog) { dynamic_cast<frmEstListPrint &>(dialog).cmdPrint.press(); }};
}

template<OfferingDialog (*dialog)(ListDialogs &)> OfferingDialog ofBills(ListDialogs &desk)
{
    desk.kind = Bill;
    return dialog(desk);
}

OfferingDialog letterDialog(ListDialogs &desk)
{
    OfferingDialog dialog = ofBills<printDialog>(desk);
    dialog.idle.append("chkPatternMatching"); // A letter is for one customer.
    dialog.left = [&desk] {
        desk.expectToAskForAll();
        return desk.left();
    };
    dialog.prepare = [](Form &form) {
        auto &letter = dynamic_cast<frmEstListPrint &>(form);
        letter.txtCustom.setText("客*3");
        letter.chkTotal.setValue(true);
    };
    return dialog;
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
                         testing::Values(printDialog, exportDialog, extractDialog, ofBills<printDialog>,
                                         ofBills<exportDialog>, ofBills<extractDialog>, letterDialog, copyDialog,
                                         settingsDialog, searchDialog));
