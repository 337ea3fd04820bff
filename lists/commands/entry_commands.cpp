#include "entry_commands.h"

#include "lists/runs/site_links.h"
#include "shell/members/members.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_parts.h"

using namespace basQuillon;
using EntryRules::EntryLabel;

static const QString swapping = "位置交換";

EntryCommands::EntryCommands(const ListParts &parts, BookCommands &wholeBook)
    : ListCommands(parts), bookCommands(wholeBook)
{
    activity.offer(frame.mnuLock, needed(Right::LockOrCopyToDisk(frame.wk), "のロックはできません"),
                   [this] { mnuLock_Click(); });
    activity.offer(frame.mnuDel, needed(Right::DeleteDocument(frame.wk), "の削除はできません"),
                   [this] { mnuDel_Click(); });
    activity.offer(frame.mnuUndel, std::nullopt, [this] { mnuUndel_Click(); });
    activity.offer(frame.mnuSwap, NeededRight{Right::ExchangePlaces(frame.wk), swapping}, [this] { mnuSwap_Click(); });
}

void EntryCommands::forget()
{
    lastDeleted = 0;
    frame.mnuUndel.setEnabled(false);
    endSwap();
}

std::optional<PickEntry> EntryCommands::markedFor(const QString &command)
{
    if (rows.fileEnd() == 0)
        return {};
    const auto entry = markedEntry();
    if (!entry)
        tellRefusal(ListOutcome::Gone, {}, command);
    return entry;
}

bool EntryCommands::tellRefusal(ListOutcome outcome, const QString &label, const QString &command) const
{
    switch (outcome) {
    case ListOutcome::Done: return false;
    case ListOutcome::Gone: refuse("この" + title() + "は存在しません", title() + command); break;
    case ListOutcome::Locked: refuse(label + "はロックされています", title() + command); break;
    case ListOutcome::Approved: refuse("承認済みです " + command + "はできません", command); break;
    case ListOutcome::Refused: tellMemberLock(); break;
    case ListOutcome::Away:
        refuse("別枠のフォルダが見つからないため" + command + "できません", title() + command);
        break;
    case ListOutcome::Failed:
    case ListOutcome::Taken:
    case ListOutcome::Full:
    case ListOutcome::Damaged: tellNotWritten(outcome); break;
    }
    return true;
}

void EntryCommands::mnuLock_Click()
{
    const auto entry = markedFor("ロック");
    if (!entry)
        return;
    const QString label = title() + EntryLabel(*entry).mid(1);
    if (LockProtect(*entry, label, "ロック"))
        return;
    const Station here = Station::here();
    const QString caption = title() + "のロック";
    const QString warning = EntryRules::isBeingEdited(*entry, here)
                                ? EntryRules::holder(*entry) +
                                      "。\r解除した後でここを変更すると、その人の変更は新しい" + title() +
                                      "になります。\r"
                                : QString();
    const bool agreed = EntryRules::isLocked(*entry, here)
                            ? askYesNo(warning + label + "のロックを解除しますか？", Msg::Exclamation, caption)
                            : askYesNo(label + "をロックしますか？", Msg::Question, caption);
    if (!agreed)
        return;
    const ListOutcome outcome =
        access.attempt("mnuLock_Click", [&] { return access.book.toggleMemberLock(*entry, here); });
    view.pickDisp();
    tellRefusal(outcome, label, "ロック");
}

static QString differenceIn(Money paid)
{
    return yen(abs(paid)) + (paid < 0 ? "の不足" : "の入金");
}

