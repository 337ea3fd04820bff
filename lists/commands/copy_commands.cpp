#include "copy_commands.h"

#include "document/peers/site_ledger.h"
#include "document/pricing/claim.h"
#include "document/pricing/tax.h"
#include "lists/runs/double_claims.h"
#include "lists/runs/site_links.h"
#include "platform/forms/message.h"
#include "platform/forms/screen.h"
#include "shell/config/data_server.h"
#include "shell/config/office_tax.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/closing.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/dialogs/status_box.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_parts.h"

#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

BookWindow *listOfKind(DocumentKind kind)
{
    const auto &form = basBrisk::PickForms[size_t(kind)];
    return form && form->isLoaded() ? as<BookWindow>(form.get()) : nullptr;
}

OpenSite *windowOfSite(int site)
{
    for (const auto &form : Form::all())
        if (auto *window = as<OpenSite>(form.get()); window && window->siteNumber() == site)
            return window;
    return nullptr;
}

bool isSameDisk(const QString &one, const QString &other)
{
    return Folder::root(one).compare(Folder::root(other), Qt::CaseInsensitive) == 0;
}

void tellForeignDisk()
{
    msgBox("クイロンのディスクではありません", Msg::Exclamation, "複写");
}

bool leaves(const QString &folder, const BookPlace &target)
{
    return !Folder::same(folder, target.dataFolder) && !Folder::same(target.dataFolder, basBrisk::officeServer());
}

// Nothing tells whether the other disk is that of the same office.
bool mayLeaveWithCosts()
{
    return askYesNo("原価、仕入先、計算式も一緒に写ります。\r社外の人に渡すときは「いいえ」を押し、"
                    "一覧の「ﾌｧｲﾙ」→「ﾃﾞｰﾀ転送」で送ります。\r社内のパソコンに写しますか",
                    Msg::Exclamation + Msg::SecondDefault, "複写");
}

}

CopyCommands::CopyCommands(const ListParts &parts) : ListCommands(parts)
{
    activity.offer(frame.mnuCopy,
                   NeededRight{.path = Right::CopyDocument(frame.wk),
                               .refusal = "使用者制限のため" + title() + "の複写はできません",
                               .caption = title()},
                   [this] { mnuCopy_Click(); });
    activity.offer(frame.mnuDiskCopy, std::nullopt, [this] { mnuDiskCopy_Click(); });
}

