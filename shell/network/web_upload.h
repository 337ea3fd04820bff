// Sends a file to the data server's upload page.
#pragma once

#include "shell/core/result.h"

#include <QString>

namespace basQuillon {

Result WebUpload(const QString &fileName, const QString &folder);

}
