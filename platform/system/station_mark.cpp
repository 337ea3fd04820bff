#include "station_mark.h"

#include "platform/files/paths.h"

#include <QCryptographicHash>
#include <QDir>
#include <QRandomGenerator>
#include <QSysInfo>

QString newMark()
{
    return QString::number(QRandomGenerator::system()->generate(), 16).rightJustified(8, '0');
}

QString markOf(const QByteArray &text)
{
    return QCryptographicHash::hash(text, QCryptographicHash::Md5).toHex().first(8);
}

QString formerMark(const QString &programFolder)
{
    return markOf(QSysInfo::machineUniqueId() + Paths::drives() + programFolder.toUpper().toUtf8());
}

// A radio may go by a passing address, but tells its own, too.
std::function<QStringList()> networkCards = [] {
    QStringList cards;
    const QDir devices("/sys/class/net");
    for (const QString &name : devices.entryList(QDir::Dirs | QDir::NoDotAndDotDot))
        for (const char *address : {"/phy80211/macaddress", "/address"})
            if (QFile file(devices.filePath(name) + address);
                QFile::exists(devices.filePath(name) + "/device") && file.open(QFile::ReadOnly)) {
                cards.append(QString::fromLatin1(file.readAll()).trimmed());
                break;
            }
    return cards;
};
