// ﾃﾞｰﾀ読込み: the records of another program's text file come into the current sheet.
#pragma once

#include "line_commands.h"

#include "shell/core/import_settings.h"

class ImportCommand : private EstimateParts {
public:
    ImportCommand(const EstimateParts &, LineCommands &);

private:
    void mnuDataRead_Click();
    std::optional<QByteArray> contentOf(const QString &path); // Without one the user has been told why.
    void import(const ImportSettings &);

    LineCommands &lines;
};
