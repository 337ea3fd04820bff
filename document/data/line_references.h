// Formulas name other lines of their sheet by number: "=RL(3,5)" or, from their own line on, "=RL(-1,5)". When lines
// come or go, each name follows its line. One that has left the sheet is "RL(#7,5)", by its identity, until it is back.
// A line keeps its identity in whatever sheet it goes to, unless that has it already.
#pragma once

#include "line.h"

#include <vector>

class clsEstData;

namespace LineReferences {

// A sheet's lines at the time when some of them left it or were copied. Whichever way these come back, what they named
// then is found by it.
struct Origin {
    int first = 0;          // The first of them had this number.
    std::vector<int> lines; // The identities of all lines. The sheet's own comes before them.
};

Origin origin(clsEstData &, int first);

// Call these when the sheet has its new lines.
void inserted(clsEstData &, int first, int count);
void removed(clsEstData &, const Origin &, int count);
void arrived(clsEstData &, const Origin &, int first, int count); // They hold the formulas that they had there.
// Which of the lines the sheet gets back. It has the others still, or never had them.
std::vector<bool> comeBack(clsEstData &, const Origin &, int count);

// For a line that goes into a file together with those of this range: what it names there it names from itself on, so
// that it means the copies.
void loosen(SideCells &, int line, int first, int last);

bool readRemoved(const clsEstData &); // Whether a formula reads a line that is no longer there.
bool isHome(clsEstData &, const Origin &);
bool readsOthers(const SideCells &, int line, int first, int last); // than those of this range

}
