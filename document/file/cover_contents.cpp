#include "cover_contents.h"

#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

using namespace basQuillon;

int basEstimate::GetFaceContent(DocumentKind kind, int book, QStringList &contents)
{
    const QString name = kind == DocumentKind::Estimate ? "見積書表紙内容" : "請求書表紙内容";
    const auto read = [&](const QString &path, const QString &section) {
        contents.clear();
        return Exload(path, section, contents);
    };
    int last = read(WinFileName(), book > 0 ? QString("[%1(%2)]").arg(name).arg(book) : name);
    if (last < 0)
        last = read(MemberFileName(book), name);
    return last > 0 ? last : read(NameFileName(book), name);
}
