// 取り込み: the cover and a ledger's record, or another document's cover, fill each other's blank fields.
#pragma once

#include "outside.h"

#include "editor/editing/command_runner.h"

#include <span>

class LedgerImport : private EstimateParts {
public:
    LedgerImport(const EstimateParts &, CoverPanel &);

    void ObjectExchange(Form &);
    void CustomExchange(Form &);
    void SiteExchange(Form &, LedgerPartner::SiteAmount);
    void takeCover(DocumentWindow &);
    bool TakeExchange(); // It takes from every relative, and answers false when that was refused.

    // A field of a record, and the one of the cover that means the same.
    struct Pair {
        const char *key;
        Cover::Field field;
    };
    void merge(LedgerRecord &, std::span<const Pair>);
    void mergeCustomer(CustomerRecord &);
    static std::span<const Pair> sitePairs();

    OpenSite::Row row() const; // of this document, in a ledger's list of estimates
    std::optional<ObjectRecord::Links> objectLinks(const QString &caption);
    LedgerEstimates *estimatesOf(Form &object); // made if need be

private:
    void mnuTake_Click();
    void txtFace_DragDrop(const Drop &);
    void dropRecord(const QString &source, int number);
    void dropDocument(DocumentKind, int number);
    bool isWanted(const Form &, const QString &title);

    void importFrom(const LedgerRecord *, Right::Path, const char *name, const std::function<void()> &work);
    void fillCover(DocumentWindow &);
    void mergeCover(Form &document);
    void offerTotal(SiteRecord &);

    Relatives &relatives;
    CoverPanel &cover;
};
