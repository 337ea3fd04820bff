#include "book_commands.h"

#include "lists/dialogs/frmListSetting.h"
#include "lists/runs/cover_scan.h"
#include "lists/runs/old_folder_move.h"
#include "platform/forms/screen.h"
#include "shell/config/loaded_tables.h"
#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/dialogs/input_box.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/section_files.h"
#include "shell/session/frmMenu.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

#include <algorithm>

using namespace basQuillon;

namespace {

const QString reorganising = "索引再編成";

QString reasonFor(Reorganisation::Ending ending)
{
    switch (ending) {
    case Reorganisation::Ending::NothingFound: return "開始番号から先にデータが見つかりません";
    case Reorganisation::Ending::TooMany: return "件数が一覧の上限を超えています";
    case Reorganisation::Ending::OldFolderAway: return "別枠のフォルダが見つかりません";
    case Reorganisation::Ending::OldRangeMoved: return "他局が別枠の範囲を変更しました";
    case Reorganisation::Ending::Failed: return "一覧に書き込みできませんでした";
    case Reorganisation::Ending::Completed:
    case Reorganisation::Ending::Stopped: break;
    }
    return {};
}

}

BookCommands::BookCommands(const ListParts &parts, DocumentCommands &ofDocuments, CopyCommands &ofCopies)
    : ListCommands(parts), documents(ofDocuments), copies(ofCopies)
{
    activity.offer(frame.mnuDiskName, std::nullopt, [this] { mnuDiskName_Click(); });
    activity.offer(frame.mnuSetting, std::nullopt, [this] { mnuSetting_Click(); });
    activity.offer(frame.mnuRepaire, std::nullopt, [this] {
        if (const auto before = rows.QuerySW() ? std::nullopt : rearrange())
            askAboutReturned(*before);
    });
}

// The settings ask this of a window that may be closed, and after they have changed the data folder.
QString BookCommands::getDiskName()
{
    const auto read = [this] { return Book(BookPlace::own(frame.wk, frame.BS)).read().header().DiskName; };
    return access.read("getDiskName", read).value_or(QString());
}

void BookCommands::putDiskName(const QString &name)
{
    const auto write = [&](Book &book) { return book.change([&](PickHeader &header) { header.DiskName = name; }); };
    if (access.attemptIn(frame.wk, frame.BS, "putDiskName", write) != ListOutcome::Done)
        tellNotWritten(ListOutcome::Failed);
    view.pickDisp();
}

bool BookCommands::mayRearrange()
{
    return has(Right::Reorganise(frame.wk), "使用者制限の為索引再編成はできません", title());
}

void BookCommands::mnuDiskName_Click()
{
    if (!mayRearrange())
        return;
    QString present = rows.header().DiskName;
    const QString name = AskInput("ディスク名の入力", "ディスク名", present, FieldMode::Ime);
    if (present == "Cancel")
        return;
    putDiskName(name);
    if (rows.isReadable() && rows.header().DiskName.isEmpty())
        view.showDataFolder();
}

void BookCommands::mnuSetting_Click()
{
    view.pickDisp();
    const frmListSetting::Settings present{.Bisy = frame.BS, .lastData = rows.header().OldLast};
    const auto chosen = frmListSetting::ask(frame, title(), present);
    if (!chosen)
        return;
    if (chosen->lastData != present.lastData && mayRearrange())
        Betuwaku(chosen->lastData);
    if (chosen->doDisk)
        copies.mnuDiskCopy_Click();
    if (chosen->Bisy != present.Bisy)
        changeBook(chosen->Bisy);
}

void BookCommands::Betuwaku(int last)
{
    view.showFullList();
    OldFolderMove::Ending ending;
    {
        const BusyPointer busy;
        ListActivity::Run run(activity);
        const auto show = [&](int number, int highest) {
            run.tell("移動中 " + QString::number(number));
            run.showBar(number, highest);
            return true;
        };
        OldFolderMove move(access.book, Station::here(), openNumbers());
        ending = access.attempt("Betuwaku", [&] { return move.run(last, run.progress(show)); });
    }
    view.pickDisp();
    const QString caption = title() + "の移動";
    if (ending.outcome == ListOutcome::Locked)
        refuse(title() + ' ' + QString::number(ending.number) + "番が使用中のため移動できません", caption);
    else if (ending.outcome == ListOutcome::Away)
        refuse("別枠のフォルダが見つからないため移動できません", caption);
    else if (ending.outcome != ListOutcome::Done || ending.isStopped)
        refuse("移動を中断しました。別枠は " + QString::number(rows.header().OldLast) + "番までです", caption);
}

