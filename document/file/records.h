// The fixed records of a document's files, byte for byte.
#pragma once

#include <algorithm>
#include <cstring>
#include <QByteArray>
#include <QDate>

#pragma pack(push, 1)

struct Number24 {
    quint8 high;
    quint16 low;
    void operator=(int number) { high = quint8(number >> 16), low = quint16(number); }
};

struct EstHeader { // It lies at position 1.
    static constexpr int position = 1;
    static constexpr quint8 usualMark = 255; // Any other byte begins an OldHeader.

    quint8 mark, ex;  // The second is the size class.
    char total[2][8]; // These are reals as old BASIC programs stored them.
    quint8 MidleEnd;
    quint16 secEnd;
    quint8 kept1;
    quint8 lock;
    quint8 issueDate[3];
    char entryFormat[8];
    Number24 numbers[3]; // These are cover fields 2, 4 and 6.
    qint32 place[4];     // left, top, width, height in twips
    quint8 kept2[3];
    quint8 plainDate; // 0: with the name of the era
    quint16 version;
};
static_assert(sizeof(EstHeader) == 65);

// Other programs leave these bytes as they find them, which may be the texts of an OldHeader.
struct EstIdentity {
    static constexpr int position = 66;
    static constexpr char usualMark[] = "\xFF\x01ID";

    char mark[4];
    char identity[16];
    quint16 writer; // The member who saved the document last; 0: it is not known.
};
static_assert(sizeof(EstIdentity) == 22);

// Programs that do not know it leave it, even when they change the amounts on the cover. So it names those that it
// belongs to, in ten-thousandths of a yen.
struct EstPayments {
    static constexpr int position = 88;
    static constexpr char usualMark[] = "\xFF\x01PY";

    char mark[4];
    qint64 total, received, thisTime, later;
    qint64 paid;
};
static_assert(sizeof(EstPayments) == 44);

struct EstGivenOut { // Programs that do not know it leave it, too.
    static constexpr int position = 132;
    static constexpr char usualMark[] = "\xFF\x01GO";

    char mark[4];
    qint64 elsewhere; // The user has said that other bills asked for this.
    quint8 isGivenOut;
    qint64 paid; // So much had been paid by then.
};
static_assert(sizeof(EstGivenOut) == 21);

struct EstAgreed { // This lies behind the payments that the lines have left of it. The rest is the same in both.
    static constexpr int position = 153;
    static constexpr char usualMark[] = "\xFF\x01PA";

    char mark[4];
    qint64 total, later;
};
static_assert(sizeof(EstAgreed) == 20);

struct EstTypedTax { // It belongs to a tax text that names this tax.
    static constexpr int position = 173;
    static constexpr char usualMark[] = "\xFF\x01TX";

    char mark[4];
    qint64 tax, sum;
};
static_assert(sizeof(EstTypedTax) == 20);

struct EstDifference { // What that bill lacked, or had too much, was taken along into this one.
    static constexpr int position = 193;
    static constexpr char usualMark[] = "\xFF\x01OF";

    char mark[4];
    qint32 bill; // below 0: There were several.
};
static_assert(sizeof(EstDifference) == 8);

struct EstFormerBill { // the one that EstDifference names, whatever its number has become
    static constexpr int position = 201;
    static constexpr char usualMark[] = "\xFF\x01OB";

    char mark[4];
    qint32 bill; // Programs that do not know this record may have written another number since.
    char identity[16];
};
static_assert(sizeof(EstFormerBill) == 24);

struct EstUnasked { // Programs that do not know it leave it.
    static constexpr int position = 225;
    static constexpr char usualMark[] = "\xFF\x01UA";

    char mark[4];
    quint8 isUnasked;
};
static_assert(sizeof(EstUnasked) == 5);

struct EstSettings { // It lies at position 2049.
    static constexpr int position = 2049;

    char hUnit[2][16]; // These units are the breakdown's.

    quint8 colW[9];
    quint16 wideColW[2]; // These are columns 9 and 10.
    char colMark[2];     // It is "SX".
    quint8 ColFix;

