// The commands on a whole book: its disk name, 各種設定 with the change of book and the old folder, 索引再編成.
#pragma once

#include "copy_commands.h"
#include "document_commands.h"

#include "lists/runs/reorganisation.h"

class BookCommands : public ListCommands {
public:
    BookCommands(const ListParts &, DocumentCommands &, CopyCommands &);

    std::optional<ListImage> rearrange(); // 索引再編成 answers the list as it was, if it was completed.
    // Nobody was asked about the other bills when these changed.
    void askAboutReturned(const ListImage &before);
    QString getDiskName();
    void putDiskName(const QString &);

private:
    bool mayRearrange();
    void mnuDiskName_Click();
    void mnuSetting_Click();
    void Betuwaku(int last);
    void changeBook(int book);

    std::optional<Reorganisation::Plan> askPlan();
    QString startSection() const;
    void keepStart(int) const;
    bool mayLose(int start); // Entries with lower numbers would leave the list, and locks end.
    QString unpaidBefore(int start, const ListImage &);
    bool askAboutAbsent(Reorganisation::Plan &);
    Reorganisation::Ending reorganise(const Reorganisation::Plan &);

    DocumentCommands &documents;
    CopyCommands &copies;
};
