#include "ledger_commands.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "shell/core/folders.h"
#include "shell/network/file_transfer.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"
#include "shell/windows/grid_routines.h"

using namespace basQuillon;

namespace {

enum class Check {
    EstimatesOnly,
    Writable,
    WritableUnlessLinked,
    WritableByRank, // A stamp of the member's own rank is no obstacle.
    NoReference,
    Rights,
    NotFromLedger,
    NoExtract,
    OwnBook
};

}

struct LedgerCommands::Rules {
    const char *name;
    basBrisk::List ledger;
    std::vector<Check> checks; // in their order
    Right::Path (*fromDocument)(Right::Kind);
    Right::Path inLedger;
    const char *status;
    const char *asReference;
    const char *withoutRight;
    const char *fromLedger;
    const char *inOtherBook;
    const char *asBill = "";
    const char *captionFromLedger = "";
};

namespace {

using enum Check;
using Rules = LedgerCommands::Rules;

// clang-format off
const Rules siteCall{"mnuSiteCall_Click", basBrisk::Sites,
    {WritableUnlessLinked, NoReference, Rights, NotFromLedger, NoExtract, OwnBook}, Right::OpenSiteFrom, Right::OpenSite,
    "工事台帳の呼び出し",
    "参照では工事台帳の呼び出しはできません",
    "使用者制限の為工事台帳を呼び出せません",
    "工事台帳から呼び出されているとき工事台帳を呼び出すことはできません",
    "現在別会社設定されていますが工事台帳を呼び出しますか？"};
const Rules siteMake{"mnuSiteMake_Click", basBrisk::Sites,
    {WritableByRank, NoReference, Rights, NotFromLedger, NoExtract, OwnBook}, Right::NewSiteFrom, Right::NewSite,
    "工事台帳の作成",
    "参照では工事台帳の新規はできません",
    "使用者制限の為工事台帳の新規作成はできません",
    "工事台帳から呼び出されているときは工事台帳を作ることはできません",
    "現在別会社設定されていますが工事台帳を新規作成しますか？",
    "", "工事台帳の作成"};
const Rules objectCall{"mnuObjectCall_Click", basBrisk::Objects,
    {EstimatesOnly, WritableUnlessLinked, NoReference, Rights, NotFromLedger, NoExtract, OwnBook}, Right::OpenObjectFrom, Right::OpenObject,
    "物件台帳の呼び出し",
    "参照では物件台帳の呼び出しはできません",
    "使用者制限の為物件台帳を呼び出せません",
    "物件台帳から呼び出されているとき物件台帳を呼び出すことはできません",
    "現在別会社設定されていますが物件台帳を呼び出しますか？",
    "物件台帳は見積書からしか呼び出すことはできません"};
const Rules objectMake{"mnuObjectMake_Click", basBrisk::Objects,
    {EstimatesOnly, Writable, NoReference, Rights, NotFromLedger, NoExtract, OwnBook}, Right::NewObjectFrom, Right::NewObject,
    "物件台帳の作成",
    "参照では物件台帳の新規はできません",
    "使用者制限の為物件台帳の新規作成はできません",
    "物件台帳から呼び出されているときは物件台帳を作ることはできません",
    "現在別会社設定されていますが物件台帳を新規作成しますか？",
    "物件台帳は見積書からしか作ることはできません", "物件台帳の作成"};
const Rules customerCall{"mnuCustomCall_Click", basBrisk::Customers,
    {WritableUnlessLinked, NoReference, Rights, OwnBook, NotFromLedger}, Right::OpenCustomerFrom, Right::OpenCustomer,
    "顧客台帳の呼び出し",
    "参照では顧客台帳の呼出しはできません",
    "使用者制限の為顧客台帳を呼出せません",
    "顧客台帳から呼び出されているときは顧客台帳を呼び出すことはできません",
    "現在別会社設定されていますが顧客台帳を呼び出しますか？"};
const Rules customerMake{"mnuCustomMake_Click", basBrisk::Customers,
    {NoReference, Rights, Writable, OwnBook, NotFromLedger}, Right::NewCustomerFrom, Right::NewCustomer,
    "顧客台帳の作成",
    "参照では顧客台帳の新規はできません",
    "使用者制限の為顧客台帳の新規作成はできません",
    "顧客台帳から呼び出されているときは顧客台帳を作ることはできません",
    "現在別会社に設定されていますが顧客台帳を新規作成しますか？"};
// clang-format on

Cover::Field numberField(basBrisk::List ledger)
{
    return ledger == basBrisk::Sites     ? Cover::SiteNumber
           : ledger == basBrisk::Objects ? Cover::ObjectNumber
                                         : Cover::CustomerNumber;
}

QString listName(basBrisk::List ledger)
{
    return ledger == basBrisk::Sites ? "工事一覧" : "物件一覧";
}

const Ref<Form> &ancestor(const Relatives &relatives, basBrisk::List ledger)
{
    return ledger == basBrisk::Sites     ? relatives.SiteAncestor
           : ledger == basBrisk::Objects ? relatives.ObjectAncestor
                                         : relatives.CustomAncestor;
}

}

