#include "desk.h"
#include "menus.h"
#include "names.h"
#include "office.h"
#include "options.h"
#include "outlets.h"

#include "document/file/held_file.h"
#include "document/file/working_copy.h"
#include "document/pricing/tax.h"
#include "input/clsKeyin.h"
#include "lists/dialogs/frmEstNew.h"
#include "lists/dialogs/frmListSetting.h"
#include "lists/runs/disk_transfer.h"
#include "platform/forms/termination.h"
#include "platform/system/system.h"
#include "shell/config/printers.h"
#include "shell/core/services.h"
#include "shell/files/stuck_server.h"

#include <QDir>
#include <QFile>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

MATCHER_P(Begins, text, "")
{
    return arg.startsWith(text);
}

MATCHER_P(Ends, text, "")
{
    return arg.endsWith(text);
}

struct AtTheList : Desk {
    void makeNew(const QString &number = {})
    {
        clerk->on<frmEstNew>([number](frmEstNew &dialog) {
            if (!number.isEmpty())
                dialog.txtNumber.setText(number);
            dialog.cmdHierarchy.press();
        });
    }
    void whenAsked(const QString &part, const std::function<void()> &meanwhile)
    {
        answer = [=, done = false](const QString &text) mutable {
            if (text.contains(part) && !std::exchange(done, true))
                meanwhile();
            return 0;
        };
    }
    void extract(const QString &name)
    {
        clerk->on<frmEstListPrint>([name](frmEstListPrint &dialog) {
            dialog.txtEstName.setText(name);
            dialog.cmdPrint.press();
        });
        list().mnuQueryList.click();
    }
    void copy(const std::function<void(frmEstCopy &)> &choose)
    {
        clerk->on<frmEstCopy>([choose](frmEstCopy &dialog) {
            choose(dialog);
            dialog.Ok.press();
        });
        list().mnuCopy.click();
    }
    void settings(int inBook, const QString &old)
    {
        clerk->on<frmListSetting>([=](frmListSetting &dialog) {
            dialog.cmbBisy.setListIndex(inBook);
            dialog.txtBetu.setText(old);
            dialog.cmdOk.press();
        });
        list().mnuSetting.click();
    }
};

// What holds for every command of the list, and so for the next one.
struct ListMenus : AtTheList {
    const QScopedValueRollback<decltype(now)> clock{now, [] { return QDateTime({2024, 5, 1}, {9, 5, 7}); }};
    std::unique_ptr<YesMan> yesMan;
    Outlets outlets;
    std::set<QString> read; // in the windows that a command has opened

    void SetUp() override
    {
        AtTheList::SetUp();
        DocumentStandIn::readsBack = false; // A repair leaves each file as it is.
    }
    void TearDown() override
    {
        yesMan.reset();
        AtTheList::TearDown();
    }

    static ListedCover usual(Money costs = 777)
    {
        ListedCover cover = coverOf("", 1000, {{Cover::Customer, awkwardName}});
        cover.rawSums[Side::Cost] = costs;
        return cover;
    }
    void begin(int documents, ListedCover cover = usual(), DocumentKind kind = Estimate)
    {
        yesMan.reset();
        for (const auto &form : basBrisk::PickForms)
            if (form)
                form->unload();
        QDir(home.path() + "/drives/c/EST/DATA").removeRecursively();
        for (const DocumentKind each : {Estimate, Bill}) {
            Folder::makeAll(each == Estimate ? folders.EstPath : folders.BilPath);
            File::replace(BookPlace::own(each, 0).listPath(), "");
        }
        Book filled(BookPlace::own(kind, 0));
        for (int number = 1; number <= documents; ++number) {
            cover.fields[Cover::Name] = "工事" + QString::number(number) + awkwardName;
            put(filled, number, cover);
        }
        list(kind);
        outlets.forget();
        read.clear();
        said.clear();
    }
    static void forEachCommand(const Form &window, const std::function<void(MenuItem &)> &act)
    {
        for (MenuItem *item : commandsOf(window)) {
            SCOPED_TRACE(qPrintable(item->name() + ' ' + item->caption()));
            if (isShown(*item))
                act(*item);
        }
    }
    void click(MenuItem &item)
    {
        yesMan = std::make_unique<YesMan>([this](const Form &form) {
            const bool isList = dynamic_cast<const ListFrame *>(&form);
            if (!isList)
                readWindow(form);
            return isList;
        });
        item.click();
        doEvents();
        yesMan.reset();
        EXPECT_EQ(said.filter("error"), QStringList());
    }

    void readWindow(const Form &form)
    {
        if (form.visible() && !dynamic_cast<const frmStatus *>(&form)) // which counts as fast as it can
            read.insert(readIn(form));
    }

    // All that somebody comes to know in a list of such documents, and by a command. Their own folders hold more than
    // that, and settings say how the window stood.
    QString learned(DocumentKind kind, const ListedCover &documents, const QString &command = {})
    {
        for (auto &form : basBrisk::PickForms)
            if (const auto old = std::exchange(form, nullptr))
                old->unload();
        File::remove(basQuillon::NameFileName()); // Some commands change the window for good.
        basQuillon::beginSettings(basQuillon::NameFileName());
        begin(3, documents, kind);
        if (!command.isEmpty())
            click(dynamic_cast<MenuItem &>(*list(kind).control(command)));
        for (const auto &document : basEstimate::EstmForms()) {
            readWindow(*document);
            document->unload();
        }
        list(kind);
        for (const auto &form : Form::all())
            readWindow(*form);
        QStringList all = heard() + outlets.taken() + QStringList(read.begin(), read.end());
        static const QRegularExpression aside(R"(/DATA/(est|bil)/|/(Back\.mit|Name\.dt)$)");
        for (const auto &[path, bytes] : home.files().asKeyValueRange())
            if (!path.contains(aside))
                all += path + ' ' + bytes.toPercentEncoding();
        return all.join(u'\n');
    }
    void expectTheSame(DocumentKind kind, const ListedCover &some, const ListedCover &others, const char *mistake,
                       const QString &exception = {})
    {
        ASSERT_EQ(difference(learned(kind, some), learned(kind, others)), "") << "A column: " << mistake;
        forEachCommand(*std::make_shared<frmEstimatePick>(kind), [&](MenuItem &item) {
            if (item.name() == exception)
                return;
            const auto learnedFrom = [&](const ListedCover &documents, bool later) {
                const QScopedValueRollback time(YesMan::hesitates, later);
                return learned(kind, documents, item.name());
            };
            const QString first = learnedFrom(some, false);
            const std::string found = difference(first, learnedFrom(others, true));
            EXPECT_EQ(found, "") << (found.empty() || learnedFrom(some, true) == first ? mistake : tickMistake);
        });
    }

    QList<std::pair<PickEntry, QByteArray>> allBut(int chosen) const
    {
        QList<std::pair<PickEntry, QByteArray>> found;
        for (int number = 1; number <= 3; ++number)
            if (number != chosen)
                found.append({entry(number), File::content(book.shelf().takeFileName(number) + ".mit")});
        return found;
    }
};

}

TEST_F(AtTheList, TheFirstDocumentGetsItsNumberAndItsRow)
{
    makeNew();
    clerk->types("100");
    list().btnNew.press();
    ASSERT_TRUE(document() && document()->visible());
    EXPECT_EQ(std::tuple(document()->opened().ex, document()->opened().Append, rows()), std::tuple(2, true, ">100!"));
    document()->cover = coverOf("倉庫", 1000, {{Cover::Tax, "外税 税率10%"}});
    document()->unload();
    EXPECT_EQ(list().EB.cells(1, 0, 1, 2).clip(), "100 \t倉庫\t1,100*");
    EXPECT_EQ(rows(), ">100");

    for (const char *wished : {"40", "170", "16777216"}) {
        makeNew(wished);
        list().mnuNew.click();
    }
    EXPECT_EQ(rows(), "100 101! >170!");
    EXPECT_THAT(heard(), ElementsAre("101番より前の番号は使えません。101番で作ります。", "番号は16777215までです",
                                     "見積書は開けません"));
}

TEST_F(AtTheList, ANewNumberGivesWayToAStrayFileAndToAnotherStation)
{
    fill(book, {1});
    FileHead::FaceWrite(folders.EstPath + "Mi2.mit", coverOf("残り"));
    answer = [](const QString &) { return Msg::noPressed; };
    makeNew();
    list().mnuNew.click();
    EXPECT_EQ(std::tuple(contents(book), nameIn(book.shelf().find(2))), std::tuple("1.工事1", "残り"));

    whenAsked("既存の", [this] { book.addNew(2, ito); });
    makeNew();
    list().mnuNew.click();
    EXPECT_EQ(rows(), "1 2! >3!");
    EXPECT_TRUE(File::exists(folders.EstPath + "Mi2.bak"));
}

