// Going down to a line's sheet makes one. While nothing is entered in it, it counts as none: the line may have a price,
// and a save leaves it out.
#pragma once

class clsEstData;

bool holdsNothing(const clsEstData &); // on any level
bool isEmptyBelow(const clsEstData &, int line);
// A panel shows it, or a sheet below it, or lines that were deleted there can come back.
bool isInUse(const clsEstData &);
