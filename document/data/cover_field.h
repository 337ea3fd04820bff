// What is known of each field of the cover. The titles, what may be typed there and what becomes of it in a copy ask
// here, so a further field is a row in cover_field.cpp.
#pragma once

#include "cover.h"
#include "shell/core/document_kind.h"
#include "shell/core/field_mode.h"

#include <span>

struct CoverField {
    enum Meaning { Fixed, AsTitled };

    Cover::Field field;
    const char *inEstimates, *inBills; // its usual titles; a firm may have others
    Meaning meaning;                   // AsTitled: only its title tells what the text says.
    FieldMode mode;                    // Typing begins with it until the user has chosen another.

    const char *title(DocumentKind kind) const { return kind == DocumentKind::Estimate ? inEstimates : inBills; }

    static const CoverField &of(int field); // One that only a firm's own titles have is like any other text.
    static const std::span<const CoverField> all;
};
