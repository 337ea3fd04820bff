#include "disk.h"
#include "file.h"
#include "inquiry.h"

#include <cerrno>
#include <QRegularExpression>
#include <set>
#include <sys/stat.h>
#include <unistd.h>

namespace {

Paths::Place placeOf(const QString &folder)
{
    return Paths::place(folder, Paths::Kind::Folder);
}

bool isFolder(const QByteArray &real)
{
    struct stat status;
    return ::stat(real.constData(), &status) == 0 && S_ISDIR(status.st_mode);
}

enum class Entry { File, Folder };

QStringList entries(const QString &pattern, Entry kind)
{
    const qsizetype cut =
        std::max(pattern.lastIndexOf(u'\\'), std::max(pattern.lastIndexOf(u'/'), pattern.lastIndexOf(u':'))) + 1;
    const Paths::Place place = placeOf(cut ? pattern.left(cut) : QString("."));
    if (place.missing > Paths::Place::Folder)
        Paths::failed(ENOENT, place.missing);

    QString wanted = pattern.mid(cut).toCaseFolded();
    if (wanted.isEmpty() || wanted == "*.*") // That means every name, also one without a dot.
        wanted = "*";
    const auto wildcards = QRegularExpression::fromWildcard(wanted.replace('[', "[[]")); // It is a letter like others.
    const bool folders = kind == Entry::Folder;
    QStringList found;
    for (const QByteArray &name : Paths::names(place.real))
        if (wildcards.match(QString::fromUtf8(name).toCaseFolded()).hasMatch() &&
            isFolder(place.real + '/' + name) == folders)
            found.append(QString::fromUtf8(name));
    return found;
}

void makeFolder(const QString &path)
{
    const Paths::Place place = placeOf(path);
    if (place.missing > Paths::Place::Name)
        Paths::failed(ENOENT, place.missing);
    if (place.missing == Paths::Place::Nothing)
        fail(Err::NoAccess);
    if (::mkdir(place.real.constData(), 0777) != 0)
        Paths::failed(errno == EEXIST ? EACCES : errno);
}

// It looks afterwards, not before, because another station may be making the same folder.
void makeTree(const QString &full)
{
    if (placeOf(full).missing == Paths::Place::Folder)
        makeTree(full.left(full.lastIndexOf(u'\\')));
    try {
        makeFolder(full);
    }
    catch (const Error &) {
        if (!Folder::exists(full))
            throw;
    }
}

using Visited = std::set<std::pair<dev_t, ino_t>>; // links may lead back up

QString search(const QString &name, const QString &folder, Visited &visited)
{
    const QByteArray real = placeOf(folder).real;
    struct stat status;
    if (::stat(real.constData(), &status) != 0 || !visited.insert({status.st_dev, status.st_ino}).second)
        return {};
    if (File::exists(folder + name))
        return folder + name;
    for (const QString &below : entries(folder + '*', Entry::Folder))
        if (const QString found = search(name, folder + below + '\\', visited); !found.isEmpty())
            return found;
    return {};
}

}

QStringList Folder::list(const QString &pattern, At at)
{
    return resumable(at, [&] { return entries(pattern, Entry::File); });
}

QStringList Folder::folders(const QString &pattern, At at)
{
    return resumable(at, [&] { return entries(pattern, Entry::Folder); });
}

QString Folder::root(const QString &path)
{
    return path.startsWith("\\\\") ? path.section('\\', 0, 3) : path.left(2);
}

QString Folder::find(const QString &file, const QString &from)
try {
    Visited visited;
    const QString start = Paths::full(from);
    return search(file, start.endsWith(u'\\') ? start : start + '\\', visited);
}
catch (const Error &) {
    return {};
}

bool Folder::exists(const QString &path)
try {
    return isFolder(placeOf(path).real);
}
catch (const Error &) {
    return false;
}

bool Folder::same(const QString &a, const QString &b)
try {
    struct stat first;
    struct stat second;
    return ::stat(placeOf(a).real.constData(), &first) == 0 && ::stat(placeOf(b).real.constData(), &second) == 0 &&
           S_ISDIR(first.st_mode) && first.st_dev == second.st_dev && first.st_ino == second.st_ino;
}
catch (const Error &) {
    return false;
}

void Folder::make(const QString &path, At at)
{
    resumable(at, [&] { makeFolder(path); });
}

void Folder::makeAll(const QString &path, At at)
{
    resumable(at, [&] { makeTree(Paths::full(path)); });
}

void Folder::remove(const QString &path, At at)
{
    resumable(at, [&] {
        const Paths::Place place = placeOf(path);
        if (!isFolder(place.real))
            fail(place.missing == Paths::Place::Drive ? Err::NoDrive : Err::NoPath);
        if (::rmdir(place.real.constData()) != 0)
            Paths::failed(errno);
    });
}

void Folder::enter(const QString &path, At at)
{
    resumable(at, [&] {
        const Paths::Place place = placeOf(path);
        if (!isFolder(place.real))
            fail(place.missing == Paths::Place::Drive    ? Err::NoDrive
                 : place.missing == Paths::Place::Target ? Err::NotReady
                                                         : Err::NoPath);
        Paths::enter(path);
    });
}

QString Folder::current(QChar drive, At at)
{
    return resumable(at, [&] {
        const QString folder = Paths::current(drive);
        Paths::real(folder.left(3));
        return folder;
    });
}

void Folder::setDrive(QChar drive, At at)
{
    resumable(at, [&] {
        Paths::real(QString(drive) + ":\\");
        Paths::setDrive(drive);
    });
}

QList<QChar> Folder::drives()
{
    QList<QChar> letters;
    for (const QByteArray &name : Paths::names(Paths::drives()))
        if (name.size() == 1 && !letters.contains(QChar(name[0]).toUpper()))
            letters.append(QChar(name[0]).toUpper());
    return letters;
}

bool Folder::answers(const QString &path, int seconds)
{
    Inquiry inquiry;
    inquiry.ask([&] { return QByteArray(exists(path) || File::exists(path) ? "yes" : ""); });
    return !inquiry.answer(seconds * 1000).value_or("").isEmpty();
}

QString Folder::temporary()
{
    const QString folder = "C:\\TEMP";
    if (!exists(folder))
        tried([&] { make(folder); });
    return folder + '\\';
}

QString Folder::refused(const QString &path)
{
    const QByteArray real = placeOf(path).real;
    return ::access(real.constData(), W_OK) == 0 ? QString() : QString::fromUtf8(real);
}

QString Folder::program()
{
    return "C:\\EST\\";
}
