#include "typist.h"

#include "document/data/part_table.h"
#include "platform/forms/screen.h"
#include "platform/values/sjis.h"
#include "shell/members/features.h"
#include "shell/text/number_format.h"
#include "shell/windows/grid_routines.h"

#include <gmock/gmock.h>

using basBrisk::PickForms;
using basQuillon::ToCurrency;
using testing::ElementsAre;

namespace {

QString rowText(Grid &grid, int row, int columns)
{
    QStringList cells;
    for (int column = 0; column < columns; ++column)
        cells += basQuillon::GridGetText(grid, row, column).trimmed();
    return cells.join(u'|');
}

struct GridForm : Form {
    GridForm() : Form("GridForm", "表", 1000, 1000) {}
    void onLoad() override { first.setCols(6), second.setCols(6); }
    Grid first{this, "first"};
    Grid second{this, "second"};
};

struct PaymentsStandIn : GridForm, PaymentSheet {
    Grid &spdProfit() override { return first; }
    Grid &spdPayment() override { return second; }
};

struct OrdersStandIn : GridForm, OrderSheet {
    Grid &spdOrder() override { return first; }
    void onUnload(bool &) override { as<OrderOwner>(father.lock().get())->OrderReset(); }
};

struct ChartStandIn : Form, ProcessChart {
    ChartStandIn() : Form("ChartStandIn", "", 1000, 1000) {}
};

struct EstimatesStandIn : GridForm, LedgerEstimates {
    Of ledger() const override { return father && as<SiteRecord>(father.lock().get()) ? Of::Site : Of::Object; }
    Grid &grid() override { return first; }
    void spdLineDirty(int) override {}
};

template<class Record> struct RecordStandIn : Form, Record {
    RecordStandIn() : Form("RecordStandIn", "台帳", 1000, 1000) {}
    QString field(const QString &key) const override { return fields.value(key); }
    void setField(const QString &key, const QString &text) override { fields[key] = text; }
    QMap<QString, QString> fields;
};

struct SiteStandIn : RecordStandIn<SiteRecord> {
    SiteStandIn() { fields["2"] = "S7"; }
    int siteNumber() const override { return 7; }
    void SetEstData(DocumentKind, const Row &row) override { rows += row.name + u'|' + row.total; }
    int EstEnd() const override { return int(rows.size()); }
    Money Site(Amount which) const override { return amounts.value(which); }
    void Site(Amount which, Money amount) override { amounts[which] = amount; }
    void Form_Set() override {}
    QStringList rows;
    QMap<int, Money> amounts;
};

struct CustomerStandIn : RecordStandIn<CustomerRecord> {
    void SetEstData(DocumentKind, const OpenSite::Row &) override {}
};

struct ObjectStandIn : RecordStandIn<ObjectRecord> {
    int ObjectNum() const override { return number; }
    void open(int wanted, Form &) override { number = wanted; }
    bool DataExchange(const Links &, Grid &, QStringList &cover) override
    {
        cover[Cover::ObjectNumber] = "O4";
        return true;
    }
    int number = 0;
};

template<class List> struct ListStandIn : Form, List {
    explicit ListStandIn(std::shared_ptr<Form> only) : Form("ListStandIn", "", 1000, 1000), record(std::move(only)) {}
    std::shared_ptr<Form> openRecord(int number) override
    {
        asked += number;
        return record;
    }
    std::shared_ptr<Form> record;
    QList<int> asked;
};

struct SitesStandIn : ListStandIn<SiteLedgerList> {
    using ListStandIn::ListStandIn;
    void pickModal(int, const QStringList &) override {}
    void pickClose() override {}
};

struct ObjectsStandIn : ListStandIn<ObjectLedgerList> {
    using ListStandIn::ListStandIn;
    bool hasRecord(const QString &) override { return true; }
    std::shared_ptr<Form> GetNewObjEst() override { return std::make_shared<EstimatesStandIn>(); }
    Image imgObjectDrag{this, "imgObjectDrag"};
};

struct AddingQuestion : Form, SiteAmountQuestion {
    AddingQuestion() : Form("AddingQuestion", "", 1000, 1000) {}
    std::optional<int> ask(const Texts &, int preset) override { return preset + 1; }
};

struct ReferencesStandIn : Form, ReferenceList {
    ReferencesStandIn() : Form("ReferencesStandIn", "", 1000, 1000) {}
    void pickModal(const Row &row) override { calls += "row " + row.EstName; }
    void release(int) override { calls += "release"; }
    void mark(int) override { calls += "mark"; }
    QStringList calls;
};

struct Ledgers : Desk {
    Ledgers()
    {
        create().Face(Cover::Name, "山田邸");
        fill(document().estm(0), 1, "足場", 10, 1000);
    }
    ~Ledgers() override
    {
        PickForms = {};
        for (const auto &form : Form::all())
            if (!as<DocumentWindow>(form.get()))
                form->unload();
    }

