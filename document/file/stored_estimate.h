// A document together with its file.
#pragma once

#include "document_file.h"
#include "document/data/clsEstimate.h"

class StoredEstimate : public clsEstimate {
public:
    StoredEstimate() { store = &file; }

    DocumentFile file{*this};
};