void CopyCommands::mnuCopy_Click()
{
    const QString impossible = "この" + title() + "はコピーできません";
    const auto entry = markedEntry();
    if (!entry)
        return refuse(impossible, "複写");
    access.book.endHold();
    view.showFullList();
    if (!access.attempt("mnuCopy_Click", [this] { return access.book.isWritable(); }))
        return refuse("書込み禁止のため" + title() + "は複写できません", "見積書複写");

    const BookPlace own = access.book.place();
    const bool hasChart = File::exists(Shelf(own, {}).chart(entry->number));
    const auto choice = the<frmEstCopy>().askCopy(frame, title(), own, {*entry, hasChart});
    if (!choice)
        return;
    Book other(destinationOf(*choice));
    const BookPlace &target = other.place();
    if (!isSameDisk(target.dataFolder, own.dataFolder) &&
        ChergeProtect("他のﾃﾞｨｽｸへの複写", Right::LockOrCopyToDisk(frame.wk)) == Access::Refused)
        return;
    if (!saveOpen("複写", entry->number) || !takesStored(entry->number))
        return;
    refreshOffice();
    const auto prepare = [&] {
        return DocumentCopy::of(access.book.shelf(), entry->number, target,
                                {choice->coverOnly, choice->withNumber, choice->withChart});
    };
    auto copy = access.read("mnuCopy_Click", prepare).value_or(std::nullopt);
    if (!copy)
        return refuse(impossible, "複写");
    const QString refused = "使用者制限の為" + title() + "の複写はできません";
    if (!has(Right::NewDocument(target.wk), refused, "複写") ||
        !mayBring(frame.wk, access.book.place().dataFolder, target, refused, "複写"))
        return;
    BookPlace firstBook = target;
    firstBook.BS = 0;
    if (!File::exists(firstBook.listPath()))
        return tellForeignDisk();
    if (!choice->coverOnly && leaves(own.dataFolder, target) && !mayLeaveWithCosts())
        return;
    askAboutPayments(*copy);
    if (copy->lacksTax()) {
        const auto usual = settleUsualTax(target.wk, target.BS);
        if (!usual)
            return;
        copy->setTax(basEstimate::ofToday(company, *usual));
    }
    const bool isOwnBook = target.isSame(BookPlace::own(target.wk, target.BS));
    QStringList left;
    const QList<Book::Account> moved =
        target.wk == DocumentKind::Bill && isOwnBook
            ? askAboutDifferences(*copy, other, target.isSame(own) ? entry->number : 0, left)
            : QList<Book::Account>();

    BookWindow *const window = listOfKind(target.wk);
    if (window)
        window->expectCopy();
    const auto number = place(*copy, target.isSame(own) ? access.book : other, moved);
    if (window)
        window->showCopy(target, number.value_or(0));
    if (!number)
        return;
    showSettled(target, moved);
    books.CurKind = int(frame.wk);
    linkToSite(copy->cover(), target.wk, *number);
    tellWhatIsNew(*copy, target.wk, *number, left, title() + "の複写");
    if (const DocumentId made{target.wk, target.BS, *number}; made.wk != frame.wk && isOwnBook)
        activity.onNextEnter = [made] {
            std::shared_ptr<Form> &list = basBrisk::PickForms[size_t(made.wk)];
            if (!list)
                list = basBrisk::NewPickForm(basBrisk::List(made.wk));
            if (auto *const lists = as<BookWindow>(list.get()))
                lists->edit(made);
        };
}

void CopyCommands::tellWhatIsNew(const DocumentCopy &copy, DocumentKind kind, int number, const QStringList &left,
                                 const QString &caption)
{
    const ListedCover &cover = copy.cover();
    const Payments now = cover.payments();
    QString made = "複写終了しました\r" + ListFrame::titleOf(kind) + QString(" %1 番ができました").arg(number);
    if (cover.issueDate.isValid())
        made += "\r発行日 " + EntryRules::dateText(cover.issueDate);
    QString change;
    if (now.total != copy.formerTotal())
        change += "\r" + cover.fields[Cover::Tax] + "になり、合計金額は " + yen(copy.formerTotal()) + "から " +
                  yen(now.total) + "に変わりました";
    if (!left.isEmpty())
        change += "\r使用中か制限のため、次の差額は移していません\r" + left.join('\r');
    if (change.isEmpty())
        StatusBox(made, Box::NoButtons + Msg::Information, caption, 2);
    else
        msgBox(made + "\r" + change, Msg::Information, caption);
}

bool CopyCommands::takesStored(int number)
{
    const auto entry = access.read("mnuCopy_Click", [&] { return access.book.find({number}); }).value_or(std::nullopt);
    return !entry || !EntryRules::isEditedByOther(*entry, Station::here()) ||
           askYesNo(EntryRules::holder(*entry) + "。\r最後に保存された内容を複写しますか",
                    Msg::Exclamation + Msg::SecondDefault, "複写");
}

void CopyCommands::askAboutPayments(DocumentCopy &copy)
{
    if (copy.isOfParts() && askYesNo("次の回の請求書にしますか", Msg::Question, "複写"))
        copy.claimNext();
    const Message::Unforeseen question;
    if (copy.payment() && askYesNo(Claim::askedElsewhere(copy.payment()), Msg::Question + Msg::SecondDefault, "複写"))
        copy.countElsewhere();
}

