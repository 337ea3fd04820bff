#include "document_folders.h"

#include "file_names.h"
#include "shell/core/folders.h"
#include "shell/core/list_window.h"

#include "platform/files/file.h"
#include "platform/values/value.h"

DocumentKind kindOf(const QString &title)
{
    return title[1].toLower() == u'i' ? DocumentKind::Estimate : DocumentKind::Bill;
}

QString oldFolderIn(const QString &dataFolder, DocumentKind kind)
{
    return dataFolder + (kind == DocumentKind::Estimate ? "OldEST\\" : "OldBIL\\");
}

QStringList documentFolders(DocumentKind kind)
{
    const QString old = oldFolderIn(folders.DataPath, kind);
    if (kind == DocumentKind::Estimate)
        return {old, folders.EstPath};
    return {old, folders.EstPath, folders.BilPath}; // Older versions kept some of the bills among the estimates.
}

QStringList documentFiles(const QString &pattern)
{
    QStringList files;
    for (const QString &folder : documentFolders(kindOf(pattern)))
        for (const QString &name : Folder::exists(folder) ? Folder::list(folder + pattern) : QStringList())
            files.append(folder + name);
    return files;
}

int freeNumber(const QString &prefix)
{
    int number = basBrisk::NextNumber(kindOf(prefix), prefix[0].toUpper().unicode() - u'M');
    for (const QString &file : documentFiles(prefix + '*'))
        number = std::max(number, int(leadingNumber(basQuillon::TitlePart(file).mid(prefix.size()))) + 1);
    return number;
}
