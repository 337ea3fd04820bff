// Whoever has a folder of his own works on while the office's server hangs or is away: what the office shares then
// comes from this station's copy, until somebody signs in again.
#pragma once

namespace basBrisk {

bool serverHangs();   // One that is away answers at once.
void lookForServer(); // Call it once the folders are known.
bool isServerStuck();
bool isServerAway(); // stuck or not

}
