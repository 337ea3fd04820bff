#include "file_name.h"

#include <QRegularExpression>

QString fileNameOf(const QString &title, const QString &ending)
{
    constexpr int longest = 60;
    static const QRegularExpression forbidden(R"([\x00-\x1F\\/:*?"<>|])");
    const QString name = title.simplified().remove(forbidden).simplified().left(longest);
    return (name.isEmpty() ? "印刷" : name) + ending;
}
