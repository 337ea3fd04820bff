#include "put_aside.h"

#include "file_head.h"

#include "shell/core/folders.h"
#include "shell/files/document_folders.h"
#include "shell/files/file_names.h"

#include "platform/files/file.h"
#include "platform/system/station_mark.h"

using namespace basQuillon;

namespace PutAside {

// Documents that were last saved before they had an identity are compared by what a list says of them.
bool isSameDocument(const QString &path, const QString &other)
{
    const QByteArray one = File::content(path), two = File::content(other);
    if (const auto its = FileHead::identity(one), others = FileHead::identity(two); its && others)
        return its == others;
    const auto cover = FileHead::coverIn(one), otherCover = FileHead::coverIn(two);
    return !cover || !otherCover ||
           (cover->fields.value(Cover::Name) == otherCover->fields.value(Cover::Name) &&
            cover->fields.value(Cover::Customer) == otherCover->fields.value(Cover::Customer));
}

static QString numbered(const QString &name, int number)
{
    return number ? QString("%1-%2%3").arg(name.chopped(4)).arg(number).arg(name.right(4)) : name;
}

QString freeName(const QString &name)
{
    int number = 0;
    while (File::exists(numbered(name, number)))
        ++number;
    return numbered(name, number);
}

// Another station may be restoring the same file, so the last step is one that replaces nothing.
QString keep(const QString &file, const QString &name)
{
    const QString passing = FolderPart(file) + "Aside" + newMark() + ".tmp";
    File::copy(file, passing);
    QString kept;
    int error = Err::FileExists;
    for (int number = 0; error == Err::FileExists; ++number)
        error = tried([&] { File::rename(passing, kept = numbered(name, number)); });
    if (error) {
        tried([&] { File::remove(passing); });
        fail(error);
    }
    return kept;
}

// The latest is the first. There are several, since whoever has spoilt a document first tries to mend it.
static QStringList formerPaths(const QString &document)
{
    constexpr int most = 5;
    QStringList paths;
    for (int number = 0; number < most; ++number)
        paths.append(numbered(folders.ProgPath + "Former\\" + TitlePart(document) + ".mit", number));
    return paths;
}

void keepFormer(const QString &copy, const QString &document)
{
    tried([&] {
        const QStringList paths = formerPaths(document);
        Folder::makeAll(FolderPart(paths.first()));
        for (qsizetype place = paths.size() - 1; place > 0; --place)
            if (File::exists(paths[place - 1]))
                File::copy(paths[place - 1], paths[place]);
        File::copy(copy, paths.first());
    });
}

QStringList of(const QString &document, const QString &content)
{
    const QString title = TitlePart(document);
    const auto identity = FileHead::readIdentity(content);
    QStringList copies;
    for (const QString &aside : documentFiles(title.left(2) + "*.DEL")) {
        const auto its = FileHead::readIdentity(aside);
        const bool isNamedSo = TitlePart(aside).section(u'-', 0, 0).compare(title, Qt::CaseInsensitive) == 0;
        if (its && identity ? its == identity : isNamedSo && isSameDocument(content, aside))
            copies.append(aside);
    }
    for (const QString &former : formerPaths(document))
        if (File::exists(former) && isSameDocument(content, former))
            copies.append(former);
    return copies;
}

}
