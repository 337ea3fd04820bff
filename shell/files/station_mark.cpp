#include "station_mark.h"

#include "shell/core/folders.h"

#include "platform/files/file.h"
#include "platform/system/station_mark.h"

#include <algorithm>

// Copies of one disk made the same mark. Whichever has left the last list of its backup among the data keeps it.
static bool isFormerMarkOwn()
{
    bool isOwn = false;
    tried([&] {
        const QString own = folders.ProgPath + "Backup.dt";
        const QString shared = folders.DataPath + "Copied" + formerMark(folders.ProgPath) + ".dt";
        isOwn = File::exists(own) && (!File::exists(shared) || File::content(own).endsWith(File::content(shared)));
    });
    return isOwn;
}

// A program folder that was copied to another computer has become a second station.
QString stationMark()
{
    const QString path = folders.ProgPath + "Station.dt";
    const QStringList cards = networkCards();
    QStringList note; // the mark, and the network cards that were there when it was given
    tried([&] {
        if (File::exists(path))
            note = QString::fromLatin1(File::content(path)).split('\n');
    });
    const bool isElsewhere = note.size() > 1 && !cards.isEmpty() &&
                             std::ranges::none_of(cards, [&](const QString &card) { return note.contains(card); });
    if (!note.isEmpty() && !isElsewhere)
        return note.first();
    const QString mark = note.isEmpty() && isFormerMarkOwn() ? formerMark(folders.ProgPath) : newMark();
    const int error = tried([&] { File::replace(path, (QStringList{mark} + cards).join('\n').toLatin1()); });
    return error == 0 ? mark : formerMark(folders.ProgPath);
}
