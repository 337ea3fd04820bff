// A site's record lists the estimates and bills that belong to it.
#pragma once

#include "shell/core/document_kind.h"

namespace SiteLinks {

void add(int site, DocumentKind, int number);
void remove(int site, DocumentKind, int number);
bool isCollected(int site); // All that was claimed has been paid.

}