// What was paid too little or too much moves from the earlier bills into this one, or stays with them.
QList<Book::Account> CopyCommands::askAboutDifferences(DocumentCopy &copy, const Book &destination, int former,
                                                       QStringList &left)
{
    const BookPlace &place = destination.place();
    auto bills = lookUp([&] { return DoubleClaims::unsettled(destination, copy.cover(), former); });
    const bool mayChange = ChergeProtect(Right::EditCover(place.wk)) != Access::Refused;
    bills.removeIf([&](const Book::Account &it) {
        const bool mustWait = !mayChange || !isFree(place, it.bill);
        if (mustWait)
            left.append(differenceOf(it));
        return mustWait;
    });
    if (bills.isEmpty())
        return {};
    QStringList lines;
    for (const Book::Account &it : bills)
        lines.append(differenceOf(it));
    const QString question = bills.last().seen.open() > 0    ? "この請求書で一緒に請求しますか"
                             : bills.first().seen.open() < 0 ? "この請求書から引きますか"
                                                             : "この請求書で一緒に精算しますか";
    const Message::Unforeseen doubt;
    if (!askYesNo(firstOf(lines).join('\r') + "\r\r" + question, Msg::Question + Msg::SecondDefault, "複写"))
        return {};
    for (Book::Account &it : bills)
        copy.takeAlong(it);
    return bills;
}

// Other rights decide who reads a document of the other kind, and other members one in another data folder.
bool CopyCommands::mayBring(DocumentKind source, const QString &folder, const BookPlace &target, const QString &refusal,
                            const QString &caption)
{
    const bool mayRead = std::ranges::all_of(std::array{Right::OpenDocument, Right::ShowCosts}, [&](auto right) {
        return ChergeProtect(right(target.wk)) == Access::Refused || ChergeProtect(right(source)) == Access::Allowed;
    });
    if (mayRead && (!leaves(folder, target) || mayCopyOut(source)))
        return true;
    refuse(refusal, caption);
    return false;
}

// A data folder on a share has no letter, so only a drive that the user has chosen leads away from it.
BookPlace CopyCommands::destinationOf(const frmEstCopy::Choice &choice) const
{
    const QString &own = access.book.place().dataFolder;
    QString folder = choice.CopyTo;
    if (folder.isEmpty() && choice.isDriveChanged && !isSameDisk(choice.drive, own))
        folder = choice.drive.left(2).toUpper() + "\\EST\\DATA\\";
    if (folder.isEmpty() || Folder::same(folder, own))
        return BookPlace::own(choice.wk, choice.BS);
    return BookPlace::below(folder, choice.wk, choice.BS);
}

// The other companies' bills and those on the other disk may be of the same job, too.
std::optional<QStringList> CopyCommands::doubleClaims(const DocumentCopy &copy, const BookPlace &target)
{
    QList<BookPlace> places;
    for (int company = 0; company <= books.BookMax; ++company) {
        places.append(target);
        places.last().BS = company;
        if (const BookPlace own = BookPlace::own(target.wk, company); !own.isSame(places.last()))
            places.append(own);
    }
    saveAll();
    return access.read("mnuCopy_Click", [&] {
        const BusyPointer busy;
        QStringList all;
        for (const BookPlace &place : places)
            all += DoubleClaims::in(Book(place), copy.cover());
        return all;
    });
}

std::optional<int> CopyCommands::place(const DocumentCopy &copy, Book &destination, const QList<Book::Account> &others)
{
    QStringList accepted;
    const QString question =
        "既存の" + ListFrame::titleOf(destination.place().wk).left(2) + "があります。複写実行しますか?";
    for (;;) {
        const auto number = nextNumber(destination, "複写");
        const auto isInTheWay =
            number ? access.read("mnuCopy_Click", [&] { return destination.hasStray(*number); }) : std::nullopt;
        if (!isInTheWay || (*isInTheWay && !askYesNo(question, Msg::Exclamation, "複写")))
            return {};
        // Another station that makes the same bill meanwhile takes the number, and this looks again.
        const auto claims = copy.isFurtherBill() ? doubleClaims(copy, destination.place()) : QStringList();
        if (!claims || (*claims != accepted && !mayClaimTwice(*claims)))
            return {};
        accepted = *claims;
        const ListOutcome outcome = access.attempt("mnuCopy_Click", destination, [&] {
            const BusyPointer busy;
            StatusBox(title() + "の複写 実行中", Box::NoButtons, title() + "の複写");
            const auto close = qScopeGuard([] { StatusBox("", Box::Close); });
            return copy.addTo(destination, *number, others);
        });
        if (outcome == ListOutcome::Done)
            return number;
        if (outcome == ListOutcome::Failed)
            refuse("この" + title() + "はコピーできません", "複写");
        else if (outcome == ListOutcome::Locked)
            refuse("前の請求書が変わりました。もう一度複写してください", "複写");
        else if (outcome != ListOutcome::Taken)
            tellNotWritten(outcome);
        if (outcome != ListOutcome::Taken)
            return {};
    }
}

