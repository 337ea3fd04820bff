#include "document_commands.h"

#include "document/peers/transfer_dialog.h"
#include "document/pricing/tax.h"
#include "lists/dialogs/frmEstNew.h"
#include "platform/forms/screen.h"
#include "platform/forms/termination.h"
#include "shell/config/office_tax.h"
#include "shell/config/printers.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/files/reading_together.h"
#include "shell/members/members.h"
#include "shell/members/server_watch.h"

using namespace basQuillon;

DocumentCommands::DocumentCommands(const ListParts &parts) : ListCommands(parts)
{
    activity.offer(frame.mnuNew, needed(Right::NewDocument(frame.wk), "の新規作成はできません"),
                   [this] { mnuNew_Click(); });
    activity.offer(frame.mnuModal, std::nullopt, [this] { mnuModal_Click(); });
    activity.offer(frame.mnuPrint, std::nullopt, [this] { mnuPrint_Click(); });
    activity.offer(frame.mnuData, std::nullopt, [this] { mnuData_Click(); });
}

// A document that closes must reach its row even after the user has given up waiting for the list once.
template<class Work> auto DocumentCommands::inBookOf(const DocumentId &id, const char *procedure, Work work)
{
    access.PickBlocked = false;
    return access.attemptIn(id.wk, id.BS, procedure, work);
}

std::shared_ptr<Form> DocumentCommands::EstmLoad(const DocumentId &id, Showing showing)
{
    frame.load();
    return open(id, showing, Voice::Aloud);
}

// One that is open already may find that its document has another number by now, or none.
std::shared_ptr<Form> DocumentCommands::windowFor(const DocumentId &id)
{
    for (;;) {
        const auto form = id.EstNum > 0 ? basEstimate::GetEstmForm(id) : nullptr;
        auto *const window = as<DocumentWindow>(form.get());
        if (!window || window->unUse())
            return form;
        if (window->catchUp() == News::Gone)
            window->closeUnsaved();
        else if (window->opened().id == id)
            return form;
    }
}

std::shared_ptr<Form> DocumentCommands::open(const DocumentId &id, Showing showing, Voice voice)
{
    const auto form = windowFor(id);
    auto *const window = as<DocumentWindow>(form.get());
    if (!window || !window->unUse())
        return form;
    const BusyPointer busy;
    const ReadingTogether once;
    const Pick pick{id.EstNum, rows.markedPick().index};
    const Book::Opening opening =
        inBookOf(id, "EstmLoad", [&](Book &book) { return book.open(pick, Station::here()); });
    if (opening.outcome == ListOutcome::Failed && voice == Voice::Aloud)
        activity.closeAfterwards();
    if (opening.outcome != ListOutcome::Done && opening.outcome != ListOutcome::Locked)
        return nullptr;
    if (voice == Voice::Aloud) {
        view.pickDisp();
        askInstead(id, opening);
    }
    DocumentToOpen document = toOpen(id, opening.files);
    document.name = opening.entry.name;
    document.customer = opening.entry.customer;
    document.indexNum = opening.index;
    document.Locked = opening.outcome == ListOutcome::Locked;
    document.holder = Book(BookPlace::own(id.wk, id.BS)).holder(opening.entry);
    document.isOldCopy = opening.entry.lock == PickEntry::oldCopy;
    document.noMsg = voice == Voice::Silent;
    return window->Form_Set(document, showing) ? form : nullptr;
}

// A station that dies with a bill open cannot ask about the others.
void DocumentCommands::askInstead(const DocumentId &id, const Book::Opening &opening)
{
    const Money former = EntryRules::withTax(opening.listed);
    const bool hasMoved = former != EntryRules::withTax(opening.entry);
    bool isUnasked = false;
    if (id.wk == DocumentKind::Bill && opening.outcome == ListOutcome::Done)
        tried([&] { isUnasked = FileHead::takeUnasked(opening.files.coverFile()); });
    const auto read = [&] { return hasMoved || isUnasked ? opening.files.cover() : std::nullopt; };
    const auto cover = access.read("EstmLoad", read).value_or(std::nullopt);
    if (cover && hasMoved)
        offerToFollow(id, *cover, {cover->payments().before + former}, cover->payments().next().before);
    if (cover && isUnasked)
        offerToSettle(id, *cover);
}

