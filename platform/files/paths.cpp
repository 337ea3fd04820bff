#include "paths.h"

#include "file_server.h"
#include "platform/core/errors.h"
#include "platform/values/sjis.h"

#include <algorithm>
#include <cerrno>
#include <ctime>
#include <dirent.h>
#include <map>
#include <memory>
#include <optional>
#include <QDeadlineTimer>
#include <QDir>
#include <QHash>
#include <QSet>
#include <QStandardPaths>
#include <sys/stat.h>
#include <unistd.h>

namespace {

bool operator==(const timespec &a, const timespec &b)
{
    return a.tv_sec == b.tv_sec && a.tv_nsec == b.tv_nsec;
}

struct Listing {
    timespec changed{};
    bool settled = false;               // read so late that a further change must show in the folder's time
    QHash<QString, QByteArray> spelled; // The key is the folded name.
    QSet<QByteArray> twins;             // differ from one of these in nothing but their letters
    QDeadlineTimer recent;              // Until then it may follow this program's own changes.
    bool followed = false;              // the last change was such a one

    bool isCurrent(const timespec &now) const
    {
        return changed == now && (settled || (followed && !recent.hasExpired()));
    }
};

// Another station's change may hide behind one of ours. So only a folder that takes long to list is followed, and only
// for a moment; a name that is asked for as it is spelled never depends on the listing.
constexpr qsizetype largeFolder = 1000;
constexpr std::chrono::seconds followFor{1};

struct Home {
    QByteArray setting, root;
    QChar drive = u'C';
    std::map<QChar, QString> folders{{u'C', "C:\\EST"}};
    QHash<QByteArray, Listing> listings;
    QHash<QByteArray, QByteArray> found; // the real place of each folder that was found, by how it was written

    explicit Home(const QByteArray &named) : setting(named), root(named)
    {
        if (root.isEmpty())
            root = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation).toUtf8() + "/brisk";
        const QDir home(QString::fromUtf8(root));
        if (home.exists("shares")) // Who moves to a new machine brings drives/c along.
            return;
        home.mkpath("drives/c");
        if (QDir(home.filePath("drives/c")).entryList({"EST"}, QDir::Dirs).isEmpty()) // in any letters
            home.mkdir("drives/c/EST");
        home.mkpath("shares");
        (void)!::symlink("/", (root + "/drives/z").constData());
    }
};

Home &home()
{
    static std::unique_ptr<Home> only;
    const QByteArray setting = qgetenv("BRISK_HOME");
    if (!only || only->setting != setting)
        only = std::make_unique<Home>(setting);
    return *only;
}

bool exists(const QByteArray &real)
{
    return ::access(real.constData(), F_OK) == 0 || (errno != ENOENT && errno != ENOTDIR && errno != ELOOP);
}

bool isLink(const QByteArray &real)
{
    struct stat status;
    return ::lstat(real.constData(), &status) == 0 && S_ISLNK(status.st_mode);
}

// What counts when names are compared. Some systems write the marks of voiced kana as characters of their own.
QString folded(const QString &name)
{
    return name.normalized(QString::NormalizationForm_C).toCaseFolded();
}

// The name as the folder spelled it when it was last listed, or nothing.
QByteArray formerSpelling(const QByteArray &folder, const QByteArray &name)
{
    const auto &listings = home().listings;
    const auto listing = listings.constFind(folder);
    return listing == listings.cend() ? QByteArray() : listing->spelled.value(folded(QString::fromUtf8(name)));
}

// The name as the folder spells it now, or an empty one. Nothing: the folder itself is gone.
std::optional<QByteArray> spelling(const QByteArray &folder, const QByteArray &name)
{
    struct stat now;
    if (::stat(folder.constData(), &now) != 0)
        return {};
    Listing &listing = home().listings[folder];
    if (!listing.isCurrent(now.st_mtim)) {
        listing = {now.st_mtim, ::time(nullptr) > now.st_mtim.tv_sec + 1, {}, {}, QDeadlineTimer(followFor)};
        for (const QByteArray &entry : Paths::names(folder)) {
            const QString key = folded(QString::fromUtf8(entry));
            if (listing.spelled.contains(key))
                listing.twins.insert(entry);
            else
                listing.spelled.insert(key, entry);
        }
    }
    return listing.twins.contains(name) ? name : listing.spelled.value(folded(QString::fromUtf8(name)));
}

// In the folder that holds drives and shares, before letters are compared.
QByteArray asWritten(const QString &full)
{
    QString below = full;
    below.replace(u'\\', u'/');
    if (below.startsWith(u'/'))
        return home().root + "/shares" + below.mid(1).toUtf8();
    below[0] = below[0].toLower();
    below.remove(1, below.size() == 3 ? 2 : 1);
    return home().root + "/drives/" + below.toUtf8();
}

