#include "backup_target.h"

#include "shell/core/folders.h"

#include "platform/files/file.h"

#include <algorithm>

BackupTarget BackupTarget::asSet()
{
    BackupTarget target{folders.BackupTo};
    const auto takeMark = [&](char16_t mark) {
        const bool set = target.place.endsWith(mark);
        target.place.chop(set);
        return set;
    };
    target.withPrices = !takeMark(u'@');
    target.hasPriority = !takeMark(u'*');
    return target;
}

QString BackupTarget::stored() const
{
    return place + (hasPriority ? "" : "*") + (withPrices ? "" : "@");
}

bool BackupTarget::isFolder() const
{
    return place.mid(1, 1) == ":" || place.startsWith("\\\\");
}

bool BackupTarget::isAddress() const
{
    return place.startsWith("ftp:", Qt::CaseInsensitive) || place.startsWith("http:", Qt::CaseInsensitive);
}

bool BackupTarget::isAmongData() const
{
    const QStringList data{folders.DataPath, folders.EstPath,    folders.BilPath,
                           folders.SitePath, folders.CustomPath, folders.ObjectPath};
    return isFolder() && std::ranges::any_of(data, [this](const QString &path) { return Folder::same(place, path); });
}
