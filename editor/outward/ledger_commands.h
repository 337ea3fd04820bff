// 作成 and 呼び出し of the three ledgers: a record is made from the document, or the one named on its cover is opened.
#pragma once

#include "ledger_import.h"
#include "order_commands.h"

#include "shell/core/build.h"

class LedgerCommands : private EstimateParts {
public:
    LedgerCommands(const EstimateParts &, CoverPanel &, LedgerImport &, OrderCommands &);

    struct Rules; // what one command checks first, and how it refuses

    Ref<Form> myChild; // the ledger's window that was last opened from here

private:
    void run(const Rules &, void (LedgerCommands::*work)(Form &list));
    bool passes(const Rules &, LedgerList *);

    void callSite(Form &list);
    void callObject(Form &list);
    void callCustomer(Form &list);
    void makeSite(Form &list);
    void makeObject(Form &list);
    void makeCustomer(Form &list);

    void fillSite(SiteRecord &);
    void fillPayments(SiteRecord &);
    void save();
    void adopt(Form &); // as a relative of this document
    void present(Form &);

    CoverPanel &cover;
    LedgerImport &imports;
    OrderCommands &orders;
};