    static void buy(clsEstData &sheet, int line, const QString &unit, Money quantity, Money price, const QString &tags)
    {
        fill(sheet, line, "品" + QString::number(line), quantity, price);
        for (const Side side : bothSides) {
            sheet.Unit(line, side, unit);
            sheet.peace(line, side, quantity);
        }
        sheet.price(line, Side::Cost, price);
        sheet.Form(line, Side::Cost, tags);
    }

    using Factory = QScopedValueRollback<basBrisk::Factory>;
    const std::shared_ptr<SiteStandIn> site = std::make_shared<SiteStandIn>();
};

// The first line of the breakdown leads to two floors, which share one sheet.
struct OrdersByParts : Typist {
    OrdersByParts()
    {
        makeParts();
        window->editors.drop();
        for (const int part : {2, 1}) {
            sheet().Bpos(part);
            Ledgers::buy(sheet(), 1, "個", 10 * part, 100, "[資材店]");
        }
        window->panels.sheetChanged(sheet().id);
    }

    const std::shared_ptr<OrdersStandIn> orders = std::make_shared<OrdersStandIn>();
    const Ledgers::Factory factory{basBrisk::NewOrderForm, [this] { return orders; }};
};

}

TEST(PayDay, FollowsTheCompanysTerms)
{
    // clang-format off
    const struct { int close, month, day; const char *delivery, *paid; } cases[] = {
        {20, 1, 31, "2024/5/25", "2024/07/31"}, {20, 1, 31, "2024/5/10", "2024/06/30"}, {31, 1, 30, "2024/1/5", "2024/02/29"},
        {20, 1,  0, "24/12/21",  "2025/02/01"},
    };
    // clang-format on
    for (const auto &[close, month, day, delivery, paid] : cases) {
        company.PayClose = close;
        company.PayMonth = month;
        company.PayDay = day;
        EXPECT_EQ(Orders::payDay(delivery).toString("yyyy/MM/dd"), paid) << delivery;
    }
}

TEST_F(Ledgers, WithoutTheirWindowsTheCommandsLeaveNothingBehind)
{
    EstimateMenus &menus = window->menus;
    for (MenuItem *item :
         {&menus.mnuSiteMake, &menus.mnuSiteCall, &menus.mnuObjectMake, &menus.mnuObjectCall, &menus.mnuCustomMake,
          &menus.mnuCustomCall, &menus.mnuTake, &menus.mnuOrderList, &menus.mnuProcess, &menus.mnuSeeCalc}) {
        item->click();
        EXPECT_FALSE(document().lock.isHeld());
        EXPECT_EQ(Screen::pointer(), Pointer::Default);
    }
    EXPECT_EQ(told, QStringList());
}

TEST_F(Ledgers, EachCommandRefusesAMemberWithoutItsRight)
{
    add("佐藤", "B");
    signIn(1);
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = group.name == "台帳" ? 0b01 : 0b11;
    EstimateMenus &menus = window->menus;
    // clang-format off
    const std::pair<MenuItem &, const char *> cases[] = {
        {menus.mnuSiteMake,   "工事台帳の新規作成はできません"}, {menus.mnuSiteCall,   "工事台帳を呼び出せません"},
        {menus.mnuObjectMake, "物件台帳の新規作成はできません"}, {menus.mnuObjectCall, "物件台帳を呼び出せません"},
        {menus.mnuCustomMake, "顧客台帳の新規作成はできません"}, {menus.mnuCustomCall, "顧客台帳を呼出せません"},
        {menus.mnuProcess,    "工事工程表は機能しません"},
    };
    // clang-format on
    for (const auto &[item, refusal] : cases) {
        item.click();
        EXPECT_THAT(std::exchange(told, {}), ElementsAre(QString("使用者制限の為") + refusal));
    }
    site->fields["3"] = "港区";
    window->SiteExchange(*site, LedgerPartner::SiteAmount::Asked);
    EXPECT_EQ(window->Face(Cover::Site), "");
}

