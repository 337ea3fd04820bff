// The fonts and colours that the user has chosen.
#pragma once

#include "font_spec.h"

#include <array>

enum MenuStyles { BarMenuStyle, RoundMenuStyle };

struct Look {
    FontSpec ScreenFont = FontSpec::standard();
    FontSpec EstFont = FontSpec::standard();
    FontSpec PrintFont = FontSpec::standard();
    FontSpec InputFont{.name = "ＭＳ ゴシック", .size = 8};
    double ScreenScale = 1;
    Color FormBackColor = SystemColor::Face, SelColor = 0xFF0000, LockColor = 255;
    // The first colour of a pair is for the estimate's lines, the second for the lines of cost.
    std::array<Color, 2> ForeColors{Black, 255}, BackColors{White, SystemColor::Face};
    int MenuStyle = BarMenuStyle; // Any other number that the settings hold shows the bar too.
    int iSize = 2;                // The round main menu has sizes from 1 to 8.
    bool TopMost = false;
};
inline Look look;
