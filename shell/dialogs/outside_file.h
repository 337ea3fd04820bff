// Files that a user names himself, for texts that come in or go out.
#pragma once

#include <QString>

namespace basQuillon {

// What the program keeps for itself is read and changed only in its own windows, which ask for their rights. False:
// this is such a file, as the user has been told.
bool isOutsideFile(const QString &path, const QString &caption);

}
