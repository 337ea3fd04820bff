#include "backup_store.h"

#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/files/backup_table.h"
#include "shell/files/error_log.h"
#include "shell/files/file_names.h"
#include "shell/files/station_mark.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"
#include "platform/network/transfer.h"
#include "platform/system/station_mark.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

#include <QRandomGenerator>
#include <QRegularExpression>

using namespace basQuillon;

namespace {

const QString listName = "Contents.dt";
// A file's time is below 0 once it is no longer among the data. These two stand for no time: older versions forgot it,
// and the members may have been others when the file was there.
constexpr qint64 deletedByOthers = -2;
constexpr qint64 lastSign = deletedByOthers;
constexpr QChar ofMember = u'@';
// Behind a name: the file was looked at in this state, and left out.
constexpr QChar refused = u'?';

// What this station's last backup has left there: the place, and below it the same list.
QString notePath()
{
    return folders.ProgPath + "Backup.dt";
}

QString marksPath()
{
    return folders.DataPath + "Backups.dt";
}

QByteArray noteHead(const QString &place)
{
    return Sjis::encode(place + "\r\n");
}

// The same list for the other stations, which cannot look into this one's target.
QString sharedNotePath(const QString &station = stationMark())
{
    return folders.DataPath + "Copied" + station + ".dt";
}

QByteArray contentOf(const QString &path)
{
    QByteArray content;
    tried([&] {
        if (File::exists(path))
            content = File::content(path);
    });
    return content;
}

QString signOf(const QString &path)
{
    return markOf(contentOf(path));
}

}

BackupStore::List BackupStore::List::from(const QByteArray &text)
{
    List list;
    const QStringList lines = Sjis::decode(text).split("\r\n", Qt::SkipEmptyParts);
    if (lines.isEmpty())
        return list;
    list.mark = lines.first();
    for (const QString &line : lines.mid(1)) {
        const QString first = line.section(',', 0, 0);
        if (first.startsWith(ofMember))
            list.members[first.mid(1).toInt()] = line.section(',', 1);
        else
            list.files[line.section(',', 2)] = {first.toLongLong(),
                                                line.section(',', 1, 1).section(' ', 0, 0).toLongLong(),
                                                line.section(',', 1, 1).section(' ', 1)};
    }
    return list;
}

QByteArray BackupStore::List::text() const
{
    QStringList lines{mark};
    for (const auto &[name, state] : files.asKeyValueRange())
        lines.append(QString("%1,%2,%3")
                         .arg(state.size)
                         .arg((QString::number(state.time) + ' ' + state.content).trimmed(), name));
    for (const auto &[number, name] : members.asKeyValueRange())
        lines.append(ofMember + QString::number(number) + ',' + name);
    std::sort(lines.begin() + 1, lines.end());
    return Sjis::encode(lines.join("\r\n") + "\r\n");
}

BackupStore::Sources BackupStore::List::missing(const Sources &sources) const
{
    QHash<std::pair<qint64, qint64>, int> alike; // Only of these the content is looked at.
    for (const State &state : files)
        ++alike[{state.size, state.time}];
    Sources missing = sources;
    missing.removeIf([&](const auto &source) {
        const auto isKnown = [&](const QString &name) {
            const auto copied = files.find(name);
            const State &now = source.value().state;
            return copied != files.end() && copied->size == now.size && copied->time == now.time &&
                   (alike[{now.size, now.time}] == 1 || copied->content.isEmpty() ||
                    copied->content == signOf(source.value().path));
        };
        return isKnown(source.key()) || isKnown(source.key() + refused);
    });
    return missing;
}

BackupStore::Sources BackupStore::missingSinceLast(const BackupTarget &target, const Sources &sources)
{
    if (target.isFolder() && Folder::answers(target.place))
        return List::from(contentOf(AddSlash(target.place) + listName)).missing(sources);
    const QByteArray note = contentOf(notePath());
    const QByteArray place = noteHead(target.place);
    return note.startsWith(place) ? List::from(note.mid(place.size())).missing(sources) : sources;
}

std::optional<BackupStore::Sources> BackupStore::missingEverywhere(const Sources &sources)
{
    QDateTime saved;
    for (const Source &source : sources)
        saved = std::max(saved, QDateTime::fromMSecsSinceEpoch(source.state.time));
    constexpr int days = 30; // Nobody knows what has become of the backup of a station that is no more.
    std::optional<Sources> missing;
    for (const QString &note : Folder::list(sharedNotePath("*")))
        if (const QString path = folders.DataPath + note; File::date(path).addDays(days) > saved)
            missing = List::from(File::content(path)).missing(missing.value_or(sources));
    return missing;
}

