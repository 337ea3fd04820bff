#include "ledger_import.h"

#include "document/peers/document_list.h"
#include "editor/rules/cover_fields.h"
#include "shell/config/data_folder.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"
#include "shell/text/text_parts.h"
#include "shell/windows/control_routines.h"

using namespace basQuillon;
using basBrisk::PickForms;
using SiteAmount = LedgerPartner::SiteAmount;

namespace {

// clang-format off
constexpr LedgerImport::Pair ofObjects[] = {
    {"Name", Cover::Name}, {"Address", Cover::Site}, {"Telephone", Cover::Telephone}, {"Customer", Cover::Customer},
    {"CustomNumber", Cover::CustomerNumber}, {"aim", Cover::Work}, {"Sales", Cover::PersonInCharge}};
constexpr LedgerImport::Pair ofCustomers[] = {
    {"17", Cover::Site}, {"11", Cover::Telephone}, {"0", Cover::Customer}, {"23", Cover::Introducer},
    {"25", Cover::Department}, {"26", Cover::PersonInCharge}};
constexpr LedgerImport::Pair ofSites[] = {
    {"0", Cover::Name}, {"3", Cover::Site}, {"4", Cover::ObjectNumber}, {"6", Cover::Telephone}, {"9", Cover::Customer},
    {"10", Cover::CustomerNumber}, {"11", Cover::Contact}, {"12", Cover::Introducer}, {"27", Cover::Work},
    {"28", Cover::Department}, {"30", Cover::PersonInCharge}};
// clang-format on

std::shared_ptr<Form> openObject(int number)
{
    const std::shared_ptr<Form> list = PickForms[basBrisk::Objects];
    const std::shared_ptr<Form> form = list ? basBrisk::NewObjectForm() : nullptr;
    auto *object = as<ObjectRecord>(form.get());
    if (!object)
        return nullptr;
    object->open(number, *list);
    return form;
}

void passOn(std::initializer_list<Ref<Form>> relatives, const std::function<void(LedgerPartner &)> &exchange)
{
    for (const Ref<Form> &relative : relatives)
        if (const auto form = relative.lock(); auto *partner = as<LedgerPartner>(form.get()))
            exchange(*partner);
}

}

LedgerImport::LedgerImport(const EstimateParts &parts, CoverPanel &coverView)
    : EstimateParts(parts), relatives(parts.window.relatives), cover(coverView)
{
    window.menus.mnuTake.on.click = {this, &LedgerImport::mnuTake_Click};
    cover.txtFace.on.drop = {this, &LedgerImport::txtFace_DragDrop};
}

std::span<const LedgerImport::Pair> LedgerImport::sitePairs()
{
    return ofSites;
}

OpenSite::Row LedgerImport::row() const
{
    return {window.source.id.EstNum, cover.Face(Cover::Name), cover.Face(Cover::IssueDate),
            format(cEst.Total(Side::Estimate), "###,###,###")};
}

void LedgerImport::merge(LedgerRecord &record, std::span<const Pair> pairs)
{
    for (const auto &[key, field] : pairs) {
        QString theirs = record.field(key);
        QString ours = cover.Face(field);
        CopyIfBlank(theirs, ours);
        record.setField(key, theirs);
        cover.Face(field, ours);
    }
}

void LedgerImport::mergeCustomer(CustomerRecord &customer)
{
    merge(customer, ofCustomers);
    cover.Face(Cover::CustomerNumber, customer.field("3"));
    customer.SetEstData(window.wk(), row());
    customer.dirty = true;
}

// A ledger may call at any time, also while a field of the cover is being typed.
void LedgerImport::importFrom(const LedgerRecord *record, Right::Path right, const char *name,
                              const std::function<void()> &work)
{
    if (record && !record->Locked && !protection.lacks(right))
        runner.showDialog({.name = name, .changes = true, .right = std::nullopt}, work);
}

std::optional<ObjectRecord::Links> LedgerImport::objectLinks(const QString &caption)
{
    QStringList table;
    if (DataInit(folders.DataPath, "Estimate.ini", "物件リンク", table, IfMissing::KeepQuiet) >= 0)
        return ObjectRecord::Links{table, ObjectRecord::Links::OfEstimates};
    if (DataInit(folders.DataPath, "Object.ini", "見積リンク", table, IfMissing::KeepQuiet) >= 0)
        return ObjectRecord::Links{table, ObjectRecord::Links::OfObjects};
    notices.refuse("物件リンク基礎データがありません", caption);
    return {};
}

