#include "listed_covers.h"

#include "platform/files/file.h"
#include "shell/core/folders.h"
#include "shell/text/number_format.h"

std::vector<ListedCovers::Row> ListedCovers::estGet(const QString &list, bool quiet) const
try {
    const OnError report{Answer::Report, Where("basEstimate", "estGet")};
    if (!File::exists(folders.DataPath + (kind == DocumentKind::Estimate ? "est\\file.mit" : "bil\\bill.mit"))) {
        if (!quiet)
            messages->tell("ファイルがないかパスが存在しないなどでデータの読込ができません",
                           kind == DocumentKind::Estimate ? "見積データの読込" : "請求データの読込",
                           Messages::Critical);
        return {};
    }
    std::vector<Row> rows;
    const QStringList parts = QString(list).remove(u' ').split(u',');
    for (const QString &part : parts.size() > 1 ? parts.mid(1) : parts) {
        const int number = basQuillon::ToLong(part);
        if (number < 1 || !File::exists(takeFileName(number) + ".mit"))
            continue;
        if (const auto cover = ListFaceRead(number))
            rows.push_back({number, cover->fields.value(Cover::Name), cover->fields[Cover::IssueDate],
                            format(cover->rawSums[Side::Estimate], "###,###,###")});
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
        cover->fields[Cover::IssueDate] =
            cover->issueDate.isValid() ? format(cover->issueDate, "yyyy/mm/dd") : QString();
    return cover;
}

void ListedCovers::ListFaceWrite(int number, ListedCover cover) const
{
    const auto issued = toDate(cover.fields.value(Cover::IssueDate));
    cover.issueDate = issued ? issued->date() : QDate();
    FileHead::FaceWrite(takeFileName(number) + ".mit", cover);
}

void basEstimate::SetExportAttr(int attributes)
{
    File::setReadOnly(folders.ExportFile, attributes & 1);
}
