#include "station_mark.h"

#include "platform/files/paths.h"

#include <QCryptographicHash>
#include <QSysInfo>

QString stationMark(const QString &programFolder)
{
    const QByteArray station = QSysInfo::machineUniqueId() + Paths::drives() + programFolder.toUpper().toUtf8();
    return QCryptographicHash::hash(station, QCryptographicHash::Md5).toHex().first(8);
}
