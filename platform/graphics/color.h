// Colours as they are stored and passed around: blue, green, red from the high byte down;
// from 0x80000000 on a colour of the system, which the platform's one palette gives.
#pragma once

#include <QtGlobal>

using Color = quint32;

constexpr Color rgb(int red, int green, int blue)
{
    return Color(red) | Color(green) << 8 | Color(blue) << 16;
}
constexpr Color Black = 0, White = 0xFFFFFF;
constexpr Color notSet = 0xFFFFFFFF; // As a designed colour it stands for the control's own.

namespace SystemColor {
constexpr Color ActiveTitle = 0x80000002, InactiveTitle = 0x80000003, Window = 0x80000005, WindowText = 0x80000008,
                ActiveTitleText = 0x80000009, Highlight = 0x8000000D, HighlightText = 0x8000000E, Face = 0x8000000F,
                Shadow = 0x80000010, GreyText = 0x80000011, Text = 0x80000012, InactiveTitleText = 0x80000013,
                ButtonHighlight = 0x80000014;
}
Color plain(Color); // a system colour as the value it stands for