void BackupStore::giveUp()
{
    tried([] { File::remove(sharedNotePath()); });
}

BackupStore::BackupStore(const BackupTarget &target) : address(target.place), folder(AddSlash(target.place))
{
    if (!target.isAddress())
        return;
    const QString path = QString(folder).replace('\\', '/');
    const bool ftp = path.startsWith("ftp", Qt::CaseInsensitive);
    folder = UrlPath(path).mid(ftp ? 1 : 0);
    line = std::make_unique<Transfer>(UrlHost(path), services.FtpUser, services.FtpPassword);
}

BackupStore::~BackupStore() = default;

bool BackupStore::attempt(const std::function<void()> &work)
{
    error = cancelled ? int(Err::Cancelled) : tried(work);
    if (error)
        reason = line && error == Err::NoAccess ? "FTPのユーザーIDかパスワードが違います。" : errorText(error);
    return error == 0;
}

void BackupStore::ask(const std::function<void(Transfer &)> &request)
{
    request(*line);
    line->wait();
    if (line->error())
        fail(line->error());
}

bool BackupStore::isLost() const
{
    const bool isLineDown = error == Err::NoConnection || error == Err::NoAnswer || error == Err::NoAccess;
    return cancelled || error == Err::DiskFull || (line ? isLineDown : !Folder::answers(folder));
}

bool BackupStore::open()
{
    return attempt([this] { look(); });
}

void BackupStore::look()
{
    static const QRegularExpression separator(R"([/\\:])");
    QStringList names;
    if (!line) {
        if (!Folder::answers(folder))
            fail(Err::NotReady);
        names = Folder::list(folder + '*');
    }
    else if (const int refused = tried([&] { ask([&](Transfer &server) { server.list(folder); }); }); !refused) {
        for (const QString &listed : Sjis::decode(line->answer()).split('\n', Qt::SkipEmptyParts))
            names.append(listed.trimmed().section(separator, -1)); // Some servers list names with their folder.
    }
    else if (refused != Err::Refused || !("\n" + line->header()).contains("\n230")) { // Else there is nothing yet.
        fail(refused);
    }
    // None may choose where a file of ours is replaced.
    for (const QString &name : names)
        if (!name.contains(separator))
            found[name.toUpper()] = name;
    if (const auto kept = found.find(listName.toUpper()); kept != found.end()) {
        list = List::from(contentThere(*kept));
        found.erase(kept);
    }
}

QByteArray BackupStore::contentThere(const QString &name)
{
    if (!line)
        return File::content(folder + name);
    ask([&](Transfer &server) { server.text(folder + name); });
    return line->answer();
}

bool BackupStore::isOfOthers() const
{
    return !list.mark.isEmpty() && !contentOf(marksPath()).contains(list.mark.toLatin1());
}

bool BackupStore::wasEmptied() const
{
    return !line && found.isEmpty() && list.mark.isEmpty() && contentOf(notePath()).startsWith(noteHead(address));
}

void BackupStore::takeOver()
{
    File::appendLine(marksPath(), list.mark);
}

// The data folder knows the mark first: else a backup that is cut right here would look like another office's.
bool BackupStore::begin(const IsGone &isGone)
{
    return attempt([&] {
        list.mark = QString::number(QRandomGenerator::system()->generate64(), 16).rightJustified(16, '0');
        File::appendLine(marksPath(), list.mark);
        QMap<int, QString> names;
        for (const ChergeRec &member : members.ChergeTable.mid(1))
            names[member.Number] = member.Name;
        const auto before = std::exchange(list.members, names).asKeyValueRange();
        if (std::ranges::any_of(before, [&](const auto &member) { return names.value(member.first) != member.second; }))
            for (auto &&[name, state] : list.files.asKeyValueRange())
                if (isGone(name))
                    state.time = deletedByOthers;
        keepList();
    });
}

void BackupStore::forget()
{
    constexpr qint64 unknown = -1;
    for (State &state : list.files)
        state.size = unknown;
}

