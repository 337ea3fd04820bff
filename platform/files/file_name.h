// Names for files that are called after something else. A job may be "1/2期工事", which as a path means a folder.
#pragma once

#include <QString>

// The title without what no name may hold, and not too long. Where nothing is left of it, it is "印刷".
QString fileNameOf(const QString &title, const QString &ending);
