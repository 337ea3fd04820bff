// The settings that follow the member who is signed in: section "[ENVIRON]" of his file.
#pragma once

namespace basQuillon {

void EnvironLoad();
void EnvironSave();
void RatesSave(); // Call it after each change.

}