TEST_F(AtTheList, AnOfficeIsAskedOnceHowNewDocumentsAreTaxed)
{
    const auto forgetUsualTax = [] {
        for (const char *section : {"見積書表紙内容", "請求書表紙内容"})
            storeForOffice(section, {});
    };
    const auto taxOfNew = [&](DocumentKind kind) {
        makeNew();
        list(kind).mnuNew.click();
        const QString tax = document()->Face(Cover::Tax);
        document()->closeUnsaved();
        return tax;
    };
    Book bills(BookPlace::own(Bill, 0));
    fill(book, {1});
    fill(bills, {1});
    const auto asks = [](const char *title) { return Begins(QString("これから作る%1の消費税は").arg(title)); };
    forgetUsualTax();
    EXPECT_EQ(taxOfNew(Estimate), "外税 税率１０％");
    EXPECT_EQ(taxOfNew(Estimate), "外税 税率１０％");
    EXPECT_EQ(taxOfNew(Bill), "外税 税率１０％");
    EXPECT_THAT(heard(), ElementsAre(asks("見積書")));

    forgetUsualTax();
    answer = [](const QString &) { return Msg::noPressed; }; // 税抜
    EXPECT_EQ(taxOfNew(Estimate), "税抜");
    answer = {};
    EXPECT_EQ(taxOfNew(Bill), "外税 税率１０％") << "Whoever writes estimates without tax bills it.";
    EXPECT_THAT(heard(), ElementsAre(asks("見積書"), asks("請求書")));

    forgetUsualTax();
    answer = [](const QString &) { return Msg::cancelPressed; };
    const int before = book.read().count();
    makeNew();
    list().mnuNew.click();
    EXPECT_EQ(book.read().count(), before);
    EXPECT_THAT(heard(), ElementsAre(asks("見積書")));
    basQuillon::saveUsualTax(Estimate, "外税 税率８％"); // A line that somebody has written names an older rate.
    EXPECT_EQ(taxOfNew(Estimate), "外税 税率１０％");
    forgetUsualTax();
    whenAsked("消費税は", [] { basQuillon::saveUsualTax(Estimate, "内税"); }); // by another station
    EXPECT_EQ(taxOfNew(Estimate), "外税 税率１０％") << "as he has just said";
    EXPECT_EQ(basQuillon::usualTax(Estimate, 0), "内税");
}

