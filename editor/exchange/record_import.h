// The records of another program's text file as lines, perhaps gathered under group lines by a code.
#pragma once

#include "line_block.h"

#include "shell/core/import_settings.h"

#include <functional>

struct DocumentFlags;

class RecordImport {
public:
    // The sheets of the groups take the given attributes.
    RecordImport(const ImportSettings &, const DocumentFlags &, SheetAttributes ofGroups);

    // It is told now and then which line and record come next, and answers whether to go on.
    std::function<bool(int line, int record)> progress;

    std::optional<LineBlock> read(QByteArrayView); // There is no block when the reading was stopped.

private:
    using Fields = QStringList;

    void DataReadPush(const Fields &);
    LineBlock::Line DataReadSub(const Fields &) const;
    QString replaced(const QString &text) const;
    void storeText(LineBlock::Line &, DataColumn, Side, const QString &field) const;
    void complete(LineBlock::Line &, const BySide<Money> &amounts) const;
    QString groupCode(const Fields &) const;
    QString heading(const Fields &) const;
    QString costUnit(const QString &unit) const;
    void nameByHeadings();

    const ImportSettings &settings;
    const DocumentFlags &flags;
    const SheetAttributes attributes;
    const bool isGrouped;
    LineBlock block;
};
