#include "left_copies.h"

#include "document/file/file_head.h"
#include "document/file/working_copy.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "shell/files/backup_table.h"
#include "shell/files/file_names.h"

using namespace basQuillon;

void tellOfLeftCopies()
{
    QString found;
    for (const WorkingCopy &copy : WorkingCopy::all())
        tried([&] {
            if (!copy.isChanged())
                return copy.remove();
            const QString path = copy.path + ".mit";
            const QString document = copy.home.isEmpty() ? path : spokenName(FilePart(copy.home) + ".mit");
            if (const auto cover = FileHead::coverIn(File::content(path)))
                found += '\r' + document + "　" + cover->fields.value(Cover::Name) + "　" +
                         File::date(path).toString("yyyy/MM/dd hh:mm");
        });
    if (!found.isEmpty())
        msgBox("前回までに、サーバへ戻せなかった変更がこのパソコンに残っています。" + found +
                   "\r一覧からその書類を開くと、続きから始められます。",
               Msg::Exclamation, "クイロン", 41360);
}
