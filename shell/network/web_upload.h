// Sends a file to the data server's upload page.
#pragma once

#include <QString>

namespace basQuillon {

bool WebUpload(const QString &fileName, const QString &folder); // true: it failed

}