LedgerEstimates *LedgerImport::estimatesOf(Form &form)
{
    std::shared_ptr<Form> &fEstm = as<ObjectRecord>(&form)->fEstm;
    auto *objects = as<ObjectLedgerList>(PickForms[basBrisk::Objects].get());
    if (fEstm || !objects)
        return as<LedgerEstimates>(fEstm.get());
    fEstm = objects->GetNewObjEst();
    auto *estimates = as<LedgerEstimates>(fEstm.get());
    if (estimates) {
        estimates->father = form.shared_from_this();
        fEstm->load();
    }
    return estimates;
}

void LedgerImport::ObjectExchange(Form &form)
{
    auto *object = as<ObjectRecord>(&form);
    importFrom(object, Right::ImportObject, "ObjectExchange", [&] {
        notices.hint("物件台帳の取り込み");
        LedgerEstimates *estimates = objectLinks("取り込み") ? estimatesOf(form) : nullptr;
        if (!estimates)
            return;
        cover.Face(Cover::ObjectNumber, object->field("ID"));
        merge(*object, ofObjects);
        estimates->BaseNum = object->ObjectNum();
        estimates->grid().setRow(estimates->enter(row()));
        passOn({relatives.CustomAncestor, relatives.SiteAncestor}, [&](LedgerPartner &to) { to.ObjectExchange(form); });
    });
}

void LedgerImport::CustomExchange(Form &form)
{
    auto *customer = as<CustomerRecord>(&form);
    importFrom(customer, Right::ImportCustomer, "CustomExchange", [&] {
        notices.hint("顧客台帳の取り込み");
        mergeCustomer(*customer);
        passOn({relatives.ObjectAncestor, relatives.SiteAncestor}, [&](LedgerPartner &to) { to.CustomExchange(form); });
    });
}

void LedgerImport::SiteExchange(Form &form, SiteAmount amount)
{
    auto *site = as<SiteRecord>(&form);
    importFrom(site, Right::ImportSite, "SiteExchange", [&] {
        notices.hint("工事台帳の取り込み");
        if (amount == SiteAmount::Asked)
            offerTotal(*site);
        merge(*site, ofSites);
        cover.Face(Cover::SiteNumber, site->field("2"));
        site->SetEstData(window.wk(), row());
        site->dirty = true;
        passOn({relatives.ObjectAncestor, relatives.CustomAncestor},
               [&](LedgerPartner &to) { to.SiteExchange(form, SiteAmount::LeftAlone); });
    });
}

void LedgerImport::offerTotal(SiteRecord &site)
{
    const Money total = cEst.Total(Side::Estimate);
    if (site.EstEnd() <= 0)
        return site.Site(SiteRecord::amountOf(window.wk()), total);
    const std::shared_ptr<Form> form = basBrisk::NewSiteForm();
    auto *question = as<SiteAmountQuestion>(form.get());
    if (!question)
        return;
    const QString &title = window.estTitle();
    form->setCaption(title + "から工事台帳へ取り込み");
    const QString amountName = window.wk() == DocumentKind::Estimate ? "予想" : "契約";
    const auto option = question->ask({amountName + "金額には金額が入力されています",
                                       title + row().total + "円で書き換えますか", title + "より取り込み"},
                                      2 * int(window.wk()));
    form->unload();
    if (!option)
        return;
    const auto chosen = SiteRecord::Amount(SiteRecord::Expected + *option / 2);
    site.Site(chosen, *option % 2 ? site.Site(chosen) + total : total);
}

// What this document costs, and what came for it, is its own affair.
void LedgerImport::fillCover(DocumentWindow &other)
{
    for (int field = 0; field <= cEst.cover.maxFaces(); ++field) {
        const QString before = CoverFields::entered(cEst, field);
        QString ours = before;
        QString theirs = CoverFields::entered(other.document(), field);
        CopyIfBlank(ours, theirs);
        if (ours != before && field != Cover::Tax && !CoverFields::isAmount(field))
            cover.Face(field, ours);
    }
}

void LedgerImport::takeCover(DocumentWindow &other)
{
    if (!protection.isProtected() && !protection.lacks(Right::EditCover(protection.EstTyp())))
        runner.showDialog({.name = "takeCover", .changes = false, .right = std::nullopt}, [&] { fillCover(other); });
}

void LedgerImport::mergeCover(Form &document)
{
    fillCover(*as<DocumentWindow>(&document));
    if (auto *partner = as<LedgerPartner>(&document))
        partner->takeCover(*as<DocumentWindow>(&window));
}

