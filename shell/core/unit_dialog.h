// What 単位設定 asks of the window that NewUnitReg makes: as<UnitDialog>(form).
#pragma once

#include "document_kind.h"

class Form;

struct UnitDialog {
    virtual ~UnitDialog() = default;

    // Shows it modally, under the rights of that kind of document. Afterwards UnitTable holds what was stored.
    virtual void edit(Form &father, DocumentKind wk) = 0;
};
