// Who may change the document: nobody in a read-only window, nobody up to the rank of a member who has approved it,
// and nobody without the right. Whoever may change an approved one takes the approvals off, since a stamp says what its
// owner has seen.
#pragma once

#include "notices.h"

#include "document/file/approver.h"
#include "shell/core/membership.h"
#include "shell/members/needed_right.h"

class Protection : public Guard {
public:
    Protection(EstimateWindow &, Notices &);

    // Both answer true for a protected document, as the user has been told.
    bool Protect();                                   // It asks whoever may change an approved document.
    bool forbids(Stamps = Stamps::OfHisRankOrHigher); // Stamps that he may take off do not count.
    bool isProtected() const { return window.cEst.flags.Locked || approver(Stamps::OfHisRankOrHigher) != 0; }
    // An approved bill does: what it asks for stays.
    bool takesPayments() const { return window.wk() == DocumentKind::Bill && !window.cEst.flags.Locked; }
    bool covers(int coverField) const;
    void takeStampsOff(); // Call after whatever may have changed the document.

    Right::Kind EstTyp() const { return window.SEE ? Right::Kind::reference() : window.wk(); }
    NeededRight toInsertLines() const { return {Right::InsertLines(EstTyp()), "行の挿入"}; }
    NeededRight toReadCosts() const;   // in a formula that names the cost side
    bool refuses(const NeededRight &); // tells the user
    bool lacks(const Right::Path &) const;
    bool mayShowCosts() const { return !lacks(Right::ShowCosts(EstTyp())); }

    bool allows(Change) override;

private:
    // his member number; 0: nobody
    int approver(Stamps stamps) const { return approverOver(window.cEst.cover.permits, stamps); }

    EstimateWindow &window;
    Notices &notices;
    std::optional<Approvals> agreed; // He may change what these members have approved.
    int declined = 0;                // He has said no in this event.
    bool isOpened = false;           // Something was let through since the stamps were last looked at; not a payment.
};
