#include "office_day.h"

#include "shell/core/folders.h"

#include "platform/files/file.h"

#include <QRandomGenerator>
#include <QTimeZone>

static qint64 millisecondsAhead = 0; // of our own clock

QDate basBrisk::officeDay()
{
    constexpr int japan = 9 * 60 * 60;
    return now().addMSecs(millisecondsAhead).toTimeZone(QTimeZone(japan)).date();
}

// The file stays empty: once something is written, a share may answer with our own time.
std::optional<qint64> basBrisk::readServerClock()
{
    if (folders.NetPath.isEmpty())
        return {};
    std::optional<qint64> ahead;
    const QString path =
        folders.NetPath + "Clock" + QString::number(QRandomGenerator::system()->generate(), 16) + ".dt";
    tried([&] {
        File::binary(path, File::WriteAlone).close();
        ahead = now().msecsTo(File::date(path));
    });
    tried([&] { File::remove(path); });
    return ahead;
}

void basBrisk::followServerClock(std::optional<qint64> ahead)
{
    millisecondsAhead = ahead.value_or(millisecondsAhead);
}
