// The settings that follow the member who is signed in: section "[ENVIRON]" of his file.
#pragma once

namespace basQuillon {

inline int settingsOf = 0; // the number of the member whose settings are in use, or 0 for the station's own
void EnvironLoad();
bool isEnvironNew(); // The member has never had settings of his own.
void EnvironSave();
void RatesSave(); // Call it after each change.

}
