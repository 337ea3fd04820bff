// Small routines of the estimate module that several windows use.
#pragma once

#include "platform/money.h"

#include <QList>
#include <QString>
#include <QStringList>

namespace basEstimate {

QStringList GetEstFaceTitle(int kind, int book);                // of the 28 cover fields, from 0
QString KindPath(int kind);                                     // 0 estimates, else bills

QString SecNumber(int level, int number, bool lettered);        // the breakdown's lines may be A, B, C
QString SecNumConv(const QString &text, bool lettered, bool toNumber = false);  // only the number in front changes
QList<int> Str2Arr(const QString &position);                    // "3-5-7": 0, 3, 5, 7; empty when a number is too large

// The amount to show for the tax text of the cover; for an included tax the amount becomes the one without it.
Money TaxCalc(Money &amount, QString &text);

}
