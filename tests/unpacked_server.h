// The servers that ./test unpacks below build/servers.
#pragma once

#include <QFile>

inline QByteArray unpackedServer(const char *program)
{
    const QByteArray path = QByteArray(UNPACKED_SERVERS "/") + program;
    if (!QFile::exists(path))
        qFatal("%s is missing; ./test unpacks it.", path.constData());
    return path;
}