std::shared_ptr<Form> DocumentCommands::openMarked(Showing showing)
{
    const auto entry = markedEntry();
    return entry ? open(idOf(entry->number), showing, Voice::Aloud) : nullptr;
}

QString DocumentCommands::whyNotOpened(const QString &otherwise)
{
    if (basBrisk::isServerMissing())
        return basBrisk::serverIsAway;
    const auto shelf = access.read("EstmLoad", [this] { return access.book.shelf(); });
    if (!shelf || !shelf->isOutOfReach(rows.markedPick().number))
        return otherwise;
    return "別枠のフォルダ「" + shelf->OldFolder() +
           "」が見つかりません。\rそのディスクがつながっているか確かめてください。";
}

DocumentToOpen DocumentCommands::toOpen(const DocumentId &id, const DocumentFiles &files) const
{
    return {.id = id,
            .EstFile = files.base,
            .xd = files.xd,
            .xf = files.xf,
            .father = frame.shared_from_this(),
            .relatives = frame.relatives,
            .icon = frame.icon(),
            .DetailTitle = frame.DetailTitle};
}

std::shared_ptr<Form> DocumentCommands::EstmNew(int ex, int wishedNumber)
{
    frame.load();
    const auto form = basEstimate::GetEstmForm(idOf(0));
    auto *const window = as<DocumentWindow>(form.get());
    const auto number = window ? addEntry(wishedNumber) : std::nullopt;
    if (!number)
        return nullptr;
    const BusyPointer busy;
    const ReadingTogether once;
    beforeNew = rows.markedPick();
    rows.QuerySW(false);
    view.selline({*number}, rows.cursor().rows() - 1);

    const DocumentId id = idOf(*number);
    DocumentToOpen document = toOpen(id, {takeFileName(id)});
    document.indexNum = rows.markedPick().index;
    document.Append = true;
    document.ex = ex;
    document.relatives.ObjectAncestor = {};
    if (!document.EstFile.isEmpty() && window->Form_Set(document, Showing::Unseen))
        return form;
    takeBack(id);
    return nullptr;
}

// All questions come first. When another station has taken the number meanwhile, they begin anew with the next one.
std::optional<int> DocumentCommands::addEntry(int wishedNumber)
{
    const QString caption = title() + "新規";
    for (;;) {
        const auto next = isUsable(wishedNumber, caption) ? nextNumber(access.book, caption) : std::nullopt;
        if (!next)
            return {};
        const int number = std::max(*next, wishedNumber);
        const auto isInTheWay = access.read("EstmNew", [&] { return access.book.hasStray(number); });
        const QString question = "既存の" + title() + "があります。実行すると既存の" + title() + ' ' +
                                 QString::number(number) + "番が削除されます\r実行しますか";
        if (!isInTheWay || (*isInTheWay && !askYesNo(question, Msg::Exclamation + Msg::SecondDefault, "複写")))
            return {};
        const ListOutcome outcome =
            access.attempt("EstmNew", [&] { return access.book.addNew(number, Station::here()); });
        if (outcome == ListOutcome::Done)
            return number;
        if (outcome != ListOutcome::Taken) {
            tellNotWritten(outcome);
            return {};
        }
    }
}

void DocumentCommands::takeBack(const DocumentId &id)
{
    const auto remove = [&](Book &book) { return book.takeBack(id.EstNum, Station::here()); };
    if (inBookOf(id, "EstmNew", remove) == ListOutcome::Failed)
        tellNotWritten(ListOutcome::Failed);
    view.selline(beforeNew);
}

bool DocumentCommands::DirModal(const DocumentId &id, const ListedCover &cover, const PaymentNews &news)
{
    const Payments now = cover.payments();
    QList<Money> ends;
    for (const Payments &each : news.former)
        ends.append(each.next().before);
    const PickEntry row = EntryRules::entryOf(id.wk, id.EstNum, cover);
    const ListOutcome outcome = inBookOf(id, "DirModal", [&](Book &book) {
        const auto listed = Unattended::now() ? book.find({id.EstNum}) : std::nullopt;
        return book.DirModal(listed ? EntryRules::unasked(id.wk, row, *listed) : row, Station::here());
    });
    view.selline({id == idOf(id.EstNum) ? id.EstNum : 0});
    if (Unattended::now())
        return outcome == ListOutcome::Done;
    offerToFollow(id, cover, ends, now.next().before);
    if (!news.former.isEmpty())
        offerToMove(id, cover, now.paid - news.former.first().paid);
    if (news.isReceivedEntered)
        offerToSettle(id, cover);
    return outcome == ListOutcome::Done;
}

