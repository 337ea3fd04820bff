#pragma once

class ItemList;
class QString;

// Fills the list with the printer's paper sources, each with its code as data, and selects the one with this code,
// or else the automatic one. A name that no printer has stands for the current printer.
void listPaperSources(ItemList &, const QString &printerName, int bin);
