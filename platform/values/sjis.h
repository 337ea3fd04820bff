// Code page 932: every text on disk. Widths and limits of fields are counted in its bytes.
#pragma once

#include <QByteArray>
#include <QString>

namespace Sjis {

QByteArray encode(QStringView);               // a character without a code becomes "?"
QString decode(QByteArrayView);               // half a character at the end is dropped
qsizetype length(QStringView);                // bytes that encode() would give
QByteArray cut(QStringView, qsizetype bytes); // It never leaves half a character.
qsizetype foreign(QStringView);               // place of the first character without a code, or -1

}