bool DocumentCommands::releaseLock(const DocumentId &id)
{
    const auto release = [&](Book &book) { return book.release(id.EstNum, Station::here()); };
    const ListOutcome outcome = inBookOf(id, "LockOn", release);
    if (outcome == ListOutcome::Refused)
        tellMemberLock();
    view.selline({id == idOf(id.EstNum) ? id.EstNum : 0});
    return outcome != ListOutcome::Failed;
}

DocumentList::Whereabouts DocumentCommands::renewLock(const DocumentToOpen &opened,
                                                      const DocumentList::IsStoredIn &isStoredIn)
{
    using enum DocumentList::Renewal;
    const PickEntry asOpened{.number = opened.id.EstNum, .name = opened.name, .customer = opened.customer};
    const auto isSame = [&](const DocumentFiles &files) { return isStoredIn({files.coverFile(), files.detailFile()}); };
    const Book::Opening found =
        inBookOf(opened.id, "LockOn", [&](Book &book) { return book.renewLock(asOpened, isSame, Station::here()); });
    const auto renewal = found.outcome == ListOutcome::Done     ? Renewed
                         : found.outcome == ListOutcome::Locked ? TakenByOther
                         : found.outcome == ListOutcome::Gone   ? Gone
                                                                : Failed;
    return {renewal, found.entry.number, found.files.base, EntryRules::holder(found.entry)};
}

DocumentList::Whereabouts DocumentCommands::addAgain(const DocumentToOpen &opened)
{
    const Station here = Station::here();
    DocumentList::Whereabouts added;
    const auto arrival = [&](int next, const Shelf &shelf, FileMoves &moves) {
        shelf.makeRoom(next, moves);
        added.EstNum = next;
        added.EstFile = shelf.takeFileName(next);
        PickEntry entry{.number = next, .name = opened.name, .customer = opened.customer, .date = here.today};
        EntryRules::setLock(entry, here.network ? here.today.day() : 0, here);
        return std::optional(entry);
    };
    const ListOutcome outcome = inBookOf(opened.id, "EstmNew", [&](Book &book) { return book.add(arrival); });
    if (outcome == ListOutcome::Done)
        added.renewal = DocumentList::Renewal::Renewed;
    else
        tellNotWritten(outcome);
    view.pickDisp();
    return added;
}

QString DocumentCommands::takeFileName(const DocumentId &id)
{
    return inBookOf(id, "takeFileName", [&](Book &book) {
        return step([&] {
            const Shelf shelf = book.shelf();
            const auto files = shelf.find(id.EstNum);
            return files ? files->base : shelf.takeFileName(id.EstNum);
        });
    });
}

// A document that was read back only in part would take the place of the whole one, so any failure leaves it alone.
void DocumentCommands::repair(int number, const DocumentFiles &files)
{
    // The transfer file of an old-style document has no room for the notes of its lines. An approved one keeps its
    // sums, and reading it back would count them anew.
    std::optional<ListedCover> cover;
    tried([&] { cover = files.cover(); });
    if (!cover || cover->ex == 0 || files.isApproved())
        return;
    const auto form = open(idOf(number), Showing::Unseen, Voice::Silent);
    auto *const window = as<DocumentWindow>(form.get());
    if (!window)
        return;
    const QString path = folders.ProgPath + "repair.txt";
    bool isRebuilt = false;
    if (!window->opened().Locked)
        tried([&] {
            File::copy(files.coverFile(), files.base + ".bak");
            File written = File::output(path);
            if (!window->DataPrint(written, {.cost = true}))
                return;
            written.close();
            File read = File::binary(path, File::Read);
            isRebuilt = window->rebuild(read);
        });
    if (!isRebuilt || !form->unload())
        window->closeUnsaved();
}

