#include "sharing.h"

#include "file.h"
#include "paths.h"

#include <algorithm>
#include <QDir>
#include <QFile>
#include <QScopeGuard>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

// One station alone cannot find out whether its locks reach the server, but the mount says so.
static bool keepsLocks(const QString &folder)
{
    struct stat place;
    if (::stat(Paths::real(folder, Paths::Kind::Folder).constData(), &place) != 0)
        return false;
    const QByteArray device = QByteArray::number(major(place.st_dev)) + ':' + QByteArray::number(minor(place.st_dev));
    QFile mounts("/proc/self/mountinfo");
    if (!mounts.open(QFile::ReadOnly))
        return false;
    for (const QByteArray &mount : mounts.readAll().split('\n')) {
        const QList<QByteArray> words = mount.split(' ');
        if (words.value(2) == device)
            return std::ranges::any_of(words.last().split(','), [](const QByteArray &option) {
                return option == "nobrl" || option == "nolock" || option == "local_lock=all" ||
                       option == "local_lock=posix";
            });
    }
    return false;
}

// As the system's folder of devices names it. An encrypted or joined volume lies on another device, a partition in its
// disk's folder. A share has none.
static QString diskOf(const QString &device)
{
    const QStringList below = QDir(device + "/slaves").entryList(QDir::Dirs | QDir::NoDotAndDotDot);
    if (!below.isEmpty())
        return diskOf(device + "/slaves/" + below.first());
    const QString place = QFileInfo(device).canonicalFilePath();
    return QFile::exists(device + "/partition") ? QFileInfo(place).path() : place;
}

bool diesWith(const QString &folder, const QString &other)
{
    const auto device = [](const QString &path) {
        struct stat place = {};
        ::stat(Paths::place(path, Paths::Kind::Folder).real.constData(), &place);
        return place.st_dev;
    };
    const auto disk = [](dev_t number) {
        return diskOf(QString("/sys/dev/block/%1:%2").arg(major(number)).arg(minor(number)));
    };
    const dev_t one = device(folder), two = device(other);
    return one == two || (!disk(one).isEmpty() && disk(one) == disk(two));
}

bool isOnThisComputer(const QString &folder)
{
    struct stat place;
    struct stat own;
    const auto isDisk = [&](const QByteArray &real) {
        return ::stat(real.constData(), &own) == 0 && own.st_dev == place.st_dev;
    };
    const Paths::Place found = Paths::place(folder, Paths::Kind::Folder);
    return ::stat(found.real.constData(), &place) == 0 && (isDisk("/") || isDisk(Paths::drives()));
}

Sharing trySharing(const QString &folder)
{
    const QString probe = folder + QString("Share%1.tmp").arg(::getpid());
    const auto clear = qScopeGuard([&] { tried([&] { File::remove(probe); }); });
    bool locks = false;
    const int error = tried([&] {
        File::replace(probe, "old");
        File held = File::binary(probe, File::Change);
        locks = tried([&] { File::binary(probe, File::ReadAlone); }) == Err::Locked;
        held.renew("new");
        held.close();
        if (File::content(probe) != "new")
            fail(Err::DiskFault);
    });
    if (error)
        return Sharing::RefusesFiles;
    return locks && !keepsLocks(folder) ? Sharing::Works : Sharing::KeepsLocks;
}
