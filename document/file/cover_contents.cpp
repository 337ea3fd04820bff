#include "cover_contents.h"

#include "cover_titles.h"
#include "platform/values/value.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

#include <algorithm>

using namespace basQuillon;

static QString sectionOf(DocumentKind kind, int book)
{
    const QString name = kind == DocumentKind::Estimate ? "見積書表紙内容" : "請求書表紙内容";
    return book > 0 ? QString("[%1(%2)]").arg(name).arg(book) : name;
}

int basEstimate::GetFaceContent(DocumentKind kind, int book, QStringList &contents)
{
    const auto read = [&](const QString &path, int of) {
        contents.clear();
        return Exload(path, sectionOf(kind, of), contents);
    };
    int last = read(WinFileName(), book);
    if (last < 0)
        last = read(MemberFileName(book), 0);
    return last > 0 ? last : read(NameFileName(book), 0);
}

// A firm may have given the account another field.
static qsizetype accountIn(int book)
{
    const QStringList titles = basEstimate::GetEstFaceTitle(DocumentKind::Bill, book);
    const auto found = std::ranges::find_if(titles, [](const QString &title) { return like(title, u"振*込*先"); });
    return found == titles.end() ? -1 : found - titles.begin();
}

QString basEstimate::bankAccount(int book)
{
    QStringList contents;
    GetFaceContent(DocumentKind::Bill, book, contents);
    return contents.value(accountIn(book));
}

void basEstimate::saveBankAccount(int book, const QString &account)
{
    const qsizetype field = accountIn(book);
    QStringList usual;
    GetFaceContent(DocumentKind::Bill, book, usual);
    if (field < 0)
        return;
    exChange(WinFileName(), sectionOf(DocumentKind::Bill, book), [&](QStringList &contents) {
        if (contents.isEmpty())
            contents = usual;
        contents.resize(std::max(contents.size(), field + 1));
        contents[field] = account;
    });
}
