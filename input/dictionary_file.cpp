#include "dictionary_file.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/backup_table.h"
#include "shell/files/file_names.h"
#include "shell/network/backup_store.h"
#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"

#include <map>
#include <optional>
#include <QtEndian>
#include <QThread>

namespace basQuillon {

namespace {

constexpr int recordSize = 16, fieldSize = 8;

DicWord wordOf(QByteArrayView field)
{
    QByteArray text;
    int flags = 0;
    for (int i = 0; i < fieldSize; i += 2) {
        const QByteArrayView pair = field.sliced(i, 2);
        if (quint8(pair[0]) < 32 && !pair[1]) {
            flags = pair[0];
            break;
        }
        text += JisToSjis(pair);
    }
    return {withoutEnd(nvCnv(text)), bool(flags & DicWord::Manual), bool(flags & DicWord::Forced),
            bool(flags & DicWord::Number)};
}

QByteArray fieldOf(const DicWord &word)
{
    QByteArray field;
    for (const QChar c : word.word)
        field += Sjis::encode(QStringView(&c, 1)).rightJustified(2, '\0');
    field += char(word.flags());
    return field.leftJustified(fieldSize, '\0', true);
}

QList<DicWord> mergedWords(const QList<DicWord> &mine, const QList<DicWord> &before, const QList<DicWord> &theirs)
{
    if (mine == before)
        return theirs;
    if (theirs == before)
        return mine;
    const auto in = [](const QList<DicWord> &words, const DicWord &w) {
        const auto found = std::ranges::find(words, w.word, &DicWord::word);
        return found == words.end() ? nullptr : &*found;
    };
    QList<DicWord> words;
    for (const DicWord &w : mine) {
        const DicWord *const old = in(before, w), *const other = in(theirs, w);
        if (!old || *old != w)
            words += w;
        else if (other)
            words += *other;
    }
    for (const DicWord &w : theirs)
        if (!in(mine, w) && !in(before, w))
            words += w;
    return words;
}

QString commonFile()
{
    return folders.ProgPath + "Dic1.dt";
}

QString ownFile()
{
    if (!members.NetWork || members.ChergeNum <= 0 || folders.NetPath.isEmpty())
        return commonFile();
    return folders.NetPath + "Dic" + QString::number(members.ChergeNum) + ".dt";
}

// Nothing: there is no such file, or it is too short to hold a word.
std::optional<QList<DicEntry>> wordsIn(const QString &path)
{
    if (!File::exists(path))
        return {};
    const QByteArray bytes = File::content(path);
    return bytes.size() > recordSize ? std::optional(DicEntries(bytes)) : std::nullopt;
}

enum class ReadAs { Own, Foreign }; // What is saved later is the difference from the own one.

bool readTable(const QString &path, ReadAs readAs)
{
    const basBrisk::FileWork work;
    const auto words = wordsIn(path);
    if (!words)
        return false;
    dictionary.setTable(*words);
    dictionary.DicChanged = false;
    if (readAs == ReadAs::Own)
        dictionary.stored = *words;
    return !words->isEmpty();
}

// Only a backup that has priority takes a copy at once.
void copyToBackup(const QString &path)
{
    const BackupTarget target = BackupTarget::asSet();
    if (!target.hasPriority || !target.isFolder()) // A server gets it at the end of the program.
        return;
    const QString name = path == commonFile() ? nameOfStation(FilePart(path)) : FilePart(path);
    if (BackupStore backup(target); backup.open() && !backup.isOfOthers())
        tried([&] { File::copy(path, AddSlash(target.place) + name); });
}

// `merge` makes the file's new words of those that other stations have left in it.
template<class F> bool write(const QString &path, F merge)
try {
    const basBrisk::FileWork work;
    int tries = 0;
    const OnError rule{[&](int error) {
                           if (error != Err::Locked || ++tries > 50)
                               return Answer::Report;
                           QThread::msleep(20); // another station is writing
                           return Answer::Retry;
                       },
                       {"basQuillon", "DicWrite"}};
    step([&] {
        File file = File::output(path); // From here on nobody else writes it.
        file.put(1, DicFile(merge(path)));
        file.close();
    });
    copyToBackup(path);
    return true;
}
catch (const Leave &) {
    return false;
}

}

DicEntry DicGet(QByteArrayView records, qsizetype &position)
{
    DicEntry entry;
    QByteArrayView reading;
    for (; position + recordSize <= records.size(); position += recordSize) {
        const QByteArrayView record = records.sliced(position, recordSize);
        if (quint8(record[0]) <= ' ')
            continue;
        if (entry.words.isEmpty())
            reading = record.first(fieldSize);
        else if (record.first(fieldSize) != reading)
            break;
        if (const DicWord word = wordOf(record.sliced(fieldSize)); !word.word.isEmpty())
            entry.words += word;
    }
    entry.reading = StripNul(nvCnv(reading));
    return entry;
}

QList<DicEntry> DicEntries(QByteArrayView file)
{
    Dictionary words;
    for (qsizetype position = recordSize; position + recordSize <= file.size();)
        words.DicAppend(DicGet(file, position));
    return words.DicTable();
}

QByteArray DicFile(const QList<DicEntry> &table)
{
    QByteArray file(recordSize, '\0');
    for (const DicEntry &entry : table)
        for (const DicWord &word : entry.words)
            file += Sjis::cut(entry.reading, fieldSize).leftJustified(fieldSize, '\0') + fieldOf(word);
    qToLittleEndian(qint32(file.size() - recordSize), file.data());
    return file;
}

QList<DicEntry> DicMerge(const QList<DicEntry> &mine, const QList<DicEntry> &before, const QList<DicEntry> &theirs)
{
    struct Versions {
        QList<DicWord> mine, before, theirs;
    };
    std::map<QString, Versions> readings;
    for (const DicEntry &entry : mine)
        readings[entry.reading].mine = entry.words;
    for (const DicEntry &entry : before)
        readings[entry.reading].before = entry.words;
    for (const DicEntry &entry : theirs)
        readings[entry.reading].theirs = entry.words;
    QList<DicEntry> merged;
    for (const auto &[reading, words] : readings)
        if (const QList<DicWord> all = mergedWords(words.mine, words.before, words.theirs); !all.isEmpty())
            merged += {reading, all};
    return merged;
}

void DicRead(const QString &path)
try {
    const OnError report{Answer::Report, {"basQuillon", "DicRead"}};
    readTable(path, path == ownFile() ? ReadAs::Own : ReadAs::Foreign);
}
catch (const Leave &) {
}

bool DicLoad()
{
    const auto worked = [](const QString &path) {
        bool found = false;
        return tried([&] { found = readTable(path, ReadAs::Own); }) == 0 && found;
    };
    dictionary.setTable({}); // Whoever has no words begins without those of the member before him.
    dictionary.stored = {};
    dictionary.DicChanged = false;
    return worked(ownFile()) || (ownFile() != commonFile() && worked(commonFile()));
}

void DicWrite(const QString &path)
{
    if (!write(path, [](const QString &) { return dictionary.DicTable(); }) || path != ownFile())
        return; // a copy for another drive saves nothing
    dictionary.stored = dictionary.DicTable();
    dictionary.DicChanged = false;
}

void DicSave()
{
    if (!dictionary.DicChanged)
        return;
    const QList<DicEntry> mine = dictionary.DicTable(), before = dictionary.stored;
    QList<DicEntry> own;
    bool saved = write(ownFile(), [&](const QString &path) {
        const QList<DicEntry> theirs = wordsIn(path).value_or(QList<DicEntry>());
        return own = theirs.isEmpty() ? mine : DicMerge(mine, before, theirs);
    });
    if (saved) {
        if (own != mine)
            dictionary.setTable(own);
        dictionary.stored = own;
    }
    // All members add to the common words; new ones begin with them.
    if (ownFile() != commonFile())
        saved &= write(commonFile(), [&](const QString &path) {
            return DicMerge(mine, before, DicMerge(before, {}, wordsIn(path).value_or(QList<DicEntry>())));
        });
    dictionary.DicChanged = !saved;
}

}
