#include "layout.h"

#include "shell/core/look.h"

BySide<Color> standardFore()
{
    return {look.ForeColors[0], look.ForeColors[1]};
}

BySide<Color> standardBack()
{
    return {look.BackColors[0], look.BackColors[1]};
}
