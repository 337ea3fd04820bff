#include "file.h"

#include "disk.h"
#include "platform/values/sjis.h"

#include <cmath>
#include <fcntl.h>
#include <filesystem>
#include <optional>
#include <QScopedValueRollback>
#include <QScopeGuard>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr qsizetype block = 1 << 16;

QByteArray all(const Disk &disk)
{
    return disk.get(0, disk.size());
}

// Each call may have to wait for a server, so a file is opened where it should be before it is looked for.
Disk openExpected(const QString &path, int flags, Lock lock)
try {
    const QByteArray expected = Paths::expected(path);
    return expected.isEmpty() ? Disk() : Disk::open(expected, flags & ~O_CREAT, lock);
}
catch (const Error &error) {
    if (error.number != Err::NoFile)
        throw;
    return {};
}

Disk openDisk(const QString &path, int flags, Lock lock = Lock::None)
{
    if (Disk disk = openExpected(path, flags, lock))
        return disk;
    const Paths::Place place = Paths::place(path);
    if (place.missing > (flags & O_CREAT ? Paths::Place::Name : Paths::Place::Nothing))
        Paths::failed(ENOENT, place.missing);
    Disk disk = Disk::open(place.real, flags, lock);
    if (place.missing == Paths::Place::Name)
        Paths::noteChange(place.real);
    return disk;
}

struct stat status(const QString &path)
{
    struct stat result;
    if (const QByteArray expected = Paths::expected(path);
        !expected.isEmpty() && ::stat(expected.constData(), &result) == 0)
        return result;
    const Paths::Place place = Paths::place(path);
    if (::stat(place.real.constData(), &result) != 0)
        Paths::failed(errno, place.missing);
    return result;
}

void setMode(const QString &path, mode_t mode)
{
    if (::chmod(Paths::real(path).constData(), mode & 07777) != 0)
        Paths::failed(errno);
}

void copyFile(const QString &from, const QString &to)
{
    const Disk source = openDisk(from, O_RDONLY);
    Replacement fresh(to);
    if (fresh.replaces(source))
        fail(Err::Locked);
    for (qint64 offset = 0, copied = 16 * block; copied == 16 * block; offset += copied) {
        const QByteArray part = source.get(offset, 16 * block);
        fresh.disk().put(offset, part);
        copied = part.size();
    }
    fresh.likeSource(source);
    fresh.commit();
}

void removeFile(const QString &path)
{
    const Disk held = openDisk(path, O_RDWR, Lock::Alone);
    const QByteArray real = Paths::real(path);
    if (::unlink(real.constData()) != 0)
        Paths::failed(errno);
    Paths::noteChange(real);
}

void moveFile(const QString &from, const QString &to)
{
    const Paths::Place source = Paths::place(from), taken = Paths::place(to);
    const struct stat before = status(from);
    if (taken.missing > Paths::Place::Name)
        Paths::failed(ENOENT, taken.missing);
    if (taken.missing == Paths::Place::Nothing && taken.real != source.real)
        fail(Err::FileExists);
    Disk held;
    if (S_ISREG(before.st_mode) && before.st_mode & 0222)
        held = Disk::open(source.real, O_RDWR, Lock::Alone);

    // The new name keeps its spelling, even where it differs from the old one in nothing else.
    const QString name = Paths::full(to);
    const QByteArray target =
        taken.real.left(taken.real.lastIndexOf('/') + 1) + name.mid(name.lastIndexOf(u'\\') + 1).toUtf8();
    const auto note = qScopeGuard([&] {
        Paths::noteChange(source.real);
        Paths::noteChange(target);
    });
    if (target == source.real ||
        ::renameat2(AT_FDCWD, source.real.constData(), AT_FDCWD, target.constData(), RENAME_NOREPLACE) == 0)
        return;
    if (errno == EXDEV && S_ISREG(before.st_mode)) {
        held.close();
        copyFile(from, to);
        return removeFile(from);
    }
    if (errno != EINVAL || ::access(target.constData(), F_OK) == 0 ||
        ::rename(source.real.constData(), target.constData()) != 0)
        Paths::failed(errno); // EINVAL: a disk without the safe call
}

