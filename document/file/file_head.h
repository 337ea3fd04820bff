// What stands before the sheets in a document's file: header, cover and the settings of its window.
#pragma once

#include "document/data/cover.h"

#include <array>
#include <optional>
#include <QByteArray>
#include <QDate>
#include <QStringList>

class clsEstimate;

struct ListedCover {    // what lists show and change of a document that no window has
    QStringList fields; // 1 to 28; element 0 is not used
    QDate issueDate;
    BySide<Money> Total;
    int ex = 2; // size class; 0: the older pair of files
    std::array<QString, 4> exf = {"//0", "//0", " ", "1"};
    int MidleEnd = 0;    // lines of the breakdown in the older pair
    QByteArray settings; // 256 bytes
};

namespace FileHead {

int FaceGet(clsEstimate &, const QByteArray &file);  // header and cover; a very old version's number, or 0
void FaceR(clsEstimate &, const QByteArray &file);   // settings
void FacePut(const clsEstimate &, QByteArray &head); // the header alone
void FaceW(clsEstimate &, QByteArray &head);

std::optional<ListedCover> FaceRead(QString path); // none: missing, or of the older format
void FaceWrite(const QString &path, const ListedCover &);
void FileLock(const QString &path, int value); // 255 locked, 0 free
inline int FaceRW(const QString & /*path*/, int /*flag*/)
{
    return 0;
} // kept for callers from outside

QStringList coverFields(QByteArrayView file, int least = 0); // files of 27 have no field 4
int firstWithoutRoom(const QStringList &fields);             // 0: all fit
void putFields(QByteArray &head, const QStringList &fields, int firstLeftOut = 0);

}