bool CopyCommands::mayClaimTwice(const QStringList &claims)
{
    const Message::Unforeseen doubt;
    return askYesNo(DoubleClaims::doubt(claims) + "複写しますか", Msg::Exclamation + Msg::SecondDefault, "複写");
}

void CopyCommands::linkToSite(const ListedCover &cover, DocumentKind kind, int number)
{
    auto *const sites = as<SiteList>(basBrisk::PickForms[basBrisk::Sites].get());
    const int site = TextNum(cover.fields.value(Cover::SiteNumber));
    if (!sites || site < 1 ||
        !askYesNo("工事台帳に複写先の" + ListFrame::titleOf(kind) + "番号を追加しますか？", Msg::Question, "複写"))
        return;
    const int holder = sites->LockOn(site);
    if (holder != 0 && holder != members.ChergeNum)
        return refuse("工事台帳は使用中のため変更できません", "番号追加");
    if (OpenSite *window = holder ? windowOfSite(site) : nullptr)
        window->SetEstData(kind, {number, cover.fields.value(Cover::Name), EntryRules::dateText(cover.issueDate),
                                  format(cover.rawSums[Side::Estimate], "########,###")});
    else
        SiteLinks::add(site, kind, number);
}

void CopyCommands::mnuDiskCopy_Click()
{
    if (!has(Right::CopyDocument(frame.wk), noTransfer(), "ディスク転写"))
        return;
    if (rows.QuerySW())
        return refuse("抽出中の為" + title() + "の転写はできません", title());
    access.book.endHold();
    const auto mark = [this](PickHeader::State state) {
        return access.attempt("mnuDiskCopy_Click", [&] { return access.book.setState(state); }) == ListOutcome::Done;
    };
    std::optional<TransferRecord> record;
    if (const int error = tried([&] { record.emplace(access.book.place()); }); error == Err::Locked)
        return refuse("他局がディスク転写中です", "ディスク転写");
    else if (error)
        return tellNotWritten(ListOutcome::Failed);
    if (!mark(PickHeader::Transferring))
        return;
    DiskTransfer::Ending ending = DiskTransfer::Ending::Failed;
    QString results;
    {
        // The other stations need not wait until somebody has read the last message.
        const auto unmark = qScopeGuard([&] {
            access.PickBlocked = false;
            mark(PickHeader::Quiet);
            view.pickDisp();
        });
        const auto choice = the<frmEstCopy>().askTransfer(frame, access.book.place());
        const auto source = choice ? confirmSource(*choice) : std::nullopt;
        if (!source)
            return;
        DiskTransfer work(*source, access.book, choice->withChart ? Book::Charts::Follow : Book::Charts::Stay);
        ending = transfer(work);
        if (!work.leftBehind().isEmpty())
            results = "\r次の" + title() + "は転写できませんでした\r" + listOf(work.leftBehind());
        if (!work.changed().isEmpty())
            results += "\r次の" + title() + "は、前に取り込んだものの別の内容です。前のものも残っています\r" +
                       listOf(work.changed());
    }
    tellEnding(ending, results);
}