TEST_F(AtTheList, ABillOfAnUntaxedEstimateTakesTheUsualTaxAndTellsBothTotals)
{
    basQuillon::saveUsualTax(Bill, "外税", "税抜");
    Book bills(BookPlace::own(Bill, 0));
    fill(bills, {1});
    for (int number = 1; const auto &[tax, total] :
                         {std::pair("", "110000"), {"税抜", "110000"}, {"別途10%", "110000"}, {"5000", "105000"}}) {
        ListedCover cover = coverOf("倉庫", 100'000, {{Cover::Tax, tax}});
        cover.issueDate = now().date();
        cover.agree(Payments{.total = basEstimate::coverTotal(company, 100'000, tax, {}).total});
        put(book, number, cover);
        list();
        keys({"End"});
        copy([](frmEstCopy &dialog) { dialog.cmbForm.setListIndex(1); });
        const auto bill = bills.shelf().find(++number)->cover();
        EXPECT_EQ(bill->fields[Cover::Total], total) << tax;
        EXPECT_EQ(heard().filter("合計金額は 100,000円から 110,000円に変わりました").size(), tax != QString("5000"))
            << tax;
    }
}

TEST_F(AtTheList, CommandsMeanTheRowThatTheUserSees)
{
    fill(book, {4, 5, 12, 13});
    book.open({12}, ito);
    keys({"Up"});
    book.remove(entry(5), ito);
    keys({"F2"});
    EXPECT_EQ(std::tuple(document()->opened().id.EstNum, document()->opened().Locked), std::tuple(12, true));
    list().show();
    keys({"F2"});
    EXPECT_EQ(basEstimate::EstmForms().size(), 1u);
    document()->unload();
    EXPECT_EQ(rows(), "4 >12! 13");

    book.release(12, ito);
    book.remove(entry(12), ito);
    keys({"Enter"});
    EXPECT_THAT(heard(), ElementsAre("この見積書は開くことができません"));
    EXPECT_EQ(rows(), "4 >13");
}

TEST_F(AtTheList, DeletingTestsAgainAfterItsQuestion)
{
    fill(book, {1, 2, 3, 4});
    approve(folders.EstPath + "Mi4.mit");
    list().mnuDel.click();
    list().mnuSwap.click();
    EXPECT_THAT(heard(), ElementsAre("承認済みです 削除はできません", "承認済みです 位置交換はできません"));

    keys({"Up"});
    whenAsked("を削除します", [this] { book.open({3}, ito); });
    list().mnuDel.click();
    EXPECT_THAT(heard(), ElementsAre("見積書  3.工事3を削除します。よろしいですか？", " 3.工事3はロックされています"));

    keys({"Up"});
    whenAsked("を削除します", [this] { book.remove(entry(1), ito); });
    list().mnuDel.click();
    EXPECT_EQ(rows(), ">3! 4");

    clerk->types("1");
    answer = [](const QString &text) { return text.contains("｢はい｣") ? Msg::noPressed : 0; };
    list().mnuUndel.click();
    EXPECT_EQ(rows(), "2 3! >4");
    waitUntil([this] { return !clerk->boxes.isEmpty(); }, 5);
    EXPECT_THAT(clerk->boxes, ElementsAre("索引再編成終了しました"));
}

TEST_F(AtTheList, AReorganisationAsksAboutJobsWhoseDocumentsLieElsewhere)
{
    fill(book, {1, 2, 3});
    File::remove(folders.EstPath + "Mi1.mit");
    for (const auto &[reply, left] :
         {std::pair{Msg::cancelPressed, "1 2 >3"}, {Msg::yesPressed, "1 2 >3"}, {Msg::noPressed, "2 >3"}}) {
        clerk->types("1");
        answer = [reply](const QString &text) { return text.contains("一覧に残しますか") ? reply : Msg::noPressed; };
        list().mnuRepaire.click();
        EXPECT_EQ(rows(), left);
        EXPECT_TRUE(heard().last().startsWith("1件は一覧にあるだけで、見積書がデータフォルダにありません。"));
    }
}

TEST_F(AtTheList, AReorganisationSaysWhatItCostsAndProposesItsLastStart)
{
    fill(book, {1, 2, 3});
    for (const int number : {1, 3})
        book.toggleMemberLock(*book.find({number}), Station::here());
    answer = [](const QString &text) { return text.contains("外れます") ? Msg::yesPressed : Msg::noPressed; };
    clerk->types("2");
    list().mnuRepaire.click();
    EXPECT_EQ(heard().last(), "2番より前の見積書1件が一覧から外れます。\rロック2件が外れます。\r実行しますか");
    EXPECT_EQ(rows(), "2 >3");
    clerk->on<frmInput>([](frmInput &box) {
        EXPECT_EQ(box.txtInput.text(), "2");
        box.cmdOk.press();
    });
    list().mnuRepaire.click();
    EXPECT_EQ(rows(), "2 >3");
}

TEST_F(AtTheList, ALockAsksAndAnOpenDocumentIsProtected)
{
    fill(book, {1, 2});
    list().mnuLock.click();
    EXPECT_EQ(rows(), "1 >2!");
    members.ChergeNum = 5;
    list().mnuLock.click();
    EXPECT_THAT(heard(), ElementsAre("見積書2.工事2をロックしますか？", Ends("見積書2.工事2のロックを解除しますか？"),
                                     Ends("解除はできません")));

    keys({"Up", "F2"});
    book.setState(PickHeader::Transferring);
    answer = [](const QString &) { return Msg::yesPressed; };
    list().mnuLock.click();
    EXPECT_THAT(heard(), ElementsAre("見積書1.工事1は開いています｡ 終了してからロックしてください"))
        << "the station that brought documents in has died";
    const TransferRecord running(book.place());
    list().mnuLock.click();
    EXPECT_THAT(heard(), ElementsAre("他局がディスク転写中の模様です｡ 終了を確認してください\rそれでもロックしますか",
                                     "見積書1.工事1は開いています｡ 終了してからロックしてください"));
}

TEST_F(AtTheList, ASwapWaitsForItsSecondEntry)
{
    fill(book, {1, 2, 3});
    list().mnuSwap.click();
    EXPECT_EQ(list().lblStatus.caption(), " 3.工事3と位置交換する見積書を選んでください");
    EXPECT_TRUE(list().pctStatus.visible() && list().mnuSwap.checked() && !list().mnuDel.enabled());
    keys({"Esc"});
    EXPECT_TRUE(!list().pctStatus.visible() && list().mnuDel.enabled());

    list().mnuSwap.click();
    answer = [](const QString &) { return Msg::noPressed; };
    keys({"Up", "Enter"});
    answer = nullptr;
    click(list().EB, onRow(1));
    const QString byNo = "\r「いいえ」では、相手を選び直します";
    EXPECT_THAT(heard(), ElementsAre(" 3.工事3と 2.工事2を入れ替えますか?" + byNo,
                                     " 3.工事3と 1.工事1を入れ替えますか?" + byNo));
    EXPECT_EQ(contents(book), "1.工事3 2.工事2 3.工事1");

    list().mnuSwap.click();
    book.open({1}, ito);
    keys({"Down", "Enter"});
    EXPECT_EQ(heard().last(), " 1.工事3はロックされています");
    EXPECT_FALSE(list().mnuSwap.checked());
}

TEST_F(AtTheList, AnExtractShowsSomeEntriesUntilOneIsDeleted)
{
    fill(book, {1, 2, 11, 12, 21});
    keys({"Up"});
    extract("事1");
    EXPECT_EQ(std::tuple(rows(), list().caption(), list().mnuDel.enabled()),
              std::tuple("1 11 >12", "見積書一覧 (C:)<抽出>", false));
    EXPECT_EQ(File::content(Extract::path(Estimate)), QByteArray("\1\0\0\0\3\0\0\0\4\0\0\0", 12));
    list().mnuQueryDisp.click();
    EXPECT_EQ(rows(), "1 2 11 >12 21");
    list().mnuDel.click();
    EXPECT_FALSE(list().mnuQueryDisp.enabled() || File::exists(Extract::path(Estimate)));

    heard();
    File::replace(folders.EstPath + "Mi2.mit", "\xFF cut short");
    extract("なし");
    EXPECT_THAT(heard(), ElementsAre("該当する見積書がありません。\r探した条件: 名称:なし\r\r"
                                     "次の見積書は読み込めないため含まれていません\r2 (1件)"));
}

TEST_F(AtTheList, ACopyReachesTheOtherListAndTheSiteLedger)
{
    put(book, 7, coverOf("倉庫", 1000, {{Cover::SiteNumber, "M12"}}));
    basBrisk::LedgerFields site(15);
    site[14] = "1,3";
    const QScopedValueRollback<decltype(basBrisk::SiteRead)> read(basBrisk::SiteRead, [&](int) { return site; });
    const QScopedValueRollback<decltype(basBrisk::SiteWrite)> write(
        basBrisk::SiteWrite, [&](int, const basBrisk::LedgerFields &record) { site = record; });
    const auto sites = std::make_shared<SitesStandIn>();
    basBrisk::PickForms[basBrisk::Sites] = sites;
    sites->load();
    list(Bill);

    clerk->on<frmEstCopy>([](frmEstCopy &dialog) {
        dialog.cmbForm.setListIndex(1);
        dialog.chkFaceOnly.setValue(true);
        EXPECT_FALSE(dialog.chkNumber.enabled() || dialog.chkProcess.enabled());
        dialog.Ok.press();
    });
    clerk->types("500");
    list().mnuCopy.click();
    EXPECT_EQ(std::tuple(rows(list(Bill)), site[14].text()), std::tuple(">500･", "2,3,500"));
    list(Bill).mnuDel.click();
    EXPECT_EQ(site[14].text(), "1,3");

    const auto toBill = [](frmEstCopy &dialog) { dialog.cmbForm.setListIndex(1); };
    sites->holder = 3;
    clerk->on<frmEstCopy>([=](frmEstCopy &dialog) {
        toBill(dialog);
        dialog.Ok.press();
    });
    clerk->types("8");
    list().mnuCopy.click();
    EXPECT_EQ(std::tuple(rows(list(Bill)), sites->received),
              std::tuple(">8･", "8 倉庫 " + EntryRules::dateText(now().date()) + " 1,000"));
    sites->holder = 4;
    copy(toBill);
    EXPECT_EQ(heard().last(), "工事台帳は使用中のため変更できません");
    copy([](frmEstCopy &) {});
    EXPECT_EQ(rows(), "7･ >8") << "The number of an order belongs to one estimate.";
    EXPECT_THAT(heard(), IsEmpty());

    QDir(home.path()).mkpath("drives/d");
    copy([](frmEstCopy &dialog) { dialog.cmbDrive.setDrive("d"); });
    EXPECT_THAT(heard(), ElementsAre("クイロンのディスクではありません"));
}

TEST_F(AtTheList, EnterOpensTheCopyOfTheOtherKindOnlyAsTheNextKey)
{
    fill(book, {7, 8});
    for (const char *key : {"Return", "Up"}) {
        clerk->on<frmEstCopy>([](frmEstCopy &dialog) {
            dialog.cmbForm.setListIndex(1);
            dialog.Ok.press();
        });
        if (key == QString("Return"))
            clerk->types("500"); // It is the first bill.
        list().mnuCopy.click();
        keys({key});
        if (!document())
            keys({"Return"});
        ASSERT_TRUE(document());
        EXPECT_EQ(document()->opened().id.wk, key == QString("Return") ? Bill : Estimate);
        EXPECT_TRUE(list().visible());
        document()->closeUnsaved();
    }
}

TEST_F(AtTheList, WhoWouldBillTheSameMoneyTwiceIsToldWhere)
{
    Book bills(BookPlace::own(Bill, 0));
    const auto bill = [&](int number, const QString &name, const Payments &payments) {
        ListedCover cover = coverOf(name, payments.total, {{Cover::Customer, "佐藤"}});
        cover.agree(payments);
        put(bills, number, cover);
    };
    const auto copyBill = [&] {
        clerk->on<frmEstCopy>([](frmEstCopy &dialog) { dialog.Ok.press(); });
        list(Bill).mnuCopy.click();
        return heard().last().section(u'\r', 1, 1);
    };
    bill(6, "改修", {.total = 900'000, .later = 700'000});
    bill(7, "改修 第2回", {.total = 900'000, .before = 200'000, .later = 400'000});
    answer = [](const QString &text) { return text.contains("二度") ? Msg::noPressed : 0; };
    press(list(Bill), "Home");
    EXPECT_EQ(copyBill(), "7番 改修 第2回　300,000円");

    press(list(Bill), "Down");
    File::replace(bills.shelf().takeFileName(8) + ".mit", "");
    answer = [&](const QString &text) {
        if (text.contains("既存の")) // Another station makes the same bill.
            bill(8, "残金", {.total = 950'000, .before = 500'000});
        return text.contains("二度") ? Msg::noPressed : 0;
    };
    EXPECT_EQ(copyBill(), "8番 残金　450,000円");
    EXPECT_EQ(bills.end().count, 3);

    File::replace(bills.place().listPath(), "");
    bill(6, "改修", {.total = 900'000, .later = 700'000});
    bill(7, "改修", {.total = 900'000, .before = 500'000, .later = 300'000, .elsewhere = 300'000}); // a deposit
    bill(8, "改修", {.total = 900'000, .before = 600'000, .later = 450'000});
    press(list(Bill), "Home");
    EXPECT_EQ(copyBill(), "7番 改修　100,000円") << "The last one gives back less than the two have asked for.";

    fill(book, {1});
    for (const int count : {4, 4}) {
        copy([](frmEstCopy &dialog) { dialog.cmbForm.setListIndex(1); });
        EXPECT_EQ(bills.end().count, count);
    }
    EXPECT_TRUE(heard().last().contains("\r9番 工事1　1,000円"));
    books.BookMax = 1;
    clerk->on<frmEstCopy>([](frmEstCopy &dialog) {
        dialog.cmbForm.setListIndex(1);
        dialog.cmbStyle.setListIndex(1);
        dialog.Ok.press();
    });
    clerk->types("1");
    list().mnuCopy.click();
    EXPECT_TRUE(heard().last().contains("\r9番 工事1　1,000円")) << "another company bills it";
}

TEST_F(AtTheList, ADifferenceMovesToTheNextBillOrStays)
{
    Book bills(BookPlace::own(Bill, 0));
    const auto bill = [&](int number, const QString &name, const QString &customer, const Payments &payments,
                          std::optional<Money> paidWhenOut = 0) {
        ListedCover cover = coverOf(name, payments.total, {{Cover::Customer, customer}});
        cover.agree(payments);
        cover.givenOut = paidWhenOut;
        put(bills, number, cover);
    };
    const auto open = [&](int number) { return bills.shelf().find(number)->cover()->payments().open(); };
    enum State { Free, OpenHere, OpenElsewhere };
    for (const State state : {Free, OpenHere, OpenElsewhere})
        for (const int reply : {Msg::yesPressed, Msg::noPressed}) {
            SCOPED_TRACE(testing::Message() << state << ' ' << reply);
            File::replace(bills.place().listPath(), "");
            bill(1, "改修", "佐藤", {.total = 1'100'000, .later = 600'000, .paid = 450'000});
            bill(2, "塀", "佐藤様", {.total = 400'000, .paid = 410'000},
                 std::nullopt);                                         // Only a total bill asked for it.
            bill(3, "門", "佐藤", {.total = 400'000, .paid = 390'000}); // another job
            bill(4, "庭", "加藤", {.total = 400'000, .paid = 410'000});
            bill(5, "窓", "佐藤", {.total = 400'000, .paid = 410'000}, 410'000); // a deposit that its paper names
            bill(6, "扉", "佐藤", {.total = 400'000});
            if (state == OpenHere)
                list(Bill).EstmLoad({Bill, 0, 1}, Showing::Shown);
            if (state == OpenElsewhere)
                bills.open({1}, ito);
            list(Bill).show();
            press(list(Bill), "Home");
            answer = [=](const QString &text) { return text.contains("この請求書") ? reply : 0; };
            heard();
            clerk->on<frmEstCopy>([](frmEstCopy &dialog) { dialog.Ok.press(); });
            list(Bill).mnuCopy.click();
            const QStringList told = heard();
            const bool isMoved = reply == Msg::yesPressed, isLocked = state == OpenElsewhere;
            const QString missing = "1番 改修（佐藤）は50,000円足りません。",
                          tooMuch = "2番 塀（佐藤様）に10,000円多く入っています。";
            EXPECT_TRUE(told.contains(isLocked ? tooMuch + "\r\rこの請求書から引きますか"
                                               : missing + "\r" + tooMuch + "\r\rこの請求書で一緒に精算しますか"))
                << told.join(u'|').toStdString();
            EXPECT_EQ(told.last().contains("移していません\r" + missing), isLocked);
            EXPECT_EQ(std::tuple(open(1), open(2), open(3), open(7)),
                      std::tuple(isMoved && !isLocked ? 0 : 50'000, isMoved ? 0 : -10'000, 10'000,
                                 600'000 + (isMoved ? (isLocked ? 0 : 50'000) - 10'000 : 0)));
            EXPECT_EQ(bills.shelf().find(7)->cover()->claim(Bill).amount, 600'000) << "Closed months keep their sales.";
            if (state == OpenHere)
                document()->unload();
        }
    File::replace(bills.place().listPath(), "");
    bill(1, "清掃", "佐藤", {.total = 100'000, .paid = 99'670}); // each month the same
    press(list(Bill), "Home");
    answer = nullptr;
    clerk->on<frmEstCopy>([](frmEstCopy &dialog) { dialog.Ok.press(); });
    list(Bill).mnuCopy.click();
    EXPECT_THAT(heard().first(), Begins("1番 清掃（佐藤）は330円足りません。"));
    list(Bill).mnuDel.click();
    EXPECT_THAT(heard().first(), Begins("330円の不足は、1番に戻ります\r"));
}

TEST_F(AtTheList, ACreditThatIsDeductedByHandIsNotDeductedTwice)
{
    Book bills(BookPlace::own(Bill, 0));
    const auto bill = [&](int number, const QString &customer, Money paid) {
        ListedCover cover = coverOf("塀", 400'000, {{Cover::Customer, customer}});
        cover.agree({.total = 400'000, .paid = paid});
        cover.givenOut = 0;
        put(bills, number, cover);
    };
    const auto open = [&](int number) { return bills.shelf().find(number)->cover()->payments().open(); };
    const struct {
        Money noted;
        int reply;
        Money open; // of the bill that was paid too much
        qsizetype questions;
    } cases[] = {{10'000, Msg::noPressed, -10'000, 1},
                 {4'000, Msg::yesPressed, -6'000, 1},
                 {400'000, Msg::yesPressed, 0, 1},
                 {-1'000, Msg::yesPressed, -10'000, 0},
                 {500'000, Msg::yesPressed, -10'000, 0}}; // It has too much itself.
    for (const auto &[noted, reply, left, questions] : cases) {
        File::replace(bills.place().listPath(), "");
        bill(1, "佐藤", 410'000);
        bill(2, "加藤", 410'000);
        bill(3, "佐藤様", 0);
        answer = [reply](const QString &) { return reply; };
        heard();
        const auto form = list(Bill).EstmLoad({Bill, 0, 3}, Showing::Shown);
        EXPECT_EQ(list(Bill).mayBeCredit({Bill, 0, 3}, document()->cover.fields, noted), noted > 0 && noted <= 10'000);
        document()->cover.agree(document()->cover.payments().withReceived(noted));
        document()->dirty = true;
        form->unload();
        EXPECT_EQ(heard().filter("1番 塀（佐藤）に10,000円多く入っています。").size(), questions) << noted.number();
        EXPECT_EQ(std::tuple(open(1), open(2), open(3)), std::tuple(left, -10'000, 400'000 - noted)) << noted.number();
    }
}

// A job of 748,000 in three bills, of which nothing has been paid.
struct JobInParts : AtTheList {
    Book bills{BookPlace::own(Bill, 0)};

    void SetUp() override
    {
        AtTheList::SetUp();
        begin();
    }
    void begin()
    {
        File::replace(bills.place().listPath(), "");
        for (int number = 1; const Payments &payments : {Payments{.total = 748'000, .later = 448'000},
                                                         {.total = 748'000, .before = 300'000, .later = 148'000},
                                                         {.total = 748'000, .before = 600'000}})
            put(bills, number++, with(payments));
    }
    static ListedCover with(const Payments &payments)
    {
        ListedCover cover = coverOf("改修", payments.total, {{Cover::Customer, "佐藤"}});
        cover.agree(payments);
        return cover;
    }
    Payments in(int number) const { return bills.shelf().find(number)->cover()->payments(); }
    QList<Money> begins() const
    {
        QList<Money> all;
        const ListImage list = bills.read().image();
        for (int index = 1; index <= list.count(); ++index)
            all.append(in(list.number(index)).before);
        return all;
    }
    QString path(int number) const { return bills.shelf().takeFileName(number) + ".mit"; }
    void change(int number, const Payments &payments)
    {
        const auto form = list(Bill).EstmLoad({Bill, 0, number}, Showing::Shown);
        document()->cover.agree(payments);
        document()->dirty = true;
        form->unload();
    }
    void remove(int number)
    {
        press(list(Bill), "Home");
        for (int below = 1; below < number; ++below)
            press(list(Bill), "Down");
        list(Bill).mnuDel.click();
    }
    void undelete()
    {
        clerk->types("1");
        list(Bill).mnuUndel.click();
    }
};

TEST_F(JobInParts, OneTransferSettlesTheBillsBeforeTheNewestOne)
{
    const QString earlier = "1番の300,000円と2番の300,000円は、", came = earlier + "もう受け取りましたか";
    const struct {
        Money entered;
        int reply;
        QString question;
        Money owed;
    } cases[] = {
        {748'000, Msg::yesPressed, came, 0},
        {747'340, Msg::yesPressed, came, 660},
        {600'000, Msg::yesPressed, came, 148'000}, // It stood there already.
        {748'000, Msg::noPressed, came, 600'000},
        {400'000, Msg::yesPressed, earlier + "受け取ったか、この請求書の今回請求に入っていますか", 348'000},
    };
    for (const auto &[entered, reply, question, owed] : cases) {
        begin();
        answer = [reply](const QString &) { return reply; };
        const auto form = list(Bill).EstmLoad({Bill, 0, 3}, Showing::Shown);
        document()->cover.agree(in(3).withReceived(entered));
        document()->dirty = entered != 600'000;
        document()->payments.isReceivedEntered = true;
        form->unload();
        EXPECT_THAT(heard(), ElementsAre(question)) << entered.number();
        EXPECT_EQ(in(1).open() + in(2).open() + in(3).open(), owed) << entered.number();
        EXPECT_EQ(begins(), (QList<Money>{0, 300'000, 600'000}));
    }

    // The third has taken along what the first lacked, and asks for less than that.
    File::replace(bills.place().listPath(), "");
    answer = nullptr;
    for (int number = 1;
         const Payments &payments : {Payments{.total = 748'000, .later = 448'000, .paid = 300'000},
                                     {.total = 748'000, .before = 300'000, .later = 148'000},
                                     {.total = 748'000, .before = 600'000, .later = 298'000, .paid = -200'000},
                                     {.total = 748'000, .before = 450'000}})
        put(bills, number++, with(payments));
    const auto fourth = list(Bill).EstmLoad({Bill, 0, 4}, Showing::Shown);
    document()->payments.isReceivedEntered = true;
    fourth->unload();
    EXPECT_THAT(heard(), ElementsAre("2番の300,000円と3番の50,000円は、もう受け取りましたか"));

    begin();
    const auto first = list(Bill).EstmLoad({Bill, 0, 1}, Showing::Shown); // It stays open, and was not saved yet.
    document()->cover.agree(in(1).withReceived(100'000));
    document()->dirty = true;
    const auto form = list(Bill).EstmLoad({Bill, 0, 3}, Showing::Shown);
    document()->payments.isReceivedEntered = true;
    form->unload();
    EXPECT_THAT(heard(), ElementsAre("1番の200,000円と2番の300,000円は、もう受け取りましたか"));
    EXPECT_EQ(std::tuple(in(1).open(), in(2).open()), std::tuple(0, 0));
}

TEST_F(JobInParts, WhatABillTookAlongGoesBackWhenItIsDeleted)
{
    answer = [](const QString &text) { return text.contains("｢はい｣") ? Msg::noPressed : 0; };
    change(3, in(3).withReceived(698'000)); // 50,000 are missing.
    for (const Money came : {0, 20'000, 50'000}) {
        SCOPED_TRACE(came.number());
        clerk->on<frmEstCopy>([](frmEstCopy &dialog) { dialog.Ok.press(); });
        press(list(Bill), "End");
        list(Bill).mnuCopy.click();
        const int copy = bills.end().next - 1;
        const Payments next = in(copy);
        EXPECT_EQ(std::tuple(next.paid, in(3).open()), std::tuple(-50'000, 0));
        EXPECT_EQ(bills.swap(*bills.find({1}), *bills.find({3}), Book::Charts::Stay, Station::here()),
                  ListOutcome::Done);
        heard();
        press(list(Bill), "End");
        list(Bill).mnuDel.click();
        EXPECT_THAT(heard().first(), Begins("50,000円の不足は、1番に戻ります\r"));
        EXPECT_EQ(in(1).open(), 50'000);

        change(1, in(1).withReceived(in(1).received() + came));
        heard();
        undelete();
        EXPECT_EQ(std::tuple(in(copy).paid, in(1).open()), std::tuple(came - 50'000, 0));
        EXPECT_EQ(bills.shelf().find(copy)->cover()->givenOut, came - 50'000) << "That never came for it.";
        const QString rest = format(came, "#,##0") + "円の不足は、もう1番にないので、戻していません";
        EXPECT_EQ(heard().contains(rest), came != 0);

        remove(bills.end().count);
        change(1, in(1).withReceived(698'000));
        EXPECT_EQ(bills.swap(*bills.find({1}), *bills.find({3}), Book::Charts::Stay, Station::here()),
                  ListOutcome::Done);
    }

    change(3, in(3).withReceived(748'000));
    File::setReadOnly(path(2), true);
    change(3, in(3).withReceived(700'000));
    FileHead::FaceWrite(path(3), with(in(3)));
    heard();
    remove(3);
    EXPECT_THAT(heard(), ElementsAre("次の請求書も直すので、使用中か書き込めない間は削除できません\r2番 改修"));
    File::setReadOnly(path(2), false);

    begin(); // Two have lacked the bank's fee, and nothing has come for the third.
    change(1, in(1).withReceived(299'340));
    change(2, in(2).withReceived(599'340));
    change(3, in(3).withLater(48'000));
    clerk->on<frmEstCopy>([](frmEstCopy &dialog) { dialog.Ok.press(); });
    press(list(Bill), "End");
    list(Bill).mnuCopy.click();
    EXPECT_EQ(std::tuple(in(1).open(), in(2).open(), in(bills.end().next - 1).paid), std::tuple(0, 0, -1320));
    heard();
    remove(bills.end().count);
    EXPECT_THAT(heard().first(), Begins("1,320円の不足は、3番に戻ります\r"));
    EXPECT_EQ(in(3).open(), 101'320);

    begin(); // Two stations have changed the third, and so there are two of it.
    change(3, in(3).withReceived(700'000));
    put(bills, bills.end().next, with(in(3)));
    heard();
    remove(bills.end().count);
    EXPECT_TRUE(heard().filter("なくなります").isEmpty());
    EXPECT_EQ(in(2).paid, 0) << "It still stands on the other one.";

    begin(); // The third comes back from the backup as it was before the next one took along what it lacks.
    change(3, in(3).withReceived(698'000));
    const QByteArray backup = File::content(path(3));
    clerk->on<frmEstCopy>([](frmEstCopy &dialog) { dialog.Ok.press(); });
    press(list(Bill), "End");
    list(Bill).mnuCopy.click();
    const int next = bills.end().next - 1;
    for (const bool isRestored : {false, true}) {
        if (isRestored)
            File::replace(path(3), backup);
        heard();
        clerk->types("1");
        list(Bill).mnuRepaire.click();
        EXPECT_EQ(!heard().filter(QString("3番の不足 50,000円は、%1番でも請求しています").arg(next)).isEmpty(),
                  isRestored);
    }

    begin(); // A restore knows nothing of the bill that has got the payment.
    change(2, in(2).withReceived(600'000));
    remove(2);
    EXPECT_EQ(bills.restore(2), ListOutcome::Done);
    EXPECT_EQ(std::tuple(in(1).open(), in(2).open()), std::tuple(0, 300'000));
}

TEST_F(JobInParts, TwoHousesAtOnePriceHaveBillsOfTheirOwn)
{
    File::replace(bills.place().listPath(), "");
    for (int number = 1; number <= 4; ++number) {
        ListedCover cover = with({.total = 748'000,
                                  .before = number > 2 ? 300'000 : 0,
                                  .later = number > 2 ? 148'000 : 448'000,
                                  .paid = 100'000});
        cover.fields[Cover::Name] = number % 2 ? "1号棟" : "2号棟";
        put(bills, number, cover);
    }
    answer = [](const QString &text) { return text.contains("｢はい｣") ? Msg::noPressed : 0; };
    remove(1);
    undelete();
    EXPECT_EQ(begins(), (QList<Money>{0, 0, 300'000, 300'000}));
    heard();
    const auto form = list(Bill).EstmLoad({Bill, 0, 4}, Showing::Shown);
    document()->payments.isReceivedEntered = true;
    form->unload();
    EXPECT_THAT(heard(), ElementsAre("2番の200,000円は、もう受け取りましたか"));
    EXPECT_EQ(std::tuple(in(1).open(), in(2).open()), std::tuple(200'000, 0));
    remove(3);
    EXPECT_EQ(std::tuple(in(1).paid, in(2).paid), std::tuple(200'000, 300'000));
    change(2, in(2).withOpen(50'000));
    EXPECT_EQ(begins(), (QList<Money>{0, 0, 350'000})) << "The other house ends where this one did.";
}

TEST_F(JobInParts, WhoeverOpensABillNextIsAskedWhatNobodyHeard)
{
    const auto close = [&](Money asked) {
        const auto form = list(Bill).EstmLoad({Bill, 0, 1}, Showing::Shown);
        document()->cover.agree(in(1).withOpen(asked));
        document()->dirty = true;
        const Unattended loggedOut;
        form->unload();
    };
    close(350'000);
    EXPECT_EQ(begins(), (QList<Money>{0, 300'000, 600'000}));
    list(Bill).EstmLoad({Bill, 0, 1}, Showing::Shown)->unload();
    EXPECT_EQ(begins(), (QList<Money>{0, 350'000, 650'000}));

    // A power cut, and another bill is opened first.
    const Station yesterday{.member = 3, .network = true, .today = now().date().addDays(-1)};
    EXPECT_EQ(bills.open({1}, yesterday).outcome, ListOutcome::Done);
    ListedCover cover = *FileHead::FaceRead(path(1));
    cover.agree(in(1).withOpen(300'000));
    FileHead::FaceWrite(path(1), cover);
    bills.takeWritten();
    EXPECT_EQ(bills.open({3}, Station::here()).outcome, ListOutcome::Done);
    EXPECT_TRUE(bills.takeWritten().contains(path(1))) << "No backup would have it.";
    EXPECT_EQ(bills.release(3, Station::here()), ListOutcome::Done);
    list(Bill).EstmLoad({Bill, 0, 1}, Showing::Shown)->unload();
    EXPECT_EQ(begins(), (QList<Money>{0, 300'000, 600'000}));

    QByteArray entered = File::content(path(3)); // One transfer, as the sum received.
    FileHead::putUnasked(entered, true);
    File::replace(path(3), entered);
    for (const bool isFirst : {true, false}) {
        heard();
        list(Bill).EstmLoad({Bill, 0, 3}, Showing::Shown)->unload();
        EXPECT_EQ(heard().contains("1番の300,000円と2番の300,000円は、もう受け取りましたか"), isFirst);
    }
}

TEST_F(JobInParts, TheOthersFollowABillThatGoesAndComesBack)
{
    answer = [](const QString &text) { return text.contains("｢はい｣") ? Msg::noPressed : 0; };
    remove(2);
    EXPECT_EQ(begins(), (QList<Money>{0, 300'000}));
    undelete();
    EXPECT_EQ(begins(), (QList<Money>{0, 300'000, 600'000}));
    for (const int deleted : {2, 3}) {
        remove(deleted);
        change(1, in(1).withOpen(in(1).asked() == 300'000 ? 350'000 : 300'000));
        undelete();
        EXPECT_EQ(begins(), (QList<Money>{0, in(1).asked(), in(1).asked() + 300'000})) << "It goes on from there.";
    }

    // The second was made of the estimate, and what the first asked for was noted there.
    const Payments noted{.total = 748'000, .before = 300'000, .elsewhere = 300'000};
    for (const int deleted : {1, 2}) {
        begin();
        remove(3);
        change(2, noted);
        answer = [](const QString &text) {
            return text.contains("｢はい｣") || text.contains("直しますか") ? Msg::noPressed : 0;
        };
        remove(deleted);
        heard();
        undelete();
        EXPECT_TRUE(heard().filter("既入金額").isEmpty());
        EXPECT_EQ(in(2), noted);
    }
    answer = [](const QString &text) { return text.contains("｢はい｣") ? Msg::noPressed : 0; };
    begin();

    // The last one was left nothing for a while.
    const Payments second = in(2);
    for (const Payments &each : {second.withLater(0), second}) {
        change(2, each);
        EXPECT_EQ(in(3), each.next());
    }

    // With a nought too many the first left nothing for the others.
    for (const Payments &each : {in(1).withLater(0), in(1)}) {
        change(1, each);
        EXPECT_EQ(in(1).asked() + in(2).asked() + in(3).asked(), 748'000);
    }
    begin();

    // The first was raised by mistake, and comes back from the backup.
    const QByteArray backup = File::content(path(1));
    change(1, in(1).withOpen(350'000));
    EXPECT_EQ(begins(), (QList<Money>{0, 350'000, 650'000}));
    File::replace(path(1), backup);
    clerk->types("1");
    list(Bill).mnuRepaire.click();
    EXPECT_EQ(begins(), (QList<Money>{0, 300'000, 600'000}));

    File::replace(bills.place().listPath(), "");
    heard();
    clerk->types("1");
    list(Bill).mnuRepaire.click();
    EXPECT_TRUE(heard().filter("既入金額").isEmpty()) << "The list was lost, and no bill.";

    bills.open({3}, ito);
    remove(2);
    EXPECT_THAT(heard(), ElementsAre("次の請求書も直すので、使用中か書き込めない間は削除できません\r3番 改修"));
    bills.release(3, ito);
    approve(path(3));
    remove(2);
    EXPECT_THAT(heard(), ElementsAre("3番 改修は承認済みで直せないので、300,000円はどこにも請求されなくなります\r"
                                     "請求書  2.改修を削除します。よろしいですか？"));
    EXPECT_EQ(begins(), (QList<Money>{0, 600'000}));
}

TEST_F(AtTheList, WhoChangesABillIsToldWhichOneGoesOnFromIt)
{
    Book bills(BookPlace::own(Bill, 0));
    const auto with = [&](const Payments &payments) {
        ListedCover cover = coverOf("改修", payments.total, {{Cover::Customer, "佐藤"}});
        cover.agree(payments);
        return cover;
    };
    const Payments first{.total = 950'000, .later = 650'000}, larger = first.withOpen(350'000);
    const Payments none = first.withOpen(0);
    const auto enter = [&](const Payments &payments) {
        document()->cover = with(payments);
        document()->dirty = true;
    };
    const auto change = [&](int number, const Payments &payments) {
        const auto form = list(Bill).EstmLoad({Bill, 0, number}, Showing::Shown);
        enter(payments);
        form->unload();
        return heard().join(u'|');
    };
    const auto told = [](int number, const QString &asks) {
        return QString("次の請求書の「既入金額」は、%1番の前の請求額のままです。直しますか\r"
                       "2番 改修　既入金額 300,000円、直すと今回請求は %2円")
            .arg(number)
            .arg(asks);
    };
    answer = [](const QString &text) { return text.contains("直しますか") ? Msg::noPressed : 0; };
    put(bills, 1, with(larger));
    list(Bill).EstmLoad({Bill, 0, 1}, Showing::Shown);
    enter(first);
    document()->saveNow();
    put(bills, 2, with(first.next()));
    EXPECT_EQ(change(1, larger), told(1, "600,000")) << "The first one was open all the time.";
    EXPECT_EQ(change(1, first), "");
    EXPECT_EQ(change(1, first.withReceived(300'000)), "") << "A payment changes no amount.";
    EXPECT_EQ(change(1, larger), told(1, "600,000"));
    EXPECT_EQ(change(1, first), "");

    EXPECT_EQ(bills.open({1}, Station::here()).outcome, ListOutcome::Done);
    FileHead::FaceWrite(bills.shelf().find(1)->coverFile(), with(larger));
    EXPECT_EQ(change(1, larger), told(1, "600,000")) << "after a crash";
    EXPECT_EQ(change(1, first), "");

    put(bills, 3, with(first)); // It replaces the first one.
    EXPECT_EQ(change(3, larger), "") << "The first one still stands.";
    EXPECT_EQ(change(1, none), told(1, "950,000"));
    EXPECT_EQ(change(2, {.total = 950'000, .before = 350'000}), "");
    press(list(Bill), "End");
    list(Bill).mnuDel.click();
    EXPECT_TRUE(heard().last().contains("2番 改修　既入金額 350,000円"));

    const Payments second{.total = 950'000, .before = 350'000, .later = 200'000};
    EXPECT_EQ(change(2, second), "");
    put(bills, 4, with(second.next()));
    EXPECT_TRUE(
        change(2, {.total = 950'000, .before = 250'000, .later = 300'000}).contains("4番 改修　既入金額 750,000円"))
        << "The second one asks for the same, but ends elsewhere.";

    answer = nullptr;
    const Payments one{.total = 900'000, .later = 600'000}, two{.total = 900'000, .before = 300'000, .later = 300'000};
    for (int number = 11; const Payments &payments : {one, two, two.next()}) {
        ListedCover cover = with(payments);
        cover.fields[Cover::Customer] = "田中";
        put(bills, number++, cover);
    }
    const auto form = list(Bill).EstmLoad({Bill, 0, 11}, Showing::Shown);
    document()->cover.agree(one.withOpen(250'000));
    document()->dirty = true;
    form->unload();
    for (const auto &[number, payments] :
         {std::pair(12, Payments{900'000, 250'000, 350'000}), {13, {900'000, 550'000}}})
        EXPECT_EQ(bills.shelf().find(number)->cover()->payments(), payments) << "All that follow begin anew.";
}

TEST_F(AtTheList, ACopyTakesWhatIsOnTheScreen)
{
    fill(book, {1});
    keys({"F2"});
    document()->Face(Cover::Name, "変更");
    copy([](frmEstCopy &) {});
    EXPECT_EQ(nameIn(book.shelf().find(2)), "変更");

    document()->Face(Cover::Name, "未保存");
    list().show();
    keys({"Up"});
    for (bool DocumentStandIn::*reason : {&DocumentStandIn::refusesToSave, &DocumentStandIn::isAhead}) {
        const QScopedValueRollback hindered(document()->*reason, true);
        copy([](frmEstCopy &) {});
        EXPECT_EQ(book.read().image().count(), 2);
        EXPECT_THAT(heard(),
                    ElementsAre("次の見積書は開いていて、保存できません｡ 終了してから複写してください\r1 (1件)"));
    }
}

TEST_F(AtTheList, WhatAColleagueHasOpenIsTakenAsItWasSavedLastAndNamed)
{
    fill(book, {1, 2});
    book.open({1}, ito);
    press(list(), "Home");
    answer = [](const QString &) { return Msg::noPressed; };
    copy([](frmEstCopy &) {});
    EXPECT_EQ(contents(book), "1.工事1 2.工事2");
    EXPECT_THAT(heard(), ElementsAre("他のメンバーが開いています。\r最後に保存された内容を複写しますか"));
    extract("工事2");
    EXPECT_THAT(heard(), IsEmpty());
    extract("工事1");
    const QString stored = "次の見積書は、最後に保存された内容で含まれています\r 1.工事1 他のメンバーが開いています";
    EXPECT_THAT(heard(), ElementsAre(stored));
}

TEST_F(AtTheList, ATransferStopsOnEscapeAndTakesItsMarkAlong)
{
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    QFile::link(home.path() + "/drives/c", home.path() + "/drives/e");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {1, 2, 3, 4});
    const auto transfer = [this](const char *drive) {
        clerk->on<frmEstCopy>([=, this](frmEstCopy &dialog) {
            EXPECT_EQ(book.read().header().state, PickHeader::Transferring);
            dialog.cmbDrive.setDrive(drive);
            dialog.Ok.press();
        });
        list().mnuDiskCopy.click();
    };
    transfer("e");
    EXPECT_THAT(heard(), ElementsAre("送り側と受け側が同じです"));

    frmEstimatePick &window = list();
    double clock = 0;
    const QScopedValueRollback<decltype(monotonic)> escape(monotonic, [&] {
        if (Key key{Keys::Escape, 0}; window.mnuDiskCopy.checked() && book.end().count == 2)
            window.on.keyDown.raise(window, key);
        return ++clock;
    });
    transfer("d");
    EXPECT_EQ(heard().last(), "ディスク転写中断しました");
    EXPECT_EQ(std::tuple(contents(book), book.read().header().state), std::tuple("1.工事1 2.工事2", 0));
    EXPECT_FALSE(window.mnuDiskCopy.checked() || window.pctStatus.visible());
}

TEST_F(AtTheList, ARepairSavesOnlyWhatWasReadBackWhole)
{
    fill(book, {1, 2, 3});
    putPair(book, 4, "旧");
    book.open({2}, ito);
    approve(folders.EstPath + "Mi3.mit");
    clerk->types("1");
    list().mnuRepaire.click();
    EXPECT_EQ(std::tuple(contents(book), rows()), std::tuple("1.工事1改 2.工事2 3.工事3 4.旧", "1 2! 3 >4"));
    EXPECT_EQ(FileHead::FaceRead(folders.EstPath + "Mi1.bak")->fields[Cover::Name], "工事1");

    DocumentStandIn::readsBack = false;
    clerk->types("1");
    list().mnuRepaire.click();
    EXPECT_EQ(std::tuple(contents(book), rows()), std::tuple("1.工事1改 2.工事2 3.工事3 4.旧", "1 2! 3 >4"));

    File::setReadOnly(data + "Back.mit", true);
    heard();
    clerk->types("1");
    list().mnuRepaire.click();
    EXPECT_THAT(heard().mid(2, 2),
                ElementsAre("mnuRepaire_click: error 75", "索引再編成中断しました\r一覧に書き込みできませんでした"));
}

TEST_F(AtTheList, TheBookChangesOnlyWhenAllDocumentsHaveClosed)
{
    books.BookMax = 1;
    books.BookTable[1].label = "支店";
    fill(book, {1, 2});
    keys({"F2"});
    document()->refusesToClose = true;
    settings(1, "1");
    EXPECT_EQ(std::tuple(books.CurBook, book.shelf().OldLast(), rows()), std::tuple(0, 1, "1 >2!"));
    settings(0, "2");
    EXPECT_THAT(heard(), ElementsAre("見積書 2番が使用中のため移動できません"));

    document()->refusesToClose = false;
    members = {};
    settings(1, "1");
    EXPECT_EQ(std::tuple(list().caption(), rows(), entry(2).lock), std::tuple("見積書一覧 (C:)支店", "", 0));
    clerk->types("本社");
    list().mnuDiskName.click();
    EXPECT_EQ(std::tuple(list().caption(), book.read().header().DiskName), std::tuple("見積書一覧 [本社]支店", ""));
    EXPECT_THAT(heard(), IsEmpty());
}

TEST_F(AtTheList, PrintingAndTransferBorrowTheDocument)
{
    services.PrinterName = "PDF";
    const QScopedValueRollback<basBrisk::Factory> dialog(basBrisk::NewTransferDialog,
                                                         [] { return std::make_shared<TransferStandIn>(); });
    list().mnuData.click();
    fill(book, {1, 2});
    book.open({1}, ito);
    list().mnuRedisp.click();
    keys({"F3"});
    list().mnuData.click();
    keys({"Up", "F3"});
    EXPECT_THAT(DocumentStandIn::log,
                ElementsAre("exchange nothing", "print 工事2", "exchange 工事2", "print 工事1 read-only"));
    EXPECT_EQ(std::tuple(rows(), document()), std::tuple(">1! 2", nullptr));

    keys({"F2", "F3"});
    list().mnuData.click();
    ASSERT_TRUE(document()) << "It was the user's.";
    document()->news = News::Gone;
    keys({"F2"});
    ASSERT_TRUE(document());
    EXPECT_EQ(document()->news, News::None) << "Another document has the number by now.";
}

TEST_F(AtTheList, AListPrintRemembersItsDialogAndAnExportTellsTheTruth)
{
    services.PrinterName = "PDF";
    fill(book, {1000, 1001});
    std::shared_ptr<PrinterStandIn> engine;
    int error = 0;
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> engines(basBrisk::NewPrint, [&] {
        engine = std::make_shared<PrinterStandIn>();
        engine->error = error;
        return engine;
    });
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) {
        dialog.chkPreview.setValue(true);
        dialog.chkTotal.setValue(true);
        dialog.chkCost.setValue(true);
        for (int box = 0; box < 9; ++box) {
            EXPECT_TRUE(dialog.visible()) << box;
            press(dialog, "Enter");
            doEvents();
        }
    });
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) { dialog.Esc.press(); });
    list().btnPrint.press();
    EXPECT_THAT(engine->lines.first(), Begins("横見積 原価表:"));

    fill(book, {1002});
    File::replace("C:\\EST\\list.csv", "old");
    const QScopedValueRollback<decltype(fileReply)> name(fileReply,
                                                         [](const FileQuestion &) { return "C:\\EST\\list"; });
    for (error = 0; error <= Err::DiskFull; error += Err::DiskFull) {
        clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) { dialog.cmdFile.press(); });
        list().mnuListPrint.click();
        EXPECT_EQ(engine->lines.size(), error ? 1 : 6);
        EXPECT_THAT(heard(), ElementsAre("同じ名前のﾌｧｲﾙがあります。 上書きしますか？",
                                         Begins(error ? "C:\\EST\\list.csvに出力できません"
                                                      : "C:\\EST\\list.csvを出力しました")));
    }

    error = 0;
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) {
        dialog.txtCustom.setText("左藤"); // It was meant for the whole list.
        dialog.Esc.press();
    });
    list().mnuListPrint.click();
    extract("事1001");
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) { dialog.cmdFile.press(); });
    list().mnuListPrint.click();
    EXPECT_EQ(engine->lines.size(), 4); // only what the list shows
    EXPECT_TRUE(engine->Header.endsWith(" 抽出分"));
    EXPECT_TRUE(heard().last().endsWith("抽出した見積書だけが入っています"));
    list().mnuQueryDisp.click();

    settings(0, "1000");
    File::remove(book.shelf().takeFileName(1000) + ".mit");
    Folder::remove(book.shelf().OldFolder());
    heard();
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) { dialog.cmdFile.press(); });
    list().mnuListPrint.click();
    EXPECT_THAT(heard(),
                testing::Contains(Ends("別枠のフォルダが見つからないため、1000番までの見積書は含まれていません")));
    keys({"Home"});
    list().mnuModal.click();
    EXPECT_THAT(heard(), ElementsAre(Begins("別枠のフォルダ「C:\\EST\\DATA\\OldEST\\」が見つかりません。")));
}

TEST_F(AtTheList, ADateThatDoesNotExistIsNoOpenEnd)
{
    services.PrinterName = "PDF";
    fill(book, {1, 2});
    const auto engine = std::make_shared<PrinterStandIn>();
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> engines(basBrisk::NewPrint, [&] { return engine; });
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) {
        dialog.txtDate[1].setText("2024/04/31");
        dialog.cmdPrint.press();
        EXPECT_TRUE(dialog.visible() && dialog.txtDate[1].hasFocus());
        dialog.cmdFile.press();
        EXPECT_TRUE(dialog.visible());
        dialog.txtDate[1].setText("2024/04/30");
        dialog.cmdPrint.press();
    });
    list().mnuListPrint.click();
    EXPECT_EQ(heard(), QStringList(2, "2024/04/31 という日付はありません"));
    EXPECT_TRUE(engine->lines.first().contains("期間:最初から～2024/04/30"));
}

TEST_F(AtTheList, ALetterDoubtsABillThatAsksForTooMuchOrLacksItsTaxOrAPaymentThatIsKeptHere)
{
    services.PrinterName = "PDF";
    Book bills(BookPlace::own(Bill, 0));
    const Payments right{.total = 1'100'000, .later = 800'000};
    for (int number = 1; const Payments &asked : {right, right.withOpen(3'000'000)}) {
        ListedCover cover = coverOf("工事", 1'100'000, {{Cover::Customer, "佐藤"}, {Cover::Tax, "税抜"}});
        cover.agree(asked);
        put(bills, number++, cover);
    }
    put(bills, 3, coverOf("植栽", 40'000, {{Cover::Customer, "佐藤"}, {Cover::Total, "40000"}}));
    const QString home = bills.shelf().takeFileName(1);
    const WorkingCopy kept{WorkingCopy::freePath(), home, File::content(home + ".mit")};
    File::copy(home + ".mit", kept.path + ".mit");
    kept.note();
    FileHead::FaceWrite(kept.path + ".mit", coverOf("工事", 1'100'000, {{Cover::Customer, "佐藤"}}));
    const auto engine = std::make_shared<PrinterStandIn>();
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> engines(basBrisk::NewPrint, [&] { return engine; });
    answer = [](const QString &) { return Msg::noPressed; };
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) {
        dialog.txtCustom.setText("佐藤");
        dialog.chkTotal.setValue(true);
        dialog.cmdPrint.press();
    });
    clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) { dialog.Esc.press(); }); // It comes back.
    list(Bill).mnuListPrint.click();
    EXPECT_THAT(
        heard(),
        ElementsAre("次の請求書には、このパソコンに残っている入金や変更が入っていません。\r"
                    "一覧から開き、続きから始めて閉じると入ります\r1番 工事\r\r条件は「番号:1～3 顧客:佐藤」です。\r\r"
                    "次の請求書の「今回請求」は、合計金額を超えています\r2番 工事\r\r"
                    "次の請求書には、消費税が付いていません\r3番 植栽\r\rこのまま印刷しますか"));
}

TEST_F(AtTheList, APeriodWithoutAYearIsTheLastOneThatBegan)
{
    const struct {
        const char *today, *begin, *end;
        QString period;
    } cases[] = {
        {"2026/12/30", "4/1", "4/30", "2026/04/01 2026/04/30"},
        {"2026/12/30", "1/1", "12/31", "2026/01/01 2026/12/31"},
        {"2026/12/30", "12/31", "12/31", "2026/12/31 2026/12/31"},
        {"2026/12/30", "", "12/31", "2026/  /   2026/12/31"},
        {"2026/12/30", "", "1/15", "2026/  /   2027/01/15"},
        {"2027/01/05", "", "12/31", "2027/  /   2026/12/31"},
        {"2026/12/30", "", "4/30", "2026/  /   2026/04/30"},
        {"2027/01/05", "12/1", "12/31", "2026/12/01 2026/12/31"},
        {"2027/01/05", "4/1", "3/31", "2026/04/01 2027/03/31"},
        {"2027/01/05", "2023/4/1", "3/31", "2023/04/01 2024/03/31"},
    };
    installInputMethod();
    for (const auto &[today, begin, end, period] : cases) {
        const QScopedValueRollback<decltype(now)> clock(
            now, [day = QDate::fromString(today, "yyyy/MM/dd")] { return day.startOfDay(); });
        clerk->on<frmEstListPrint>([&](frmEstListPrint &dialog) {
            for (int limit = 0; const char *typed : {begin, end}) {
                dialog.txtDate[limit++].setFocus();
                doEvents();
                type(dialog, typed);
            }
            dialog.txtEstName.setFocus();
            doEvents();
            EXPECT_EQ(dialog.txtDate[0].text() + ' ' + dialog.txtDate[1].text(), period) << today;
            dialog.unload();
        });
        list().mnuListPrint.click();
    }
}

TEST_F(AtTheList, WhatCommandsWriteIsNotedForTheBackup)
{
    fill(book, {1, 2});
    folders.BackupFrom = data;
    folders.BackupTo = "D:\\";
    copy([](frmEstCopy &) {});
    settings(0, "1");
    EXPECT_EQ(File::content(data + "Done.bat"),
              "COPY ORG>est\\File.MIT BKU>\r\nCOPY ORG>EST\\MI3.mit BKU>\r\nCOPY ORG>OLDEST\\MI1.mit BKU>\r\n");
}

TEST_F(ListMenus, HaveAnEffectAndAKeyOfTheirOwn)
{
    expectSoundMenus(list());
}

TEST_F(ListMenus, ChangeNothingAndTakeNothingOutForWhoMayNot)
{
    enter("E", 1);
    begin(3);
    forEachCommand(list(), [this](MenuItem &item) {
        outlets.forget();
        const auto before = home.files();
        click(item);
        EXPECT_TRUE(home.files() == before);
        EXPECT_THAT(outlets.taken(), IsEmpty()) << "It takes data out without asking for a right.";
    });
}

TEST_F(ListMenus, ComeToTheSameWhateverTheCostsForWhoMayNotSeeThem)
{
    deny(Right::ShowCosts(Estimate));
    members.PermitTable[Right::ShowCosts(Bill)] = 1;
    for (const DocumentKind kind : {Estimate, Bill})
        expectTheSame(kind, usual(777), usual(555), "It shows costs to who may not see them.");
}

TEST_F(ListMenus, SayOfAPartWhatTheyWouldOfABillOverThatAlone)
{
    const auto [part, alone] = AlikeBills::agreed();
    const QString offersTheNextPart = "mnuCopy";
    expectTheSame(Bill, part, alone, "Some sum is that of the whole job: see ListedCover::claim.", offersTheNextPart);
}

TEST_F(ListMenus, NeedTheRightToWhatTheyDo)
{
    const auto rightsToGet = [](const QString &shown) -> QList<Right::Path> {
        const auto documents = shown.count(u' ') + 1;
        if (documents != 3)
            return documents < 3 ? QList{Right::DeleteDocument(Estimate)}
                                 : QList{Right::NewDocument(Estimate), Right::CopyDocument(Estimate)};
        return shown.contains(u'!') ? QList{Right::LockOrCopyToDisk(Estimate), Right::OpenDocument(Estimate)}
                                    : QList<Right::Path>();
    };
    const auto rightsToTake = [](const QString &taken) {
        return taken.startsWith("print ")      ? QList{Right::OpenDocument(Estimate)}
               : taken.startsWith("exchange ") ? QList{Right::CopyDocument(Estimate), Right::TransferData(Estimate)}
                                               : QList{Right::PrintList(Estimate)};
    };
    int found = 0;
    forEachCommand(list(), [&](MenuItem &item) {
        const QScopedValueRollback<Membership> allRights(members);
        begin(3);
        click(item);
        const QString taken = outlets.taken().join(u'\n');
        const QList<Right::Path> needed = taken.isEmpty() ? rightsToGet(rows()) : rightsToTake(taken);
        if (needed.isEmpty())
            return;
        ++found;
        enter("C", 0xFF);
        for (const Right::Path &right : needed)
            members.PermitTable[right] = 1;
        begin(3);
        click(item);
        EXPECT_EQ(rows(), "1 2 >3") << "It asks for another right.";
        EXPECT_THAT(outlets.taken(), IsEmpty()) << "It takes data out, and asks for another right.";
    });
    EXPECT_GT(found, 0);
}

TEST_F(ListMenus, ReachOnlyTheMarkedDocumentAndShowWhatTheyDid)
{
    for (const bool extracted : {false, true})
        forEachCommand(list(), [&](MenuItem &item) {
            begin(3);
            if (extracted)
                extract("工事2");
            const int chosen = marked();
            EXPECT_EQ(chosen, extracted ? 2 : 3);
            const bool offered = isOffered(item);
            const auto before = home.files();
            const auto others = allBut(chosen);
            click(item);
            EXPECT_TRUE(allBut(chosen) == others) << "Another document has changed.";
            EXPECT_TRUE(offered || home.files() == before) << "It is grey, but a button or a key leads there, too.";
            const QString seen = rows();
            list().mnuRedisp.click();
            EXPECT_EQ(rows(), seen) << "The window shows something else.";
        });
}

TEST_F(ListMenus, ChangeNothingThatWasApproved)
{
    forEachCommand(list(), [&](MenuItem &item) {
        begin(3);
        const QString path = book.shelf().takeFileName(marked()) + ".mit";
        approve(path);
        const auto seen = [&] { return Fingerprint::of({File::content(path), {}}); };
        const Fingerprint before = seen();
        click(item);
        EXPECT_TRUE(seen() == before) << "The stamp says what its owner has seen.";
    });
}

TEST_F(ListMenus, OnlyLookAtWhatThisComputerHadBeforeTheServerWentAway)
{
    members.NetWork = false;
    folders.NetPath = "N:\\EST\\DATA\\";
    basBrisk::lookForServer();
    basQuillon::exSave(basQuillon::NameFileName(), "[サーバのない日]", {data, "2024-05-01T09:00:00", "4,1", "1,1"});
    forEachCommand(list(), [&](MenuItem &item) {
        begin(4);
        list().EB.setFocus();
        keys({"Up"});
        ASSERT_EQ(marked(), 3);
        EXPECT_EQ(list().ConstMsg, QDate::currentDate().toString("yyyy年M月d日の写しです"));
        const auto seen = [&] {
            QList<QByteArray> files;
            for (int number = 1; number <= 3; ++number)
                files.append(File::content(book.shelf().takeFileName(number) + ".mit"));
            return files;
        };
        const auto before = seen();
        click(item);
        EXPECT_EQ(seen(), before);
        for (const auto &document : basEstimate::EstmForms())
            document->unload();
    });
    begin(4);
    EXPECT_EQ(list().ConstMsg, "");
    list().mnuModal.click();
    EXPECT_FALSE(document()->opened().Locked) << "This one is new.";
    document()->unload();
    folders.NetPath = data;
    EXPECT_EQ(entry(1).lock, 0) << "This computer has become the server.";
}

TEST_F(ListMenus, LetNobodyDoWhatHisSuperiorMayNot)
{
    const auto changes = [this](MenuItem &item, const char *rank, bool isLocked) {
        const QScopedValueRollback<Membership> office(members);
        enter(rank, 0xFF);
        const int chief = 7;
        members.ChergeTable.append({.Number = chief, .Name = "課長", .Rank = "C"});
        begin(3);
        if (isLocked)
            book.toggleMemberLock(entry(3), {.member = chief, .network = true});
        else
            approve(book.shelf().takeFileName(3) + ".mit");
        list().mnuRedisp.click();
        const auto before = home.files();
        click(item);
        return home.files() != before;
    };
    forEachCommand(list(), [&](MenuItem &item) {
        for (const bool isLocked : {true, false}) {
            bool may = true;
            for (const char *rank : {"A", "B", "D"}) {
                const bool mayHis = changes(item, rank, isLocked);
                EXPECT_TRUE(may || !mayHis) << "Rank " << rank << " may do it with what rank C has "
                                            << (isLocked ? "locked" : "approved") << ", and a higher one may not.";
                may = mayHis;
            }
        }
    });
}

TEST_F(ListMenus, FindNothingInAnEmptyList)
{
    forEachCommand(list(), [&](MenuItem &item) {
        begin(0);
        click(item);
    });
}

TEST_F(ListMenus, ChangeNothingWhileADocumentIsPicked)
{
    begin(3);
    const auto before = home.files();
    const auto picker = std::make_shared<frmEstimatePick>(Estimate);
    forEachCommand(*picker, [&](MenuItem &item) {
        const User<frmEstimatePick> user(
            [&](frmEstimatePick &window) {
                if (isOffered(item))
                    click(item);
                window.unload();
            },
            [](frmEstimatePick &window) { return window.MergeFlag == -1 && window.visible(); });
        picker->pickForMerge();
        EXPECT_TRUE(home.files() == before);
    });
}

TEST_F(AtTheList, ACopyOfTheOtherKindNeedsTheRightToMakeOneThere)
{
    fill(book, {1});
    list(Bill);
    deny(Right::NewDocument(Bill));
    copy([](frmEstCopy &dialog) { dialog.cmbForm.setListIndex(1); });
    EXPECT_THAT(heard(), ElementsAre("使用者制限の為見積書の複写はできません"));
    EXPECT_EQ(rows(list(Bill)), "");
    copy([](frmEstCopy &dialog) { dialog.cmbForm.setListIndex(0); });
    EXPECT_EQ(rows(), "1 >2") << "What is opened next is the copy.";
    deny(Right::ShowCosts(Estimate));
    heard();
    copy([](frmEstCopy &dialog) { dialog.cmbForm.setListIndex(1); });
    EXPECT_THAT(heard(), ElementsAre("使用者制限の為見積書の複写はできません")) << "a bill would show them";
    EXPECT_EQ(rows(list(Bill)), "");
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {1});
    copy([](frmEstCopy &dialog) { dialog.cmbDrive.setDrive("d"); });
    EXPECT_THAT(heard(), ElementsAre("使用者制限の為見積書の複写はできません")) << "another office's members would";
    EXPECT_EQ(contents(there), "1.工事1");

    clerk->on<frmEstCopy>([](frmEstCopy &dialog) {
        dialog.cmbForm.setListIndex(0);
        dialog.Ok.press();
    });
    list(Bill).mnuDiskCopy.click();
    EXPECT_THAT(heard(), ElementsAre("使用者制限のため請求書の転写はできません"));
    EXPECT_EQ(rows(list(Bill)), "");
}

// Wherever somebody works on a folder of his own, he can both send documents there and fetch them.
TEST_F(AtTheList, DocumentsLeaveTheOfficeOnlyWithWhoMayTakeTheirCostsAlong)
{
    fill(book, {1});
    QDir(home.path()).mkpath("drives/d/EST/DATA/est");
    Book there(BookPlace::below("D:\\EST\\DATA\\", Estimate, 0));
    fill(there, {2});
    for (const int reply : {Msg::noPressed, Msg::yesPressed}) {
        answer = [reply](const QString &question) { return question.startsWith("原価") ? reply : 0; };
        copy([](frmEstCopy &dialog) { dialog.cmbDrive.setDrive("d"); });
        EXPECT_EQ(contents(there), reply == Msg::yesPressed ? "2.工事2 3.工事1" : "2.工事2");
    }
    answer = nullptr;
    deny(Right::PrintCosts(Estimate));
    for (const QString &office : {data, there.place().dataFolder}) {
        folders.NetPath = office;
        const bool isHere = office == data;
        copy([](frmEstCopy &dialog) { dialog.cmbDrive.setDrive("d"); });
        EXPECT_EQ(heard().contains("使用者制限の為見積書の複写はできません"), isHere);
        clerk->on<frmEstCopy>([](frmEstCopy &dialog) {
            dialog.cmbDrive.setDrive("d");
            dialog.Ok.press();
        });
        list().mnuDiskCopy.click();
        EXPECT_EQ(heard().contains("使用者制限のため見積書の転写はできません"), !isHere);
    }
}

TEST_F(AtTheList, APrintedListBeginsAnewBehindThatOfTheOtherKind)
{
    services.PrinterName = "PDF";
    fill(book, {1});
    for (const DocumentKind kind : {Bill, Estimate}) {
        clerk->on<frmEstListPrint>([](frmEstListPrint &dialog) {
            EXPECT_FALSE(dialog.chkTotal.value() || dialog.chkSite.value());
            dialog.chkTotal.setValue(true);
            dialog.chkSite.setValue(true);
            dialog.Esc.press();
        });
        list(kind).mnuListPrint.click();
    }
}

TEST_F(AtTheList, AListShowsCostsOnlyToWhoMaySeeThem)
{
    fill(book, {1});
    services.PrinterName = "PDF";
    for (const auto &lacking :
         {std::optional<Right::Path>(), {Right::ShowCosts(Estimate)}, {Right::PrintCosts(Estimate)}}) {
        if (lacking)
            deny(*lacking);
        const bool mayShow = !lacking;
        clerk->on<frmEstListPrint>([mayShow](frmEstListPrint &dialog) {
            EXPECT_EQ(std::pair(dialog.chkCost.enabled(), dialog.chkCost.value()), std::pair(mayShow, false));
            dialog.chkCost.setValue(mayShow); // The dialog remembers it.
            dialog.Esc.press();
        });
        list().mnuListPrint.click();
    }
}
