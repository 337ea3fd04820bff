// A document of size class 0 as it is stored: a head of eight sectors, the records of the breakdown behind it, and for
// each of its lines a run of sectors with the records of the detail sheet. Those sectors lie in a file of their own, or
// in the same file from sector 19 on. Knows nothing of what the texts say.
#pragma once

#include "document/data/line.h"

#include <optional>
#include <QByteArray>

struct FileImage {
    QByteArray cover;
    std::optional<QByteArray> data; // Only a pair has this second file.
};

struct OldFile {
    static constexpr int sector = 256, headSize = 8 * sector, firstSheetSector = 19;

    struct Item {
        QByteArray name;
        BySide<Money> amount;
        QByteArray lines; // The detail sheet's records follow each other without gaps.
        bool isDamaged = false;
    };

    QByteArray head;
    std::vector<Item> items;
    int secEnd = firstSheetSector; // No sheet that was read reaches as far as this sector.

    static bool isOld(QByteArrayView cover);             // Its header does not claim a table of blocks.
    static std::optional<OldFile> of(const FileImage &); // There is none if not even the breakdown can be read.
    // The sheets are laid without gaps from that sector on. The head must have the usual header by now.
    FileImage asPair(int first = firstSheetSector) const;
    QByteArray asOneFile() const;
};

std::optional<Money> moneyOfReal(double); // There is none for what only damage can have put there.
