// Formulas name other lines of their sheet by number: "=RL(3,5)" or, from their own line on, "=RL(-1,5)". When lines
// come or go, each name follows its line. One that has gone into the rack is remembered by its place there, "RL(#1,5)".
#pragma once

#include "line.h"

#include <vector>

class clsEstData;

namespace LineReferences {

// What the lines in the rack name is followed, too. Their own number is 0 there.
using Racked = std::vector<SheetLine>;

// Call these when the sheet has its new lines. The rack is null if it holds lines of another sheet.
void inserted(clsEstData &, Racked *, int first, int count);
void removed(clsEstData &, Racked &, int first, int count); // They are in the rack now, in place of what was there.
void discarded(clsEstData &, Racked *, int first, int count);
void restored(clsEstData &, int first, int count);   // These lines come from the rack.
void moved(clsEstData &, const Racked &, int first); // From this one on stand copies of the lines in the rack.

// For a line that is copied together with those of this range: what it names there it names from itself on, so that it
// means the copies.
void loosen(SideCells &, int line, int first, int last);

// For a line outside the sheet: from that number on, what it names there has moved on by so many.
void shift(SideCells &, int from, int by);

bool readRemoved(const clsEstData &); // Whether a formula reads a line that is no longer there.

}