std::optional<TransferSource> CopyCommands::confirmSource(const frmEstCopy::Choice &choice)
{
    auto source = TransferSource::on(choice.drive, choice.wk, choice.BS);
    if (!source) {
        tellForeignDisk();
        return {};
    }
    if (source->place.isSame(access.book.place())) {
        refuse("送り側と受け側が同じです", "ﾃﾞｨｽｸ転写");
        return {};
    }
    if (!mayBring(choice.wk, source->place.dataFolder, access.book.place(), noTransfer(), "ディスク転写"))
        return {};
    const QString company = books.BookMax > 0 ? "「" + books.BookTable.value(choice.BS).label + "」" : QString();
    const QString question =
        choice.drive + "の" + company + books.KindTable.value(int(choice.wk)).label + " データを一括して取り込みます";
    if (!askOkCancel(question, Msg::Question, "ディスク転写"))
        return {};
    // Anybody can write such a sign, so it takes somebody who may take every stamp off.
    const QString &folder = source->place.dataFolder;
    if (Station::here().rankA && Folder::same(basBrisk::movedTo(folder), access.book.place().dataFolder) &&
        askYesNo(folder + "は、この事務所が前に使っていたデータフォルダですか。\r「はい」を押すと、承認も移ります。",
                 Msg::Question, "ディスク転写"))
        source->members = basBrisk::membersIn(folder);
    return source;
}

DiskTransfer::Ending CopyCommands::transfer(DiskTransfer &work)
{
    const BusyPointer busy;
    ListActivity::Run run(activity, &frame.mnuDiskCopy);
    run.tell("転写準備中...");
    const QScopedValueRollback<std::function<void()>> tellMore(access.beforeReport, [&] {
        msgBox("Source = " + work.current() + "\rOrg = " + access.book.place().dataFolder);
    });
    const auto show = [&](int done, int all) {
        run.tell(QString("転写中... %1/%2").arg(done).arg(all));
        run.showBar(done, all);
        view.showNewest();
        return true;
    };
    const auto look = [&](int done, int all) {
        run.showBar(done, all);
        return true;
    };
    const auto ending = access.attempt("mnuDiskCopy_Click", [&] { return work.look(run.progress(look)); });
    if (ending != DiskTransfer::Ending::Completed)
        return ending;
    const auto choice = askAgain(work.count(), work.known());
    if (!choice)
        return DiskTransfer::Ending::Stopped;
    return access.attempt("mnuDiskCopy_Click", [&] { return work.run(*choice, run.progress(show)); });
}

std::optional<DiskTransfer::Choice> CopyCommands::askAgain(int all, int known)
{
    using Choice = DiskTransfer::Choice;
    const QString caption = "ディスク転写";
    if (known == 0)
        return Choice::New;
    if (known == all)
        return askYesNo(QString("%1件とも、もう取り込んであります。\rもう一度取り込みますか").arg(all),
                        Msg::Exclamation + Msg::SecondDefault, caption)
                   ? std::optional(Choice::All)
                   : std::nullopt;
    const QString question = "%1件のうち%2件は、もう取り込んであります。\r残りの%3件だけを取り込みますか\r"
                             "｢はい｣=残りだけ ｢いいえ｣=すべてをもう一度 ｢ｷｬﾝｾﾙ｣=中止";
    const int answer = msgBox(question.arg(all).arg(known).arg(all - known), Msg::YesNoCancel + Msg::Question, caption);
    return answer == Msg::cancelPressed ? std::nullopt
                                        : std::optional(answer == Msg::noPressed ? Choice::All : Choice::New);
}

void CopyCommands::tellEnding(DiskTransfer::Ending ending, const QString &results) const
{
    using Ending = DiskTransfer::Ending;
    if (ending == Ending::Empty)
        return;
    if (ending == Ending::OldFolderAway)
        return refuse("転写元の別枠のフォルダが見つからないため転写できません", "ディスク転写");
    if (ending == Ending::Full || ending == Ending::Damaged)
        tellNotWritten(ending == Ending::Full ? ListOutcome::Full : ListOutcome::Damaged);
    const bool isWhole = ending == Ending::Completed && results.isEmpty();
    msgBox((ending == Ending::Completed ? "ディスク転写終了しました" : "ディスク転写中断しました") + results,
           isWhole ? Msg::Information : Msg::Exclamation, "ディスク転写");
}
