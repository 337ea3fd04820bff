#include "cover_contents.h"

#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

#include <algorithm>

using namespace basQuillon;

static QString sectionOf(DocumentKind kind, int book)
{
    const QString name = kind == DocumentKind::Estimate ? "見積書表紙内容" : "請求書表紙内容";
    return book > 0 ? QString("[%1(%2)]").arg(name).arg(book) : name;
}

// Such a section was made for the tax. What else new covers begin with stands where it stood before.
static bool saysOnlyTax(const QStringList &contents)
{
    const QString tax = contents.value(basEstimate::taxContent);
    return !tax.isEmpty() && contents.join(QString()) == tax;
}

int basEstimate::GetFaceContent(DocumentKind kind, int book, QStringList &contents)
{
    const auto read = [&](const QString &path, int of) {
        contents.clear();
        return Exload(path, sectionOf(kind, of), contents);
    };
    int last = read(WinFileName(), book);
    const QString tax = saysOnlyTax(contents) ? contents[taxContent] : QString();
    if (last < 0 || !tax.isEmpty())
        last = read(MemberFileName(book), 0);
    if (last <= 0)
        last = read(NameFileName(book), 0);
    if (tax.isEmpty())
        return last;
    contents.resize(std::max(contents.size(), taxContent + 1));
    contents[taxContent] = tax;
    return int(contents.size()) - 1;
}

void basEstimate::changeFaceContent(DocumentKind kind, int book, qsizetype field,
                                    const std::function<void(QString &)> &work)
{
    QStringList usual;
    GetFaceContent(kind, book, usual);
    exChange(WinFileName(), sectionOf(kind, book), [&](QStringList &contents) {
        if (field != taxContent && (contents.isEmpty() || saysOnlyTax(contents))) {
            const QString tax = contents.value(taxContent, usual.value(taxContent));
            contents = usual;
            contents.resize(std::max(contents.size(), taxContent + 1));
            contents[taxContent] = tax;
        }
        contents.resize(std::max(contents.size(), field + 1));
        work(contents[field]);
    });
}