LedgerCommands::LedgerCommands(const EstimateParts &parts, CoverPanel &coverView, LedgerImport &importer,
                               OrderCommands &orderCommands)
    : EstimateParts(parts), cover(coverView), imports(importer), orders(orderCommands)
{
    EstimateMenus &menus = window.menus;
    menus.mnuSiteCall.on.click = [this] { run(siteCall, &LedgerCommands::callSite); };
    menus.mnuSiteMake.on.click = [this] { run(siteMake, &LedgerCommands::makeSite); };
    menus.mnuObjectCall.on.click = [this] { run(objectCall, &LedgerCommands::callObject); };
    menus.mnuObjectMake.on.click = [this] { run(objectMake, &LedgerCommands::makeObject); };
    menus.mnuCustomCall.on.click = [this] { run(customerCall, &LedgerCommands::callCustomer); };
    menus.mnuCustomMake.on.click = [this] { run(customerMake, &LedgerCommands::makeCustomer); };
}

void LedgerCommands::run(const Rules &rules, void (LedgerCommands::*work)(Form &))
{
    const std::shared_ptr<Form> form = basBrisk::PickForms[rules.ledger];
    auto *list = as<LedgerList>(form.get());
    runner.showDialog({.name = rules.name, .changes = false, .right = std::nullopt}, [&] {
        if (!passes(rules, list) || !list)
            return;
        const BusyPointer busy;
        const Notices::Passing status(notices, rules.status);
        (this->*work)(*form);
    });
}

bool LedgerCommands::passes(const Rules &rules, LedgerList *list)
{
    const auto refuseIf = [this](bool fails, const char *text, const char *caption = "") {
        if (fails)
            notices.refuse(text, caption);
        return !fails;
    };
    const auto isAgreed = [this](const QString &question, int icon) {
        return askOkCancel(question, icon, window.estTitle());
    };
    return std::ranges::all_of(rules.checks, [&](Check check) {
        switch (check) {
        case EstimatesOnly: return refuseIf(window.wk() != DocumentKind::Estimate, rules.asBill, "物件台帳の作成");
        case Writable: return !protection.Protect();
        case WritableUnlessLinked: return !cover.Face(numberField(rules.ledger)).isEmpty() || !protection.Protect();
        case WritableByRank: return !protection.forbids(Stamps::OfHigherRank);
        case NoReference: return refuseIf(window.SEE, rules.asReference);
        case Rights:
            return refuseIf(protection.lacks(rules.fromDocument(window.wk())) || protection.lacks(rules.inLedger),
                            rules.withoutRight);
        case NotFromLedger:
            return refuseIf(bool(ancestor(window.relatives, rules.ledger)), rules.fromLedger, rules.captionFromLedger);
        case NoExtract:
            if (list && list->QuerySW)
                list->QuerySW = !isAgreed(listName(rules.ledger) + "は抽出中です。解除してもいいですか", Msg::Question);
            return list && !list->QuerySW;
        case OwnBook: return window.source.id.BS == 0 || isAgreed(rules.inOtherBook, Msg::Exclamation);
        }
        return false;
    });
}

void LedgerCommands::save()
{
    if (cEst.flags.Locked)
        return;
    window.keepLayout();
    (void)cEst.file.DataPut(); // It tells the user why it failed, and the changes stay for the next save.
}

void LedgerCommands::adopt(Form &form)
{
    Relatives &relatives = as<HasRelatives>(&form)->relatives;
    relatives = window.relatives;
    (window.wk() == DocumentKind::Estimate ? relatives.EstAncestor : relatives.BilAncestor) = window.shared_from_this();
    if (auto *record = as<LedgerRecord>(&form))
        record->father = window.shared_from_this();
    myChild = form.shared_from_this();
}

void LedgerCommands::present(Form &form)
{
    adopt(form);
    form.show();
}

void LedgerCommands::callSite(Form &list)
{
    save();
    const int number = TextNum(cover.Face(Cover::SiteNumber));
    if (number <= 0)
        return present(list);
    auto &sites = dynamic_cast<SiteLedgerList &>(list);
    const std::shared_ptr<Form> form = sites.openRecord(number);
    auto *site = as<SiteRecord>(form.get());
    if (!site)
        return notices.refuse("工事台帳がありません", "工事台帳の呼び出し");
    adopt(*form);
    sites.pickClose();
    site->Form_Set();
    form->show();
    site->focusField("0");
}

void LedgerCommands::callCustomer(Form &list)
{
    save();
    const int number = TextNum(cover.Face(Cover::CustomerNumber));
    if (number <= 0)
        return present(list);
    if (const std::shared_ptr<Form> form = dynamic_cast<LedgerList &>(list).openRecord(number))
        present(*form);
    else
        notices.tell("この顧客番号は存在しません", "顧客台帳の呼び出し");
}

