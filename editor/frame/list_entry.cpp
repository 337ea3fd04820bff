#include "list_entry.h"

#include "editor/outward/outside.h"
#include "shell/core/build.h"
#include "shell/core/membership.h"
#include "shell/members/office_day.h"

static const QString notWritten = "一覧に書き込みできませんでした";

ListEntry::ListEntry(EstimateWindow &owner, Notices &messages, CoverPanel &coverPanel)
    : window(owner), notices(messages), cover(coverPanel)
{
    window.cEst.file.findAgain = [this] { return findAgain(); };
}

std::shared_ptr<Form> ListEntry::list() const
{
    if (window.SEE)
        return nullptr;
    const std::shared_ptr<Form> candidates[] = {window.source.father.lock(), basBrisk::PickForms[size_t(window.wk())]};
    for (const auto &form : candidates)
        if (as<DocumentList>(form.get()))
            return form;
    return nullptr;
}

void ListEntry::takeOver()
{
    if (!window.source.Locked)
        lockedOn = basBrisk::officeDay();
}

void ListEntry::keepLock()
{
    if (lockedOn && *lockedOn != basBrisk::officeDay() && members.NetWork)
        renewLock();
}

DocumentList::Renewal ListEntry::renewLock()
{
    using enum DocumentList::Renewal;
    const auto form = list();
    if (!form)
        return Failed;
    const auto isStoredIn = [this](const DocumentPaths &other) { return window.cEst.file.isStoredIn(other); };
    const auto found = as<DocumentList>(form.get())->renewLock(window.source, isStoredIn);
    const QString title = window.estTitle();
    const int before = window.source.id.EstNum;
    switch (found.renewal) {
    case Renewed:
        follow(found);
        if (found.EstNum != before)
            tell(QString("この%1は他の端末で位置交換され、%2番から%3番になりました")
                     .arg(title)
                     .arg(before)
                     .arg(found.EstNum));
        break;
    case TakenByOther:
        lockedOn.reset();
        lost = window.cEst.flags.Locked = true;
        tell("この" + title + "は他のメンバーが開いたため、書込み禁止になりました");
        break;
    case Gone: lockedOn = basBrisk::officeDay(); break; // A new entry is made when there is something to save.
    case Failed: break;
    }
    return found.renewal;
}

// An automatic save does not take the keys.
void ListEntry::tell(const QString &text)
{
    if (window.cEst.file.isAsking())
        notices.tell(text, window.estTitle());
    else
        notices.lastWord(QString(text).replace('\r', ""));
}

void ListEntry::follow(const DocumentList::Whereabouts &found)
{
    lockedOn = basBrisk::officeDay();
    window.source.id.EstNum = found.EstNum;
    if (std::exchange(window.source.EstFile, found.EstFile) != found.EstFile)
        window.cEst.file.moveTo(found.EstFile);
    cover.showFields();
}

DocumentFile::Search ListEntry::findAgain()
{
    using enum DocumentFile::Search;
    switch (renewLock()) {
    case DocumentList::Renewal::TakenByOther: return Refused;
    case DocumentList::Renewal::Gone: return addAgain() ? IsNew : Refused;
    default: return Found;
    }
}

bool ListEntry::addAgain()
{
    const auto form = list();
    const auto added = form ? as<DocumentList>(form.get())->addAgain(window.source) : DocumentList::Whereabouts();
    if (added.renewal != DocumentList::Renewal::Renewed)
        return false;
    const int before = window.source.id.EstNum;
    window.cEst.file.becomeNew();
    window.cEst.cover.permits = QList<Permit>(usualStampSlots); // What was approved is the other one.
    lost = window.cEst.flags.Locked = false;
    follow(added);
    tell(QString("%2番は他の端末で変更または削除されています。\rこの%1は新しく%3番として保存します")
             .arg(window.estTitle())
             .arg(before)
             .arg(added.EstNum));
    return true;
}

void ListEntry::write(const std::optional<ListedCover> &stored)
{
    if (auto *references = as<ReferenceList>(window.source.father.lock().get()); references && stored)
        references->pickModal({window.source.id.EstNum, stored->fields.value(Cover::Name), stored->issueDate,
                               stored->fields.value(Cover::PersonInCharge)});
    const auto form = list();
    if (!lockedOn || !form)
        return release();
    if (stored && as<DocumentList>(form.get())->DirModal(window.source.id, *stored))
        return lockedOn.reset();
    notices.refuse(notWritten);
    giveLockBack();
}

// While its lock stays behind, no other station can edit the document for the rest of the day.
void ListEntry::release()
{
    if (!giveLockBack() && members.NetWork)
        notices.refuse(notWritten);
}

bool ListEntry::giveLockBack()
{
    if (!std::exchange(lockedOn, {}))
        return true;
    if (auto *references = as<ReferenceList>(window.source.father.lock().get()))
        references->release(window.source.id.EstNum);
    else if (const auto form = list())
        return as<DocumentList>(form.get())->releaseLock(window.source.id);
    return true;
}