BackupStore::Sources BackupStore::missing(const Sources &sources) const
{
    Sources missing = list.missing(sources);
    for (const auto &[name, source] : sources.asKeyValueRange())
        if (!found.contains(name))
            missing[name] = source;
    return missing;
}

bool BackupStore::put(const Source &source)
{
    const QString key = source.name.toUpper(), there = found.value(key, source.name);
    const bool done = attempt([&] {
        if (wouldSpoil(source, there)) {
            leftOut.append(spokenName(source.name));
            list.files[key + refused] = source.state;
        }
        else {
            replace(source, folder + there);
            found.insert(key, there);
            list.files[key] = {source.state.size, source.state.time, signOf(source.path)};
        }
        // A backup that is cut goes on from here the next time.
        constexpr double often = 10;
        if (monotonic() > listKept + often)
            keepList();
    });
    if (!done && !cancelled)
        ErrorSave("BackupStore", "put:" + source.path + ">>" + address, error, __LINE__, "");
    return done;
}

// The copy may be the last that can still be read.
bool BackupStore::wouldSpoil(const Source &source, const QString &there)
{
    return isDocument(source.name) && found.contains(source.name.toUpper()) &&
           !isReadableDocument(File::content(source.path)) && isReadableDocument(contentThere(there));
}

void BackupStore::replace(const Source &source, const QString &there)
{
    const QString earlier = earlierName(source.name);
    bool staysBeside = hasEarlierDay(source);
    if (line) {
        ask([&](Transfer &server) { server.put(source.path, there, staysBeside ? earlier : QString()); });
    }
    else {
        const auto keep = [&] { // A copy that cannot be read any more keeps no new one away.
            staysBeside = staysBeside && File::content(there) != File::content(source.path);
            if (staysBeside)
                File::copy(there, folder + earlier);
        };
        staysBeside = tried(keep) == 0 && staysBeside;
        File::copy(source.path, there);
    }
    if (staysBeside)
        list.files[earlier] = list.files[source.name.toUpper()];
}

// Of one day only the last state counts, however often a backup is made.
bool BackupStore::hasEarlierDay(const Source &source) const
{
    const QDateTime saved = savedAt(source.name);
    return isDocument(source.name) && found.contains(source.name.toUpper()) &&
           (!saved.isValid() || (saved.date() < now().date() && saved.toMSecsSinceEpoch() != source.state.time));
}

bool BackupStore::finish(const IsGone &isGone)
{
    for (auto &&[name, state] : list.files.asKeyValueRange())
        if (state.time > 0 && isGone(name))
            state.time = -state.time;
    return attempt([this] { keepList(); });
}

void BackupStore::keepList()
{
    const QByteArray text = list.text();
    if (line) {
        const QString copy = Folder::temporary() + listName;
        File::replace(copy, text);
        ask([&](Transfer &server) { server.put(copy, folder + listName); });
    }
    else {
        File::replace(folder + listName, text);
    }
    File::replace(notePath(), noteHead(address) + text);
    File::replace(sharedNotePath(), text);
    listKept = monotonic();
}

bool BackupStore::get(const QString &name, const QString &path)
{
    return attempt([&] {
        const QString there = folder + found.value(name.toUpper(), name);
        if (line)
            ask([&](Transfer &server) { server.get(there, path); });
        else
            File::copy(there, path);
    });
}

void BackupStore::cancel()
{
    cancelled = true;
    if (line)
        line->cancel();
}

QString BackupStore::earlierName(const QString &document)
{
    return TitlePart(document).toUpper() + ".BAK";
}

QDateTime BackupStore::savedAt(const QString &name) const
{
    const qint64 time = list.files.value(name.toUpper()).time;
    if (time > 0 || time < lastSign)
        return QDateTime::fromMSecsSinceEpoch(std::abs(time));
    QDateTime ofFile;
    if (const auto there = found.find(name.toUpper()); !line && there != found.end())
        tried([&] { ofFile = File::date(folder + *there); });
    return ofFile;
}

bool BackupStore::wasDeleted(const QString &name) const
{
    return list.files.value(name.toUpper()).time < 0;
}

QMap<int, QString> BackupStore::membersOf(const QString &name) const
{
    return list.files.value(name.toUpper()).time == deletedByOthers ? QMap<int, QString>() : list.members;
}

bool BackupStore::isWhole(const QString &name, qint64 size) const
{
    const auto copied = list.files.find(name.toUpper());
    return copied != list.files.end() && copied->size == size;
}
