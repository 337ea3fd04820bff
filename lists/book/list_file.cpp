#include "list_file.h"

#include "platform/values/sjis.h"
#include "shell/core/company.h"
#include "shell/text/old_data.h"

#include <cmath>
#include <cstring>

using namespace basQuillon;

namespace {

#pragma pack(push, 1)

struct HeaderRecord {
    char disk[30];
    quint16 countLow;
    char kept1[6];
    qint16 locks;
    char kept2[2];
    char mark; // "P": the old range counts
    quint16 oldLastLow;
    char kept3[2];
    char oldFolder[ListFile::oldFolderWidth];
    char state;
    quint8 bits;
    char kept4[4];
    quint16 countHigh, oldLastHigh;
    quint8 lockDay;
};
static_assert(sizeof(HeaderRecord) == 78);

struct EntryRecord {
    quint16 numberLow;
    char name[60], amount[8], customer[40];
    quint8 date[3];
    char person[PickEntry::personRoom];
    quint16 tax;
    qint16 member;
    quint8 lock, numberHigh, flags;
};
static_assert(sizeof(EntryRecord) == 128);

#pragma pack(pop)

template<class R> R from(QByteArrayView bytes)
{
    R record{};
    if (!bytes.isEmpty())
        std::memcpy(&record, bytes.constData(), qMin<size_t>(sizeof record, size_t(bytes.size())));
    return record;
}

template<class R> QByteArrayView bytesOf(const R &record)
{
    return {reinterpret_cast<const char *>(&record), sizeof record};
}

template<size_t n> QString text(const char (&field)[n])
{
    return CutFF({field, n});
}

// What reads the same stays as it is, byte for byte: older programs shared these files.
template<size_t n> void put(char (&field)[n], const QString &fresh)
{
    if (fresh == text(field))
        return;
    QByteArray bytes = Sjis::cut(fresh, n) + '\xFF';
    std::memcpy(field, bytes.leftJustified(n, 0, true).constData(), n);
}

constexpr int recordSize = sizeof(EntryRecord);
constexpr int mostEntries = 32767;

// The header is record 1, and record 2 is never used.
constexpr int recordOf(int index)
{
    return index + 2;
}

constexpr qsizetype offsetOf(int index)
{
    return qsizetype(recordOf(index) - 1) * recordSize;
}

// The oldest lists hold the name between two bytes and ESC H.
QString diskName(const HeaderRecord &record)
{
    const QByteArrayView field(record.disk, sizeof record.disk);
    const qsizetype end = field.indexOf("\x1BH");
    if (quint8(field[0]) < 32)
        return {};
    return end > 2 ? nvCnv(field.sliced(2, end - 2)) : text(record.disk);
}

int countIn(const HeaderRecord &record)
{
    if (record.countLow > 32767 || (company.DosCompat && record.countLow > 9999))
        return 0;
    return (record.countHigh <= 100 ? record.countHigh * 65536 : 0) + record.countLow;
}

int addressable(const HeaderRecord &record)
{
    return std::min(countIn(record), mostEntries);
}

void putCount(HeaderRecord &record, int count)
{
    record.countLow = quint16(count);
    record.countHigh = quint16(count >> 16);
}

PickHeader headerIn(const HeaderRecord &record)
{
    PickHeader header{.DiskName = diskName(record),
                      .count = countIn(record),
                      .locks = record.locks,
                      .lockDay = record.lockDay,
                      .state = record.state,
                      .mnuToolBox = bool(record.bits & 1),
                      .mnuStatus = bool(record.bits & 2)};
    if (record.mark == 'P' && record.oldFolder[0] != 0)
        header.OldFolder = text(record.oldFolder);
    if (!header.OldFolder.isEmpty())
        header.OldLast = (record.oldLastHigh <= 30 ? record.oldLastHigh * 65536 : 0) + record.oldLastLow;
    return header;
}

HeaderRecord edited(HeaderRecord record, const HeaderEdit &edit)
{
    const PickHeader old = headerIn(record);
    PickHeader header = old;
    edit(header);
    if (header.DiskName != old.DiskName)
        put(record.disk, header.DiskName);
    if (header.count != old.count) // A count that cannot be read must not become 0.
        putCount(record, header.count);
    record.locks = qint16(header.locks);
    record.lockDay = quint8(header.lockDay);
    if (record.mark != 'P' || header.OldFolder != old.OldFolder || header.OldLast != old.OldLast) {
        record.mark = 'P';
        put(record.oldFolder, header.OldFolder);
        record.oldLastLow = quint16(header.OldLast);
        record.oldLastHigh = quint16(header.OldLast >> 16);
    }
    record.state = header.state;
    record.bits = quint8(header.mnuToolBox + 2 * header.mnuStatus);
    return record;
}

int numberIn(const EntryRecord &record)
{
    return record.numberHigh * 65536 + record.numberLow;
}

void putNumber(EntryRecord &record, int number)
{
    record.numberLow = quint16(number);
    record.numberHigh = quint8(number >> 16);
}

constexpr int centuryEnd = 45; // Years below it are counted from 2000.

QDate dateIn(const EntryRecord &record)
{
    const quint8 *const date = record.date;
    return {date[0] + (date[0] < centuryEnd ? 2000 : 1900), date[1], date[2]};
}

// A damaged record may hold any number, and must not raise an error each time that it is shown.
Money amountIn(const EntryRecord &record)
{
    constexpr double largest = 1e14;
    const double amount = CVDrec({record.amount, sizeof record.amount});
    return std::abs(amount) < largest ? Money(amount) : Money();
}

int taxIn(const EntryRecord &record)
{
    return record.tax <= PickEntry::highestTax || record.tax == PickEntry::taxHeld ? record.tax : 0;
}

PickEntry entryIn(const EntryRecord &record, const basBrisk::OldCopies &copies)
{
    const int number = numberIn(record);
    return {
        .number = number,
        .name = text(record.name),
        .customer = text(record.customer),
        .person = text(record.person),
        .amount = amountIn(record),
        .date = dateIn(record),
        .tax = taxIn(record),
        .rounding = Rounding(record.flags >> 1 & 3),
        .site = bool(record.flags & 1),
        .lock = copies.has(number) ? PickEntry::oldCopy : record.lock,
        .member = record.member,
    };
}

EntryRecord filled(EntryRecord record, const PickEntry &entry)
{
    putNumber(record, entry.number);
    put(record.name, entry.name);
    put(record.customer, entry.customer);
    put(record.person, entry.person);
    std::memcpy(record.amount, MKDsub(entry.amount.number()).constData(), sizeof record.amount);
    if (entry.date != dateIn(record)) {
        record.date[0] = quint8(entry.date.isValid() ? entry.date.year() - 1900 : 0);
        record.date[1] = quint8(entry.date.month());
        record.date[2] = quint8(entry.date.day());
    }
    if (entry.tax != taxIn(record))
        record.tax = quint16(entry.tax);
    record.member = qint16(entry.member);
    record.lock = quint8(entry.lock); // of an old copy none
    record.flags = quint8(entry.site + 2 * int(entry.rounding));
    return record;
}

}

