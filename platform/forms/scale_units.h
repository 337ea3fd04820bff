#pragma once

#include "surface.h"

#include <QSizeF>

// How wide and how high one unit of a scale is, in twips.
QSizeF unitOf(Scale);
