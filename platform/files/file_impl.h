// Bodies of the templates in file.h.
#pragma once

#include "file.h"

#include <cstring>
#include <limits>

template<class R> R File::get(qint64 position, At at)
{
    static_assert(std::is_trivially_copyable_v<R>);
    R record{};
    const QByteArray bytes = get(position, int(sizeof record), at);
    std::memcpy(&record, bytes.constData(), size_t(bytes.size()));
    return record;
}

template<class R>
requires(std::is_trivially_copyable_v<R> &&
         !std::is_convertible_v<R, QByteArrayView>) void File::put(qint64 position, const R &record, At at)
{
    put(position, QByteArrayView(reinterpret_cast<const char *>(&record), sizeof record), at);
}

template<class... T> void File::read(T &...fields)
{
    (readField(fields), ...);
}

template<class T> void File::readField(T &field)
{
    if constexpr (std::is_same_v<T, QString>)
        field = textField();
    else if constexpr (std::is_same_v<T, bool>)
        field = textField().contains("true", Qt::CaseInsensitive);
    else if constexpr (std::is_integral_v<T>)
        field = T(wholeField(std::numeric_limits<T>::min(), std::numeric_limits<T>::max()));
    else
        field = T(numberField());
}

template<class... T> void File::print(const T &...items)
{
    QString line;
    (addItem(line, items), ...);
    printLine(line);
}