// A document that stayed open would look for its row in the other book, so all close before anything changes.
void BookCommands::changeBook(int book)
{
    QList<BookWindow *> lists;
    for (const auto &form : Form::all())
        if (auto *list = as<BookWindow>(form.get()))
            lists.append(list);
    if (!std::ranges::all_of(lists, &BookWindow::closeDocuments))
        return;
    for (BookWindow *list : lists)
        list->Form_Close();
    books.CurBook = book;
    NameLoad();
    if (frame.wk == DocumentKind::Estimate)
        the<frmMenu>().btnEstimate_Click();
    else
        the<frmMenu>().btnBill_Click();
}

std::optional<ListImage> BookCommands::rearrange()
{
    if (!mayRearrange())
        return {};
    const auto plan = askPlan();
    const auto before =
        plan ? access.read("mnuRepaire_click", [&] { return access.book.read().image(); }) : std::nullopt;
    if (!before)
        return {};
    access.book.endHold();
    const Reorganisation::Ending ending = reorganise(*plan);
    const bool isCompleted = ending == Reorganisation::Ending::Completed;
    if (isCompleted) {
        view.endExtract();
        keepStart(plan->start);
    }
    view.showNewest();

    if (const QString reason = reasonFor(ending); !reason.isEmpty())
        msgBox(reorganising + "中断しました\r" + reason, Msg::Exclamation, reorganising);
    else
        StatusBox(reorganising + (isCompleted ? "終了しました" : "中断しました"), Box::NoButtons,
                  title() + reorganising, 3);
    if (plan->repair && !isCompleted)
        msgBox("データ修復を中止しました。\r再度、索引再編成を修復しないで実行してください。", Msg::Exclamation,
               reorganising);
    return isCompleted ? before : std::nullopt;
}

void BookCommands::askAboutReturned(const ListImage &before)
{
    std::map<int, PickEntry> listed;
    for (int index = 1; index <= before.count(); ++index)
        listed[before.number(index)] = before.entry(index);
    const auto now = access.read("mnuRepaire_click", [&] { return access.book.read().image(); });
    if (frame.wk == DocumentKind::Estimate || listed.empty() || !now) // Without its list the whole book has come back.
        return;
    saveAll();
    const bool isAlone = now->count() == int(listed.size()) + 1;
    QList<Book::Account> next;
    std::optional<ListedCover> returned;
    int cause = 0;
    for (int index = 1; index <= now->count(); ++index) {
        const PickEntry entry = now->entry(index);
        const auto former = listed.find(entry.number);
        const bool isNew = former == listed.end();
        const auto cover = isNew || EntryRules::withTax(former->second) != EntryRules::withTax(entry)
                               ? coverIn(access.book, entry.number)
                               : std::nullopt;
        if (!cover)
            continue;
        if (isNew && isAlone)
            returned = cover;
        const Payments payments = cover->payments();
        const auto others = lookUp([&] {
            return isNew ? DoubleClaims::displaced(access.book, *cover, entry, isAlone)
                         : DoubleClaims::following(access.book, *cover, entry.number,
                                                   {payments.before + EntryRules::withTax(former->second)},
                                                   payments.next().before);
        });
        for (const Book::Account &it : others)
            if (std::ranges::none_of(next, [&](const auto &other) { return other.bill.number == it.bill.number; })) {
                next.append(it);
                cause = entry.number;
            }
    }
    offerToFollow(idOf(cause), {}, next);
    const auto find = [&] {
        const BusyPointer busy;
        return DoubleClaims::countedTwice(access.book, returned);
    };
    if (const QStringList twice = access.read("mnuRepaire_click", find).value_or(QStringList()); !twice.isEmpty())
        msgBox(firstOf(twice).join('\r') + "\r\r前の番号の請求書の「既入金額」を直してください", Msg::Exclamation,
               title());
}

std::optional<Reorganisation::Plan> BookCommands::askPlan()
{
    const QString question = title() + "一覧(" + books.BookTable.value(frame.BS).label +
                             ")を調整します。 状況により大変時間がかかります。\r"
                             "  データー修復も同時に実行しますか\r"
                             "｢はい｣=修復 ｢いいえ｣=再編成のみ ｢ｷｬﾝｾﾙ｣=中止";
    const QString warning =
        "データの修復作業は大変時間がかかり、データの状況によっては読み出し不能になることもありえます。\r"
        "事前にバックアップを取っておくことをお勧めします。\r"
        "実行しますか";
    const int answer = msgBox(question, Msg::YesNoCancel + Msg::Question + Msg::SecondDefault, reorganising);
    if (answer == Msg::cancelPressed ||
        (answer == Msg::yesPressed && !askYesNo(warning, Msg::Exclamation + Msg::SecondDefault, reorganising)))
        return {};

    Reorganisation::Plan plan{.open = openNumbers()};
    if (answer == Msg::yesPressed)
        plan.repair = [this](int number, const DocumentFiles &files) { documents.repair(number, files); };
    const auto stored = [this](const QString &path) {
        QStringList values;
        tried([&] { Exload(path, startSection(), values); });
        return withoutEmptyEnd(values);
    };
    if (const QStringList fixed = stored(MemberFileName()); fixed.size() >= 2) {
        plan.start = ToLong(fixed[0]);
    }
    else {
        QString preset = QString::number(std::max(ToLong(stored(WinFileName()).value(0)), 1));
        const QString typed = AskInput("索引再編成は何番から始めますか", reorganising, preset, FieldMode::Number);
        if (preset == "Cancel" || typed.isEmpty())
            return {};
        plan.start = ToLong(typed);
    }
    return mayLose(plan.start) && askAboutAbsent(plan) ? std::optional(plan) : std::nullopt;
}