// None: they are in use, as the user knows.
std::optional<QString> EntryCommands::whatGoesWith(int number, const ListedCover &bill, Relatives &relatives)
{
    const Payments payments = bill.payments();
    relatives.next = lookUp(
        [&] { return DoubleClaims::following(access.book, bill, number, {payments.next().before}, payments.before); });
    relatives.former = lookUp([&] {
        const auto former = DoubleClaims::formerOf(access.book, bill, number);
        return former ? QList{*former} : QList<Book::Account>();
    });
    QString told;
    if (relatives.former.isEmpty() && payments.paid)
        told = differenceIn(payments.paid) + "は、ほかの請求書に戻せないので、なくなります\r";
    relatives.former.removeIf([](const Book::Account &it) { return it.now == it.seen; });
    for (const Book::Account &it : relatives.former)
        told += differenceIn(payments.paid) + QString("は、%1番に戻ります\r").arg(it.bill.number);
    QStringList busy;
    for (const Book::Account &it : relatives.next + relatives.former)
        if (!isFree(access.book.place(), it.bill))
            busy.append(it.name);
    for (const Book::Account &it : relatives.next)
        if (const auto files = access.book.shelf().find(it.bill.number); files && files->isApproved()) {
            relatives.mayFollow = false;
            told += it.name + "は承認済みで直せないので、" + yen(abs(payments.asked())) +
                    "はどこにも請求されなくなります\r";
            break;
        }
    if (busy.isEmpty())
        return told;
    refuse("次の請求書も直すので、使用中か書き込めない間は削除できません\r" + firstOf(busy).join('\r'),
           title() + "削除");
    return {};
}

void EntryCommands::mnuDel_Click()
{
    if (rows.QuerySW())
        return refuse("抽出中の為" + title() + "の削除はできません", title());
    const auto entry = markedFor("削除");
    if (!entry || LockProtect(*entry, EntryLabel(*entry), "削除"))
        return;
    if (!hasFreeFile(*entry, "削除"))
        return;
    const auto cover = frame.wk == DocumentKind::Bill ? coverIn(access.book, entry->number) : std::nullopt;
    Relatives relatives;
    const auto told = cover ? whatGoesWith(entry->number, *cover, relatives) : QString();
    if (told && askOkCancel(*told + title() + ' ' + EntryLabel(*entry) + "を削除します。よろしいですか？",
                            Msg::Exclamation, title() + "削除"))
        EstDelete(*entry, relatives);
}

bool EntryCommands::hasFreeFile(const PickEntry &entry, const QString &command)
{
    const auto obstacle = access.read("hasFreeFile", [&] {
        const Shelf shelf = access.book.shelf();
        if (shelf.isOutOfReach(entry.number))
            return ListOutcome::Away;
        const auto files = shelf.find(entry.number);
        return files && files->isApproved() ? ListOutcome::Approved : ListOutcome::Done;
    });
    return obstacle && !tellRefusal(*obstacle, {}, command);
}

void EntryCommands::EstDelete(const PickEntry &entry, const Relatives &relatives)
{
    const auto cover = coverIn(access.book, entry.number);
    const ListOutcome outcome =
        access.attempt("EstDelete", [&] { return access.book.remove(entry, Station::here(), relatives.former); });
    if (outcome == ListOutcome::Done) {
        view.endExtract();
        lastDeleted = entry.number;
        givenBack = relatives.former;
        givenOut = cover ? cover->givenOut : std::nullopt;
        frame.mnuUndel.setEnabled(true);
        showSettled(access.book.place(), givenBack);
    }
    view.pickDisp();
    if (tellRefusal(outcome, EntryLabel(entry), "削除") || !cover)
        return;
    if (const int site = TextNum(cover->fields.value(Cover::SiteNumber)); site > 0)
        SiteLinks::remove(site, frame.wk, entry.number);
    const Payments payments = cover->payments();
    if (relatives.mayFollow)
        offerToFollow(idOf(entry.number), *cover, {payments.next().before}, payments.before);
}

void EntryCommands::mnuUndel_Click()
{
    const QString caption = title() + "の削除の取り消し";
    if (!has(Right::Reorganise(frame.wk), "使用者制限の為" + title() + "の復元はできません", caption))
        return; // Without that the list would not have it again.
    const auto shelf = access.read("mnuUndel_Click", [&] { return access.book.shelf(); });
    if (!shelf || !lastDeleted || shelf->findDeleted(lastDeleted).isEmpty())
        return;
    const QString impossible = "この" + title() + "は復元できません";
    if (shelf->find(lastDeleted))
        return refuse(impossible, caption);
    if (!askYesNo("この" + title() + "を復元し、事後索引再編成を行います.\r復元しますか", Msg::Exclamation, caption))
        return;
    if (access.attempt("mnuUndel_Click", [&] { return access.book.restore(lastDeleted); }) != ListOutcome::Done)
        return refuse(impossible, caption);
    const int number = std::exchange(lastDeleted, 0);
    frame.mnuUndel.setEnabled(false);
    const auto before = bookCommands.rearrange();
    for (const Book::Account &it : std::exchange(givenBack, {}))
        takeAgain(number, it);
    if (before)
        bookCommands.askAboutReturned(*before);
}

