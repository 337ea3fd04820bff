// The commands that only lead to another window or program, and the tool buttons, which lead to commands.
#pragma once

#include "entry_commands.h"

class ListOutlets : public ListCommands {
public:
    ListOutlets(const ListParts &, EntryCommands &);

private:
    void wireButton(Button &, MenuItem &command, const QString &hint); // "%1" stands for the kind.
    void mnuUnit_Click();
    void mnuForm_Click();
    static void mnuUtility_Click();
    static void mnuInformation_Click();

    EntryCommands &entries;
};
