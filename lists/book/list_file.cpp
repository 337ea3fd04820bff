#include "list_file.h"

#include "platform/values/sjis.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/text/old_data.h"
#include "shell/text/text_parts.h"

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
    char oldFolder[20];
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
    char person[8];
    quint16 tax;
    qint16 member;
    quint8 lock, numberHigh, flags;
};
static_assert(sizeof(EntryRecord) == 128);

#pragma pack(pop)

template<class R> R from(const QByteArray &bytes)
{
    R record{};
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

constexpr int firstEntry = 3; // record 2 is never used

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

}

QString ListFile::path(int kind, int book, const QString &ListExt)
{
    QString suffix = books.BookTable.value(book).extension;
    if (suffix.endsWith(".mit", Qt::CaseInsensitive))
        suffix.chop(4);
    return (kind == 0 ? folders.EstPath : folders.BilPath) + books.KindTable.value(kind).listName + suffix + ListExt;
}

int ListFile::limit()
{
    return company.DosCompat ? 9999 : 32767;
}

PickHeader ListFile::header()
{
    const auto record = from<HeaderRecord>(file.record(1));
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

void ListFile::change(const std::function<void(PickHeader &)> &edit)
{
    const PickHeader old = this->header();
    PickHeader header = old;
    edit(header);
    auto record = from<HeaderRecord>(file.record(1));
    if (header.DiskName != old.DiskName)
        put(record.disk, header.DiskName);
    if (header.count != old.count) { // one that cannot be read must not become 0
        record.countLow = quint16(header.count);
        record.countHigh = quint16(header.count >> 16);
    }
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
    file.setRecord(1, bytesOf(record));
}

PickEntry ListFile::entry(int index)
{
    const auto record = from<EntryRecord>(file.record(firstEntry + index - 1));
    const quint8 *const date = record.date;
    return {
        .number = record.numberHigh * 65536 + record.numberLow,
        .name = text(record.name),
        .customer = text(record.customer),
        .person = text(record.person),
        .amount = Money(CVDrec({record.amount, sizeof record.amount})),
        .date = QDate(date[0] + (date[0] < 45 ? 2000 : 1900), date[1], date[2]),
        .tax = record.tax > 100 ? 0 : record.tax,
        .rounding = record.flags >> 1 & 3,
        .site = bool(record.flags & 1),
        .lock = record.lock,
        .member = record.member,
    };
}

void ListFile::setEntry(int index, const PickEntry &entry)
{
    const PickEntry old = this->entry(index);
    auto record = from<EntryRecord>(file.record(firstEntry + index - 1));
    record.numberLow = quint16(entry.number);
    record.numberHigh = quint8(entry.number >> 16);
    put(record.name, entry.name);
    put(record.customer, entry.customer);
    put(record.person, entry.person);
    std::memcpy(record.amount, MKDsub(entry.amount.number()).constData(), sizeof record.amount);
    if (entry.date != old.date) {
        record.date[0] = quint8(entry.date.isValid() ? entry.date.year() - 1900 : 0);
        record.date[1] = quint8(entry.date.month());
        record.date[2] = quint8(entry.date.day());
    }
    if (entry.tax != old.tax)
        record.tax = quint16(entry.tax);
    record.member = qint16(entry.member);
    record.lock = quint8(entry.lock);
    record.flags = quint8(entry.site + 2 * entry.rounding);
    file.setRecord(firstEntry + index - 1, bytesOf(record));
}

int ListFile::add(const PickEntry &entry)
{
    const int index = header().count + 1;
    const bool isReadable = index > 1 || from<HeaderRecord>(file.record(1)).countLow == 0;
    if (index > limit() || !isReadable)
        return 0;
    setEntry(index, entry);
    change([&](PickHeader &header) { header.count = index; });
    return index;
}
