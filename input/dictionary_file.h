// "Dic1.dt" and each member's "Dic12.dt": records of 16 bytes, one for each word. Stations that share a file
// keep each other's words.
#pragma once

#include "dictionary.h"

#include <QByteArray>

namespace basQuillon {

bool DicLoad(); // the member's words; the common ones when he has none yet. False: there are none either.
void DicSave();
void DicRead(const QString &path); // for other editions; a failure leaves the table as it was
void DicWrite(const QString &path);

// The words of one reading that stand together from there on. The position moves behind them.
DicEntry DicGet(QByteArrayView records, qsizetype &position);
QList<DicEntry> DicEntries(QByteArrayView file); // sorted, whatever the file was
QByteArray DicFile(const QList<DicEntry> &);

// What two stations made of the same words.
QList<DicEntry> DicMerge(const QList<DicEntry> &mine, const QList<DicEntry> &before, const QList<DicEntry> &theirs);

}
