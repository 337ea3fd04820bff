// 一覧印刷: the list, the cost list or the total sheet, on paper, in the preview or in a file.
#pragma once

#include "list_commands.h"

#include "lists/dialogs/frmEstListPrint.h"

class ReportCommand : public ListCommands {
public:
    explicit ReportCommand(const ListParts &);

    void forget(); // The window closes.

private:
    void mnuListPrint_Click();
    std::optional<ListRequest> ask();
    [[nodiscard]] bool print(const ListRequest &, ListPrinter &); // False: the request has to be changed.
    bool mayGoOut(const CoverScan &, int first, const QString &conditions);

    bool usesDialog = false;
    QStringList accepted; // The user knows what is wrong with the letter, be it shown or printed.
};
