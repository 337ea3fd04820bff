// The fixed records at the head of a document file, byte for byte.
#pragma once

#include <cstring>
#include <QByteArray>

#pragma pack(push, 1)

struct Number24 {
    quint8 high;
    quint16 low;
    void operator=(int number) { high = quint8(number >> 16), low = quint16(number); }
};

struct EstHeader { // from position 1
    static constexpr int position = 1;

    quint8 mark, ex;  // 255: everything is in this file; size class
    char total[2][8]; // old reals
    quint8 MidleEnd;
    qint16 secEnd;
    quint8 kept1;
    quint8 lock;
    quint8 issueDate[3];
    char exf01[2][3], exf23[2];
    Number24 numbers[3]; // of cover fields 2, 4 and 6
    qint32 place[4];     // left, top, width, height in twips
    quint8 kept2[3];
    quint8 plainDate; // 0: with the name of the era
    quint16 version;
};
static_assert(sizeof(EstHeader) == 65);

struct EstSettings { // from position 2049
    static constexpr int position = 2049;

    char hUnit[2][16]; // of the breakdown

    quint8 colW[9];
    quint16 wideColW[2]; // columns 9 and 10
    char colMark[2];     // "SX"
    quint8 ColFix;

    qint16 place[4]; // of the window
    quint8 bits;     // 1 tree, 4 status bar, 8 × window state
    quint8 unused1;
    quint16 zoom;                     // of the first panel, in percent
    quint8 amountPos, amountPlace[2]; // + 8: hidden; in 1/200 of the window
    quint8 panels;

    quint32 colours[4]; // text and ground of estimate lines, then of cost lines
    qint16 facePlace[4];
    char unused2[8];
    char zooms[2][4]; // cover and panels, old reals
    char SetUnit[8], SameUnit[8];
    char TopAbc, mEnglish, NumberSkip;

    char permitMark; // "P"
    quint8 lastPermit;
    struct {
        quint16 number;
        quint8 date[3];
    } permits[26];
    char unused3;
};
static_assert(sizeof(EstSettings) == 256);

#pragma pack(pop)

template<class R> R recordIn(QByteArrayView bytes) // zeros where the file is too short
{
    R record{};
    if (bytes.size() >= R::position)
        std::memcpy(&record, bytes.data() + R::position - 1,
                    qMin<size_t>(sizeof record, bytes.size() - R::position + 1));
    return record;
}

template<class R> void putRecord(QByteArray &bytes, const R &record)
{
    std::memcpy(bytes.data() + R::position - 1, &record, sizeof record);
}
