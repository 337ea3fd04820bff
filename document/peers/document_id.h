#pragma once

#include "shell/core/document_kind.h"

// How windows name a document to each other. Rows and list indexes move whenever another station deletes an entry.
struct DocumentId {
    DocumentKind wk = DocumentKind::Estimate;
    int BS = 0; // the book
    int EstNum = 0;

    bool operator==(const DocumentId &) const = default;
};
