// A box in which a font is chosen or typed.
#pragma once

#include "platform/controls/lists.h"

// The user is told of a name that no font has, and is led back to its box. The present one may be missing: another
// computer had it.
bool namesNoFont(ComboBox &, const QString &present);
