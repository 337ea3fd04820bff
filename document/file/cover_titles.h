// What differs between estimates and bills.
#pragma once

#include "shell/core/document_kind.h"

#include <QStringList>

namespace basEstimate {

QStringList GetEstFaceTitle(DocumentKind, int book); // Answers the titles of all cover fields, from 0.
QString KindPath(DocumentKind);
QString processChartPath(DocumentKind, int number);

}
