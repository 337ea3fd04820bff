#include "document_folders.h"

#include "shell/core/folders.h"

#include "platform/files/file.h"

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
