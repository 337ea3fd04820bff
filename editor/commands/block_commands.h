// The commands that move lines with all their sheets: 複写, 収納 and 転記 through the line store, and 合体.
#pragma once

#include "line_commands.h"

class BlockCommands : private EstimateParts {
public:
    BlockCommands(const EstimateParts &, LineCommands &);

private:
    void mnuLineCopy_Click();
    void mnuStore_Click();
    void mnuDump_Click();
    void mnuMerge_Click();

    bool refusesPartHead(const QString &word);
    bool store(const SelectedLines &, LineCommands::Way);

    bool mayMerge();
    QString pickDocument(); // The path has no extension. It is empty when the user has chosen none.
    void merge(const QString &path);
    void tellOtherTax(const Cover &from, const QString &caption);

    LineCommands &lines;
};