// The drive or share itself, or a server
bool isRoot(const QByteArray &written)
{
    const QByteArray below = written.mid(home().root.size());
    return below.count('/') <= (below.startsWith("/shares") ? 3 : 2);
}

Paths::Place locate(const QByteArray &written, Paths::Kind);

// Each folder has one place, in whatever letters it is asked for.
Paths::Place locateFolder(const QByteArray &written)
{
    if (written.indexOf('/', home().root.size() + 1) < 0) // "drives" or "shares"
        return {written, Paths::Place::Nothing};
    if (const QByteArray known = home().found.value(written); !known.isEmpty())
        return {known, Paths::Place::Nothing};
    const Paths::Place place = locate(written, Paths::Kind::Folder);
    if (place.missing == Paths::Place::Nothing)
        home().found[written] = place.real;
    return place;
}

// As it is written, else as its folder spells it.
Paths::Place locate(const QByteArray &written, Paths::Kind kind)
{
    using Paths::Place;
    const qsizetype slash = written.lastIndexOf('/');
    const QByteArray above = written.left(slash), name = written.mid(slash + 1);
    const Place folder = locateFolder(above);
    const QByteArray own = folder.real + '/' + name;
    if (folder.missing != Place::Nothing)
        return {own, std::max(folder.missing, Place::Folder)};

    // A folder on a server must not even be looked for in other letters than its own.
    const bool asListed = kind == Paths::Kind::Folder && Volume::of(own).answersToAnyLetters();
    if (!asListed && exists(own))
        return {own, Place::Nothing};
    const QByteArray former = asListed ? QByteArray() : formerSpelling(folder.real, name);
    if (!former.isEmpty() && exists(folder.real + '/' + former))
        return {folder.real + '/' + former, Place::Nothing};
    const auto spelled = spelling(folder.real, name);
    if (!spelled && home().found.remove(above))
        return locate(written, kind);
    const QByteArray real = folder.real + '/' + spelled.value_or(QByteArray());
    if (!real.endsWith('/') && exists(real))
        return {real, Place::Nothing};
    if (!real.endsWith('/') && isLink(real)) // Else another station has taken the file away since it was listed.
        return {real, Place::Target};
    if (asListed && exists(own)) // The server lists not all that it has.
        return {own, Place::Nothing};
    return {own, isRoot(written) ? Place::Drive : Place::Name};
}

bool forbidden(QStringView name)
{
    return std::ranges::any_of(name, [](QChar c) { return c < u' ' || QStringView(u"<>:\"|?*").contains(c); });
}

bool isDrive(QStringView path)
{
    return path.size() >= 2 && path[1] == u':' && path[0].toUpper() >= u'A' && path[0].toUpper() <= u'Z';
}

}

QString Paths::current(QChar drive)
{
    const QChar letter = drive.isNull() ? home().drive : drive.toUpper();
    const auto found = home().folders.find(letter);
    return found == home().folders.end() ? QString(letter) + ":\\" : found->second;
}

void Paths::enter(const QString &folder)
{
    const QString name = full(folder);
    if (!isDrive(name))
        fail(Err::NoAccess);
    home().folders[name[0]] = name;
}

void Paths::setDrive(QChar drive)
{
    home().drive = drive.toUpper();
}

QByteArray Paths::drives()
{
    return home().root + "/drives";
}

QString Paths::full(const QString &path)
{
    QString name = path;
    name.replace(u'/', u'\\');
    if (name.isEmpty())
        fail(Err::BadFile);

    const bool share = name.startsWith("\\\\");
    const QChar drive = isDrive(name) ? name[0].toUpper() : share ? QChar() : home().drive;
    if (isDrive(name))
        name.remove(0, 2);
    if (!share && !name.startsWith(u'\\'))
        name = current(drive).mid(2) + u'\\' + name;

    const qsizetype fixed = share ? 2 : 0; // ".." leaves neither drive nor share
    QList<QStringView> parts;
    for (QStringView part : QStringView(name).split(u'\\', Qt::SkipEmptyParts)) {
        if (part == u"..") {
            if (parts.size() > fixed)
                parts.removeLast();
            continue;
        }
        while (part.endsWith(u'.') || part.endsWith(u' '))
            part.chop(1);
        if (forbidden(part))
            fail(Err::BadFile);
        if (!part.isEmpty())
            parts.append(part);
    }
    if (parts.size() < fixed)
        fail(Err::BadFile);

    QString result = share ? QString("\\") : QString(drive) + u':';
    for (const QStringView part : parts)
        (result += u'\\') += part;
    if (parts.isEmpty())
        result += u'\\';
    if (asked)
        asked(result);
    return result;
}

QByteArray Paths::expected(const QString &path)
{
    const QByteArray written = asWritten(full(path));
    const qsizetype slash = written.lastIndexOf('/');
    const QByteArray folder = home().found.value(written.left(slash));
    return folder.isEmpty() ? folder : folder + written.mid(slash);
}

