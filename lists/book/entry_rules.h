// What an entry means: who may write its document, and what it repeats of the cover.
#pragma once

#include "list_file.h"

#include "document/file/file_head.h"
#include "shell/core/document_kind.h"

// Who acts, and when.
struct Station {
    int member = 0;
    bool rankA = false;
    bool network = false;
    QDate today;

    static Station here();
};

namespace EntryRules {

// The member who holds today's lock, 0 for a free entry, and -1 for one that is locked for everybody.
int LockOn(const PickEntry &, const Station &);
bool isLocked(const PickEntry &, const Station &);
bool isBeingEdited(const PickEntry &, const Station &);   // A member's lasting lock is not meant.
bool isEditedByOther(const PickEntry &, const Station &); // What he has not saved yet is in no file.
bool mayWrite(const PickEntry &, const Station &);
bool mayRelease(const PickEntry &, const Station &);
QString holder(const PickEntry &); // of a locked one: "佐藤が開いています"
void setLock(PickEntry &, int lock, const Station &);

PickEntry entryOf(DocumentKind, int number, const ListedCover &); // It is not locked.

// Nobody was there to be asked about the bills that go on from this one. Its row keeps the amount that it had, so that
// whoever opens it next is asked.
PickEntry unasked(DocumentKind, PickEntry row, const PickEntry &listed);

Money withTax(const PickEntry &);
QString dateText(QDate);
QString EntryLabel(const PickEntry &); // This names the entry in messages.

}
