// Lines and items of files opened for bytes, from the file's position on. Into a QString they come converted from the
// old code, into a QByteArray as they stand.
#pragma once

#include "platform/files/file.h"

namespace basQuillon {

void nLineInput(File &, QString &line, At = {});
void nLineInput(File &, QByteArray &line, At = {});

// The same for a line of bytes in memory; the position counts from 0.
void bLineInput(QByteArrayView, QByteArray &line, qsizetype &position);
void bLineInput(QByteArrayView, QByteArrayView &line, qsizetype &position);

// What follows is for other editions.
QString GetLine(File &, At = {});
void nInput(File &, QString &item, int mode = 0, At = {}); // An item stands between commas, perhaps in quotes.
void nInput(File &, QByteArray &item, At = {});
void nInput(File &, double &item, At = {});
void bLineInput(QByteArrayView, QString &line, qsizetype &position);
qsizetype SkipBlanks(QByteArrayView, qsizetype position);

}