Paths::Place Paths::place(const QString &path, Kind kind)
{
    const QByteArray written = asWritten(full(path));
    if (kind == Kind::File)
        return locate(written, kind);
    if (const QByteArray known = home().found.value(written); !known.isEmpty() && !exists(known))
        home().found.remove(written);
    return locateFolder(written);
}

QByteArray Paths::real(const QString &path, Kind kind)
{
    const Place found = place(path, kind);
    if (found.missing > Place::Name)
        failed(ENOENT, found.missing);
    return found.real;
}

QString Paths::stored(const QByteArray &real)
{
    QByteArray best;
    QString name;
    const auto offer = [&](const QByteArray &base, const QString &prefix) {
        const QByteArray inside = base.endsWith('/') ? base : base + '/';
        if (base.size() > best.size() && (real == base || real.startsWith(inside))) {
            best = base;
            name = prefix + QString::fromUtf8(real.mid(inside.size())).replace(u'/', u'\\');
        }
    };
    const auto offerBoth = [&](const QByteArray &link, const QString &prefix) {
        offer(link, prefix);
        offer(QDir(QString::fromUtf8(link)).canonicalPath().toUtf8(), prefix);
    };
    for (const QByteArray &drive : names(drives()))
        if (drive.size() == 1)
            offerBoth(drives() + '/' + drive, QString::fromUtf8(drive).toUpper() + ":\\");
    const QByteArray shares = home().root + "/shares";
    for (const QByteArray &server : names(shares))
        for (const QByteArray &share : names(shares + '/' + server))
            offerBoth(shares + '/' + server + '/' + share, QString::fromUtf8("\\\\" + server + '\\' + share + '\\'));
    return Sjis::foreign(name) < 0 ? name : name.normalized(QString::NormalizationForm_C); // Settings must hold it.
}

void Paths::noteChange(const QByteArray &real)
{
    const qsizetype slash = real.lastIndexOf('/');
    const QByteArray folder = real.left(slash);
    const auto listing = home().listings.find(folder);
    struct stat now;
    if (listing == home().listings.end() || listing->spelled.size() < largeFolder ||
        ::stat(folder.constData(), &now) != 0)
        return;
    const QByteArray name = real.mid(slash + 1);
    const QString key = folded(QString::fromUtf8(name));
    if (exists(real))
        listing->spelled.insert(key, name);
    else if (listing->spelled.value(key) == name)
        listing->spelled.remove(key);
    listing->changed = now.st_mtim;
    listing->settled = false;
    listing->followed = true;
}

void Paths::failed(int systemError, Place::Missing missing)
{
    switch (systemError) {
    case ENOENT:
    case ENOTDIR:
    case ELOOP:
        fail(missing == Place::Drive    ? Err::NoDrive
             : missing == Place::Target ? Err::NotReady
             : missing == Place::Folder ? Err::NoPath
                                        : Err::NoFile);
    case EEXIST: fail(Err::FileExists);
    case ENOSPC:
    case EDQUOT:
    case EFBIG: fail(Err::DiskFull);
    case EROFS:
    case EAGAIN:
    case EBUSY:
    case ETXTBSY: fail(Err::Locked);
    case ENOTCONN:
    case EHOSTDOWN:
    case EHOSTUNREACH:
    case ETIMEDOUT:
    case ESTALE:
    case ENODEV:
    case ENXIO: fail(Err::NotReady);
    case EACCES:
    case EPERM:
    case EISDIR:
    case ENOTEMPTY: fail(Err::NoAccess);
    case ENAMETOOLONG:
    case EINVAL:
    case EBADF: fail(Err::BadFile);
    default: fail(Err::DiskFault);
    }
}

QByteArray Paths::beside(const QByteArray &real, const char *mark)
{
    const qsizetype slash = real.lastIndexOf('/') + 1;
    return real.left(slash) + mark + real.mid(slash);
}

QList<QByteArray> Paths::names(const QByteArray &realFolder)
{
    const std::unique_ptr<DIR, int (*)(DIR *)> listing(::opendir(realFolder.constData()), ::closedir);
    QList<QByteArray> names, passing;
    while (const dirent *entry = listing ? ::readdir(listing.get()) : nullptr) {
        const QByteArrayView name(entry->d_name);
        if (name.startsWith(whole))
            passing.append(name.sliced(qstrlen(whole)).toByteArray());
        else if (name != "." && name != ".." && !name.startsWith(unfinished))
            names.append(name.toByteArray());
    }
    for (const QByteArray &name : std::as_const(passing)) {
        if (names.contains(name))
            continue;
        FileServer::settle(realFolder + '/' + name);
        names.append(name);
    }
    std::ranges::sort(names);
    return names;
}
