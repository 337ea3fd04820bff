// How the window of a document lies and looks, as the file keeps it. Measures are twips.
#pragma once

#include "line.h"
#include "platform/forms/window_state.h"
#include "shell/core/look.h"

struct Rectangle {
    int left = 0, top = 0, width = 0, height = 0;
};

struct Layout {
    Rectangle screen, client; // the room there is; set before the file is read

    Rectangle window;
    ::WindowState WindowState = ::WindowState::Normal;
    Rectangle mdiFace;
    bool faceIsNormal = true;
    float madoScale = 1; // zoom of the detail panels

    int amountPos = 1;                    // totals panel: 0 free, else a corner
    bool mnuAmount = true;                // shown
    double amountLeft = 0, amountTop = 0; // of a free one, as shares of the window

    bool mnuDateNengo = true, mnuTreeOn = false, mnuStatus = true;
    BySide<Color> ColFore{look.ForeColors[0], look.ForeColors[1]};
    BySide<Color> ColBack{look.BackColors[0], look.BackColors[1]};
};
