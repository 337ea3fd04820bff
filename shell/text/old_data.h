// Numbers, dates and texts as the old data hold them.
#pragma once

#include "platform/values/value.h"

#include <QByteArray>

namespace basQuillon {

// Reals in Microsoft Binary Format, integers with the low byte first.
double CVDsub(QByteArrayView eightBytes);
inline double CVDrec(QByteArrayView field)
{
    return CVDsub(field);
}
float CVSsub(QByteArrayView fourBytes);
QByteArray MKDsub(double, At = {}); // an exponent beyond one byte is error 6
QByteArray MKSsub(float, At = {});
QByteArray MKLsub(qint32);

// A text ends at its first FF or FE. Half-width characters may have two bytes, and 24 characters are the user's own.
// In the modes -1 and 1 its pairs may be JIS codes. In mode 1 the bytes come back undecoded, one in each character.
QString nvCnv(QByteArrayView, int mode = 0);
QString CutFF(QByteArrayView, int mode = 0); // "" when it begins with a control character
QByteArray JisToSjis(QByteArrayView pair);

// What follows is for other editions.
int CVIsub(QByteArrayView twoBytes);
int CVLsub(QByteArrayView fourBytes);
QByteArray MKIsub(qint16);
QString CutFE(QByteArrayView, int mode = 0);
int CleanOldText(QByteArrayView, QString &text); // 1, or the control byte that ended the text
inline double CVDstr(QByteArrayView text)
{
    return CVDsub(text);
}
int Pc98ToRgb(int code);
int RgbToPc98(int color);
// Three bytes: year - 1900, month, day; zeros for none.
QString Byte2Date(QByteArrayView); // "1998/05/03", for none "    /  /  "
QByteArray Date2Byte(const Value &);

}
