#pragma once

#include "shell/core/result.h"

#include <QString>

namespace basBrisk {

// Warns of a file that a newer program or another product line has written, and then answers Failed.
Result VersionCheck(int version, const QString &title);

}
