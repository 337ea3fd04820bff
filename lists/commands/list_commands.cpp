#include "list_commands.h"

#include "lists/runs/disk_transfer.h"
#include "platform/forms/screen.h"
#include "shell/core/closing.h"
#include "shell/core/unsaved_work.h"
#include "shell/dialogs/input_box.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_parts.h"

#include <algorithm>

using namespace basQuillon;

void ListCommands::refuse(const QString &text, const QString &caption)
{
    msgBox(text, Msg::Critical, caption);
}

bool ListCommands::has(Right::Path right, const QString &refusal, const QString &caption)
{
    return isGranted({.path = right, .refusal = refusal, .caption = caption});
}

NeededRight ListCommands::needed(Right::Path right, const QString &refused) const
{
    return {.path = right, .refusal = "使用者制限の為" + title() + refused, .caption = title()};
}

std::optional<PickEntry> ListCommands::markedEntry()
{
    const Pick pick = rows.markedPick();
    view.pickDisp();
    const auto entry = rows.marked();
    return entry && pick.number > 0 && entry->number == pick.number ? entry : std::nullopt;
}

QSet<int> ListCommands::openNumbers() const
{
    QSet<int> numbers;
    for (const auto &form : basEstimate::EstmForms())
        if (const DocumentId &id = as<DocumentWindow>(form.get())->opened().id; id == idOf(id.EstNum))
            numbers.insert(id.EstNum);
    return numbers;
}

static bool isSaved(const Form &form)
{
    const auto *holder = dynamic_cast<const HoldsWork *>(&form);
    return !dynamic_cast<const DocumentWindow &>(form).isAheadOfServer() && !(holder && holder->hasUnsavedWork());
}

void ListCommands::saveAll()
{
    for (const auto &form : basEstimate::EstmForms())
        if (auto *window = as<ClosingWindow>(form.get()))
            window->saveNow();
}

bool ListCommands::saveOpen(const QString &caption, std::optional<int> only) const
{
    saveAll();
    QList<int> unsaved;
    for (const auto &form : basEstimate::EstmForms())
        if (const DocumentId &id = as<DocumentWindow>(form.get())->opened().id;
            id == idOf(only.value_or(id.EstNum)) && !isSaved(*form))
            unsaved.append(id.EstNum);
    if (!unsaved.isEmpty())
        refuse("次の" + title() + "は開いていて、保存できません｡ 終了してから" + caption + "してください\r" +
                   listOf(unsaved),
               title() + caption);
    return unsaved.isEmpty();
}

bool ListCommands::LockProtect(const PickEntry &entry, const QString &label, const QString &command)
{
    const QString caption = title() + command;
    const Station here = Station::here();
    if (entry.lock == PickEntry::oldCopy) {
        refuse(label + "は、" + access.book.holder(entry) + "。\r" + basBrisk::copyAdvice, caption);
        return true;
    }
    if (command != "ロック" && EntryRules::isLocked(entry, here)) {
        refuse(label + "はロックされています", caption);
        return true;
    }
    char state = here.network ? rows.header().state : char(PickHeader::Quiet);
    if (state == PickHeader::Transferring && !TransferRecord::isInUse(access.book.place())) // Its station has died.
        state = PickHeader::Quiet;
    if (state == PickHeader::Reorganising || state == PickHeader::Transferring) {
        const QString work = state == PickHeader::Reorganising ? "索引再編成" : "ディスク転写";
        if (!askYesNo("他局が" + work + "中の模様です｡ 終了を確認してください\rそれでも" + command + "しますか",
                      Msg::Exclamation + Msg::SecondDefault, caption))
            return true;
    }
    if (!openNumbers().contains(entry.number))
        return false;
    refuse(label + "は開いています｡ 終了してから" + command + "してください", caption);
    return true;
}

std::optional<int> ListCommands::nextNumber(Book &book, const QString &caption)
{
    const QString kind = ListFrame::titleOf(book.place().wk);
    const auto end = access.read("EstmNew", [&] { return book.end(); });
    if (!end)
        return {};
    if (!end->isSound) {
        const QString question = kind + "のインデックスが不正です。索引再編成をお勧めします。\r新規作成を中止しますか";
        const bool goesOn = msgBox(question, Msg::YesNoCancel + Msg::Exclamation, caption) == Msg::noPressed;
        return goesOn ? std::optional(end->next) : std::nullopt;
    }
    if (!end->hasRoom) {
        tellNotWritten(ListOutcome::Full);
        return {};
    }
    if (end->count > 0)
        return end->next;
    QString preset = QString::number(end->next);
    const QString typed = AskInput(kind + "は何番から始めますか", caption, preset, FieldMode::Number);
    if (preset == "Cancel")
        return {};
    const double first = std::max(leadingNumber(typed), 1.0);
    return isUsable(first, caption) ? std::optional(int(first)) : std::nullopt;
}