bool LedgerImport::TakeExchange()
{
    bool done = false;
    const NeededRight right{Right::EditCover(protection.EstTyp()), "表紙の記入"};
    runner.showDialog({.name = "TakeExchange", .changes = true, .right = right}, [&] {
        notices.hint("取り込み");
        for (const auto &form : {relatives.EstAncestor.lock(), relatives.BilAncestor.lock()})
            if (auto *other = as<DocumentWindow>(form.get()); other && form.get() != &window && !other->unUse())
                mergeCover(*form);
        if (const auto site = relatives.SiteAncestor.lock())
            SiteExchange(*site, SiteAmount::Asked);
        if (const auto customer = relatives.CustomAncestor.lock())
            CustomExchange(*customer);
        if (const auto object = relatives.ObjectAncestor.lock())
            ObjectExchange(*object);
        done = true;
    });
    return done;
}

void LedgerImport::mnuTake_Click()
{
    if (cEst.flags.Locked)
        return notices.tell("ロックのため取り込みはできません", "工事台帳");
    if (!TakeExchange())
        return;
    if (window.pctStatus.visible())
        notices.hint("取り込み終了しました");
    else
        notices.tell("取り込み終了しました", window.estTitle(), Messages::Information);
}

// The picture that is dragged carries the record's number as its tag, after a letter that names the list.
void LedgerImport::txtFace_DragDrop(const Drop &drop)
{
    if (!dynamic_cast<Image *>(drop.source) || cEst.flags.Locked)
        return;
    const QString source = drop.source->name();
    const QString tag = drop.source->tag().toUpper();
    const int number = int(leadingNumber(leadingNumber(tag) != 0 ? tag : tag.mid(1)));
    if (number < 1)
        return;
    const NeededRight right{Right::EditCover(protection.EstTyp())};
    runner.showDialog({.name = "txtFace_DragDrop", .changes = true, .right = right}, [&] {
        if (source != "imgEstDrag")
            dropRecord(source, number);
        else if (tag.startsWith(u'E') || tag.startsWith(u'B'))
            dropDocument(tag.startsWith(u'E') ? DocumentKind::Estimate : DocumentKind::Bill, number);
    });
}

bool LedgerImport::isWanted(const Form &form, const QString &title)
{
    window.show(); // The drag began in another window, which would stand in front of the answer.
    const bool isAgreed = notices.confirm(form.caption() + "のデータを取り込みますか？", title + "の取り込み");
    return isAgreed && window.isLoaded(); // The member's time may have run out meanwhile.
}

void LedgerImport::dropRecord(const QString &source, int number)
{
    const auto openFrom = [number](basBrisk::List ledger) {
        auto *list = as<LedgerList>(PickForms[ledger].get());
        return list ? list->openRecord(number) : nullptr;
    };
    std::shared_ptr<Form> form;
    if (source == "imgCustDrag") {
        if (form = openFrom(basBrisk::Customers); form && isWanted(*form, "顧客台帳"))
            CustomExchange(*form);
    }
    else if (source == "imgSiteDrag") {
        if (form = openFrom(basBrisk::Sites); form && isWanted(*form, "工事台帳"))
            SiteExchange(*form, SiteAmount::Asked);
    }
    else if (source == "imgObjectDrag") {
        if (form = openObject(number); form && isWanted(*form, "物件台帳"))
            ObjectExchange(*form);
    }
    if (form)
        form->unload();
}

void LedgerImport::dropDocument(DocumentKind kind, int number)
{
    const std::shared_ptr<Form> list = PickForms[size_t(kind)];
    const auto *listed = as<basBrisk::ListWindow>(list.get());
    if (!listed || !as<DocumentList>(list.get()) || protection.refuses({Right::OpenDocument(kind), "取り込み"}))
        return;
    const auto openBefore = basEstimate::EstmForms();
    const auto form = as<DocumentList>(list.get())->EstmLoad({kind, listed->BS, number}, Showing::Unseen);
    auto *other = as<DocumentWindow>(form.get());
    if (!other || form.get() == &window)
        return;
    const bool isTaken = isWanted(*form, other->document().flags.estTitle);
    if (std::ranges::count(openBefore, form) > 0)
        return isTaken ? mergeCover(*form) : void();

    // Nobody has seen this document, so it goes back as it came.
    if (isTaken)
        fillCover(*other);
    other->closeUnsaved();
}
