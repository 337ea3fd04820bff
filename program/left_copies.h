// Working copies that never came home, since the program ended with the document open. Where somebody has deleted that
// document, the copy can become a new entry.
#pragma once

void tellOfLeftCopies();
