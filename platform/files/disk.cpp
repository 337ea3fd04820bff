#include "disk.h"

#include "platform/core/errors.h"

#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <linux/magic.h>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <set>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <unistd.h>

namespace {

constexpr off_t lockStart = 0x7FFF0000, lockLength = 0x8000; // The locked bytes lie behind all data.
constexpr int retryAfter = 5;                                // ms
constexpr int patienceToReplace = 5000;
constexpr int patienceForNames = 2000; // A mount knows for a second what had a name before.
constexpr int block = 1 << 20;

struct stat status(int fd)
{
    struct stat result;
    if (::fstat(fd, &result) != 0)
        Paths::failed(errno);
    return result;
}

bool same(const struct stat &a, const struct stat &b)
{
    return a.st_ino == b.st_ino && a.st_dev == b.st_dev;
}

QByteArray besideOf(const QByteArray &real, const char *mark)
{
    const qsizetype slash = real.lastIndexOf('/') + 1;
    return real.left(slash) + mark + real.mid(slash);
}

struct flock range(short type, off_t start, off_t length)
{
    struct flock result = {};
    result.l_type = type;
    result.l_whence = SEEK_SET;
    result.l_start = start;
    result.l_len = length;
    return result;
}

// With all links followed; nothing where the system does not know it any more.
QByteArray nameOf(const Disk &open)
{
    char name[PATH_MAX];
    const QByteArray link = "/proc/self/fd/" + QByteArray::number(open.number());
    const ssize_t length = ::readlink(link.constData(), name, sizeof name);
    const QByteArray found(name, std::max<ssize_t>(length, 0));
    return found.endsWith(" (deleted)") ? QByteArray() : found;
}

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

// A file that is gone for everybody but those who have it open keeps its name in the mount's memory, too.
bool isThere(const QByteArray &real)
{
    const int file = ::open(real.constData(), O_RDONLY | O_DSYNC | O_CLOEXEC | O_NONBLOCK); // asks the server
    ::close(file);
    return file >= 0;
}

// Between the old file and the new one, the new one beside them is whole and locked. A killed program leaves it there,
// perhaps as the only one, and then whoever looks for the file puts it in its place. Looking at the lock would be in a
// living writer's way, so that is left for a file that stays.
bool isBeingReplaced(const QByteArray &real, int waited)
{
    const QByteArray whole = besideOf(real, Paths::whole);
    if (!isTaken(whole))
        return false;
    if (waited < 4 * retryAfter)
        return true;
    Disk left;
    if (const int error = tried([&] { left = Disk::open(whole, O_RDWR, Lock::Replacing, 0); }))
        return error == Err::Locked || error == Err::NoFile;
    if (isThere(real))
        return ::unlink(whole.constData()) == 0;
    (void)!::rename(whole.constData(), real.constData()); // fails while anybody still has the old file open
    return true;
}

// A mount answers what an open file is called, not what has the name by now, unless that is opened in another way.
bool isStillAt(const QByteArray &real, const struct stat &opened, bool onServer)
{
    struct stat now;
    if (!onServer)
        return ::stat(real.constData(), &now) == 0 && same(now, opened);
    const int again = ::open(real.constData(), O_RDONLY | O_DSYNC | O_CLOEXEC | O_NONBLOCK);
    const bool isSame = again >= 0 && ::fstat(again, &now) == 0 && same(now, opened);
    ::close(again);
    return isSame;
}

// While one program at this station has a server's old file open, the mount shows it to the others too. So those that
// wait for the new one stay away for longer than they look.
void stayAway(const QElapsedTimer &look, bool onServer)
{
    const int looked = onServer ? int(std::min<qint64>(look.elapsed(), 100)) : 0;
    ::usleep(useconds_t(retryAfter + QRandomGenerator::global()->bounded(4 * looked + 1)) * 1000);
}

// Locks belong to the open file, not to the process: two handles of one program exclude each other too.
bool take(int fd, Lock lock, int patience)
{
    for (int waited = 0;; waited += retryAfter) {
        struct flock bytes = range(lock == Lock::Shared ? F_RDLCK : F_WRLCK, lockStart, lockLength);
        if (lock == Lock::One) {
            bytes.l_start += off_t(QRandomGenerator::global()->bounded(int(lockLength)));
            bytes.l_len = 1;
        }
        if (::fcntl(fd, F_OFD_SETLK, &bytes) == 0)
            return true;
        if (errno == ENOLCK || errno == EOPNOTSUPP || errno == EINVAL || errno == ENOSYS)
            return true; // a disk that knows no locks
        if (waited >= patience)
            return false;
        ::usleep(retryAfter * 1000);
    }
}

}

