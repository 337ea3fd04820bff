// What GoogleTest shows of texts and money.
#pragma once

#include "platform/values/value.h"

#include <ostream>
#include <QByteArray>
#include <QString>
#include <QStringList>

inline void PrintTo(const QString &text, std::ostream *out)
{
    *out << '"' << text.toStdString() << '"';
}

inline void PrintTo(const QByteArray &bytes, std::ostream *out)
{
    *out << '"' << bytes.toPercentEncoding(" !\"#$&'()*+,/:;<=>?@[\\]^`{|}").toStdString() << '"';
}

inline void PrintTo(Money money, std::ostream *out)
{
    *out << generalText(money).toStdString();
}

// The first lines that differ; nothing when all are the same.
inline std::string difference(const QString &one, const QString &other)
{
    const QStringList a = one.split('\n'), b = other.split('\n');
    const auto [x, y] = std::mismatch(a.begin(), a.end(), b.begin(), b.end());
    return x == a.end() && y == b.end()
               ? ""
               : (x == a.end() ? "end" : *x).toStdString() + " <> " + (y == b.end() ? "end" : *y).toStdString();
}
