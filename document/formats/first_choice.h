// The print format with which the print dialog begins on this station, for each kind of document.
#pragma once

#include "shell/core/document_kind.h"

namespace basEstimate {

// Its place in the list that pfLoad() fills; 0 stands for the standard forms.
int firstFormat(DocumentKind);
void makeFirst(DocumentKind, int place);

// The index of the standard form that is chosen with them.
int firstStandard();
void makeFirstStandard(int index);

}
