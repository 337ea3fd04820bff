// What the program asks the data server by itself. The server may be slow or dead, and whoever types does not wait for
// it.
#pragma once

#include <QString>

namespace basBrisk {

// Other stations change members and rights, and clocks are set right.
void askServer();
struct ServerNews {
    bool isAwaited;
    QString alert; // for all windows
};
ServerNews hearServer(); // Call it for as long as it is awaited.

// Reads the members anew where the server answers. Whoever is known signs in without it, too.
bool knowsMembers();

// Whoever works on the server hears of this alone, and not of each file that cannot be read.
bool isServerMissing();
enum class Telling { Always, Anew }; // Anew: not if he has just heard of it.
void tellServerMissing(Telling = Telling::Always);
extern const QString serverIsAway; // for the status line

// Ask this before saving what nobody has told the program to save just now.
bool isServerThere();
bool arePricesThere(); // They may lie on another one.

}
