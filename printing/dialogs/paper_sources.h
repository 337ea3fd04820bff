#pragma once

class ItemList;
class QString;

// Fills the list with the printer's paper sources, each with its code as data, and selects the one with this code, or
// else the one that the printer is set to.
void listPaperSources(ItemList &, const QString &printer, int bin);
