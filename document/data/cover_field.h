// What is known of each field of the cover. The titles, what may be typed there, approvals and copies ask here, so a
// further field is a row in cover_field.cpp.
#pragma once

#include "cover.h"
#include "shell/core/document_kind.h"
#include "shell/core/field_mode.h"

#include <span>

struct CoverField {
    enum Meaning {
        OfJob,    // Each copy takes it along.
        AsTitled, // Only its title tells what the text says, so it goes where the copy has the same one.
        WhatCame, // It tells what came for this document, which needs no new approval. A copy, and the bill for the
                  // next part, begin without it; only the first bill of an estimate takes its deposit over.
    };

    Cover::Field field;
    const char *inEstimates, *inBills; // its usual titles; a firm may have others
    Meaning meaning;
    FieldMode mode; // Typing begins with it until the user has chosen another.

    const char *title(DocumentKind kind) const { return kind == DocumentKind::Estimate ? inEstimates : inBills; }

    static const CoverField &of(int field); // One that only a firm's own titles have is like any other text.
    static const std::span<const CoverField> all;
};
