#include "station_mark.h"

#include "shell/core/folders.h"

#include "platform/files/file.h"
#include "platform/system/station_mark.h"

#include <algorithm>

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
    const bool hasFormerMark = note.isEmpty() && File::exists(folders.ProgPath + "Backup.dt");
    const QString mark = hasFormerMark ? formerMark(folders.ProgPath) : newMark();
    const int error = tried([&] { File::replace(path, (QStringList{mark} + cards).join('\n').toLatin1()); });
    return error == 0 ? mark : formerMark(folders.ProgPath);
}
