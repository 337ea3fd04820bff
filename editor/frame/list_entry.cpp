#include "list_entry.h"

#include "editor/outward/outside.h"
#include "platform/forms/termination.h"
#include "shell/core/build.h"
#include "shell/core/membership.h"
#include "shell/members/members.h"
#include "shell/members/office_day.h"

using basQuillon::memberNumbered;

static const QString notWritten = "一覧に書き込みできませんでした";

ListEntry::ListEntry(EstimateWindow &owner, Notices &messages, CoverPanel &coverPanel, Editors &boxes)
    : window(owner), notices(messages), cover(coverPanel), editors(boxes)
{
    window.cEst.file.findAgain = [this](const auto &rival) { return findAgain(rival); };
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
    lockedOn = window.source.Locked ? std::nullopt : std::optional(basBrisk::officeDay());
}

DocumentList::Whereabouts ListEntry::find(IsSame is) const
{
    const auto form = list();
    const auto isSame = [&](const DocumentPaths &other) { return (window.cEst.file.*is)(other); };
    return form ? as<DocumentList>(form.get())->renewLock(window.source, isSame) : DocumentList::Whereabouts();
}

DocumentList::Renewal ListEntry::lookAgain()
{
    using enum DocumentList::Renewal;
    auto found = find(&DocumentFile::isStoredIn);
    if (found.renewal == Gone)
        found = find(&DocumentFile::isFollowedBy);
    if (found.renewal != Renewed && found.renewal != TakenByOther)
        return found.renewal;
    window.source.Locked = found.renewal == TakenByOther;
    window.source.holder = window.lockedBecause = found.holder;
    overtaker.clear();
    goTo(found);
    return found.renewal;
}

bool ListEntry::isLockOver() const
{
    return lockedOn && *lockedOn != basBrisk::officeDay() && members.NetWork;
}

void ListEntry::keepLock()
{
    if (isLockOver() && renewLock() == DocumentList::Renewal::TakenByOther)
        tell(state() + "。\r書込み禁止になりました");
}

DocumentList::Renewal ListEntry::renewLock()
{
    using enum DocumentList::Renewal;
    const auto found = find(&DocumentFile::isStoredIn);
    const int before = window.source.id.EstNum;
    switch (found.renewal) {
    case Renewed:
        follow(found);
        if (found.EstNum != before)
            tell(QString("この%1は他の端末で位置交換され、%2番から%3番になりました")
                     .arg(window.estTitle())
                     .arg(before)
                     .arg(found.EstNum));
        break;
    case TakenByOther:
        lockedOn.reset();
        overtake(found.holder);
        break;
    case Gone: giveLockBack(); break; // Another document may have the number. What is saved here gets a new entry.
    case Failed: break;
    }
    return found.renewal;
}

bool ListEntry::findAgain(const std::optional<DocumentFile::Rival> &rival)
{
    if (window.cEst.flags.Locked && !isOvertaken())
        return false;
    if (rival) {
        overtake(deedOf(*rival));
        return keepAsNew();
    }
    switch (renewLock()) {
    case DocumentList::Renewal::TakenByOther: return keepAsNew();
    case DocumentList::Renewal::Gone:
        if (window.cEst.file.hasNewText())
            return addAgain("%2番は他の端末で変更または削除されています。\rこの%1は新しく%3番として保存します");
        overtake("他の端末で削除されています");
        return keepAsNew();
    case DocumentList::Renewal::Renewed:
    case DocumentList::Renewal::Failed: break;
    }
    return !window.cEst.flags.Locked;
}

QString ListEntry::deedOf(const DocumentFile::Rival &rival)
{
    QStringList names;
    for (const Permit &stamp : rival.stamps)
        names.append(memberNumbered(stamp.number).Name);
    if (!names.isEmpty())
        return names.join("、") + "によって承認済みです";
    const bool isKnown = rival.writer != members.ChergeNum && basQuillon::MemberIndex(rival.writer) > 0;
    return isKnown ? memberNumbered(rival.writer).Name + "が変更しました" : "他の端末で変更されています";
}

// What is being typed still belongs to the work.
void ListEntry::overtake(const QString &deed)
{
    editors.storeSoFar();
    overtaker = deed;
    window.lockedBecause = deed;
    if (window.cEst.file.hasNewText())
        window.lockedBecause += "。\rここでの変更は、保存すると新しい" + window.estTitle() + "になります";
    window.cEst.flags.Locked = true;
}

QString ListEntry::state() const
{
    return "この" + window.estTitle() + "は" + overtaker;
}

bool ListEntry::keepAsNew()
{
    const DocumentFile &file = window.cEst.file;
    if (!file.hasNewText()) { // An approval of the former text is worth nothing.
        if (file.isChanged())
            tell(state() + "。\rここでの承認は保存されません");
        return false;
    }
    const QString advice = window.wk() == DocumentKind::Bill
                               ? "\r同じ金額を二度請求しないよう、入金だけなら「いいえ」を押し、開き直して入れます。"
                               : "";
    const QString question = state() + "。\rここでの変更を新しい" + window.estTitle() + "として保存しますか" + advice;
    return notices.confirm(question, window.estTitle()) && addAgain("この%1は新しく%3番として保存します");
}

// An automatic save does not take the keys.
void ListEntry::tell(const QString &text)
{
    if (Unattended::now())
        notices.lastWord(QString(text).replace('\r', ""));
    else
        notices.tell(text, window.estTitle());
}

void ListEntry::follow(const DocumentList::Whereabouts &found)
{
    lockedOn = basBrisk::officeDay();
    if (!std::exchange(overtaker, {}).isEmpty())
        window.cEst.flags.Locked = false;
    window.lockedBecause.clear();
    goTo(found);
}

void ListEntry::goTo(const DocumentList::Whereabouts &found)
{
    window.source.id.EstNum = found.EstNum;
    if (std::exchange(window.source.EstFile, found.EstFile) != found.EstFile)
        window.cEst.file.moveTo(found.EstFile);
    cover.showFields();
}

bool ListEntry::addAgain(const QString &news)
{
    const auto form = list();
    const auto added = form ? as<DocumentList>(form.get())->addAgain(window.source) : DocumentList::Whereabouts();
    if (added.renewal != DocumentList::Renewal::Renewed)
        return false;
    giveLockBack();
    const int before = window.source.id.EstNum;
    window.cEst.file.becomeNew();
    window.cEst.cover.permits = QList<Permit>(usualStampSlots); // What was approved is the other one.
    follow(added);
    tell(QString(news)
             .replace("%1", window.estTitle())
             .replace("%2", QString::number(before))
             .replace("%3", QString::number(added.EstNum)));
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
    if (stored && as<DocumentList>(form.get())->DirModal(window.source.id, *stored, window.cEst.file.paymentNews()))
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