// The list in memory

ListImage::ListImage(QByteArray stored, basBrisk::OldCopies oldCopies)
    : records(std::move(stored)), entries(addressable(from<HeaderRecord>(records))), copies(std::move(oldCopies))
{
    records.resize(offsetOf(entries + 1), '\0');
}

PickHeader ListImage::header() const
{
    return headerIn(from<HeaderRecord>(records));
}

int ListImage::number(int index) const
{
    return numberIn(from<EntryRecord>(record(index)));
}

int ListImage::indexOf(int wanted) const
{
    int index = entries;
    while (index > 0 && number(index) != wanted)
        --index;
    return index;
}

QString ListImage::text(int index, Text which) const
{
    const auto stored = from<EntryRecord>(record(index));
    if (which == Text::Name)
        return ::text(stored.name);
    return which == Text::Customer ? ::text(stored.customer) : ::text(stored.person);
}

PickEntry ListImage::entry(int index) const
{
    return entryIn(from<EntryRecord>(record(index)), copies);
}

void ListImage::change(const HeaderEdit &edit)
{
    const HeaderRecord header = edited(from<HeaderRecord>(records), edit);
    records.replace(0, sizeof header, bytesOf(header));
}

void ListImage::append(const PickEntry &entry)
{
    setCount(entries + 1);
    setRecord(entries, bytesOf(filled({}, entry)));
}

void ListImage::setEntry(int index, const PickEntry &entry)
{
    setRecord(index, bytesOf(filled(from<EntryRecord>(record(index)), entry)));
}

