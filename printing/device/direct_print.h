// For other editions: printing on the current printer without a printout or a preview.
#pragma once

class clsFont;
class Page;

namespace basQuillon {

void DirectPrintStart();
Page *DirectDC(); // The page that is being drawn; it is null outside of direct printing.
void DirectPageEnd(clsFont &device);
// Hands the pages over. True means that the printer has taken them.
bool DirectPrintEnd();

}
