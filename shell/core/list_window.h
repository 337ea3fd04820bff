// What the main menu and the settings ask of lists and ledgers: as<ListWindow>(form).
#pragma once

#include "closing.h"
#include "document_kind.h"
#include "hook.h"

#include <QStringList>

namespace basBrisk {

struct ListWindow : virtual ClosingWindow {
    DocumentKind wk = DocumentKind::Estimate; // A ledger pays no heed to it.
    int BS = 0;                               // The book that is listed.
    int fileNum = 0;                          // The current document.
    int fileEnd = 0;                          // The last document.
    int MergeFlag = 0;                        // It is -1 while documents are being merged.
    bool unUse = true;                        // The window must be set up before it is shown.
    Form *father = nullptr;

    virtual void Form_Set() = 0;
    virtual void Form_Resize() = 0;
    virtual QString getDiskName(DocumentKind) { return {}; }
    virtual void putDiskName(DocumentKind, const QString &) {}
    // The menu opens the list: windows that another ledger has opened through it are no longer its business.
    virtual void forgetWindows() {}
    // The menu has shown the list, which now puts the focus where the work begins.
    virtual void shown() {}

    Closes closes() const override { return Closes::WithLists; }
};

// The documents that members have open at other stations, by the titles of their files, such as "MI7".
inline Hook<QStringList()> OpenElsewhere;

// The list of a book would give it to a new document.
inline Hook<int(DocumentKind, int book)> NextNumber;

}
