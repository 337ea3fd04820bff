// Formulas name other lines of their sheet by number: "=RL(3,5)" or, from their own line on, "=RL(-1,5)". When lines
// come or go, each name follows its line. One that has gone into the rack is remembered by its place there, "RL(#1,5)".
#pragma once

class clsEstData;

namespace LineReferences {

// Call these when the sheet has its new lines.
void inserted(clsEstData &, int first, int count);
void removed(clsEstData &, int first, int count);
void restored(clsEstData &, int first, int count); // These lines come from the rack.

bool readRemoved(clsEstData &); // Whether a formula reads a line that the last removal took.

}
