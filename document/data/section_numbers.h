// The numbers in front of lines and items, and paths made of them.
#pragma once

#include <QList>
#include <QString>

namespace basEstimate {

QString SecNumber(int level, int number, bool lettered); // the breakdown's lines may be A, B, C
enum class Numbering { AsTyped, Letters, Digits };
QString SecNumConv(const QString &text, Numbering); // Only the number in front changes.
QList<int> Str2Arr(const QString &position);        // "3-5-7": 0, 3, 5, 7; empty when a number is too large

}
