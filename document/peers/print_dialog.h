// The print dialog and all that lies behind it, as the document's window drives them:
//
//     PrintChoice choice{...};
//     while (dialog.ask(choice)) {
//         if (choice.recalculate) ...                     // 検算, under the editing lock
//         if (ChergeProtect(choice.feature, choice.right) == Access::Refused)
//             break;
//         const bool recorded = dialog.record(document);  // under the editing lock
//         if (recorded && dialog.deliver() == GivenOut)   // without it
//             document.giveOut();
//         if (recorded && !choice.preview)
//             break;
//     }
#pragma once

#include "shell/core/document_kind.h"
#include "shell/members/rights.h"

#include <QStringList>

class clsEstimate;
class Form;

struct PrintChoice {
    // What the window tells.
    Form *father = nullptr;
    clsEstimate *document = nullptr;
    DocumentKind wk = DocumentKind::Estimate;
    int book = 0;
    int EstNum = 0;
    bool SEE = false;        // The document is open for reference only.
    QStringList DetailTitle; // The eight columns keep their usual titles if this is empty.
    bool firstPass = true;   // ask() clears it: later passes keep what the user has set.

    // What the user chose.
    bool recalculate = false;
    bool preview = false;
    bool isForCustomer = true; // He reads the total, and no costs.
    QString feature;           // the name and the right of this kind of printout
    Right::Path right{0};
};

struct PrintDialog { // as<PrintDialog>(basBrisk::NewPrintDialog().get())
    virtual ~PrintDialog() = default;
    virtual bool ask(PrintChoice &) = 0;    // Asks for the mail too. False: cancelled, or nothing can be printed now.
    virtual bool record(clsEstimate &) = 0; // False: it was refused, and the user has been told why.

    // GivenOut: the customer's copy is on its way. Unsent: The mail has not gone, and its user may try again.
    enum class Outcome { GivenOut, Kept, Unsent };
    virtual Outcome deliver() = 0; // The pages go to the preview, to paper, or as a PDF by mail.
};
