#include "disk.h"

#include "platform/core/errors.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <memory>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr off_t lockStart = 0x7FFF0000, lockLength = 0x8000; // The locked bytes lie behind all data.
constexpr int pause = 5;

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

// Locks belong to the open file, not to the process: two handles of one program exclude each other too.
bool take(int fd, Lock lock, int patience)
{
    for (int waited = 0;; waited += pause) {
        struct flock range = {};
        range.l_type = lock == Lock::Shared ? F_RDLCK : F_WRLCK;
        range.l_whence = SEEK_SET;
        range.l_start =
            lockStart + (lock == Lock::One ? off_t(QRandomGenerator::global()->bounded(int(lockLength))) : 0);
        range.l_len = lock == Lock::One ? 1 : lockLength;
        if (::fcntl(fd, F_OFD_SETLK, &range) == 0)
            return true;
        if (errno != EAGAIN && errno != EACCES)
            return true; // a disk that knows no locks
        if (waited >= patience)
            return false;
        ::usleep(pause * 1000);
    }
}

}

Disk Disk::open(const QByteArray &real, int flags, Lock lock, int patience)
{
    for (;;) {
        Disk disk;
        disk.fd = ::open(real.constData(), flags | O_CLOEXEC | O_NONBLOCK, 0666);
        if (disk.fd < 0)
            Paths::failed(errno);
        const struct stat opened = status(disk.fd);
        if (!S_ISREG(opened.st_mode) || ((flags & O_ACCMODE) != O_RDONLY && !(opened.st_mode & 0222)))
            fail(Err::NoAccess);
        if (lock == Lock::None)
            return disk;
        if (!take(disk.fd, lock, patience))
            fail(Err::Locked);
        struct stat now;
        if (::stat(real.constData(), &now) == 0 && same(now, opened))
            return disk; // Otherwise the file was replaced while we waited.
    }
}

void Disk::close()
{
    if (fd < 0)
        return;
    struct flock all = {};
    all.l_type = F_UNLCK;
    all.l_whence = SEEK_SET;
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
    const qsizetype slash = target.lastIndexOf('/') + 1;
    beside = target.left(slash) + ".~" + target.mid(slash);
    fresh = openBeside();
    auto drop = qScopeGuard([this] { ::unlink(beside.constData()); });
    if (::ftruncate(fresh.number(), 0) != 0)
        Paths::failed(errno);
    if (holdOld()) {
        const struct stat before = status(callers ? callers->number() : old.number());
        (void)!::fchown(fresh.number(), uid_t(-1), before.st_gid);
        (void)!::fchmod(fresh.number(), before.st_mode & 07777);
    }
    drop.dismiss();
}

Disk Replacement::openBeside() const
try {
    return Disk::open(beside, O_RDWR | O_CREAT, Lock::Alone);
}
catch (const Error &error) {
    if (error.number != Err::NoAccess || ::access(beside.constData(), F_OK) != 0)
        throw;
    Disk::open(beside, O_RDONLY, Lock::Shared); // refuses while its owner, another user, still writes
    ::unlink(beside.constData());
    return Disk::open(beside, O_RDWR | O_CREAT, Lock::Alone);
}

Replacement::~Replacement()
{
    if (fresh)
        ::unlink(beside.constData()); // It goes before the lock does, so that nobody else has begun in it.
}

bool Replacement::holdOld()
{
    if (callers)
        return true;
    if (!old && ::access(target.constData(), F_OK) == 0)
        old = Disk::open(target, O_RDWR, Lock::Alone);
    return bool(old);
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
    holdOld(); // somebody else may have made it meanwhile
    if (::fsync(fresh.number()) != 0 || ::rename(beside.constData(), target.constData()) != 0)
        Paths::failed(errno);
    if (callers)
        std::swap(*callers, fresh);
    old.close();
    fresh.close();
    Paths::noteChange(target);
    const int folder = ::open(target.left(target.lastIndexOf('/') + 1).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        ::fsync(folder);
        ::close(folder);
    }
}
