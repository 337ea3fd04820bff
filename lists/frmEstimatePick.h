// The list of estimates or of bills. It holds the window's parts, and forwards to them what other folders ask.
#pragma once

#include "list_session.h"

#include "lists/commands/list_outlets.h"

class frmEstimatePick : public ListFrame, public DocumentList, public BookWindow, public HoldsWindows {
public:
    using ListFrame::ListFrame;

    QString role() const override { return QString("%1-%2").arg(typeName()).arg(int(wk)); }
    void Form_Set() override { session.Form_Set(); }
    void Form_Resize() override { view.Form_Resize(); }
    QString getDiskName(DocumentKind) override { return bookCommands.getDiskName(); }
    void putDiskName(DocumentKind, const QString &name) override { bookCommands.putDiskName(name); }
    void forgetWindows() override { relatives = {}; }
    void shown() override;

    bool DirModal(const DocumentId &which, const ListedCover &cover, const PaymentNews &news) override
    {
        return documents.DirModal(which, cover, news);
    }
    bool releaseLock(const DocumentId &which) override { return documents.releaseLock(which); }
    bool mayBeCredit(const DocumentId &which, const QStringList &Face, Money noted) override
    {
        return documents.mayBeCredit(which, {.fields = Face}, noted);
    }
    Whereabouts renewLock(const DocumentToOpen &opened, const IsStoredIn &isStoredIn) override
    {
        return documents.renewLock(opened, isStoredIn);
    }
    Whereabouts addAgain(const DocumentToOpen &opened) override { return documents.addAgain(opened); }
    QString takeFileName(const DocumentId &which) override { return documents.takeFileName(which); }
    std::shared_ptr<Form> EstmLoad(const DocumentId &which, Showing how) override
    {
        return documents.EstmLoad(which, how);
    }
    std::shared_ptr<Form> EstmNew(int ex, int wishedNumber) override { return documents.EstmNew(ex, wishedNumber); }
    void takeBack(const DocumentId &which) override { documents.takeBack(which); }
    std::optional<DocumentId> pickForMerge() override { return session.pickForMerge(); }

    bool closeDocuments() override { return session.closeDocuments(); }
    bool Form_Close() override { return session.Form_Close(); }
    void expectCopy() override;
    void showCopy(const BookPlace &, int number) override;
    void edit(const DocumentId &which) override { documents.edit(which); }
    QList<std::shared_ptr<Form>> heldWindows() const override { return session.documents(); }

private:
    void onLoad() override;
    void onUnload(bool &cancel) override { cancel = !session.Form_Unload(); }
    void onDeactivate() override { activity.onNextEnter = nullptr; }

    ListAccess access{*this};
    ListRows rows;
    ListActivity activity{*this, rows};
    ListColumns columns{*this};
    ListView view{*this, access, rows, activity, columns};
    const ListParts parts{*this, access, rows, view, activity};

    DocumentCommands documents{parts};
    CopyCommands copies{parts};
    BookCommands bookCommands{parts, documents, copies};
    EntryCommands entries{parts, bookCommands};
    FindCommands finding{parts};
    ReportCommand report{parts};
    ListOutlets outlets{parts, entries};
    ListSession session{parts, columns, entries, finding, report};
};
