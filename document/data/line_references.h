// Formulas name other lines of their sheet: "=RL(3,5)" by number, "=RL(-1,5)" from their own line on. A name follows
// its line. While that is away, deleted or cut, the name is its identity and counts 0:
//
//     3 小計                  (cut)                      1 小計           (pasted at the top)
//     4 諸経費  =RL(3,4)      3 諸経費  =RL(#7,4)        4 諸経費  =RL(1,4)
//
// A line keeps its identity in whatever sheet it goes to, unless that has it already.
#pragma once

#include "line.h"

#include <optional>
#include <QList>
#include <vector>

class clsEstData;

namespace LineReferences {

// A sheet's lines at the time when some of them went away or were copied. Whichever way these come back, what they
// named then is found by it.
struct Origin {
    int first = 0;         // The first of them had this number.
    QList<int> lines;      // The identities of all lines. The sheet's own comes before them.
    bool areMoved = false; // Then they go on meaning the lines that they leave behind, and no others in their place.
};

Origin origin(const clsEstData &, int first);
bool isHome(const clsEstData &, const Origin &);
std::vector<bool> areBack(const clsEstData &, const Origin &, int count); // The others are copies.

// Call these when the sheet has its new lines.
void inserted(clsEstData &, int first, int count);
void removed(clsEstData &, const Origin &, int count);
void arrived(clsEstData &, const Origin &, int first, int count); // They hold the formulas that they had there.
// Where each line of then is now; 0: it is gone.
std::vector<int> placesNow(const clsEstData &, const Origin &);
// For cells that have been away while their line was not: they go on naming the lines that they named then.
void follow(SideCells &, int line, const Origin &, const std::vector<int> &placesNow);
// The line where they would stand now. There is no answer when the lines around them are gone or in another order.
std::optional<int> place(const clsEstData &, const Origin &, int count);
// Whether the line stands where the first of those was that went away, or among lines that have come there since. From
// now on it is meant by its names.
bool replaces(clsEstData &, int line, const Origin &);
void takePlace(clsEstData &, int line, int identity); // of one that is away: the line is meant by its names
// Of the lines that have come there since, the first that is worth something.
std::optional<int> successor(const clsEstData &, const Origin &);
std::vector<bool> areNamed(const clsEstData &, int first, int count); // by lines outside of this range

// For a line that goes into a file together with those of this range: what it names there it names from itself on, so
// that it means the copies.
void loosen(SideCells &, int line, int first, int last);

bool namesAway(const clsEstData &, int line);                       // A formula of the line names one that is away.
bool namesOthers(const SideCells &, int line, int first, int last); // One names a line outside of this range.

}
