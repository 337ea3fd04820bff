// The ways from the list to a document's window and back: 新規, 修正, 印刷, ﾃﾞｰﾀ転送, and the row of a closing
// document.
#pragma once

#include "list_commands.h"

#include "document/peers/document_list.h"

class DocumentCommands : public ListCommands {
public:
    explicit DocumentCommands(const ListParts &);

    void edit(const std::optional<DocumentId> &); // none: the marked one
    std::shared_ptr<Form> EstmLoad(const DocumentId &, Showing);
    std::shared_ptr<Form> EstmNew(int ex, int wishedNumber);
    void takeBack(const DocumentId &);
    bool DirModal(const DocumentId &, const ListedCover &, const PaymentNews &);
    bool releaseLock(const DocumentId &);
    DocumentList::Whereabouts renewLock(const DocumentToOpen &, const DocumentList::IsStoredIn &);
    DocumentList::Whereabouts addAgain(const DocumentToOpen &);
    QString takeFileName(const DocumentId &);

    // Writes a document out and reads it back, which rebuilds its file. The former one stays as ".bak".
    void repair(int number, const DocumentFiles &);

private:
    enum class Voice { Aloud, Silent };

    void mnuNew_Click();
    void mnuModal_Click();
    void mnuPrint_Click();
    void mnuData_Click();
    void pickForMerge();

    static std::shared_ptr<Form> windowFor(const DocumentId &);
    std::shared_ptr<Form> open(const DocumentId &, Showing, Voice);
    void askInstead(const DocumentId &, const Book::Opening &);
    std::shared_ptr<Form> openMarked(Showing);
    QString whyNotOpened(const QString &otherwise);
    std::optional<int> addEntry(int wishedNumber);
    DocumentToOpen toOpen(const DocumentId &, const DocumentFiles &) const;
    template<class Work> auto inBookOf(const DocumentId &, const char *procedure, Work);

    Pick beforeNew; // The mark goes back there when the new entry is given up.
};
