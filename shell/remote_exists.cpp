#include "platform/transfer.h"
#include "state.h"
#include "text_parts.h"

// The file itself may well be missing: a backup is about to make it. Servers refuse the question for folders.
bool basQuillon::RemoteExists(const QString &address)
{
    if (services.FtpUser.isEmpty() || services.FtpPassword.isEmpty() || !address.startsWith("ftp", Qt::CaseInsensitive))
        return false;
    Transfer server(UrlHost(address), services.FtpUser, services.FtpPassword);
    const int refused = tried([&] {
        server.size(UrlPath(address));
        server.wait();
    });
    return refused || (server.error() && !("\n" + server.header()).contains("\n230"));
}
