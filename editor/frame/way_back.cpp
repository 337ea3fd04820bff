#include "way_back.h"

#include "shell/core/list_window.h"

WayBack::WayBack(EstimateWindow &owner, const LedgerImport &importer) : window(owner), imports(importer) {}

std::shared_ptr<Form> WayBack::ledgerEstimates() const
{
    const std::shared_ptr<Form> father = window.source.father.lock();
    if (as<LedgerEstimates>(father.get()))
        return father;
    const auto *list = as<basBrisk::ListWindow>(father.get());
    for (const auto &form : Form::all()) // The list's own father may have gone.
        if (list && form.get() == list->father && as<LedgerEstimates>(form.get()))
            return form;
    return nullptr;
}

QString WayBack::hint() const
{
    if (window.SEE)
        return "参照一覧に戻る";
    if (!window.source.father)
        return {};
    const auto *estimates = as<LedgerEstimates>(ledgerEstimates().get());
    return estimates && estimates->ledger() == LedgerEstimates::Of::Site ? "工事台帳に戻る"
                                                                         : window.estTitle() + "一覧に戻る";
}

void WayBack::go()
{
    const std::shared_ptr<Form> father = window.source.father.lock();
    if (auto *references = as<ReferenceList>(father.get())) {
        references->mark(window.source.id.EstNum);
        return father->show();
    }
    const std::shared_ptr<Form> ledger = ledgerEstimates();
    auto *estimates = as<LedgerEstimates>(ledger.get());
    if (!estimates) {
        if (father && father->isLoaded() && father->visible() && window.visible() && !window.source.noMsg)
            tried([&] { father->show(); }); // Another list may lie exactly over it.
        return;
    }
    if (auto *list = as<HasRelatives>(father.get());
        list && father != ledger && estimates->ledger() == LedgerEstimates::Of::Object)
        list->relatives = {.EstAncestor = list->relatives.EstAncestor, .BilAncestor = list->relatives.BilAncestor};
    ledger->show();
}

void WayBack::EstListWrite()
{
    auto *estimates = as<LedgerEstimates>(ledgerEstimates().get());
    if (!estimates)
        return;
    estimates->enter(imports.row());
    const std::shared_ptr<Form> record = estimates->father.lock();
    const SiteRecord::Amount amount = SiteRecord::amountOf(window.wk());
    if (auto *site = as<SiteRecord>(record.get()); site && site->Site(amount) == 0)
        site->Site(amount, window.cEst.Total(Side::Estimate));
}
