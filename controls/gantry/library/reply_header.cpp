#include "reply_header.h"

#include "platform/values/value.h"

#include <QRegularExpression>

namespace gantry {

static QString valueOf(const QString &header, const QString &field, int mostCharacters)
{
    const qsizetype place = header.indexOf(field, 0, Qt::CaseInsensitive);
    if (place < 0)
        return {};
    return header.mid(place + field.size(), mostCharacters).section('\r', 0, 0).section('\n', 0, 0);
}

bool isRefusal(const QString &header)
{
    return header.startsWith("HTTP/") && leadingNumber(header.section(' ', 1, 1).left(3)) >= 400;
}

int ParseContentLength(const QString &header)
{
    return toLong(valueOf(header, "Content-Length: ", 21).remove(QRegularExpression("[^0-9]")).toDouble());
}

bool ParseContentType(const QString &header)
{
    const QString type = valueOf(header, "Content-Type: ", 41).toLower();
    return !type.contains("jpeg") && type.contains("html") && type.contains("euc-jp");
}

}
