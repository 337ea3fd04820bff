// Working copies that never came home, since the program ended or the server was away. Whose document is not in the
// list can become a new entry.
#pragma once

void tellOfLeftWork();