TEST_F(Ledgers, ANewSiteGetsTheCoverAndPaymentsThatAddUpToTheCosts)
{
    clsEstData &items = document().estm(0);
    buy(items, 1, "個", 10, 500, "[資材店::2024/5/10]");
    buy(items, 2, "％", 10, 250'000, "[資材店::2024/5/20]");
    buy(items, 3, "個", 2, 300, "[金物店::2024/5/10]");
    const auto payments = std::make_shared<PaymentsStandIn>();
    const Factory factory(basBrisk::NewPayForm, [&] { return payments; });
    PickForms[basBrisk::Sites] = std::make_shared<SitesStandIn>(site);

    window->menus.mnuSiteMake.click();
    EXPECT_EQ(site->fields["0"], "山田邸");
    EXPECT_EQ(site->fields["15"], "30,600");
    EXPECT_EQ(window->Face(Cover::SiteNumber), "S7");
    EXPECT_EQ(document().Total(Side::Cost), 30'600);
    EXPECT_EQ(rowText(payments->second, 1, 6), "1|2024/06/30||資材店|品1等|30,000");
    EXPECT_EQ(rowText(payments->second, 2, 6), "2|2024/06/30||金物店|品3|600");

    EXPECT_FALSE(window->unload());
    EXPECT_THAT(told, ElementsAre("見積書から呼び出されている｢台帳｣を先に閉じてください"));
}

TEST_F(Ledgers, CoverAndSiteFillEachOthersBlanksAndTheTotalMayBeAdded)
{
    site->fields.insert({{"0", "別の名"}, {"3", "港区"}});
    window->Face(Cover::Customer, "山田様");
    window->relatives.SiteAncestor = std::shared_ptr<Form>(site);
    const Factory factory(basBrisk::NewSiteForm, [] { return std::make_shared<AddingQuestion>(); });

    window->menus.mnuTake.click();
    EXPECT_EQ(window->Face(Cover::Name), "山田邸");
    EXPECT_EQ(window->Face(Cover::Site), "港区");
    EXPECT_EQ(site->fields["0"], "別の名");
    EXPECT_EQ(site->fields["9"], "山田様");
    window->menus.mnuTake.click();
    EXPECT_EQ(site->Site(SiteRecord::Expected), 20'000);

    PickForms[basBrisk::Sites] = std::make_shared<SitesStandIn>(site);
    window->menus.mnuSiteCall.click();
    EXPECT_THAT(told, ElementsAre("工事台帳から呼び出されているとき工事台帳を呼び出すことはできません"));
}

TEST_F(Ledgers, ACustomerIsCalledByTheNumberOnTheCover)
{
    const auto customer = std::make_shared<CustomerStandIn>();
    const auto customers = std::make_shared<ListStandIn<LedgerList>>(customer);
    PickForms[basBrisk::Customers] = customers;
    customer->fields.insert({{"3", "M12"}, {"0", "山田様"}});
    window->menus.mnuCustomMake.click();
    window->menus.mnuCustomCall.click();
    EXPECT_THAT(customers->asked, ElementsAre(0, 12));
    EXPECT_EQ(window->Face(Cover::Customer), "山田様");
    EXPECT_EQ(customer->relatives.EstAncestor.lock(), window);
}

TEST_F(Ledgers, AnObjectListsTheDocumentOnce)
{
    File::replace(folders.DataPath + "Object.ini", Sjis::encode(u"[見積リンク]\r\nx\r\n"));
    const auto object = std::make_shared<ObjectStandIn>();
    PickForms[basBrisk::Objects] = std::make_shared<ObjectsStandIn>(object);
    const Factory factory(basBrisk::NewObjectForm, [&] { return object; });
    window->menus.mnuObjectMake.click();
    EXPECT_EQ(window->Face(Cover::ObjectNumber), "O4");

    window->ObjectExchange(*object);
    window->ObjectExchange(*object);
    auto &estimates = dynamic_cast<EstimatesStandIn &>(*object->fEstm);
    EXPECT_EQ(estimates.EstEnd, 1);
    EXPECT_EQ(rowText(estimates.first, 1, 2), "1|山田邸");
}

TEST_F(Ledgers, SuppliersGoBackOnlyIntoTheLinesTheyCameFrom)
{
    clsEstData &items = document().estm(0);
    buy(items, 1, "個", 1, 100, "[12::2024/5/10>>ABC]<K::型番>");
    buy(items, 2, "個", 1, 100, "白");
    folders.PricePath = folders.ProgPath;
    File::replace(folders.PricePath + "Price.dt",
                  Sjis::encode(u"PRICE ITEM\r\n 0  0 \r\n\r\n\r\n\r\n[SPONSER]\r\n東陶器,K,\r\n"));
    const auto orders = std::make_shared<OrdersStandIn>();
    const Factory factory(basBrisk::NewOrderForm, [&] { return orders; });
    window->menus.mnuOrderList.click();
    EXPECT_EQ(rowText(orders->first, 1, 2), "ABC|12");
    EXPECT_EQ(orders->first.text(1, 10), "東陶器");
    EXPECT_EQ(orders->first.text(1, 11), "型番");

    orders->first.setText(2, 2, "資材店");
    window->OrderReset();
    EXPECT_EQ(items.Form(1, Side::Cost), "[12::2024/5/10>>ABC]<K::型番>");
    EXPECT_EQ(items.Form(2, Side::Cost), "白[資材店]");

    ASSERT_EQ(document().rack.insert(0, 2, 1), LineRack::Done);
    window->OrderReset();
    EXPECT_EQ(items.Form(2, Side::Cost), "");
    EXPECT_THAT(told, ElementsAre("ﾃﾞｰﾀ不良"));
}

TEST_F(OrdersByParts, AddUpToTheCostsAndLeaveThePanelItsPart)
{
    window->menus.mnuOrderList.click();
    ASSERT_EQ(orders->maxLines, 2);
    EXPECT_EQ(orders->first.text(2, 12), "1.2.1");
    window->panels.DetailAllDisp();
    EXPECT_EQ(shown(rowOf(1, Side::Cost), Quantity), "10");

    const auto due = Orders::payments(Orders::gather(document(), [](int) { return true; }).orders);
    ASSERT_EQ(due.size(), 1u);
    EXPECT_EQ(due[0].amount, 3000);
    EXPECT_EQ(document().Total(Side::Cost), 3000);
}

TEST_F(OrdersByParts, ASupplierEditedForOnePartIsSavedWithTheDocument)
{
    window->menus.mnuOrderList.click();
    orders->first.setText(1, 2, "金物店");
    reopen();
    EXPECT_EQ(document().estm(MoveTo(document(), "1-2")).Form(1, Side::Cost), "[金物店]");
    EXPECT_EQ(told, QStringList());
}

TEST_F(Ledgers, TheProcessChartComesAndGoesAndBelongsToTheUsualBook)
{
    const auto chart = std::make_shared<ChartStandIn>();
    const Factory factory(basBrisk::NewProcessForm, [&] { return chart; });
    window->source.indexNum = 5;
    window->menus.mnuProcess.click();
    EXPECT_TRUE(chart->visible());
    EXPECT_EQ(chart->FileName, folders.EstPath + "PE1.mit");
    EXPECT_EQ(chart->IndexNumber, 5);
    window->menus.mnuProcess.click();
    EXPECT_FALSE(chart->visible());

    window->source.id.BS = 1;
    window->menus.mnuProcess.click();
    EXPECT_THAT(told, ElementsAre("｢通常｣の見積書以外では工程表は作れません"));
    ASSERT_TRUE(window->unload());
    EXPECT_FALSE(chart->isLoaded());
}

TEST_F(Ledgers, ADroppedEntryFillsTheBlanksAndStaysAsItWas)
{
    window->Face(Cover::Customer, "山田様");
    ASSERT_TRUE(window->unload());
    const QByteArray stored = File::content(entry().EstFile + ".mit");
    create(2).Face(Cover::Name, "増築");
    window->Face(Cover::Remarks, "至急");

    answer = Msg::noPressed;
    dropOnCover(list->imgEstDrag, "E1");
    EXPECT_EQ(window->Face(Cover::Customer), "");
    answer = Msg::yesPressed;
    dropOnCover(list->imgEstDrag, "e1");
    dropOnCover(list->imgEstDrag, "E2");
    EXPECT_EQ(told, QStringList(2, "見積書 1[山田邸]のデータを取り込みますか？"));
    EXPECT_EQ(window->Face(Cover::Name), "増築");
    EXPECT_EQ(window->Face(Cover::Customer), "山田様");
    EXPECT_EQ(ToCurrency(window->Face(Cover::ThisTime)), 0);
    EXPECT_THAT(basEstimate::EstmForms(), ElementsAre(window));
    EXPECT_FALSE(list->isLocked);
    EXPECT_EQ(File::content(entry().EstFile + ".mit"), stored);

    window->Face(Cover::Customer, "");
    deny(Right::OpenDocument(DocumentKind::Estimate));
    dropOnCover(list->imgEstDrag, "E1");
    EXPECT_EQ(window->Face(Cover::Customer), "");
}

TEST_F(Ledgers, ADroppedBillKeepsItsAmountsAndItsTaxToItself)
{
    window->Face(Cover::Customer, "山田様");
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    window->cover.Face(Cover::Tax, "外税 税率10%");
    document().cover.agree({.total = 1'100'000, .later = 700'000, .paid = 100'000});
    document().flags.FaceDirty = true;
    ASSERT_TRUE(window->unload());
    create(2);
    fill(document().estm(0), 1, "塀", 1, 95'337);
    window->cover.taxAdjust();
    const Payments before = document().cover.payments();
    dropOnCover(list->imgEstDrag, "E1");
    EXPECT_EQ(window->Face(Cover::Customer), "山田様");
    EXPECT_EQ(document().cover.payments(), before);
    EXPECT_EQ(window->Face(Cover::Tax), "");
}

TEST_F(Ledgers, TwoOpenCoversFillEachOtherUnlessTheyAreProtected)
{
    const std::shared_ptr<frmEstimate> other = window;
    create(2).Face(Cover::Remarks, "至急");
    members.NetWork = true;
    add("山田", "A");
    signIn(1);
    document().cover.permits[0].number = 1;
    dropOnCover(list->imgEstDrag, "E1");
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("この見積書は山田によって承認済みです"));
    EXPECT_EQ(window->Face(Cover::Name), "");

    std::swap(document().cover.permits, other->cEst.cover.permits);
    dropOnCover(list->imgEstDrag, "E1");
    EXPECT_EQ(window->Face(Cover::Name), "山田邸");
    EXPECT_EQ(other->Face(Cover::Remarks), "");

    other->cEst.cover.permits[0] = {};
    dropOnCover(list->imgEstDrag, "E1");
    EXPECT_EQ(other->Face(Cover::Remarks), "至急");
    EXPECT_FALSE(other->unUse());
}

TEST_F(Ledgers, ADroppedObjectIsOpenedOnlyToBeTakenIn)
{
    File::replace(folders.DataPath + "Object.ini", Sjis::encode(u"[見積リンク]\r\nx\r\n"));
    const auto object = std::make_shared<ObjectStandIn>();
    const auto objects = std::make_shared<ObjectsStandIn>(nullptr);
    PickForms[basBrisk::Objects] = objects;
    const Factory factory(basBrisk::NewObjectForm, [&] { return object; });
    object->fields.insert({{"ID", "O4"}, {"Address", "港区"}});
    dropOnCover(objects->imgObjectDrag, "4");
    EXPECT_EQ(object->number, 4);
    EXPECT_EQ(window->Face(Cover::ObjectNumber), "O4");
    EXPECT_EQ(window->Face(Cover::Site), "港区");
    EXPECT_FALSE(object->isLoaded());
}

TEST_F(Ledgers, TheLedgerThatOpenedADocumentGetsItsRowUnlessNothingWasStored)
{
    const auto estimates = std::make_shared<EstimatesStandIn>();
    estimates->father = std::shared_ptr<Form>(site);
    estimates->enter({.number = 9});
    list->father = estimates.get();
    EXPECT_EQ(window->wayBack.hint(), "工事台帳に戻る");
    window->Face(Cover::IssueDate, "2024/05/01");
    reopen().Face(Cover::Name, "捨てる名");
    window->closeUnsaved();

    EXPECT_EQ(rowText(estimates->first, 2, 4), "1|山田邸|2024/05/01|10,000");
    EXPECT_EQ(estimates->EstEnd, 2);
    EXPECT_EQ(site->Site(SiteRecord::Expected), 10'000);
    EXPECT_TRUE(estimates->visible());
}

TEST_F(Ledgers, AReferenceViewGoesBackToItsOwnList)
{
    const auto references = std::make_shared<ReferencesStandIn>();
    ASSERT_TRUE(window->unload());
    list->row.reset();
    DocumentToOpen wanted = entry();
    wanted.father = std::shared_ptr<Form>(references);
    open(wanted).Face(Cover::Name, "参考");
    EXPECT_EQ(window->caption(), "参照 1[参考]");
    ASSERT_TRUE(window->unload());
    EXPECT_THAT(references->calls, ElementsAre("row 参考", "release", "mark"));
    EXPECT_FALSE(list->row);
}
