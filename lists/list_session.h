// The life of a list window: its set-up for a book, its keys, its release at a change of book, and its closing.
#pragma once

#include "lists/commands/entry_commands.h"
#include "lists/commands/find_commands.h"
#include "lists/commands/report_command.h"

class ListSession : private ListParts {
public:
    ListSession(const ListParts &, ListColumns &, EntryCommands &, FindCommands &, ReportCommand &);

    void Form_Load();
    void Form_Set();
    bool Form_Close();
    [[nodiscard]] bool Form_Unload(); // False: the window stays.

    QList<std::shared_ptr<Form>> documents() const; // The open ones of this kind.
    bool closeDocuments()
    {
        return std::ranges::all_of(documents(), [](const auto &form) { return form->unload(); });
    }
    std::optional<DocumentId> pickForMerge();

private:
    void Form_KeyDown(Key &);
    void toggleHold(const Key &);
    void loadDetailTitles();
    void exchangePrintForm() const;
    void bringPrintFormHome();
    bool isPicker() const { return frame.MergeFlag != 0; }

    ListColumns &columns;
    EntryCommands &entries;
    FindCommands &finding;
    ReportCommand &report;
};
