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

// Ask this before saving what nobody has told the program to save just now.
bool isServerThere();

}
