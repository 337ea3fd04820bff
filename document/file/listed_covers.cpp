#include "listed_covers.h"

#include "platform/files/file.h"
#include "shell/core/state.h"
#include "shell/text/number_format.h"

std::vector<ListedCovers::Row> ListedCovers::estGet(const QString &list, bool quiet) const
try {
    const OnError report{Answer::Report, Where("basEstimate", "estGet")};
    if (!File::exists(folders.DataPath + (kind == 0 ? "est\\file.mit" : "bil\\bill.mit"))) {
        if (!quiet)
            messages->tell("ファイルがないかパスが存在しないなどでデータの読込ができません",
                           kind == 0 ? "見積データの読込" : "請求データの読込", Messages::Critical);
        return {};
    }
    std::vector<Row> rows;
    const QStringList parts = QString(list).remove(u' ').split(u',');
    for (const QString &part : parts.size() > 1 ? parts.mid(1) : parts) {
        const int number = basQuillon::ToLong(part);
        if (number < 1 || !File::exists(takeFileName(number) + ".mit"))
            continue;
        if (const auto cover = ListFaceRead(number))
            rows.push_back({number, cover->fields.value(1), cover->fields[0], format(cover->Total[0], "###,###,###")});
    }
    return rows;
}
catch (const Leave &) {
    return {};
}

std::optional<ListedCover> ListedCovers::ListFaceRead(int number) const
{
    auto cover = FileHead::FaceRead(takeFileName(number) + ".mit");
    if (cover)
        cover->fields[0] = cover->issueDate.isValid() ? format(cover->issueDate, "yyyy/mm/dd") : QString();
    return cover;
}

void ListedCovers::ListFaceWrite(int number, ListedCover cover) const
{
    const auto issued = toDate(cover.fields.value(0));
    cover.issueDate = issued ? issued->date() : QDate();
    FileHead::FaceWrite(takeFileName(number) + ".mit", cover);
}

void basEstimate::SetExportAttr(int attributes)
{
    File::setReadOnly(folders.ExportFile, attributes & 1);
}