Disk Disk::open(const QByteArray &real, int flags, Lock lock, int patience)
{
    const bool onServer = isOnServer(real);
    const QDeadlineTimer names(patienceForNames);
    QElapsedTimer look;
    for (int waited = 0;; waited += retryAfter, stayAway(look, onServer)) {
        look.start();
        const auto turn = onServer ? std::make_unique<Turn>(LOCK_SH) : nullptr;
        // On a server the name may just be passing to another file, and must not be given to an empty one.
        const auto isPassing = [&] { return onServer && lock != Lock::Replacing && isBeingReplaced(real, waited); };
        bool passes = flags & O_CREAT && isPassing();
        Disk disk;
        disk.fd = passes ? -1 : ::open(real.constData(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
        if (disk.fd < 0) {
            const int error = errno;
            passes = passes || (error == ENOENT && isPassing());
            if (!names.hasExpired() && (passes || (onServer && (error == EINVAL || error == ESTALE))))
                continue;
            if (passes)
                fail(Err::Locked);
            Paths::failed(error);
        }
        disk.opened = status(disk.fd);
        if (!S_ISREG(disk.opened.st_mode) || ((flags & O_ACCMODE) != O_RDONLY && !(disk.opened.st_mode & 0222)))
            fail(Err::NoAccess);
        if (lock == Lock::None)
            return onServer ? disk.copy() : std::move(disk);
        disk.isLocked = take(disk.fd, lock, onServer ? 0 : patience);
        if (disk.isLocked && (!onServer || lock == Lock::Replacing || !isBeingReplaced(real, waited))) {
            if (isStillAt(real, disk.opened, onServer))
                return disk;
            waited = 0; // It was replaced while we waited.
        }
        else if (!onServer || waited >= patience) {
            fail(Err::Locked);
        }
    }
}

Disk Disk::copy() const
{
    Disk result;
    result.fd = ::memfd_create("read", MFD_CLOEXEC);
    result.opened = opened;
    for (qint64 offset = 0, copied = block; copied == block; offset += copied) {
        const QByteArray part = get(offset, block);
        result.put(offset, part);
        copied = part.size();
    }
    return result;
}

void Disk::settle(const QByteArray &real)
{
    const QDeadlineTimer names(patienceForNames);
    for (int waited = 0; !names.hasExpired(); waited += retryAfter, ::usleep(retryAfter * 1000)) {
        const Turn turn(LOCK_SH);
        if (!isBeingReplaced(real, waited))
            return;
    }
}

void Disk::close()
{
    if (fd < 0)
        return;
    // Programs at one station may share a server's handle, so whoever was refused must not give back another's lock.
    struct flock all = range(F_UNLCK, 0, 0);
    if (std::exchange(isLocked, false))
        ::fcntl(fd, F_OFD_SETLK, &all);
    ::close(std::exchange(fd, -1));
}

qint64 Disk::size() const
{
    return status(fd).st_size;
}

QByteArray Disk::get(qint64 offset, qint64 length) const
{
    QByteArray bytes(length, Qt::Uninitialized);
    qint64 done = 0;
    while (done < length) {
        const ssize_t got = ::pread(fd, bytes.data() + done, size_t(length - done), offset + done);
        if (got < 0 && errno != EINTR)
            Paths::failed(errno);
        done += std::max<ssize_t>(got, 0);
        if (got == 0 || (done < length && offset + done >= size()))
            break;
    }
    bytes.truncate(done);
    return bytes;
}

void Disk::put(qint64 offset, QByteArrayView bytes) const
{
    while (!bytes.isEmpty()) {
        const ssize_t written = ::pwrite(fd, bytes.data(), size_t(bytes.size()), offset);
        if (written < 0 && errno != EINTR)
            Paths::failed(errno);
        if (written > 0) {
            bytes = bytes.sliced(written);
            offset += written;
        }
    }
}

Replacement::Replacement(const QString &path) : Replacement(path, nullptr) {}

Replacement::Replacement(const QString &path, Disk &held) : Replacement(path, &held) {}

Replacement::Replacement(const QString &path, Disk *held) : target(held ? nameOf(*held) : QByteArray()), callers(held)
{
    if (target.isEmpty())
        target = Paths::real(path);
    if (!callers && holdOld(Lock::Alone))
        if (const QByteArray linked = nameOf(old); !linked.isEmpty())
            target = linked;
    beside = besideOf(target, Paths::unfinished);
    fresh = openBeside();
    auto drop = qScopeGuard([this] { ::unlink(beside.constData()); });
    const struct stat made = status(fresh.number());
    if (made.st_size > 0 && ::ftruncate(fresh.number(), 0) != 0)
        Paths::failed(errno);
    if (callers || old) {
        const struct stat before = status(callers ? callers->number() : old.number());
        if (before.st_gid != made.st_gid)
            (void)!::fchown(fresh.number(), uid_t(-1), before.st_gid);
        if (before.st_mode != made.st_mode)
            (void)!::fchmod(fresh.number(), before.st_mode & 07777);
    }
    drop.dismiss();
}

bool Replacement::holdOld(Lock lock)
try {
    old = Disk::open(target, O_RDWR, lock);
    return true;
}
catch (const Error &error) {
    if (error.number != Err::NoFile)
        throw;
    return false;
}

Disk Replacement::openBeside() const
try {
    return Disk::open(beside, O_RDWR | O_CREAT, Lock::Replacing);
}
catch (const Error &error) {
    if (error.number != Err::NoAccess || ::access(beside.constData(), F_OK) != 0)
        throw;
    Disk::open(beside, O_RDONLY, Lock::Shared); // refuses while its owner, another user, still writes
    ::unlink(beside.constData());
    return Disk::open(beside, O_RDWR | O_CREAT, Lock::Replacing);
}

Replacement::~Replacement()
{
    if (fresh && !isLast)
        ::unlink(beside.constData()); // It goes before the lock does, so that nobody else has begun in it.
}

bool Replacement::replaces(const Disk &other) const
{
    return old && same(old.asOpened(), other.asOpened());
}

void Replacement::likeSource(const Disk &source)
{
    const struct stat &from = source.asOpened();
    const timespec times[] = {from.st_atim, from.st_mtim};
    (void)!::futimens(fresh.number(), times);
    if (!old)
        (void)!::fchmod(fresh.number(),
                        (status(fresh.number()).st_mode & (from.st_mode | 0200) & 0777) | (from.st_mode & 0100));
}

void Replacement::commit()
{
    if (::fsync(fresh.number()) != 0)
        Paths::failed(errno);
    const bool onServer = isOnServer(target);
    if (onServer) {
        const QByteArray whole = besideOf(target, Paths::whole);
        if (const int error = moveTo(whole, true))
            Paths::failed(error);
        beside = whole;
    }
    if (!callers && !old)
        holdOld(Lock::Replacing); // Somebody else may have made it meanwhile.
    takePlace(onServer);
    old.close();
    if (callers)
        std::swap(*callers, fresh);
    fresh.close();
    Paths::noteChange(target);
    if (onServer)
        return;
    const int folder = ::open(target.left(target.lastIndexOf('/') + 1).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
}

// Answers the system's error, or 0.
int Replacement::moveTo(const QByteArray &name, bool onServer)
{
    const QDeadlineTimer patience(patienceToReplace);
    for (;; ::usleep(retryAfter * 1000)) {
        int error = 0;
        {
            const auto turn = onServer ? std::make_unique<Turn>(LOCK_EX) : nullptr;
            if (onServer && name == target)
                (callers ? *callers : old).close();
            if (::rename(beside.constData(), name.constData()) != 0)
                error = errno;
        }
        // Another kind of program may have the old file open just now.
        const bool passes = error == EACCES || error == ENOENT || error == ESTALE || error == EBUSY || error == ETXTBSY;
        if (!passes || patience.hasExpired() || ::access(beside.constData(), F_OK) != 0)
            return error;
    }
}

void Replacement::takePlace(bool onServer)
{
    const int error = moveTo(target, onServer);
    if (error == 0)
        return;
    isLast = !isThere(target);
    if (callers && !*callers && !isLast)
        *callers = Disk::open(target, O_RDWR, Lock::Replacing);
    Paths::failed(error);
}