bool ListCommands::isUsable(double number, const QString &caption)
{
    if (number <= PickEntry::highestNumber)
        return true;
    refuse("番号は" + QString::number(PickEntry::highestNumber) + "までです", caption);
    return false;
}

void ListCommands::tellNotWritten(ListOutcome outcome)
{
    if (outcome == ListOutcome::Full)
        msgBox("一覧がいっぱいです。これ以上は登録できません", Msg::Exclamation, "クイロン");
    else
        msgBox("一覧に書き込みできませんでした", Msg::Exclamation, "クイロン");
}

static std::shared_ptr<Form> windowOf(const BookPlace &place, const PickEntry &entry)
{
    for (const auto &form : basEstimate::EstmForms())
        if (as<DocumentWindow>(form.get())->opened().id == DocumentId{place.wk, place.BS, entry.number})
            return form;
    return nullptr;
}

bool ListCommands::isFree(const BookPlace &place, const PickEntry &entry)
{
    const auto window = windowOf(place, entry);
    if (!EntryRules::mayWrite(entry, Station::here()) || (window && !isSaved(*window)))
        return false;
    bool isWritable = false;
    tried([&] {
        const auto files = Book(place).shelf().find(entry.number);
        isWritable = files && files->isWritable();
    });
    return isWritable;
}

std::optional<ListedCover> ListCommands::coverIn(const Book &book, int number)
{
    std::optional<ListedCover> cover;
    tried([&] {
        if (const auto files = book.shelf().find(number))
            cover = files->cover();
    });
    return cover;
}

void ListCommands::showSettled(const BookPlace &place, const QList<Book::Account> &bills)
{
    for (const Book::Account &it : bills)
        if (const auto window = windowOf(place, it.bill))
            (void)as<DocumentWindow>(window.get())->catchUp();
}

void ListCommands::settle(const QList<Book::Account> &bills, const DocumentId &cause, const QString &field)
{
    saveAll();
    Book book(BookPlace::own(cause.wk, cause.BS));
    const bool areFree =
        std::ranges::all_of(bills, [&](const Book::Account &it) { return isFree(book.place(), it.bill); });
    if (areFree && access.attempt("DirModal", book, [&] { return book.settle(bills); }) == ListOutcome::Done)
        return showSettled(book.place(), bills);
    refuse(QString("承認済みか使用中のため、直せない請求書があります。\r終わってから、%1番の「%2」を元に"
                   "戻して閉じ、入れ直して閉じると、もう一度尋ねます。")
               .arg(cause.EstNum)
               .arg(field),
           "請求書");
}

QString ListCommands::differenceOf(const Book::Account &bill)
{
    const Money open = bill.seen.open();
    const QString amount = yen(abs(open));
    const QString customer = bill.bill.customer.isEmpty() ? QString() : "（" + bill.bill.customer + "）";
    return bill.name + customer + (open > 0 ? "は" + amount + "足りません。" : "に" + amount + "多く入っています。");
}

// What was entered in another window may not be in its file yet.
QList<Book::Account> ListCommands::lookUp(const std::function<QList<Book::Account>()> &find)
{
    saveAll();
    const BusyPointer busy;
    return access.read("DirModal", find).value_or(QList<Book::Account>());
}

void ListCommands::offerToFollow(const DocumentId &bill, const ListedCover &cover, const QList<Money> &formerEnds,
                                 Money end)
{
    if (bill.wk != DocumentKind::Bill)
        return;
    const Book book(BookPlace::own(bill.wk, bill.BS));
    offerToFollow(bill, QString("%1番の").arg(bill.EstNum),
                  lookUp([&] { return DoubleClaims::following(book, cover, bill.EstNum, formerEnds, end); }));
}

void ListCommands::offerToFollow(const DocumentId &cause, const QString &whose, const QList<Book::Account> &later)
{
    QStringList lines;
    for (const Book::Account &it : later)
        lines.append(it.name + "　既入金額 " + yen(it.seen.before) +
                     (it.now.asked() == it.seen.asked() ? "" : "、直すと今回請求は " + yen(it.now.open())));
    if (!lines.isEmpty() && askYesNo("次の請求書の「既入金額」は、" + whose + "前の請求額のままです。直しますか\r" +
                                         firstOf(lines).join('\r'),
                                     Msg::Exclamation, "請求書"))
        settle(later, cause, "今回請求");
}