// Whoever has ignored that a file could not be opened is not asked about it again. The first call that needs the
// file leaves the procedure, which so answers that it failed. A rule that passes over errors still does so.
template<class F> auto onFile(const auto &open, At at, F work)
{
    if (!open || !open->ignored)
        return resumable(at, work);
    const QScopedValueRollback<decltype(reportError)> unasked(reportError, nullptr);
    return resumable(at, work);
}

}

struct File::Open {
    QString path;
    Disk disk;
    std::unique_ptr<Replacement> replacement;
    std::optional<QByteArray> text; // A file for input is read whole.
    char lineEnd = '\r';
    QByteArray pending;      // printed, not yet on disk
    bool alone = false;      // no other writer has it
    bool readsAhead = false; // since each read may wait for a server
    QByteArray ahead;
    qint64 aheadStart = 0, aheadEnd = 0; // The file may end before.
    qint64 next = 1;
    bool ignored = false; // It could not be opened, and the procedure went on.

    template<class F> static File attempt(At at, F opening)
    {
        const File file = resumable(at, opening);
        return file ? file : File(Open{.ignored = true});
    }

    const Disk &written() const { return replacement ? replacement->disk() : disk; }
    qint64 size() const { return text ? text->size() : written().size() + pending.size(); }

    QByteArray read(qint64 offset, qint64 count)
    {
        if (!readsAhead)
            return written().get(offset, count);
        if (offset < aheadStart || offset + count > aheadEnd) {
            ahead = written().get(offset, std::max<qint64>(count, block));
            aheadStart = offset;
            aheadEnd = offset + std::max<qint64>(count, block);
        }
        return ahead.mid(offset - aheadStart, count);
    }

    QByteArray get(qint64 position, qint64 count)
    {
        if (position < 1 || count < 0)
            fail(Err::BadRecord);
        flush();
        QByteArray bytes = text ? text->mid(position - 1, count) : read(position - 1, count);
        bytes.resize(count, '\0');
        next = position + count;
        return bytes;
    }

    void put(qint64 position, QByteArrayView bytes)
    {
        if (position < 1)
            fail(Err::BadRecord);
        if (text)
            fail(Err::WrongFileMode);
        flush();
        written().put(position - 1, bytes);
        if (position > aheadStart && position - 1 + bytes.size() <= aheadStart + ahead.size())
            ahead.replace(position - 1 - aheadStart, bytes.size(), bytes);
        else
            aheadEnd = 0;
        next = position + bytes.size();
    }

    void flush()
    {
        if (pending.isEmpty())
            return;
        written().put(written().size(), pending);
        pending.clear();
    }

    void print(const QString &line)
    {
        if (text)
            fail(Err::WrongFileMode);
        pending += Sjis::encode(line) + "\r\n";
        if (pending.size() > block)
            flush();
        next = size() + 1;
    }

    // The bytes up to the next of the given ends; the cursor stands on that end.
    QByteArray upTo(QByteArrayView ends)
    {
        const qsizetype start = next - 1;
        while (next <= text->size() && !ends.contains(text->at(next - 1)))
            ++next;
        return text->mid(start, next - 1 - start);
    }

    void needText() const
    {
        if (!text)
            fail(Err::WrongFileMode);
        if (next > text->size())
            fail(Err::PastEnd);
    }

    char here() const { return next <= text->size() ? text->at(next - 1) : '\0'; }

    void skipBlanks()
    {
        while (here() == ' ')
            ++next;
    }

    void skipEnd() // a comma, or a line end with both its bytes
    {
        if (here() == ',' || here() == '\n')
            ++next;
        else if (here() == '\r' && (++next, here() == '\n'))
            ++next;
    }

    QByteArray line()
    {
        needText();
        const QByteArray result = upTo(QByteArrayView(&lineEnd, 1));
        skipEnd();
        return result;
    }