void ListImage::remove(int index)
{
    records.remove(offsetOf(index), recordSize);
    setCount(entries - 1);
}

void ListImage::exchange(int first, int second)
{
    auto one = from<EntryRecord>(record(first));
    auto other = from<EntryRecord>(record(second));
    putNumber(one, number(second));
    putNumber(other, number(first));
    setRecord(first, bytesOf(other));
    setRecord(second, bytesOf(one));
}

QByteArrayView ListImage::record(int index) const
{
    return index < 1 || index > entries ? QByteArrayView()
                                        : QByteArrayView(records).sliced(offsetOf(index), recordSize);
}

void ListImage::setRecord(int index, QByteArrayView bytes)
{
    records.replace(offsetOf(index), recordSize, bytes);
}

void ListImage::setCount(int count)
{
    auto header = from<HeaderRecord>(records);
    putCount(header, count);
    records.replace(0, sizeof header, bytesOf(header));
    records.resize(offsetOf(count + 1), '\0');
    entries = count;
}

// The list on disk

int ListFile::limit()
{
    return company.DosCompat ? 9999 : mostEntries;
}

ListFile ListFile::open(const QString &path, File::Use use, basBrisk::OldCopies copies)
{
    ListFile list;
    list.file = File::binary(path, use);
    list.exists = true;
    list.copies = std::move(copies);
    if (use == File::WriteAlone)
        list.ownHeader = std::make_shared<QByteArray>();
    return list;
}

PickHeader ListFile::header()
{
    return headerIn(from<HeaderRecord>(headerRecord()));
}

int ListFile::count()
{
    return addressable(from<HeaderRecord>(headerRecord()));
}

bool ListFile::isCountSound()
{
    const auto record = from<HeaderRecord>(headerRecord());
    return countIn(record) > 0 || record.countLow == 0;
}

PickEntry ListFile::entry(int index)
{
    return entryIn(from<EntryRecord>(read(recordOf(index), 1)), copies);
}

QList<PickEntry> ListFile::entries(int first, int count)
{
    const QByteArray bytes = read(recordOf(first), count);
    QList<PickEntry> found;
    for (qsizetype at = 0; at < bytes.size(); at += recordSize)
        found.append(entryIn(from<EntryRecord>(QByteArrayView(bytes).sliced(at)), copies));
    return found;
}

int ListFile::indexOf(Pick pick)
{
    if (pick.number < 1)
        return 0;
    if (pick.index >= 1 && pick.index <= count() && entry(pick.index).number == pick.number)
        return pick.index;
    return image().indexOf(pick.number);
}

// A station that adds an entry meanwhile raises the count last, so the header is read first.
ListImage ListFile::image()
{
    const QByteArray header = headerRecord();
    return ListImage(header + read(2, addressable(from<HeaderRecord>(header)) + 1), copies);
}

void ListFile::change(const HeaderEdit &edit)
{
    QByteArray record = headerRecord();
    record.replace(0, sizeof(HeaderRecord), bytesOf(edited(from<HeaderRecord>(record), edit)));
    file.put(1, record);
    if (ownHeader)
        *ownHeader = record;
}

void ListFile::setEntry(int index, const PickEntry &entry)
{
    file.put(offsetOf(index) + 1, bytesOf(filled(from<EntryRecord>(read(recordOf(index), 1)), entry)));
}

int ListFile::add(const PickEntry &entry, Year year)
{
    const int index = header().count + 1;
    if (index > limit() || !isCountSound())
        return 0;
    EntryRecord record = filled({}, entry);
    if (const int since2000 = entry.date.year() - 2000;
        year == Year::OfCentury && since2000 >= 0 && since2000 < centuryEnd)
        record.date[0] = quint8(since2000);
    file.put(offsetOf(index) + 1, bytesOf(record));
    change([&](PickHeader &header) { header.count = index; });
    return index;
}

void ListFile::renew(const ListImage &image)
{
    file.renew(image.bytes());
    if (ownHeader)
        ownHeader->clear();
}

QByteArray ListFile::headerRecord()
{
    if (!ownHeader)
        return read(1, 1);
    if (ownHeader->isEmpty())
        *ownHeader = read(1, 1);
    return *ownHeader;
}

QByteArray ListFile::read(int firstRecord, int count)
{
    const int length = count * recordSize;
    return exists ? file.get(qint64(firstRecord - 1) * recordSize + 1, length) : QByteArray(length, '\0');
}
