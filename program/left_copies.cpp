#include "left_copies.h"

#include "document/data/cover.h"
#include "document/file/file_head.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "shell/core/folders.h"

void tellOfLeftCopies()
{
    QString found;
    for (const QString &file : Folder::list(folders.ProgPath + "etmp*.mit"))
        tried([&] {
            const QString path = folders.ProgPath + file;
            if (const auto cover = FileHead::coverIn(File::content(path)))
                found += '\r' + path + "　" + File::date(path).toString("yyyy/MM/dd hh:mm") + "　" +
                         cover->fields.value(Cover::Name);
        });
    if (!found.isEmpty())
        msgBox("前回までに、保存先へ戻せなかった書類がこのパソコンに残っています。" + found +
                   "\r一覧の書類と比べて、不要なら削除してください。",
               Msg::Exclamation, "クイロン", 41360);
}