    qint16 place[4]; // The window lies there.
    quint8 bits;     // 1 shows the tree and 4 the status bar. The window's state, times 8, is added.
    quint8 unused1;
    quint16 zoom;          // The first panel is zoomed by this percentage.
    quint8 amountPos;      // the corner of the totals; with 8 added they are hidden
    quint8 amountPlace[2]; // Totals in no corner begin here, in 200ths of the window.
    quint8 panels;

    quint32 colours[4]; // text and ground of estimate lines, then of cost lines
    qint16 facePlace[4];
    char unused2[8];
    char zooms[2][4]; // of the cover and of the panels, as reals of old BASIC programs
    char SetUnit[8], SameUnit[8];
    char TopAbc, mEnglish, NumberSkip;

    char permitMark; // It is "P".
    quint8 lastPermit;
    struct {
        quint16 number;
        quint8 date[3];
    } permits[26];
    char unused3;
};
static_assert(sizeof(EstSettings) == 256);

struct OldHeader {
    static constexpr int position = 1;

    quint8 MidleEnd;
    char total[8];
    quint8 issueDate[3];
    char texts[236];
    quint16 secEnd;
    char unused[4];
    char ex[2];

    bool isOfClass0() const
    {
        return std::ranges::all_of(ex, [](char digit) { return digit == 0 || digit == ' ' || digit == '0'; });
    }
};
static_assert(sizeof(OldHeader) == 256);

struct OldItemRecord {
    char name[32];
    char cost[8], amount[8];
    quint8 eon;    // The detail sheet has so many lines,
    quint16 first; // and begins in this sector.
};
static_assert(sizeof(OldItemRecord) == 51);

struct OldLineRecord {
    char texts[65]; // Name, FF, specification, FE, note.
    char unit[4];
    struct {
        char quantity[4], price[4];
    } figures[2];
};
static_assert(sizeof(OldLineRecord) == 85);

#pragma pack(pop)

// What lies beyond the end of the bytes is zero.
template<class R> R recordAt(QByteArrayView bytes, qsizetype offset)
{
    R record{};
    if (bytes.size() > offset)
        std::memcpy(&record, bytes.data() + offset, std::min(sizeof record, size_t(bytes.size() - offset)));
    return record;
}

template<class R> R recordIn(QByteArrayView bytes)
{
    return recordAt<R>(bytes, R::position - 1);
}

template<class R> void putRecordAt(QByteArray &bytes, qsizetype offset, const R &record)
{
    if (const qsizetype missing = offset + qsizetype(sizeof record) - bytes.size(); missing > 0)
        bytes.append(missing, 0);
    std::memcpy(bytes.data() + offset, &record, sizeof record);
}

template<class R> void putRecord(QByteArray &bytes, const R &record)
{
    putRecordAt(bytes, R::position - 1, record);
}

template<size_t n> QByteArray bytesOf(const char (&field)[n])
{
    return QByteArray(field, n);
}

template<size_t n> void putBytes(char (&field)[n], const QByteArray &bytes, char fill = 0)
{
    std::copy_n(bytes.leftJustified(n, fill, true).constData(), n, field);
}

inline QDate dateOf(const quint8 (&bytes)[3])
{
    const QDate date(bytes[0] + 1900, bytes[1], bytes[2]);
    return date.year() < 1950 ? date.addYears(100) : date;
}

inline void putDate(quint8 (&bytes)[3], QDate date)
{
    bytes[0] = quint8(date.isValid() ? date.year() - 1900 : 0);
    bytes[1] = quint8(date.month());
    bytes[2] = quint8(date.day());
}

// A document of size class 0 tells these in either of the two headers.
struct OldCounts {
    int MidleEnd; // The breakdown has so many lines.
    int secEnd;   // This is the first free sector.
};

inline OldCounts oldCountsIn(QByteArrayView file)
{
    const auto header = recordIn<EstHeader>(file);
    const auto old = recordIn<OldHeader>(file);
    return header.mark == EstHeader::usualMark ? OldCounts{header.MidleEnd, header.secEnd}
                                               : OldCounts{old.MidleEnd, old.secEnd};
}