QString BookCommands::startSection() const
{
    return '[' + title() + "再編成" + QString::number(frame.BS) + ']';
}

// It is proposed next time, or what was tidied away would come back. Two values there mean that nobody is asked.
void BookCommands::keepStart(int start) const
{
    tried([&] {
        exChange(QString(WinFileName()), startSection(), [&](QStringList &values) {
            if (withoutEmptyEnd(values).size() < 2)
                values = start > 1 ? QStringList{QString::number(start)} : QStringList();
        });
    });
}

bool BookCommands::mayLose(int start)
{
    const auto list = access.read("mnuRepaire_click", [&] { return access.book.read().image(); });
    int below = 0, locks = 0;
    for (int index = 1; list && index <= list->count(); ++index) {
        below += list->number(index) < start;
        locks += list->entry(index).lock == PickEntry::memberLock; // Those below come back without theirs, too.
    }
    QString losses;
    if (below)
        losses = QString("%1番より前の%2%3件が一覧から外れます。\r").arg(start).arg(title()).arg(below) +
                 unpaidBefore(start, *list);
    if (locks)
        losses += QString("ロック%1件が外れます。\r").arg(locks);
    return losses.isEmpty() || askYesNo(losses + "実行しますか", Msg::Exclamation + Msg::SecondDefault, reorganising);
}

QString BookCommands::unpaidBefore(int start, const ListImage &list)
{
    if (frame.wk == DocumentKind::Estimate)
        return {};
    const BusyPointer busy;
    int count = 0;
    Money sum;
    auto scan = access.read("mnuRepaire_click", [&] { return CoverScan(access.book.shelf(), CoverFilter({})); });
    for (int index = 1; scan && index <= list.count() && list.number(index) < start; ++index)
        if (const auto cover = scan->passing(list.number(index)))
            if (const Money open = cover->claim(frame.wk).open) {
                sum += open;
                ++count;
            }
    return count ? QString("うち%1件は払われていません（合わせて %2円）。合計請求書に入らなくなります。\r"
                           "「各種設定」の「別枠」に移すと、一覧にも合計にも残ります。\r")
                       .arg(count)
                       .arg(format(sum, "#,##0"))
                 : QString();
}

// Jobs of many years may stand in the list alone, since their documents went to another disk.
bool BookCommands::askAboutAbsent(Reorganisation::Plan &plan)
{
    const auto absent = access.read("mnuRepaire_click", [&] {
        CoverScan scan(access.book.shelf(), CoverFilter({}));
        scan.compareWith(access.book.read().image(), plan.start);
        return scan.lastOutOfReach() ? 0 : scan.absent();
    });
    const QString question = "%1件は一覧にあるだけで、%2がデータフォルダにありません。\r一覧に残しますか\r"
                             "｢はい｣=残す ｢いいえ｣=一覧から外す ｢ｷｬﾝｾﾙ｣=中止";
    const int answer = absent.value_or(0) ? msgBox(question.arg(*absent).arg(title()),
                                                   Msg::YesNoCancel + Msg::Exclamation, reorganising)
                                          : Msg::yesPressed;
    plan.keepsAbsent = answer == Msg::yesPressed;
    return absent && answer != Msg::cancelPressed;
}

Reorganisation::Ending BookCommands::reorganise(const Reorganisation::Plan &plan)
{
    const BusyPointer busy;
    ListActivity::Run run(activity, &frame.mnuRepaire);
    run.tell("索引再編成中");
    run.showBox("索引再編成中", title() + reorganising);
    const auto show = [&](int number, int highest) {
        run.showBar(number, highest);
        return run.showBox(QString("索引再編成中 %1").arg(number, 6));
    };
    Reorganisation work(access.book, Station::here(), plan);
    return access.attempt("mnuRepaire_click", [&] { return work.run(run.progress(show)); });
}
