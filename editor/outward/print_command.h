// 印刷 and 用紙設定. The print dialog does the printing; this lends it the document, checked and under the lock.
#pragma once

#include "document/peers/print_dialog.h"
#include "editor/editing/command_runner.h"

class PrintCommand : private EstimateParts {
public:
    PrintCommand(const EstimateParts &, Editors &);

private:
    enum class Then { AskAgain, End };

    void mnuPrint_Click();
    void mnuPrintForm_Click();
    Then print(PrintDialog &, const PrintChoice &);
    // What was approved is printed as it was approved, whoever prints it.
    bool mayCorrect() const { return !isApproved(cEst.cover.permits) && !protection.isProtected(); }
    void keepAsItWentOut();
    bool isSound(bool recalculates, bool isForCustomer);

    Editors &editors;
    bool isUnchecked = false; // The user wants a 検算 first.
    // This was said already, and need not be again while the document stays as it was: these steps and this total.
    QStringList accepted;
    std::pair<int, Money> acceptedFor;
};