    enum Field { AsText, AsNumber }; // A number also ends at a blank.
    QByteArray field(Field kind)
    {
        const bool number = kind == AsNumber;
        needText();
        skipBlanks();
        QByteArray result;
        if (here() == '"') {
            ++next;
            result = upTo("\"");
            upTo(",\r\n");
        }
        else {
            result = upTo(number ? ", \r\n" : ",\r\n");
        }
        if (number)
            skipBlanks();
        skipEnd();
        return result;
    }
};

File::File(Open file) : open(std::make_shared<Open>(std::move(file))) {}

File::Open &File::opened() const
{
    if (!*this)
        fail(Err::BadFile);
    return *open;
}

File File::binary(const QString &path, Use use, At at)
{
    struct Way {
        int flags;
        Lock lock;
    };
    // clang-format off
    static constexpr Way ways[] = {
        {O_RDONLY,         Lock::None},
        {O_RDONLY,         Lock::Shared},
        {O_RDWR | O_CREAT, Lock::One},
        {O_RDWR | O_CREAT, Lock::Alone},
        {O_RDWR,           Lock::Alone},
    };
    // clang-format on
    return Open::attempt(at, [&] {
        const Way way = ways[use];
        return File(Open{.path = path,
                         .disk = openDisk(path, way.flags, way.lock),
                         .alone = way.lock == Lock::Alone,
                         .readsAhead = way.lock != Lock::One});
    });
}

File File::input(const QString &path, At at)
{
    return Open::attempt(at, [&] {
        QByteArray text = all(openDisk(path, O_RDONLY));
        if (text.endsWith('\x1A')) // how old programs ended a text
            text.chop(1);
        const char lineEnd = text.contains('\r') ? '\r' : '\n';
        return File(Open{.path = path, .text = std::move(text), .lineEnd = lineEnd});
    });
}

File File::output(const QString &path, At at)
{
    return Open::attempt(at,
                         [&] { return File(Open{.path = path, .replacement = std::make_unique<Replacement>(path)}); });
}

File::operator bool() const
{
    return open && (open->disk || open->replacement || open->text);
}

void File::close(At at)
{
    if (!*this)
        return;
    resumable(at, [&] {
        open->flush();
        if (open->replacement)
            open->replacement->commit();
    });
    *open = {.path = open->path};
}

QString File::path() const
{
    return open ? open->path : QString();
}

qint64 File::size(At at) const
{
    return onFile(open, at, [&] { return opened().size(); });
}

qint64 File::position() const
{
    return *this ? open->next : 0;
}

void File::seek(qint64 position, At at)
{
    onFile(open, at, [&] { opened().next = position < 1 ? (fail(Err::BadRecord), 0) : position; });
}

QByteArray File::get(qint64 position, int length, At at)
{
    return onFile(open, at, [&] { return opened().get(position, length); });
}

void File::put(qint64 position, QByteArrayView bytes, At at)
{
    onFile(open, at, [&] { opened().put(position, bytes); });
}

void File::renew(QByteArrayView bytes, At at)
{
    onFile(open, at, [&] {
        Open &file = opened();
        if (!file.alone)
            fail(Err::WrongFileMode);
        file.aheadEnd = 0;
        Replacement fresh(file.path, file.disk);
        fresh.disk().put(0, bytes);
        fresh.commit();
    });
}

bool File::atEnd() const
{
    return !*this || open->next > open->size();
}

QString File::line(At at)
{
    return Sjis::decode(rawLine(at));
}

QByteArray File::rawField(At at)
{
    return onFile(open, at, [&] { return opened().field(Open::AsText); });
}
QByteArray File::rawLine(At at)
{
    return onFile(open, at, [&] { return opened().line(); });
}

QString File::textField()
{
    return onFile(open, At(0), [&] { return Sjis::decode(opened().field(Open::AsText)); });
}

double File::numberField()
{
    return onFile(open, At(0), [&] { return leadingNumber(Sjis::decode(opened().field(Open::AsNumber))); });
}

