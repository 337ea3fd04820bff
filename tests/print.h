// What GoogleTest shows of texts and money.
#pragma once

#include "platform/values/value.h"

#include <ostream>
#include <QByteArray>
#include <QString>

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