QList<Book::Account> ListCommands::creditsIn(const DocumentId &bill, const ListedCover &cover, Money noted)
{
    if (bill.wk != DocumentKind::Bill || noted <= 0)
        return {};
    const Book book(BookPlace::own(bill.wk, bill.BS));
    return lookUp([&] { return DoubleClaims::creditsIn(book, cover, bill.EstNum, noted); });
}

bool ListCommands::mayBeCredit(const DocumentId &bill, const ListedCover &cover, Money noted)
{
    for (const Book::Account &it : creditsIn(bill, cover, noted))
        noted -= it.seen.paid - it.now.paid;
    return !noted;
}

void ListCommands::offerToMove(const DocumentId &bill, const ListedCover &cover, Money noted)
{
    if (cover.payments().open() < 0)
        return;
    const QList<Book::Account> others = creditsIn(bill, cover, noted);
    QStringList lines;
    for (const Book::Account &it : others)
        lines.append(differenceOf(it));
    if (!others.isEmpty() &&
        askYesNo(firstOf(lines).join('\r') + QString("\r%1番の「既入金額」に入れた額に、その分も入っていますか。\r\r"
                                                     "「はい」なら、そこから移すので、二重には引かれません。")
                                                 .arg(bill.EstNum),
                 Msg::Question + Msg::SecondDefault, "請求書"))
        settle(others, bill, "既入金額");
}

void ListCommands::offerToSettle(const DocumentId &bill, const ListedCover &cover)
{
    const Book book(BookPlace::own(bill.wk, bill.BS));
    const auto open = lookUp([&] { return DoubleClaims::openBefore(book, cover, bill.EstNum); });
    QStringList amounts;
    for (const Book::Account &it : open)
        amounts.append(QString("%1番の%2円").arg(it.bill.number).arg(format(it.seen.open(), "#,##0")));
    const QString question = cover.payments().isShort() ? "は、受け取ったか、この請求書の今回請求に入っていますか"
                                                        : "は、もう受け取りましたか";
    if (!open.isEmpty() &&
        askYesNo(firstOf(amounts).join("と") + question, Msg::Question + Msg::SecondDefault, "請求書"))
        settle(open, bill, "既入金額");
}

void ListCommands::tellMemberLock()
{
    refuse("メンバーによる意図的ロックのため同じメンバーか\rＡランクのメンバーでなければ解除はできません", "ロック");
}

QStringList ListCommands::lacking(const CoverScan &scan, int first, Money Claim::*figure, int absent) const
{
    QStringList lacks;
    const auto add = [&](const char *what, const QStringList &which) {
        if (!which.isEmpty())
            lacks += "次の" + title() + what + '\r' + which.join('\r');
    };
    const int last = scan.lastOutOfReach();
    if (!scan.unreadable().isEmpty())
        add("は読み込めないため含まれていません", {listOf(scan.unreadable())});
    if (last >= std::max(first, 1))
        lacks += QString("別枠のフォルダが見つからないため、%1番までの%2は含まれていません").arg(last).arg(title());
    if (absent > 0 && !last)
        lacks += QString("ほかに%1件は、一覧にあるだけで%2がデータフォルダにないため含まれていません")
                     .arg(absent)
                     .arg(title());
    if (scan.oldCopies() > 0)
        lacks += QString("%1のうち%2件は、データサーバにつながらない間の古い写しです。\r"
                         "その後の入金や変更は入っていません。")
                     .arg(title())
                     .arg(scan.oldCopies());
    add("は、最後に保存された内容で含まれています", scan.openElsewhere());
    add("には、このパソコンに残っている入金や変更が入っていません。\r"
        "一覧から開き、続きから始めて閉じると入ります",
        firstOf(scan.keptHere()));
    add("は含まれていません", scan.nearMisses(figure)); // Only the office knows whether these are meant, too.
    return lacks;
}

QString ListCommands::nothingFound(const ListCriteria &criteria) const
{
    const QString told = criteria.told();
    return "該当する" + title() + "がありません。" + (told.isEmpty() ? "" : "\r探した条件:" + told);
}

void ListCommands::tellResult(const QString &result, const QStringList &lacks, const QString &caption)
{
    if (const QStringList all = result.isEmpty() ? lacks : QStringList{result} + lacks; !all.isEmpty())
        msgBox(all.join("\r\r"), lacks.isEmpty() ? Msg::Information : Msg::Exclamation, caption);
}

QString ListCommands::listOf(const QList<int> &numbers)
{
    constexpr int most = 30;
    QStringList texts;
    for (const int number : numbers.mid(0, most))
        texts.append(QString::number(number));
    return texts.join(", ") + (numbers.size() > most ? " …" : "") + " (" + QString::number(numbers.size()) + "件)";
}
