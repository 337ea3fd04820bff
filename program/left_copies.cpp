#include "left_copies.h"

#include "document/file/file_head.h"
#include "document/file/working_copy.h"
#include "lists/runs/double_claims.h"
#include "lists/runs/left_work.h"
#include "lists/window/list_frame.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/message.h"
#include "shell/core/folders.h"
#include "shell/files/backup_table.h"
#include "shell/files/file_names.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
#include "shell/text/text_parts.h"

using namespace basQuillon;

namespace {

const QString caption = "クイロン";

struct Missing {
    WorkingCopy copy;
    BookPlace book;
    QString document;
};

QString textOf(const WorkingCopy &copy, const ListedCover &cover)
{
    const QString path = copy.path + ".mit";
    return (copy.home.isEmpty() ? path : spokenName(FilePart(copy.home) + ".mit")) + "　" +
           cover.fields.value(Cover::Name) + "　" + File::date(path).toString("yyyy/MM/dd hh:mm");
}

QString listOf(const QStringList &documents)
{
    return '\r' + firstOf(documents).join('\r');
}

void add(const QList<Missing> &missing)
{
    QStringList added;
    QStringList failed;
    for (const Missing &each : missing) {
        const Message::Unforeseen doubt;
        QStringList claims;
        if (each.book.wk == DocumentKind::Bill)
            tried([&] { claims = LeftWork::doubleClaims(each.copy); });
        if (!claims.isEmpty() && !askYesNo(each.document + "\r\r" + DoubleClaims::doubt(claims) +
                                               "一覧に加えますか\r「いいえ」を押すと、このパソコンに残ります。",
                                           Msg::Exclamation + Msg::SecondDefault, caption))
            continue;
        std::optional<int> number;
        tried([&] { number = LeftWork::addAnew(each.copy, each.book); });
        if (number)
            added.append(each.document + QString("　→　%1番").arg(*number));
        else
            failed.append(each.document);
    }
    if (!added.isEmpty())
        msgBox("一覧に加えました。" + listOf(added), Msg::Information, caption);
    if (!failed.isEmpty())
        msgBox("一覧に加えられませんでした。このパソコンに残っています。" + listOf(failed), Msg::Exclamation, caption);
}

void offer(const QList<Missing> &missing)
{
    QStringList documents;
    for (const Missing &each : missing)
        documents.append(each.document);
    const QString left = "このパソコンに残っている次の書類は、一覧にありません。" + listOf(documents);
    if (askYesNo(left + "\r新しい番号で一覧に加えますか", Msg::Question, caption))
        return add(missing);
    if (askYesNo(left + "\rこのパソコンから削除しますか\r「いいえ」を押すと、次に入ったときにもう一度お尋ねします。",
                 Msg::Exclamation + Msg::SecondDefault, caption))
        for (const Missing &each : missing)
            each.copy.remove();
}

}

void tellOfLeftWork()
{
    const bool areAllKept = basBrisk::endLoneWork();
    if (!areAllKept)
        msgBox("サーバのない間に書いた書類を、事務所の一覧に加える用意ができません。\r"
               "このパソコンのディスクの空きを確かめて、クイロンを始め直してください。",
               Msg::Exclamation, caption, 41360);
    QList<Missing> missing;
    QStringList listed;
    QStringList waiting;
    for (const WorkingCopy &copy : WorkingCopy::all())
        tried([&] {
            if (!copy.isChanged())
                return copy.remove();
            if (!areAllKept && LeftWork::isFromLoneDays(copy)) // It would be kept once more.
                return;
            const auto cover = FileHead::coverIn(File::content(copy.path + ".mit"));
            if (!cover)
                return;
            const QString document = textOf(copy, *cover);
            if (!basBrisk::isAtOffice() && !copy.home.startsWith(folders.DataPath, Qt::CaseInsensitive))
                return waiting.append(document);
            std::optional<BookPlace> book;
            tried([&] { book = LeftWork::missingFrom(copy); });
            if (!book)
                listed.append(document);
            else if (ChergeProtect(Right::NewDocument(book->wk)) == Access::Allowed)
                missing.prepend({copy, *book, document}); // They are numbered in the order in which they were written.
        });
    const QString left = "前回までに、サーバへ戻せなかった変更がこのパソコンに残っています。";
    if (!listed.isEmpty())
        msgBox(left + listOf(listed) + "\r一覧からその書類を開くと、続きから始められます。", Msg::Exclamation, caption,
               41360);
    if (!waiting.isEmpty())
        msgBox(left + listOf(waiting) + "\rデータサーバに戻ると、続きから始められます。", Msg::Exclamation, caption,
               41360);
    if (!missing.isEmpty())
        offer(missing);
}
