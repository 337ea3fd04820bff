#include "scale_units.h"

#include "platform/graphics/painting.h"

QSizeF unitOf(Scale scale)
{
    constexpr QSizeF inch(1440, 1440);
    switch (scale) {
    case Scale::Points: return {20, 20};
    case Scale::Pixels: return {twipsPerPixel, twipsPerPixel};
    case Scale::Characters: return {120, 240};
    case Scale::Inches: return inch;
    case Scale::Millimetres: return inch / 25.4;
    case Scale::Centimetres: return inch / 2.54;
    case Scale::Twips:
    case Scale::User: break;
    }
    return {1, 1};
}
