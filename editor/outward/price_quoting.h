// The document's side of the price list: calls it up, and takes the lines that are quoted or dropped from it.
#pragma once

#include "editor/commands/clipboard_commands.h"

class PriceQuoting : private EstimateParts {
public:
    PriceQuoting(const EstimateParts &, LineCommands &, ClipboardCommands &);

    void PriceQuoteData(const QList<QuoteLine> &, const QString &MidleName);

private:
    void PriceClick();
    void DB_DragDrop(int panel, const Drop &);

    bool refusesPartHead();
    bool insert(const QList<QuoteLine> &, int line);
    void nameUntitledSheet(const QString &title);

    LineCommands &lines;
    ClipboardCommands &clipboard;
};