void LedgerCommands::callObject(Form &list)
{
    save();
    const QString text = cover.Face(Cover::ObjectNumber);
    const QString id = ToCurrency(text) != 0 ? text : text.mid(1);
    if (id.isEmpty() && tried([&] { list.load(); }) != 0)
        notices.refuse("物権台帳を開くことができませんでした.", "物件台帳");
    else if (id.isEmpty())
        present(list);
    else if (!dynamic_cast<ObjectLedgerList &>(list).hasRecord(id))
        notices.refuse("物件台帳がありません", "物件台帳の呼び出し");
    else
        basBrisk::ObjectCall(id, window, window.relatives.SiteAncestor.lock().get(),
                             window.relatives.CustomAncestor.lock().get());
}

void LedgerCommands::makeSite(Form &list)
{
    auto &sites = dynamic_cast<SiteLedgerList &>(list);
    runner.run({.name = siteMake.name, .changes = false, .right = std::nullopt}, [this] { cEst.Account(); });
    const std::shared_ptr<Form> form = sites.openRecord(0);
    save();
    auto *site = as<SiteRecord>(form.get());
    if (!site)
        return;
    const QString number = QString::number(site->siteNumber());
    sites.pickModal(site->siteNumber(), {"Z", number, ShortCorp(cover.Face(Cover::Name)),
                                         ShortCorp(cover.Face(Cover::PersonInCharge)), "0", "32", "0", "0"});
    adopt(*form);
    site->Locked = false;
    sites.pickClose();
    site->Form_Set();
    fillSite(*site);
    fillPayments(*site);
    const QString chart = folders.SitePath + "pa" + number + ".mit";
    if (File::exists(orders.processFile()) && !File::exists(chart))
        (void)FileTrans(orders.processFile(), chart); // It reports its own errors.
    site->dirty = true;
    form->show();
    site->focusField("0");
}

void LedgerCommands::fillSite(SiteRecord &site)
{
    for (const auto &[key, field] : LedgerImport::sitePairs())
        site.setField(key, cover.Face(field));
    site.setField("14", cover.Face(Cover::Remarks));
    site.setField("21", now().date().toString("yyyy/MM/dd"));
    const OpenSite::Row row = imports.row();
    site.setField(QString::number(SiteRecord::amountOf(window.wk())), row.total);
    if (window.wk() == DocumentKind::Bill)
        for (const char *key : {"19", "20"})
            site.setField(key, row.total);
    cover.Face(Cover::SiteNumber, site.field("2"));
    site.SetEstData(window.wk(), row);
}

void LedgerCommands::fillPayments(SiteRecord &site)
{
    if (!site.fPay)
        site.fPay = basBrisk::NewPayForm();
    auto *sheet = as<PaymentSheet>(site.fPay.get());
    if (!sheet)
        return;
    const Money total = cEst.Total(Side::Estimate);
    const Money cost = cEst.Total(Side::Cost);
    for (int row = 1; const Money amount : {total, cost, total - cost})
        GridPutText(sheet->spdProfit(), row++, 1, format(amount, "######,###"));
    orders.PayTrase(*sheet);
    if (total != 0)
        GridPutText(sheet->spdProfit(), 4, 1, format((total - cost) / total, "####0.00%"));
}

void LedgerCommands::makeObject(Form &list)
{
    const QString caption = objectMake.status;
    const bool isMade = dynamic_cast<LedgerList &>(list).openRecord(0) != nullptr;
    save();
    if (!isMade)
        return notices.refuse("物件台帳は開きません", caption);
    const auto links = imports.objectLinks(caption);
    const std::shared_ptr<Form> form = links ? basBrisk::NewObjectForm() : nullptr;
    auto *object = as<ObjectRecord>(form.get());
    if (!object)
        return;
    object->open(0, window);
    const bool hadEstimates = object->fEstm != nullptr;
    LedgerEstimates *estimates = imports.estimatesOf(*form);
    if (!estimates)
        return;
    if (!hadEstimates)
        estimates->unUse = true;
    if (estimates->unUse) {
        GridClear(estimates->grid(), ClearFixedCols);
        estimates->EstEnd = 0;
    }

    QStringList fields;
    for (int field = 0; field <= cEst.cover.maxFaces(); ++field)
        fields += cover.Face(field);
    if (!object->DataExchange(*links, estimates->grid(), fields)) {
        form->unload();
        return;
    }
    for (int field = 0; field < fields.size(); ++field)
        if (fields[field] != cover.Face(field))
            cover.Face(field, fields[field]);
    estimates->EstEnd = 1;
    estimates->dirty = true;
    estimates->spdLineDirty(1);
    estimates->Form_Close();
    present(*form);
}

void LedgerCommands::makeCustomer(Form &list)
{
    save();
    const std::shared_ptr<Form> form = dynamic_cast<LedgerList &>(list).openRecord(0);
    auto *customer = as<CustomerRecord>(form.get());
    if (!customer)
        return;
    imports.mergeCustomer(*customer);
    present(*form);
    customer->focusField("4");
    constexpr LedgerImport::Pair customerOfSite[] = {{"9", Cover::Customer}, {"10", Cover::CustomerNumber}};
    if (const auto site = window.relatives.SiteAncestor.lock(); auto *record = as<LedgerRecord>(site.get()))
        imports.merge(*record, customerOfSite);
}
