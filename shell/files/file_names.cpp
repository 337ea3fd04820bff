#include "file_names.h"

#include "stuck_server.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"

namespace basQuillon {

Books::Book newBook(int number, const QString &label)
{
    return {label, QChar('M' + number), number ? QChar('m' + number) + QString(".mit") : ".mit"};
}

void GrowBookTable(int count)
{
    if (books.BookMax >= count)
        return;
    for (int book = int(books.BookTable.size()); book <= count; ++book)
        books.BookTable.append(newBook(book));
    books.BookMax = count;
}

QString NameFileName(int book)
{
    if (book <= 0)
        return folders.ProgPath + "Name.dt";
    GrowBookTable(book);
    return folders.ProgPath + "Name" + books.BookTable[book].letter + ".dt";
}

OfficeFile WinFileName()
{
    if (company.DosCompat || folders.NetPath.isEmpty())
        return OfficeFile(NameFileName());
    return OfficeFile((basBrisk::isServerAway() ? folders.ProgPath : folders.NetPath) + "Win.dt");
}

QString MemberFileName(int book)
{
    const QString own = "Win" + QString::number(members.ChergeNum) + ".dt";
    if (members.ChergeNum < 1 || folders.NetPath.isEmpty())
        return NameFileName(book);
    if (members.NetWork)
        return folders.NetPath + own;
    return basBrisk::isServerAway() && File::exists(folders.ProgPath + own) ? folders.ProgPath + own
                                                                            : NameFileName(book);
}

QString AddSlash(const QString &path)
{
    const QString name = withoutEnd(path);
    return name.endsWith(u'\\') ? name : name + u'\\';
}

QString TrimPathSlash(const QString &path, Slash wanted)
{
    const bool slash = path.endsWith(u'\\');
    if (wanted == Slash::Remove)
        return slash && path.size() > 3 ? path.chopped(1) : path;
    return slash || path.isEmpty() ? path : path + u'\\';
}

static qsizetype nameStart(const QString &path)
{
    return std::max(path.lastIndexOf(u'\\'), path.lastIndexOf(u':')) + 1;
}

QString FolderPart(const QString &path)
{
    return path.left(nameStart(path));
}

QString FilePart(const QString &path)
{
    return path.mid(nameStart(path));
}

QString TitlePart(const QString &path)
{
    const QString name = FilePart(path);
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot < 0 ? name : name.left(dot);
}

QString ExtPart(const QString &path)
{
    const QString name = FilePart(path);
    const qsizetype dot = name.indexOf(u'.');
    return dot < 0 ? QString() : name.mid(dot);
}

bool isSamePath(const QString &a, const QString &b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

QString TrimNull(const QString &text)
{
    return text.section(QChar(u'\0'), 0, 0);
}

QString FindFolder(const QString &file, const QString &folder)
{
    return FolderPart(Folder::find(file, folder));
}

QString FindOnDrive(const QString &file, const QString &start)
{
    return file.isEmpty() ? QString() : FindFolder(file, start.isEmpty() ? folders.ProgPath.left(2) + '\\' : start);
}

}
