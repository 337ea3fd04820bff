#include "volume.h"

#include "file_server.h"
#include "platform/core/errors.h"

#include <cerrno>
#include <fcntl.h>
#include <linux/magic.h>
#include <set>
#include <sys/statfs.h>
#include <unistd.h>

namespace {

class LocalDisk : public Volume {
public:
    bool answersToAnyLetters() const override { return false; }

    Disk open(const QByteArray &real, int flags, Lock lock, int patience) const override
    {
        for (;;) {
            Disk disk;
            if (const int error = disk.begin(real, flags))
                Paths::failed(error);
            if (lock == Lock::None)
                return disk;
            if (!disk.take(lock, patience))
                fail(Err::Locked);
            struct stat now;
            if (::stat(real.constData(), &now) == 0 && disk.is(now)) // Else it was replaced while we waited.
                return disk;
        }
    }

    int announce(QByteArray &, const QByteArray &) const override { return 0; }

    int replace(const QByteArray &fresh, const QByteArray &target, Disk &) const override
    {
        if (::rename(fresh.constData(), target.constData()) != 0)
            return errno;
        const QByteArray above = target.left(target.lastIndexOf('/') + 1);
        const int folder = ::open(above.constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (folder >= 0) {
            ::fsync(folder);
            ::close(folder);
        }
        return 0;
    }
};

bool isOnServer(const QByteArray &real)
{
    static std::set<QByteArray> servers;
    const QByteArray folder = real.left(real.lastIndexOf('/') + 1);
    if (servers.contains(folder))
        return true;
    struct statfs disk = {};
    if (::statfs(folder.constData(), &disk) != 0)
        return false;
    switch (uint32_t(disk.f_type)) {
    case SMB_SUPER_MAGIC:
    case uint32_t(CIFS_SUPER_MAGIC):
    case uint32_t(SMB2_SUPER_MAGIC):
    case FUSE_SUPER_MAGIC: servers.insert(folder); return true;
    default: return disk.f_type == 0; // The server did not answer.
    }
}

}

const Volume &Volume::of(const QByteArray &real)
{
    static const LocalDisk disk;
    static const FileServer server;
    return isOnServer(real) ? static_cast<const Volume &>(server) : disk;
}