void DocumentCommands::mnuNew_Click()
{
    if (access.PickBlocked)
        return;
    view.showFullList();
    const auto end = access.read("EstmNew", [this] { return access.book.end(); });
    const auto choice = end ? frmEstNew::ask(frame, title(), end->next) : std::nullopt;
    const auto tax = choice ? settleUsualTax(frame.wk, frame.BS) : std::nullopt;
    if (!tax)
        return;
    const auto form = EstmNew(choice->ex, choice->num);
    if (!form)
        return refuse(title() + "は開けません", title() + "新規");
    if (const int number = as<DocumentWindow>(form.get())->opened().id.EstNum;
        choice->num > 0 && choice->num < end->next)
        msgBox(QString("%1番より前の番号は使えません。%1番で作ります。").arg(number), Msg::Information,
               title() + "新規");
    auto &document = *as<DocumentWindow>(form.get());
    if (const QString text = basEstimate::ofToday(company, *tax); document.Face(Cover::Tax) != text)
        document.Face(Cover::Tax, text);
    view.showAsLocked();
    form->show();
}

void DocumentCommands::mnuModal_Click()
{
    if (rows.fileEnd() == 0)
        return;
    if (activity.mode() == ListActivity::Picking)
        return pickForMerge();
    edit({});
}

void DocumentCommands::edit(const std::optional<DocumentId> &id)
{
    const QString caption = title() + "加筆修正";
    if (!has(Right::OpenDocument(frame.wk), "使用者制限の為" + title() + "はオープンできません", caption))
        return;
    const auto form = id ? EstmLoad(*id, Showing::Shown) : openMarked(Showing::Shown);
    if (!form)
        return refuse(whyNotOpened("この" + title() + "は開くことができません"), caption);
    if (form->isLoaded())
        form->show();
}

void DocumentCommands::pickForMerge()
{
    if (!has(Right::OpenDocument(frame.wk), "使用者制限の為" + title() + "はオープンできません", title() + "合体"))
        return;
    const auto entry = markedEntry();
    if (!entry)
        return refuse("この" + title() + "は存在しません", title() + "合体");
    if (LockProtect(*entry, EntryRules::EntryLabel(*entry), "合体"))
        return;
    frame.MergeFlag = entry->number;
    frame.hide();
}

// What the user had open before stays so.
static auto closing(const std::shared_ptr<Form> &form, const QSet<int> &openBefore)
{
    const auto *window = as<DocumentWindow>(form.get());
    const bool isOurs = window && !openBefore.contains(window->opened().id.EstNum);
    return qScopeGuard([form, isOurs] {
        if (isOurs)
            form->unload();
    });
}

void DocumentCommands::mnuPrint_Click()
{
    // The preview and the paper show what the document holds.
    if (!has(Right::OpenDocument(frame.wk), "使用者制限の為" + title() + "はオープンできません", title() + "印刷") ||
        fpreviewCheck() == PrintCheck::Refused)
        return;
    PrinterSelect();
    const QSet<int> before = openNumbers();
    const auto form = openMarked(Showing::Shown);
    if (!form)
        return refuse(whyNotOpened("この" + title() + "は存在しません"), title() + "印刷");
    const auto close = closing(form, before);
    as<DocumentWindow>(form.get())->mnuPrint_Click();
}

void DocumentCommands::mnuData_Click()
{
    const QString caption = "ﾃﾞｰﾀ転送";
    for (const Right::Path right : {Right::CopyDocument(frame.wk), Right::TransferData(frame.wk)})
        if (!has(right, "使用者制限のため" + title() + "のﾃﾞｰﾀ転送はできません", caption))
            return;
    if (rows.QuerySW())
        return refuse("抽出中のため" + title() + "のﾃﾞｰﾀ転送はできません", caption);
    const auto dialog = basBrisk::NewTransferDialog();
    auto *const transfer = as<TransferDialog>(dialog.get());
    if (!transfer)
        return;
    // Whoever may not open the document can still receive others.
    const bool mayOpen = rows.fileEnd() > 0 && ChergeProtect(Right::OpenDocument(frame.wk)) == Access::Allowed;
    const QSet<int> before = openNumbers();
    const auto marked = mayOpen ? openMarked(Showing::Unseen) : nullptr;
    if (mayOpen && !marked)
        refuse("この" + title() + "はデータ不良につき使えません", caption);
    const auto close = closing(marked, before);
    const auto closeDialog = qScopeGuard([&] { dialog->unload(); });
    dialog->setIcon(frame.icon());
    transfer->exchange(*as<DocumentList>(&frame), as<DocumentWindow>(marked.get()));
}
