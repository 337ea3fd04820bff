// Whoever has a folder of his own works on while the office's server hangs: what the office shares then comes from this
// station, until the program starts anew.
#pragma once

namespace basBrisk {

bool serverHangs();   // One that is away answers at once.
void lookForServer(); // Call it once the folders are known.
bool isServerStuck();

}
