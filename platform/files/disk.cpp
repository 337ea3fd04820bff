#include "disk.h"

#include "volume.h"
#include "platform/core/errors.h"

#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr off_t lockStart = 0x7FFF0000, lockLength = 0x8000; // The locked bytes lie behind all data.
constexpr int block = 1 << 20;

struct stat status(int fd)
{
    struct stat result;
    if (::fstat(fd, &result) != 0)
        Paths::failed(errno);
    return result;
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

}

Disk Disk::open(const QByteArray &real, int flags, Lock lock, int patience)
{
    return Volume::of(real).open(real, flags, lock, patience);
}

bool Disk::isThere(const QByteArray &real)
{
    const int file = ::open(real.constData(), O_RDONLY | O_DSYNC | O_CLOEXEC | O_NONBLOCK);
    ::close(file);
    return file >= 0;
}

int Disk::begin(const QByteArray &real, int flags)
{
    fd = ::open(real.constData(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
    if (fd < 0)
        return errno;
    opened = status(fd);
    if (!S_ISREG(opened.st_mode) || ((flags & O_ACCMODE) != O_RDONLY && !(opened.st_mode & 0222)))
        fail(Err::NoAccess);
    return 0;
}

bool Disk::wasWrittenSince(const struct stat &file) const
{
    return file.st_size != opened.st_size || file.st_mtim.tv_sec != opened.st_mtim.tv_sec ||
           file.st_mtim.tv_nsec != opened.st_mtim.tv_nsec;
}

// Locks belong to the open file, not to the process: two handles of one program exclude each other too.
bool Disk::take(Lock lock, int patience)
{
    for (int waited = 0;; waited += retryAfter) {
        struct flock bytes = range(lock == Lock::Shared ? F_RDLCK : F_WRLCK, lockStart, lockLength);
        if (lock == Lock::One) {
            bytes.l_start += off_t(QRandomGenerator::global()->bounded(int(lockLength)));
            bytes.l_len = 1;
        }
        isLocked = ::fcntl(fd, F_OFD_SETLK, &bytes) == 0 || errno == ENOLCK || errno == EOPNOTSUPP || errno == EINVAL ||
                   errno == ENOSYS; // a disk that knows no locks
        if (isLocked || waited >= patience)
            return isLocked;
        ::usleep(retryAfter * 1000);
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
    beside = Paths::beside(target, Paths::unfinished);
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
    return old && old.is(other.asOpened());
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
    const Volume &volume = Volume::of(target);
    if (const int error = volume.announce(beside, target))
        Paths::failed(error);
    if (!callers && !old)
        holdOld(Lock::Replacing); // Somebody else may have made it meanwhile.
    Disk &held = callers ? *callers : old;
    if (const int error = volume.replace(beside, target, held)) {
        isLast = !Disk::isThere(target);
        if (callers && !held && !isLast)
            held = Disk::open(target, O_RDWR, Lock::Replacing);
        Paths::failed(error);
    }
    old.close();
    if (callers)
        std::swap(*callers, fresh);
    fresh.close();
    Paths::noteChange(target);
}