qint64 File::wholeField(qint64 least, qint64 most)
{
    return onFile(open, At(0), [&] {
        const double number = std::nearbyint(leadingNumber(Sjis::decode(opened().field(Open::AsNumber))));
        if (number < double(least) || number > double(most))
            fail(Err::Overflow);
        return qint64(number);
    });
}

void File::addItem(QString &line, const Value &item)
{
    if (item.isText() || item.isEmpty() || item.isDate())
        line += item.text();
    else
        line += (item.number() < 0 ? "" : " ") + item.text() + ' ';
}

void File::addItem(QString &line, Zone)
{
    const qsizetype used = Sjis::length(line);
    line += QString(14 - used % 14, u' ');
}

void File::printLine(const QString &text, At at)
{
    onFile(open, at, [&] { opened().print(text); });
}

bool File::exists(const QString &path)
try {
    return S_ISREG(status(path).st_mode);
}
catch (const Error &) {
    return false;
}

qint64 File::size(const QString &path, At at)
{
    return resumable(at, [&] { return qint64(status(path).st_size); });
}

QDateTime File::date(const QString &path, At at)
{
    return resumable(at, [&] {
        const timespec changed = status(path).st_mtim;
        return QDateTime::fromMSecsSinceEpoch(changed.tv_sec * 1000 + changed.tv_nsec / 1'000'000);
    });
}

QByteArray File::content(const QString &path, At at)
{
    return resumable(at, [&] { return all(openDisk(path, O_RDONLY)); });
}

void File::replace(const QString &path, QByteArrayView bytes, At at)
{
    resumable(at, [&] {
        Replacement fresh(path);
        fresh.disk().put(0, bytes);
        fresh.commit();
    });
}

void File::remove(const QString &path, At at)
{
    resumable(at, [&] { removeFile(path); });
}

void File::copy(const QString &from, const QString &to, At at)
{
    resumable(at, [&] { copyFile(from, to); });
}

void File::rename(const QString &from, const QString &to, At at)
{
    resumable(at, [&] { moveFile(from, to); });
}

void File::setPrivate(const QString &path, At at)
{
    resumable(at, [&] { setMode(path, status(path).st_mode & 0770); });
}

bool File::othersCanWrite(const QString &path, At at)
{
    const auto isForeign = [](const struct stat &entry) { return entry.st_uid != 0 && entry.st_uid != ::geteuid(); };
    return resumable(at, [&] {
        const struct stat own = status(path);
        if (own.st_mode & 0022 || isForeign(own))
            return true;
        // Whoever can write to a folder above puts another one in its place, unless it lets each replace only his own.
        std::filesystem::path folder = std::filesystem::canonical(Paths::real(path).toStdString());
        while (folder.has_relative_path()) {
            folder = folder.parent_path();
            struct stat above;
            if (::stat(folder.c_str(), &above) != 0)
                Paths::failed(errno);
            if (isForeign(above) || (above.st_mode & 0022 && !(above.st_mode & S_ISVTX)))
                return true;
        }
        return false;
    });
}

bool File::readOnly(const QString &path, At at)
{
    return resumable(at, [&] { return (status(path).st_mode & 0222) == 0; });
}

void File::setReadOnly(const QString &path, bool on, At at)
{
    resumable(at, [&] {
        const mode_t mode = status(path).st_mode, group = (mode & 040) >> 1;
        setMode(path, on ? mode & ~0222U : mode & 0222 ? mode : mode | 0200 | group);
    });
}

void File::appendLine(const QString &path, const QString &text, At at)
{
    resumable(at, [&] {
        const Disk log = Disk::open(Paths::real(path), O_RDWR | O_CREAT, Lock::Alone, 2000);
        const qint64 size = log.size();
        const bool broken = size > 0 && log.get(size - 1, 1) != "\n";
        auto takeBack = qScopeGuard([&] { (void)!::ftruncate(log.number(), size); });
        log.put(size, (broken ? "\r\n" : "") + Sjis::encode(text) + "\r\n");
        takeBack.dismiss();
    });
}
