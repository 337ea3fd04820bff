// A document together with its file.
#pragma once

#include "document/data/clsEstimate.h"
#include "document_file.h"

class StoredEstimate : public clsEstimate {
public:
    StoredEstimate() { store = &file; }

    DocumentFile file{*this};
};
