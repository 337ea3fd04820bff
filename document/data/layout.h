// How the window of a document lies and looks, as the file keeps it. Measures are twips.
#pragma once

#include "line.h"
#include "platform/forms/window_state.h"
#include "platform/graphics/color.h"
#include "shell/core/look.h"

#include <algorithm>

struct Rectangle {
    int left = 0, top = 0, width = 0, height = 0;
    bool operator==(const Rectangle &) const = default;
};

// With ColFix, the member's standard shows every document so. What the document says of itself stays its own.
struct FixedFormat {
    BySide<QString> decimals{"//0", "//0"};
    bool autoCostQuantity = false;
};

struct Layout {
    Rectangle screen, client; // This is the room there is; set it before the file is read.

    Rectangle window;
    ::WindowState WindowState = ::WindowState::Normal;
    Rectangle mdiFace;
    bool faceIsNormal = true;
    float madoScale = 1; // The detail panels are zoomed by it.

    int amountPos = 1;                    // The totals stand in one of the corners, or at a free place for 0.
    bool mnuAmount = true;                // The totals are shown.
    double amountLeft = 0, amountTop = 0; // Free totals keep their place as shares of the window.

    bool mnuDateNengo = true, mnuTreeOn = false, mnuStatus = true;
    FixedFormat fixed;
    BySide<Color> ColFore{look.ForeColors[0], look.ForeColors[1]}; // The member's, until the document has its own.
    BySide<Color> ColBack{look.BackColors[0], look.BackColors[1]};
    Color ground(Side side) const { return std::max(ColBack[side], Color(1)); } // 0 would be a grid's own colour.
};
