#include "left_copies.h"

#include "document/file/file_head.h"
#include "document/file/working_copy.h"
#include "lists/runs/left_work.h"
#include "lists/window/list_frame.h"
#include "platform/dialogs/dialogs.h"
#include "shell/files/backup_table.h"
#include "shell/files/file_names.h"
#include "shell/members/members.h"

using namespace basQuillon;

static void offerAsNew(const WorkingCopy &copy, const BookPlace &place, const QString &document)
{
    const QString caption = "クイロン";
    if (!askYesNo(document + "\rこの書類は一覧から削除されています。\rこのパソコンに残っている変更を、"
                             "新しい番号で一覧に加えますか",
                  Msg::Question, caption))
        return;
    std::optional<int> number;
    tried([&] { number = LeftWork::addAnew(copy, place); });
    msgBox(number ? ListFrame::titleOf(place.wk) + QString("%1番として加えました。").arg(*number)
                  : QString("一覧に加えられませんでした。\r変更はこのパソコンに残っています。"),
           number ? Msg::Information : Msg::Exclamation, caption);
}

void tellOfLeftCopies()
{
    QString found;
    for (const WorkingCopy &copy : WorkingCopy::all())
        tried([&] {
            if (!copy.isChanged())
                return copy.remove();
            const QString path = copy.path + ".mit";
            const auto cover = FileHead::coverIn(File::content(path));
            if (!cover)
                return;
            const QString document = (copy.home.isEmpty() ? path : spokenName(FilePart(copy.home) + ".mit")) + "　" +
                                     cover->fields.value(Cover::Name) + "　" +
                                     File::date(path).toString("yyyy/MM/dd hh:mm");
            std::optional<BookPlace> book;
            tried([&] { book = LeftWork::deletedFrom(copy); });
            if (book && ChergeProtect(Right::NewDocument(book->wk)) == Access::Allowed)
                offerAsNew(copy, *book, document);
            else
                found += '\r' + document;
        });
    if (!found.isEmpty())
        msgBox("前回までに、サーバへ戻せなかった変更がこのパソコンに残っています。" + found +
                   "\r一覧からその書類を開くと、続きから始められます。",
               Msg::Exclamation, "クイロン", 41360);
}