// What that bill has lost again since, by a payment or to another bill, stays there.
void EntryCommands::takeAgain(int number, const Book::Account &given)
{
    saveAll();
    const auto entry = access.book.find({number});
    const auto bill = coverIn(access.book, number), former = coverIn(access.book, given.bill.number);
    if (!entry || !bill || !former)
        return;
    const Payments present = former->payments(), returned = bill->payments();
    const Money all = given.now.paid - given.seen.paid;
    const Money left = std::clamp(present.paid - given.seen.paid, std::min(all, Money()), std::max(all, Money()));
    const QList<Book::Account> accounts{
        {given.bill, given.name, present, present.withReceived(present.received() - left)},
        {.bill = *entry,
         .seen = returned,
         .now = returned.withReceived(returned.received() + left),
         .givenOut = givenOut && abs(left) < abs(*givenOut) ? left : givenOut}};
    if (access.attempt("mnuUndel_Click", [&] { return access.book.settle(accounts); }) != ListOutcome::Done)
        return;
    showSettled(access.book.place(), accounts);
    if (left != all)
        msgBox(differenceIn(all - left) + QString("は、もう%1番にないので、戻していません").arg(given.bill.number),
               Msg::Exclamation, title() + "の削除の取り消し");
}

void EntryCommands::mnuSwap_Click()
{
    if (isSwapping())
        return pickSecond();
    if (rows.QuerySW())
        return refuse("抽出中は位置交換はできません", swapping);
    const auto entry = markedFor(swapping);
    if (!entry || LockProtect(*entry, EntryLabel(*entry), swapping) || !hasFreeFile(*entry, swapping))
        return;
    firstPick = *entry;
    activity.setMode(ListActivity::Swapping, EntryLabel(firstPick) + "と位置交換する" + title() + "を選んでください");
}

void EntryCommands::pickSecond()
{
    if (rows.QuerySW())
        return refuse("抽出中は位置交換はできません", swapping);
    const auto entry = markedFor(swapping);
    if (entry && entry->number == firstPick.number)
        return endSwap();
    if (!entry || LockProtect(*entry, EntryLabel(*entry), swapping) || !hasFreeFile(*entry, swapping))
        return;
    const QString question =
        EntryLabel(firstPick) + "と" + EntryLabel(*entry) + "を入れ替えますか?\r「いいえ」では、相手を選び直します";
    const int answer = msgBox(question, Msg::YesNoCancel + Msg::Question, swapping);
    if (answer == Msg::yesPressed)
        EstSwap(*entry);
    if (answer != Msg::noPressed)
        endSwap();
}

void EntryCommands::EstSwap(const PickEntry &second)
{
    if (openNumbers().contains(firstPick.number))
        return refuse(EntryLabel(firstPick) + "は開いています｡ 終了してから位置交換してください", title() + swapping);
    const Shelf shelf(access.book.place(), rows.header());
    const bool hasChart =
        shelf.hasCharts() && (File::exists(shelf.chart(firstPick.number)) || File::exists(shelf.chart(second.number)));
    const bool withCharts = hasChart && askYesNo("工程表の位置交換はしますか", Msg::Question, swapping);
    const ListOutcome outcome = access.attempt("EstSwap", [&] {
        return access.book.swap(firstPick, second, withCharts ? Book::Charts::Follow : Book::Charts::Stay,
                                Station::here());
    });
    if (outcome == ListOutcome::Done)
        view.endExtract();
    view.pickDisp();
    const auto marked = rows.marked();
    const bool isSecondLocked = marked && EntryRules::isLocked(*marked, Station::here());
    tellRefusal(outcome, EntryLabel(isSecondLocked ? second : firstPick), swapping);
}

void EntryCommands::endSwap()
{
    if (isSwapping())
        activity.setMode(ListActivity::Browsing);
}
