#include "file_server.h"

#include "platform/core/errors.h"

#include <cerrno>
#include <fcntl.h>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <sys/file.h>
#include <unistd.h>

namespace {

constexpr int patienceToReplace = 5000;
constexpr int patienceForNames = 2000; // A mount knows for a second what had a name before.

// A file server does not replace a file that is open at the same station: the mount then removes it, and the new one
// may go with it. So the programs at one station open a server's files side by side, but replace one only while none of
// them opens any.
class Turn {
public:
    explicit Turn(int kind) : station(::open("/etc/machine-id", O_RDONLY | O_CLOEXEC))
    {
        const QDeadlineTimer patience(patienceToReplace);
        while (station >= 0 && ::flock(station, kind | LOCK_NB) != 0) {
            if (patience.hasExpired()) {
                ::close(station);
                fail(Err::Locked);
            }
            ::usleep(1000);
        }
    }
    Turn(const Turn &) = delete;
    ~Turn() { ::close(station); }

private:
    const int station;
};

// A mount may answer from memory whether a name exists, but not when something is to be made there. This makes nothing,
// since no link leads from one disk to another.
bool isTaken(const QByteArray &name)
{
    return ::link("/proc/version", name.constData()) != 0 && errno == EEXIST;
}

// Between the old file and the new one, the new one beside them is whole and locked. A killed program leaves it there,
// perhaps as the only one, and then whoever looks for the file puts it in its place. Looking at the lock would be in a
// living writer's way, so that is left for a file that stays.
bool isBeingReplaced(const QByteArray &real, int waited)
{
    const QByteArray whole = Paths::beside(real, Paths::whole);
    if (!isTaken(whole))
        return false;
    if (waited < 4 * Disk::retryAfter)
        return true;
    Disk left;
    if (const int error = tried([&] { left = Disk::open(whole, O_RDWR, Lock::Replacing, 0); }))
        return error == Err::Locked || error == Err::NoFile;
    if (Disk::isThere(real))
        return ::unlink(whole.constData()) == 0;
    (void)!::rename(whole.constData(), real.constData()); // fails while anybody still has the old file open
    return true;
}

// A mount answers what an open file is called, not what has the name by now, unless that is opened in another way. Nor
// does it always notice that it is another file: once it has seen two spellings of one folder, it numbers names. So a
// file that was written to meanwhile counts as another one, too, and is opened again.
bool isStillAt(const QByteArray &real, const Disk &disk)
{
    struct stat now;
    const int again = ::open(real.constData(), O_RDONLY | O_DSYNC | O_CLOEXEC | O_NONBLOCK);
    const bool isSame = again >= 0 && ::fstat(again, &now) == 0 && disk.is(now) && !disk.wasWrittenSince(now);
    ::close(again);
    return isSame;
}

// While one program at this station has a server's old file open, the mount shows it to the others too. So those that
// wait for the new one stay away for longer than they look.
void stayAway(const QElapsedTimer &look)
{
    const int looked = int(std::min<qint64>(look.elapsed(), 100));
    ::usleep(useconds_t(Disk::retryAfter + QRandomGenerator::global()->bounded(4 * looked + 1)) * 1000);
}

int move(const QByteArray &from, const QByteArray &to, Disk *inTheWay)
{
    const QDeadlineTimer patience(patienceToReplace);
    for (;; ::usleep(Disk::retryAfter * 1000)) {
        int error = 0;
        {
            const Turn turn(LOCK_EX);
            if (inTheWay)
                inTheWay->close();
            if (::rename(from.constData(), to.constData()) != 0)
                error = errno;
        }
        // Another kind of program may have the old file open just now.
        const bool passes = error == EACCES || error == ENOENT || error == ESTALE || error == EBUSY || error == ETXTBSY;
        if (!passes || patience.hasExpired() || ::access(from.constData(), F_OK) != 0)
            return error;
    }
}

}

Disk FileServer::open(const QByteArray &real, int flags, Lock lock, int patience) const
{
    const QDeadlineTimer names(patienceForNames);
    QElapsedTimer look;
    for (int waited = 0;; waited += Disk::retryAfter, stayAway(look)) {
        look.start();
        const Turn turn(LOCK_SH);
        // The name may just be passing to another file, and must not be given to an empty one.
        const auto isPassing = [&] { return lock != Lock::Replacing && isBeingReplaced(real, waited); };
        bool passes = flags & O_CREAT && isPassing();
        Disk disk;
        if (const int error = passes ? ENOENT : disk.begin(real, flags)) {
            passes = passes || (error == ENOENT && isPassing());
            if (!names.hasExpired() && (passes || error == EINVAL || error == ESTALE))
                continue;
            if (passes)
                fail(Err::Locked);
            Paths::failed(error);
        }
        if (lock == Lock::None)
            return disk.copy(); // so that the file can be replaced
        if (disk.take(lock, 0) && (lock == Lock::Replacing || !isBeingReplaced(real, waited))) {
            if (isStillAt(real, disk))
                return disk;
            waited = 0; // It was replaced while we waited.
        }
        else if (waited >= patience) {
            fail(Err::Locked);
        }
    }
}

int FileServer::announce(QByteArray &fresh, const QByteArray &target) const
{
    const QByteArray whole = Paths::beside(target, Paths::whole);
    const int error = move(fresh, whole, nullptr);
    if (!error)
        fresh = whole;
    return error;
}

int FileServer::replace(const QByteArray &fresh, const QByteArray &target, Disk &old) const
{
    return move(fresh, target, &old);
}

void FileServer::settle(const QByteArray &real)
{
    const QDeadlineTimer names(patienceForNames);
    for (int waited = 0; !names.hasExpired(); waited += Disk::retryAfter, ::usleep(Disk::retryAfter * 1000)) {
        const Turn turn(LOCK_SH);
        if (!isBeingReplaced(real, waited))
            return;
    }
}
