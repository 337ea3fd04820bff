// What the downloader reads in the header of a reply.
#pragma once

#include <QString>

namespace gantry {

bool isRefusal(const QString &header);
int ParseContentLength(const QString &header); // 0 when the server does not say
bool ParseContentType(const QString &header);  // Answers whether the body is HTML in EUC-JP.

}
