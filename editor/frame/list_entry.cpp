#include "list_entry.h"

#include "editor/outward/outside.h"
#include "shell/core/build.h"
#include "shell/core/membership.h"

static const QString notWritten = "一覧に書き込みできませんでした";

ListEntry::ListEntry(EstimateWindow &owner, Notices &messages) : window(owner), notices(messages) {}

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
        lockedOn = now().date();
}

void ListEntry::keepLock()
{
    if (!lockedOn || *lockedOn == now().date() || !members.NetWork)
        return;
    const auto form = list();
    if (!form)
        return;
    switch (as<DocumentList>(form.get())->renewLock(window.source.id)) {
    case DocumentList::Renewal::Renewed: lockedOn = now().date(); break;
    case DocumentList::Renewal::Failed: break;
    case DocumentList::Renewal::TakenByOther:
        lockedOn.reset();
        lost = window.cEst.flags.Locked = true;
        notices.tell("この" + window.estTitle() + "は他のメンバーが開いたため、書込み禁止になりました",
                     window.estTitle());
    }
}

void ListEntry::write(const std::optional<ListedCover> &cover)
{
    if (auto *references = as<ReferenceList>(window.source.father.lock().get()); references && cover)
        references->pickModal({window.source.id.EstNum, cover->fields.value(Cover::Name), cover->issueDate,
                               cover->fields.value(Cover::PersonInCharge)});
    const auto form = list();
    if (!lockedOn || !form)
        return release();
    if (cover && as<DocumentList>(form.get())->DirModal(window.source.id, *cover))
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
