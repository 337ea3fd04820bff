// Private to the platform: open descriptors, the locks between stations, and replacing a file whole.
// Everything here throws an Error and asks nobody.
#pragma once

#include "paths.h"

#include <sys/stat.h>
#include <utility>

// One: writes beside other writers. Alone: shuts out every writer. Replacing: the same, for a Replacement's own files.
enum class Lock { None, Shared, One, Alone, Replacing };

class Disk { // one open descriptor
public:
    static constexpr int retryAfter = 5; // ms

    Disk() = default;
    static Disk open(const QByteArray &real, int flags, Lock, int patience = 100); // ms: other stations write briefly
    static bool isThere(const QByteArray &real); // asks a server, where a mount may answer from memory
    Disk(Disk &&other) noexcept : Disk() { *this = std::move(other); }
    Disk &operator=(Disk &&other) noexcept
    {
        std::swap(fd, other.fd);
        std::swap(isLocked, other.isLocked);
        std::swap(opened, other.opened);
        return *this;
    }
    ~Disk() { close(); }

    explicit operator bool() const { return fd >= 0; }
    int number() const { return fd; }
    const struct stat &asOpened() const { return opened; }
    bool is(const struct stat &file) const { return opened.st_ino == file.st_ino && opened.st_dev == file.st_dev; }
    bool wasWrittenSince(const struct stat &file) const;
    void close(); // gives the lock back, though a child process may still hold a copy
    qint64 size() const;
    QByteArray get(qint64 offset, qint64 length) const; // shorter at the end
    void put(qint64 offset, QByteArrayView) const;

    // The steps of opening, which each kind of Volume takes in its own order.
    int begin(const QByteArray &real, int flags); // the system's error, or 0
    bool take(Lock, int patience);
    Disk copy() const; // in memory

private:
    int fd = -1;
    bool isLocked = false;
    struct stat opened = {};
};

// Written beside the target; takes its place in commit(), or vanishes.
class Replacement {
public:
    explicit Replacement(const QString &path);
    Replacement(const QString &path, Disk &held); // the caller holds the old file, and after commit() the new one
    Replacement(const Replacement &) = delete;
    ~Replacement();

    const Disk &disk() const { return fresh; }
    bool replaces(const Disk &other) const;
    // The file gets the source's date and no more readers than that has; a program stays one.
    void likeSource(const Disk &source);
    void commit();

private:
    Replacement(const QString &path, Disk *held);
    Disk openBeside() const;
    bool holdOld(Lock); // false: there is none

    QByteArray target, beside;
    Disk old, fresh; // holding the old one keeps other writers out meanwhile
    Disk *const callers;
    bool isLast = false; // The old file is gone and the new one could not take its place.
};
