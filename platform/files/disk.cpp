#include "disk.h"

#include "platform/core/errors.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <memory>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <set>
#include <sys/mman.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>

namespace {

constexpr off_t lockStart = 0x7FFF0000, lockLength = 0x8000; // The locked bytes lie behind all data.
constexpr int retryAfter = 5;                                // ms
constexpr int patienceToReplace = 5000;
constexpr int block = 1 << 20;

std::set<int> readers; // descriptors that hold no lock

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

QByteArray besideOf(const QByteArray &real)
{
    const qsizetype slash = real.lastIndexOf('/') + 1;
    return real.left(slash) + ".~" + real.mid(slash);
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

// Whoever replaces a file lets go of the old one right before, but not of the new one beside it.
bool isBeingReplaced(const QByteArray &real)
{
    const int beside = ::open(besideOf(real).constData(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (beside < 0)
        return false;
    struct flock writer = range(F_WRLCK, lockStart, lockLength);
    const bool written = ::fcntl(beside, F_OFD_GETLK, &writer) == 0 && writer.l_type != F_UNLCK;
    ::close(beside);
    return written;
}

// Asks the server, since what a mount remembers of a name may be a second old.
bool isStillAt(const QByteArray &real, const struct stat &opened)
{
    struct statx now;
    return ::statx(AT_FDCWD, real.constData(), AT_STATX_FORCE_SYNC, STATX_INO, &now) == 0 &&
           now.stx_ino == opened.st_ino && makedev(now.stx_dev_major, now.stx_dev_minor) == opened.st_dev;
}

// Whoever in this program reads the old file goes on in a copy.
void letReadersGo(const struct stat &old)
{
    for (const int reader : readers) {
        if (!same(status(reader), old))
            continue;
        const int copy = ::memfd_create("old", MFD_CLOEXEC);
        const auto done = qScopeGuard([&] { ::close(copy); });
        off_t from = 0;
        ssize_t sent = 0;
        do
            sent = ::sendfile(copy, reader, &from, size_t(block));
        while (sent > 0);
        if (sent < 0 || ::dup3(copy, reader, O_CLOEXEC) < 0)
            Paths::failed(errno);
    }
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
        if (errno != EAGAIN && errno != EACCES)
            return true; // a disk that knows no locks
        if (waited >= patience)
            return false;
        ::usleep(retryAfter * 1000);
    }
}

}

Disk Disk::open(const QByteArray &real, int flags, Lock lock, int patience)
{
    for (int waited = 0;; waited += retryAfter) {
        Disk disk;
        disk.fd = ::open(real.constData(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
        if (disk.fd < 0)
            Paths::failed(errno);
        const struct stat opened = status(disk.fd);
        if (!S_ISREG(opened.st_mode) || ((flags & O_ACCMODE) != O_RDONLY && !(opened.st_mode & 0222)))
            fail(Err::NoAccess);
        if (lock == Lock::None) {
            readers.insert(disk.fd);
            return disk;
        }
        if (!take(disk.fd, lock, patience))
            fail(Err::Locked);
        if (lock == Lock::Replacing || !isBeingReplaced(real)) {
            if (isStillAt(real, opened))
                return disk;
            waited = 0; // It was replaced while we waited.
        }
        else if (waited >= patience) {
            fail(Err::Locked);
        }
        disk.close();
        ::usleep(retryAfter * 1000);
    }
}

void Disk::close()
{
    if (fd < 0)
        return;
    struct flock all = range(F_UNLCK, 0, 0);
    if (readers.erase(fd) == 0)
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
        if (got == 0)
            break;
        done += std::max<ssize_t>(got, 0);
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

Replacement::Replacement(const QString &path, Disk *held) : target(Paths::real(path)), callers(held)
{
    if (const std::unique_ptr<char, void (*)(void *)> linked(::realpath(target.constData(), nullptr), ::free); linked)
        target = linked.get();
    beside = besideOf(target);
    if (!callers && ::access(target.constData(), F_OK) == 0)
        old = Disk::open(target, O_RDWR, Lock::Alone);
    fresh = openBeside();
    auto drop = qScopeGuard([this] { ::unlink(beside.constData()); });
    if (::ftruncate(fresh.number(), 0) != 0)
        Paths::failed(errno);
    if (callers || old) {
        const struct stat before = status(callers ? callers->number() : old.number());
        (void)!::fchown(fresh.number(), uid_t(-1), before.st_gid);
        (void)!::fchmod(fresh.number(), before.st_mode & 07777);
    }
    drop.dismiss();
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
    return old && same(status(old.number()), status(other.number()));
}

void Replacement::likeSource(const Disk &source)
{
    const struct stat from = status(source.number());
    const timespec times[] = {from.st_atim, from.st_mtim};
    (void)!::futimens(fresh.number(), times);
    if (!old)
        (void)!::fchmod(fresh.number(),
                        (status(fresh.number()).st_mode & (from.st_mode | 0200) & 0777) | (from.st_mode & 0100));
}

void Replacement::commit()
{
    if (!callers && !old && ::access(target.constData(), F_OK) == 0) // somebody else has made it meanwhile
        old = Disk::open(target, O_RDWR, Lock::Replacing);
    if (::fsync(fresh.number()) != 0)
        Paths::failed(errno);
    // A file server does not replace a file that is open at this station; the mount then removes it.
    Disk &held = callers ? *callers : old;
    if (held)
        letReadersGo(status(held.number()));
    held.close();
    takePlace();
    if (callers)
        std::swap(*callers, fresh);
    fresh.close();
    Paths::noteChange(target);
    const int folder = ::open(target.left(target.lastIndexOf('/') + 1).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
}

// Another program at this station may have the old file open just now.
void Replacement::takePlace()
{
    for (int waited = 0; ::rename(beside.constData(), target.constData()) != 0; waited += retryAfter) {
        const int error = errno;
        if (waited < patienceToReplace && ::access(beside.constData(), F_OK) == 0 &&
            (error == EACCES || error == ENOENT || error == EBUSY || error == ETXTBSY)) {
            ::usleep(retryAfter * 1000);
            continue;
        }
        isLast = ::access(target.constData(), F_OK) != 0;
        if (callers && !isLast)
            *callers = Disk::open(target, O_RDWR, Lock::Replacing);
        Paths::failed(error);
    }
}
