// Working copies that never came home, since the program ended with the document open. Nothing else leads to them.
#pragma once

void tellOfLeftCopies();
